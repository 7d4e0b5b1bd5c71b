/*
 * Implements one entry of a relation's parameter list, and the table through which its kind,
 * parameter and path are read and written by name. Objects that aren't such an entry read as null
 * and refuse writes with E_FAIL. Owner isn't in that table: GetValue answers it itself and leaves
 * other names to the base class.
 */
#include "QarZebArgInstance.h"

#include "QarISpecObject.h"
#include "QarZebAttributeAccess.h"
#include "QarZebParmTechno.h"

QarUnicodeString QarZebArgInstance::PathOf(const QarIZebParm_var& parameter)
{
    const auto* publication = QarCast<QarZebParmTechno>(parameter);
    return publication ? publication->GetTechnicalPath() : "";
}

QarUnicodeString QarZebArgInstance::GetAlias() const
{
    const QarIAlias_var alias = parameter;
    return alias ? alias->GetAlias() : "<Sans alias>";
}

QarIValue* QarZebArgInstance::GetValue(const QarUnicodeString& name) const
{
    return name == "Owner" ? QarGive(QarIValue_var(QarAttributeValue(owner))) : QarEZebGenericInstance::GetValue(name);
}

namespace
{
// What an argument tells of itself. The relation takes a change over when the list is written back to it.
class QarZebArgAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebArgAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

// Gives a new parameter with a copy of the field, so setting that one doesn't change the argument.
// ReadParameter differs: it hands out the argument's own parameter.
template <auto member>
QarIZebParm_var Read(const QarIInstance_var& object)
{
    const auto* argument = QarCast<QarZebArgInstance>(object->GetImpl(0));
    return argument ? QarAttributeValue(argument->*member) : NULL_var;
}

QarIZebParm_var ReadParameter(const QarIInstance_var& object)
{
    const auto* argument = QarCast<QarZebArgInstance>(object->GetImpl(0));
    return argument ? argument->parameter : NULL_var;
}

// The range isn't tested here but in ReadItem, which refuses kinds outside Undefined to InOut, and
// with them the whole list.
HRESULT WriteKind(const QarIInstance_var& object, const QarIValue_var& value)
{
    auto* argument = QarCast<QarZebArgInstance>(object->GetImpl(0));
    return argument ? value->AsInteger(argument->kind) : E_FAIL;
}

HRESULT WritePath(const QarIInstance_var& object, const QarIValue_var& value)
{
    auto* argument = QarCast<QarZebArgInstance>(object->GetImpl(0));
    return argument ? value->AsString(argument->technologicalPath) : E_FAIL;
}

HRESULT WriteParameter(const QarIInstance_var& object, const QarIValue_var& value)
{
    auto* argument = QarCast<QarZebArgInstance>(object->GetImpl(0));
    const QarIZebParm_var parameter = value;
    if (!argument || !parameter) return E_FAIL;
    argument->parameter = parameter;
    const QarISpecObject_var feature = parameter;
    // The owner follows the new parameter: an item made by ReadParameters starts with the relation
    // as its owner and has the parameter's father after this. Without a father the former owner
    // stays.
    if (const QarISpecObject_var father = feature ? feature->GetFather() : feature) argument->owner = father;
    return S_OK;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebArgAttributeAccess::GetAttributes() const
{
    // Static because the returned span only points at the table, which must outlive the call.
    static const Attribute attributes[] = {
        {"Kind", &Read<&QarZebArgInstance::kind>, &WriteKind},
        {"Parameter", &ReadParameter, &WriteParameter},
        {"TechnologicalPath", &Read<&QarZebArgInstance::technologicalPath>, &WritePath},
    };
    return attributes;
}

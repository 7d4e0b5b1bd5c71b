#include "QarDuvEquivalentDimensions.h"

#include "QarAssertion.h"
#include "QarIContainer.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebSpecKeys.h"

#include <memory>

QAR_EXTENSION(QarDuvEquivalentDimensions, "EquivalentDimensions");

// Copies of a relation share the value parameter: it is deleted with the last of them.
static void DeleteValue(const QarISpecObject_var& value)
{
    const LifeCycleObject_var feature = value;
    if (!feature) return;
    const std::unique_ptr<const QarListValQarBaseUnknown_var> relations(
        value->InverseAttrLink(QarISpecObject::ClassName(), QARZEB_SPECATTR_eqdimvalue, ""));
    if (!relations->Size()) feature->remove(0);
}

QarDuvEquivalentDimensions::QarDuvEquivalentDimensions() : type_(QarParmDictionary::VoidType) {}

QarIZebParm_var QarDuvEquivalentDimensions::ValueParameter() const
{
    return Feature() ? QarIZebParm_var(Feature()->GetSpecObject(QARZEB_SPECKEY_eqdimvalue)) : NULL_var;
}

// The type of the value counts first: an undo may have brought back one of another type.
HRESULT QarDuvEquivalentDimensions::GetEqDimType(QarIZebType_var& type)
{
    const QarIZebParm_var value = ValueParameter();
    type = value ? value->Type() : type_;
    return S_OK;
}

HRESULT QarDuvEquivalentDimensions::SetEqDimType(const QarIZebType_var& type)
{
    if (!type) return S_OK;
    type_ = type;
    if (!Feature()) return S_OK;
    const QarIZebParmFactory_var factory = Feature()->GetFeatContainer();
    QAR_ASSERT(!!factory);
    QarIZebParm_var value;
    if (type == QarParmDictionary::LengthType) value = factory->CreateLength("Value", 0.0);
    if (type == QarParmDictionary::AngleType) value = factory->CreateAngle("Value", 0.0);

    const QarIZebParm_var former = ValueParameter();
    Suppress(former); // or its place among the inputs would stay
    Feature()->SetSpecObject(QARZEB_SPECKEY_eqdimvalue, value);
    DeleteValue(former);
    Add(value, QarIZebArg::In);
    return S_OK;
}

QarZeb::Boolean QarDuvEquivalentDimensions::Evaluate()
{
    const UnderWay underWay(*this);
    const QarIZebParm_var parameter = ValueParameter();
    if (const QarIZebInst_var value = parameter ? parameter->Value() : NULL_var) Give(*OutParameters(), value);
    return QarZebRelation::Evaluate();
}

void QarDuvEquivalentDimensions::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    const QarISpecObject_var value = ValueParameter();
    if (value && (!interfaceName || value->FindInterface(IID(interfaceName)))) children.Append(value);
    QarZebRelation::GetDirectChildren(interfaceName, children);
}

// Also deletes the value, which has no father that takes it along.
HRESULT QarDuvEquivalentDimensions::remove(int closing)
{
    const QarISpecObject_var value = closing ? QarIZebParm_var() : ValueParameter();
    const HRESULT status = QarZebRelation::remove(closing);
    DeleteValue(value);
    return status;
}

// One of another document may come back, since its deletion is undone there, or wasn't saved.
void QarDuvEquivalentDimensions::OnParameterDeletion(const QarIZebParm_var& parameter)
{
    if (LiesElsewhere(parameter)) return EmptyLists();
    for (const QarISpecAttrKey_var& key : {QARZEB_SPECKEY_relparamin, QARZEB_SPECKEY_relparamout})
        while (const int position = Feature()->Locate(key, parameter)) Feature()->RemoveElement(key, position);
    EmptyLists();
}

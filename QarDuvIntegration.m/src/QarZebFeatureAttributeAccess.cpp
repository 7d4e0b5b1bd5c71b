#include "QarStatusOf.h"
#include "QarZebAttributeAccess.h"
#include "QarosKnowledgeObject.h"

// What every knowledge object tells of itself. It is read and written as scripts do it.
class QarZebFeatureAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebFeatureAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
template <HRESULT (QarosKnowledgeObject::*get)(short&)>
QarIZebParm_var Read(const QarIInstance_var& instance)
{
    const QarosKnowledgeObject_var object = instance;
    short isOn = VARIANT_FALSE;
    if (!object || FAILED(((*object).*get)(isOn))) return NULL_var;
    return QarAttributeValue(QarZeb::Boolean(isOn != VARIANT_FALSE));
}

template <HRESULT (QarosKnowledgeObject::*put)(const short&)>
HRESULT Write(const QarIInstance_var& instance, const QarIValue_var& value)
{
    const QarosKnowledgeObject_var object = instance;
    QarZeb::Boolean isOn = QarZeb::False;
    const HRESULT status = object ? value->AsBoolean(isOn) : E_FAIL;
    return FAILED(status) ? status : QarRethrow(((*object).*put)(isOn ? VARIANT_TRUE : VARIANT_FALSE));
}
} // namespace

QarZebAttributeAccess::Attributes QarZebFeatureAttributeAccess::GetAttributes() const
{
    using Object = QarosKnowledgeObject;
    static constexpr Attribute attributes[] = {
        {"Hidden", Read<&Object::get_Hidden>, Write<&Object::put_Hidden>},
        {"Constant", Read<&Object::get_IsConst>, Write<&Object::put_IsConst>},
    };
    return attributes;
}

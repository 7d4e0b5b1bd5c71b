#include "QarZebAttributeAccess.h"
#include "QarZebKnowledgeInstances.h"

namespace
{
// Name and address of a link. The object from which it was read keeps its own until it is given the list.
class QarZebNamedURLAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebNamedURLAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

using Text = QarUnicodeString QarZebNamedURLInstance::*;

template <Text text>
QarIZebParm_var Read(const QarIInstance_var& object)
{
    const auto* link = QarCast<QarZebNamedURLInstance>(object->GetImpl(0));
    return link ? QarAttributeValue(link->*text) : NULL_var;
}

template <Text text>
HRESULT Write(const QarIInstance_var& object, const QarIValue_var& value)
{
    auto* link = QarCast<QarZebNamedURLInstance>(object->GetImpl(0));
    return link ? value->AsString(link->*text) : E_FAIL;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebNamedURLAttributeAccess::GetAttributes() const
{
    static const Attribute attributes[] = {
        {"URLName", &Read<&QarZebNamedURLInstance::name>, &Write<&QarZebNamedURLInstance::name>},
        {"URLLocation", &Read<&QarZebNamedURLInstance::location>, &Write<&QarZebNamedURLInstance::location>},
    };
    return attributes;
}

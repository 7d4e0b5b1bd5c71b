#include "QarIZebInst.h"
#include "QarIZebLaw.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebAttributeAccess.h"

#include <memory>

// The formal parameters of a law. Each is a text with its role, name and type.
class QarZebLawAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebLawAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

// Stands in texts that scripts keep.
static constexpr const char* separator = "CestQuoiLaSuiteAlors";

static QarUnicodeString Describe(const QarIZebParm_var& parameter)
{
    const QarIZebInst_var value = parameter->Value();
    const QarIZebType_var type = value ? value->Type() : QarIZebType_var();
    if (!type) return "";
    return parameter->InternalRole() + separator + parameter->Name() + separator + type->Name();
}

static QarIZebParm_var ReadFormalParameters(const QarIInstance_var& object)
{
    const QarIZebLaw_var law = object;
    if (!law) return NULL_var;
    const std::unique_ptr<const QarListValQarBaseUnknown_var> parameters(law->GetFormalParameters());
    QarListValQarBaseUnknown_var descriptions;
    for (const QarIZebParm_var parameter : *parameters) descriptions.Append(QarAttributeValue(Describe(parameter)));
    return QarAttributeValue(descriptions);
}

QarZebAttributeAccess::Attributes QarZebLawAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"FormalParameters", ReadFormalParameters}};
    return attributes;
}

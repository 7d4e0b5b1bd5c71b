/*
 * Lets code that works with instances read and write a parameter: "Value" is answered from the
 * parameter itself, and other names go to the base.
 */
#include "QarZebParameterInstance.h"

#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebType.h"

QAR_EXTENSION(QarZebParameterInstance, "QarZebParm", "Literal");

namespace
{
const char* const valueAttribute = "Value";
}

QarIInstance* QarZebParameterInstance::createParameterInstance(const QarIZebParm_var& parameter)
{
    return QarGive(QarIInstance_var(parameter));
}

QarIType* QarZebParameterInstance::Type() const
{
    const QarIZebParm_var parameter = GetImpl(0);
    return QarGive(QarIType_var(parameter->Type()));
}

HRESULT QarZebParameterInstance::SetValue(const QarUnicodeString& name, const QarIValue_var& value)
{
    if (!(name == valueAttribute)) return QarZebInstanceAdapter::SetValue(name, value);
    // Both are asked for the parameter interface, so a value that isn't a parameter comes out null
    // and fails below, before anything is written.
    const QarIZebParm_var parameter = GetImpl(0), given = value;
    if (!given) return E_FAIL;
    parameter->Valuate(given->Value());
    return S_OK;
}

QarIValue* QarZebParameterInstance::GetValue(const QarUnicodeString& name) const
{
    if (!(name == valueAttribute)) return QarZebInstanceAdapter::GetValue(name);
    // The parameter serves as its own value, so what this returns can be given to SetValue()
    // again.
    return QarGive(QarIValue_var(GetImpl(0)));
}

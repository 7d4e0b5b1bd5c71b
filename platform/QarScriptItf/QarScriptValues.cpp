#include "QarScriptValues.h"

#include "QarScriptError.h"

#include <limits>

namespace
{
// An object may give another one, but two may also give each other.
constexpr int longestChain = 20;

void Check(HRESULT status)
{
    if (SUCCEEDED(status)) return;
    QarScriptError::Fail(status == DISP_E_OVERFLOW ? "Overflow" : "TypeMismatch");
}

any DefaultMember(const any& object)
{
    if (!object->pdispVal) QarScriptError::Fail("TypeMismatch");
    any value;
    const HRESULT status = object->pdispVal->InvokeByName("Value", DISPATCH_PROPERTYGET, nullptr, 0, value.Out());
    if (status == DISP_E_MEMBERNOTFOUND) QarScriptError::Fail("TypeMismatch");
    if (FAILED(status)) QarScriptError::FailMember("Value", status);
    return value;
}

template <class Type, class... Flags>
Type Read(const any& value, Flags... flags)
{
    if (value->vt == VT_DISPATCH) return Read<Type>(QarScriptValueOf(value), flags...);
    Type read{};
    Check(ReadVariant(*value, read, flags...));
    return read;
}
} // namespace

any QarScriptValueOf(const any& value)
{
    any found = value;
    for (int i = 0; found->vt == VT_DISPATCH; ++i) {
        if (i == longestChain) QarScriptError::Fail("TypeMismatch");
        found = DefaultMember(found);
    }
    return found;
}

int QarScriptToInteger(const any& value) { return Read<int>(value); }
double QarScriptToReal(const any& value) { return Read<double>(value); }
bool QarScriptIsTrue(const any& value) { return Read<bool>(value); }
QarUnicodeString QarScriptToText(const any& value) { return Read<QarUnicodeString>(value, VARIANT_ALPHABOOL); }

any QarScriptWhole(double value)
{
    using Limits = std::numeric_limits<int>;
    if (value >= Limits::min() && value <= Limits::max()) return static_cast<int>(value);
    return value;
}

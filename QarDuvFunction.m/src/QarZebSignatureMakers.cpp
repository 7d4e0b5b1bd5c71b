#include "QarParmDictionary.h"
#include "QarZebArg.h"
#include "QarZebContext.h"
#include "QarZebSignature.h"

// Other libraries declare arguments and events through the parameter kernel, which gets the classes for them from here.
namespace
{
QarIZebArg_var MakeArgument(const QarUnicodeString& name, const QarIZebType_var& type, QarIZebArg::Mode mode)
{
    return QarMake<QarZebArg>(type, name, mode);
}

QarIZebSignature_var MakeEvent(const QarUnicodeString& name)
{
    const auto event = QarMake<QarZebSignature>(QarZebContext::FunctionType, name, NULL_var);
    event->SetNotation(QarIZebSignature::SignatureMode, nullptr);
    return event;
}

[[maybe_unused]] const bool handedOver = [] {
    QarParmDictionary::SetMakers({.function = nullptr, .argument = MakeArgument, .event = MakeEvent});
    return true;
}();
} // namespace

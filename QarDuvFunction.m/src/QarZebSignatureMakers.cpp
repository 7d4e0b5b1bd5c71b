/*
 * Hands three maker functions to the parameter kernel while static objects are being initialized.
 * Each maker builds an object from a concrete class or the method factory and returns it as an
 * interface handle, so its callers don't depend on the classes behind it.
 */
#include "QarParmDictionary.h"
#include "QarZebArg.h"
#include "QarZebEvaluatorFct.h"
#include "QarZebMethodFactory.h"
#include "QarZebSignature.h"

// Other libraries declare functions, arguments and events through the parameter kernel, which gets the classes for them
// from here.
namespace
{
QarIZebSignature_var MakeFunction(const QarUnicodeString& name, const QarIZebType_var& returnType,
                                  QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                  QarIZebSignature::Mode notation)
{
    const QarIZebSignature_var function = QarZebMethodFactory::myFactory_.CreateFunction(name, returnType);
    // The evaluator is set on the concrete class, hence the cast; the rest goes through the
    // interface.
    QarCast<QarZebSignature>(function)->SetEvaluator(QarMake<QarZebEvaluatorFct>(evaluation, check));
    function->SetNotation(notation, nullptr);
    return function;
}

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

// The bool exists only so that its initializer runs. Static initialization in another source file
// may come earlier and can't rely on the makers.
[[maybe_unused]] const bool handedOver = [] {
    QarParmDictionary::SetMakers({.function = MakeFunction, .argument = MakeArgument, .event = MakeEvent});
    return true;
}();
} // namespace

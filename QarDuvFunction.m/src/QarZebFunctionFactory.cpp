/*
 * Lets other libraries declare functions, arguments and constants, and reach the current sets of a
 * document, by forwarding each request to the engine's dictionaries, factories and services.
 * Signatures and arguments are created only once the relation feature factory counts an
 * initialization; before that the caller gets null. A signature made from a type object or from a
 * name alone is also marked as external and entered in the method dictionary. The second half
 * supplies a unit check that works during an evaluation: it compares the values with the arguments
 * of the signature found in the context, then gives the result its declared unit.
 */
#include "QarZebFunctionFactory.h"

#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprFactory.h"
#include "QarZebMethodFactory.h"
#include "QarZebParmServices.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebTermFactory.h"
#include "QarZebUnitAdvice.h"
#include "QarZebUnitErrors.h"

QAR_EXTENSION(QarZebFunctionFactory, "QarZebUsrFactory", "QarZebRuse");

namespace
{
// Guards the creating methods only; InitMethods, AddConstant and ParseAndEval go straight to their
// targets without asking.
bool IsStarted() { return QarZebRelationFeatureFactory::nbinit_ != 0; }

QarZebMethodDictionary& Dictionary() { return *QarZebMethodDictionary::GetMethodDictionary(); }

// Enters a signature that belongs to another library.
QarIZebSignature_var Publish(const QarIZebSignature_var& signature)
{
    // The mark is set first, so that the dictionary receives a signature that already counts as
    // external.
    signature->SetInformation(QarZebSigInfoExternal);
    Dictionary().AddMethod(signature);
    return signature;
}
} // namespace

QarIZebSignature_var QarZebFunctionFactory::CreateFunction(const QarUnicodeString& name,
                                                           const QarUnicodeString& returnType,
                                                           QarZebEvaluationFunction evaluation,
                                                           QarZebMagnitudeFunction check,
                                                           QarIZebSignature::Mode notation)
{
    if (!IsStarted()) return NULL_var;
    // The signature is returned just as QarParmDictionary delivers it; only the overload with a
    // type object goes through Publish here.
    return QarParmDictionary::CreateFunction(name, returnType, evaluation, check, notation);
}

QarIZebSignature_var QarZebFunctionFactory::CreateFunction(const QarUnicodeString& name,
                                                           const QarIZebType_var& returnType,
                                                           QarZebEvaluationFunction evaluation,
                                                           QarZebMagnitudeFunction check,
                                                           QarIZebSignature::Mode notation)
{
    if (!IsStarted()) return NULL_var;
    return Publish(QarParmDictionary::CreateFunction(name, returnType, evaluation, check, notation));
}

QarIZebSignature_var QarZebFunctionFactory::CreateSignature(const QarUnicodeString& name)
{
    // The new signature gets a name and a notation, but no return type, arguments or evaluation
    // function at this point, so the caller has to work on the one returned.
    if (!IsStarted()) return NULL_var;
    const QarIZebSignature_var signature =
        QarZebExprFactory::ExprFactory->CreateSignature(QarZebContext::FunctionType, name);
    signature->SetNotation(QarIZebSignature::SignatureMode, nullptr);
    return Publish(signature);
}

QarIZebArg_var QarZebFunctionFactory::CreateArg(const QarUnicodeString& name, const QarUnicodeString& typeName,
                                                QarIZebArg::Mode mode)
{
    // An unknown type name ends in a null argument, the same answer as before initialization, so
    // callers can't tell the two cases apart by the result.
    const QarIZebType_var type = QarParmDictionary::FindType(typeName);
    return type ? CreateArg(name, type, mode) : QarIZebArg_var();
}

QarIZebArg_var QarZebFunctionFactory::CreateArg(const QarUnicodeString& name, const QarIZebType_var& type,
                                                QarIZebArg::Mode mode)
{
    return IsStarted() ? QarZebMethodFactory::myFactory_.CreateArg(name, type, mode) : QarIZebArg_var();
}

void QarZebFunctionFactory::InitMethods() { Dictionary().InitMethods(); }
void QarZebFunctionFactory::AddConstant(const QarIZebParm_var& constant) { Dictionary().AddConstant(constant); }

QarIZebInst_var QarZebFunctionFactory::ParseAndEval(const QarUnicodeString& text, const QarIZebMagnitude_var& magnitude)
{
    return QarZebTermFactory::myFactory_.ParseAndEval(text, magnitude);
}

QarZebEvalContext* QarZebFunctionFactory::CreateEvalContext()
{
    // Each call allocates another context, and nothing here keeps the pointer.
    return new QarZebEvalContextSimple(QarZebEvalContext::SourceExpression);
}

// Sets of a document

void QarZebFunctionFactory::AddToCurrentRelationSet(const QarBaseUnknown_var& object,
                                                    const QarIParmPublisher_var& publisher)
{
    QarZebParmServices::AddToCurrentRelationSet(object, publisher);
}

void QarZebFunctionFactory::AddToCurrentParameterSet(const QarBaseUnknown_var& object,
                                                     const QarIParmPublisher_var& publisher)
{
    QarZebParmServices::AddToCurrentParameterSet(object, publisher);
}

// The current set is the only one of its kind.
QarBaseUnknown_var QarZebFunctionFactory::GetKnowledgeSet(int kind, const QarBaseUnknown_var& object, int)
{
    // Without an object, or with one that yields no publisher, the search starts from the root of
    // the literals in the UI context. The last parameter has no influence on the result, and a
    // kind outside 0 to 3 gives null.
    QarIParmPublisher_var publisher = object;
    if (!publisher) publisher = QarJuxServices::GetLiteralsRootInUIContext(NULL_var, NULL_var);
    switch (kind) {
    case 0:
        return QarZebParmServices::GetCurrentParameterSet(publisher);
    case 1:
        return QarZebParmServices::GetCurrentRelationSet(publisher);
    case 2:
        return QarZebParmServices::GetCurrentOptimizationSet(publisher);
    case 3:
        return QarZebParmServices::GetCurrentRuleBase(publisher);
    default:
        return NULL_var;
    }
}

// Units

namespace
{
// Null for types without unit.
QarIZebMKSUnit_var DeclaredUnit(const QarIZebArg_var& argument)
{
    const QarIZebMagnitude_var magnitude = argument->Type();
    return magnitude ? magnitude->MKS() : QarIZebMKSUnit_var();
}

// Reports a value that doesn't fit.
bool HasDeclaredUnit(const QarIZebMKS_var& value, const QarIZebArg_var& argument, const QarIZebSignature_var& function,
                     const QarZebEvalContext* context)
{
    const QarIZebMKSUnit_var declared = DeclaredUnit(argument);
    // An argument without a unit accepts everything, and a value that is null as a measured
    // quantity, such as a missing optional one, passes too. Only two known units can clash.
    if (!declared || !value || declared->IsCompatible(value->GetMKS())) return true;
    const QarUnicodeString advice = QarZebUnitAdvice::ForArgument(value, declared, QarZebUnitAdvice::Counting, context);
    // The error names the declared unit, then the unit of the value. Its third part is the advice,
    // or the name of the function when there is no advice to give.
    QarZebAssignMKS(declared->Name(), value->GetMKS()->Name(), advice.GetLengthInChar() ? advice : function->Name())
        .Throw();
    return false;
}

// Returns false at the first value that doesn't fit, and then leaves the result untouched. Without
// a context or a signature there is nothing to compare with, which counts as success.
QarZeb::Boolean CheckAndAssignMKS(QarListValQarBaseUnknown_var* values, const QarIZebParm_var& result,
                                  const QarZebEvalContext* context)
{
    const QarIZebSignature_var function = context ? context->GetSignature() : QarIZebSignature_var();
    if (!function) return QarZeb::True;

    // Optional arguments may have no value; the last argument may have several.
    const int declared = function->PrototypeSize();
    // Needs at least one declared argument, since the prototype is indexed from 1 and there would
    // be no last argument to repeat.
    const bool repeatsLast = declared > 0 && function->HasVariableArgNb();
    // With 2 declared arguments and 5 values, a repeating function has all 5 checked, the values 3
    // to 5 against argument 2 through the std::min in the loop. Without repetition, 3 declared
    // arguments and 2 values give 2 checks.
    const int checked = repeatsLast ? values->Size() : std::min(declared, values->Size());
    for (int i = 1; i <= checked; ++i)
        if (!HasDeclaredUnit((*values)[i], (*function->Prototype())[std::min(i, declared)], function, context))
            return QarZeb::False;

    const QarIZebMKS_var measured = result;
    const QarIZebMKSUnit_var unit = DeclaredUnit(function->ReturnedArg());
    // Done last, so that the result takes the declared unit only after the values have passed. A
    // result that isn't measured, or a return type without unit, is left as it is.
    if (measured && unit) measured->SetMKS(unit);
    return QarZeb::True;
}
} // namespace

// The check is local to this source, so other libraries can reach it only through this pointer.
QarZebMagnitudeFunction QarZebFunctionFactory::GetAssignMKSFunction() { return &CheckAndAssignMKS; }

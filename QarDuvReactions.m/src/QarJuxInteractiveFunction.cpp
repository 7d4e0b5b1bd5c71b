/*
 * Lets texts call a method by the declaration its user wrote. BuildMethodSignature turns that
 * declaration into the signature that texts see and puts a QarJuxMethodEvaluator on it; a call
 * reaches the evaluator's Do, which finds the feature again and calls its Run. Run hands over to
 * the relation if there is one. Otherwise it matches the arguments to the declaration, runs the
 * program and copies what was written to "ReturnParm" into the result.
 */
#include "QarJuxInteractiveFunction.h"

#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarJuxAction.h"
#include "QarParmDictionary.h"
#include "QarZebArgumentValue.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprFactory.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebInnerEvaluation.h"
#include "QarZebMethodFactory.h"
#include "QarZebParseException.h"
#include "QarZebRaiseExc.h"
#include "QarZebRunningText.h"
#include "QarZebSignature.h"
#include "QarZebTextNesting.h"

#include <memory>
#include <optional>

QAR_EXTENSION(QarJuxInteractiveFunction, "juxMethod");

// How texts call it

void QarJuxInteractiveFunction::WriteMethodName(const QarUnicodeString& name)
{
    const QarISpecAttrAccess_var attributes = GetImpl(0);
    attributes->SetString(attributes->GetKey("Name"), name);
}

QarUnicodeString QarJuxInteractiveFunction::ReadMethodName()
{
    const QarISpecAttrAccess_var attributes = GetImpl(0);
    return attributes->GetString(attributes->GetKey("Name"));
}

void QarJuxInteractiveFunction::WriteMethodFlag(int method)
{
    const QarISpecAttrAccess_var attributes = GetImpl(0);
    attributes->SetBoolean(attributes->GetKey("Method"), method != 0);
}

int QarJuxInteractiveFunction::ReadMethodFlag()
{
    const QarISpecAttrAccess_var attributes = GetImpl(0);
    return attributes->GetBoolean(attributes->GetKey("Method"));
}

// The signature

namespace
{
bool StandsForResult(const QarIZebArg_var& argument) { return argument->Name() == "ReturnParm"; }

// Null when the declaration doesn't parse, or names a type that doesn't exist.
QarIZebSignature_var ReadDeclaration(const QarUnicodeString& declaration)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarIZebSignature_var signature;
    // The parser hands over its error object, which is freed here unread: the outcome is judged by
    // the signature alone.
    const std::unique_ptr<const QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseSignature("Method", declaration, signature));
    return signature && !(signature->GetInformation() & QarZebSigInfoInvalid) ? signature : NULL_var;
}
} // namespace

QarIZebSignature_var QarJuxInteractiveFunction::BuildMethodSignature()
{
    // A null outcome isn't kept, so a declaration that couldn't be used is read again at the next
    // call.
    if (signature_) return signature_;
    const QarJuxAction* relation = AsRelation();
    const QarIZebSignature_var declared = ReadDeclaration(relation ? relation->GetSignature() : GetParam());
    if (!declared) return NULL_var;
    const QarIZebSignature_var signature =
        QarZebExprFactory::ExprFactory->CreateSignature(QarZebContext::OperatorType, ReadMethodName());
    // For "(ReturnParm : #Out Length, x : #In Length) : Length" the new signature has the one
    // argument x and gives a Length. ReturnParm is left out because callers don't pass it; Run
    // puts it back. A single InOut argument makes the whole method unavailable to texts.
    for (const QarIZebArg_var argument : *declared->Prototype()) {
        if (argument->GetMode() == QarIZebArg::InOut) return NULL_var;
        if (!StandsForResult(argument)) signature->AddArgument(argument);
    }
    if (ReadMethodFlag() && !signature->PrototypeSize()) return NULL_var; // a method's first argument is its object
    signature->SetReturnedArg(
        QarZebMethodFactory::myFactory_.CreateArg(declared->ReturnedArg()->Type(), QarIZebArg::Out));
    signature->SetNotation(ReadMethodFlag() ? QarIZebSignature::MethodMode : QarIZebSignature::FunctionMode, nullptr);
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarJuxMethodEvaluator>(this, ReadMethodName()));
    return signature_ = signature;
}

// Keeps the feature itself rather than the function interface, so that Do asks for the interface
// anew at each call. The name is copied so that an error can still name the method when the
// feature no longer answers.
QarJuxMethodEvaluator::QarJuxMethodEvaluator(const QarIZebFunction_var& method, const QarUnicodeString& name)
    : feature_(method->GetImpl(0)), name_(name)
{
}

void QarJuxMethodEvaluator::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                               const QarZebEvalContext* context) const
{
    const QarIZebFunction_var method = feature_;
    if (method) return method->Run(arguments, result, context);
    QarZebRaiseExc::RaiseNotEvaluable(name_);
}

QarZeb::Boolean QarJuxMethodEvaluator::DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments,
                                                        const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarIZebFunctionFactory_var functions = QarZebGlobalFunctions::GetFunctionFactory();
    return functions->GetAssignMKSFunction()(arguments, result, context);
}

// Running

QarJuxAction* QarJuxInteractiveFunction::AsRelation() const
{
    // An action without an expression counts as no relation, and the method then runs its own
    // text.
    const QarIJuxAction_var action = this;
    auto* relation = QarCast<QarJuxAction>(action);
    return relation && relation->Expression() ? relation : nullptr;
}

QarIZebSignature_var QarJuxInteractiveFunction::GetDescription()
{
    QarJuxAction* relation = AsRelation();
    return relation ? relation->GetDescription() : Signature();
}

QarZeb::Boolean QarJuxInteractiveFunction::IsRunnable()
{
    QarJuxAction* relation = AsRelation();
    return relation ? relation->IsRunnable() : CanBeEvaluated();
}

void QarJuxInteractiveFunction::Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                    const QarZebEvalContext* context) const
{
    if (const QarJuxAction* relation = AsRelation()) return relation->Run(arguments, result, context);
    std::optional<QarZebEvalContextImpl> own;
    // The context made here lives in own, outside the condition, because RunProgram still uses it
    // below.
    if (!context) context = &own.emplace(GetImpl(0), QarZebEvalContext::SourceExpression);
    // A copy, since ReturnParm is inserted and the entries are replaced below; the caller's list
    // must stay as it is.
    QarListValQarBaseUnknown_var all = arguments ? *arguments : QarListValQarBaseUnknown_var();
    const QarIZebSignature_var declared = const_cast<QarJuxInteractiveFunction*>(this)->Signature();
    const QarListValQarBaseUnknown_var prototype = declared ? *declared->Prototype() : QarListValQarBaseUnknown_var();
    const QarIZebArg_var first = prototype.Size() ? prototype[1] : NULL_var;
    QarIZebParm_var value;
    // Lists count from 1. For the declaration with ReturnParm and x, a call brings one argument;
    // inserting value in front makes two, which agrees with the two of the prototype.
    if (first && StandsForResult(first)) {
        value = QarParmDictionary::GetVolatileFactory()->CreateParm(first->Type(), result->Name());
        all.InsertAt(1, value);
    }
    // Without a signature the prototype is empty: the number isn't checked, the loop below does
    // nothing and the arguments reach the program as they came.
    if (declared && all.Size() != prototype.Size()) { // declared anew since the calling text was parsed
        QarZebRaiseExc::RaiseWrongNumberArg();
    }
    for (int i = 1; i <= prototype.Size(); ++i) all[i] = QarZebArgumentValue(all[i], prototype[i]);
    const bool isDone = RunProgram(all, context);
    // After an evaluation error the result isn't written and keeps what it had.
    if (isDone && value) result->Valuate(value->Value());
}

bool QarJuxInteractiveFunction::RunProgram(QarListValQarBaseUnknown_var& arguments,
                                           const QarZebEvalContext* context) const
{
    const QarBaseUnknown_var held = this; // it may delete itself
    const QarZebTextNesting texts;
    if (texts.IsEndless()) { // which its caller is told
        QarDuvEvaluationError::RaiseEndlessText(context);
        return false;
    }
    // Must be in place before the program runs, because HasFailed is asked about that run
    // afterwards.
    const QarZebInnerEvaluation inner(context, const_cast<QarJuxInteractiveFunction*>(this)->ReadMethodName());
    const QarZebRunningText running(*this, QarZebRunningText::Call);
    // No result is passed: what the method gives travels in the first argument, from which Run
    // fetches it.
    QarZebProgramFeat::Run(&arguments, NULL_var, context);
    return !inner.HasFailed();
}

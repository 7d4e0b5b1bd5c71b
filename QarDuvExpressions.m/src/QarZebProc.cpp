/*
 * Evaluates a body of terms under a signature, checks its units and keeps its values in layers.
 * SetBody has to come before a run or a check, as these work on the body directly. Run evaluates
 * the body, or resumes it at a given step, and hands back the current parameter of the body's
 * result variable. The layer methods all go through ForEachLayered, so that arguments, body and
 * result stay on the same layer.
 */
#include "QarZebProc.h"

#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebType.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebOpenStep.h"
#include "QarZebStepRow.h"
#include "QarZebTextUnits.h"
#include "QarZebUnitAdvice.h"
#include "QarZebUnitErrors.h"

QarZebProc::QarZebProc(const QarIZebSignature_var& signature, const QarIZebTerm_var& body, const QarIZebType_var& kind)
    : QarZebExpr(signature, kind)
{
    if (!kind->IsaKindOf(QarZebContext::ProcedureType)) QarZebRaiseExc::RaiseInvalidType();
    SetBody(body);
    if (body) return;
    // Without a body there is nothing to collect variables from, so they are made from the
    // prototype. AddSubExpr has a body add its own.
    for (const QarIZebArg_var argument : *signature->Prototype())
        Add(QarMake<QarZebFvar>(argument, QarZebFvar::Outside));
}

// bodyList_ holds the reference to the body, while body_ and call_ are plain pointers into it, so
// the three have to change together. A null body clears both pointers.
void QarZebProc::SetBody(const QarIZebTerm_var& body)
{
    if (body_) QarZebValuePlaces::Change(); // the new one may bring further variables
    bodyList_ = {body};
    body_ = body ? &body->Node() : nullptr;
    call_ = body_ ? body_->AsCall() : nullptr;
    if (body_) NoteUnitOf(*body_);
}

void QarZebProc::AddSubExpr(const QarIZebTerm_var& body)
{
    SetBody(body);
    if (body) body->AddVars(this);
}

void QarZebProc::ListParameters(QarListValQarBaseUnknown_var& parameters) const
{
    for (const QarIZebFvar_var variable : *FormalVars()) parameters.Append(variable->Result());
}

// Here i counts from 0, but the list from 1: Parameter(0) is the first variable.
QarIZebParm_var QarZebProc::Parameter(int i) const { return QarIZebFvar_var((*FormalVars())[i + 1])->Result(); }

QarIZebArg::Mode QarZebProc::CheckMode(const QarIZebFvar_var& variable, QarIZebArg::Mode mode) const
{
    if (!Knows(variable)) QarZebRaiseExc::RaiseInvalidArg(variable->Name());
    return Body().CheckMode(variable, mode);
}

// An attribute is read when its value is asked for, but the result of a formula outlives the context.
static void ReadOnDemand(const QarIZebParm& result)
{
    if (!result.PlainValue()) result.Value();
}

QarIZebParm& QarZebProc::Run(const QarZebEvalContext* context, QarZebStep* next)
{
    QarZebTerm& body = Body();
    // Has to be a named local, so that the step stays open until Run returns.
    const QarZebOpenStep step([this] { return QarBaseUnknown_var(this); });
    if (next)
        Steps()->RunFrom(next, context);
    else
        body.Eval(context);
    QarIZebParm& result = *body.ResultVariable().CurrentParameter();
    if (context) ReadOnDemand(result);
    // While units are open, CheckMagnitude leaves the result unchecked, so it is judged here by
    // its value. One that doesn't fit is unset and the caller gets no number in a wrong unit.
    if (HasOpenUnits() && result.IsSet() && !HasFittingUnits(context)) result.Unset();
    return result;
}

QarZeb::Boolean QarZebProc::CheckMagnitude(const QarZebEvalContext* context)
{
    return QarZebCheckUnits(Body(), context) && (HasOpenUnits() || CheckItself(context));
}

// Whether the value has the unit of what the expression is for.
QarZeb::Boolean QarZebProc::CheckItself(const QarZebEvalContext* context)
{
    if (context) context->SetLineno(body_->GetLineno());
    // Null where the declared type is no magnitude; then there is no unit to compare.
    const QarIZebMagnitude_var declared = Signature()->ReturnedArg()->Type();
    return !declared || GivesUnit(declared->MKS(), context);
}

bool QarZebProc::GivesUnit(const QarIZebMKSUnit_var& expected, const QarZebEvalContext* context) const
{
    // A result that has no measure passes, as does a unit that fits.
    const QarIZebMKS_var value = body_->Result();
    if (!value || QarZebUnitAdvice::Fits(*body_, expected)) return true;
    QarZebAssignMKS(value->GetMKS()->Name(), expected->Name(),
                    QarZebUnitAdvice::ForValue(*body_, expected, QarZebUnitAdvice::Counting, context))
        .Throw();
    return false;
}

// Layers

// The arguments, the body and the result. A body that is a variable is one of the first.
template <class Operation>
void QarZebProc::ForEachLayered(const Operation& operation)
{
    for (const QarIZebFvar_var variable : *FormalVars()) operation(*variable);
    // Taking such a variable twice would give it two new layers where the others get one.
    if (body_ && !body_->AsVariable()) operation(*body_);
    operation(ResultVariable());
}

void QarZebProc::NewLayer()
{
    ForEachLayered([](QarIZebTerm& term) { term.NewLayer(); });
}

void QarZebProc::DeleteLayers()
{
    ForEachLayered([](QarIZebTerm& term) { term.DeleteLayers(); });
}

void QarZebProc::RemoveLayer(int layer)
{
    ForEachLayered([&](QarIZebTerm& term) { term.RemoveLayer(layer); });
}

void QarZebProc::SelectLayer(int layer)
{
    ForEachLayered([&](QarIZebTerm& term) { term.SelectLayer(layer); });
}

void QarZebProc::GenExpr(QarZeb::Boolean withValues, QarZebStream& stream, const QarIParmPublisher_var& publisher) const
{
    if (withValues)
        stream << Name() << " " << body_->Content();
    else
        body_->Gen(stream, publisher);
    stream << myendl;
}

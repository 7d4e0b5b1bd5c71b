#include "QarZebEvaluatorExp.h"

#include "QarZebArgumentList.h"
#include "QarZebProc.h"
#include "QarZebRaiseExc.h"
#include "QarZebStepRow.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>

namespace
{
[[gnu::noinline]] void Valuate(QarIZebParm& parameter, const QarIZebInst& value) { parameter.Valuate(&value); }

// As Valuate, but without a handle for a number that nobody asks about.
void Pass(const QarZebInst& value, double number, QarIZebParm& to)
{
    QarZebInst* place = to.PlaceForNumber();
    if (place && value.Fits(place->GetKind()))
        place->SetNumber(number);
    else
        Valuate(to, value);
}

const QarZebTerm& CallOf(const QarIZebTerm_var& term)
{
    if (!term) QarZebRaiseExc::RaiseNullPtrAccess();
    return term->Node();
}
} // namespace

QarZebEvaluatorExp::QarZebEvaluatorExp(QarZebTerm* root)
    : root_(QarCast<QarZebProc>(root)), life_(QarBaseUnknown_var(root_))
{
    Root();
}

QarZebProc& QarZebEvaluatorExp::Root() const
{
    if (!life_.GetComponent()) QarZebRaiseExc::RaiseNullPtrAccess();
    return *root_;
}

QarZebTerm& QarZebEvaluatorExp::Expr() const { return Root(); }

inline bool QarZebEvaluatorExp::IsBoundTo(const QarListValQarBaseUnknown_var* arguments) const
{
    const auto isSame = [](const QarBaseUnknown* bound, const QarBaseUnknown* given) { return bound == given; };
    return arguments && boundAt_ == QarZebValuePlaces::Version() && std::ranges::equal(bound_, *arguments, isSame);
}

void QarZebEvaluatorExp::Bind(const QarZebProc& root, QarListValQarBaseUnknown_var* arguments) const
{
    const auto holdsForGood = [](const QarBaseUnknown* variable, const QarBaseUnknown* given) {
        const auto* holder = QarCast<QarZebFvar>(variable);
        return holder->FitsForGood() && holder->Holds(given);
    };
    const auto isBound = [&] { return std::ranges::equal(*root.FormalVars(), *arguments, holdsForGood); };
    if (!arguments || !isBound()) const_cast<QarZebEvaluatorExp*>(this)->SetParameters(arguments);
    boundAt_ = isBound() ? QarZebValuePlaces::Version() : 0;
    bound_.assign(arguments->begin(), arguments->end());
}

void QarZebEvaluatorExp::Evaluate(const QarZebEvalContext* context) { QarVar<QarZebProc>(&Root())->Eval(context); }

void QarZebEvaluatorExp::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context) const
{
    QarZebProc& root = Root();
    const bool isBound = IsBoundTo(arguments);
    QarZebStepRow* steps = isBound && !QarZebWaitingRelations::AreAnyNew() ? root.Steps() : nullptr;
    const auto [value, number] = steps ? steps->Compute(context) : QarZebStepRow::Computed();
    if (!value) return RunInFull(root, isBound, arguments, result, context);
    if (result) Pass(*value, number, *result);
}

void QarZebEvaluatorExp::RunInFull(QarZebProc& root, bool isBound, QarListValQarBaseUnknown_var* arguments,
                                   const QarIZebParm_var& result, const QarZebEvalContext* context) const
{
    const QarVar<QarZebProc> held = &root;
    if (!isBound) Bind(root, arguments);
    const QarIZebParm& value = root.Run(context);
    if (!result) return;
    if (const QarZebInst* plain = value.PlainValue())
        Pass(*plain, plain->Number(), *result);
    else
        result->Valuate(value.Value());
}

void QarZebEvaluatorExp::Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term));
    Do(arguments, term->Result(), context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context)
{
    const QarZebArgumentList arguments(CallOf(term));
    const QarVar<QarZebProc> root = &Root(); // held while it runs
    if (!IsBoundTo(arguments)) Bind(*root, arguments);
    return root->CheckMagnitude(context);
}

QarZeb::Boolean QarZebEvaluatorExp::CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    unit = NULL_var;
    return QarVar<QarZebProc>(&Root())->CheckMagnitude(context);
}

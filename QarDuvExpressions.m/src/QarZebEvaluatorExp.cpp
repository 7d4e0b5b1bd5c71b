#include "QarZebEvaluatorExp.h"

#include "QarZebArgumentList.h"
#include "QarZebProc.h"
#include "QarZebRaiseExc.h"
#include "QarZebStepRow.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <utility>

namespace
{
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
    return arguments && boundAt_ == QarZebValuePlaces::Version() && last_.Are(*arguments);
}

void QarZebEvaluatorExp::Bind(const QarZebProc& root, QarListValQarBaseUnknown_var* arguments) const
{
    const auto holdsForGood = [](const QarBaseUnknown* variable, const QarBaseUnknown* given) {
        const auto* holder = QarCast<QarZebFvar>(variable);
        return holder->FitsForGood() && holder->Holds(given);
    };
    const auto isBound = [&] {
        return std::ranges::equal(*root.FormalVars(), std::as_const(*arguments), holdsForGood);
    };
    steps_ = {};
    if (!arguments || !isBound()) const_cast<QarZebEvaluatorExp*>(this)->SetParameters(arguments);
    boundAt_ = isBound() ? QarZebValuePlaces::Version() : 0;
    last_.Take(*arguments);
}

void QarZebEvaluatorExp::Evaluate(const QarZebEvalContext* context) { QarVar<QarZebProc>(&Root())->Eval(context); }

void QarZebEvaluatorExp::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context) const
{
    const bool isKnown =
        IsBoundTo(arguments) && steps_.first && (steps_.value || !result) && !QarZebWaitingRelations::AreAnyNew();
    QarZebStep* next = isKnown ? QarZebStepRow::RunPlainly(steps_, context) : nullptr;
    if (!next || next != steps_.end) return RunInFull(arguments, result, context, next);
    QarIZebParm* taker = result;
    if (taker && (taker != taker_ || !place_.Take(steps_.value->Number()))) GiveTo(*taker);
}

// Runs the tree from the step `next` on, or from the beginning when that is null.
void QarZebEvaluatorExp::RunInFull(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                   const QarZebEvalContext* context, QarZebStep* next) const
{
    const QarBaseUnknown_var held = const_cast<QarZebEvaluatorExp*>(this);
    const QarVar<QarZebProc> root = &Root();
    if (!IsBoundTo(arguments)) Bind(*root, arguments);
    const QarIZebParm& value = root->Run(context, next);
    if (result) result->Valuate(value.Value());
    Remember(*root);
}

// Keeps the steps for the next evaluation, unless values have got other places meanwhile.
void QarZebEvaluatorExp::Remember(const QarZebProc& root) const
{
    QarZebStepRow* row = boundAt_ == QarZebValuePlaces::Version() ? root.Steps() : nullptr;
    steps_ = row ? row->Steps() : QarZebSteps();
    taker_ = nullptr;
}

// Gives the value to a parameter, and finds out where the next one can be written. A parameter that is made for a
// single evaluation has no value yet, and so no such place.
void QarZebEvaluatorExp::GiveTo(QarIZebParm& result) const
{
    taker_ = &result;
    place_ = QarZebNumberPlace(result);
    const bool takesAll = place_ && place_.Kind() != QarZebInst::Kind::Integer && steps_.value->Fits(place_.Kind());
    if (!takesAll) place_ = {};
    result.Valuate(static_cast<const QarIZebInst*>(steps_.value));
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

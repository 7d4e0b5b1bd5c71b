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
    const bool isKnown = IsBoundTo(arguments) && steps_.first && (steps_.HasNumber() || !result) &&
                         !QarZebWaitingRelations::AreAnyNew() && QarZebStepRow::MayRunPlainly(context);
    if (!isKnown) return RunInFull(arguments, result, context, nullptr);
    // The last line at once: nobody could ask for it between the steps.
    static_cast<const QarZebEvalContextSimple*>(context)->SetLineno(steps_.line);
    QarZebStep* next = steps_.first->Run();
    if (next != steps_.end) return RunInFull(arguments, result, context, next);
    if (result) GiveTo(*result);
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
    steps_ = row ? row->GivePlainRun() : QarZebPlainRun();
    taker_ = nullptr;
}

inline void QarZebEvaluatorExp::GiveTo(QarIZebParm& result) const
{
    if (&result != taker_ || !place_.Take(steps_.Number())) GiveToOther(result);
}

// Finds out, too, where the next number can be written. A parameter that is made for a single evaluation has no value
// yet, and so no such place.
void QarZebEvaluatorExp::GiveToOther(QarIZebParm& result) const
{
    using Kind = QarZebInst::Kind;
    const bool isTruth = steps_.kind == Kind::Boolean, hasValue = result.PlainValue() != nullptr;
    if (hasValue && &result != taker_) {
        taker_ = &result;
        place_ = QarZebNumberPlace(result);
        if (place_ && place_.Kind() != (isTruth ? Kind::Boolean : Kind::Real)) place_ = {};
    }
    if (hasValue && !isTruth && TakesReals(result))
        result.Valuate(steps_.Number());
    else
        result.Valuate(Root().Body().Result()->Value());
}

inline bool QarZebEvaluatorExp::TakesReals(const QarIZebParm& parameter) const
{
    const QarIZebType_var type = parameter.Type();
    if (static_cast<QarIZebType*>(type) == static_cast<QarIZebType*>(realType_)) return true;
    if (QarZebInst::KindOf(type) != QarZebInst::Kind::Real) return false;
    realType_ = type;
    return true;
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

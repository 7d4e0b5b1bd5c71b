#include "QarZebTextUnits.h"

#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIZebFunction.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebNodeInContext.h"
#include "QarZebOperatorUnits.h"
#include "QarZebTreeWalk.h"
#include "QarZebUnitAdvice.h"

#include <algorithm>
#include <vector>

namespace
{
using Unit = QarIZebMKSUnit_var;

bool IsSame(const Unit& a, const Unit& b) { return a->IsKnown() == b->IsKnown() && a->IsEqual(b); }

Unit UnitOf(const QarZebTerm& term) { return QarIZebMKS_var(term.Result())->GetMKS(); }

int CountOperands(const QarZebFctExpr& node) { return node.SubExpressions()->Size(); }

bool IsBlock(QarZebTerm& term) { return term.AsCall() && term.AsCall()->IsBlock(); }

// The first operand that runs only sometimes, or again and again; behind the last one if there is none.
int FirstBlock(const QarZebFctExpr& node)
{
    int i = 0;
    while (i < CountOperands(node) && !IsBlock(node.Operand(i))) ++i;
    return i;
}

bool IsAssignment(const QarZebFctExpr& call) { return CountOperands(call) == 2 && call.Name() == "="; }

bool RunsProgram(const QarZebFctExpr& call) { return call.Name() == "Run"; }
bool RunsAnyProgram(const QarZebTerm& body)
{
    return QarZebHasTerm(body, [](QarZebTerm& term) { return term.AsCall() && RunsProgram(*term.AsCall()); });
}

// Only the run tells what it measures.
bool IsOpen(QarZebTerm& term) { return term.AsCall() && term.AsCall()->HasOpenUnits(); }

// Whether an action with these arguments could be assigned those of its call.
bool FitsAction(const QarZebFctExpr& call, const QarIZebSignature_var& action, const QarZebEvalContext* context)
{
    const QarZebNodeInContext inContext(static_cast<const QarZebEvalContextSimple*>(context), call);
    const int count = std::min(action->PrototypeSize(), CountOperands(call) - 1);
    for (int i = 1; i <= count; ++i) {
        const QarIZebArg_var argument = (*action->Prototype())[i];
        const bool isQuantity = !!QarIZebMagnitude_var(argument->Type()); // others take every unit
        QarZebTerm& given = call.Operand(i);
        if (!isQuantity || argument->GetMode() == QarIZebArg::Out || IsOpen(given)) continue;
        const QarIZebParm_var target = QarParmDictionary::GetVolatileFactory()->CreateParm(argument->Type(), "");
        if (!QarZebCheckAssignment(target, given.Result(), context)) return false;
    }
    return true;
}

class Walk
{
  public:
    Walk(QarZebTerm& body, const QarZebEvalContext* context, const QarZebDeclarationOfAction& declarationOf);
    Walk(const Walk&) = delete;
    ~Walk();

    // False when units don't fit.
    bool Check(QarZebTerm& statement);
    // Goes on where other units don't fit than those of calls.
    void CheckOnlyCalls() { checksOnlyCalls_ = true; }
    void SetObserver(QarZebUnitObserver* observer) { observer_ = observer; }
    const QarZebFctExpr* MisfitCall() const { return misfitCall_; }

  private:
    using Units = std::vector<Unit>; // of the local variables, at one place of the text

    int PlaceOf(QarZebTerm& term) const;
    void Measure(const Units& units);
    bool CheckBranches(const QarZebFctExpr& form);
    bool CheckLoop(const QarZebFctExpr& loop);
    void MeasureLoopVariable(const QarZebFctExpr& loop);
    bool CheckCalculation(QarZebTerm& term);
    bool CheckUnits(QarZebTerm& term);
    bool CheckCall(const QarZebFctExpr& call);
    Unit Assigned(const QarZebFctExpr& call) const;
    void Add(const std::vector<Units>& cases);
    void ForgetWhatDiffers();

    QarZebTerm& body_;
    const QarZebEvalContext* context_;
    const QarZebDeclarationOfAction& declarationOf_;
    bool checksOnlyCalls_ = false;
    QarZebUnitObserver* observer_ = nullptr;
    const QarZebFctExpr* misfitCall_ = nullptr;
    std::vector<QarZebFvar*> locals_;
    Units unknown_, measured_; // before the walk, and now
    std::vector<Units> cases_; // that can occur where the walk is
};

Walk::Walk(QarZebTerm& body, const QarZebEvalContext* context, const QarZebDeclarationOfAction& declarationOf)
    : body_(body), context_(context), declarationOf_(declarationOf)
{
    for (QarZebTreeWalk walk(body); QarZebTerm* term = walk.Next();) {
        QarZebFvar* variable = term->AsVariable();
        if (!variable || !variable->IsLocalReal() || PlaceOf(*variable) >= 0) continue;
        locals_.push_back(variable);
        unknown_.push_back(UnitOf(*variable));
    }
    measured_ = unknown_;
    cases_ = {unknown_};
}

// Gives the variables their first units again, and so all that is computed from them.
Walk::~Walk()
{
    if (locals_.empty()) return;
    Measure(unknown_);
    const QarErrorScope forgotten(QarErrorScope::Forget);
    body_.CheckMagnitude(context_);
}

int Walk::PlaceOf(QarZebTerm& term) const
{
    const auto found = std::ranges::find(locals_, term.AsVariable());
    return found == locals_.end() ? -1 : static_cast<int>(found - locals_.begin());
}

void Walk::Measure(const Units& units)
{
    for (std::size_t i = 0; i < locals_.size(); ++i) {
        if (measured_[i] == units[i]) continue;
        measured_[i] = units[i];
        QarIZebMKS_var(locals_[i]->Result())->SetMKS(units[i]);
    }
}

bool Walk::Check(QarZebTerm& statement)
{
    const QarZebFctExpr* node = statement.AsCall();
    if (!node || (!node->IsBlock() && FirstBlock(*node) == CountOperands(*node))) return CheckCalculation(statement);
    if (!node->IsBlock()) return node->Name().SearchSubString("for") == 0 ? CheckLoop(*node) : CheckBranches(*node);
    for (int i = 0; i < CountOperands(*node); ++i)
        if (!Check(node->Operand(i))) return false;
    return true;
}

// A condition and its block, perhaps with what follows "else", or the latter alone.
bool Walk::CheckBranches(const QarZebFctExpr& form)
{
    const int first = FirstBlock(form), count = CountOperands(form);
    for (int i = 0; i < first; ++i)
        if (!CheckCalculation(form.Operand(i))) return false;
    if (observer_ && first == 2) MeasureLoopVariable(form);
    const std::vector<Units> before = cases_;
    const bool runsOne = first == 0 || count - first == 2;
    std::vector<Units> after = runsOne ? std::vector<Units>() : before;
    for (int i = first; i < count; ++i) {
        cases_ = before;
        if (!Check(form.Operand(i))) return false;
        after.insert(after.end(), cases_.begin(), cases_.end());
    }
    cases_.clear();
    Add(after);
    return true;
}

// Each pass goes on from what the one before has left.
bool Walk::CheckLoop(const QarZebFctExpr& loop)
{
    constexpr int enoughPasses = 3;
    for (int pass = 0; pass < enoughPasses; ++pass) {
        const std::size_t known = cases_.size();
        if (!CheckBranches(loop)) return false;
        if (cases_.size() == known) return true;
    }
    ForgetWhatDiffers(); // as in volume = volume*side
    return true;
}

void Walk::MeasureLoopVariable(const QarZebFctExpr& loop)
{
    const int variable = PlaceOf(loop.Operand(0));
    const Unit unit = variable < 0 ? Unit() : observer_->UnitInLoop(*locals_[variable], loop.Operand(1));
    if (!unit) return;
    for (Units& units : cases_) units[variable] = unit;
}

bool Walk::CheckCalculation(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    const bool assigns = call && IsAssignment(*call), runsProgram = call && RunsProgram(*call);
    const int target = assigns ? PlaceOf(call->Operand(0)) : -1, variableOfLoop = PlaceOf(term);
    for (Units& units : cases_) {
        Measure(units);
        const bool fits = CheckUnits(target < 0 ? term : call->Operand(1)); // the variable takes everything
        if (!fits || (runsProgram && !CheckCall(*call))) return false;
        if (observer_) observer_->See(term);
        if (target >= 0) units[target] = Assigned(*call);
        if (variableOfLoop >= 0) units[variableOfLoop] = unknown_[variableOfLoop];
        for (int i = 0; call && !assigns && i < CountOperands(*call); ++i) {
            const int place = PlaceOf(call->Operand(i));
            const bool mayBeWritten = runsProgram || call->OperandMode(i) != QarIZebArg::In;
            if (place >= 0 && mayBeWritten) units[place] = unknown_[place];
        }
    }
    if (cases_.size() > 1) Add(std::exchange(cases_, {}));
    return true;
}

bool Walk::CheckUnits(QarZebTerm& term) { return term.CheckMagnitude(context_) || checksOnlyCalls_; }

bool Walk::CheckCall(const QarZebFctExpr& call)
{
    const QarIZebSignature_var declared = declarationOf_(&call.Operand(0));
    if (!declared || call.IsSpread() || FitsAction(call, declared, context_)) return true;
    misfitCall_ = &call;
    return false;
}

Unit Walk::Assigned(const QarZebFctExpr& call) const
{
    QarZebTerm& value = call.Operand(1);
    return IsOpen(value) || QarZebUnitAdvice::IsZero(value) ? unknown_[PlaceOf(call.Operand(0))] : UnitOf(value);
}

// Each once.
void Walk::Add(const std::vector<Units>& cases)
{
    constexpr std::size_t most = 16;
    for (const Units& units : cases) {
        const auto isIt = [&](const Units& known) { return std::ranges::equal(known, units, IsSame); };
        if (std::ranges::none_of(cases_, isIt)) cases_.push_back(units);
    }
    if (cases_.size() > most) ForgetWhatDiffers();
}

void Walk::ForgetWhatDiffers()
{
    Units units = cases_[0];
    for (std::size_t i = 0; i < units.size(); ++i) {
        const auto isIt = [&](const Units& other) { return IsSame(other[i], units[i]); };
        if (!std::ranges::all_of(cases_, isIt)) units[i] = unknown_[i];
    }
    cases_ = {units};
}
} // namespace

QarIZebSignature_var QarZebDeclarationIn(const QarIZebParm_var& parameter)
{
    const QarIJuxAction_var action = QarZebExprServices::ObjectIn(parameter);
    return action ? QarIZebFunction_var(action)->GetDescription() : QarIZebSignature_var();
}

bool QarZebCheckUnits(QarZebTerm& body, const QarZebEvalContext* context, QarZebUnitObserver* observer)
{
    if (!IsBlock(body)) {
        const bool fits = body.CheckMagnitude(context);
        if (fits && observer) observer->See(body);
        return fits;
    }
    const QarZebDeclarationOfAction declarationOf = [](const QarIZebTerm_var& variable) {
        return QarZebDeclarationIn(variable->Result());
    };
    Walk walk(body, context, declarationOf);
    walk.SetObserver(observer);
    return walk.Check(body);
}

const QarZebFctExpr* QarZebFindMisfitCall(QarZebTerm& body, const QarZebDeclarationOfAction& declarationOf)
{
    if (!RunsAnyProgram(body)) return nullptr;
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    Walk walk(body, &context, declarationOf);
    walk.CheckOnlyCalls();
    walk.Check(body);
    return walk.MisfitCall();
}

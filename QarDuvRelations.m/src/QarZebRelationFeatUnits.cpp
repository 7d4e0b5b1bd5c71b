#include "QarErrorScope.h"
#include "QarFollowing.h"
#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParmServices.h"
#include "QarZebProc.h"
#include "QarZebRelationFeat.h"
#include "QarZebRoundedQuantity.h"
#include "QarZebSetting.h"
#include "QarZebTextNesting.h"
#include "QarZebTextUnits.h"
#include "QarZebTreeWalk.h"
#include "QarZebUnitAdvice.h"
#include "QarZebUnitErrors.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Whether the units in the text fit: when it is typed, when it has run, and with what a call gives it.

namespace
{
// Lives while a text is checked. That leads on to the actions that it runs, and there may be very many ways through
// these. What is left out is checked when it runs.
class UnitCheck
{
  public:
    UnitCheck() { count_ = depth_++ ? count_ + 1 : 1; }
    UnitCheck(const UnitCheck&) = delete;
    ~UnitCheck() { --depth_; }

    static bool IsFarReaching() { return depth_ > QarZebTextNesting::deepest || count_ > most; }

  private:
    static constexpr int most = 1000;
    static inline int depth_ = 0, count_ = 0; // of texts since the outermost
};
} // namespace

QarZeb::Boolean QarZebRelationFeat::CheckMagnitude()
{
    const bool isEvaluable = IsBound() && bound_.isChecked && !QarJuxServices::IsTemporarilyBroken(Feature());
    if (!isEvaluable && !CanBeEvaluated()) return QarZeb::False;
    const bool isTried = evaluation_.hasFailed || evaluation_.isUnderWay;
    if (QarZebParmServices::IsRelEvaluationEnabled() && !isTried) {
        const QarZebSetting unchecked(leavesUnitsUnchecked_, true);
        Evaluate();
        if (!Text()) return QarZeb::False; // whoever heard of it has deleted it
    }
    const bool fits = CheckUnits();
    Text()->NoteUnitMistake(!fits);
    if (const QarListValQarBaseUnknown_var filled = TakeFilledLists(); filled.Size()) { // by the text itself
        Text()->NoteAwaitedItems(!EmptyLists().empty());
        TellSlipsOfItems(filled);
    }
    return fits;
}

// For a text that can be evaluated. Tells where they don't fit.
bool QarZebRelationFeat::CheckUnits()
{
    const QarZebEvalContextImpl context(this, QarZebEvalContext::SourceExpression);
    const QarErrorScope errors(QarErrorScope::HandOn, &context);
    if (HasAllParameters()) SetArguments(ArgumentParameters()); // messages name them, even if it can't run
    return HasFittingUnits(context);
}

// Whether units fit that only the run tells

// Such as d**x. Any power of a plain number is one.
static bool IsQuantityWithComputedExponent(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call || !(call->Name() == "**")) return false;
    const QarZebFvar* base = call->Operand(0).AsVariable();
    const bool isGiven = base && base->Argument() && QarZebMajordomeAction::PlaceOf(base->Argument()),
               isNumber = base && !isGiven && !base->IsLocalReal() && !QarIZebMagnitude_var(base->ValueType());
    return !isNumber && QarZebHasTerm(call->Operand(1), [](QarZebTerm& part) {
        return part.AsVariable() && !part.AsVariable()->IsConst();
    });
}

static bool RunsProgram(QarZebTerm& term) { return term.AsCall() && term.AsCall()->Prototype()->Name() == "Run"; }

// Such as Half.Run(List[1])
static bool GivesValueOfRun(QarZebTerm& term)
{
    const auto isOpen = [](const QarIZebTerm_var& operand) { return QarZebExpr::IsMeasuredByRun(operand->Node()); };
    return RunsProgram(term) && std::ranges::any_of(*term.AsCall()->SubExpressions(), isOpen);
}

QarZebRelationFeat::UnitsOfRun QarZebRelationFeat::FindUnitsOfRun()
{
    if (IsBound() && bound_.unitsOfRun) return *bound_.unitsOfRun;
    const QarIZebTerm_var body = Body();
    const auto differs = [](QarZebTerm& term) { return IsQuantityWithComputedExponent(term) || GivesValueOfRun(term); };
    UnitsOfRun units = UnitsOfRun::AreKnown;
    if (body && QarZebHasTerm(body->Node(), differs))
        units = UnitsOfRun::Differ;
    else if (body && TakesQuantities())
        units = UnitsOfRun::DependOnCalls;
    else if (body && ComputesOutput() && QarZebExpr::IsMeasuredByRun(body->Node()))
        units = UnitsOfRun::AreOpen;
    else if (body && QarZebHasTerm(body->Node(), &RunsProgram))
        units = UnitsOfRun::DependOnCalls;
    return Bind().unitsOfRun.emplace(units);
}

void QarZebRelationFeat::CheckUnitsOfRun(const QarListValQarBaseUnknown_var& arguments,
                                         const QarZebEvalContext& context)
{
    if (leavesUnitsUnchecked_) return;
    const QarListValQarBaseUnknown_var newLists = TakeFilledLists();
    if (newLists.Size()) ToBeFound().checkedUnits.reset();
    const UnitsOfRun units = FindUnitsOfRun();
    const bool areUnclear = newLists.Size() || units != UnitsOfRun::AreKnown;
    if (!areUnclear || WereUnitsChecked({})) return;
    if (TakesQuantities())
        CheckUnitsOfCall(arguments);
    else
        CheckUnitsAgain(units, context);
    if (!newLists.Size()) return;
    if (QarFollowing::IsUnderWay()) Text()->NoteAwaitedItems(!EmptyLists().empty());
    TellSlipsOfItems(newLists);
}

// Other values may measure something else. That is told once, until it fits again, but anew to whoever calls an action.
void QarZebRelationFeat::CheckUnitsAgain(UnitsOfRun units, const QarZebEvalContext& context)
{
    const bool hadMistake = Text()->HadUnitMistake();
    const QarErrorScope errors(hadMistake ? QarErrorScope::Forget : QarErrorScope::HandOn, &context);
    const unsigned passingChecks = passingUnitChecks_;
    const bool fits = units == UnitsOfRun::AreOpen ? HasUnitOfOutput(context) : HasFittingUnits(context);
    const bool isFollowing = QarFollowing::IsUnderWay(); // a call that changes nothing else is no step of undo
    if (isFollowing && fits == hadMistake) Text()->NoteUnitMistake(!fits);
    if (units == UnitsOfRun::DependOnCalls && passingChecks == passingUnitChecks_) NoteCheckedUnits({});
}

bool QarZebRelationFeat::WereUnitsChecked(const QarListValQarBaseUnknown_var& given) const
{
    const auto& checked = Found().checkedUnits;
    return checked && checked->textsRead == QarZebExpressionFeat::TextsRead() && checked->given == given;
}

void QarZebRelationFeat::NoteCheckedUnits(const QarListValQarBaseUnknown_var& given) const
{
    ToBeFound().checkedUnits = {QarZebExpressionFeat::TextsRead(), given};
}

// What calls give

// Whether calls may give it a quantity of any kind.
static bool TakesAnyQuantity(const QarIZebArg_var& argument)
{
    const QarIZebType_var type = argument->Type();
    return QarZebMajordomeAction::PlaceOf(argument) && QarZebInst::KindOf(type) == QarZebInst::Kind::Real &&
           !QarIZebMagnitude_var(type);
}

bool QarZebRelationFeat::TakesQuantities() const
{
    return IsCalled() && std::ranges::any_of(*Text()->Signature()->Prototype(), TakesAnyQuantity);
}

static QarIZebMKSUnit_var UnitOf(const QarBaseUnknown_var& value)
{
    const QarIZebMKS_var measure = value;
    return measure ? measure->GetMKS() : QarIZebMKSUnit_var();
}

bool QarZebRelationFeat::TakesUnits(const QarListValQarBaseUnknown_var& values)
{
    if (UnitCheck::IsFarReaching()) return true;
    if (!CanBeEvaluated() || FindUnitsOfRun() == UnitsOfRun::AreKnown) return true;
    if (areUnitsInCheck_ || Text()->IsRunning()) return true; // it calls itself
    QarListValQarBaseUnknown_var arguments = ArgumentParameters();
    const QarListValQarBaseUnknown_var& declared = *Text()->Signature()->Prototype();
    for (int i = 1; i <= arguments.Size(); ++i)
        if (const int place = QarZebMajordomeAction::PlaceOf(declared[i]); place && place <= values.Size())
            arguments[i] = values[place];
    return CheckUnitsOfCall(arguments);
}

bool QarZebRelationFeat::CheckUnitsOfCall(const QarListValQarBaseUnknown_var& arguments)
{
    if (Text()->HadUnitMistake()) return true; // which was told
    QarListValQarBaseUnknown_var given;
    for (const QarBaseUnknown_var& argument : arguments) given.Append(UnitOf(argument));
    if (WereUnitsChecked(given)) return true;
    const QarZebEvalContextImpl context(this, QarZebEvalContext::SourceExpression);
    const QarErrorScope errors(QarErrorScope::HandOn, &context);
    const unsigned passingChecks = passingUnitChecks_;
    SetArguments(arguments);
    if (!HasFittingUnits(context)) return false;
    if (passingChecks == passingUnitChecks_) NoteCheckedUnits(given);
    return true;
}

namespace
{
// Sees to what a program gives others, and to what it does with the numbers that it was given. Only the first misfit is
// told.
class UnitsOfCalls final : public QarZebUnitObserver
{
  public:
    explicit UnitsOfCalls(const QarZebEvalContext& context) : context_(context) {}

    void See(QarZebTerm& calculation) override
    {
        const QarZebFctExpr* call = calculation.AsCall();
        if (!fit_ || !call) return;
        if (call->Name() == "=") fit_ = FitsTarget(call->Operand(1), call->Operand(0));
        if (RunsProgram(calculation) && !call->IsSpread()) fit_ = FitsProgram(*call);
    }
    QarIZebMKSUnit_var UnitInLoop(QarZebFvar&, QarZebTerm&) override { return {}; }

    bool Fit() const { return fit_; }

  private:
    static bool FitsProgram(const QarZebFctExpr& call)
    {
        const QarIZebRelation_var program = QarZebExprServices::ObjectIn(call.Operand(0).Result());
        auto* action = QarCast<QarZebRelationFeat>(program);
        QarListValQarBaseUnknown_var values;
        for (int i = 1; i < call.SubExpressions()->Size(); ++i) values.Append(call.Operand(i).Result());
        return !action || action->TakesUnits(values);
    }

    // Whoever wrote the text was told about all other numbers and angles.
    bool FitsTarget(QarZebTerm& value, QarZebTerm& target) const
    {
        const auto isGiven = [](QarZebTerm& term) {
            const QarZebFvar* variable = term.AsVariable();
            return variable && variable->Argument() && TakesAnyQuantity(variable->Argument()) &&
                   UnitOf(variable->Result())->IsKnown(); // unlike before the first call
        };
        const QarIZebMKSUnit_var expected = UnitOf(target.Result());
        if (!expected || !QarZebHasTerm(value, isGiven)) return true;
        context_.SetLineno(target.GetLineno());
        const std::vector<QarZebRoundedQuantity> rounded = QarZebRoundedQuantity::FindAll(value, expected, &context_);
        if (!rounded.empty())
            return Refuse(QarDuvError(QarErrorScope::InLine(rounded[0].Tell()), QarErrorScope::Relation(),
                                      QarJUXErrorSeverity::Warning, " ", " "));
        const QarUnicodeString advice = QarZebUnitAdvice::ForPlainNumber(value, expected, &context_),
                               number = QarParmDictionary::RealType->MKS()->Name();
        return !advice.GetLengthInChar() || Refuse(QarZebAssignMKS(number, expected->Name(), advice));
    }

    static bool Refuse(QarDuvError&& misfit)
    {
        misfit.Throw();
        return false;
    }

    const QarZebEvalContext& context_;
    bool fit_ = true;
};
} // namespace

bool QarZebRelationFeat::HasFittingUnits(const QarZebEvalContext& context)
{
    const UnitCheck check;
    const QarZebSetting checked(areUnitsInCheck_, true);
    if (FindUnitsOfRun() == UnitsOfRun::Differ) ++passingUnitChecks_;
    if (Kind().IsProgram()) {
        UnitsOfCalls calls(context);
        return QarZebCheckUnits(Body()->Node(), &context, &calls) && calls.Fit();
    }
    QarIZebMKSUnit_var unit;
    return Text()->CheckMagnitude(unit, &context) && HasUnitOfOutput(context);
}

// For what a call gives, which is without value before the first one. Messages name it as the text does.
static QarIZebParm_var StandInFor(const QarIZebParm_var& value, const QarIZebArg_var& argument,
                                  const QarUnicodeString& name)
{
    const QarIZebType_var type = argument->Type();
    const QarIZebParm_var standIn = QarZebExprFactory::ExprFactory->CreateParm(type, name, QarZebFvar::Outside);
    if (!value || !QarZebExprServices::IsaKindOf(value, type)) return standIn;
    if (!QarZebExprServices::HoldsPlainValue(*value)) return value;
    if (TakesAnyQuantity(argument)) QarIZebMKS_var(standIn)->SetMKS(UnitOf(value));
    if (value->IsSet()) standIn->Valuate(value->Value());
    return standIn;
}

void QarZebRelationFeat::SetArguments(QarListValQarBaseUnknown_var arguments)
{
    const QarListValQarBaseUnknown_var &own = ArgumentParameters(), &declared = *Text()->Signature()->Prototype();
    for (int i = 1; i <= arguments.Size(); ++i)
        if (!own[i])
            arguments[i] = StandInFor(arguments[i], declared[i],
                                      QarZebValueServices::SuppressBackQuote(NameOfCallArgument(declared[i])));
    Text()->SetParameters(&arguments);
}

// The text of a formula for plain numbers doesn't tell that by itself: such texts may give any number.
bool QarZebRelationFeat::HasUnitOfOutput(const QarZebEvalContext& context)
{
    const QarIZebMKS_var output = ComputesOutput() ? Output() : QarIZebParm_var();
    const QarIZebTerm_var root = Text()->AccessTreeRoot();
    auto* formula = QarCast<QarZebProc>(root);
    const bool isUnknown = formula && formula->HasOpenUnits() && evaluation_.hasFailed;
    return !output || !formula || isUnknown || formula->GivesUnit(output->GetMKS(), &context);
}

void QarZebRelationFeat::ForgetUnitMistake()
{
    if (Text()) Text()->NoteUnitMistake(false);
}

bool QarZebRelationFeat::HasUnitMistake()
{
    const QarErrorScope errors(QarErrorScope::Forget);
    return CanBeEvaluated() && !CheckUnits();
}

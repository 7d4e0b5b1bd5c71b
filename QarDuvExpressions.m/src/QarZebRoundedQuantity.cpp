/*
 * Finds calls that make a whole number of a quantity with a unit, and writes them with the unit
 * stated. FindAll does so for a whole expression, InsteadOfCall for the one call at which the
 * context stands. Both move a QarZebTreeWalk to the call before they make a CallInText, which
 * takes the surrounding call from the path of the walk. Its text then depends on three things: the
 * unit that is meant at that place, a unit that is multiplied behind the call, and the operator
 * around it.
 */
#include "QarZebRoundedQuantity.h"

#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebFctExpr.h"
#include "QarZebMeantUnit.h"
#include "QarZebSourceText.h"
#include "QarZebUnitAdvice.h"

#include <algorithm>
#include <cmath>

namespace
{
using Text = QarUnicodeString;
using Unit = QarIZebMKSUnit_var;

// Terms

bool Measures(const QarZebTerm& term, const Unit& unit)
{
    // Without a known unit the answer is no for any unit asked for.
    const QarIZebMKS_var measure = term.Result();
    return measure && measure->GetMKS()->IsKnown() && measure->GetMKS()->IsEqual(unit);
}
bool IsAngle(const QarZebTerm& term) { return Measures(term, QarParmDictionary::AngleType->MKS()); }
bool IsPlain(const QarZebTerm& term) { return Measures(term, QarParmDictionary::RealType->MKS()); }

int CountOperands(const QarZebFctExpr& call) { return call.SubExpressions()->Size(); }

QarZebFvar* ConstantIn(QarZebTerm& term)
{
    return term.AsVariable() && term.AsVariable()->IsConst() ? term.AsVariable() : nullptr;
}
double NumberIn(QarZebTerm& term) { return term.Result()->Value()->AsReal(); }

bool IsNumber(QarZebTerm& term, std::initializer_list<double> numbers)
{
    // The constant is tested first, as NumberIn reads the value without a check. The tolerance is
    // relative: 360.2 passes for 360, but 361 doesn't.
    return ConstantIn(term) && IsPlain(term) &&
           std::ranges::any_of(numbers, [&](double each) { return std::abs(NumberIn(term) / each - 1) < 1e-3; });
}

// Unlike an arc that is counted, as in R*A/5mm.
bool IsMeasuredAngle(QarZebTerm& value)
{
    std::vector<QarZebTerm*> open = {&value};
    while (!open.empty()) {
        QarZebTerm& term = *open.back();
        open.pop_back();
        // This part is settled, but the others on the stack still have to hold.
        if (QarZebUnitAdvice::IsAngleItself(term)) continue;
        const QarZebFctExpr* call = term.AsCall();
        if (!call || !IsAngle(term)) return false;
        if (call->KeepsUnit()) {
            for (int i = 0; i < CountOperands(*call); ++i) open.push_back(&call->Operand(i));
        } else if (QarZebIsCallOf(*call, {"*", "/"})) {
            // The angle is the second operand in 2*A and the first in A*2 or A/2. Whatever stands
            // beside it has to be a plain number that doesn't convert between radians and degrees.
            const int angle = call->Name() == "*" && IsPlain(call->Operand(0)) ? 1 : 0;
            QarZebTerm& number = call->Operand(1 - angle);
            if (!IsPlain(number) || QarZebConvertsAngle(number)) return false;
            open.push_back(&call->Operand(angle));
        } else {
            return false;
        }
    }
    return true;
}

// The degrees of a turn, divided by an angle: 360/A
bool DividesTurn(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    // With A = 45deg, which is 0.7854 in radians, 180/A gives about 229 where 4 is meant.
    return call && call->Name() == "/" && IsNumber(call->Operand(0), {360, 180}) && IsMeasuredAngle(call->Operand(1));
}

// Only the law knows what it takes.
bool IsLaw(const QarZebFctExpr& call) { return call.Name() == "Evaluate"; }

// Unlike 1/rad, which is equal to an angle.
bool IsExactAngle(const Unit& unit)
{
    // Comparing the units would let 1/rad pass, so the unit is divided by that of an angle, and a
    // plain number has to remain.
    Unit rest;
    return unit && unit->Divide(QarParmDictionary::AngleType->MKS(), rest) &&
           rest->IsEqual(QarParmDictionary::RealType->MKS());
}

// Where an angle is meant, n*t is one, too.
bool RoundsQuantity(const QarZebFctExpr& call, const Unit& meant)
{
    QarZebTerm& value = call.Operand(0);
    // The second test looks at the unit of the value alone and not at its parts, so it accepts
    // n*t, but only where the place calls for an angle.
    return IsMeasuredAngle(value) || (IsExactAngle(meant) && IsAngle(value)) || QarZebUnitAdvice::IsCount(value);
}

// Texts

// A call that takes a quantity for a number, at its place in a text.
class CallInText
{
  public:
    // The walk has reached it.
    CallInText(const QarZebFctExpr& call, const Unit& meant, const QarZebTreeWalk& walk,
               const QarZebEvalContext* context);

    QarZebRoundedQuantity InUsualUnit() const;
    Text Instead(const Text& unit) const { return Instead(unit, isQuantity_); }
    // As a thermometer shows it, unlike a difference.
    bool MayBeInCelsius() const { return !(call_.Name() == "mod") && QarZebUnitAdvice::MayBeInCelsius(quantity_); }

  private:
    Text Instead(const Text& unit, bool isQuantity) const;
    Text Source(QarZebTerm& term) const { return QarZebWithIndexes(QarZebTypedSourceOf(term, context_), context_); }
    // For places where the text goes on with * or /; Source serves the others.
    Text Factor(QarZebTerm& term) const { return QarZebWithIndexes(QarZebFactorOf(term, context_), context_); }
    // A law stands before the name with a dot, and so isn't repeated among the arguments.
    Text Name() const { return (IsLaw(call_) ? Source(call_.Operand(0)) + "." : "") + call_.Name(); }
    Text Written() const;
    QarIZebUnit_var UnitBehind() const;
    Text Remainder(const Text& unit, bool isQuantity) const;
    Text InBrackets(const Text& text, bool isSum) const;

    // These refer to terms of the tree, which has to outlive this object.
    const QarZebFctExpr& call_;
    QarZebTerm& quantity_;
    const QarZebEvalContext* context_;
    bool isQuantity_; // or meant as a plain number
    // Null where the call is the whole value; then no unit stands behind it and no brackets are
    // needed.
    QarZebFctExpr* outer_ = nullptr;
    bool isFirst_ = true; // among its operands
};

CallInText::CallInText(const QarZebFctExpr& call, const Unit& meant, const QarZebTreeWalk& walk,
                       const QarZebEvalContext* context)
    : call_(call),
      quantity_(call.Operand(IsLaw(call) ? 1 : 0)),
      context_(context),
      isQuantity_(!meant || Measures(quantity_, meant))
{
    if (walk.Path().empty()) return;
    outer_ = walk.Path().back().term->AsCall();
    // The count is 1 while the walk is inside the first operand.
    isFirst_ = walk.Path().back().passed == 1;
}

// By which the text multiplies the number, as in ceil(W)*1in. Null where it doesn't.
QarIZebUnit_var CallInText::UnitBehind() const
{
    if (!outer_ || !isFirst_ || !(outer_->Name() == "*")) return {};
    QarZebTerm& factor = outer_->Operand(1);
    const QarIZebUnit_var unit = ConstantIn(factor) ? ConstantIn(factor)->Unit() : QarIZebUnit_var();
    // The number is held in MKS units: 1in is 0.0254 there and converts back to 1. A factor of 2in
    // gives 2 and is no mere unit, so it isn't taken.
    const bool isOne = unit && std::abs(unit->ConvertFromMKS(NumberIn(factor)) - 1) < 1e-9;
    // The unit also has to suit what is rounded: 1kg behind a rounded length says nothing about
    // how to count it.
    return isOne && Measures(quantity_, unit->Magnitude()->MKS()) ? unit : QarIZebUnit_var();
}

// With the blanks that most texts have.
Text CallInText::Written() const
{
    Text arguments;
    for (int i = IsLaw(call_) ? 1 : 0; i < CountOperands(call_); ++i)
        arguments += (arguments.GetLengthInChar() ? ", " : "") + Source(call_.Operand(i));
    return Name() + "(" + arguments + ")";
}

QarZebRoundedQuantity CallInText::InUsualUnit() const
{
    const QarIZebUnit_var behind = UnitBehind();
    const bool isInRadians = behind && behind->Symbol() == "rad"; // round(A)*1rad is meant as 30deg, too
    // The text of the outer product is replaced as a whole, so that 1rad goes and the call gives
    // an angle by itself.
    if (isInRadians) return {Source(*outer_), Instead("deg", true)};
    const QarIZebMKSUnit_var unit = QarIZebMKS_var(quantity_.Result())->GetMKS();
    const Text shown = QarParmDictionary::FindMagnitude(unit->Name())->Unit()->Symbol();
    // A unit behind the call wins over the usual one. For W = 2.5in, ceil(W) counts 0.0635 and
    // gives 1; ceil(W/1in) gives 3, and the factor 1in that stays in the text makes it 3in.
    return {Written(), Instead(behind ? behind->Symbol() : shown, isQuantity_)};
}

Text CallInText::Instead(const Text& unit, bool isQuantity) const
{
    const Text name = call_.Name(), one = "1" + unit;
    // Comes first because mod needs its divisor as well. What it gives is a difference, hence the
    // brackets of a sum.
    if (name == "mod") return InBrackets(Remainder(unit, isQuantity), true);
    if (isQuantity && name == "round") return "round(" + Source(quantity_) + ", \"" + unit + "\", 0)";
    // Celsius has its zero at 273.15K, so the quantity is taken from 0degC and counted in kelvins.
    // For T = 20.6degC, floor((T - 0degC)/1K) is 20, and *1K + 0degC makes it 20degC again.
    const bool hasOwnZero = unit == "degC";
    const Text counted = hasOwnZero ? "(" + Source(quantity_) + " - 0degC)/1K" : Factor(quantity_) + "/" + one,
               number = Name() + "(" + counted + ")";
    // Where a number is meant, the count is the result and isn't multiplied back.
    if (!isQuantity) return number;
    return InBrackets(number + (hasOwnZero ? "*1K + 0degC" : "*" + one), hasOwnZero);
}

// mod() itself would cut off decimals.
Text CallInText::Remainder(const Text& unit, bool isQuantity) const
{
    QarZebTerm& divisor = call_.Operand(1);
    const Text number = Factor(divisor), quantity = Factor(quantity_),
               step = ConstantIn(divisor) ? number + unit : "(" + number + "*1" + unit + ")",
               quotient = "int(" + quantity + "/" + step + ")";
    // For L = 12.5mm and a divisor of 5, the first form is L - 5mm*int(L/5mm), which is 2.5mm, and
    // the second L/1mm - 5*int(L/5mm), which is 2.5.
    return isQuantity ? Source(quantity_) + " - " + step + "*" + quotient
                      : quantity + "/1" + unit + " - " + number + "*" + quotient;
}

// Where an operator beside it would take only a part.
Text CallInText::InBrackets(const Text& text, bool isSum) const
{
    // A power needs brackets around either operand. Behind a division, x/int(L/1mm)*1mm would
    // divide first and then multiply by 1mm. A sum needs them beside the other operators, too, as
    // in 2*(L - 5mm).
    const bool isPart = outer_ && (QarZebIsCallOf(*outer_, {"**"}) || (outer_->Name() == "/" && !isFirst_) ||
                                   (isSum && QarZebIsCallOf(*outer_, {"+", "-", "*", "/"})));
    return isPart ? "(" + text + ")" : text;
}
} // namespace

QarUnicodeString QarZebRoundedQuantity::Tell() const
{
    return QarGetNlsString("QarZebErrors", "CountsInRadians", {written, meant});
}

std::vector<QarZebRoundedQuantity> QarZebRoundedQuantity::FindAll(QarZebTerm& value, const QarIZebMKSUnit_var& meant,
                                                                  const QarZebEvalContext* context)
{
    std::vector<QarZebRoundedQuantity> found;
    // The operands of a law are left out of the walk.
    QarZebTreeWalk walk(value, [](const QarZebFctExpr& call) { return !IsLaw(call); });
    QarZebMeantUnits units(walk, meant);
    while (QarZebTerm* term = walk.Next()) {
        const QarZebFctExpr* call = term->AsCall();
        if (!call || !call->GivesWholeNumber()) continue;
        QarZebTerm& rounded = call->Operand(0);
        // Has to be asked while the walk stands at this call, since the meaning comes from the
        // calls around it.
        const Unit ofCall = units.Find();
        if (RoundsQuantity(*call, ofCall))
            found.push_back(CallInText(*call, ofCall, walk, context).InUsualUnit());
        else if (DividesTurn(rounded))
            found.push_back({QarZebTypedSourceOf(rounded, context),
                             QarZebTypedSourceOf(rounded.AsCall()->Operand(0), context) + "deg/" +
                                 QarZebFactorOf(rounded.AsCall()->Operand(1), context)});
    }
    return found;
}

QarUnicodeString QarZebRoundedQuantity::Mend(QarUnicodeString text, QarZebTerm& value, const QarIZebMKSUnit_var& meant)
{
    // A text is replaced wherever it stands in the form that Written gives it; with other blanks
    // it stays as it is.
    for (const auto& [written, own] : FindAll(value, meant, nullptr)) text.ReplaceAll(written, own);
    return text;
}

QarUnicodeString QarZebRoundedQuantity::InsteadOfCall(const QarZebEvalContext* context)
{
    const QarZebFctExpr* call = QarZebCallIn(context);
    // The answer is empty unless the context stands at a law or a call that gives a whole number.
    if (!call || !(IsLaw(*call) || call->GivesWholeNumber())) return {};
    const QarIZebTerm_var procedure = QarZebTextIn(context);
    // Starting from the body of the procedure lets the walk see what surrounds the call. Without a
    // procedure the call is its own root, and its text is written as if it stood alone.
    QarZebTreeWalk walk(procedure ? procedure->GetSubExpr(0)->Node() : static_cast<const QarZebTerm&>(*call));
    walk.GoTo(*call);
    const CallInText inText(*call, QarZebMeantUnit(context), walk, context);
    const auto [written, meant] = inText.InUsualUnit();
    if (inText.MayBeInCelsius())
        return QarGetNlsString("QarParamKernel", "WriteTemperature", {meant, inText.Instead("degC")});
    return QarGetNlsString("QarZebErrors", "ForeignWord", {meant, QarGetNlsString("QarZebErrors", "Word", {written})});
}

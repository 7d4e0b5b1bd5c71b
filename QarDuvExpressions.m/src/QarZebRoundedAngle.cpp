/*
 * Finds the places in an expression where an angle is rounded or counted by its number of radians,
 * and writes what they would be in degrees. FindAll goes down the tree from the value and takes
 * along whether each part is meant as an angle, since this decides between an angle and a plain
 * number in the new text. Writer makes that text, Tell puts both texts in a message, and Mend
 * replaces one by the other.
 */
#include "QarZebRoundedAngle.h"

#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebFctExpr.h"
#include "QarZebSourceText.h"
#include "QarZebTextUnits.h"
#include "QarZebTreeWalk.h"
#include "QarZebUnitAdvice.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
using Text = QarUnicodeString;

// Terms

bool Measures(const QarZebTerm& term, const QarIZebType_var& type)
{
    // A term whose unit isn't known is neither an angle nor plain.
    const QarIZebMKS_var measure = term.Result();
    return measure && measure->GetMKS()->IsKnown() && measure->GetMKS()->IsEqual(type->MKS());
}
bool IsAngle(const QarZebTerm& term) { return Measures(term, QarParmDictionary::AngleType); }
bool IsPlain(const QarZebTerm& term) { return Measures(term, QarParmDictionary::RealType); }

int CountOperands(const QarZebFctExpr& call) { return call.SubExpressions()->Size(); }

bool IsNumber(QarZebTerm& term, std::initializer_list<double> numbers)
{
    if (!term.AsVariable() || !term.AsVariable()->IsConst() || !IsPlain(term)) return false;
    const double number = term.Result()->Value()->AsReal();
    // The tolerance is relative, so that shortened constants match: 3.14 differs from pi by 0.05
    // percent and 57.3 from 180/pi by less than 0.01.
    return std::ranges::any_of(numbers, [&](double each) { return std::abs(number / each - 1) < 1e-3; });
}

// Between radians and degrees, as in A*180/PI.
bool Converts(QarZebTerm& number)
{
    constexpr double pi = std::numbers::pi;
    // Looks through the whole operand, so the factor in A*(180/3.14) is found, too.
    return QarZebHasTerm(number, [](QarZebTerm& part) { return IsNumber(part, {pi, 2 * pi, 180 / pi, pi / 180}); });
}

// Unlike an arc that is counted, as in R*A/5mm.
bool IsMeasuredAngle(QarZebTerm& value)
{
    // Holds the parts that still have to prove to be angles. One that fails refuses the whole
    // value.
    std::vector<QarZebTerm*> open = {&value};
    while (!open.empty()) {
        QarZebTerm& term = *open.back();
        open.pop_back();
        if (QarZebUnitAdvice::IsAngleItself(term)) continue;
        const QarZebFctExpr* call = term.AsCall();
        if (!call || !IsAngle(term)) return false;
        if (call->KeepsUnit()) {
            for (int i = 0; i < CountOperands(*call); ++i) open.push_back(&call->Operand(i));
        } else if (QarZebIsCallOf(*call, {"*", "/"})) {
            // In 2*A the angle is the second operand; in A*2 and A/2 it is the first. The walk
            // goes on with the angle, and the other operand has to be a plain number, which 5mm in
            // R*A/5mm is not.
            const int angle = call->Name() == "*" && IsPlain(call->Operand(0)) ? 1 : 0;
            QarZebTerm& number = call->Operand(1 - angle);
            if (!IsPlain(number) || Converts(number)) return false;
            open.push_back(&call->Operand(angle));
        } else {
            return false;
        }
    }
    return true;
}

bool RoundsAngle(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    return call && call->GivesWholeNumber() && IsMeasuredAngle(call->Operand(0));
}

// The degrees of a turn, divided by an angle: 360/A
bool DividesTurn(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    // With A = 30deg, which is 0.5236 in radians, 360/A gives about 687.5 where 12 is meant.
    return call && call->Name() == "/" && IsNumber(call->Operand(0), {360, 180}) && IsMeasuredAngle(call->Operand(1));
}

// 1rad
bool IsRadian(QarZebTerm& term)
{
    const QarZebFvar* constant = term.AsVariable();
    return constant && constant->IsConst() && constant->Unit() && constant->Unit()->Symbol() == "rad";
}

// For an argument of an action.
bool IsAngleDeclared(const QarZebFctExpr& call, int operand)
{
    const QarIZebSignature_var action = QarZebDeclarationIn(call.Operand(0).Result());
    // Operand 0 is the action itself, so operand 1 is its first argument. The prototype counts
    // from 1 as well, and the same index serves both.
    const bool isArgument = action && operand > 0 && operand <= action->PrototypeSize();
    return isArgument && QarIZebArg_var((*action->Prototype())[operand])->Type() == QarParmDictionary::AngleType;
}

// Whether an operand is meant as an angle, in a call whose own value is one or not.
bool IsMeantAsAngle(const QarZebFctExpr& call, int operand, bool isAngle)
{
    if (call.IsItem(operand) || QarZebIsCallOf(call, {"sin", "cos", "tan"})) return true;
    if (call.Name() == "Run") return IsAngleDeclared(call, operand);
    // A call that has the unit of an angle already, such as n*1deg, gets it from one operand; the
    // plain n beside it is a number. So the meaning is passed down through plain calls alone.
    if (!isAngle || !IsPlain(call)) return false;
    if (call.KeepsUnit()) return true;
    // Both factors of a product can carry the angle, but of a quotient just the dividend: in A/n,
    // n is a number. A factor such as 180/PI shows that the text converts by itself.
    const bool isFactor = call.Name() == "*" || (call.Name() == "/" && operand == 0);
    return isFactor && !Converts(call.Operand(1 - operand));
}

// Texts

class Writer
{
  public:
    explicit Writer(const QarZebEvalContext* context) : context_(context) {}

    Text Call(const QarZebFctExpr& call) const
    {
        Text operands;
        // Mend looks for this text in the source, so the blank after the comma matters.
        for (int i = 0; i < CountOperands(call); ++i)
            operands += (i ? ", " : "") + QarZebTypedSourceOf(call.Operand(i), context_);
        return call.Name() + "(" + operands + ")";
    }

    Text Instead(const QarZebFctExpr& call, bool isAngle, bool isAlone) const
    {
        const Text name = call.Name(), angle = QarZebTypedSourceOf(call.Operand(0), context_),
                   factor = QarZebFactorOf(call.Operand(0), context_);
        if (name == "mod") {
            // For A = 30.5deg, mod(A, 7) becomes A - 7deg*int(A/7deg), which is 2.5deg, or as a
            // plain number A/1deg - 7*int(A/7deg), which is 2.5. Both are differences and need
            // brackets unless they stand alone.
            const Text rest = Remainder(isAngle ? angle : factor + "/1deg", factor, call.Operand(1), isAngle);
            return isAlone ? rest : "(" + rest + ")";
        }
        if (!isAngle) return name + "(" + factor + "/1deg)";
        // Of the rounding calls just round takes a unit itself: round(A, "deg", 0). Others count
        // degrees and multiply back, as in int(A/1deg)*1deg.
        return name == "round" ? "round(" + angle + ", \"deg\", 0)" : name + "(" + factor + "/1deg)*1deg";
    }

    Text DividedTurn(const QarZebFctExpr& quotient) const
    {
        return QarZebTypedSourceOf(quotient.Operand(0), context_) + "deg/" +
               QarZebFactorOf(quotient.Operand(1), context_);
    }

  private:
    Text Remainder(const Text& whole, const Text& factor, QarZebTerm& divisor, bool isAngle) const
    {
        const Text number = QarZebFactorOf(divisor, context_);
        const bool isConstant = divisor.AsVariable() && divisor.AsVariable()->IsConst();
        // A unit can be written right behind a constant, as in 7deg, but a name or a formula has
        // to be multiplied by 1deg.
        const Text degrees = isConstant ? number + "deg" : "(" + number + "*1deg)";
        return whole + " - " + (isAngle ? degrees : number) + "*int(" + factor + "/" + degrees + ")";
    }

    const QarZebEvalContext* context_;
};
} // namespace

QarUnicodeString QarZebRoundedAngle::Tell() const
{
    return QarGetNlsString("QarZebErrors", "CountsInRadians", {written, meant});
}

std::vector<QarZebRoundedAngle> QarZebRoundedAngle::FindAll(QarZebTerm& value, bool isAngle, bool isOperand,
                                                            const QarZebEvalContext* context)
{
    struct Part {
        QarZebTerm* term;
        bool isAngle;
    };
    const Writer write(context);
    std::vector<QarZebRoundedAngle> found;
    std::vector<Part> open = {{&value, isAngle}};
    while (!open.empty()) {
        const auto [term, isAngle] = open.back();
        open.pop_back();
        QarZebFctExpr* call = term->AsCall();
        if (!call || call->Name() == "Evaluate") continue; // only the law knows what it takes
        // True for the whole value where nothing is written around it.
        const bool isAlone = term == &value && !isOperand;
        if (RoundsAngle(*term)) {
            found.push_back({write.Call(*call), write.Instead(*call, isAngle, isAlone)});
        } else if (call->Name() == "*" && RoundsAngle(call->Operand(0)) && IsRadian(call->Operand(1))) {
            // The factor 1rad is replaced along with the call: round(A)*1rad becomes round(A,
            // "deg", 0), which is an angle already. This test comes before the operands are
            // pushed, or round(A) would be found alone and the factor kept.
            found.push_back(
                {QarZebTypedSourceOf(*call, context), write.Instead(*call->Operand(0).AsCall(), true, isAlone)});
        } else if (call->GivesWholeNumber() && DividesTurn(call->Operand(0))) {
            QarZebFctExpr& quotient = *call->Operand(0).AsCall();
            // Here just the quotient is replaced, and the call around it stays: int(360/A) becomes
            // int(360deg/A).
            found.push_back({QarZebTypedSourceOf(quotient, context), write.DividedTurn(quotient)});
        } else {
            // Pushed from last to first, so that the first operand is taken next and the finds
            // come in reading order.
            for (int i = CountOperands(*call) - 1; i >= 0; --i)
                open.push_back({&call->Operand(i), IsMeantAsAngle(*call, i, isAngle)});
        }
    }
    return found;
}

QarUnicodeString QarZebRoundedAngle::Mend(QarUnicodeString text, QarZebTerm& value, bool isAngle)
{
    // Replaces the text wherever it is written alike; where it is written differently, it stays.
    for (const auto& [written, meant] : FindAll(value, isAngle, false, nullptr)) text.ReplaceAll(written, meant);
    return text;
}

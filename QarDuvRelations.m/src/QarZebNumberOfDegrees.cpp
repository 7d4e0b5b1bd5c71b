/*
 * Finds calls of sin, cos and tan whose angle is a number without a unit but looks meant in
 * degrees, and writes the call anew with deg. FindAll walks through the expression, IsInDegrees
 * judges the angle by its constants and present values, and IsNumberElsewhere drops those whose
 * variable is calculated with as a plain number. What is left is returned as pairs of the source
 * text and its replacement, such as sin(180/n) and sin(180deg/n). The judgement depends on present
 * values, so the same text can give another result once a parameter changes.
 */
#include "QarZebNumberOfDegrees.h"

#include "QarIZebMKS.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebFctExpr.h"
#include "QarZebMeantUnit.h"
#include "QarZebPresentNumber.h"
#include "QarZebSourceText.h"
#include "QarZebTreeWalk.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

namespace
{
using Text = QarUnicodeString;

// A result that isn't a measure, or whose dimension isn't known yet, gives false, so an undecided
// term counts neither as a plain number nor as an angle.
bool Measures(QarZebTerm& term, const QarIZebType_var& type)
{
    const QarIZebMKS_var measure = term.Result();
    return measure && measure->GetMKS()->IsKnown() && measure->GetMKS()->IsEqual(type->MKS());
}
bool IsPlain(QarZebTerm& term) { return Measures(term, QarParmDictionary::RealType); }

// Constants answer AsVariable too, as HasOwnUnit relies on, so they have to be ruled out here.
bool IsVariable(QarZebTerm& term) { return term.AsVariable() && !QarZebIsConstant(term); }
bool MayBeFraction(QarZebTerm& term) { return IsVariable(term) && !term.ValueType()->IsaInteger(); }
// As t/1s and mod(A, 360) do.
bool HasOwnUnit(QarZebTerm& term)
{
    return Measures(term, QarParmDictionary::AngleType) || (QarZebIsConstant(term) && term.AsVariable()->Unit());
}

// Negative numbers work too, and 0 is a multiple of any step other than 0.
bool IsMultiple(double number, double step) { return std::fmod(number, step) == 0; }

// More than a turn in radians, and as round as people write degrees.
bool IsTooLarge(double number) { return std::abs(number) > 2 * std::numbers::pi && IsMultiple(number, 0.5); }

// Looks at the whole path, not just the nearest call: in 1/(180*x) the 180 is part of a divisor as
// well.
bool IsDivisor(const QarZebTreeWalk& walk)
{
    return std::ranges::any_of(walk.Path(), [](const QarZebTreeWalk::Place& place) {
        return place.passed == 2 && place.term->AsCall()->Name() == "/";
    });
}

// The 180 in 180/n, and the 60 in 60*i where i is whole.
bool HasPartOfTurn(QarZebTerm& angle)
{
    // With a variable that may be a fraction, the constant has to be a rounder part of a turn:
    // 60*t isn't enough, but 90*t is. With whole variables, 60*i is.
    const double step = QarZebHasTerm(angle, MayBeFraction) ? 90 : 15;
    for (QarZebTreeWalk walk(angle); QarZebTerm* term = walk.Next();) {
        // Terms that aren't plain constants count as 0, which the lower limit of 30 rules out.
        const double number = QarZebIsConstant(*term) && IsPlain(*term) ? QarZebPresentNumber(*term) : 0;
        if (number >= 30 && number <= 720 && IsMultiple(number, step) && !IsDivisor(walk)) return true;
    }
    return false;
}

// Omega*t, unlike the Pitch*i of holes on a circle
bool IsPhase(QarZebTerm& angle)
{
    // Both operands need a variable that may be a fraction. In Pitch*i the whole i fails this, so
    // the product isn't a phase.
    return QarZebHasTerm(angle, [](QarZebTerm& term) {
        const QarZebFctExpr* call = term.AsCall();
        return call && call->Name() == "*" && QarZebHasTerm(call->Operand(0), MayBeFraction) &&
               QarZebHasTerm(call->Operand(1), MayBeFraction);
    });
}

// Whether the last variable of the walk is calculated with as it is, unlike the x of sin(x), x*PI/180 and x/360.
bool IsPlainNumber(const QarZebTreeWalk& walk)
{
    const auto isPartOfTurn = [](QarZebTerm& term) {
        return QarZebIsConstant(term) && IsPlain(term) && IsMultiple(QarZebPresentNumber(term), 180);
    };
    const auto isAngle = [](const QarZebTreeWalk::Place& place) {
        return QarZebIsCallOf(*place.term->AsCall(), {"sin", "cos", "tan"});
    };
    const auto& path = walk.Path();
    if (path.empty() || std::ranges::any_of(path, isAngle)) return false;
    if (!QarZebIsCallOf(*path.back().term->AsCall(), {"+", "-", "*", "/", "**"})) return false;
    const QarZebTerm* product = nullptr;
    // Climbs from the variable to the largest product or quotient around it. In x*PI/180 that is
    // the entire term, so the 180 is seen although it isn't next to x. In x/2 + 1 it stops at x/2,
    // and x counts as a plain number.
    for (const QarZebTreeWalk::Place& place : std::views::reverse(path)) {
        if (!QarZebIsCallOf(*place.term->AsCall(), {"*", "/"})) break;
        product = place.term;
    }
    return !product || !(QarZebConvertsAngle(*product) || QarZebHasTerm(*product, isPartOfTurn));
}

// As in x - sin(x). In degrees, the advice for the sine alone would be wrong, too.
bool IsNumberElsewhere(QarZebTerm& angle, QarZebTerm& value)
{
    for (QarZebTreeWalk walk(value); QarZebTerm* term = walk.Next();) {
        // Variables are compared by their result object, not by their name.
        const auto isSame = [&](QarZebTerm& part) { return IsVariable(part) && part.Result() == term->Result(); };
        if (IsVariable(*term) && IsPlainNumber(walk) && QarZebHasTerm(angle, isSame)) return true;
    }
    return false;
}

bool IsInDegrees(QarZebTerm& angle)
{
    // An angle that is converted already, or has a unit somewhere inside, shows that units were
    // thought of, so it is left alone before its numbers are looked at.
    if (!IsPlain(angle) || QarZebConvertsAngle(angle) || QarZebHasTerm(angle, HasOwnUnit)) return false;
    if (HasPartOfTurn(angle)) return true;
    const double number = QarZebPresentNumber(angle);
    const bool isSmallButWhole =
        std::abs(number) >= 2 && IsMultiple(number, 1); // tan(3), which nobody means in radians
    if (!QarZebHasTerm(angle, IsVariable) && isSmallButWhole) return true;
    // One small variable is enough to doubt the degrees. If x is 3, sin(20*x) has the large value
    // 60, but 3 may well be in radians, so it isn't reported. sin(A) with A at 45 is.
    const auto isSmall = [](QarZebTerm& term) { return IsVariable(term) && !IsTooLarge(QarZebPresentNumber(term)); };
    return IsTooLarge(number) && !QarZebHasTerm(angle, isSmall) && !IsPhase(angle);
}

// 180deg/n, or else (90 - x)*1deg
Text WithUnit(QarZebTerm& angle, const QarZebEvalContext* context)
{
    // Goes down the left operands of products and quotients, since a unit on the first factor
    // gives the whole its unit: 2*x becomes 2deg*x. A sum stops this at once, as 90deg - x would
    // mix an angle with a number.
    QarZebTerm* first = &angle;
    while (first->AsCall() && QarZebIsCallOf(*first->AsCall(), {"*", "/"})) first = &first->AsCall()->Operand(0);
    const Text source = QarZebTypedSourceOf(angle, context);
    // The search gives npos if the text is digits and points alone, as in 3, so it is cut to the
    // length and yields 3deg.
    const std::size_t end = std::min(source.Units().find_first_not_of(u"0123456789."), source.Units().size());
    // The factor form also serves where the text doesn't start with a digit or point, for instance
    // with a parenthesis, as there is no leading number to put deg behind.
    if (!QarZebIsConstant(*first) || end == 0) return QarZebFactorOf(angle, context) + "*1deg";
    return Text(source.Units().substr(0, end)) + "deg" + Text(source.Units().substr(end));
}
} // namespace

std::vector<QarZebNumberOfDegrees> QarZebNumberOfDegrees::FindAll(QarZebTerm& value, const QarZebEvalContext* context)
{
    std::vector<QarZebNumberOfDegrees> found;
    for (QarZebTreeWalk walk(value); QarZebTerm* term = walk.Next();) {
        const QarZebFctExpr* call = term->AsCall();
        if (!call || !QarZebIsCallOf(*call, {"sin", "cos", "tan"})) continue;
        // The angle is compared with the entire value, not just with this call, so that x - sin(x)
        // is passed over.
        if (!IsInDegrees(call->Operand(0)) || IsNumberElsewhere(call->Operand(0), value)) continue;
        found.push_back(
            {QarZebTypedSourceOf(*term, context), call->Name() + "(" + WithUnit(call->Operand(0), context) + ")"});
    }
    return found;
}

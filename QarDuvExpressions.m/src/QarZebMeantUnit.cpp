/*
 * Works out which unit is meant at a place in a formula from what surrounds it. Find follows the
 * path of a tree walk from the root inwards, and OfOperand turns the unit expected of a call into
 * the one expected of its operand. A null unit means that nothing is known, while the unit of Real
 * stands for a plain number. The functions at the end start such walks for a variable, for the
 * call in a context and for a place in a product.
 */
#include "QarZebMeantUnit.h"

#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebSourceText.h"
#include "QarZebTextUnits.h"
#include "QarZebUnitQuotient.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <ranges>

namespace
{
using Unit = QarIZebMKSUnit_var;

Unit Plain() { return QarParmDictionary::RealType->MKS(); }
Unit Angle() { return QarParmDictionary::AngleType->MKS(); }
bool IsPlain(const Unit& unit) { return unit->IsEqual(Plain()); }

Unit UnitOf(const QarIZebType_var& type)
{
    if (const QarIZebMagnitude_var magnitude = type) return magnitude->MKS();
    return type && type->IsaReal() ? Plain() : Unit();
}

// Behind a mistake, the unit check has seen nothing yet.
Unit UnitOf(QarZebTerm& term)
{
    if (QarZebFctExpr* call = term.AsCall()) call->FindUnit();
    const QarIZebMKS_var measure = term.Result();
    return measure && measure->GetMKS()->IsKnown() ? measure->GetMKS() : Unit();
}

// What stands beside the operand. A quantity tells more than a number.
Unit UnitBeside(const QarZebFctExpr& call, int operand)
{
    Unit beside;
    for (int i = 0; i < call.SubExpressions()->Size(); ++i) {
        const Unit unit = i == operand ? Unit() : UnitOf(call.Operand(i));
        // The first quantity stays: beside a plain number, a length and an angle, in that order,
        // the result is the length.
        if (unit && (!beside || IsPlain(beside))) beside = unit;
    }
    return beside;
}

Unit Declared(const QarZebFctExpr& call, int operand)
{
    // Operand 0 of "Run" is what gets called, so its operand 1 is argument 1. For other calls
    // operand 0 is argument 1.
    const QarIZebSignature_var called =
        call.Name() == "Run" ? QarZebDeclarationIn(call.Operand(0).Result()) : call.Prototype();
    const int place = call.Name() == "Run" ? operand : operand + 1;
    // Place 0 is the thing that "Run" calls, and operands beyond the prototype have no declaration
    // either.
    const bool isDeclared = called && place > 0 && place <= called->PrototypeSize();
    return isDeclared ? UnitOf(QarIZebArg_var((*called->Prototype())[place])->Type()) : Unit();
}

Unit OfFactor(const QarZebFctExpr& product, int operand, const Unit& ofProduct)
{
    // Relies on a product having the two operands 0 and 1.
    QarZebTerm& factor = product.Operand(1 - operand);
    const Unit other = UnitOf(factor);
    if (!ofProduct || !other) return {};
    // In x * PI / 180 the constant already makes the angle, so x is a plain number.
    if (ofProduct->IsEqual(Angle()) && QarZebConvertsAngle(factor)) return Plain();
    if (product.Name() == "*") return QarZebUnitQuotient(ofProduct, other);
    // If a / b is to be a length and b is one, a is an area; if a is an area, b is a length.
    return operand == 0 ? QarZebUnitProduct(ofProduct, other) : QarZebUnitQuotient(other, ofProduct);
}

// Others are rare.
Unit OfBase(const QarZebFctExpr& power, const Unit& ofPower)
{
    const QarZebFvar* exponent = power.Operand(1).AsVariable();
    const bool isSquare = exponent && exponent->IsConst() && exponent->CurrentParameter()->Value()->AsReal() == 2;
    Unit base;
    // The base times itself has the unit of the power, so an area asks for a length. If Power
    // fails, nothing is known.
    return ofPower && isSquare && ofPower->Power(-2, base) ? base : Unit();
}

Unit OfOperand(const QarZebFctExpr& call, int operand, const Unit& ofCall)
{
    // The result of a comparison or an assignment says nothing about its operands, so the other
    // side alone counts.
    if (QarZebIsCallOf(call, {"=", "<", ">", "<=", ">=", "==", "<>"})) return UnitBeside(call, operand);
    // A plain number beside the operand does not prove that it is plain too, so the unit expected
    // of the call is then used.
    if (call.KeepsUnit()) {
        const Unit beside = UnitBeside(call, operand);
        return beside && !IsPlain(beside) ? beside : ofCall;
    }
    if (QarZebIsCallOf(call, {"*", "/"})) return OfFactor(call, operand, ofCall);
    if (call.Name() == "round" && !call.GivesWholeNumber()) return operand == 0 ? ofCall : Unit();
    if (call.Name() == "**" && operand == 0) return OfBase(call, ofCall);
    // A root that is to be a length needs an area inside.
    if (call.Name() == "sqrt") return ofCall ? QarZebUnitProduct(ofCall, ofCall) : Unit();
    if (QarZebIsCallOf(call, {"sin", "cos", "tan"})) return Angle();
    return call.IsItem(operand) ? Unit() : Declared(call, operand);
}
} // namespace

QarIZebMKSUnit_var QarZebMeantUnits::Find()
{
    const std::vector<QarZebTreeWalk::Place>& path = walk_.Path();
    // Checking the last entry is enough: a node has the same outer calls as long as it stands at
    // the same place. What the new path shares with the old one is kept, the rest is dropped.
    const auto isOnPath = [&](std::size_t count) {
        return count <= path.size() && known_[count - 1].node == path[count - 1].term;
    };
    while (!known_.empty() && !isOnPath(known_.size())) known_.pop_back();
    // Depth 0 is the root, which has the unit of the whole value. Deeper ones read the entry of
    // the call around them, so known_ has to be filled from the outside inwards. The walk counts
    // operands from 1 here, hence passed - 1.
    const auto unitAt = [&](std::size_t depth) {
        if (depth == 0) return ofValue_;
        const auto& [outer, operands, passed] = path[depth - 1];
        return OfOperand(*outer->AsCall(), passed - 1, known_[depth - 1].unit);
    };
    while (known_.size() < path.size()) known_.push_back({path[known_.size()].term, unitAt(known_.size())});
    return unitAt(path.size());
}

// Whether the walk has reached what an assignment changes.
static bool IsTarget(const QarZebTreeWalk& walk)
{
    if (walk.Path().empty()) return false;
    const auto& [outer, operands, passed] = walk.Path().back();
    return passed == 1 && outer->AsCall()->Name() == "=";
}

QarIZebMKSUnit_var QarZebMeantUnit(const QarZebFvar& variable, const QarZebTerm& text)
{
    QarZebTreeWalk walk(text);
    QarZebMeantUnits units(walk, Unit());
    Unit number;
    while (const QarZebTerm* term = walk.Next()) {
        const Unit unit = term == &variable && !IsTarget(walk) ? units.Find() : Unit();
        // The first use that asks for a quantity decides. A plain number is kept for the case that
        // no later use tells more.
        if (unit && !IsPlain(unit)) return unit;
        if (unit) number = unit;
    }
    return number;
}

QarIZebMKSUnit_var QarZebMeantUnit(const QarZebEvalContext* context)
{
    const QarZebFctExpr* call = QarZebCallIn(context);
    const QarIZebTerm_var text = QarZebTextIn(context);
    if (!call || !text) return {};
    QarZebTreeWalk walk(text->GetSubExpr(0)->Node());
    // The whole text is to have the unit of the type that it returns.
    QarZebMeantUnits units(walk, UnitOf(text->Signature()->ReturnedArg()->Type()));
    return walk.GoTo(*call) ? units.Find() : Unit();
}

std::optional<QarZebPlaceInProduct> QarZebPlaceInProduct::Find(const QarZebFctExpr& call, const QarZebTerm& value,
                                                               const Unit& ofValue)
{
    QarZebTreeWalk walk(value);
    if (!walk.GoTo(call)) return {};
    const QarZebTerm* product = nullptr;
    // Goes outwards while the calls are products or quotients. For f(x) in a + b * f(x) / c it
    // passes "*" and "/" and stops at "+", so the quotient is the product that is meant.
    for (const auto& [outer, operands, passed] : std::views::reverse(walk.Path())) {
        if (!QarZebIsCallOf(*outer->AsCall(), {"*", "/"})) break;
        product = outer;
    }
    if (!product) return {};
    const auto& [outer, operands, passed] = walk.Path().back();
    const bool isDivisor = outer->AsCall()->Name() == "/" && passed == 2;
    QarZebMeantUnits units(walk, ofValue);
    const Unit ofFactor = units.Find();
    // The units follow the walk, so after this step Find answers for the whole product.
    walk.GoTo(*product);
    return QarZebPlaceInProduct{ofFactor, units.Find(), isDivisor};
}

bool QarZebConvertsAngle(const QarZebTerm& number)
{
    constexpr double pi = std::numbers::pi;
    return QarZebHasTerm(number, [](QarZebTerm& part) {
        const QarZebFvar* constant = part.AsVariable();
        if (!constant || !constant->IsConst() || !UnitOf(part) || !IsPlain(UnitOf(part))) return false;
        const double value = part.Result()->Value()->AsReal();
        // The tolerance is relative: 3.14 is off pi by about 0.0005 and counts, 3.1 is off by
        // about 0.013 and does not.
        return std::ranges::any_of(std::array{pi, 2 * pi, 180 / pi, pi / 180},
                                   [&](double each) { return std::abs(value / each - 1) < 1e-3; });
    });
}

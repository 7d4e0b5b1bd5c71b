/*
 * Builds the advice for a value whose unit isn't the one that its place expects, such as n*1mm for
 * a plain n. The methods at the end look up the terms of arguments and wrap them in Value, which
 * splits a term into factors and looks for the one that lacks a unit or should lose it. An empty
 * text means that there is nothing to advise, so attempts are chained and the first text that
 * isn't empty is taken. Advice on rounding and on differences of temperatures goes before that of
 * Value. On the way, numbers with one clear missing unit are noted in QarZebMissingUnits.
 */
#include "QarZebUnitAdvice.h"

#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebMeantUnit.h"
#include "QarZebMissingUnits.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebRoundedQuantity.h"
#include "QarZebSourceText.h"
#include "QarZebTreeWalk.h"
#include "QarZebUnitQuotient.h"
#include "QarZebValueServices.h"
#include "QarZebWithUnit.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>
#include <vector>

namespace
{
using Text = QarUnicodeString;
using Unit = QarIZebMKSUnit_var;

// Units

Unit Plain() { return QarParmDictionary::RealType->MKS(); }
Unit Angle() { return QarParmDictionary::AngleType->MKS(); }
Unit Temperature() { return QarParmDictionary::FindMagnitude("Temperature")->MKS(); }
Unit Time() { return QarParmDictionary::FindMagnitude("Time")->MKS(); }

// An unknown unit isn't plain either, so !IsPlain alone doesn't prove that something is measured.
// IsQuantity therefore asks IsKnown as well.
bool IsPlain(const Unit& unit) { return unit->IsKnown() && unit->IsEqual(Plain()); }
bool IsAngle(const Unit& unit) { return unit->IsKnown() && unit->IsEqual(Angle()); }

Unit UnitOf(const QarIZebParm_var& parameter)
{
    // A parameter without a measure gets a new unit from the factory instead of null, so that
    // callers can ask it IsKnown at once.
    const QarIZebMKS_var measure = parameter;
    return measure ? measure->GetMKS() : QarParmDictionary::GetVolatileFactory()->CreateMKSUnit();
}

// Terms

Unit UnitOf(QarZebTerm& term) { return UnitOf(term.Result()); }
bool IsQuantity(QarZebTerm& term) { return UnitOf(term)->IsKnown() && !IsPlain(UnitOf(term)); }

bool IsOperation(QarZebTerm& term, const char* name, int operands)
{
    const QarZebFctExpr* call = term.AsCall();
    // The number of operands tells a - b from the sign in -a, which has the same name.
    return call && call->SubExpressions()->Size() == operands && call->Name() == name;
}
bool IsDifference(QarZebTerm& term) { return IsOperation(term, "-", 2); }

bool IsPlainParameter(QarZebTerm& term)
{
    return term.AsVariable() && !QarZebIsConstant(term) && IsPlain(UnitOf(term));
}
bool IsShare(QarZebTerm& term)
{
    return QarZebIsConstant(term) && term.AsVariable()->Unit() && IsPlain(UnitOf(term));
} // 10%

// It may measure something where the text assigns another value to it.
bool IsPlainLocal(QarZebTerm& term) { return IsPlainParameter(term) && term.AsVariable()->IsLocalReal(); }

// Stands in the text without any unit.
bool IsNumber(QarZebTerm& term)
{
    return QarZebIsConstant(term) && !term.IsNamed() && !term.AsVariable()->Unit() && IsPlain(UnitOf(term));
}
// In MKS units, so 5mm gives 0.005. The term must hold a value already.
double NumberIn(QarZebTerm& term) { return term.Result()->Value()->AsReal(); }

// That of a constant such as 5mm. Null for all else.
QarIZebUnit_var WrittenUnit(QarZebTerm& term)
{
    return QarZebIsConstant(term) ? term.AsVariable()->Unit() : QarIZebUnit_var();
}

// Such as 1mm, by which a quantity is divided to count it.
bool IsOne(QarZebTerm& term)
{
    const QarIZebUnit_var unit = WrittenUnit(term);
    // 1mm is held as 0.001 and converted back by its own unit. The tolerance absorbs the rounding
    // of that.
    return unit && std::abs(unit->ConvertFromMKS(NumberIn(term)) - 1) < 1e-9;
}

// 360deg
bool IsInDegrees(QarZebTerm& term)
{
    const QarIZebUnit_var unit = WrittenUnit(term);
    return unit && unit->Symbol() == "deg";
}
// The unit in round(A, "deg", 0)
bool NamesDegrees(QarZebTerm& term)
{
    return QarZebIsConstant(term) && term.ValueType()->IsaString() && term.Result()->Value()->AsString() == "deg";
}

// A/1deg
bool DividesByDegrees(QarZebTerm& term) { return IsOperation(term, "/", 2) && IsInDegrees(term.AsCall()->Operand(1)); }

// Whether degrees that an operand counts are degrees of the value, too, unlike those in sin(5*A/1deg).
bool KeepsCount(const QarZebFctExpr& call)
{
    // Operators pass a count of degrees on, and so do functions that keep the unit or give whole
    // numbers. IsNumberOfDegrees doesn't walk into other calls.
    return call.Prototype()->Notation() != QarIZebSignature::FunctionMode || call.KeepsUnit() ||
           call.GivesWholeNumber();
}

// The numbers that need the unit which the value lacks: 8 and 3 in 2*8 + 3. False where it has others, too, such as
// parameters.
bool ListNumbers(QarZebTerm& value, std::vector<QarZebTerm*>& numbers)
{
    // In a product, one operand takes the unit: for 2*8, the 2 must consist of constants and the 8
    // is listed. In 8/2 it is the dividend, and in GetItem the list, not the index. The operands
    // of a sum share the unit, so both are listed. After false, the vector may hold some numbers
    // already and must not be used.
    if (IsNumber(value)) {
        numbers.push_back(&value);
        return true;
    }
    QarZebFctExpr* call = value.AsCall();
    if (!call || !QarZebIsCallOf(*call, {"*", "/", "+", "-", "abs", "min", "max", "GetItem", "List"})) return false;
    const auto isNumber = [](QarZebTerm& term) {
        return !QarZebHasTerm(term, [](QarZebTerm& part) { return !part.AsCall() && !QarZebIsConstant(part); });
    };
    if (call->Name() == "*") return isNumber(call->Operand(0)) && ListNumbers(call->Operand(1), numbers);
    if (call->Name() == "/") return isNumber(call->Operand(1)) && ListNumbers(call->Operand(0), numbers);
    if (call->Name() == "GetItem") return ListNumbers(call->Operand(0), numbers);
    return std::ranges::all_of(*call->SubExpressions(),
                               [&](const QarIZebTerm_var& operand) { return ListNumbers(operand->Node(), numbers); });
}

// As people round it.
bool IsAbout(QarZebTerm& term, double number) { return IsNumber(term) && std::abs(NumberIn(term) / number - 1) < 1e-3; }
// 3.14 differs from PI by 0.05 %, which is within the 0.1 % of IsAbout. 3.1 is off by 1.3 % and
// counts as another number.
bool IsPi(QarZebTerm& term)
{
    return (QarZebIsConstant(term) && term.Name() == "PI") || IsAbout(term, std::numbers::pi);
}

// Unlike a coefficient of a formula, such as 2, 3/4 or 384, which is made of twos and threes.
bool IsMeasured(QarZebTerm& term)
{
    if (!IsNumber(term) || IsPi(term)) return false;
    // Four times the number makes quarters whole: 0.75 becomes 3, and dividing by 3 leaves 1, so
    // it is a coefficient. 384 gives 1536 and ends at 1, too. 150 gives 600 and ends at 25, so it
    // is measured. Zero stays 0 and isn't.
    double rest = std::abs(4 * NumberIn(term));
    for (const int prime : {2, 3})
        while (rest > 1 && std::fmod(rest, prime) == 0) rest /= prime;
    return rest != 0 && rest != 1;
}

// The seconds of a minute, as in 2*PI*n/60.
bool IsSixty(QarZebTerm& term) { return IsAbout(term, 60); }

// Such as 60K, unlike 20degC.
bool IsInKelvin(QarZebTerm& term)
{
    const QarIZebUnit_var unit = WrittenUnit(term);
    // A scale without an offset has the same zero as MKS. 0degC is 273.15K, so it fails here.
    return unit && UnitOf(term)->IsEqual(Temperature()) && unit->ConvertToMKS(0) == 0;
}

// In kelvins, as people convert temperatures with it.
bool IsZeroCelsius(QarZebTerm& term) { return IsAbout(term, 273.15); }

// Angles

// Named in the text, or given by a function such as asin. A local variable may hold any number.
bool IsAngleItself(QarZebTerm& term)
{
    if (!IsAngle(UnitOf(term))) return false;
    const QarZebFctExpr* call = term.AsCall();
    if (!call) return !term.AsVariable()->IsLocalReal();
    const auto isAngle = [](const QarIZebTerm_var& operand) { return IsAngle(UnitOf(operand->Node())); };
    // abs(a) has the unit of an angle but takes it from its operand, so it isn't one itself.
    // HasAngle gets to that operand by its own walk.
    return call->Prototype()->Notation() != QarIZebSignature::OperatorMode &&
           std::ranges::none_of(*call->SubExpressions(), isAngle);
}

// That the value still measures, unlike sin(a).
bool HasAngle(QarZebTerm& term)
{
    // Calls with a plain result aren't entered, so the a in sin(a) stays unseen while the one in
    // 2*a is found.
    const auto measures = [](const QarZebFctExpr& call) { return !IsPlain(UnitOf(call.Result())); };
    for (QarZebTreeWalk walk(term, measures); QarZebTerm* part = walk.Next();)
        if (IsAngleItself(*part)) return true;
    return false;
}

// Advice

Text Tell(const char* key, const Text& first, const Text& second = {})
{
    return QarGetNlsString("QarParamKernel", key, {first, second});
}

Text TellInstead(const Text& written, const Text& own, const QarZebEvalContext* context)
{
    // The message takes the replacement first and the written text second, in the reverse order of
    // the parameters.
    return QarGetNlsString("QarZebErrors", "ForeignWord",
                           {own, QarGetNlsString("QarZebErrors", "Word", {QarZebAsInText(written, context)})});
}

// A value in a text, as a product.
class Value
{
  public:
    Value(QarZebTerm& term, const QarZebEvalContext* context);

    // Whether it is an angle only by units such as Nm, where a plain number is expected.
    bool HasOnlyLeftOverAngles(const Unit& expected) const;
    Text WithUnit(const Unit& expected, QarZebUnitAdvice::Use use) const;
    Text Completed(const Text& text, const Unit& expected) const;
    Text Beside(const Value& other, std::string_view operation) const;
    Text ToPower(const Value& exponent) const;
    Text AsReading() const;
    bool IsCount() const
    {
        // It must be something that AsCount can divide by a unit, such as a length. Plain values
        // and angles are left out.
        return unit_->IsKnown() && !IsPlain(unit_) && !IsAngle(unit_) && AsCount().GetLengthInChar();
    }
    // Such as 150 in ceil(L/150).
    bool HasNumberWithoutUnit() const { return WithMeasuredNumber(Plain()).GetLengthInChar(); }
    // T1 - T2 is a span without a zero point, and 60K is given in kelvins, so neither can be a
    // reading in degC.
    bool MayBeInCelsius() const { return unit_->IsEqual(Temperature()) && !Has(&IsDifference) && !IsInKelvin(term_); }
    // The angle, or its product, without the factors that convert it to degrees or radians. Empty without those.
    Text WithoutConversion(bool toDegrees) const;

  private:
    struct Factor {
        QarZebTerm* term;
        bool isDivisor;
    };

    // Searches the whole term, inside functions too, while HasFactor looks at the factors of the
    // product alone.
    bool Has(bool (*property)(QarZebTerm&)) const;
    bool HasFactor(bool isDivisor, const auto& property) const;
    bool IsPureNumber() const { return !Has(&IsQuantity); }
    bool IsNumberAlone() const { return factors_.size() == 1 && IsNumber(*factors_[0].term); }
    bool IsMeantAsNumber(const Value& number, bool isSecond) const;
    bool ConvertsTwice(bool isSubtracted) const;
    bool HasPlainParameter() const { return Has(&IsPlainParameter) || Has(&IsOne); } // n or w/1rpm
    bool ConvertsToDegrees() const;
    bool IsNumberOfDegrees() const;
    bool HasDegrees() const;
    bool IsForOtherUnits(const Unit& expected, bool isBesidePlain) const;

    bool IsOperator() const;
    Text Written() const;
    std::vector<Text> MissingUnits(const Unit& expected, bool isDifference) const;
    std::vector<Text> MissingAngles() const;
    bool CountsDegrees(QarZebUnitAdvice::Use use) const;
    Text ConvertedNumber(const Unit& expected) const;
    void NoteMissing(const std::vector<Text>& units) const;
    Text AsQuantity(const Unit& expected, bool isDifference) const;
    Text AsTemperature() const;
    Text WithoutPowerOf(const Unit& base, const char* symbol, const Unit& expected) const;
    Text WithMeasuredNumber(const Unit& expected) const;
    Text AsFraction(const Unit& expected) const;
    Text AsCount() const;

    // The term must outlive this object, which keeps a reference to it and pointers to its parts.
    QarZebTerm& term_;
    // Null where the advice is asked for without a context, as in Fits, IsCount and Complete.
    const QarZebEvalContext* context_;
    Unit unit_;
    // In the order of the text, with divisors marked: a/(b/c) gives a, b as a divisor, and c. A
    // term that is no product is its own single factor, so the list isn't empty.
    std::vector<Factor> factors_;
};

Value::Value(QarZebTerm& term, const QarZebEvalContext* context) : term_(term), context_(context), unit_(UnitOf(term))
{
    std::vector<Factor> open = {{&term, false}};
    while (!open.empty()) {
        const auto [factor, isDivisor] = open.back();
        open.pop_back();
        const bool isQuotient = IsOperation(*factor, "/", 2);
        if (isQuotient || IsOperation(*factor, "*", 2)) {
            // A divisor of a divisor multiplies again, so the flag flips at a quotient: in
            // a/(b/c), c ends up as no divisor. The second operand is pushed first so that the
            // first one comes off the stack before it. This keeps the order of the text, on which
            // AsFraction relies.
            open.push_back({&factor->AsCall()->Operand(1), isDivisor != isQuotient});
            open.push_back({&factor->AsCall()->Operand(0), isDivisor});
        } else if (IsOperation(*factor, "-", 1)) {
            // The sign leaves no trace in the factors, so AsFraction has to read it from the text
            // again.
            open.push_back({&factor->AsCall()->Operand(0), isDivisor});
        } else {
            factors_.push_back({factor, isDivisor});
        }
    }
}

bool Value::Has(bool (*property)(QarZebTerm&)) const
{
    for (QarZebTreeWalk walk(term_); QarZebTerm* term = walk.Next();)
        if (property(*term)) return true;
    return false;
}

bool Value::HasFactor(bool isDivisor, const auto& property) const
{
    return std::ranges::any_of(
        factors_, [&](const Factor& factor) { return factor.isDivisor == isDivisor && property(*factor.term); });
}

bool Value::HasOnlyLeftOverAngles(const Unit& expected) const
{
    if (!IsPlain(expected) || !IsAngle(unit_)) return false;
    // Multiplies the units of those factors that really hold an angle. For 2*a, an angle remains
    // and the answer is false. If no factor holds one, or if they cancel as in a/b, the result is
    // plain, and the angle in the whole unit comes from units alone.
    Unit angles = Plain();
    for (const auto& [factor, isDivisor] : factors_)
        if (IsAngle(UnitOf(*factor)) && HasAngle(*factor))
            angles =
                isDivisor ? QarZebUnitQuotient(angles, UnitOf(*factor)) : QarZebUnitProduct(angles, UnitOf(*factor));
    return IsPlain(angles);
}

bool Value::IsOperator() const
{
    const QarZebFctExpr* call = term_.AsCall();
    return call && call->Prototype()->Notation() == QarIZebSignature::OperatorMode;
}

// As it can be typed there.
Text Value::Written() const
{
    constexpr int longestInMessage = 80;
    const Text text = QarZebFactorOf(term_, context_);
    // Just calls are shortened, so names and constants stay whole even beyond 80 characters.
    return term_.AsCall() && text.GetLengthInChar() > longestInMessage ? "(...)" : text;
}

// A number that should be a quantity

// The units that it may lack. None where it doesn't seem to count anything.
std::vector<Text> Value::MissingUnits(const Unit& expected, bool isDifference) const
{
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(expected->Name());
    // Without a magnitude there is no symbol to offer, and 10% already stands with a unit of its
    // own.
    if (!magnitude || Has(&IsShare)) return {};
    if (IsAngle(expected)) return MissingAngles();
    for (QarZebTreeWalk walk(term_); QarZebTerm* term = walk.Next();) { // ceil(W/1mm)
        // The unit by which the text itself divides tells what is counted, so it goes before the
        // usual ones.
        if (!IsOne(*term) || !UnitOf(*term)->IsEqual(expected)) continue;
        const QarIZebUnit_var unit = WrittenUnit(*term);
        return unit->ConvertToMKS(0) == 0 ? std::vector{unit->Symbol()} : std::vector<Text>(); // T/1degC is no count
    }
    // h/L of two lengths has quantities but neither a measured number nor a plain parameter, so it
    // counts nothing. 5*h/L does, because of the 5.
    const bool isCount = IsPureNumber() || Has(&IsMeasured) || Has(&IsPlainParameter);
    if (!isCount) return {};
    const bool isSpeed = QarZebUnitQuotient(expected, Angle())->Name() == "Frequency";
    // 60 by itself may be a speed in whatever unit. As one factor among others, it is taken for
    // the seconds of a minute.
    const bool hasSixty = !IsNumberAlone() && HasFactor(false, IsSixty);
    if (isSpeed && hasSixty && !Has(&IsPi)) // 60*f/p is in turns a minute, which no frequency counts.
        return expected->Name() == "Frequency" ? std::vector<Text>() : std::vector<Text>{"rpm"};
    // 20degC + 5degC would be 571K, t + 273.15 is in K, 2*PI*25 isn't in turns, and 60/n not in hours.
    const bool isInKelvin = (isDifference || Has(&IsZeroCelsius)) && expected->IsEqual(Temperature());
    const bool isInShownUnit = isInKelvin || (Has(&IsPi) && isSpeed) || (hasSixty && expected->IsEqual(Time()));
    // With a single unit, NoteMissing can note the numbers and Completed can finish the text. With
    // several usual units, they do neither.
    return isInShownUnit ? std::vector{magnitude->Unit()->Symbol()} : QarZebUsualUnits(magnitude);
}

// As h/L*180/PI does.
bool Value::ConvertsToDegrees() const
{
    const auto isAngle = [](QarZebTerm& term) { return IsAbout(term, 180) || IsAbout(term, 360); };
    const auto isRadian = [](QarZebTerm& term) { return IsAbout(term, 180 / std::numbers::pi); };
    // The side matters: PI/180 has the same numbers but converts the other way. 360 is accepted
    // for 360/(2*PI).
    return (HasFactor(false, isAngle) && HasFactor(true, IsPi)) || HasFactor(false, isRadian);
}

bool Value::IsNumberOfDegrees() const
{
    // With PI, as in a/1deg*PI/180, the degrees may have been converted to radians again.
    if (!IsPlain(unit_) || Has(&IsPi)) return false;
    for (QarZebTreeWalk walk(term_, KeepsCount); QarZebTerm* term = walk.Next();)
        if (DividesByDegrees(*term)) return true;
    return false;
}

// A ratio such as h/L is an angle in radians, unless it is converted. So is sin(a), but 5*sin(a) may be in degrees.
std::vector<Text> Value::MissingAngles() const
{
    const auto isDegree = [](QarZebTerm& term) { return IsAbout(term, std::numbers::pi / 180); };
    // Has to come before the test for ratios: h/L*180/PI has a quantity among its divisors, too,
    // and would get rad.
    if (ConvertsToDegrees() || IsNumberOfDegrees()) return {"deg"};
    const bool isRatio = HasFactor(true, IsQuantity) || (!IsPureNumber() && !Has(&IsMeasured));
    if (isRatio || Has(&IsPi) || HasFactor(false, isDegree)) return {"rad"};
    if (IsNumberAlone() || (IsPureNumber() && Has(&IsMeasured))) return {"deg"};
    // 2*n ends here, too. It has no quantity and no measured number, so nothing tells the two
    // units apart.
    return {"rad", "deg"};
}

void Value::NoteMissing(const std::vector<Text>& units) const
{
    std::vector<QarZebTerm*> numbers;
    // Notes are made for one certain unit, and just while they are heard. ListNumbers comes last
    // because it fills the vector. If it fails, what it has listed so far is dropped.
    if (units.size() != 1 || !QarZebMissingUnits::AreHeard() || !ListNumbers(term_, numbers)) return;
    for (const QarZebTerm* number : numbers) QarZebMissingUnits::Note(*number, units[0]);
}

Text Value::AsQuantity(const Unit& expected, bool isDifference) const
{
    std::vector<Text> units = MissingUnits(expected, isDifference);
    if (units.empty()) return {};
    // Has to precede the replacement of degC below, so that the note gets the bare symbol.
    NoteMissing(units);
    // A number alone can take the unit directly, and a plain local variable may get it where a
    // value is assigned to it. Both get an example with 5 instead of a rewritten term.
    const bool isInNumber = IsNumberAlone() || Has(&IsPlainLocal);
    if (isInNumber) return Tell("UnitNeeded", QarZebWithUnit("5", units));
    // For n = 20, n*1degC would be 20 times 274.15K, which is 5483K, while n*1K + 0degC is
    // 293.15K.
    std::ranges::replace(units, "degC", "K + 0degC"); // 1degC is 274.15K
    return Tell("WriteInstead", QarZebWithUnit(Written() + "*1", units));
}

// In T - 20 and 80 - T, where it may be a temperature or a difference.
Text Value::AsTemperature() const
{
    // Lives until the method returns, so it is in effect while AsQuantity notes numbers.
    const QarZebMissingUnits::Unclear unit;
    const Text difference = AsQuantity(Temperature(), true);
    if (!difference.GetLengthInChar() || Has(&IsPlainLocal)) return difference;
    const Text number = Written();
    // 273.15 is the offset between the two scales, so there is no second reading of it to offer.
    if (IsZeroCelsius(term_)) return Tell("WriteInstead", number + "K");
    if (IsNumberAlone()) return Tell("WriteTemperature", number + "K", number + "degC");
    // T - (n*1K + 0degC) needs the brackets. Without them, 0degC would be added rather than
    // subtracted.
    return Tell("WriteTemperature", number + "*1K", "(" + number + "*1K + 0degC)");
}

// 20degC for the 20 that a thermometer shows. Empty where it may be something else.
Text Value::AsReading() const
{
    const auto isInKelvin = [](QarZebTerm& term) { return IsAbout(term, 293.15) || IsAbout(term, 298.15); };
    // ConvertsTwice is told that the number is subtracted, so it refuses 32 but lets 273.15 pass,
    // which gets K below.
    if (!IsPlain(unit_) || Has(&IsPlainLocal) || ConvertsTwice(true)) return {};
    if (!IsNumberAlone()) return "(" + Written() + "*1K + 0degC)";
    // 20 becomes 20degC. 293.15 and 298.15 are 20degC and 25degC in kelvins, so they get K.
    return Written() + (IsZeroCelsius(term_) || isInKelvin(term_) ? "K" : "degC");
}

// A quantity that should be another one, or a number

// Angles and differences of temperatures are multiplied by coefficients as if they were numbers: 12e-6*dT/1K. Beside
// them, a plain number may have other angles, which are left over from its units.
Text Value::WithoutPowerOf(const Unit& base, const char* symbol, const Unit& expected) const
{
    constexpr int highestPower = 4;
    for (int n = 1; n <= highestPower; ++n) {
        Unit power;
        base->Power(n, power);
        // Takes base**n out of the unit to see whether the expected one remains. For 12e-6*dT
        // where a plain number is expected, n = 1 leaves a plain rest, and the loop below finds dT
        // as the factor to divide. A plain number tolerates other angles in the rest, hence
        // IsCompatible.
        const Unit rest = QarZebUnitQuotient(unit_, power);
        if (!(IsPlain(expected) ? rest->IsCompatible(expected) : rest->IsEqual(expected))) continue;
        for (const auto& [factor, isDivisor] : factors_) {
            // The factor must have exactly the unit base**n. Divisors qualify for angles, as in
            // 360/a, but not for temperatures.
            if ((isDivisor && !IsAngle(base)) || !IsPlain(QarZebUnitQuotient(UnitOf(*factor), power))) continue;
            const bool isPower = IsOperation(*factor, "**", 2);
            // For a**2, the a is divided and the exponent put back behind the brackets:
            // (a/1rad)**2.
            const Value root(isPower ? factor->AsCall()->Operand(0) : *factor, context_);
            const auto divided = [&](const Text& quantity) {
                const Text number = quantity + "/1" + symbol;
                if (isPower) return "(" + number + ")**" + Value(factor->AsCall()->Operand(1), context_).Written();
                // Behind a division sign the quotient needs brackets: 360/(a/1deg) differs from
                // 360/a/1deg.
                return isDivisor ? "(" + number + ")" : number;
            };
            const Text quantity = root.Written();
            if (IsAngle(base) || !root.MayBeInCelsius()) return Tell("WriteInstead", divided(quantity));
            // For 20degC, T/1K is 293.15 and (T - 0degC)/1K is 20. Nothing here tells which one
            // the formula wants, so both are offered.
            return Tell("WriteTemperature", divided(quantity), divided("(" + quantity + " - 0degC)"));
        }
    }
    return {};
}

// A*180/PI, A*2*PI/360 and A*57.3
Text Value::WithoutConversion(bool toDegrees) const
{
    const auto isHalfTurn = [](QarZebTerm& term) { return IsAbout(term, 180); };
    const auto isTurn = [](QarZebTerm& term) { return IsAbout(term, 360); };
    const auto isTwo = [](QarZebTerm& term) { return IsAbout(term, 2); };
    const auto isAngle = [](QarZebTerm& term) { return IsAngle(UnitOf(term)); };
    const auto isItself = [](QarZebTerm& term) {
        return IsAngle(UnitOf(term)) && !QarZebIsConstant(term) && HasAngle(term);
    };
    // The flag tells on which side the numbers stand: in A*180/PI, 180 is a dividend and PI a
    // divisor, and in A*PI/180 it is the other way round. 360 needs a 2 on the side of PI. Towards
    // radians it may be absent, and then the half is made up for by /2.
    const bool isHalf = HasFactor(!toDegrees, isHalfTurn), hasTwo = HasFactor(toDegrees, isTwo),
               isWhole = !isHalf && HasFactor(!toDegrees, isTurn) && (hasTwo || !toDegrees);
    const auto isRadian = [](QarZebTerm& term) { return IsAbout(term, 180 / std::numbers::pi); };
    const auto isDegree = [](QarZebTerm& term) { return IsAbout(term, std::numbers::pi / 180); };
    const bool isOneNumber = HasFactor(!toDegrees, isRadian) || HasFactor(toDegrees, isDegree),
               converts = isOneNumber || ((isHalf || isWhole) && HasFactor(toDegrees, IsPi));
    // The angle has to be a dividend and must not come from units or a constant. With another
    // angle as a divisor, the product isn't an angle to convert.
    if (!converts || !HasFactor(false, isItself) || HasFactor(true, isAngle)) return {};
    // For 90 degrees, PI*r**2*90/360 is 0.785*r**2. With the angle as 1.571 in radians, r**2*A/2
    // gives the same.
    Text dividend, divisors = isWhole && !hasTwo ? "/2" : ""; // PI*r**2*A/360
    for (const auto& [factor, isDivisor] : factors_) {
        const bool isDegrees = isHalf ? isHalfTurn(*factor) : isTurn(*factor),
                   isRadians = IsPi(*factor) || (isWhole && isTwo(*factor));
        // The numbers of the conversion are dropped on their own side alone: from A*180/PI go the
        // 180 among the dividends and the PI among the divisors, while a 180 among the divisors
        // would stay.
        const bool isLeftOut = isOneNumber ? (isDivisor == toDegrees ? isDegree(*factor) : isRadian(*factor))
                                           : (isDivisor == toDegrees ? isRadians : isDegrees);
        if (isLeftOut) continue;
        const Text written = Value(*factor, context_).Written();
        if (isDivisor)
            divisors += "/" + written;
        else
            dividend += (dividend.GetLengthInChar() ? "*" : "") + written;
    }
    // The dividend isn't empty, as the angle found above stays in it.
    return dividend + divisors;
}

// The number that is meant by A*180/PI.
Text Value::ConvertedNumber(const Unit& expected) const
{
    if (!IsPlain(expected) || !IsAngle(unit_)) return {};
    // A*180/PI becomes A/1deg and A*PI/180 becomes A/1rad, so the unit in the text takes over the
    // conversion.
    for (const bool toDegrees : {false, true})
        if (const Text angle = WithoutConversion(toDegrees); angle.GetLengthInChar())
            return angle + (toDegrees ? "/1deg" : "/1rad");
    return {};
}

// As 180deg - a does, unlike 20*1deg, which converts a number.
bool Value::HasDegrees() const
{
    for (QarZebTreeWalk walk(term_); QarZebTerm* term = walk.Next();) {
        // Next has taken the term off the path, so the back is its parent. Parent() is asked first
        // because the path is empty at the root.
        const bool isFactor = walk.Parent() && IsOperation(*walk.Path().back().term, "*", 2);
        if (IsInDegrees(*term) && !(isFactor && IsOne(*term))) return true;
    }
    return false;
}

// As in 360/a, a/15 and round(a, "deg", 0). Beside other numbers, 180deg is as good as PI.
bool Value::CountsDegrees(QarZebUnitAdvice::Use use) const
{
    // a*180/PI converts a number of radians, so dividing a by 1deg would convert it twice.
    if (ConvertsToDegrees()) return false;
    if (Has(&NamesDegrees) || (use == QarZebUnitAdvice::Counting && HasDegrees())) return true;
    const auto isAngle = [](QarZebTerm& term) { return IsAngle(UnitOf(term)); };
    const auto isDegrees = [](QarZebTerm& term) { return IsMeasured(term) && std::abs(NumberIn(term)) > 1; };
    // The angle and the number must stand on opposite sides of the division. In 15*a, the number
    // may be some coefficient, so it gives no hint of degrees.
    return (HasFactor(false, isAngle) && HasFactor(true, isDegrees)) ||
           (HasFactor(true, isAngle) && HasFactor(false, isDegrees));
}

// Handbooks leave out times: 9550*P/n is for kW and rpm, and no unit of one number makes up for both.
bool Value::IsForOtherUnits(const Unit& expected, bool isBesidePlain) const
{
    // In 9550*P/n for a torque, Nm divided by W is s, so the units differ by just a time. Then
    // 9550 and the plain parameter n are two values that may hide units, and no advice is given. A
    // single one passes, so that WithMeasuredNumber can name its unit.
    const Unit missing = QarZebUnitQuotient(expected, unit_), inverse = QarZebUnitQuotient(unit_, expected);
    if (!missing->IsEqual(Time()) && !inverse->IsEqual(Time())) return false;
    const auto isCounted = [&](const Factor& factor) {
        // In P*60/(2*PI*n) for a torque, the 60 supplies the missing seconds, so it hides no other
        // unit and isn't counted.
        const bool isSeconds = IsSixty(*factor.term) && (factor.isDivisor ? inverse : missing)->IsEqual(Time());
        return IsMeasured(*factor.term) && !isSeconds;
    };
    return std::ranges::count_if(factors_, isCounted) + (isBesidePlain || HasPlainParameter() ? 1 : 0) > 1;
}

// The unit that is missing belongs to a number such as 9.81.
Text Value::WithMeasuredNumber(const Unit& expected) const
{
    if (IsForOtherUnits(expected, false)) return {};
    // m*9.81 for a force lacks an acceleration, which 9.81 should have. For a divisor the unit is
    // inverted: L/150 as a plain number lacks 1/length, so 150 should be a length.
    Unit missing = QarZebUnitQuotient(expected, unit_);
    // The angle is put down to PI, so it isn't asked of the number.
    if (Has(&IsPi)) missing = QarZebUnitQuotient(missing, Angle()); // 2*PI*50Hz
    for (const auto& [factor, isDivisor] : factors_) {
        // Where a plain number is expected, a dividend would need the inverse of a unit, so just
        // divisors are considered.
        if (!IsMeasured(*factor) || (IsPlain(expected) && !isDivisor)) continue;
        const Unit unit = isDivisor ? QarZebUnitQuotient(Plain(), missing) : missing;
        if (IsSixty(*factor) && unit->IsEqual(Time())) return Tell("UnitNeeded", "5s");
        if (const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(unit->Name()))
            return Tell("UnitNeeded", QarZebWithUnit("5", QarZebUsualUnits(magnitude)));
    }
    return {};
}

// 5/16in is meant as 5in/16.
Text Value::AsFraction(const Unit& expected) const
{
    if (factors_.size() != 2 || !factors_[1].isDivisor || !IsNumber(*factors_[0].term)) return {};
    QarZebTerm& divisor = *factors_[1].term;
    const QarIZebUnit_var unit = WrittenUnit(divisor);
    if (!unit || !UnitOf(divisor)->IsEqual(expected)) return {};
    const auto number = [](double value) { return QarZebNumbersDisplay::Text(value); };
    // The constructor has dropped a leading minus from the factors, so it is taken from the text.
    const Text sign = Written().Units().starts_with(u'-') ? "-" : "";
    // 16in is held as 0.4064m. Its own unit converts that back to 16, which gives 5in/16.
    return Tell("WriteInstead", sign + number(NumberIn(*factors_[0].term)) + unit->Symbol() + "/" +
                                    number(unit->ConvertFromMKS(NumberIn(divisor))));
}

Text Value::AsCount() const
{
    const auto isCounted = [&](QarZebTerm& term) { return UnitOf(term)->IsEqual(unit_); };
    // 1000*v/(PI*d) is a frequency, a time away from a plain number. No dividend has that unit,
    // which counts as one value that may hide units, and 1000 is the second, so nothing is
    // advised.
    if (IsForOtherUnits(Plain(), !HasFactor(false, isCounted))) return {}; // 1000*v/(PI*d)
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(unit_->Name());
    return magnitude ? Tell("WriteInstead", QarZebWithUnit(Written() + "/1", QarZebUsualUnits(magnitude))) : Text();
}

Text Value::WithUnit(const Unit& expected, QarZebUnitAdvice::Use use) const
{
    // An unknown unit proves no mismatch, so there is nothing to say.
    if (!unit_->IsKnown() || !expected->IsKnown()) return {};
    if (IsPlain(unit_)) return AsQuantity(expected, false);
    const Text converted = ConvertedNumber(expected);
    if (converted.GetLengthInChar()) // else it would be put in place of the angle
        return TellInstead(Written(), converted, context_);
    // Has to precede WithMeasuredNumber, which would ask for the square of a length for the 5 in
    // 5/16in.
    Text text = AsFraction(expected);
    if (!text.GetLengthInChar()) text = WithoutPowerOf(Angle(), CountsDegrees(use) ? "deg" : "rad", expected);
    if (!text.GetLengthInChar()) text = WithoutPowerOf(Temperature(), "K", expected);
    if (!text.GetLengthInChar()) text = WithMeasuredNumber(expected);
    // Dividing the whole value by a unit is the last resort, and makes sense just where something
    // is counted.
    const bool isCount = use == QarZebUnitAdvice::Counting && IsPlain(expected);
    return isCount && !text.GetLengthInChar() ? AsCount() : text;
}

Text Value::Completed(const Text& text, const Unit& expected) const
{
    const Text converted = ConvertedNumber(expected);
    if (converted.GetLengthInChar()) return converted;
    const std::vector<Text> units =
        IsPlain(unit_) && !IsPlain(expected) ? MissingUnits(expected, false) : std::vector<Text>();
    // With several possible units, one would have to be picked blindly, so the text stays
    // incomplete.
    if (units.size() != 1) return {};
    // h + 3 becomes (h + 3)*1mm. Without brackets, the unit would go to the 3 alone.
    return (QarZebNeedsBrackets(term_) ? "(" + text + ")" : text) + "*1" + units[0];
}

// Two values that should have the same unit

// Whether this quantity should be a number, as in a - sin(a), rather than the number beside it a quantity.
bool Value::IsMeantAsNumber(const Value& number, bool isSecond) const
{
    const bool isBesideOne = IsNumber(number.term_) && NumberIn(number.term_) == 1, isProduct = factors_.size() > 1;
    if (isBesideOne && (isProduct || IsAngle(unit_))) {
        // The unit that the context wants for the result decides about 1 + x. Where it is not
        // known, a product behind the 1 is taken for a number. If this gives no yes, the rules
        // below still apply.
        const Unit meant = QarZebMeantUnit(context_);
        if (meant ? IsPlain(meant) : isSecond && isProduct) return true; // 1 + 0.004*dT
    }
    if (IsAngle(unit_)) {
        const auto isPower = [](QarZebTerm& term) { return IsOperation(term, "**", 2); };
        const bool isFromAngle = number.Has([](QarZebTerm& term) { return IsAngle(UnitOf(term)); });
        // In a - sin(a), the number comes from the angle and has no measured factor, so a counts
        // as radians. In a - 5*sin(a), the 5 may be in degrees, and the number gets the unit
        // instead.
        return HasFactor(false, isPower) || (isFromAngle && !number.HasFactor(false, IsMeasured));
    }
    // A plain factor, as in 0.004*dT, suggests a coefficient that turns the temperature into a
    // number.
    return unit_->IsEqual(Temperature()) && HasFactor(false, [](QarZebTerm& term) { return IsPlain(UnitOf(term)); });
}

// Whether the number converts the temperature beside it, which knows its unit: (T - 32)*5/9 and T + 273.15 mean T.
bool Value::ConvertsTwice(bool isSubtracted) const
{
    // T - 273.15 is no second conversion: the number just lacks its K. Added, it would shift a
    // temperature that is in kelvins already.
    return IsAbout(term_, 32) || (IsZeroCelsius(term_) && !isSubtracted);
}

Text Value::Beside(const Value& other, std::string_view operation) const
{
    if (!unit_->IsKnown() || !other.unit_->IsKnown()) return {};
    constexpr auto use = QarZebUnitAdvice::Calculation;
    // For two quantities, the other one is fitted to this one first. This one is changed if that
    // gives no text.
    if (IsPlain(unit_) == IsPlain(other.unit_)) {
        if (IsForOtherUnits(other.unit_, other.HasPlainParameter()) ||
            other.IsForOtherUnits(unit_, HasPlainParameter()))
            return {};
        const Text text = other.WithUnit(unit_, use);
        return text.GetLengthInChar() ? text : WithUnit(other.unit_, use);
    }
    const bool isSecond = IsPlain(unit_);
    const Value &number = isSecond ? *this : other, &quantity = isSecond ? other : *this;
    const bool isConverted = quantity.ConvertsToDegrees() || quantity.ConvertedNumber(Plain()).GetLengthInChar();
    // b/1deg is a number of degrees already, so the angle beside it becomes a/1deg and the number
    // stays as it is.
    if (IsAngle(quantity.unit_) && number.IsNumberOfDegrees() && !isConverted)
        return quantity.WithoutPowerOf(Angle(), "deg", Plain());
    const bool isDifference = operation == "-", isSum = isDifference || operation == "+";
    const bool isOfTemperature = isSum && quantity.unit_->IsEqual(Temperature()),
               isSubtracted = isDifference && !isSecond;
    // A unit for the 273.15 in T + 273.15 would make the second conversion look right, so nothing
    // is advised.
    if (isOfTemperature && number.ConvertsTwice(isSubtracted)) return {};
    const double ratio = isSum ? 1 : QarZebUnitAdvice::RatioToNumber(quantity.term_, number.term_);
    // The number may be too large or too small, so the ratio is tested both ways. RatioToNumber
    // gives no zero, which keeps 1/ratio finite.
    const bool isInOtherUnit = std::max(ratio, 1 / ratio) >= QarZebUnitAdvice::ratioOfOtherUnits;
    // Isn't read again but must live until the return, as AsQuantity may note numbers below.
    const QarZebMissingUnits::Unclear unit(isInOtherUnit);
    if (!quantity.IsMeantAsNumber(number, isSecond)) {
        const Text text = isOfTemperature && isDifference
                              ? number.AsTemperature()
                              : number.AsQuantity(quantity.unit_, isSum || quantity.Has(&IsDifference));
        if (text.GetLengthInChar()) return text;
    }
    const Text text = quantity.WithUnit(Plain(), use);
    if (text.GetLengthInChar()) return text;
    // Takes the temperature out of the product: L*12e-6*dT becomes a length with dT/1K, while the
    // 3 still lacks its unit.
    return quantity.WithoutPowerOf(Temperature(), "K",
                                   QarZebUnitQuotient(quantity.unit_, Temperature())); // L*12e-6*dT + 3
}

// Powers

// V**(2/3) as (V**2)**(1/3): units have whole powers, and roots of these. 0.667 is meant as 2/3.
Text Value::ToPower(const Value& exponent) const
{
    constexpr int highestRoot = 12, highestPower = 100;
    const double number = NumberIn(exponent.term_);
    // The advice replaces the exponent by a fixed fraction, so a variable in it rules that out.
    if (exponent.Has([](QarZebTerm& term) { return term.AsVariable() && !QarZebIsConstant(term); })) return {};
    for (int root = 2; root <= highestRoot; ++root) {
        // For 0.667, root 2 gives 1.334, too far from 1. Root 3 gives 2.001, which is 0.05 % from
        // 2, so V**0.667 becomes (V**2)**(1/3).
        const double exact = std::abs(number) * root;
        // An exponent of 0 and powers that are too high end as 0, which the next line skips before
        // it divides by the power.
        const int power = exact < highestPower ? static_cast<int>(std::lround(exact)) : 0;
        if (power < 1 || std::abs(exact / power - 1) > 1e-3) continue;
        Unit whole, raised;
        unit_->Power(power, whole);
        // A negative argument asks for a root. Where the unit has no such root, the next one is
        // tried.
        if (!whole->Power(-root, raised)) continue;
        // As a factor, a*b needs no brackets and Written adds none, but a*b**2 would raise b
        // alone.
        const Text base = IsOperator() && !QarZebNeedsBrackets(term_) ? "(" + Written() + ")" : Written(),
                   ofRoot = power == 1 ? base : "(" + base + "**" + QarNumberText(power) + ")";
        return Tell("WriteInstead", ofRoot + "**(" + (number < 0 ? "-" : "") + "1/" + QarNumberText(root) + ")");
    }
    return {};
}

Text TellFirst(const std::vector<QarZebRoundedQuantity>& rounded)
{
    return rounded.empty() ? Text() : rounded[0].Tell();
}

// The same for the current call.
Text InsteadOfDifference(const QarZebEvalContext* context)
{
    const QarIZebTerm_var text = QarZebTextIn(context);
    if (!text) return {};
    const QarIZebType_var type = text->Signature()->ReturnedArg()->Type();
    // A text whose result isn't real has no unit to expect, so ForDifference gets a null one and
    // passes it on.
    const Unit ofText = type && type->IsaReal() ? type->MKS() : Unit();
    const auto [written, meant] =
        QarZebUnitAdvice::ForDifference(*QarZebCallIn(context), text->GetSubExpr(0)->Node(), ofText, context);
    return meant.GetLengthInChar() ? TellInstead(written, meant, context) : Text();
}

// Where an angle is wanted. Empty for a value that rounds none, and for all other units.
Text InsteadOfRounded(QarZebTerm& value, const Unit& expected, const QarZebEvalContext* context)
{
    if (!IsAngle(expected) || !IsPlain(UnitOf(value))) return {};
    return TellFirst(QarZebRoundedQuantity::FindAll(value, expected, context));
}

// The same for the operands of the current call.
Text InsteadOfRoundedBeside(QarZebTerm& a, QarZebTerm& b, const QarZebEvalContext* context)
{
    const bool isAngleBesideNumber =
        (IsAngle(UnitOf(a)) && IsPlain(UnitOf(b))) || (IsPlain(UnitOf(a)) && IsAngle(UnitOf(b)));
    if (!isAngleBesideNumber) return {};
    // Searches the whole call, which covers both operands. No unit is given for the call itself,
    // hence the null one.
    return TellFirst(
        QarZebRoundedQuantity::FindAll(const_cast<QarZebFctExpr&>(*QarZebCallIn(context)), Unit(), context));
}

// What stands in a list has no term of its own.
Text ForItem(const Unit& given, const Unit& expected)
{
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(expected->Name());
    const bool lacksUnit = IsPlain(given) && magnitude;
    // There is no term to quote, so the message shows a 5 with the usual units.
    return lacksUnit ? Tell("UnitNeeded", QarZebWithUnit("5", QarZebUsualUnits(magnitude))) : Text();
}
} // namespace

bool QarZebUnitAdvice::Fits(QarZebTerm& value, const Unit& expected)
{
    return UnitOf(value)->IsEqual(expected) || Value(value, nullptr).HasOnlyLeftOverAngles(expected);
}

bool QarZebUnitAdvice::ArgumentFits(const QarIZebParm_var& argument, const Unit& expected,
                                    const QarZebEvalContext* context)
{
    const QarIZebTerm_var term = QarZebOperandWith(argument, context);
    // The term is needed to see where an angle comes from. Without one, the units must be equal.
    if (term) return Fits(term->Node(), expected);
    return UnitOf(argument)->IsEqual(expected);
}

bool QarZebUnitAdvice::IsZero(QarZebTerm& value) { return IsNumber(value) && NumberIn(value) == 0; }

bool QarZebUnitAdvice::IsZeroBesideGiven(const QarIZebParm_var& first, const QarIZebParm_var& second,
                                         const QarZebEvalContext* context)
{
    const QarIZebTerm_var firstTerm = QarZebOperandWith(first, context),
                          secondTerm = QarZebOperandWith(second, context);
    if (!firstTerm || !secondTerm) return false;
    const auto isGiven = [](QarZebTerm& term) {
        const QarZebFvar* variable = term.AsVariable();
        // An argument declared as Real may still be given a quantity. Then 0 beside it means the
        // same in whatever unit, except for temperatures, where 0K and 0degC differ.
        return variable && variable->Argument() && variable->ValueType() == QarParmDictionary::RealType &&
               IsQuantity(term) && !UnitOf(term)->IsEqual(Temperature()); // which has several zeros
    };
    QarZebTerm &a = firstTerm->Node(), &b = secondTerm->Node();
    return (IsZero(a) && QarZebHasTerm(b, isGiven)) || (IsZero(b) && QarZebHasTerm(a, isGiven));
}

// Without the leading colons, the method would call itself.
bool QarZebUnitAdvice::IsAngleItself(QarZebTerm& value) { return ::IsAngleItself(value); }
bool QarZebUnitAdvice::IsCount(QarZebTerm& value) { return Value(value, nullptr).IsCount(); }
bool QarZebUnitAdvice::MayBeInCelsius(QarZebTerm& value) { return Value(value, nullptr).MayBeInCelsius(); }

double QarZebUnitAdvice::RatioToNumber(QarZebTerm& quantity, QarZebTerm& number)
{
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(UnitOf(quantity)->Name());
    const bool isKnown = magnitude && quantity.AsVariable() && quantity.Result()->IsSet() && IsNumber(number);
    // 1 stands for no hint, as where the quantity has no value yet or the other term is more than
    // a number.
    if (!isKnown) return 1;
    const double ratio = std::abs(magnitude->Unit()->ConvertFromMKS(NumberIn(quantity)) / NumberIn(number));
    // A number of 0 makes the ratio infinite or NaN, and a quantity of 0 makes it 0. Both become
    // 1, so that Beside can invert it.
    return std::isfinite(ratio) && ratio > 0 ? ratio : 1;
}

Text QarZebUnitAdvice::ForValue(QarZebTerm& value, const Unit& expected, Use use, const QarZebEvalContext* context)
{
    const Text rounded = InsteadOfRounded(value, expected, context);
    return rounded.GetLengthInChar() ? rounded : Value(value, context).WithUnit(expected, use);
}

Text QarZebUnitAdvice::ForPlainNumber(QarZebTerm& value, const Unit& expected, const QarZebEvalContext* context)
{
    // Zero is let through without a unit.
    const bool lacksUnit = expected->IsKnown() && !IsPlain(expected) && IsPlain(UnitOf(value)) && !IsZero(value);
    const Text text = lacksUnit ? ForValue(value, expected, Counting, context) : Text();
    const bool isRatio = IsAngle(expected) && text.SearchSubString("rad") >= 0; // which is an angle as it stands
    return isRatio ? Text() : text;
}

Text QarZebUnitAdvice::ForArgument(const QarIZebParm_var& argument, const Unit& expected, Use use,
                                   const QarZebEvalContext* context)
{
    const QarIZebTerm_var term = QarZebOperandWith(argument, context);
    if (!term) return context ? ForItem(UnitOf(argument), expected) : Text();
    const Value value(term->Node(), context);
    // ceil(L) may be replaced as a whole call. In ceil(L/150), it is the 150 that lacks a unit, so
    // ForValue handles it.
    const bool isCount = use == Counting && IsPlain(expected) && value.IsCount() && !value.HasNumberWithoutUnit();
    const Text call = isCount ? QarZebRoundedQuantity::InsteadOfCall(context) : Text();
    return call.GetLengthInChar() ? call : ForValue(term->Node(), expected, use, context);
}

Text QarZebUnitAdvice::WithoutConversion(QarZebTerm& product, const QarZebEvalContext* context)
{
    const Value value(product, context);
    const Text toRadians = value.WithoutConversion(false);
    return toRadians.GetLengthInChar() ? toRadians : value.WithoutConversion(true);
}

Text QarZebUnitAdvice::ForTarget(const QarIZebParm_var& target, const Unit& given, const QarZebEvalContext* context)
{
    const QarZebFvar* variable = QarZebOwnVariableWith(target, context);
    const bool isLocal = variable && !variable->Argument();
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(given->Name());
    // A variable of the text that is declared as a plain number but receives a length should be
    // declared as Length instead. Arguments are left out.
    if (!isLocal || !IsPlain(UnitOf(target)) || !magnitude) return {};
    return Tell("DeclareType", QarZebValueServices::AsWritten(variable->Name()), magnitude->Name());
}

Text QarZebUnitAdvice::ForPower(const QarIZebParm_var& base, const QarIZebParm_var& exponent,
                                const QarZebEvalContext* context)
{
    const QarIZebTerm_var baseTerm = QarZebOperandWith(base, context),
                          exponentTerm = QarZebOperandWith(exponent, context);
    if (!baseTerm || !exponentTerm) return {};
    return Value(baseTerm->Node(), context).ToPower(Value(exponentTerm->Node(), context));
}

Text QarZebUnitAdvice::ForPair(const QarIZebParm_var& first, const QarIZebParm_var& second, std::string_view operation,
                               const QarZebEvalContext* context)
{
    const QarIZebTerm_var firstTerm = QarZebOperandWith(first, context),
                          secondTerm = QarZebOperandWith(second, context);
    if (firstTerm && secondTerm) {
        QarZebTerm &a = firstTerm->Node(), &b = secondTerm->Node();
        // The most specific advice goes first: for T - 20 within a product, Beside would look at
        // the two operands alone and miss what the product needs.
        const Text difference = operation == "-" ? InsteadOfDifference(context) : Text();
        if (difference.GetLengthInChar()) return difference;
        const Text rounded = InsteadOfRoundedBeside(a, b, context);
        return rounded.GetLengthInChar() ? rounded : Value(a, context).Beside(Value(b, context), operation);
    }
    if (!context) return {};
    const Unit firstUnit = UnitOf(first), secondUnit = UnitOf(second);
    // The plain one of the two is to get the unit of the other. If neither is plain, ForItem
    // returns an empty text.
    return IsPlain(firstUnit) ? ForItem(firstUnit, secondUnit) : ForItem(secondUnit, firstUnit);
}

QarZebUnitAdvice::Replacement QarZebUnitAdvice::ForDifference(const QarZebFctExpr& call, const QarZebTerm& value,
                                                              const Unit& ofValue, const QarZebEvalContext* context)
{
    if (call.SubExpressions()->Size() != 2 || !(call.Name() == "-")) return {};
    QarZebTerm &a = call.Operand(0), &b = call.Operand(1);
    const Value first(a, context), second(b, context);
    const bool isFirst = first.MayBeInCelsius();
    // The side that may be a temperature stays, and the other is read as a thermometer shows it.
    // At 25degC, T - 20degC is 5K, whereas T - 20K would be 278.15K.
    const Text reading = isFirst ? second.AsReading() : second.MayBeInCelsius() ? first.AsReading() : Text();
    const auto place = reading.GetLengthInChar() ? QarZebPlaceInProduct::Find(call, value, ofValue) : std::nullopt;
    // If the factor should be a temperature itself, the number may be a difference instead, so
    // this advice doesn't apply.
    if (!place || !place->ofProduct || place->ofProduct->IsEqual(Temperature())) return {};
    // The operand behind the minus is written as a factor, so that a sum there gets its brackets.
    const Text written = QarZebTypedSourceOf(const_cast<QarZebFctExpr&>(call), context),
               difference = isFirst ? QarZebTypedSourceOf(a, context) + " - " + reading
                                    : reading + " - " + QarZebFactorOf(b, context);
    if (!place->ofFactor || !IsPlain(place->ofFactor)) return {written, difference};
    const Text number = "(" + difference + ")/1K";
    // The product needs a plain number here, so the difference is divided by 1K. As a divisor, the
    // quotient gets another pair of brackets, or 1K would divide the whole product.
    return {"(" + written + ")", place->isDivisor ? "(" + number + ")" : number};
}

Text QarZebUnitAdvice::Complete(const Text& text, QarZebTerm& value, const Unit& expected)
{
    return Value(value, nullptr).Completed(text, expected);
}

#include "QarZebNumericEquation.h"

#include "QarIZebMKS.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebFctExpr.h"
#include "QarZebMeantUnit.h"
#include "QarZebSourceText.h"
#include "QarZebTreeWalk.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
using Text = QarUnicodeString;
using Unit = QarIZebMKSUnit_var;

// Numbers

// As people round them.
bool IsAbout(double number, double exact) { return std::abs(number / exact - 1) < 1e-3; }

// But for a power of ten.
bool HasDigitsOf(double number, double exact)
{
    return IsAbout(number / std::pow(10, std::round(std::log10(number / exact))), exact);
}

// Millimetres in a metre, and the like.
bool IsScale(double number) { return (number >= 1000 || number <= 0.001) && HasDigitsOf(number, 1); }
// Seconds in a minute, also with such a scale.
bool IsOfMinutes(double number) { return number >= 60 && HasDigitsOf(number, 6); }
bool IsOfHours(double number) { return number >= 3600 && HasDigitsOf(number, 3.6); }
// 9550 and 0.1047, by which radians a second are turns a minute.
bool IsOfRadians(double number)
{
    constexpr double turns = 30 / std::numbers::pi;
    return std::ranges::any_of(std::initializer_list<double>{1, 1e3, 1e6}, [&](double scale) {
        return IsAbout(number, turns * scale) || IsAbout(number, 1 / (turns * scale));
    });
}
// The turns of a bearing's life.
bool IsMillion(double number) { return number == 1e6; }

// Terms

// Null where only the run tells what it measures.
Unit UnitOf(QarZebTerm& term)
{
    const QarIZebMKS_var measure = term.Result();
    const Unit unit = measure ? measure->GetMKS() : Unit();
    return unit && unit->IsKnown() ? unit : Unit();
}

double ValueIn(QarZebTerm& constant) { return constant.Result()->Value()->AsReal(); }

bool IsCall(QarZebTerm& term, std::initializer_list<std::string_view> names)
{
    return term.AsCall() && term.AsCall()->SubExpressions()->Size() == 2 && QarZebIsCallOf(*term.AsCall(), names);
}
bool IsProduct(QarZebTerm& term) { return IsCall(term, {"*", "/"}); }

// The 2 in n**2; 0 for a term that is no power, or none that is whole.
int WholePowerIn(QarZebTerm& term)
{
    constexpr int highest = 100;
    QarZebTerm* exponent = IsCall(term, {"**"}) ? &term.AsCall()->Operand(1) : nullptr;
    const double power = exponent && QarZebIsConstant(*exponent) ? ValueIn(*exponent) : 0;
    return power > 0 && power < highest && power == std::trunc(power) ? static_cast<int>(power) : 0;
}

struct Factor {
    QarZebTerm* term;
    QarZebTerm* base; // the same without its power
    int power;        // negative for a divisor
    Text quantity;    // that the base measures
    Text own = "";    // to be written instead
    bool isLeftOut = false;

    bool Measures(std::initializer_list<const char*> quantities) const
    {
        return std::ranges::find(quantities, quantity) != quantities.end();
    }
    bool IsPlain() const { return Measures({"Nothing"}); }
    bool IsNumber() const
    {
        return QarZebIsConstant(*base) && !base->AsVariable()->Unit() && IsPlain() && ValueIn(*base) > 0;
    }
    double Number() const { return std::pow(ValueIn(*base), std::abs(power)); }
    // Such as 12 in 12/1000, unlike an efficiency.
    bool MayBeInThousandths() const
    {
        const QarIZebParm_var value = base->AsVariable() ? base->Result() : QarIZebParm_var();
        return power > 0 && IsPlain() && value && value->IsSet() && value->Value()->AsReal() >= 1;
    }
    bool IsPi() const { return IsNumber() && IsAbout(ValueIn(*base), std::numbers::pi); }
    // Such as 1kW, by which a value is divided to get its number.
    bool IsOne() const
    {
        const QarIZebUnit_var unit = QarZebIsConstant(*base) ? base->AsVariable()->Unit() : QarIZebUnit_var();
        return unit && IsAbout(unit->ConvertFromMKS(ValueIn(*base)), 1);
    }
    int CountLengths() const
    {
        const int lengths = Measures({"Length"}) ? 1 : Measures({"Area"}) ? 2 : Measures({"Volume", "Inertia"}) ? 3 : 0;
        return std::abs(power) * lengths;
    }
};

// A product, and the target that it is equal to.
class Equation
{
  public:
    Equation(QarZebTerm& product, const Unit& target, const QarZebEvalContext* context);

    // Leaves out what only numbers need. False when there is nothing of that kind, or nobody knows what is meant.
    bool Mend();
    bool CountsTurns() const { return countsTurns_; }
    Text Write() const;

  private:
    void Add(QarZebTerm& term, bool isDivisor);
    int PowerOfSpeed() const;

    bool Has(const auto& property) const { return std::ranges::any_of(factors_, property); }
    Factor* FindNumber(const auto& isMeant);
    void LeaveOut(const auto& isMeant);
    void LeaveOutMinutes();
    bool TargetMeasures(const char* quantity) const { return target_ && target_->Name() == quantity; }
    // One of its factors, or the target.
    bool Measures(const char* quantity) const;
    bool IsBesideSpeed(const Factor& factor) const { return (factor.power > 0) == (speed_ > 0); }

    bool HasOwnUnits() const;
    int PowerOfPi() const;
    int CountArms() const;
    bool HasSpareAngle() const;
    bool IsTimeOfTurns();
    bool IsOfKilowatts(double number);
    bool IsClear() const;

    bool MendCircumference();
    bool MendRadians();
    bool MendTurns();
    bool MendScale();
    bool MendLever();

    const QarZebEvalContext* context_;
    Unit unit_, target_;
    std::vector<Factor> factors_;
    int speed_;     // the power of the angular speed, which divides when it is the target
    int turns_ = 0; // by which the product is to be divided
    bool countsTurns_ = false;
};

Equation::Equation(QarZebTerm& product, const Unit& target, const QarZebEvalContext* context)
    : context_(context), unit_(UnitOf(product)), target_(target)
{
    std::vector<std::pair<QarZebTerm*, bool>> open = {{&product, false}}; // with whether they divide
    while (!open.empty()) {
        const auto [term, isDivisor] = open.back();
        open.pop_back();
        if (IsProduct(*term)) {
            open.emplace_back(&term->AsCall()->Operand(1), isDivisor != (term->AsCall()->Name() == "/"));
            open.emplace_back(&term->AsCall()->Operand(0), isDivisor);
        } else {
            Add(*term, isDivisor);
        }
    }
    speed_ = PowerOfSpeed();
}

void Equation::Add(QarZebTerm& term, bool isDivisor)
{
    const int power = WholePowerIn(term);
    QarZebTerm& base = power ? term.AsCall()->Operand(0) : term;
    const Unit unit = UnitOf(base);
    factors_.push_back({&term, &base, (isDivisor ? -1 : 1) * std::max(power, 1), unit ? unit->Name() : Text()});
}

int Equation::PowerOfSpeed() const
{
    const auto isSpeed = [](const Factor& factor) { return factor.Measures({"AngularSpeed"}); };
    if (!Has(isSpeed)) return TargetMeasures("AngularSpeed") ? -1 : 0;
    int power = 0;
    for (const Factor& factor : factors_)
        if (isSpeed(factor)) power += factor.power;
    return power;
}

// Numbers

Factor* Equation::FindNumber(const auto& isMeant)
{
    const auto found = std::ranges::find_if(
        factors_, [&](const Factor& factor) { return factor.IsNumber() && isMeant(factor.Number()); });
    return found == factors_.end() ? nullptr : &*found;
}

void Equation::LeaveOut(const auto& isMeant)
{
    for (Factor& factor : factors_) factor.isLeftOut |= factor.IsNumber() && isMeant(factor.Number());
}

// Turns a minute have their 60 on the other side, as in n/60, but lives are in hours.
void Equation::LeaveOutMinutes()
{
    const bool isLife = FindNumber(IsMillion);
    for (Factor& factor : factors_)
        factor.isLeftOut |= factor.IsNumber() && IsOfMinutes(factor.Number()) && (isLife || !IsBesideSpeed(factor));
}

// Properties

// Whoever divides by 1kW or 1turn knows what he counts. Beside another angle, that of the speed may be wanted.
bool Equation::HasOwnUnits() const
{
    return Has([](const Factor& factor) { return factor.IsOne() || factor.Measures({"Angle"}); });
}

int Equation::PowerOfPi() const
{
    int power = 0;
    for (const Factor& factor : factors_)
        if (factor.IsPi()) power += factor.power;
    return power;
}

// The lengths beside the speed. One makes it the speed of a rim; with more of them, PI may belong to an area.
int Equation::CountArms() const
{
    int arms = speed_ < 0 && TargetMeasures("Length") ? 1 : 0;
    for (const Factor& factor : factors_)
        if (IsBesideSpeed(factor)) arms += factor.CountLengths();
    return arms;
}

// The unit check takes the angles of a speed for plain numbers.
bool Equation::HasSpareAngle() const
{
    Unit rest;
    return target_ && unit_->Divide(target_, rest) && rest->IsEqual(QarParmDictionary::AngleType->MKS());
}

bool Equation::Measures(const char* quantity) const
{
    return TargetMeasures(quantity) || Has([&](const Factor& factor) { return factor.Measures({quantity}); });
}

// z*n/60 and 10**6/(60*n)
bool Equation::IsTimeOfTurns()
{
    const auto isOther = [](const Factor& factor) {
        return !factor.Measures({"Nothing", "Time", "Frequency", "AngularSpeed"});
    };
    return FindNumber(IsOfMinutes) && !Has(isOther);
}

// By which a power is counted, with bar and l/min, or with N and m/min: 600, 60000, and 60 beside 1000
bool Equation::IsOfKilowatts(double number)
{
    const bool isOfTime = IsOfMinutes(number) || IsOfHours(number);
    return TargetMeasures("Power") && isOfTime && (number >= 600 || FindNumber(IsScale));
}

// Whether the numbers that are left can be coefficients or a life, rather than what converts another unit. In n*20/60,
// they are teeth.
bool Equation::IsClear() const
{
    return !Has([](const Factor& factor) {
        const bool isWritten = factor.IsNumber() && !factor.isLeftOut && !factor.own.GetLengthInChar();
        const double number = isWritten ? factor.Number() : 1;
        return (number >= 10 || number < 0.1) && !IsMillion(number);
    });
}

// Kinds of equations

// v = PI*d*n/1000 and w = PI*n/30
bool Equation::MendCircumference()
{
    const int power = std::abs(speed_);
    if (PowerOfPi() != speed_ || CountArms() > power) return false;
    countsTurns_ = true;
    const auto isTwo = [&](const Factor& factor) {
        return factor.IsNumber() && IsBesideSpeed(factor) && factor.Number() == std::pow(2, power);
    };
    const auto isThirty = [&](const Factor& factor) {
        return factor.IsNumber() && !IsBesideSpeed(factor) && factor.Number() >= std::pow(30, power) &&
               HasDigitsOf(factor.Number(), std::pow(3, power));
    };
    auto toRadians = std::ranges::find_if(factors_, isThirty);
    if (toRadians == factors_.end()) toRadians = std::ranges::find_if(factors_, isTwo);
    if (toRadians == factors_.end()) {
        turns_ = speed_;
    } else {
        toRadians->isLeftOut = true;
        for (Factor& factor : factors_) factor.isLeftOut |= factor.IsPi();
    }
    LeaveOut(IsScale);
    LeaveOutMinutes();
    LeaveOut([&](double number) { return power > 1 && number == std::pow(60, power); });
    return true;
}

// M = 9550*P/n, unlike n/9.55 behind a gear
bool Equation::MendRadians()
{
    const auto isOther = [](const Factor& factor) { return !factor.Measures({"Nothing", "AngularSpeed"}); };
    if (!FindNumber(IsOfRadians) || !Has(isOther)) return false;
    LeaveOut(IsOfRadians);
    LeaveOut(IsScale);
    return true;
}

// Q = V*n/1000, P = F*lead*n/60000 and L = 10**6/(60*n)*(C/P)**3
bool Equation::MendTurns()
{
    if (std::abs(speed_) != 1 || !HasSpareAngle()) return false;
    const bool isPump = Measures("Volume") && Measures("VolumeFlow"),
               isDrive = FindNumber([&](double number) { return IsOfKilowatts(number); });
    if (!isPump && !isDrive && !IsTimeOfTurns()) return false;
    if (isPump || isDrive) LeaveOut(IsScale);
    LeaveOutMinutes();
    turns_ = speed_;
    countsTurns_ = true;
    return true;
}

// P = p*Q/600, S = 1000*M/W, F = p*PI/4*d**2/1000 and V = a*b*h/10**9
bool Equation::MendScale()
{
    if (speed_ && HasSpareAngle()) return false; // as in F*s*n/1000, where s may be a radius or a lead
    const bool isPower = TargetMeasures("Power"), isPressure = TargetMeasures("Pressure"),
               hasPi = std::abs(PowerOfPi()) == 1, isUsual = isPower || isPressure || hasPi;
    const auto converts = [&](const Factor& factor) {
        const double number = factor.IsNumber() ? factor.Number() : 0;
        const bool mayCount = factor.power > 0 && !isPressure; // the mass of 1000 pieces
        return !mayCount && ((number >= (isUsual ? 1000 : 1e6) && IsScale(number)) || IsOfKilowatts(number));
    };
    const auto isShare = [&](const Factor& factor) { // 5*F*v/1000, strain*E*A/10**6 and E*t/d/1000
        const bool isCoefficient = factor.IsNumber() && (hasPi || IsAbout(factor.Number(), std::numbers::sqrt3));
        return (factor.MayBeInThousandths() && !isCoefficient && !converts(factor)) ||
               (target_ && factor.quantity == target_->Name());
    };
    const auto isQuantity = [](const Factor& factor) { return !factor.IsPlain(); };
    if (std::ranges::count_if(factors_, isQuantity) < 2 || !Has(converts) || Has(isShare)) return false;
    for (Factor& factor : factors_) factor.isLeftOut |= converts(factor);
    return true;
}

// M = F*d/2000 and F = 2000*M/d, where 1000 could be that of an eccentricity
bool Equation::MendLever()
{
    Factor* number = FindNumber([](double number) { return number == 2000; });
    if (!number || !Measures("Moment") || !Measures("Force") || !Measures("Length")) return false;
    number->own = "2";
    return true;
}

bool Equation::Mend()
{
    if (!unit_ || HasOwnUnits()) return false;
    const bool isOfSpeed = speed_ && (PowerOfPi() ? MendCircumference() : MendRadians() || MendTurns());
    return (isOfSpeed || MendLever() || MendScale()) && IsClear();
}

Text Equation::Write() const
{
    Text dividend, divisor;
    int divisors = 0;
    for (const Factor& factor : factors_) {
        if (factor.isLeftOut) continue;
        Text& side = factor.power > 0 ? dividend : divisor;
        divisors += factor.power < 0;
        side += (side.GetLengthInChar() ? "*" : "") +
                (factor.own.GetLengthInChar() ? factor.own : QarZebFactorOf(*factor.term, context_));
    }
    for (int turns = turns_; turns < 0; ++turns) dividend += dividend.GetLengthInChar() ? "*1turn" : "1turn";
    Text text = dividend.GetLengthInChar() ? dividend : "1";
    if (divisors) text += "/" + (divisors > 1 ? "(" + divisor + ")" : divisor);
    for (int turns = turns_; turns > 0; --turns) text += "/1turn";
    return text;
}
} // namespace

std::vector<QarZebNumericEquation> QarZebNumericEquation::FindAll(QarZebTerm& value, const Unit& target,
                                                                  const QarZebEvalContext* context)
{
    std::vector<QarZebNumericEquation> found;
    QarZebTreeWalk walk(value);
    QarZebMeantUnits units(walk, target);
    while (QarZebTerm* term = walk.Next()) {
        const QarZebTerm* parent = walk.Parent();
        if (!IsProduct(*term) || (parent && IsProduct(*const_cast<QarZebTerm*>(parent)))) continue;
        Equation equation(*term, units.Find(), context);
        if (equation.Mend())
            found.push_back({QarZebTypedSourceOf(*term, context), equation.Write(), equation.CountsTurns()});
    }
    return found;
}

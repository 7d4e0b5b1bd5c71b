#include "QarZebMKSUnit.h"

#include "QarIZebMagnitude.h"
#include "QarTypeRegistry.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <sstream>

namespace
{
constexpr int MainQuantities = 7; // the angles behind them count only where nothing else is measured
constexpr int PlainNumber = 10;
constexpr const char* Symbols[] = {"m", "kg", "s", "A", "K", "mol", "cd", "rad", "sr"};

// Users may write any power of a power.
int Clamped(std::int64_t exponent)
{
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(exponent, Limits::min(), Limits::max()));
}

bool SameMainQuantities(const QarZebMKSUnit::Exponents& a, const QarZebMKSUnit::Exponents& b)
{
    return std::equal(a.begin(), a.begin() + MainQuantities, b.begin());
}
} // namespace

const QarIZebMKSUnit_var& QarZebMKSUnit::Unknown()
{
    static const auto* unit = new QarIZebMKSUnit_var(QarMake<QarZebMKSUnit>());
    return *unit;
}

const QarIZebMKSUnit_var& QarZebMKSUnit::Plain()
{
    static const auto* unit = new QarIZebMKSUnit_var(QarMake<QarZebMKSUnit>(Exponents{}));
    return *unit;
}

QarIZebMKSUnit_var QarZebMKSUnit::Of(const Exponents& exponents)
{
    const QarIZebMagnitude_var magnitude = QarTypeRegistry::Get().FindMagnitude(exponents);
    return magnitude ? magnitude->MKS() : QarIZebMKSUnit_var(QarMake<QarZebMKSUnit>(exponents));
}

QarIZebMKSUnit_var QarZebMKSUnit::Shared(const QarIZebMKSUnit_var& unit)
{
    const auto* own = QarCast<QarZebMKSUnit>(unit);
    if (!own || !own->known_) return unit;
    const QarIZebMagnitude_var magnitude = QarTypeRegistry::Get().FindMagnitude(own->exponents_);
    return magnitude ? magnitude->MKS() : unit;
}

// The exponents, or "?".
QarUnicodeString QarZebMKSUnit::ToText(const QarIZebMKSUnit_var& unit)
{
    const auto* own = QarCast<QarZebMKSUnit>(unit);
    if (!own) return "";
    if (!own->known_) return "?";
    QarUnicodeString text;
    for (const int exponent : own->exponents_) text += QarNumberText(exponent) + " ";
    return text;
}

QarIZebMKSUnit_var QarZebMKSUnit::FromText(const QarUnicodeString& text)
{
    if (!text.GetLengthInChar()) return NULL_var;
    if (text == "?") return Unknown();
    Exponents exponents;
    std::istringstream numbers(text.CastToCharPtr());
    for (int& exponent : exponents)
        if (!(numbers >> exponent)) return NULL_var;
    return Of(exponents);
}

QarUnicodeString QarZebMKSUnit::Name() const
{
    if (exponents_ == Exponents{}) return "Nothing";
    const QarTypeRegistry& registry = QarTypeRegistry::Get();
    if (const QarIZebMagnitude_var exact = registry.FindMagnitude(exponents_)) return exact->Name();
    for (const QarIZebMagnitude_var magnitude : registry.Magnitudes())
        if (IsEqual(magnitude->MKS())) return magnitude->Name();

    QarUnicodeString name;
    for (std::size_t i = 0; i < exponents_.size(); ++i) {
        if (exponents_[i] == 0) continue;
        if (name.GetLengthInChar()) name += ".";
        name += Symbols[i];
        if (exponents_[i] != 1) name += QarNumberText(exponents_[i]);
    }
    return name;
}

QarZeb::Boolean QarZebMKSUnit::IsEqual(const QarIZebMKSUnit_var& other) const
{
    if (!IsCompatible(other)) return QarZeb::False;
    const bool anglesCount = SameMainQuantities(exponents_, Exponents{});
    if (other == this || !anglesCount) return QarZeb::True;
    const auto* unit = QarCast<QarZebMKSUnit>(other);
    // A twist such as T*L/(G*Ip) is in 1/rad, since a moment is an energy for each radian.
    return !known_ || !unit->known_ || (exponents_ == Exponents{}) == (unit->exponents_ == Exponents{});
}

QarZeb::Boolean QarZebMKSUnit::IsCompatible(const QarIZebMKSUnit_var& other) const
{
    if (other == this) return QarZeb::True;
    const auto* unit = QarCast<QarZebMKSUnit>(other);
    return unit && (!known_ || !unit->known_ || SameMainQuantities(exponents_, unit->exponents_));
}

QarIZebMKSUnit_var QarZebMKSUnit::Combine(const QarIZebMKSUnit_var& other, int sign) const
{
    const auto* unit = QarCast<QarZebMKSUnit>(other);
    if (!known_ || !unit->known_) return Unknown();
    Exponents sum;
    for (std::size_t i = 0; i < sum.size(); ++i)
        sum[i] = Clamped(exponents_[i] + std::int64_t{sign} * unit->exponents_[i]);
    return Of(sum);
}

QarZeb::Boolean QarZebMKSUnit::Multiply(const QarIZebMKSUnit_var& other, QarIZebMKSUnit_var& result) const
{
    if (!other) return QarZeb::False;
    result = Combine(other, 1);
    return QarZeb::True;
}

QarZeb::Boolean QarZebMKSUnit::Divide(const QarIZebMKSUnit_var& other, QarIZebMKSUnit_var& result) const
{
    if (!other) return QarZeb::False;
    result = Combine(other, -1);
    return QarZeb::True;
}

QarZeb::Boolean QarZebMKSUnit::Power(int n, QarIZebMKSUnit_var& result) const
{
    if (!known_ && n != 0) {
        result = Unknown();
        return QarZeb::True;
    }
    Exponents power{};
    const std::int64_t root = -std::int64_t{n};
    for (int i = 0; i < static_cast<int>(power.size()); ++i) {
        if (n >= 0)
            power[i] = Clamped(std::int64_t{exponents_[i]} * n);
        else if (exponents_[i] % root == 0)
            power[i] = static_cast<int>(exponents_[i] / root);
        else if (i < MainQuantities)
            return QarZeb::False;
    }
    result = Of(power);
    return QarZeb::True;
}

void QarZebMKSUnit::SetDimension(int dimension, int exponent)
{
    if (dimension < 1 || dimension > PlainNumber) return;
    if (dimension != PlainNumber) exponents_[dimension - 1] = exponent;
    known_ = true;
}

/*
 * Decides which values a parameter may take and finds the nearest allowed number. Limits are in
 * the type's own unit while values arrive in storage units, so numbers are converted before a
 * comparison and converted back before they are returned or shown. Range tests share one tolerant
 * comparison. EndsFor turns the bounds into numbers the type can really have, which Nearest clamps
 * to and TellAllowed reports.
 */
#include "QarZebParmLimits.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarPossibleValues.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{
// A type that is no magnitude has no unit, and its number passes unchanged. With millimetres as
// the unit, 25 becomes 0.025.
double InStorageUnit(const QarIZebType_var& type, double number)
{
    const QarIZebMagnitude_var magnitude = type;
    return magnitude ? magnitude->Unit()->ConvertToMKS(number) : number;
}

double InOwnUnit(const QarIZebType_var& type, double number)
{
    const QarIZebMagnitude_var magnitude = type;
    return magnitude ? magnitude->Unit()->ConvertFromMKS(number) : number;
}

// As a parameter of that type shows a number in the type's own unit.
QarUnicodeString Shown(const QarIZebType_var& type, double number)
{
    // The instance expects storage units, hence the conversion before it is built.
    return QarZebInst(type, QarZebInst::KindOf(type), InStorageUnit(type, number)).Show();
}
} // namespace

// Copies the range and both authorized lists. The other members keep their defaults, so the result
// serves for checking and not as a full copy of the parameter's limits.
QarZebParmLimits QarZebParmLimits::Of(const QarIParmManipulator_var& manipulator)
{
    QarZebParmLimits limits;
    if (!manipulator) return limits;
    manipulator->GetRange(limits.low, limits.hasLow, limits.high, limits.hasHigh);
    manipulator->GetAuthorizedValues(limits.authorizedNumbers);
    manipulator->GetAuthorizedValues(limits.authorizedTexts);
    return limits;
}

// Numbers go to the overload below. A text is held against the authorized texts, where an empty
// list permits every text. Other kinds pass.
bool QarZebParmLimits::Allow(const QarZebInst& value) const
{
    if (value.IsNumber()) return Allow(value.Type(), value.AsReal());
    return value.GetKind() != QarZebInst::Kind::Text || !authorizedTexts.Size() ||
           authorizedTexts.Locate(value.AsString());
}

// Range and list must both agree. With a range of 0 to 10 and the authorized numbers 5 and 20, 5
// passes, 20 fails the range and 7 fails the list.
bool QarZebParmLimits::Allow(const QarIZebType_var& type, double number) const
{
    if (!Restrict()) return true;
    number = InOwnUnit(type, number);
    if (!HaveInRange(number)) return false;
    const auto isNumber = [&](double authorized) { return QarZebValueServices::AreEqual(authorized, number); };
    return !authorizedNumbers.Size() || std::ranges::any_of(authorizedNumbers, isNumber);
}

bool QarZebParmLimits::HaveInRange(const QarIZebType_var& type, double number) const
{
    return HaveInRange(InOwnUnit(type, number));
}

bool QarZebParmLimits::HaveInRange(double number) const
{
    // A conversion can leave a value just beside its bound.
    return (!hasLow || QarZebValueServices::IsNotGreater(low, number)) &&
           (!hasHigh || QarZebValueServices::IsNotGreater(number, high));
}

QarRawColldouble QarZebParmLimits::AuthorizedInRange() const
{
    QarRawColldouble possible;
    for (const double authorized : authorizedNumbers)
        if (HaveInRange(authorized)) possible.Append(authorized);
    return possible;
}

QarZebParmLimits::Ends QarZebParmLimits::EndsFor(const QarIZebType_var& type) const
{
    using Integers = std::numeric_limits<int>;
    constexpr double endless = std::numeric_limits<double>::infinity();
    const Ends ends{hasLow ? low : -endless, hasHigh ? high : endless};
    // Bounds that are equal within tolerance collapse to the first, so a tiny rounding difference
    // can't make them cross.
    if (!type->IsaInteger())
        return {ends.first, QarZebValueServices::AreEqual(ends.first, ends.last) ? ends.first : ends.last};
    const auto whole = [](double bound, double next) {
        return QarZebValueServices::AreEqual(bound, std::round(bound)) ? std::round(bound) : next;
    };
    return {std::max<double>(whole(ends.first, std::ceil(ends.first)), Integers::min()),
            std::min<double>(whole(ends.last, std::floor(ends.last)), Integers::max())};
}

std::optional<double> QarZebParmLimits::Nearest(const QarIZebType_var& type, double number) const
{
    // An allowed number goes back untouched, without the rounding that two conversions could add.
    if (Allow(type, number)) return number;
    const double own = InOwnUnit(type, number);
    // Authorized numbers outside the range don't compete. With 2, 5 and 9 authorized, a low bound
    // of 4 and 3 asked for, the answer is 5 although 2 is nearer. On a tie the earlier entry wins.
    if (authorizedNumbers.Size()) {
        const QarRawColldouble possible = AuthorizedInRange();
        const auto distance = [&](double authorized) { return std::abs(authorized - own); };
        const auto nearest = std::ranges::min_element(possible, {}, distance);
        return nearest == possible.end() ? std::nullopt : std::optional(InStorageUnit(type, *nearest));
    }
    const auto [first, last] = EndsFor(type);
    // The crossing test has to come first, because std::clamp is undefined when its lower end
    // exceeds the upper one.
    return first > last ? std::nullopt : std::optional(InStorageUnit(type, std::clamp(own, first, last)));
}

QarUnicodeString QarZebParmLimits::TellAllowed(const QarIZebType_var& type) const
{
    constexpr const char* catalog = "QarParamKernel";

    // Lists take precedence over bounds in the message, and texts over numbers.
    if (authorizedTexts.Size())
        return QarTellPossibleValues(authorizedTexts.Size(), [&](int i) { return authorizedTexts[i]; });
    if (const QarRawColldouble possible = AuthorizedInRange(); possible.Size())
        return QarTellPossibleValues(possible.Size(), [&](int i) { return Shown(type, possible[i]); });
    // Authorized numbers exist, but the range excludes them all; naming the range alone would
    // mislead.
    if (authorizedNumbers.Size()) return QarGetNlsString(catalog, "NoneInRange");
    if (!hasLow && !hasHigh) return {};
    const auto [first, last] = EndsFor(type);
    // For an Integer between 3.2 and 3.8 the ends are 4 and 3, which would puzzle a reader, so
    // crossed ends are replaced by the bounds themselves.
    const bool areCrossed = first > last;
    const QarIZebType_var& shown = areCrossed && type->IsaInteger() ? QarParmDictionary::RealType : type; // 3.2, not 3
    const char* both = areCrossed ? "NoValueBetween" : "PossibleRange";
    const char* key = hasLow && hasHigh ? both : hasLow ? "SmallestValue" : "LargestValue";
    return QarGetNlsString(catalog, key,
                           {Shown(shown, areCrossed ? low : first), Shown(shown, areCrossed ? high : last)});
}

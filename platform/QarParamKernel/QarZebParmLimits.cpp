#include "QarZebParmLimits.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
// A conversion can leave a value just beside its bound.
bool AreEqual(double a, double b) { return QarZebValueServices::RelativeCompare(a, b, 1e-8) != 0; }

double InOwnUnit(const QarZebInst& value)
{
    const QarIZebMagnitude_var magnitude = value.Type();
    return magnitude ? magnitude->Unit()->ConvertFromMKS(value.AsReal()) : value.AsReal();
}
} // namespace

QarZebParmLimits QarZebParmLimits::Of(const QarIParmManipulator_var& manipulator)
{
    QarZebParmLimits limits;
    if (!manipulator) return limits;
    manipulator->GetRange(limits.low, limits.hasLow, limits.high, limits.hasHigh);
    manipulator->GetAuthorizedValues(limits.authorizedNumbers);
    manipulator->GetAuthorizedValues(limits.authorizedTexts);
    return limits;
}

bool QarZebParmLimits::Allow(const QarZebInst& value) const
{
    if (!Restrict()) return true;
    if (value.GetKind() == QarZebInst::Kind::Text)
        return !authorizedTexts.Size() || authorizedTexts.Locate(value.AsString());
    if (!value.IsNumber()) return true;

    const double number = InOwnUnit(value);
    const auto isNumber = [&](double authorized) { return AreEqual(authorized, number); };
    if (hasLow && number < low && !isNumber(low)) return false;
    if (hasHigh && number > high && !isNumber(high)) return false;
    return !authorizedNumbers.Size() || std::ranges::any_of(authorizedNumbers, isNumber);
}

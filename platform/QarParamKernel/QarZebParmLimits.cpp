#include "QarZebParmLimits.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarZebValueServices.h"

#include <algorithm>

// A conversion can leave a value just beside its bound.
static bool AreEqual(double a, double b) { return QarZebValueServices::RelativeCompare(a, b, 1e-8) != 0; }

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
    if (value.IsNumber()) return Allow(value.Type(), value.AsReal());
    return value.GetKind() != QarZebInst::Kind::Text || !authorizedTexts.Size() ||
           authorizedTexts.Locate(value.AsString());
}

bool QarZebParmLimits::Allow(const QarIZebType_var& type, double number) const
{
    if (!Restrict()) return true;
    if (const QarIZebMagnitude_var magnitude = type) number = magnitude->Unit()->ConvertFromMKS(number);
    const auto isNumber = [&](double authorized) { return AreEqual(authorized, number); };
    if (hasLow && number < low && !isNumber(low)) return false;
    if (hasHigh && number > high && !isNumber(high)) return false;
    return !authorizedNumbers.Size() || std::ranges::any_of(authorizedNumbers, isNumber);
}

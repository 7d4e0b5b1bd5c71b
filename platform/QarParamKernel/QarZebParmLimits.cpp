#include "QarZebParmLimits.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarPossibleValues.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
// As a parameter of that type shows a number in the type's own unit.
QarUnicodeString Shown(const QarIZebType_var& type, double number)
{
    const QarIZebMagnitude_var magnitude = type;
    return QarZebInst(type, QarZebInst::KindOf(type), magnitude ? magnitude->Unit()->ConvertToMKS(number) : number)
        .Show();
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
    if (value.IsNumber()) return Allow(value.Type(), value.AsReal());
    return value.GetKind() != QarZebInst::Kind::Text || !authorizedTexts.Size() ||
           authorizedTexts.Locate(value.AsString());
}

bool QarZebParmLimits::Allow(const QarIZebType_var& type, double number) const
{
    if (!Restrict()) return true;
    if (const QarIZebMagnitude_var magnitude = type) number = magnitude->Unit()->ConvertFromMKS(number);
    // A conversion can leave a value just beside its bound.
    const auto isNumber = [&](double authorized) { return QarZebValueServices::AreEqual(authorized, number); };
    if (hasLow && number < low && !isNumber(low)) return false;
    if (hasHigh && number > high && !isNumber(high)) return false;
    return !authorizedNumbers.Size() || std::ranges::any_of(authorizedNumbers, isNumber);
}

QarUnicodeString QarZebParmLimits::TellAllowed(const QarIZebType_var& type) const
{
    if (authorizedTexts.Size())
        return QarTellPossibleValues(authorizedTexts.Size(), [&](int i) { return authorizedTexts[i]; });
    if (authorizedNumbers.Size())
        return QarTellPossibleValues(authorizedNumbers.Size(),
                                     [&](int i) { return Shown(type, authorizedNumbers[i]); });
    if (!hasLow && !hasHigh) return {};
    const char* key = hasLow && hasHigh ? "PossibleRange" : hasLow ? "SmallestValue" : "LargestValue";
    return QarGetNlsString("QarParamKernel", key, {Shown(type, low), Shown(type, high)});
}

/*
 * Copies and compares the content of parameters, aspect by aspect, as the flags of each call ask.
 * Value, state and access are handled on the parameters themselves, while ranges and lists of
 * values go through manipulators. Manipulators that show the same parameter leave nothing to copy
 * or compare. A copy first lifts the target's old restrictions, then writes the value, and sets
 * the new restrictions last.
 */
#include "QarIAllowUserInfo.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarIZebInst.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarZebExprServices.h"
#include "QarZebListOperations.h"
#include "QarZebParmLimits.h"
#include "QarZebValuateParameter.h"

#include <memory>
#include <tuple>

namespace
{
QarBaseUnknown_var OwnerOf(const QarIParmManipulator_var& manipulator)
{
    QarBaseUnknown_var owner;
    // A null manipulator and a failed GetOwner both give a null owner.
    return manipulator && SUCCEEDED(manipulator->GetOwner(owner)) ? owner : QarBaseUnknown_var();
}

// Several manipulators can show one parameter. Then there is nothing to copy or compare.
bool ShowSame(const QarIParmManipulator_var& a, const QarIParmManipulator_var& b)
{
    const QarBaseUnknown_var owner = OwnerOf(a);
    // Two unknown owners don't count as the same: different manipulators need a known, common
    // owner.
    return a == b || (owner && owner == OwnerOf(b));
}

// A deleted parameter, and a proxy whose target isn't loaded, keep silently what they have.
bool CanBeWritten(const QarIZebParm_var& parameter) { return !parameter->IsNull() && !QarIsUnloaded(parameter); }

// Value

bool ValuesDiffer(const QarIZebParm_var& a, const QarIZebParm_var& b)
{
    const QarIList_var list = QarZebExprServices::ObjectIn(a), other = QarZebExprServices::ObjectIn(b);
    // Two lists are compared by their items, whatever the parameters' own state.
    if (list && other) return !QarZebHaveEqualItems(*list, *other);
    // Values are compared only if both are set; a nonzero Compare means equal. Otherwise the state
    // decides: set against unset differs, unset against unset doesn't.
    return a->IsSet() && b->IsSet() ? !b->Value()->Compare(a->Value()) : a->IsSet() != b->IsSet();
}

// Range and lists of values

auto RangeOf(const QarZebParmLimits& limits)
{
    // The tuple refers to the fields of the limits and doesn't copy them, so it must not outlive
    // them. A temporary argument is fine within a single expression.
    return std::tie(limits.low, limits.hasLow, limits.high, limits.hasHigh);
}

void CopyRange(const QarZebParmLimits& limits, const QarIParmManipulator_var& target)
{
    target->SetRange(limits.low, limits.hasLow, limits.high, limits.hasHigh);
}

void CopyAuthorizedValues(const QarZebParmLimits& limits, const QarIParmManipulator_var& target)
{
    // Empty lists aren't written. The target then keeps its own values, unless the caller has
    // reset them before.
    if (limits.authorizedNumbers.Size()) target->SetAuthorizedValues(limits.authorizedNumbers);
    if (limits.authorizedTexts.Size()) target->SetAuthorizedValues(limits.authorizedTexts);
}

bool AuthorizedValuesDiffer(const QarZebParmLimits& a, const QarZebParmLimits& b)
{
    return a.authorizedNumbers != b.authorizedNumbers || a.authorizedTexts != b.authorizedTexts;
}

void AddFirstValues(const QarIParmManipulator_var& source, const QarIParmManipulator_var& target)
{
    // Adds to the values that the target already lists and doesn't replace them.
    if (const QarRawColldouble* values = source->GetFirstValues())
        for (const double value : *values) target->AddFirstValue(value);
}

void AddSecondValues(const QarIParmManipulator_var& source, const QarIParmManipulator_var& target)
{
    if (const QarRawColldouble* values = source->GetSecondValues())
        for (const double value : *values) target->AddSecondValue(value);
}

// Compares the contents, not the pointers. A null list on either side counts as no difference.
bool ListsDiffer(const QarRawColldouble* a, const QarRawColldouble* b) { return a && b && *a != *b; }

// Tolerances

void CopyTolerances(const QarIParmTolerance_var& source, const QarIParmTolerance_var& target)
{
    // A source without an existing tolerance leaves that of the target as it is.
    if (!source || !source->Exist() || !target) return;
    target->SetMinimumTolerance(source->GetMinimumTolerance());
    target->SetMaximumTolerance(source->GetMaximumTolerance());
}

bool TolerancesDiffer(const QarIParmTolerance_var& a, const QarIParmTolerance_var& b)
{
    // If only one side has the interface they differ; if neither has it they are alike.
    if (!a || !b) return bool(a) != bool(b);
    return bool(a->Exist()) != bool(b->Exist()) || a->GetMinimumTolerance() != b->GetMinimumTolerance() ||
           a->GetMaximumTolerance() != b->GetMaximumTolerance();
}

// Comment and links

// Without links there is no list.
QarListValQarUnicodeString Take(QarListValQarUnicodeString* list)
{
    // Owns the list from here on, so it is freed on return while the caller gets a copy.
    const std::unique_ptr<QarListValQarUnicodeString> taken(list);
    return taken ? *taken : QarListValQarUnicodeString();
}

void CopyUserInfo(const QarIAllowUserInfo_var& source, const QarIAllowUserInfo_var& target)
{
    if (!source || !target) return;
    const auto links = Take(source->GetURLs()), names = Take(source->GetNameOfURLs());
    target->SetComment(source->GetComment());
    // Goes from last to first, so that a removal doesn't move the entries still to be removed:
    // three links go as 3, 2, 1.
    for (int last = Take(target->GetURLs()).Size(); last > 0; --last) target->RemoveURL(last);
    // Links and names belong together by position, so lists of unequal length can't be paired. The
    // target then ends up without links, as its own are already removed.
    if (links.Size() != names.Size()) return;
    for (int i = 1; i <= links.Size(); ++i) target->SetURL(links[i], names[i], 0);
}

bool UserInfoDiffers(const QarIAllowUserInfo_var& a, const QarIAllowUserInfo_var& b)
{
    // Unlike with tolerances, a missing interface is no difference here.
    if (!a || !b) return false;
    return a->GetComment() != b->GetComment() || Take(a->GetURLs()) != Take(b->GetURLs()) ||
           Take(a->GetNameOfURLs()) != Take(b->GetNameOfURLs());
}

// The manipulators of two parameters. Only made when they are needed: each gives its parameter a place for limits.
struct Manipulators {
    Manipulators() = default;
    Manipulators(const QarIZebParm_var& a, const QarIZebParm_var& b)
        : first(a->CreateManipulator()), second(b->CreateManipulator())
    {
    }
    // False for the default pair too, whose members are null. Callers test this before they write
    // through either member.
    explicit operator bool() const { return first && second && !ShowSame(first, second); }

    QarIParmManipulator_var first, second;
};
} // namespace

HRESULT QarJuxServices::CopyContentOfParm(const QarIZebParm_var& source, const QarIZebParm_var& target,
                                          unsigned char value, unsigned char isSet, unsigned char constancy,
                                          unsigned char access, unsigned char visibility, unsigned char range,
                                          unsigned char authorizedValues, unsigned char secondValues,
                                          unsigned char firstValues, unsigned char tolerance, unsigned char userInfo)
{
    // The target's type must be the source's or a kind of it. This is checked before the shortcut
    // for identical parameters, so a deleted parameter fails even when copied to itself.
    if (!source || !target || !target->Type()->IsaKindOf(source->Type()) || !CanBeWritten(target)) return E_FAIL;
    if (source == target) return S_OK;
    const auto manipulators =
        range || authorizedValues || secondValues || firstValues ? Manipulators(source, target) : Manipulators();
    const auto& [from, to] = manipulators;
    // The former restrictions of the target would refuse what the new ones allow.
    if (manipulators && range) to->SetRange(0, 0, 0, 0);
    if (manipulators && authorizedValues) to->ResetAuthorizedValues();

    // The target tells the user what it refuses.
    const bool isRefused = value && QarZebValuateParameter(target, source->Value(), 1).IsError();
    // A refusal doesn't end the copy: the remaining aspects are still written, and E_FAIL is
    // returned at the end. A failure therefore doesn't mean that the target is unchanged.
    if (value) target->Valuate(source->Value());
    // Comes after the valuation, so that an unset source has the last word. The flag only clears:
    // a set source changes nothing here.
    if (isSet && !source->IsSet()) target->Unset();
    if (constancy) target->SetConst(source->IsConst());
    if (access) target->SetUserAccess(source->UserAccess());
    if (visibility) target->SetVisibility(source->Visibility());
    if (manipulators) {
        const auto limits = QarZebParmLimits::Of(from);
        if (range) CopyRange(limits, to);
        if (authorizedValues) CopyAuthorizedValues(limits, to);
        if (secondValues) AddSecondValues(from, to);
        if (firstValues) AddFirstValues(from, to);
    }
    if (tolerance) CopyTolerances(source, target);
    if (userInfo) CopyUserInfo(source, target);
    return isRefused ? E_FAIL : S_OK;
}

HRESULT QarJuxServices::CompareContentOfParm(const QarIZebParm_var& first, const QarIZebParm_var& second,
                                             unsigned char& different, unsigned char value, unsigned char isSet,
                                             unsigned char constancy, unsigned char access, unsigned char visibility,
                                             unsigned char range, unsigned char authorizedValues,
                                             unsigned char secondValues, unsigned char firstValues,
                                             unsigned char tolerance, unsigned char userInfo)
{
    // Failed calls report 0 as well, so the status must be checked before this is read as equal.
    different = 0;
    // The kinds are tested from first to second. To compare after CopyContentOfParm, pass its
    // target as first, since there the target's type is a kind of the source's.
    if (!first || !second || !first->Type()->IsaKindOf(second->Type())) return E_FAIL;
    // Kept in a lambda so that the manipulators are only made if the tests that come before it
    // find no difference.
    const auto limitsDiffer = [&] {
        if (!range && !authorizedValues && !secondValues && !firstValues) return false;
        const Manipulators manipulators(first, second);
        const auto& [a, b] = manipulators;
        const auto limits = QarZebParmLimits::Of(a), others = QarZebParmLimits::Of(b);
        return manipulators && ((range && RangeOf(limits) != RangeOf(others)) ||
                                (authorizedValues && AuthorizedValuesDiffer(limits, others)) ||
                                (secondValues && ListsDiffer(a->GetSecondValues(), b->GetSecondValues())) ||
                                (firstValues && ListsDiffer(a->GetFirstValues(), b->GetFirstValues())));
    };
    different = (value && ValuesDiffer(first, second)) || (isSet && first->IsSet() != second->IsSet()) ||
                (constancy && first->IsConst() != second->IsConst()) ||
                (access && first->UserAccess() != second->UserAccess()) ||
                (visibility && first->Visibility() != second->Visibility()) || limitsDiffer() ||
                (tolerance && TolerancesDiffer(first, second)) || (userInfo && UserInfoDiffers(first, second));
    return S_OK;
}

HRESULT QarJuxServices::CopyManipulatorInformation(QarIParmManipulator_var source, QarIParmManipulator_var target)
{
    constexpr int usualFirstNumber = 5, usualSecondNumber = 10;

    if (!source || !target) return E_FAIL;
    if (ShowSame(source, target)) return S_OK;
    const auto limits = QarZebParmLimits::Of(source);
    // Only a range that deviates from the default limits is copied; otherwise the target keeps its
    // own. The two numbers below follow the same rule: with 7 and 10 in the source, only the
    // target's first number is written.
    if (RangeOf(limits) != RangeOf(QarZebParmLimits())) CopyRange(limits, target);
    if (source->GetFirstNumber() != usualFirstNumber) target->SetFirstNumber(source->GetFirstNumber());
    if (source->GetSecondNumber() != usualSecondNumber) target->SetSecondNumber(source->GetSecondNumber());
    AddFirstValues(source, target);
    AddSecondValues(source, target);
    // Without an owner the authorized values aren't copied and the call fails, though the range,
    // numbers and lists above are already written.
    if (!OwnerOf(target)) return E_FAIL;
    CopyAuthorizedValues(limits, target);
    return S_OK;
}

HRESULT QarJuxServices::IsManipulatorVolatile(QarIParmManipulator_var manipulator, unsigned char)
{
    const QarBaseUnknown_var owner = OwnerOf(manipulator);
    if (!owner) return E_FAIL;
    // S_FALSE also passes SUCCEEDED, so callers must compare with S_OK to learn that the owner is
    // volatile, which here means that it is no spec object.
    return QarISpecObject_var(owner) ? S_FALSE : S_OK;
}

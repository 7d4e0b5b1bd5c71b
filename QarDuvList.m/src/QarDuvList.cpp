/*
 * Implements a list as a stored parameter: its attributes in the feature, its names, its access
 * rights, and how it takes over the contents of another list. Names and texts are written only
 * when the list is stored; rights live in a separate naming object, which may be missing.
 * ValuateObject is the main path: it checks the source, finds how many leading items agree,
 * replaces just the rest and then tells its readers. It remembers the state after such a copy, so
 * that the next one from the same source can build on what is unchanged.
 */
#include "QarDuvList.h"

#include "QarIInstance.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarKnownNames.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"
#include "QarZebDrivers.h"
#include "QarZebInst.h"
#include "QarZebListOperations.h"
#include "QarZebParmServices.h"
#include "QarZebRaiseExc.h"

// The list as a parameter of its document.

QAR_EXTENSION(QarDuvList, "ListType");

// Left to QarDuvListNaming.
QAR_CONDITION(QarDuvList, QarIValue, [](const QarBaseUnknown_var&) { return 0; });

const QarUnicodeString QarDuvList::sComment("Comment"), QarDuvList::sDuplication("Duplication"),
    QarDuvList::sIsSorted("IsSorted"), QarDuvList::sListType("ListType"),
    QarDuvList::sOperationResult("OperationResult"), QarDuvList::sSortExpression("SortExpression"),
    QarDuvList::sValues("Values");

const QarDuvList::Keys& QarDuvList::Key()
{
    using Attribute = QarSpecAttrKey;
    // Made on the first call and never deleted, so the keys outlast the destruction of static
    // objects at exit. The lists deleted and placesOfDeleted run in parallel: an index in one
    // belongs to the same index in the other, so change both together.
    static const auto& keys = *new Keys{.items = Attribute::Get(sValues, TCList, TCReference),
                                        .copies = Attribute::Get("_VolParmList", TCList, TCComponent),
                                        .shared = Attribute::Get("SharedItems", TCReference),
                                        .deleted = Attribute::Get("_DeletedItems", TCList, TCReference),
                                        .placesOfDeleted = Attribute::Get("_PlacesOfDeleted", TCList, TCInteger),
                                        .listType = Attribute::Get(sListType, TCText),
                                        .duplication = Attribute::Get(sDuplication, TCInteger),
                                        .sortExpression = Attribute::Get(sSortExpression, TCText),
                                        .operationResult = Attribute::Get(sOperationResult, TCReference),
                                        .comment = Attribute::Get(sComment, TCText),
                                        .alias = Attribute::Get("Alias", TCText),
                                        .localName = Attribute::Get("_LocalName", TCText)};
    return keys;
}

QarIZebType_var QarDuvList::StoredType() const { return QarParmDictionary::ListType; }

void QarDuvList::AttributesChanged()
{
    QarZebParmAdapter::AttributesChanged();
    sortEvaluator_.reset();
    operationEvaluator_.reset();
    // GereCB(1) turns following on, so calling it for a silenced list would undo SuppressEvents.
    if (followsItems_) GereCB(1); // else whoever has changed them tells it when to do so
}

HRESULT QarDuvList::SetText(const QarISpecAttrKey_var& key, const QarUnicodeString& text)
{
    return isStored_ ? Feature().SetString(key, text) : E_FAIL;
}

// Names

QarZeb::Boolean QarDuvList::IsNamed() const { return Feature().GetString(Key().alias).GetLengthInChar() != 0; }
QarUnicodeString QarDuvList::Name() const { return IsNamed() ? Feature().GetString(Key().alias) : Pathname(NULL_var); }
QarUnicodeString QarDuvList::GetAlias() const { return IsNamed() ? Name() : Role(NULL_var); }

// Also as the name of the feature, by which it is shown and found among others.
void QarDuvList::Rename(const QarUnicodeString& name)
{
    if (isStored_) Feature().SetDisplayName(name);
    KeepName(Key().alias, name);
}
void QarDuvList::SetInternalRole(const QarUnicodeString& role) { KeepName(Key().localName, role); }

void QarDuvList::KeepName(const QarISpecAttrKey_var& key, const QarUnicodeString& name)
{
    if (!isStored_) return;
    Feature().Require(key);
    Feature().SetString(key, name);
    QarKnownNames::Change(Feature());
    if (const QarIInstance_var father = Feature().GetFather()) father->AdviseDynamicAttributeRenamed(name, name);
    TellOfName();
    QarRedraw(GetImpl(0));
}

QarUnicodeString QarDuvList::InternalRole() const
{
    const QarUnicodeString role = Feature().GetString(Key().localName);
    return role.GetLengthInChar() ? role : Feature().GetName();
}

QarUnicodeString QarDuvList::Role(const QarIParmPublisher_var& publisher) const
{
    // The order decides: a local name wins as soon as the attribute exists, then for a list
    // without father the name of the parameter that shares it, then the function known to the
    // publisher, and last the adapter's role.
    if (Feature().HasAttribute(Key().localName)) return Feature().GetString(Key().localName);
    if (!Feature().Father())
        if (const QarIZebParm_var user = SharedBy(Feature())) return user->Name(); // in the path of a list in it
    const QarUnicodeString given = QarZebParmServices::GetFunction(publisher, this);
    return given.GetLengthInChar() ? given : QarZebParmAdapter::Role(publisher);
}

// Rights. A deleted list has those of a new one.

QarDuvListNaming* QarDuvList::Naming() const
{
    const QarIZebNaming_var naming = const_cast<QarDuvList*>(this);
    return naming ? QarCast<QarDuvListNaming>(naming->GetImpl()) : nullptr;
}

QarDuvListRights QarDuvList::Rights() const
{
    const QarDuvListNaming* naming = Naming();
    return naming ? naming->GetUAV() : QarDuvListRights();
}

void QarDuvList::SetRight(QarZeb::Boolean QarDuvListRights::*right, QarZeb::Boolean on)
{
    QarDuvListNaming* naming = Naming();
    QarDuvListRights rights = Rights();
    // The exchange sets the flag in the local copy and gives its former value, so an unchanged
    // right is neither stored nor announced. The other rights are written back as they were read.
    if (!naming || std::exchange(rights.*right, on) == on) return;
    naming->SetUAV(rights);
    naming->SendChangeVisuNotification();
}

QarIZebParm::UserAccessMode QarDuvList::UserAccess() const
{
    const int mode = Rights().mode;
    // The stored mode is an index into QarZebParameterModes, and SetUserAccess stores the position
    // found there: the third entry is kept as 2 and read back from index 2. A number outside the
    // table counts as ParmUser.
    return mode >= 0 && mode < std::ssize(QarZebParameterModes) ? QarZebParameterModes[mode] : ParmUser;
}

void QarDuvList::SetUserAccess(UserAccessMode mode)
{
    const auto* const found = std::ranges::find(QarZebParameterModes, mode);
    if (found == std::end(QarZebParameterModes) || !Naming()) return;
    Naming()->SetUserAccess(static_cast<QarIZebNaming::UserAccessMode>(found - QarZebParameterModes));
    QarKnownNames::Change(Feature());
}

void QarDuvList::SetHidden(const QarZeb::Boolean& hidden)
{
    // A list with no access is not shown whatever this flag says, so the flag is left alone then.
    if (Rights().mode != QarIZebNaming::AccessNone) SetRight(&QarDuvListRights::isHidden, hidden);
}

QarZeb::Boolean QarDuvList::IsReadOnly() const
{
    const QarDuvListRights rights = Rights();
    return !Naming() || rights.isConstant || rights.mode <= QarIZebNaming::AccessRead;
}

unsigned char QarDuvList::IsShown(QarINavigateObject*)
{
    const QarDuvListRights rights = Rights();
    return Naming() && rights.mode != QarIZebNaming::AccessNone && !rights.isHidden;
}

// Value

QarIZebInst_var QarDuvList::Value() const
{
    return QarMake<QarZebInst>(QarBaseUnknown_var(const_cast<QarDuvList*>(this)));
}

QarZebCountedItems QarDuvList::CountTakenFrom(const QarIList& source) const
{
    const auto* list = QarCast<QarDuvList>(source.GetImpl());
    // Item changes are heard only while following, so both lists must do so for the counts to
    // hold. With a copy taken at 40, a source whose items date from 38 still counts; one from 41
    // makes the count start anew.
    const bool areBothAsThen = list && list == taken_.source && list->followsItems_ && followsItems_ &&
                               std::max(hasItemsSince_, list->hasItemsSince_) <= taken_.at;
    return areBothAsThen ? taken_.counted : QarZebCountedItems();
}

void QarDuvList::ValuateObject(const QarBaseUnknown_var& other)
{
    const QarIList_var source = other;
    if (!source) QarZebRaiseExc::RaiseInvalidType();
    if (source == this || !isStored_) return;
    const QarZebCountedItems known = isCopying_ ? QarZebCountedItems() : CountTakenFrom(*source),
                             all = isCopying_ ? known : QarZebCheckListContent(*source, this, known);
    ForgetDeleted();
    // Asked before the items go, since the source may be one of them.
    const QarUnicodeString type = source->GetListType(), sortingExpression = source->GetSortingExpression();
    const bool isSorted = sortingExpression == GetSortingExpression();
    const auto staysOut = [this](const QarBaseUnknown_var& item) { return LeavesOut(item); };
    const bool mayBeSame = type == GetListType() && !HoldsWhatIsOutOfReach();
    // How many leading items can stay. With A, B, X here and A, B, C, D in the source it is 2:
    // only C and D are admitted, and X goes.
    const int same = mayBeSame && !Shared() ? QarZebCountSameItems(*source, *this, known.items) : 0;
    if (isSorted && mayBeSame && QarZebHaveEqualItems(*source, *this, staysOut, same)) return;
    if (!MayTakeItemsOf(*source, std::min(known.items, same))) return;
    SetListType(""); // the type of the former items may refuse the new ones
    // AdmitBehind runs first, while the former items are still in place; if it throws, they stay.
    ReplaceBehind(same, AdmitBehind(same, *source));
    // Only when no item was left out or refused, or positions in the source would not match those
    // here.
    if (!isCopying_ && GetSize() == all.items) taken_ = {QarCast<QarDuvList>(source->GetImpl()), changes_, all};
    SetSortingExpression(sortingExpression);
    // Checked against the new items, hence after they are in; if one does not fit, the list stays
    // without a type.
    SetListType(type);
    Told(QarZebDriverOf(*this) ? Audience::Readers : Audience::All); // nobody else may add to what is computed
}

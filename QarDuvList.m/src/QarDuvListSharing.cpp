#include "LifeCycleObject.h"
#include "QarDuvList.h"
#include "QarIContainer.h"
#include "QarISpecAttribute.h"
#include "QarIZebInst.h"
#include "QarSpecObject.h"

// Each relation that reads a deleted list keeps a list in its place. All of them show the items of one copy, which has
// no place in the document and goes with the last of them. One that is edited gets items of its own first.

QarIZebParm_var* QarDuvList::CopyForReaders(const QarIContainer_var& container)
{
    return copiesForReaders_ ? &(*copiesForReaders_)[container->Identity()] : nullptr;
}

const QarSpecObject& QarDuvList::Keeper() const
{
    if (Feature().GetListSize(Key().items)) return Feature();
    const QarVar<QarSpecObject> shared = Shared();
    return shared ? *shared : Feature();
}

// In a damaged file, it may refer to what has a place, such as a list of the user's, or shares items itself, as may a
// long row of lists.
QarVar<QarSpecObject> QarDuvList::Shared() const
{
    QarVar<QarSpecObject> shared = Feature().Referred(Key().shared);
    const bool isList = shared && !shared->IsNull() && shared->HasAttribute(Key().items);
    const bool isCopy = isList && !shared->Father() && !shared->Referred(Key().shared);
    return isCopy ? shared : QarVar<QarSpecObject>();
}

void QarDuvList::Share(const QarIZebParm_var& other)
{
    const QarIList_var list = other;
    Feature().Require(Key().shared);
    Feature().SetSpecObject(Key().shared, list);
    FinishCopy(*list);
}

void QarDuvList::CopyAll(const QarDuvList& other)
{
    ReferToItemsOf(other.Keeper());
    CopyValues();
    FinishCopy(other);
}

// Once it has the items.
void QarDuvList::FinishCopy(const QarIList& original)
{
    SetSortingExpression(original.GetSortingExpression());
    SetText(Key().listType, original.GetListType());
    GereCB(1);
    if (const QarIZebParm_var size = SizeOf(Feature())) size->Valuate(GetSize());
}

QarSpecObject* QarDuvList::SharedBy(const QarSpecObject& list, const QarSpecObject* except)
{
    const QarIncomingReferences& references = list.References();
    for (std::size_t i = 0; i < references.Size(); ++i)
        if (references[i].owner && references[i].owner != except && Key().shared == references[i].key)
            return references[i].owner;
    return nullptr;
}

void QarDuvList::LeaveShared()
{
    const QarVar<QarSpecObject> shared = Shared();
    if (!shared) return;
    RemoveCB(shared);
    if (!SharedBy(*shared, &Feature())) QarDelete(shared);
}

// An item has changed there, or was deleted.
void QarDuvList::FollowShared(Audience audience)
{
    const QarIZebParm_var size = SizeOf(Feature());
    const bool isAnyDeleted = size && size->IsSet() && size->Value()->AsInteger() > GetSize();
    if (size) size->Valuate(GetSize());
    HandOn(audience);
    if (isAnyDeleted) ComputeAgain();
}

void QarDuvList::ListSharedItems()
{
    if (const QarVar<QarSpecObject> shared = Shared()) ReferToItemsOf(*shared);
}

// Also to those that aren't there now, such as parameters of closed documents.
void QarDuvList::ReferToItemsOf(const QarSpecObject& other)
{
    Feature().ClearValue(Key().items);
    for (int i = 1; i <= other.GetListSize(Key().items); ++i) // in a damaged file, some may refer to nothing
        if (const QarVar<QarSpecObject> item = other.Referred(Key().items, i)) Feature().Refer(Key().items, item);
}

std::vector<QarVar<QarSpecObject>> QarDuvList::AbsentItemsOf(const QarIList_var& list)
{
    const auto* stored = list ? QarCast<QarDuvList>(list->GetImpl()) : nullptr;
    std::vector<QarVar<QarSpecObject>> absent(stored ? stored->GetSize() : 0);
    for (std::size_t i = 0; i < absent.size(); ++i)
        if (const auto item = stored->Keeper().Referred(Key().items, static_cast<int>(i) + 1); item && item->IsNull())
            absent[i] = item;
    return absent;
}

void QarDuvList::PutAbsentItems(const QarIList_var& copy, const std::vector<QarVar<QarSpecObject>>& absent)
{
    auto* stored = copy ? QarCast<QarDuvList>(copy->GetImpl()) : nullptr;
    for (std::size_t i = 0; i < absent.size(); ++i) {
        if (!absent[i]) continue;
        stored->Feature().Refer(Key().items, absent[i]);
        stored->MoveItem(stored->GetSize(), std::min(static_cast<int>(i) + 1, stored->GetSize()));
    }
    if (stored) stored->GereCB(1);
}

void QarDuvList::KeepOwnItems()
{
    if (!Shared()) return;
    ListSharedItems();
    CopyValues();
    LeaveShared();
    Feature().ClearValue(Key().shared);
    GereCB(1);
}

/*
 * Keeps the items of a list in one row of its feature and tells others when that row changes. An
 * edit that puts in or moves items first gives the list a row of its own through KeepOwnItems,
 * changes it, keeps the places of deleted items in step and ends in ToldOfEdit. From there Told
 * updates the size parameter and calls Tell, and FollowEdit lets the relations that empty the list
 * fill it again. While a change is told, audience_ says whom it concerns, and change_ and
 * lastChange_ keep a list from being told twice.
 */
#include "QarCallListener.h"
#include "QarDuvList.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarZebExprServices.h"
#include "QarZebListOperations.h"
#include "QarZebRelation.h"
#include "QarZebRelationNeighbours.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebWaitingRelations.h"

// Reading and editing the items of a list.

QarIZebParm_var QarDuvList::SizeOf(const QarISpecAttrAccess& list)
{
    // Gives null when the list has no size parameter or the one found isn't an integer, so callers
    // test the result before they set it.
    const QarIZebParm_var size = list.GetSpecObject(QARZEB_SPECKEY_ListSize);
    return size && size->Type() == QarParmDictionary::IntegerType ? size : NULL_var;
}

// Counts through Keeper, so a list without items of its own gives the size of the shared copy. One
// that isn't stored gives 0.
int QarDuvList::GetSize() const { return isStored_ ? Keeper().GetListSize(Key().items) : 0; }

// Telling of a change

[[maybe_unused]] static const bool handedOver = [] {
    // A reader that isn't a relation passes this test, and so does a relation that does more than
    // fill the list.
    QarSpecUpdate::SetItemReaderTest([](const QarSpecObject& reader, const QarSpecObject& list) {
        const auto* relation = static_cast<const QarZebRelation*>(reader.FindInterface(IID_QarZebRelation));
        return !relation || !relation->OnlyFills(list);
    });
    return true;
}();

bool QarDuvList::Concerns(const QarZebRelation& reader) const
{
    return audience_ == Audience::All || !reader.OnlyFills(Feature());
}

bool QarDuvList::Concerns(const QarIList_var& list, const QarZebRelation& reader)
{
    const auto* stored = QarCast<QarDuvList>(list->GetImpl());
    // A list of another class has no audience to ask, so its readers all count as concerned.
    return !stored || stored->Concerns(reader);
}

bool QarDuvList::MayHaveOtherDrivers(const QarIList_var& list)
{
    const auto* stored = QarCast<QarDuvList>(list->GetImpl());
    return !stored || stored->audience_ != Audience::SettledReaders;
}

// Steps over items that are merely kept: parameters whose father is the keeper, that hold no
// object and that nobody but the keeper refers to. Returns 0 when no other item follows. If only
// item 3 of 4 is used elsewhere, a call with 0 gives 3 and a call with 3 gives 0.
int QarDuvList::NextThatMayBeDriven(int position) const
{
    const QarSpecObject& keeper = Keeper();
    const auto isOnlyKept = [&](const QarVar<QarSpecObject>& item) {
        if (!item || item->Father() != &keeper) return false;
        const QarIZebParm_var value = item; // null for a link to a parameter elsewhere
        if (!value || QarZebExprServices::ObjectIn(value)) return false;
        bool isUsed = false;
        item->References().ForEach([&](const auto& reference) { isUsed |= reference.owner != &keeper; });
        return !isUsed;
    };
    const int size = GetSize();
    while (++position <= size)
        if (!isOnlyKept(keeper.Referred(Key().items, position))) return position;
    return 0;
}

void QarDuvList::ValueChanged()
{
    if (audience_ == Audience::All) return QarSpecUpdate::ValueChanged(Feature());
    QarSpecUpdate::ItemsChanged(Feature());
}

void QarDuvList::SendChangeValueNotification(QarZeb::Boolean effective)
{
    const QarOneChange untilAllAreTold;
    QarZebParmAdapter::SendChangeValueNotification(effective);
    if (audience_ == Audience::All) Send(changeForAll, effective);
}

// Lists may lie in each other however deep, and hold each other: they tell one after the other, and each once, however
// many ways lead to it.
void QarDuvList::TellInTurn(const Teller& first)
{
    const QarOneChange untilAllAreTold;
    const QarZebSetting change(change_, ++changes_);
    std::vector<Teller> others;
    const QarZebSetting tellers(tellers_, &others);
    QarTellAll all;
    all.Tell([&] { first.Tell(); });
    for (std::size_t i = 0; i < others.size(); ++i) {
        // Taken as a copy, since telling a list may add to the vector and so move its elements.
        const Teller next = others[i];
        const bool hasTold = next.list->lastChange_ == change_; // one made meanwhile may have concerned others
        if (hasTold || !next.list->followsItems_) continue;
        const QarZebSetting handingOn(next.list->isHandingOn_, true);
        all.Tell([&] { next.Tell(); });
    }
    all.Raise();
}

void QarDuvList::HandOn(Audience audience)
{
    const QarOneChange untilAllAreTold;
    if (copiesForReaders_) copiesForReaders_->clear();
    // Concerns and MayHaveOtherDrivers read the audience while the change is told, so it has to be
    // set before ValueChanged.
    const QarZebSetting told(audience_, audience);
    // Noted before anyone hears of the change, so that TellInTurn skips this list if the same
    // change leads back to it.
    lastChange_ = change_;
    ValueChanged();
    SendChangeValueNotification(QarZeb::True);
}

// The size first: whoever hears of the change finds it.
HRESULT QarDuvList::Told(Audience audience)
{
    const QarOneChange untilBothAreTold;
    if (const QarIZebParm_var size = SizeOf(Feature())) {
        QarSpecUpdate::ItemsChanged(Feature()); // also for whoever saves when he hears of the size
        size->Valuate(GetSize());
    }
    Tell(audience);
    return S_OK;
}

HRESULT QarDuvList::ToldOfEdit(Audience readers)
{
    const QarOneChange untilAllAreTold;
    const HRESULT status = Told(readers);
    FollowEdit();
    return status;
}

// Others who fill the list would only append once more. What relations edit is theirs.
void QarDuvList::FollowEdit() const
{
    if (!QarZebRelation::AtWork()) FillFromTheStart();
}

void QarDuvList::FillFromTheStart() const
{
    for (QarZebRelation* emptier : QarZebEmptiersOf(Feature())) emptier->FillAgain(this);
}

// Duplicates

int QarDuvList::IsDuplicateElementsAllowed() const
{
    // A list without the attribute allows repeats.
    return !Feature().HasAttribute(Key().duplication) || Feature().GetInteger(Key().duplication);
}

HRESULT QarDuvList::AllowDuplicateElements(int allow)
{
    if (!allow) KeepOwnItems(); // it has to know them, to refuse repeats
    if (isStored_) Feature().SetInteger(Key().duplication, allow);
    return S_OK;
}

bool QarDuvList::Refuses(const QarBaseUnknown_var& object) const
{
    QarIProxyObject* proxy = nullptr;
    const QarISpecObject_var own = GetImpl(0);
    if (QarIZebParm_var(object)) QarJuxServices::IsJuxProxyAlreadyHere(own, object, &proxy);
    const QarBaseUnknown_var known = QarTake(proxy), stored = known ? known : object;
    // A null entry in watched_ refuses every object. Otherwise the proxy already here is looked up
    // in place of a parameter that has one.
    return watched_.contains(nullptr) || watched_.contains(stored ? stored->Identity() : nullptr);
}

// Editing

HRESULT QarDuvList::SetItem(int position, QarBaseUnknown* object)
{
    const QarBaseUnknown_var present = QarTake(GetItem(position));
    // Setting the item that is already there succeeds without an edit, so nobody is told.
    return object && present == object ? S_OK : QarZebListBase::SetItem(position, object);
}

HRESULT QarDuvList::SetItemInternal(int position, const QarBaseUnknown_var& object)
{
    return IsWithinReach(object) ? QarZebListBase::SetItemInternal(position, object) : E_FAIL;
}

HRESULT QarDuvList::ReplaceAt(int position, const QarBaseUnknown_var& object)
{
    const QarISpecObject_var stored = MayTake(object) ? Admit(object) : QarISpecObject_var();
    // A refused object returns before KeepOwnItems, so the failure doesn't cost the list its
    // shared copy.
    if (!stored) return E_FAIL;
    KeepOwnItems();
    // Read only now, because KeepOwnItems may have written the row anew, and before the next line
    // overwrites the position.
    const QarISpecObject_var former = Stored(position);
    Feature().SetSpecObject(Key().items, stored, position);
    NoteOtherItems();
    InsertCB(stored);
    Discard(former);
    return ToldOfEdit();
}

HRESULT QarDuvList::InsertAt(int position, const QarBaseUnknown_var& object)
{
    const int last = GetSize() + 1;
    QarZebCheckListSize(last, QarZebMostStoredItems);
    const QarISpecObject_var stored = MayTake(object) ? Admit(object) : QarISpecObject_var();
    if (!stored) return E_FAIL;
    KeepOwnItems();
    MovePlacesOfDeleted(position, 1);
    Append(stored);
    // The new item is appended and then moved into place. In a list of 4 items, inserting at 2
    // makes last 5: the object is stored at 5 and moved to 2, and the former items 2 to 4 become 3
    // to 5. Inserting at 5 needs no move.
    if (position < last) MoveItem(last, position);
    QarZebRelation::NoteListEdit();
    // An item that belongs to the list and isn't a list itself narrows the audience to settled
    // readers, for which MayHaveOtherDrivers answers no.
    const bool isMereValue = stored->GetFather() == this && !QarIList_var(stored);
    return ToldOfEdit(isMereValue ? Audience::SettledReaders : Audience::Readers);
}

void QarDuvList::MoveItem(int from, int to)
{
    Feature().MoveElement(Key().items, from, to);
    NoteOtherItems();
}

void QarDuvList::Append(const QarISpecObject_var& stored)
{
    Feature().SetSpecObject(Key().items, stored);
    InsertCB(stored);
}

HRESULT QarDuvList::RemoveItem(int position)
{
    // Removing a position that doesn't exist counts as success and tells nobody.
    if (!Has(position)) return S_OK;
    KeepOwnItems();
    RemoveItemInternal(position);
    QarZebRelation::NoteListEdit();
    return ToldOfEdit();
}

void QarDuvList::RemoveItemInternal(int position)
{
    // Fetched before the removal, since afterwards the position holds the next item or none.
    const QarISpecObject_var stored = Stored(position);
    MovePlacesOfDeleted(position, -1);
    Feature().RemoveElement(Key().items, position);
    NoteOtherItems();
    Discard(stored);
}

HRESULT QarDuvList::RemoveAll()
{
    ForgetDeleted();
    if (!GetSize()) return S_OK;
    ReplaceBehind(0, {});
    // Ends in Told and not in ToldOfEdit, so emptying the list doesn't make its emptiers fill it
    // again at once.
    return Told();
}

// Discards the former items last: those that stay in the list keep what is stored for them.
void QarDuvList::ReplaceBehind(int position, const std::vector<QarISpecObject_var>& items)
{
    if (Shared()) {
        LeaveShared();
        Feature().ClearValue(Key().shared);
    }
    std::vector<QarISpecObject_var> former;
    for (int i = position + 1; i <= GetSize(); ++i) former.push_back(Stored(i));
    if (!position) Feature().ClearValue(Key().items);
    // Goes from the end, so that the positions still to be removed don't shift: behind position 2
    // of 5 items, it removes 5, 4 and 3. For position 0 the row is already cleared and the loop
    // has nothing to do.
    for (int i = GetSize(); i > position; --i) Feature().RemoveElement(Key().items, i);
    if (!former.empty()) NoteOtherItems();
    for (const QarISpecObject_var& item : items) Append(item);
    for (const QarISpecObject_var& item : former) Discard(item);
}

HRESULT QarDuvList::Reorder(int from, int to)
{
    if (!Has(from) || !Has(to) || !Stored(from)) return E_FAIL;
    KeepOwnItems();
    // The places of deleted items shift as if the item were taken out first and then put in again,
    // so the two calls must keep this order.
    MovePlacesOfDeleted(from, -1);
    MovePlacesOfDeleted(to, 1);
    MoveItem(from, to);
    QarZebRelation::NoteListEdit();
    return ToldOfEdit();
}

// Replacing by commands

HRESULT QarDuvList::IsElementValidForReplace(const QarUnicodeString&, const QarBaseUnknown_var& element,
                                             QarUnicodeString&, int& valid, const QarBaseUnknown_var&)
{
    // Only the list itself is ruled out as a replacement here; SetItem may still fail for other
    // objects.
    valid = element != this;
    return S_OK;
}

HRESULT QarDuvList::Replace(const QarUnicodeString&, QarBaseUnknown_var& element, const QarBaseUnknown_var& old)
{
    // The position is 0 when the old object isn't in the list, and then nothing is replaced.
    const int position = GetIndexOfItem(old, 1);
    return position ? SetItem(position, element) : E_FAIL;
}

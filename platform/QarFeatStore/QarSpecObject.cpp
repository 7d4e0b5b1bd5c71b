/*
 * Implements a feature: its names, place, copies, events, deletion and undoable changes. Changes
 * go through Change, which swaps the new state in by Exchange and the matching Put, and then hands
 * the former state to a history. MakeLike and CopyAttributes call each other down the tree of
 * children to copy it. A deletion is announced to the whole tree below, then the feature lets go,
 * listeners are told, the children are deleted, and at last the feature leaves its father and its
 * container.
 */
#include "QarSpecObject.h"

#include "QarCallbackManager.h"
#include "QarContainer.h"
#include "QarDocument.h"
#include "QarFeatureNames.h"
#include "QarISpecFollower.h"
#include "QarIZebManageUndo.h"
#include "QarKnownNames.h"
#include "QarKnownPlaces.h"
#include "QarMemoryReserve.h"
#include "QarMetaClass.h"
#include "QarOneChange.h"
#include "QarSpecAttrKey.h"
#include "QarSpecAttribute.h"
#include "QarSpecNotification.h"
#include "QarSpecUpdate.h"
#include "QarTrial.h"
#include "QarUndoHistory.h"

#include <algorithm>
#include <cmath>

// Also works from an extension, as QarSpecLifeCycleObjectExt calls it with itself. Null when the
// object is null or no feature.
QarSpecObject* QarSpecObject::Of(const QarBaseUnknown* object)
{
    return object ? QarCast<QarSpecObject>(object->GetImpl(0)) : nullptr;
}

// The uuid is made anew for copies, too; MakeLike doesn't hand it on.
QarSpecObject::QarSpecObject(QarMetaClass* lateType) : uuid_(QarNewUuid()) { SetLateType(lateType); }

QarSpecObject::~QarSpecObject()
{
    Empty();
    if (absentFrom_) absentFrom_->Remove(*this);
}

const char* QarSpecObject::IsA() const { return GetMetaObject()->GetName(); }

int QarSpecObject::IsSubTypeOf(const QarUnicodeString& lateType) const
{
    return GetMetaObject()->IsAKindOf(lateType.CastToCharPtr());
}

// Names

void QarSpecObject::SetName(const QarUnicodeString& name)
{
    Change(QarSpecChange::Name{name});
    // Without a display name, GetDisplayName gives the new name or, for a start-up, its kind.
    SetDisplayName("");
}

QarUnicodeString QarSpecObject::GetDisplayName() const
{
    if (displayName_.GetLengthInChar()) return displayName_;
    return startUp_ ? name_ : QarFeatureNames::Kind(*this);
}

void QarSpecObject::SetDisplayName(const QarUnicodeString& name)
{
    Change(QarSpecChange::DisplayName{name});
    QarKnownNames::Change(*this);
}

void QarSpecObject::SetAutoNameFather(const QarISpecObject_var& father)
{
    const QarSpecObject* place = Of(father);
    // The number is taken from the father's container if it has one, else from the feature's own.
    // With neither there is nobody to count, and the name ends in ".1".
    QarContainer* container = place && place->container_ ? place->container_ : container_;
    SetDisplayName(container ? container->Names().NextName(*this) : QarFeatureNames::Kind(*this) + ".1");
}

void QarSpecObject::SetAlias(const QarUnicodeString& alias)
{
    SetString(AddAttribute("Alias", TCText)->GetKey(), alias);
    QarKnownNames::Change(*this);
}

QarUnicodeString QarSpecObject::GetAlias() const
{
    // Made once and never destroyed, which spares looking up the key at each call.
    static const QarISpecAttrKey_var& key = *new QarISpecAttrKey_var(QarSpecAttrKey::Get("Alias", TCText));
    const QarUnicodeString alias = GetString(key);
    return alias.GetLengthInChar() ? alias : GetDisplayName();
}

HRESULT QarSpecObject::GetProperty(const QarUnicodeString& name, int& value) const
{
    const auto found = std::ranges::find(properties_, name, &Property::name);
    // An unknown property reads as 0 and is no failure, so callers can't tell it from one that was
    // set to 0.
    value = found == properties_.end() ? 0 : found->value;
    return S_OK;
}

QarSpecObject::Property& QarSpecObject::OwnProperty(const QarUnicodeString& name)
{
    const auto found = std::ranges::find(properties_, name, &Property::name);
    return found == properties_.end() ? properties_.emplace_back(Property{name}) : *found;
}

HRESULT QarSpecObject::SetProperty(const QarUnicodeString& name, int value)
{
    Change(QarSpecChange::Property{name, value});
    return S_OK;
}

// Place

// The cast spares a query for the interface.
QarIContainer_var QarSpecObject::GetFeatContainer() const { return static_cast<QarIContainer*>(container_); }
QarDocument* QarSpecObject::GetDocument() { return container_ ? container_->GetDocument() : nullptr; }

QarISpecObject_var QarSpecObject::Instanciate(const QarUnicodeString& name, const QarIContainer_var& container, int)
{
    QarContainer* place = container ? QarCast<QarContainer>(container->GetImpl(0)) : nullptr;
    // A container that isn't a QarContainer is refused, whereas null is allowed: the new feature
    // is then in none.
    if (container && !place) return NULL_var;
    const QarVar<QarSpecObject> made = MakeLike(name, place);
    // Listeners are told only now that the whole copy stands. What is made from a start-up has no
    // copied children, so telling the start-up's listeners is enough.
    if (startUp_)
        made->TellCopied();
    else
        QarTellListeners<QarCreationNotification>(*this, *made);
    return AsInterface(made);
}

QarVar<QarSpecObject> QarSpecObject::MakeLike(const QarUnicodeString& name, QarContainer* place)
{
    const auto made = QarMake<QarSpecObject>(GetMetaObject());
    // Without a startUp_ this feature is itself the start-up. If A is made from start-up S and B
    // is copied from A, B has S as start-up but A as reference.
    made->startUp_ = startUp_ ? startUp_ : QarVar<QarSpecObject>(this);
    made->reference_ = this;
    made->name_ = name;
    // The feature enters the container before properties and attributes arrive, so that these
    // changes find its history. The name is set directly, since there is no earlier one to return
    // to.
    if (place) made->Change(QarSpecChange::Existence{place});
    if (!startUp_) return made;
    for (const Property& property : properties_) made->SetProperty(property.name, property.value);
    made->CopyAttributes(*this);
    return made;
}

// Tells that this feature is a copy, once the whole copy is made: children first.
void QarSpecObject::TellCopied()
{
    // Goes through a list of its own, so that a follower may add or remove children meanwhile.
    for (const QarVar<QarSpecObject>& child : Children()) child->TellCopied();
    if (const QarISpecFollower_var follower = this) follower->Copied();
    if (reference_) QarTellListeners<QarCreationNotification>(*reference_, *this);
}

void QarSpecObject::CopyAttributes(const QarSpecObject& other)
{
    for (const Attribute& attribute : other.attributes_) {
        if (!QarSpecAttrKey::IsStored(*attribute.key)) continue;
        ClearValue(attribute.key); // the value that the start-up gives
        // An attribute that the original has lost is declared as absent, but only where the copy
        // would otherwise have it.
        if (!attribute.isRemoved || HasAttribute(attribute.key))
            Change(QarSpecChange::Declaration{attribute.key, !attribute.isRemoved, attribute.quality});
        // Plain values and references to other features are written as they are, so original and
        // copy share the target. A child is copied with all below it, since it can have only one
        // father.
        attribute.value.ForEach([&](const QarSpecEntry& entry) {
            const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry);
            if (!feature || !other.IsChild(*feature, attribute.key)) {
                Write(attribute.key, entry, 0);
            } else {
                const QarVar<QarSpecObject> child = (*feature)->MakeLike((*feature)->name_, container_);
                // Needed because MakeLike copies the name but not the display name.
                if ((*feature)->displayName_.GetLengthInChar()) child->SetDisplayName((*feature)->displayName_);
                StoreComponent(attribute.key, child, 0);
            }
        });
    }
    // Has to come last: it looks up children of the copy, which must all be in place.
    ReferToOwnChildren(other);
}

// What the original has made for itself and keeps below it was copied, too.
void QarSpecObject::ReferToOwnChildren(const QarSpecObject& original)
{
    for (const Attribute& attribute : original.attributes_) {
        const bool mayBeChild = !attribute.isList && attribute.kind != TCComponent;
        if (!mayBeChild || !QarSpecAttrKey::HoldsOwn(*attribute.key)) continue;
        const QarVar<QarSpecObject> child = original.Referred(attribute.key);
        // Only a direct child of the original has a counterpart to look for. Other references stay
        // as CopyAttributes has written them.
        if (!child || child->father_ != &original) continue;
        // The counterpart is found by its position, which relies on equal order in both lists.
        // LocateChild counts from 0 and Referred from 1, with 0 for an attribute that is no list:
        // the third child has place 2 and is read at 3.
        const int place = original.LocateChild(*child, child->fatherKey_);
        Refer(attribute.key, Referred(child->fatherKey_, Find(child->fatherKey_)->isList ? place + 1 : 0));
    }
}

// An entry alone doesn't make a child; the feature must name this father and this key, too. An
// entry that a deleted father has kept therefore doesn't count once the child has gone elsewhere.
bool QarSpecObject::IsChild(const QarSpecObject* feature, const QarISpecAttrKey* key) const
{
    return feature && feature->father_ == this && feature->fatherKey_ == key;
}

// The visitor must neither add nor remove children.
template <class Visitor>
void QarSpecObject::ForEachChild(Visitor visit) const
{
    for (const Attribute& attribute : attributes_) {
        if (attribute.kind != TCComponent) continue;
        attribute.value.ForEachFeature([&](QarSpecObject& feature) {
            if (IsChild(&feature, attribute.key)) visit(feature);
        });
    }
}

// Copies the children into a separate list, so that callers may delete or move them on the way,
// which ForEachChild forbids.
std::vector<QarVar<QarSpecObject>> QarSpecObject::Children() const
{
    std::vector<QarVar<QarSpecObject>> children;
    ForEachChild([&](QarSpecObject& child) { children.emplace_back(&child); });
    return children;
}

// Whether the child may lie here: in the same document, in no loop, and not too deep for recursive walks.
bool QarSpecObject::CanHold(const QarSpecObject* child) const
{
    // A feature in no container is bound to no document, so it passes this test.
    if (container_ && child->container_ && container_->GetDocument() != child->container_->GetDocument()) return false;
    int depth = 0;
    for (const QarSpecObject* feature = this; feature; feature = feature->father_, ++depth)
        if (feature == child) return false;
    // Each round replaces one level below the child by the next. If this feature has a father and
    // a grandfather, depth starts at 3; a child with children and grandchildren makes it 5. The
    // child itself isn't counted.
    for (auto level = child->Children(); !level.empty() && depth <= deepest; ++depth)
        for (const QarVar<QarSpecObject>& feature : std::exchange(level, {}))
            std::ranges::move(feature->Children(), std::back_inserter(level));
    return depth <= deepest;
}

// A father that was deleted before keeps this feature in its list, which an undo brings back with it.
void QarSpecObject::LeaveFather()
{
    if (!father_ || father_->IsNull()) return;
    const QarVar<QarSpecObject> father = father_;
    if (father->willBeRemoved_ && !isBeingRemoved_) AnnounceRemoval(false); // it isn't deleted with its father
    // Father and key are held in locals, since the Father change below swaps both members out.
    QarISpecAttrKey* key = fatherKey_;
    const int index = isTakenOut_ ? -1 : father->LocateChild(*this, key);
    Change(QarSpecChange::Father{{}, nullptr});
    // Without an entry to take out, only the link to the father had to be cut.
    if (index < 0) return;
    // Find can't give null here, because LocateChild has found the child under this key.
    if (father->Find(key)->isList)
        father->Change(QarSpecChange::ListEdit{key, index, false, {}});
    else
        father->Change(QarSpecChange::Value{key, {}});
    father->Touched(key);
}

int QarSpecObject::LocateChild(const QarSpecObject& child, const QarISpecAttrKey* key) const
{
    const auto isChild = [&](const QarSpecEntry& entry) {
        const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry);
        return feature && static_cast<QarSpecObject*>(*feature) == &child;
    };
    const Attribute* attribute = Find(key);
    if (!attribute) return -1;
    const QarSpecList* list = attribute->value.GetList();
    if (!list) return attribute->value.Size() && isChild(*attribute->value.Find(0)) ? 0 : -1;
    // The shift says how far entries have moved since their places were noted. With a noted place
    // of 10 and a shift of -2 the child is expected at 8; found at 7, it makes the shift -3, and a
    // neighbour noted at 11 is then expected at 8.
    const int expected = child.placeInFather_ + list->shift;
    const int index = list->Locate(isChild, expected);
    if (index < 0) return index;
    list->shift = index - child.placeInFather_;
    constexpr int far = 2000;
    // A find up to 2000 places off only adjusts the shift. One farther off numbers the whole list
    // again, after which a shift of 0 fits all its features.
    if (std::abs(index - expected) > far) {
        int place = 0; // noted anew for all, since many have come or gone
        list->ForEach([&](const QarSpecEntry& entry) {
            if (const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry)) (*feature)->placeInFather_ = place;
            ++place;
        });
        list->shift = 0;
    }
    return index;
}

// Events

int QarSpecObject::AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                   const char* tag, void* data)
{
    // Here the feature is the subscriber, whereas in AddCallback it is the publisher.
    return QarEventTable::AddTagged(this, publisher, event, method, tag, data);
}

int QarSpecObject::RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                         void* data)
{
    QarEventTable::RemoveTagged(this, publisher, event, tag, data);
    return 0;
}

int QarSpecObject::RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag)
{
    QarEventTable::RemoveTagged(this, publisher, nullptr, tag, nullptr);
    return 0;
}

int QarSpecObject::AddCallback(QarBaseUnknown* subscriber, const char* event, QarEventMethod method, void* data)
{
    // The :: is needed, since the plain name would find this member function.
    return ::AddCallback(subscriber, this, event, method, data);
}

void QarSpecObject::RemoveCallback(QarBaseUnknown* subscriber, int id) { ::RemoveCallback(subscriber, this, id); }

// Update

int QarSpecObject::IsUpToDate(const QarBaseUnknown_var&) { return QarSpecUpdate::IsUpToDate(*this); }

void QarSpecObject::SetUpToDate(int upToDate)
{
    if (upToDate)
        QarSpecUpdate::TakeAsUpdated(*this);
    else
        QarSpecUpdate::Mark(*this);
}

HRESULT QarSpecObject::Update(const QarBaseUnknown_var&)
{
    QarSpecUpdate::Update(*this);
    return S_OK;
}

HRESULT QarSpecObject::Build()
{
    QarSpecUpdate::Build(*this);
    return S_OK;
}

// Deletion

HRESULT QarSpecObject::Remove(const QarISpecObject_var& feature, int)
{
    QarSpecObject* removed = Of(feature);
    if (!removed) return E_FAIL;
    // The feature may still stay, as its extension can prevent the deletion; S_OK doesn't rule
    // that out.
    removed->Delete();
    return S_OK;
}

// Announces the deletion of a feature, and takes the announcement back if the feature stays: its extension, or an error
// of a listener, can prevent a deletion. A feature that has already let go of others listens to them again.
class QarSpecObject::Deletion
{
  public:
    // isUnderWay_ is read before DeleteOnce sets the flag. If it is true, an outer deletion of the
    // same feature is running, and taking back the announcement is left to that one.
    explicit Deletion(QarSpecObject& feature) : feature_(&feature), isUnderWay_(feature.isBeingRemoved_)
    {
        feature.AnnounceRemoval();
    }
    Deletion(const Deletion&) = delete;
    ~Deletion()
    {
        if (isUnderWay_ || feature_->IsNull()) return;
        // Delete and DeleteOnce each make a Deletion. If the feature stays, the inner one finds
        // the flag set and lets the feature listen again; the outer one then finds it cleared and
        // does nothing more.
        const bool hasLetGo = std::exchange(feature_->isBeingRemoved_, false);
        feature_->AnnounceRemoval(false);
        if (hasLetGo) ListenAgain();
    }

  private:
    // The error that has prevented the deletion is the one that counts.
    void ListenAgain() noexcept
    {
        // Runs in a destructor, perhaps while another exception is on its way; a second one
        // leaving it would end the process.
        try {
            if (const QarIZebManageUndo_var listener = feature_) listener->RestoreEvents();
        } catch (...) {
        }
    }

    // Held here so that the destructor can still ask the feature whether it is gone.
    const QarVar<QarSpecObject> feature_;
    const bool isUnderWay_;
    // Ends after the body of the destructor, so that what ListenAgain does still belongs to the
    // deletion.
    const QarUndoHistory::Deletion isWhole_;
};

void QarSpecObject::Delete()
{
    // Declared first and so ended last: what the Deletion takes back falls within the same change.
    const QarOneChange untilAllAreTold;
    const QarMemoryReserve forAllOfIt(std::nothrow);
    const Deletion deletion(*this);
    // Goes through QarDelete and not straight to DeleteOnce, so that an extension can let go first
    // or keep the feature.
    QarDelete(this);
}

// Allocates nothing, since it also runs when a deletion has failed for lack of memory. CanHold limits how deep it gets.
void QarSpecObject::AnnounceRemoval(bool isComing)
{
    // A feature that has the mark already is taken to have passed it on to its children, so the
    // walk ends there.
    if (std::exchange(willBeRemoved_, isComing) == isComing) return;
    // ForEachChild is used because Children would allocate a list.
    ForEachChild([&](QarSpecObject& child) { child.AnnounceRemoval(isComing); });
}

HRESULT QarSpecObject::remove(int closing)
{
    // When the document closes, features aren't deleted one by one. The empty function stands for
    // a feature without an extension that has something to let go of.
    if (!closing) DeleteOnce([] {});
    return S_OK;
}

// Without its root, a document can't be saved. Whoever hears of a deletion may delete the feature, too, or close the
// document.
void QarSpecObject::DeleteOnce(const std::function<void()>& letGo)
{
    const QarDocument* document = GetDocument();
    const bool isRoot = document && document->Root() == this;
    if (IsNull() || isBeingRemoved_ || isRoot) return;
    const QarOneChange untilAllAreTold;
    const QarMemoryReserve forAllOfIt(std::nothrow);
    const Deletion deletion(*this);
    // Set before letGo, which may lead to a second request for this feature, and after the
    // Deletion was made, which reads the flag to tell whether it is the first.
    isBeingRemoved_ = true;
    letGo();
    QarSpecNotification notification(this);
    QarEventTable::Dispatch(this, GetDeleteNotification(), &notification);
    if (const QarISpecFollower_var follower = this) follower->BeingDeleted();
    for (const QarVar<QarSpecObject>& child : Children())
        if (child->father_ == this) child->Delete();
    // Somebody who was told may have ended the feature already, and then the rest is done.
    if (IsNull()) return;
    LeaveFather();

    // Asked before the feature leaves its container, since History finds none afterwards.
    const bool mayComeBack = History();
    if (container_)
        Change(QarSpecChange::Existence{nullptr, true});
    else
        EndComponent();
    // With a history the attributes stay in place, because an undo brings the feature back with
    // them and RenewReferences walks through them.
    if (!mayComeBack) Empty();
}

// Lets go of all that the feature refers to. Children that nobody else holds end with it.
void QarSpecObject::Empty()
{
    // A child that somebody else holds lives on, and must not point to this feature any more.
    for (const QarVar<QarSpecObject>& child : Children()) child->father_ = nullptr;
    reference_ = NULL_var;
    // The attributes are moved out first, so that whatever the end of a child sets off finds this
    // feature empty.
    for (const Attribute& attribute : std::exchange(attributes_, {}))
        attribute.value.ForEach([&](const QarSpecEntry& entry) { Unlink(entry, attribute.key); });
}

void QarSpecObject::EmptyWithContainer()
{
    reference_ = NULL_var;
    for (const Attribute& attribute : std::exchange(attributes_, {}))
        attribute.value.ForEachFeature([&](QarSpecObject& feature) {
            // Both ends go together, so the link between them needs no undoing. Only features that
            // stay have to drop this one from their references.
            if (feature.goesWithContainer_) return;
            if (IsChild(&feature, attribute.key)) feature.father_ = nullptr;
            feature.references_.Remove(this, attribute.key);
            if (feature.container_) ++documentLinks_;
        });
}

void QarSpecObject::ForgetContainer()
{
    // The other direction of EmptyWithContainer: drops the father and the referring features that
    // go with their container.
    if (father_ && father_->goesWithContainer_) father_ = nullptr;
    references_.RemoveIf([](const QarSpecObject& owner) { return owner.goesWithContainer_; });
    if (!references_.IsEmpty()) ++documentLinks_;
}

// Changes

static QarUndoHistory* HistoryOf(const QarContainer* container)
{
    if (!container) return nullptr;
    // A trial takes the changes of all containers in place of their own histories. A feature in no
    // container has no history in either case.
    return QarTrial::IsUnderWay() ? &QarTrial::Changes() : container->History();
}

QarUndoHistory* QarSpecObject::History() const { return HistoryOf(container_); }

void QarSpecObject::Change(QarSpecChange&& change)
{
    if (IsNull()) return; // a deleted feature stays as it is: an undo may bring it back
    // A feature that is just arriving isn't in its container yet, so the history is that of the
    // container it comes to. Otherwise its making would be kept nowhere and couldn't be undone.
    const auto* arrival = std::get_if<QarSpecChange::Existence>(&change.state);
    const QarContainer* container = !container_ && arrival ? arrival->container : container_;
    QarUndoHistory* history = HistoryOf(container);
    const QarMemoryReserve forTheWayBack;
    // Comes before the exchange: if it throws, the feature is still unchanged.
    if (history) history->Expect();
    Exchange(change);
    // By now the change holds the former state. Renaming A to B puts Name{B} in and keeps Name{A};
    // exchanging that again brings A back and leaves B for the redo.
    if (history) history->Keep(*this, std::move(change));
}

void QarSpecObject::Exchange(QarSpecChange& change)
{
    // The type of the state picks the Put. Nothing is recorded here, so a kept change can be put
    // in place without making a new one.
    std::visit([&](auto& state) { Put(state); }, change.state);
}

void QarSpecObject::Put(QarSpecChange::Name& change)
{
    // Remove has to see the old name and Add the new one, hence the swap between them.
    if (container_) container_->Names().Remove(*this);
    std::swap(name_, change.text);
    if (container_) container_->Names().Add(*this);
}

void QarSpecObject::Put(QarSpecChange::DisplayName& change)
{
    if (container_) container_->Names().Remove(*this);
    std::swap(displayName_, change.text);
    if (container_) container_->Names().Add(*this);
}

void QarSpecObject::Put(QarSpecChange::Father& change)
{
    const QarVar<QarSpecObject> former = father_;
    father_ = change.feature;
    change.feature = former;
    std::swap(fatherKey_, change.key);
    QarKnownNames::Change(*this);
    // Without a former father the feature arrives; with one it has moved or, if the new father is
    // null, left.
    if (former)
        QarKnownPlaces::Change(*this);
    else
        QarKnownPlaces::Arrive(*this);
}

// The mark bypasses Change, so no history keeps it. The former one is returned for a caller that
// wants to put it back.
QarSpecState QarSpecObject::PutMark(QarSpecState state)
{
    const QarSpecState former = std::exchange(state_, state);
    QarSpecUpdate::NoteMarkChange();
    // Outdated, InDoubt and Failed all put the feature on the list, even if it had the same mark
    // before.
    if (state_ != QarSpecState::UpToDate) QarSpecUpdate::List(*this);
    return former;
}

// A first setting to 5 makes an entry with 0 and swaps, so the change is left with 0. Undoing it
// keeps the entry, which then reads like an absent one.
void QarSpecObject::Put(QarSpecChange::Property& change) { std::swap(OwnProperty(change.name).value, change.value); }

void QarSpecObject::Put(QarSpecChange::Existence& change)
{
    QarContainer* former = container_;
    if (former) {
        former->Leave(*this);
        // The stamps go into the change, so that a feature that comes back takes its former rank
        // among those that refer to the same target.
        change.references = WithdrawReferences();
        // Set only on leaving: true for a deletion, false when the making of the feature is
        // undone.
        wasDeleted_ = change.isDeletion;
    }
    if (change.container) {
        change.container->Enter(*this);
        RenewReferences(std::exchange(change.references, {}));
    }
    change.container = former;
}

// Takes this feature out of the references of its targets but leaves its own entries, which are
// needed if it comes back.
std::vector<std::uint64_t> QarSpecObject::WithdrawReferences()
{
    std::vector<std::uint64_t> since;
    for (const Attribute& attribute : attributes_)
        attribute.value.ForEachFeature(
            [&](QarSpecObject& feature) { since.push_back(feature.references_.Remove(this, attribute.key)); });
    return since;
}

void QarSpecObject::RenewReferences(const std::vector<std::uint64_t>& since)
{
    // Needs one stamp for each entry with a target, in the order of WithdrawReferences: with 2
    // entries in the first attribute and 1 in the second, the third stamp belongs to the second.
    // The attributes must not change in between, and Change refuses deleted features.
    auto next = since.begin();
    for (Attribute& attribute : attributes_)
        attribute.value.ForEach([&](QarSpecEntry& entry) {
            if (QarSpecObject* feature = Target(entry))
                feature->references_.PutBack(this, attribute.key, attribute.quality, *next++);
        });
}

void QarSpecObject::RestoreOrderOfReferences()
{
    // The order is kept by the features referred to, so each of them restores its own; the entries
    // here don't move.
    for (const Attribute& attribute : attributes_)
        attribute.value.ForEachFeature([](QarSpecObject& feature) { feature.references_.RestoreOrder(); });
}

#include "QarDuvList.h"
#include "QarFollowing.h"
#include "QarIProxyObject.h"
#include "QarOneChange.h"
#include "QarSession.h"
#include "QarSpecObjServices.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarZebParmServices.h"
#include "QarZebProxy.h"
#include "QarZebRelation.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <optional>

// A list loses items that are deleted. One of another document may come back: the deletion is undone there, or wasn't
// saved. So the list goes on referring to it, and knows its place.

// What a stored item refers to, which may not be there. A proxy stays when its target is deleted.
static QarVar<QarSpecObject> Meant(const QarVar<QarSpecObject>& stored)
{
    const QarVar<QarSpecObject> target = stored ? stored->Referred(QarZebProxy::TargetKey()) : NULL_var;
    return target ? target : stored;
}

void QarDuvList::RespondingToDeleteNotif(const char*, void* publisher, QarNotification*, void*, int)
{
    const QarBaseUnknown_var item = static_cast<QarBaseUnknown*>(publisher);
    if (QarSpecObjServices::IsUnderRemoveForCloseContext(item)) return;
    const bool isProxy = !!QarIProxyObject_var(item);
    const auto locate = [&] { return linked_.empty() ? Feature().Locate(Key().items, item) : GetIndexOfItem(item, 1); };
    int position = locate();
    if (!position) return;
    const bool isElsewhere = isProxy || QarZebParmServices::GetDocument(item) != Feature().GetDocument();
    std::optional<QarFollowing> following; // the user has changed nothing here
    if (isElsewhere) following.emplace(QarFollowing::Relations);
    const QarOneChange untilAllAreTold;
    for (; position; position = locate()) {
        if (isElsewhere) NoteDeleted(position);
        RemoveItemInternal(position);
    }
    Told(Audience::Readers);
    ComputeAgain();
}

// Who computes the list may put something in the place of a deleted item. It may have used that itself, and get a copy
// first: the mark tells it to go on then.
void QarDuvList::ComputeAgain() const
{
    if (const QarZebRelation_var driver = Relation()) {
        QarSpecUpdate::Mark(*QarSpecObject::Of(driver));
        QarZebWaitingRelations::Add(*driver);
    }
    FillFromTheStart();
}

// The notes stand in the order of the items. Each tells the place that its item would take now.
void QarDuvList::NoteDeleted(int position)
{
    Feature().Require(Key().deleted);
    Feature().Require(Key().placesOfDeleted);
    const int last = Feature().GetListSize(Key().placesOfDeleted) + 1;
    int note = last;
    while (note > 1 && PlaceOfDeleted(note - 1) > position) --note;
    Feature().Refer(Key().deleted, Meant(Feature().Referred(Key().items, position)));
    Feature().SetInteger(Key().placesOfDeleted, position);
    for (const auto& key : {Key().deleted, Key().placesOfDeleted}) Feature().MoveElement(key, last, note);
}

// In a damaged file, it may be any number.
int QarDuvList::PlaceOfDeleted(int note) const
{
    return std::clamp(Feature().GetInteger(Key().placesOfDeleted, note), 1, GetSize() + 1);
}

void QarDuvList::MovePlacesOfDeleted(int behind, int by, int firstNote)
{
    for (int note = Feature().GetListSize(Key().placesOfDeleted); note >= firstNote; --note)
        if (const int place = PlaceOfDeleted(note); place > behind)
            Feature().SetInteger(Key().placesOfDeleted, place + by, note);
}

// They have no place in other contents.
void QarDuvList::ForgetDeleted()
{
    if (!isStored_ || !Feature().GetListSize(Key().deleted)) return;
    for (const auto& key : {Key().deleted, Key().placesOfDeleted}) Feature().ClearValue(key);
}

bool QarDuvList::PutBackDeleted()
{
    const int former = GetSize();
    for (int i = Feature().GetListSize(Key().deleted); i; --i) {
        const QarVar<QarSpecObject> item = Feature().Referred(Key().deleted, i);
        if (item && item->IsNull()) continue;
        const int position = PlaceOfDeleted(i);
        for (const auto& key : {Key().deleted, Key().placesOfDeleted}) Feature().RemoveElement(key, i);
        if (!item) continue;
        MovePlacesOfDeleted(0, 1, i);
        Append(ThroughOwnProxy(item));
        MoveItem(GetSize(), position);
    }
    return GetSize() > former;
}

bool QarDuvList::DropDeleted()
{
    const int former = GetSize();
    for (int i = former; i; --i) {
        const QarVar<QarSpecObject> item = Meant(Feature().Referred(Key().items, i));
        if (!item || !QarSession::GetPtrSession()->IsMissing(*item)) continue;
        NoteDeleted(i);
        RemoveItemInternal(i);
    }
    return GetSize() < former;
}

// Called when features of other documents may have come back, or have gone without a word, as an undo there does it.
void QarDuvList::FollowDeletions()
{
    if (!followsDocuments_ || Shared()) return;
    const QarFollowing following(QarFollowing::Relations);
    const QarOneChange untilAllAreTold;
    const bool isAnyGone = DropDeleted(), isAnyBack = PutBackDeleted();
    if (isAnyGone || isAnyBack) Told(Audience::Readers);
    if (isAnyGone) ComputeAgain();
}

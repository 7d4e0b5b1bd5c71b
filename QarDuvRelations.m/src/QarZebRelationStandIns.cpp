#include "QarZebRelation.h"

#include "QarDuvList.h"
#include "QarFollowing.h"
#include "QarISpecAttribute.h"
#include "QarIZebInst.h"
#include "QarSession.h"
#include "QarZebChildren.h"
#include "QarZebList.h"
#include "QarZebParmServices.h"
#include "QarZebPlaceholder.h"
#include "QarZebRelationOrder.h"
#include "QarZebSpecKeys.h"

#include <algorithm>

// What a relation uses may be deleted in another document, and come back: the deletion is undone there, or wasn't
// saved. So the relation goes on referring to it. As long as it isn't there, a copy stands in for it, which is a child
// of the relation and knows for what it stands.

namespace
{
// Not when an undo has taken back that it was made, nor when its document is closed: then it is only missing.
bool WasDeleted(const QarSpecObject& feature)
{
    return feature.WasDeleted() && QarSession::GetPtrSession()->IsMissing(feature);
}

// What deleted parameters were. They have their attributes as long as an undo may bring them back.

QarIZebParm_var LastValueOf(QarSpecObject& deleted)
{
    if (!deleted.IsSubTypeOf("Literal") || deleted.OwnAttributes().empty()) return NULL_var;
    const QarISpecObject_var copy = deleted.Instanciate("", NULL_var);
    copy->SetDisplayName(deleted.GetDisplayName());
    return copy;
}

// Null when it held another list that is gone, too.
QarIZebParm_var LastContentOf(const QarSpecObject& deletedList)
{
    const auto list = QarMake<QarZebList>(deletedList.GetDisplayName());
    for (int i = 1; i <= deletedList.GetListSize(QarDuvList::Key().items); ++i) {
        const QarVar<QarSpecObject> stored = deletedList.Referred(QarDuvList::Key().items, i);
        const bool isGone = stored && stored->IsNull();
        const QarIZebParm_var item = isGone ? LastValueOf(*stored) : QarIZebParm_var(stored);
        if (!item) return NULL_var;
        list->SetItem(0, item);
    }
    return list;
}

QarVar<QarSpecObject> OriginalOf(const QarSpecObject& standIn) { return standIn.Referred(QARZEB_SPECKEY_standsfor); }
} // namespace

bool QarZebRelation::LiesElsewhere(const QarBaseUnknown_var& object) const
{
    const QarDocument* document = QarZebParmServices::GetDocument(object);
    return document && document != feature_->GetDocument();
}

// False when none can be made. The user has changed nothing here, and can't undo it here. The relation goes on
// listening to its other parameters: one of them may be the reason for this deletion, and still be telling of its own.
bool QarZebRelation::PutStandIn(const QarVar<QarSpecObject>& deleted, const std::function<QarISpecObject_var()>& make)
{
    const QarFollowing following(QarFollowing::Relations);
    const QarISpecObject_var standIn = make();
    if (!standIn) return false;
    EmptyLists(); // which may hold a parameter that is gone
    SetOutParameters(QarZeb::False, QarZeb::True);
    ListenToParameters(false, deleted);
    standIn->AddAttribute(QARZEB_SPECATTR_standsfor, TCReference);
    QarSpecObject::Of(standIn)->Refer(QARZEB_SPECKEY_standsfor, deleted);
    QarZebChildren(this, QARZEB_SPECKEY_relcomp).AppendQuietly(standIn);
    EmptyLists();
    ListenToParameters(true, standIn);
    WatchDocuments(true);
    if (!IsActivated()) {
        QarZebRelationOrder::Sleep(*this);
        return true;
    }
    evaluation_.mayHaveFollowed |= evaluation_.isWaiting; // perhaps only for this deletion
    TakeOutputs();
    FollowMissedChange();
    return true;
}

void QarZebRelation::KeepStandIns()
{
    if (!feature_ || !parameters_.MayBeInOtherDocuments() || !parameters_.HaveStandIns()) return;
    for (int child = feature_->GetListSize(QARZEB_SPECKEY_relcomp); child; --child) {
        const QarVar<QarSpecObject> standIn = feature_->Referred(QARZEB_SPECKEY_relcomp, child);
        const QarVar<QarSpecObject> original = standIn ? OriginalOf(*standIn) : NULL_var;
        if (original)
            keptStandIns_.push_back({original, standIn,
                                     QarZebLastingCopy(QarISpecObject_var(standIn), feature_->GetDocument()),
                                     QarDuvList::AbsentItemsOf(standIn)});
    }
}

// After an undo here, which may have taken them away or brought back former ones, or a redo of the deletion there, or
// when the relation was closed meanwhile. False when none was missing.
bool QarZebRelation::PutMissingStandIns()
{
    if (!DoWeClone() || (parameters_.CanBeUsed() && !parameters_.HaveStandIns())) return false;
    bool isAnyPut = false;
    for (const QarIZebArg::Mode mode : {QarIZebArg::In, QarIZebArg::Out})
        for (int position = parameters_.CountEntries(mode); position; --position) {
            const QarVar<QarSpecObject> gone = parameters_.GoneAt(mode, position);
            if (!gone || !gone->IsNull()) continue;
            const QarVar<QarSpecObject> present = parameters_.StandInFor(gone);
            const KeptStandIn* kept = KeptFor(gone);
            if (!present)
                isAnyPut |= PutStandIn(gone, [&] { return MakeStandInAgain(gone); });
            else if (kept && kept->copy->IsSet() && !(present == kept->standIn && QarIList_var(present)))
                QarIZebParm_var(present)->Valuate(kept->copy->Value());
        }
    return isAnyPut;
}

const QarZebRelation::KeptStandIn* QarZebRelation::KeptFor(const QarVar<QarSpecObject>& deleted) const
{
    const auto kept = std::ranges::find(keptStandIns_, deleted, &KeptStandIn::original);
    return kept == keptStandIns_.end() ? nullptr : &*kept;
}

QarISpecObject_var QarZebRelation::MakeStandInAgain(const QarVar<QarSpecObject>& deleted)
{
    if (const KeptStandIn* kept = KeptFor(deleted)) {
        const QarIZebParm_var standIn = QarZebMakeFixedPlaceholder(this, kept->copy);
        QarDuvList::PutAbsentItems(standIn, kept->absentItems);
        return standIn;
    }
    const bool isForgotten = !deleted->GetReference(); // with the undo that might have brought it back
    if (isForgotten || !WasDeleted(*deleted)) return NULL_var;
    const bool isList = deleted->HasAttribute(QarDuvList::Key().items); // also an empty one
    const QarIZebParm_var last = isList ? LastContentOf(*deleted) : LastValueOf(*deleted);
    return last ? QarZebMakeFixedPlaceholder(this, last) : QarIZebParm_var();
}

// Those whose original is there again.
void QarZebRelation::DropIdleStandIns()
{
    for (int child = feature_->GetListSize(QARZEB_SPECKEY_relcomp); child; --child) {
        const QarVar<QarSpecObject> standIn = feature_->Referred(QARZEB_SPECKEY_relcomp, child);
        const QarVar<QarSpecObject> original = standIn ? OriginalOf(*standIn) : NULL_var;
        if (!original || original->IsNull() || original->WillBeRemoved()) continue;
        bool isUsed = false; // by a text that names it
        standIn->References().ForEach(
            [&](const auto& reference) { isUsed |= reference.key != QARZEB_SPECKEY_relcomp; });
        if (isUsed) continue;
        const QarFollowing following(QarFollowing::Relations);
        QarIZebParm_var parameter;
        QarBaseUnknown_var stored;
        ParameterFromSpec(standIn, parameter);
        const bool isParameter = UnderlyingSpec(parameter, stored);
        RemoveCB(parameter, QarIZebArg::In, isParameter, stored);
        feature_->Remove(QarISpecObject_var(standIn));
    }
}

#include "QarZebRelation.h"

#include "QarAssertion.h"
#include "QarCallbackManager.h"
#include "QarEnvironment.h"
#include "QarErrorScope.h"
#include "QarIRedrawEvent.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarSession.h"
#include "QarSpecUpdate.h"
#include "QarZebParmFunctions.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebRelationOrder.h"
#include "QarZebSpecKeys.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>

// Taking up its parameters again: after loading, after an undo, and when documents open and close.

void QarZebRelation::LightRestore()
{
    if (!feature_) return;
    EmptyLists();
    Set(Subscribed);
    if (const QarIZebParm_var activity = ExistingActivity()) Follow(activity);
    GereCBSurParameters(QarZeb::True);
    if (Has(FollowsActivity) && !Has(Active)) QarZebRelationOrder::Sleep(*this);
    if (const bool isComplete = IsComplete(); !isComplete || !SameContainer()) WatchDocuments(!isComplete);
    auto* prelfact =
        QarCast<QarZebRelationFeatureFactory>(QarIZebParmFactory_var(feature_->GetFeatContainer())->GetImpl());
    QAR_ASSERT(prelfact);
    prelfact->GererlUndo();
}

namespace
{
// One that may replace another at the same output.
bool IsSupportFormula(const QarIZebRelation_var& relation)
{
    if (!relation) return false;
    const QarUnicodeString name = relation->Name();
    const auto has = [&](std::u16string_view part) { return name.Units().find(part) != std::u16string_view::npos; };
    return has(u"AdaptiveSupportFormula") || has(u"RetainerSupportFormula");
}
} // namespace

void QarZebRelation::Restore()
{
    if (!feature_ || QarJuxServices::IsTemplateCreating()) return;
    RestoreRelativeParameters();
    feature_->SetQuality(QARZEB_SPECKEY_relparamin, QarSpecUpdate::Input);
    feature_->SetQuality(QARZEB_SPECKEY_relparamout, QarSpecUpdate::Output);
    ActivityFacet();
    LightRestore();
    if (IsActivated()) RestoreActive();
    const QarIZebRelationExp_var expression = feature_;
    if (QarJuxServices::IsTemplateInstantiating() == 1 && expression && expression->IsIntegratedToUpdate())
        QarJuxServices::AddInLinkToRelationForUpdate(this);
}

// It may have to let its outputs go to others, and may have missed changes while its document was closed.
void QarZebRelation::RestoreActive()
{
    if (OutParameters()->Size()) {
        const QarIZebParm_var output = (*OutParameters())[1];
        const QarIZebRelation_var other = QarIsUnloaded(output) ? QarIParmValuator_var() : output->Relation();
        if (other && other != this && IsSupportFormula(other) && IsSupportFormula(this)) other->Desactivate();
    }
    const int instantiation = QarJuxServices::IsTemplateInstantiating();
    if (instantiation == 2) {
        if (const std::optional<Obstacle> loop = LoopAsObstacle()) {
            const QarErrorScope shown(QarErrorScope::Show);
            Report(*loop);
            return Desactivate();
        }
    }
    if (!SetOutParameters(QarZeb::True, QarZeb::False)) return GiveWay();
    if (feature_->FindInterface(IID_QarIDesignTable) && IsBroken())
        QarZebRelationOrder::Enter(*this);
    else
        TakeOutputs();
    const bool mayBeStale = sessionSubscription_ && !SameContainer() &&
                            !QarJuxServices::IsTemporarilyBroken(feature_) && instantiation != 1;
    if (Has(FeaturesInside) || (!mayBeStale && instantiation != 0 && instantiation != 2)) return;
    if (IsSupportFormula(this)) return ForceEvaluate();
    QarZebWaitingRelations::Add(*this);
    QarOneChange::Follow();
}

bool QarZebRelation::SameContainer() const
{
    const QarIContainer_var own = feature_->GetFeatContainer();
    const auto isElsewhere = [&](const QarBaseUnknown_var& parameter) {
        return QarZeb_GetFeatContainer(parameter) != own;
    };
    return std::ranges::none_of(*InParameters(), isElsewhere) && std::ranges::none_of(*OutParameters(), isElsewhere);
}

// Documents. A relation with parameters of another document waits until that is open; then until it closes.

void QarZebRelation::WatchDocuments(bool opening)
{
    QarSession* session = QarSession::GetPtrSession();
    RemoveSubscriberCallbacks(this, session);
    sessionSubscription_ = opening ? AddCallback(this, session, session->GetContainerOpenNotification(),
                                                 &QarZebRelation::OnContainerOpenForRestore)
                                   : AddCallback(this, session, session->GetDocumentRemoveNotification(),
                                                 &QarZebRelation::OnDocumentRemoveForRestore);
}

void QarZebRelation::WatchDocumentOf(const QarIZebParm_var& parameter)
{
    if (!sessionSubscription_ && QarZeb_GetFeatContainer(parameter) != feature_->GetFeatContainer())
        WatchDocuments(false);
}

// Whether all parameters are there.
bool QarZebRelation::IsComplete()
{
    static const bool ignoresProxies = QarGetEnv("ZEB_DISABLE_RI226812") != nullptr;
    for (ParameterList* list : {&Read(in_), &Read(out_)}) {
        if (!list->isComplete) return false;
        if (ignoresProxies) continue;
        for (const QarIZebParm_var parameter : list->AsStored()) {
            QarBaseUnknown_var behind;
            UnderlyingSpec(parameter, behind);
            if (QarIsUnloaded(parameter) || QarIsUnloaded(behind)) return false;
        }
    }
    return true;
}

void QarZebRelation::OnContainerOpenForRestore(const char*, void*, QarNotification*, void*, int)
{
    if (!feature_ || Has(RestoringItself)) return;
    const During restoring(*this, RestoringItself); // which may open further documents
    EmptyLists();
    if (!IsComplete()) {
        // It hears of the parameters that are there, and drives the outputs among them before something else does.
        GereCBSurParameters(QarZeb::True);
        TakeOutputs();
        // Proxies know the values of closed documents.
        if (IsActivated() && Read(in_).isComplete && Read(out_).isComplete) QarZebWaitingRelations::Add(*this);
        return;
    }
    WatchDocuments(false);
    Restore();
    QarRedraw(feature_);
}

void QarZebRelation::OnDocumentRemoveForRestore(const char*, void*, QarNotification*, void*, int)
{
    if (!feature_) return;
    EmptyLists();
    if (!IsComplete()) WatchDocuments(true);
}

void QarZebRelation::Reconnect()
{
    if (!feature_) return;
    LightRestore();
    TakeOutputs();
    SetNotUpdated(NULL_var);
    QarZebRecordChange(feature_, QarZebChangeKind::Change, "Rebranchement de publication dans une relation");
}

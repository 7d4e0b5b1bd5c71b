/*
 * Runs a relation when the update builds its feature, or puts the run off. Build first sorts out
 * the cases that need no run, then updates the found objects, evaluates, shows the relation as
 * evaluated and ends its update, in that order. Evaluate keeps the errors of the run in a scope of
 * its own, so that ReportFailures can hand them on before they are settled.
 */
#include "QarZebRelExpBuildNew.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIMfSynchroFailureReportMng.h"
#include "QarJUXDuvValueError.h"
#include "QarMsgCatalog.h"
#include "QarSpecUpdate.h"
#include "QarTrial.h"
#include "QarZebFoundObjects.h"
#include "QarZebRelation.h"

QAR_EXTENSION(QarZebRelExpBuildNew, "RelationExpFct", "RelationExpCtr", "RelationExpEqu", "OptimizationConstraint",
              "RelationSymetric", "DesignTable", "EquivalentDimensions", "juxAction");

static void TellOfWaiting(const QarIZebRelation_var& relation)
{
    const QarUnicodeString text = QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                                  "WaitsAfterAppending", {relation->Name()});
    QarDuvError(text, relation, QarJUXErrorSeverity::Error, "", " ").Throw();
}

HRESULT QarZebRelExpBuildNew::Build()
{
    const QarZebRelation_var relation = GetImpl(0);
    if (relation && !relation->EvaluateDuringUpdate()) return S_OK; // it shows by itself that it was evaluated
    const QarIZebRelation_var extended = GetImpl(0);
    if (!extended || !extended->IsActivated()) return S_OK;
    if (!relation) return E_FAIL;
    if (QarTrial::IsUnderWay()) {
        relation->RunInTrial();
        return S_OK;
    }
    if (relation->WouldRepeatItself()) {
        TellOfWaiting(relation);
        QarSpecUpdate::TryAgainNextTime(*QarSpecObject::Of(relation));
        return S_OK;
    }
    if (QarSpecObject* feature = QarSpecObject::Of(relation)) QarZebFoundObjects::Update(*feature);
    // An up-to-date synchronous relation that can't find other objects isn't run again, but the
    // steps below still close its update.
    if (relation->MayFindOtherObjects() || !relation->IsSynchronous() || !relation->IsUpdated()) Evaluate(*relation);
    relation->ShowEvaluated();
    const bool hasFollowed = relation->EndUpdate();
    // If the relation hasn't followed, it is built again when it is outdated once more, and
    // otherwise waits for the next update.
    if (QarSpecObject* feature = QarSpecObject::Of(relation); feature && !hasFollowed)
        relation->IsOutdatedAgain() ? QarSpecUpdate::BuildAgain(*feature) : QarSpecUpdate::TryAgainNextTime(*feature);
    return S_OK;
}

void QarZebRelExpBuildNew::Evaluate(QarZebRelation& relation) const
{
    const QarErrorScope errors(QarErrorScope::HandOn);
    relation.EvaluateInUpdate();
    ReportFailures(relation);
    // This has to come after ReportFailures, which reads these errors from the same list. Value
    // errors are shown instead.
    QarDuvErrorManager::Instance()->ErrorSettle(QarDuvEvaluationError::ClassName(), QarErrorScope::Forget);
    QarDuvErrorManager::Instance()->ErrorSettle(QarJUXDuvValueError::ClassName(), QarErrorScope::Show);
}

void QarZebRelExpBuildNew::ReportFailures(QarZebRelation& relation) const
{
    const auto failures = QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName());
    if (failures.empty()) return;
    const QarIMfSynchroFailureReportMng_var part = relation.Root();
    if (!part) return;
    for (const QarJUXError* failure : failures) QarReportFailure(part, failure->GetNLSMessage(), GetImpl(0));
}

/*
 * Answers whether features and their parameters are up to date, runs updates, and enters relations
 * in or removes them from the set to update. The stored flag of a relation follows its membership
 * in that set.
 */
#include "QarISpecAttrAccess.h"
#include "QarIZebMorlanObjectFinder.h"
#include "QarJuxServices.h"
#include "QarMfErrUpdate.h"
#include "QarZebRelationKeys.h"
#include "QarZebRelationsToUpdate.h"
#include "QarZebStopEvaluationError.h"

#include <memory>

// Nothing to check counts as up to date. Among children A, E, B with E the external set, E
// decides; without an external set it is B.
int QarJuxServices::AreKnowledgeObjectUpTodate(const QarISpecObject_var& feature)
{
    const QarISpecAttrAccess_var access = feature;
    const QarISpecAttrKey_var key = access ? access->GetKey("_AttrForLiterals") : QarISpecAttrKey_var();
    if (!key) return 1;
    const std::unique_ptr<const QarListValQarISpecObject_var> children(access->GetSpecObjects(key));
    if (!children) return 1;
    QarISpecObject_var set; // the last one when none is the external set
    for (const QarISpecObject_var& child : *children) {
        set = child;
        if (QarZebParmServices::IsExternalParameterSet(set)) break;
    }
    return !set || set->IsUpToDate();
}

// Stores whether the relation takes part in updates, if it has a value for that already.
static void SetIntegrated(const QarISpecAttrAccess_var& relation, int on)
{
    const QarISpecAttrKey_var& key = QARZEB_SPEZEBY_relIntegratedToUpdate;
    // A relation without a value isn't given one, and an equal value isn't written again.
    if (relation->HasValue(key) && relation->GetBoolean(key) != on) relation->SetBoolean(key, on);
}

void QarJuxServices::AddInLinkToRelationForUpdate(const QarIZebRelation_var& relation)
{
    // Only S_OK sets the flag; another success code leaves it as it is. Removal accepts any
    // success.
    if (QarZebRelationsToUpdate::Add(relation) == S_OK) SetIntegrated(relation, 1);
}

int QarJuxServices::HasInLinkToRelationForUpdate(const QarIZebRelation_var& relation)
{
    return QarZebRelationsToUpdate::Has(relation);
}

void QarJuxServices::RemoveInLinkToRelationForUpdate(const QarIZebRelation_var& relation)
{
    if (SUCCEEDED(QarZebRelationsToUpdate::Remove(relation))) SetIntegrated(relation, 0);
}

int QarJuxServices::IsTemporarilyBroken(const QarIInstance_var& instance)
{
    const QarISpecObject_var feature = instance;
    const QarIZebMorlanObjectFinder_var changes = feature ? feature->GetFeatContainer() : QarIContainer_var();
    int broken = 0;
    // If the container can't answer, the instance counts as not broken.
    return changes && SUCCEEDED(changes->IsTemporarilyBroken(instance, broken)) ? broken : 0;
}

// Returns 1 when there is nothing to do or the update succeeds, else 0. The message is written
// only for a known error that hasn't been reported yet, so callers must initialise it themselves.
int QarJuxServices::Update(const QarISpecObject_var& feature, QarUnicodeString* message)
{
    if (!feature || feature->IsUpToDate()) return 1;
    try {
        feature->Update();
        return 1;
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        // This handler has to come before the catch-all, which would swallow the stop and turn it
        // into a plain 0.
        throw; // meant for whoever started the evaluation
    } catch (const QarMfErrUpdate::ThrowSmartPtr& error) {
        if (message && !error->IsReported()) *message = error->GetDiagnostic();
    } catch (const QarError::ThrowSmartPtr& error) {
        if (message && !error->IsReported()) *message = error->GetNLSMessage();
    } catch (...) {
    }
    return 0;
}

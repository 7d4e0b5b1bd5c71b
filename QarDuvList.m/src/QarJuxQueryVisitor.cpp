/*
 * Collects the visited objects that are of a wanted type and fulfil an optional condition. Visit
 * first sorts out objects that are known already, of another type or the search's own results,
 * then evaluates the condition and appends what is left to the caller's list. MatchObject asks the
 * same questions about type and condition but records nothing. The identities grow together with
 * the list, so an object that is reached twice is found once.
 */
#include "QarJuxQueryVisitor.h"

#include "QarDuvErrorManager.h"
#include "QarIInstance.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"

QarJuxQueryVisitor::QarJuxQueryVisitor(const QarIType_var& type, const QarIZebEvaluator_var& condition,
                                       const QarZebEvalContext* context, QarListValQarBaseUnknown_var* found)
    : type_(type), valueType_(type), condition_(condition), context_(context), found_(found)
{
    // A visitor without a list can still answer MatchObject; Visit needs one, since it appends to
    // it.
    if (!found_) return;
    for (const QarBaseUnknown_var& object : *found_)
        if (object) identities_.insert(object->Identity());
}

HRESULT QarJuxQueryVisitor::Visit(QarBaseUnknown* object)
{
    if (!object) return S_OK;
    if (!type_) return E_FAIL;
    // An object that is passed over gives S_OK as well; E_FAIL is kept for a missing type.
    if (identities_.contains(object->Identity()) || !IsOfType(object) || QarZebFoundObjects::IsOwnResult(object))
        return S_OK;
    QarZebFoundObjects::Search::ComeTo(object);
    if (!FulfillsCondition(object)) return S_OK;
    identities_.insert(object->Identity());
    found_->Append(object);
    return S_OK;
}

// A parameter that stands for an object is nothing without it, like what a text keeps of a deleted one.
static bool IsEmptyReference(const QarIZebParm_var& parameter)
{
    return parameter && parameter->Type()->IsaKindOf(QarZebContext::FeatureType) &&
           !QarZebExprServices::ObjectIn(parameter);
}

bool QarJuxQueryVisitor::IsOfType(const QarBaseUnknown_var& object) const
{
    const QarIZebParm_var parameter = object;
    if (IsEmptyReference(parameter)) return false;
    const QarIInstance_var instance = object;
    // Either is enough: an instance that supports the type, or a parameter whose own type derives
    // from it.
    if (instance && QarTake(instance->IsSupporting(type_))) return true;
    return parameter && parameter->Type()->IsaKindOf(valueType_);
}

QarZeb::Boolean QarJuxQueryVisitor::MatchObject(QarBaseUnknown* object) const
{
    return object && type_ && IsOfType(object) && FulfillsCondition(object);
}

bool QarJuxQueryVisitor::FulfillsCondition(const QarBaseUnknown_var& object) const
{
    if (!condition_) return true;
    // One evaluator serves all objects, so its argument 0 has to be set anew before each
    // evaluation.
    condition_->Assign(0, QarZebExprServices::AsParameter(object));
    const QarErrorScope errors(QarErrorScope::HandOn);
    condition_->Evaluate(context_);
    // After a failure, the result is still that for another object.
    if (QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError")) return false;
    const QarIZebInst_var answer = condition_->Result()->Value();
    return answer && answer->AsBoolean();
}

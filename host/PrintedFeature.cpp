#include "PrintedFeature.h"

#include "DocumentRelations.h"
#include "ParameterText.h"
#include "QarIJuxActivable.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebRelationSet.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"
#include "QarZebRelationFeat.h"
#include "QarZebValueServices.h"

static bool IsSwitchedOff(const QarISpecObject_var& feature)
{
    const QarIJuxActivable_var relation = feature;
    QarIZebParm_var activity; // actions have none
    if (relation) relation->ActivityFacet(activity);
    int isActive = 1;
    if (activity) relation->IsActivated(isActive);
    return !isActive;
}

bool IsPrinted(const QarISpecObject_var& feature, const QarISpecObject_var& root)
{
    if (!feature) return false;
    const QarISpecObject_var father = feature->GetFather();
    return father == root ? !!QarIZebParm_var(feature) : QarIZebRelationSet_var(father) && QarIZebCheck_var(feature);
}

QarListValQarISpecObject_var FindPrinted(const QarISpecObject_var& root)
{
    QarListValQarISpecObject_var features;
    QarIParmPublisher_var(root)->GetDirectChildren(QarIZebParm::ClassName(), features);
    if (const QarIParmPublisher_var relations = QarZebParmServices::GetCurrentRelationSet(root))
        relations->GetDirectChildren(QarIZebCheck::ClassName(), features);
    return features;
}

static QarUnicodeString PrintedName(const QarISpecObject_var& feature)
{
    const QarIZebParm_var parameter = feature;
    if (!parameter) return feature->GetDisplayName();
    const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(feature, NULL_var);
    return QarZebValueServices::SuppressBackQuote(QarZebExprServices::NameForReader(parameter, root));
}

QarUnicodeString PrintedLine(const QarISpecObject_var& feature)
{
    return PrintedName(feature) + " = " + PrintedValue(feature);
}

QarUnicodeString PrintedValue(const QarISpecObject_var& feature)
{
    const QarIZebCheck_var check = feature;
    if (!check) return ShowValue(feature);
    if (IsSwitchedOff(feature)) return "inactive";
    const QarIZebParm_var result = check->GetResultParameter();
    const QarUnicodeString value = ShowValue(result), message = check->GetWarningMessage();
    const bool hasFailed = result->IsSet() && !result->Value()->AsBoolean();
    return hasFailed && message.GetLengthInChar() ? value + ": " + message : value;
}

static bool HasUnitMistake(const QarISpecObject_var& feature)
{
    const QarIZebRelationExp_var text = DocumentRelations::WithText(feature);
    auto* relation = text ? QarCast<QarZebRelationFeat>(text) : nullptr;
    return relation && relation->HasUnitMistake();
}

QarUnicodeString StateOf(const QarISpecObject_var& feature)
{
    const bool isOff = IsSwitchedOff(feature);
    if (!HasUnitMistake(feature)) return isOff ? " (inactive)" : "";
    return isOff ? " (inactive, units don't fit)" : " (units don't fit)";
}

#include "PrintedFeature.h"

#include "ParameterText.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebRelationSet.h"
#include "QarZebParmServices.h"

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

QarUnicodeString PrintedLine(const QarISpecObject_var& feature)
{
    return feature->GetDisplayName() + " = " + PrintedValue(feature);
}

QarUnicodeString PrintedValue(const QarISpecObject_var& feature)
{
    const QarIZebCheck_var check = feature;
    if (!check) return ShowValue(feature);
    const QarIZebParm_var result = check->GetResultParameter();
    const QarUnicodeString value = ShowValue(result), message = check->GetWarningMessage();
    const bool hasFailed = result->IsSet() && !result->Value()->AsBoolean();
    return hasFailed && message.GetLengthInChar() ? value + ": " + message : value;
}

/*
 * Finds the relations that still wait for an update and, by a walk from them, the parameters that
 * depend on them.
 */
#include "QarZebOutOfDate.h"

#include "QarDocument.h"
#include "QarJUXWhatIfParmNoValue.h"
#include "QarSpecUpdate.h"
#include "QarZebRelation.h"

QarListValQarBaseUnknown_var QarZebFindWaitingForUpdate(const QarDocument& document)
{
    QarListValQarBaseUnknown_var waiting;
    for (const QarVar<QarContainer>& container : document.Containers())
        for (const QarVar<QarSpecObject>& feature : QarSpecUpdate::FindLeftBehind(*container))
            if (const QarZebRelation_var relation = feature; relation && relation->WaitsForUpdate())
                waiting.Append(relation);
    return waiting;
}

QarListValQarBaseUnknown_var QarZebFindOutOfDate(const QarDocument& document)
{
    // The relations are just the starts of the walk; the result holds parameters.
    return QarJUXWhatIfParmNoValue::FindFollowers(QarZebFindWaitingForUpdate(document));
}

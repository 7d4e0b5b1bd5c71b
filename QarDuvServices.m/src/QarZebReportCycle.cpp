/*
 * Leaves a delayed message about an evaluation cycle with the container of the object, giving the
 * object's alias and using one catalogue text for both text arguments.
 */
#include "QarZebReportCycle.h"

#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarMsgCatalog.h"
#include "QarZebParmFunctions.h"
#include "QarZebValueServices.h"

void QarZebReportCycle(const QarBaseUnknown_var& object)
{
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EvaluationCycle");
    QarZebValueServices::AddDelayedMessage(QarZeb_GetFeatContainer(object), QarAliasOf(object), text, text, "E", 0, "",
                                           0, 0);
}

#include "QarZebArguments.h"

#include "QarDuvEvaluationError.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"

QarIType_var FindTypeByName(const QarUnicodeString& name, const char* errorKey, const QarZebEvalContext* context)
{
    const QarIType_var type = QarParmDictionary::FindType(name);
    if (type) return type;
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, errorKey, {name});
    QarDuvEvaluationError::RaiseInContext(text, context);
    return NULL_var;
}

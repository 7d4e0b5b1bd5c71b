#include "QarZebArguments.h"

#include "QarDuvEvaluationError.h"
#include "QarParmDictionary.h"

QarIType_var FindTypeByName(const QarUnicodeString& name, const char* errorKey, const QarZebEvalContext* context)
{
    const QarIType_var type = QarParmDictionary::FindType(name);
    if (!type)
        QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, errorKey,
                                              {name}, context);
    return type;
}

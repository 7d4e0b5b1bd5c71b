/*
 * Helps built-in functions with arguments and results: it converts between QarZebList and plain
 * collections, and finds types by name. For an unknown type it raises an error in the context,
 * with the type that may have been meant.
 */
#include "QarZebArguments.h"

#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebFindMeant.h"
#include "QarZebList.h"

QarListValQarBaseUnknown_var QarZebArguments::Items(int i) const
{
    QarListValQarBaseUnknown_var items;
    QarZebList::ConvertListToCollection(Object(i), items);
    return items;
}

void QarZebReturnList(const QarListValQarBaseUnknown_var& items, const QarIZebParm_var& result)
{
    QarIList_var list = QarMake<QarZebList>();
    QarZebList::ConvertCollectionToList(items, list);
    if (result) result->Valuate(QarIZebInst_var(list));
}

QarIType_var FindTypeByName(const QarUnicodeString& name, const char* errorKey, const QarZebEvalContext* context,
                            const QarString& catalog)
{
    const QarIType_var type = QarParmDictionary::FindType(name);
    // The type is still null after the error has been raised, so callers have to be ready for
    // null.
    if (!type)
        QarDuvEvaluationError::RaiseInContext(QarGetNlsString(catalog, errorKey, {name}) + QarZebTellMeantType(name),
                                              context);
    return type;
}

QarUnicodeString QarZebTellMeantType(const QarUnicodeString& name)
{
    // An empty name means that no likely type was found; the message then gets nothing added.
    const QarUnicodeString meant = QarZebFindMeantType(name);
    return meant.GetLengthInChar()
               ? QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "MeantType", {meant})
               : QarUnicodeString();
}

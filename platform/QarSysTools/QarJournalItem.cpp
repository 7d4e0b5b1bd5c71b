#include "QarJournalItem.h"

#include "QarDocument.h"
#include "QarIBaseAccess.h"
#include "QarZebParmServices.h"
#include "QarosNameOf.h"
#include "QarosParameter.h"
#include "QarosRelation.h"

// Null when it isn't an object, or fails.
static QarBaseDispatch_var Ask(const QarBaseDispatch_var& object, const char* member, int kind, const any& index = {})
{
    any answer;
    const int count = index->vt == VT_EMPTY ? 0 : 1;
    const HRESULT status = object ? object->InvokeByName(member, kind, &*index, count, answer.Out()) : E_FAIL;
    return SUCCEEDED(status) && answer->vt == VT_DISPATCH ? QarBaseDispatch_var(answer->pdispVal) : NULL_var;
}

QarJournalObject::QarJournalObject(const QarBaseUnknown_var& noted)
    : object(noted), name(QarosNameOf(QarosBase_var(noted)))
{
    const char* kind = QarosParameter_var(noted) ? "Parameters" : QarosRelation_var(noted) ? "Relations" : nullptr;
    if (!kind) return;
    const QarBaseDispatch_var document = QarAutomationObjectOf(QarZebParmServices::GetDocument(noted));
    const QarBaseDispatch_var members = Ask(document, kind, DISPATCH_PROPERTYGET);
    QarBaseDispatch_var found = Ask(members, "Item", DISPATCH_METHOD, name);
    while (found && found != noted) found = Ask(members, "Item", DISPATCH_METHOD, ++position);
    if (found) collection = kind;
}

void QarJournalItem::SetReturned(int n, const QarBaseUnknown_var& object)
{
    const QarJournalObject& returned = returnedObjects[n] = object;
    const auto first = arguments.find(1);
    const bool hasName = first != arguments.end() && std::holds_alternative<QarUnicodeString>(first->second);
    if (hasName && returned.name.GetLengthInChar()) first->second = returned.name;
}

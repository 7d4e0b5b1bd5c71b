#include "QarJournalItem.h"

#include "QarosBase.h"

QarJournalObject::QarJournalObject(const QarBaseUnknown_var& noted) : object(noted)
{
    BSTR text = nullptr;
    const QarosBase_var named = noted;
    if (named && SUCCEEDED(named->get_Name(text))) name.BuildFromBSTR(text);
    SysFreeString(text);
}

void QarJournalItem::SetReturned(int n, const QarBaseUnknown_var& object)
{
    const QarJournalObject& returned = returnedObjects[n] = object;
    const auto first = arguments.find(1);
    const bool hasName = first != arguments.end() && std::holds_alternative<QarUnicodeString>(first->second);
    if (hasName && returned.name.GetLengthInChar()) first->second = returned.name;
}

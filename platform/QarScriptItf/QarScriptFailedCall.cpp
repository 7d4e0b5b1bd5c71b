/*
 * Turns the failed call of an object's member into a QarScriptError that tells the script's author
 * what went wrong. Tell chooses by the status: a missing member and a wrong number of arguments
 * each have a final answer, while the searches for a missing item and for a reported error return
 * when they find nothing, so that the next one gets its turn. What remains is a general message
 * with the member, its status and its arguments.
 */
#include "QarScriptFailedCall.h"

#include "QarAutomationTable.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarScriptError.h"
#include "QarScriptMembers.h"
#include "QarScriptValues.h"
#include "QarZebSpelling.h"
#include "QarosCollection.h"

#include <algorithm>

namespace
{
using Text = QarUnicodeString;

Text Small(Text text)
{
    text.ToLower();
    return text;
}

Text NameOf(QarBaseDispatch& item)
{
    any name;
    Text text;
    item.InvokeByName("Name", DISPATCH_PROPERTYGET, nullptr, 0, name.Out());
    ReadVariant(*name, text);
    return text;
}

QarZebSpelling CompareWithItems(const QarosCollection_var& collection, const Text& name)
{
    QarZebSpelling spelling(name);
    const any items = QarScriptBeginItems(collection);
    for (any item; QarScriptNextItem(items, item);)
        if (item->pdispVal) spelling.Compare(NameOf(*item->pdispVal));
    return spelling;
}
// Every object has the member `GetItem`, but only some have items.
bool HasItems(QarBaseDispatch& object)
{
    // This is a real call made on trial, so what it reports must not stay behind. Only E_NOTIMPL
    // means that there are no items; any other failure still counts as having them.
    const QarErrorScope errors(QarErrorScope::Forget);
    const any noName = QarUnicodeString();
    any item;
    return object.InvokeByName("GetItem", DISPATCH_METHOD, &*noName, 1, item.Out()) != E_NOTIMPL;
}
} // namespace

void QarScriptFailedCall::Tell() const
{
    if (reason) QarScriptError::FailForReason(reason->GetNLSDiagnostic());
    // No case runs into the next one, as TellMissingMember and TellCount never return. Only the
    // last two calls can come back, and then the general message follows.
    switch (status) {
    case DISP_E_MEMBERNOTFOUND:
    case E_NOTIMPL:
        TellMissingMember();
    case DISP_E_BADPARAMCOUNT:
        TellCount();
    case E_INVALIDARG:
    case E_FAIL:
        TellMissingItem();
        TellReportedError();
    }
    QarScriptError::FailMember(name, status, arguments);
}

void QarScriptFailedCall::TellMissingMember() const
{
    constexpr int anyKind = ~0;
    const auto answers = [&](int kinds) { return !!QarAutomationTable::Find(object, name, kinds).first; };
    // Reached only by reading or calling: for an assignment both tests ask for the same kind and
    // can't differ.
    if (!answers(kind) && answers(DISPATCH_PROPERTYPUT)) QarScriptError::Fail("MemberNotRead", {name});
    const bool isThere = IsPut() && answers(anyKind);
    std::vector<Text> others = QarAutomationTable::FindNames(object, kind);
    std::erase(others, name);
    if (!HasItems(object)) std::erase(others, Text("GetItem"));
    QarScriptError::FailName(isThere ? "MemberNotChanged" : "NoSuchMember", name,
                             isThere ? "MembersToChange" : "Members", others);
}

void QarScriptFailedCall::TellCount() const
{
    const auto* member = QarAutomationTable::Find(object, name, kind).first;
    // The new value of a property is among the arguments, and the table counts it too, so both
    // numbers leave it out. With 3 arguments for a property whose count is 2, the message speaks
    // of 2 given and 1 needed.
    const int newValue = IsPut() ? 1 : 0, count = static_cast<int>(arguments.size()) - newValue;
    if (!member)
        QarScriptError::Fail("MemberArgumentCount", {name, QarNumberText(count)}); // the object has no table for it
    const int needed = member->count - newValue;
    QarScriptError::FailCount(name, count, needed, needed);
}

// Tells that the collection has no item of that name or number, so that no collection has to do it by itself.
void QarScriptFailedCall::TellMissingItem() const
{
    const QarosCollection_var collection = &object;
    const Text member = Small(name);
    if (!collection || arguments.size() != 1 || (member != "item" && member != "getitem" && member != "remove")) return;
    const any& index = arguments[0];
    if (index->vt == VT_BSTR) {
        const Text sought = QarScriptToText(index);
        const QarZebSpelling spelling = CompareWithItems(collection, sought);
        // The item is there, so the call has failed for another reason.
        if (spelling.IsKnown()) return;
        const Text meant = spelling.Found();
        if (meant.GetLengthInChar()) QarScriptError::Fail("OtherName", {sought, meant});
        QarScriptError::Fail("NoSuchItem", {sought});
    }
    const bool isNumber = index->vt == VT_I2 || index->vt == VT_I4 || index->vt == VT_R8;
    if (!isNumber) QarScriptError::Fail("ItemByValue", {QarScriptError::ShowArguments(arguments)});
    const int position = QarScriptToInteger(index);
    int count = 0;
    collection->get_Count(count);
    // Positions count from 1: with 3 items, 0 and 4 fail here, while 1 to 3 return to Tell.
    if (position < 1 || position > count)
        QarScriptError::Fail("NoSuchPosition", {QarNumberText(position), QarNumberText(count)});
}

// Takes the reason that the member has told the error manager, which then doesn't show it a second time.
void QarScriptFailedCall::TellReportedError() const
{
    QarDuvErrorManager& errors = *QarDuvErrorManager::Instance();
    const std::vector<QarJUXError*> reported = errors.ErrorList(QarJUXError::ClassName());
    // Only a single error can be taken as the reason; several stay with the manager.
    if (reported.size() != 1) return;
    const Text reason = reported[0]->GetNLSMessage();
    errors.ErrorSettle(QarJUXError::ClassName(), QarErrorScope::Forget);
    QarScriptError::FailForReason(reason);
}

#include "QarZebList.h"

#include "QarISpecObject.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebListOperations.h"
#include "QarZebRaiseExc.h"

#include <algorithm>
#include <new>

namespace
{
// What a volatile parameter holds, if that is an object. Of a list value: itself.
QarBaseUnknown_var HeldObject(const QarBaseUnknown_var& item)
{
    return QarISpecObject_var(item) ? QarBaseUnknown_var() : QarZebExprServices::ObjectIn(item);
}
} // namespace

QarZebList::QarZebList(const QarUnicodeString& name)
    : QarZebParm(QarParmDictionary::ListType, name, QarZeb::False, NULL_var, QarZeb::False)
{
}
QarZebList::QarZebList(const QarZebList& other) : QarZebList() { *this = other; }
QarZebList& QarZebList::operator=(const QarZebList& other) = default;

// Lists inside lists end one after the other, however deep they are.
QarZebList::~QarZebList()
{
    using Items = QarListValQarBaseUnknown_var;
    static std::vector<Items>* inner = nullptr;
    if (inner) {
        try {
            inner->push_back(std::move(items_));
        } catch (const std::bad_alloc&) { // then they end here
        }
        return;
    }
    std::vector<Items> waiting;
    inner = &waiting;
    items_.RemoveAll();
    while (!waiting.empty()) {
        const Items next = std::move(waiting.back());
        waiting.pop_back();
    }
    inner = nullptr;
}

// Items

void QarZebList::Remember(const QarBaseUnknown_var& item)
{
    if (!duplicatesAllowed_) held_.insert(item ? item->Identity() : nullptr);
}

void QarZebList::Forget(const QarBaseUnknown_var& item)
{
    if (!duplicatesAllowed_) held_.erase(held_.find(item ? item->Identity() : nullptr));
}

bool QarZebList::Refuses(const QarBaseUnknown_var& item) const
{
    if (!duplicatesAllowed_) return held_.contains(nullptr) || held_.contains(item ? item->Identity() : nullptr);
    return items_.Locate(NULL_var) || items_.Locate(item);
}

HRESULT QarZebList::AllowDuplicateElements(int allow)
{
    held_.clear();
    duplicatesAllowed_ = allow != 0;
    for (const QarBaseUnknown_var& item : items_) Remember(item);
    return S_OK;
}

// The item as the list keeps it. False when it isn't of the list's type, or when the list would hold itself for ever.
bool QarZebList::Accept(QarBaseUnknown_var& item) const
{
    const QarBaseUnknown_var held = HeldObject(item);
    if (held == this) return false;
    if (QarISpecObject_var(held)) item = held;
    if (!IsTypeSet()) return true;
    item = AsOneOf(QarParmDictionary::FindType(listType_), item);
    return !!item;
}

HRESULT QarZebList::ReplaceAt(int position, const QarBaseUnknown_var& item)
{
    QarBaseUnknown_var kept = item;
    if (!Accept(kept)) return E_FAIL;
    Forget(items_[position]);
    Remember(kept);
    items_[position] = kept;
    return S_OK;
}

HRESULT QarZebList::InsertAt(int position, const QarBaseUnknown_var& item)
{
    QarBaseUnknown_var kept = item;
    if (!Accept(kept)) return E_FAIL;
    QarZebCheckListSize(GetSize() + 1, QarZebMostItems);
    Remember(kept);
    items_.InsertAt(position, kept);
    return S_OK;
}

HRESULT QarZebList::RemoveItem(int position)
{
    if (!Has(position)) return S_OK;
    // Goes last: its end may look at the list.
    const QarBaseUnknown_var removed = items_[position];
    Forget(removed);
    items_.RemovePosition(position);
    return S_OK;
}

HRESULT QarZebList::RemoveAll()
{
    HRESULT status = S_OK;
    for (int i = GetSize(); i > 0; --i)
        if (FAILED(RemoveItem(i))) status = E_FAIL;
    return status;
}

HRESULT QarZebList::Reorder(int from, int to)
{
    if (!Has(from) || to < 1 || to > GetSize() + 1) return E_FAIL;
    MoveItem(from, std::min(to, GetSize()));
    return S_OK;
}

void QarZebList::MoveItem(int from, int to)
{
    const QarBaseUnknown_var moved = items_[from];
    items_.RemovePosition(from);
    items_.InsertAt(to, moved);
}

// Sorting and folding

QarIZebFunction_var QarZebList::FindComparison(const QarUnicodeString& name) const
{
    return FindItemFunction(name, QarParmDictionary::BooleanType, QarIZebSignature::FunctionMode);
}

HRESULT QarZebList::SetSortingExpression(const QarUnicodeString& name)
{
    sortingFunction_ = FindComparison(name);
    if (!sortingFunction_) return E_FAIL;
    sortingExpression_ = name;
    return S_OK;
}

void QarZebList::SetOperation(const QarUnicodeString& name)
{
    operation_ = name;
    operationFunction_ = FindItemFunction(name, QarZebContext::ObjectType, QarIZebSignature::OperatorMode);
}

HRESULT QarZebList::SetListType(const QarUnicodeString& typeName)
{
    if (typeName == listType_) return S_OK;
    listType_ = typeName;
    // Items of another type have other functions of the same names.
    if (sortingFunction_) sortingFunction_ = FindComparison(sortingExpression_);
    SetOperation(operation_);
    return S_OK;
}

HRESULT QarZebList::Sort()
{
    if (!sortingFunction_) return E_FAIL;
    const QarListValQarBaseUnknown_var items = items_;
    std::vector<int> order;
    const HRESULT status = Order(items, sortingFunction_, order);
    const bool wasChangedMeanwhile = !(items == items_);
    if (FAILED(status) || wasChangedMeanwhile) return E_FAIL;
    for (int i = 1; i <= items.Size(); ++i) items_[i] = items[order[i - 1]];
    return S_OK;
}

HRESULT QarZebList::GetOperationResult(QarIZebParm_var& result) { return Fold(operationFunction_, result); }

// As a parameter and as its value

QarIZebType_var QarZebList::Type() const { return QarParmDictionary::ListType; }

void QarZebList::Unset()
{
    if (!GetSize()) return;
    RemoveAll();
    SendChangeValueNotification(QarZeb::True);
}

void QarZebList::ValuateObject(const QarBaseUnknown_var& other)
{
    const QarIList_var list = other;
    if (!list) QarZebRaiseExc::RaiseInvalidType();
    if (list == this) return;
    QarListValQarBaseUnknown_var items;
    for (int i = 1; i <= list->GetSize(); ++i) {
        QarBaseUnknown_var item = QarTake(list->GetItem(i));
        // As it was until now: it can't hold itself.
        if (HeldObject(item) == this) item = QarMake<QarZebList>(*this);
        if (item) items.Append(item);
    }
    TakeItems(items);
    SetListType(list->GetListType());
    CopySortingExpression(*list);
    SendChangeValueNotification(QarZeb::True);
}

void QarZebList::TakeItems(const QarListValQarBaseUnknown_var& items)
{
    RemoveAll();
    for (const QarBaseUnknown_var& item : items) {
        if (!duplicatesAllowed_ && Refuses(item)) continue;
        Remember(item);
        items_.Append(item);
    }
}

void QarZebList::CopySortingExpression(const QarIList& other)
{
    const QarUnicodeString name = other.GetSortingExpression();
    const bool isKnown = sortingFunction_ && name == sortingExpression_;
    if (!isKnown && FAILED(SetSortingExpression(name))) sortingExpression_ = "";
}

QarZeb::Boolean QarZebList::AsBoolean() const { QarZebRaiseExc::RaiseInvalidType(); }
int QarZebList::AsInteger() const { QarZebRaiseExc::RaiseInvalidType(); }
double QarZebList::AsReal() const { QarZebRaiseExc::RaiseInvalidType(); }
QarUnicodeString QarZebList::AsString() const { QarZebRaiseExc::RaiseInvalidType(); }
QarZeb::Boolean QarZebList::Compare(const QarIZebInst_var& other) const { return other && other == this; }

// Conversions

HRESULT QarZebList::ConvertCollectionToList(const QarListValQarBaseUnknown_var& from, QarIList_var& to)
{
    to->RemoveAll();
    for (const QarBaseUnknown_var& item : from) to->SetItem(0, item);
    return S_OK;
}

HRESULT QarZebList::ConvertListToCollection(const QarIList_var& from, QarListValQarBaseUnknown_var& to)
{
    to.RemoveAll();
    HRESULT status = S_OK;
    for (int i = 1; from && i <= from->GetSize(); ++i) {
        QarBaseUnknown_var item;
        status = from->GetItem(i, item);
        if (SUCCEEDED(status)) to.Append(item);
    }
    return status;
}

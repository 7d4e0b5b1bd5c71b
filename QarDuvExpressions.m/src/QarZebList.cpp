#include "QarZebList.h"

#include "QarParmDictionary.h"
#include "QarZebRaiseExc.h"

namespace
{
[[noreturn]] void RaiseInvalidType(int line)
{
    QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebList", line);
    QarZebRaiseExc::RaiseInvalidType();
}
} // namespace

QarZebList::QarZebList() : QarZebParm(QarParmDictionary::ListType, "", QarZeb::False, NULL_var, QarZeb::False) {}

QarZebList::QarZebList(const QarZebList& other) : QarZebList() { *this = other; }

QarZebList& QarZebList::operator=(const QarZebList& other) = default;

HRESULT QarZebList::GetItem(int position, QarBaseUnknown_var& item) const
{
    if (position < 1 || position > GetSize()) return E_FAIL;
    item = items_[position];
    return item ? S_OK : S_FALSE;
}

QarBaseUnknown* QarZebList::GetItem(int position) const
{
    return position < 1 || position > GetSize() ? nullptr : QarGive(items_[position]);
}

int QarZebList::GetIndexOfItem(QarBaseUnknown* item, int start) const { return items_.Locate(item, start); }

HRESULT QarZebList::SetItem(int position, QarBaseUnknown* item)
{
    return duplicatesAllowed_ ? SetItemInternal(position, item) : SetItemWithoutRepeat(position, item);
}

HRESULT QarZebList::InsertItem(int position, QarBaseUnknown* item)
{
    return duplicatesAllowed_ ? InsertItemInternal(position, item) : InsertItemWithoutRepeat(position, item);
}

HRESULT QarZebList::SetItemInternal(int position, const QarBaseUnknown_var& item)
{
    if (position < 0 || position > GetSize() + 1) return E_FAIL;
    if (position == 0 || position > GetSize())
        items_.Append(item);
    else
        items_[position] = item;
    return S_OK;
}

HRESULT QarZebList::InsertItemInternal(int position, const QarBaseUnknown_var& item)
{
    if (position < 1 || position > GetSize() + 1) return E_FAIL;
    items_.InsertAt(position, item);
    return S_OK;
}

HRESULT QarZebList::SetItemWithoutRepeat(int position, const QarBaseUnknown_var& item)
{
    return items_.Locate(item) || items_.Locate(NULL_var) ? E_FAIL : SetItemInternal(position, item);
}

HRESULT QarZebList::InsertItemWithoutRepeat(int position, const QarBaseUnknown_var& item)
{
    return items_.Locate(item) || items_.Locate(NULL_var) ? E_FAIL : InsertItemInternal(position, item);
}

HRESULT QarZebList::RemoveItem(int position)
{
    if (position >= 1 && position <= GetSize()) items_.RemovePosition(position);
    return S_OK;
}

HRESULT QarZebList::RemoveAll()
{
    items_.RemoveAll();
    return S_OK;
}

HRESULT QarZebList::Reorder(int, int) { return E_FAIL; }
HRESULT QarZebList::Sort() { return E_FAIL; }
HRESULT QarZebList::SetSortingExpression(const QarUnicodeString&) { return E_FAIL; }
void QarZebList::SetOperation(const QarUnicodeString& name) { operation_ = name; }
HRESULT QarZebList::GetOperationResult(QarIZebParm_var&) { return E_FAIL; }

HRESULT QarZebList::SetListType(const QarUnicodeString& typeName)
{
    listType_ = typeName;
    return S_OK;
}

HRESULT QarZebList::AllowDuplicateElements(int allow)
{
    duplicatesAllowed_ = allow != 0;
    return S_OK;
}

QarIZebType_var QarZebList::Type() const { return QarParmDictionary::ListType; }
void QarZebList::Unset() { RemoveAll(); }

void QarZebList::Valuate(const QarIZebInst_var& value)
{
    if (value)
        ValuateObject(value->AsObject());
    else
        Unset();
}

void QarZebList::ValuateObject(const QarBaseUnknown_var& other)
{
    const QarIList_var list = other;
    if (!list) RaiseInvalidType(__LINE__);
    if (other == this) return;
    RemoveAll();
    for (int i = 1; i <= list->GetSize(); ++i) items_.Append(QarTake(list->GetItem(i)));
}

void QarZebList::Valuate(const QarZeb::Boolean&) { RaiseInvalidType(__LINE__); }
void QarZebList::Valuate(const QarUnicodeString&) { RaiseInvalidType(__LINE__); }
void QarZebList::Valuate(const double&) { RaiseInvalidType(__LINE__); }
void QarZebList::Valuate(const int&) { RaiseInvalidType(__LINE__); }
QarZeb::Boolean QarZebList::AsBoolean() const { RaiseInvalidType(__LINE__); }
int QarZebList::AsInteger() const { RaiseInvalidType(__LINE__); }
double QarZebList::AsReal() const { RaiseInvalidType(__LINE__); }
QarUnicodeString QarZebList::AsString() const { RaiseInvalidType(__LINE__); }
QarZeb::Boolean QarZebList::Compare(const QarIZebInst_var& other) const { return other && other == this; }

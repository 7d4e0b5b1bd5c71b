#include "QarDuvList.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarSpecUpdate.h"
#include "QarZebListOperations.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"

// Reading and editing the items of a list.

QarIZebParm_var QarDuvList::SizeOf(const QarISpecAttrAccess& list)
{
    const QarIZebParm_var size = list.GetSpecObject(QARZEB_SPECKEY_ListSize);
    return size && size->Type() == QarParmDictionary::IntegerType ? size : NULL_var;
}

int QarDuvList::GetSize() const { return isStored_ ? Feature().GetListSize(Key().items) : 0; }

HRESULT QarDuvList::GetItem(int position, QarBaseUnknown_var& item) const
{
    if (position < 1 || position > GetSize()) return E_FAIL;
    item = Behind(Stored(position));
    return item ? S_OK : S_FALSE;
}

QarBaseUnknown* QarDuvList::GetItem(int position) const
{
    QarBaseUnknown_var item;
    GetItem(position, item);
    return QarGive(item);
}

int QarDuvList::GetIndexOfItem(QarBaseUnknown* item, int start) const { return QarZebFindItem(*this, item, start); }

// Telling of a change

void QarDuvList::ValueChanged() { QarSpecUpdate::ValueChanged(Feature()); }

void QarDuvList::Tell()
{
    const QarZebSetting change(change_, ++changes_);
    HandOn();
}

void QarDuvList::HandOn()
{
    lastChange_ = change_;
    ValueChanged();
    SendChangeValueNotification(QarZeb::True);
}

// The size first: whoever hears of the change finds it.
HRESULT QarDuvList::Told(HRESULT status)
{
    if (FAILED(status)) return status;
    const QarOneChange untilBothAreTold;
    if (const QarIZebParm_var size = SizeOf(Feature())) size->Valuate(GetSize());
    Tell();
    return status;
}

// Duplicates

int QarDuvList::IsDuplicateElementsAllowed() const
{
    return !Feature().HasAttribute(Key().duplication) || Feature().GetInteger(Key().duplication);
}

HRESULT QarDuvList::AllowDuplicateElements(int allow)
{
    if (isStored_) Feature().SetInteger(Key().duplication, allow);
    return S_OK;
}

bool QarDuvList::Refuses(const QarBaseUnknown_var& object) const
{
    const QarBaseUnknown_var item = QarZebWithoutReference(object);
    return AbsentItems() || watched_.contains(item ? item->Identity() : nullptr);
}

// Editing

HRESULT QarDuvList::SetItem(int position, QarBaseUnknown* object)
{
    const QarBaseUnknown_var present = QarTake(GetItem(position));
    if (object && present == object) return S_OK;
    return IsDuplicateElementsAllowed() ? Told(SetItemInternal(position, object))
                                        : SetItemWithoutRepeat(position, object);
}

HRESULT QarDuvList::SetItemWithoutRepeat(int position, const QarBaseUnknown_var& object)
{
    return Told(Refuses(object) ? E_FAIL : SetItemInternal(position, object));
}

HRESULT QarDuvList::InsertItem(int position, QarBaseUnknown* object)
{
    return IsDuplicateElementsAllowed() ? Told(InsertItemInternal(position, object))
                                        : InsertItemWithoutRepeat(position, object);
}

HRESULT QarDuvList::InsertItemWithoutRepeat(int position, const QarBaseUnknown_var& object)
{
    return Told(Refuses(object) ? E_FAIL : InsertItemInternal(position, object));
}

HRESULT QarDuvList::InsertItemInternal(int position, const QarBaseUnknown_var& object)
{
    const int last = GetSize() + 1;
    if (position < 1 || position > last) return E_FAIL;
    QarZebCheckListSize(last, QarZebMostStoredItems);
    const QarISpecObject_var stored = Admit(object);
    if (!stored) return E_FAIL;
    Append(stored);
    Feature().MoveElement(Key().items, last, position);
    return S_OK;
}

void QarDuvList::Append(const QarISpecObject_var& stored)
{
    Feature().SetSpecObject(Key().items, stored);
    InsertCB(stored);
}

HRESULT QarDuvList::SetItemInternal(int position, const QarBaseUnknown_var& object)
{
    const int size = GetSize();
    if (position < 0 || position > size + 1 || !IsWithinReach(object)) return E_FAIL;
    const bool isNew = position == 0 || position > size;
    if (isNew) QarZebCheckListSize(size + 1, QarZebMostStoredItems);
    const QarISpecObject_var stored = Admit(object);
    if (!stored) return E_FAIL;
    if (isNew) {
        Append(stored);
        return S_OK;
    }
    const QarISpecObject_var former = Stored(position);
    Feature().SetSpecObject(Key().items, stored, position);
    InsertCB(stored);
    Discard(former);
    return S_OK;
}

HRESULT QarDuvList::RemoveItem(int position)
{
    if (position < 1 || position > GetSize()) return S_OK;
    RemoveItemInternal(position);
    return Told(S_OK);
}

void QarDuvList::RemoveItemInternal(int position)
{
    const QarISpecObject_var stored = Stored(position);
    Feature().RemoveElement(Key().items, position);
    Discard(stored);
}

HRESULT QarDuvList::RemoveAll()
{
    ReplaceAll({});
    return Told(S_OK);
}

// What both have stays as it is.
void QarDuvList::ReplaceAll(const std::vector<QarISpecObject_var>& items)
{
    std::vector<QarISpecObject_var> former;
    for (int i = 1; i <= GetSize(); ++i) former.push_back(Stored(i));
    Feature().ClearValue(Key().items);
    for (const QarISpecObject_var& item : items) Append(item);
    for (const QarISpecObject_var& item : former) Discard(item);
}

HRESULT QarDuvList::Reorder(int from, int to)
{
    const int size = GetSize();
    if (from < 1 || from > size || to < 1 || to > size || !Stored(from)) return E_FAIL;
    Feature().MoveElement(Key().items, from, to);
    return Told(S_OK);
}

// Replacing by commands

HRESULT QarDuvList::IsElementValidForReplace(const QarUnicodeString&, const QarBaseUnknown_var& element,
                                             QarUnicodeString&, int& valid, const QarBaseUnknown_var&)
{
    valid = element != this;
    return S_OK;
}

HRESULT QarDuvList::Replace(const QarUnicodeString&, QarBaseUnknown_var& element, const QarBaseUnknown_var& old)
{
    const int position = GetIndexOfItem(old, 1);
    return position ? SetItem(position, element) : E_FAIL;
}

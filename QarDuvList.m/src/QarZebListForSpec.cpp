/*
 * Makes a list attribute of a feature usable as a QarZebList. The items stay in the attribute: the
 * object keeps the feature and the attribute's name, and Key looks the attribute up again whenever
 * it is needed, giving null unless it is a list. Items pass through Converted before they are
 * written or sought, so they have the type in which KeptAt reads them. The table of value kinds
 * picks the accessors for plain values, while references and components are handled as features.
 */
#include "QarZebListForSpec.h"

#include "QarISpecAttrKey.h"
#include "QarISpecObject.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebListOperations.h"
#include "QarZebMethodFactory.h"
#include "QarZebRaiseExc.h"

#include <algorithm>

namespace
{
// How plain values of a kind are read from an attribute and written into it.
struct ValueKind {
    int kind;
    // Refers to the dictionary's own variable, so a row follows it instead of keeping a copy.
    const QarIZebType_var& type;
    QarZebInst (*read)(const QarISpecAttrAccess& feature, const QarISpecAttrKey_var& key, int position);
    HRESULT(*write)
    (QarISpecAttrAccess& feature, const QarISpecAttrKey_var& key, int position, const QarIZebInst& value);
};

// The getter is a template argument, so getters with different result types all fit the one
// pointer type in the table.
template <auto get>
QarZebInst Read(const QarISpecAttrAccess& feature, const QarISpecAttrKey_var& key, int position)
{
    return QarZebInst((feature.*get)(key, position));
}

QarZebInst ReadBoolean(const QarISpecAttrAccess& feature, const QarISpecAttrKey_var& key, int position)
{
    // The comparison with 0 turns the attribute's answer into a QarZeb::Boolean, so that the value
    // isn't made from a number.
    return QarZebInst(QarZeb::Boolean(feature.GetBoolean(key, position) != 0));
}

template <auto as, auto set>
HRESULT Write(QarISpecAttrAccess& feature, const QarISpecAttrKey_var& key, int position, const QarIZebInst& value)
{
    return (feature.*set)(key, (value.*as)(), position);
}

// Null for any other.
const ValueKind* FindValueKind(const QarISpecAttrKey_var& key)
{
    using Access = QarISpecAttrAccess;
    using Inst = QarIZebInst;
    static const ValueKind kinds[] = {
        {TCReal, QarParmDictionary::RealType, &Read<&Access::GetReal>, &Write<&Inst::AsReal, &Access::SetReal>},
        {TCBoolean, QarParmDictionary::BooleanType, &ReadBoolean, &Write<&Inst::AsBoolean, &Access::SetBoolean>},
        {TCText, QarParmDictionary::StringType, &Read<&Access::GetString>, &Write<&Inst::AsString, &Access::SetString>},
        {TCInteger, QarParmDictionary::IntegerType, &Read<&Access::GetInteger>,
         &Write<&Inst::AsInteger, &Access::SetInteger>},
    };
    // Searches the rows by their kind. The end of the table is turned into null, which callers
    // test for.
    const auto found = std::ranges::find(kinds, key->GetElementKind(), &ValueKind::kind);
    return found == std::end(kinds) ? nullptr : found;
}

bool HoldsFeatures(const QarISpecAttrKey_var& key)
{
    return key->GetElementKind() == TCReference || key->GetElementKind() == TCComponent;
}

QarIZebParm_var ParameterOf(const QarZebInst& value)
{
    return QarZebMethodFactory::myFactory_.CreateParm(QarMake<QarZebInst>(value), QarZeb::False);
}

// The item with the type of the attribute, as it is read later. Null when it doesn't fit.
QarBaseUnknown_var Converted(const QarBaseUnknown_var& item, const QarISpecAttrKey_var& key)
{
    const QarIZebParm_var parameter = item;
    if (HoldsFeatures(key)) {
        const QarISpecObject_var feature = item;
        // A feature is taken as it is; a parameter is replaced by the object it stands for, if
        // there is one.
        return feature ? feature : QarISpecObject_var(QarZebExprServices::ObjectIn(parameter));
    }
    const ValueKind* kind = FindValueKind(key);
    const QarIZebInst_var given = parameter ? parameter->Value() : QarIZebInst_var(item);
    if (!kind || !given) return NULL_var;
    // Become changes the value it is called on, so it works on a copy and the caller's item keeps
    // its type.
    QarZebInst value = QarZebInst::Copy(*given);
    const bool fits = value.Become(kind->type, QarZebInst::KindOf(kind->type)) && !value.IsObject();
    return fits ? ParameterOf(value) : QarIZebParm_var();
}
} // namespace

QarZebListForSpec::QarZebListForSpec(const QarISpecObject_var& feature, const QarUnicodeString& attributeName)
    : feature_(feature), attributeName_(attributeName)
{
}

QarISpecAttrKey_var QarZebListForSpec::Key() const
{
    const bool isThere = feature_ && !feature_->IsNull();
    const QarISpecAttrKey_var key = isThere ? feature_->GetKey(attributeName_) : QarISpecAttrKey_var();
    return key && key->GetKind() == TCList ? key : QarISpecAttrKey_var();
}

// Reading

int QarZebListForSpec::GetSize() const
{
    const QarISpecAttrKey_var key = Key();
    return key ? feature_->GetListSize(key) : 0;
}

QarBaseUnknown_var QarZebListForSpec::KeptAt(int position) const
{
    const QarISpecAttrKey_var key = Key();
    if (HoldsFeatures(key)) return feature_->GetSpecObject(key, position);
    const ValueKind* kind = FindValueKind(key);
    // A plain value gets a new parameter at each reading, so two readings of one position don't
    // give the same object. Features are handed out themselves.
    return kind ? ParameterOf(kind->read(*feature_, key, position)) : QarIZebParm_var();
}

int QarZebListForSpec::GetIndexOfItem(QarBaseUnknown* item, int start) const
{
    const QarISpecAttrKey_var key = Key();
    // The sought item is converted like a stored one, so that values of the same type are
    // compared. What doesn't fit is sought as null.
    const QarBaseUnknown_var sought = key ? Converted(item, key) : QarBaseUnknown_var();
    return QarZebList::GetIndexOfItem(sought, start);
}

// Writing

HRESULT QarZebListForSpec::ReplaceAt(int position, const QarBaseUnknown_var& item)
{
    const QarISpecAttrKey_var key = Key();
    const QarBaseUnknown_var converted = key ? Converted(item, key) : QarBaseUnknown_var();
    if (!converted) return E_FAIL;
    // A position that isn't there yet makes the list grow, so it is checked against the largest
    // size before anything is written.
    if (!Has(position)) QarZebCheckListSize(position, QarZebMostStoredItems);
    // A converted item proves enough to go without further checks: for plain values, Converted has
    // already found the kind and made a parameter with a value.
    const HRESULT status =
        HoldsFeatures(key) ? feature_->SetSpecObject(key, converted, position)
                           : FindValueKind(key)->write(*feature_, key, position, *QarIZebParm_var(converted)->Value());
    return FAILED(status) ? E_FAIL : S_OK;
}

HRESULT QarZebListForSpec::InsertAt(int position, const QarBaseUnknown_var& item)
{
    // Writes the item behind the end and then moves it into place, which shifts the others.
    // Inserting at 2 into a list of three writes position 4 and moves 4 to 2.
    if (FAILED(ReplaceAt(GetSize() + 1, item))) return E_FAIL;
    feature_->MoveElement(Key(), GetSize(), position); // the size is the same if the component was there
    return S_OK;
}

HRESULT QarZebListForSpec::RemoveItem(int position)
{
    const QarISpecAttrKey_var key = Key();
    return key && SUCCEEDED(feature_->RemoveElement(key, position)) ? S_OK : E_FAIL;
}

// Refuses to replace components: those that aren't among the new items would be deleted. They are edited one by one.
void QarZebListForSpec::TakeItems(const QarListValQarBaseUnknown_var& items)
{
    const QarISpecAttrKey_var key = Key();
    const auto fits = [&](const QarBaseUnknown_var& item) { return !!Converted(item, key); };
    // All items are tested before the first one is removed, so a single misfit leaves the old
    // content as it was.
    if (!key || key->GetElementKind() == TCComponent || !std::ranges::all_of(items, fits))
        QarZebRaiseExc::RaiseInvalidType();
    RemoveAll();
    for (const QarBaseUnknown_var& item : items) SetItem(0, item);
}

// Order

void QarZebListForSpec::MoveItem(int from, int to) { feature_->MoveElement(Key(), from, to); }

// Sorts a plain list of the same items and then repeats its order in the attribute by moves alone.
// Nothing is removed or written again, so components survive the sorting.
HRESULT QarZebListForSpec::Sort()
{
    const QarISpecAttrKey_var key = Key();
    if (!key) return E_FAIL;
    const QarVar<QarZebList> sorted = QarMake<QarZebList>(*this);
    // Equal items have to be accepted, since every position of the attribute needs its counterpart
    // in the sorted list.
    sorted->AllowDuplicateElements(1);
    QarListValQarBaseUnknown_var items;
    for (int i = 1; i <= GetSize(); ++i) {
        // Each item is read once and shared by both lists, so that it can be located again after
        // the sorting.
        items.Append(QarTake(GetItem(i)));
        sorted->SetItem(0, items[i]);
    }
    if (FAILED(sorted->Sort())) return E_FAIL;
    // Before round i, the first i - 1 positions are final and the items left stand behind them in
    // their present order. Sorting C, A, B: A is second of the rest, so 2 moves to 1; B is then
    // second of C, B, so 3 moves to 2; C stays at 3.
    for (int i = 1; i <= sorted->GetSize(); ++i) {
        const int from = items.Locate(QarTake(sorted->GetItem(i)));
        feature_->MoveElement(key, i - 1 + from, i);
        // Keeps the remaining items in step with the attribute, and lets an item that occurs twice
        // be located at its next place.
        items.RemovePosition(from);
    }
    return S_OK;
}

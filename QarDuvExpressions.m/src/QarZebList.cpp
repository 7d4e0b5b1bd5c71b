#include "QarZebList.h"

#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarIInstance.h"
#include "QarISpecObject.h"
#include "QarIType.h"
#include "QarITypeDictionary.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebParmFunctions.h"
#include "QarZebRaiseExc.h"
#include "QarZebSignature.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
[[noreturn]] void RaiseInvalidType(int line)
{
    QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebList", line);
    QarZebRaiseExc::RaiseInvalidType();
}

// A feature itself instead of a volatile parameter that only points at it.
QarBaseUnknown_var WithoutReference(const QarBaseUnknown_var& item)
{
    const QarIZebParm_var parameter = QarISpecObject_var(item) ? QarBaseUnknown_var() : item;
    const QarIZebInst_var value = parameter ? parameter->Value() : QarIZebInst_var();
    const QarISpecObject_var feature = value ? value->AsObject() : QarBaseUnknown_var();
    return feature ? QarBaseUnknown_var(feature) : item;
}
} // namespace

QarZebList::QarZebList() : QarZebParm(QarParmDictionary::ListType, "", QarZeb::False, NULL_var, QarZeb::False) {}
QarZebList::QarZebList(const QarZebList& other) : QarZebList() { *this = other; }
QarZebList& QarZebList::operator=(const QarZebList& other) = default;

// Items

void QarZebList::Remember(const QarBaseUnknown_var& item)
{
    if (!duplicatesAllowed_) held_.insert(item ? item->Identity() : nullptr);
}

void QarZebList::Forget(const QarBaseUnknown_var& item)
{
    if (!duplicatesAllowed_) held_.erase(held_.find(item ? item->Identity() : nullptr));
}

// Without duplicates, a null item lets nothing more in.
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

// The item as the list keeps it. False when it isn't of the list's type.
bool QarZebList::Accept(QarBaseUnknown_var& item) const
{
    if (item == this) return false; // it would hold itself for ever
    item = WithoutReference(item);
    if (!IsTypeSet()) return true;
    QarIType_var type;
    const QarIInstance_var instance = item;
    if (FAILED(QarGlobalFunctions::GetTypeDictionary()->LookupType(listType_, type)) || !instance) return false;
    item = QarTake(instance->IsSupporting(type));
    return !!item;
}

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

int QarZebList::GetIndexOfItem(QarBaseUnknown* item, int start) const
{
    const QarBaseUnknown_var sought = WithoutReference(item);
    const QarIZebParm_var value = sought;
    if (!sought) return 0;
    if (!value || !QarZeb_IsVolatile(value)) return items_.Locate(sought, start);
    for (int i = std::max(start, 1); i <= GetSize(); ++i) {
        const QarIZebParm_var candidate = items_[i];
        if (candidate && QarZebValueServices::CompareValues(value->Value(), candidate->Value())) return i;
    }
    return 0;
}

HRESULT QarZebList::SetItem(int position, QarBaseUnknown* item)
{
    return duplicatesAllowed_ ? SetItemInternal(position, item) : SetItemWithoutRepeat(position, item);
}

HRESULT QarZebList::SetItemWithoutRepeat(int position, const QarBaseUnknown_var& item)
{
    return Refuses(item) ? E_FAIL : SetItemInternal(position, item);
}

HRESULT QarZebList::SetItemInternal(int position, const QarBaseUnknown_var& item)
{
    if (position == 0) position = GetSize() + 1;
    if (position > GetSize()) return InsertItemInternal(position, item);
    QarBaseUnknown_var kept = item;
    if (position < 1 || !Accept(kept)) return E_FAIL;
    Forget(items_[position]);
    Remember(kept);
    items_[position] = kept;
    return S_OK;
}

HRESULT QarZebList::InsertItem(int position, QarBaseUnknown* item)
{
    return duplicatesAllowed_ ? InsertItemInternal(position, item) : InsertItemWithoutRepeat(position, item);
}

HRESULT QarZebList::InsertItemWithoutRepeat(int position, const QarBaseUnknown_var& item)
{
    return Refuses(item) ? E_FAIL : InsertItemInternal(position, item);
}

HRESULT QarZebList::InsertItemInternal(int position, const QarBaseUnknown_var& item)
{
    QarBaseUnknown_var kept = item;
    if (position < 1 || position > GetSize() + 1 || !Accept(kept)) return E_FAIL;
    Remember(kept);
    items_.InsertAt(position, kept);
    return S_OK;
}

HRESULT QarZebList::RemoveItem(int position)
{
    if (position < 1 || position > GetSize()) return S_OK;
    Forget(items_[position]);
    items_.RemovePosition(position);
    return S_OK;
}

HRESULT QarZebList::RemoveAll()
{
    held_.clear();
    // The items go last: one of them may look at the list.
    const QarListValQarBaseUnknown_var former = std::exchange(items_, {});
    return S_OK;
}

HRESULT QarZebList::Reorder(int from, int to)
{
    if (from < 1 || from > GetSize() || to < 1 || to > GetSize() + 1) return E_FAIL;
    const QarBaseUnknown_var moved = items_[from];
    items_.RemovePosition(from);
    items_.InsertAt(std::min(to, GetSize() + 1), moved);
    return S_OK;
}

HRESULT QarZebList::SetListType(const QarUnicodeString& typeName)
{
    listType_ = typeName;
    return S_OK;
}

// Sorting and folding

// The function, or else the operator, of that name for two items. Null when the name means nothing.
QarIZebEvaluator_var QarZebList::FindEvaluator(const QarUnicodeString& name, const QarIZebType_var& result,
                                               QarIZebSignature::Mode notation) const
{
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    QarIZebType_var type = QarParmDictionary::FindType(listType_);
    if (!type) type = QarParmDictionary::RealType;
    const QarIZebSignature_var function = factory.CreateFunction(name, result);
    for (const char* argument : {"a1", "a2"}) function->AddArgument(factory.CreateArg(argument, type, QarIZebArg::In));
    function->SetNotation(notation, nullptr);
    try {
        for (const QarIZebSignature_var& call : {function, factory.CreateComparator(name, type, type)}) {
            const QarIZebSignature_var found =
                QarZebMethodDictionary::GetMethodDictionary()->FindBestMethod(call, QarZeb::False, nullptr);
            if (const auto* signature = QarCast<QarZebSignature>(found)) return signature->Evaluator();
        }
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (const QarError::ThrowSmartPtr&) {
    }
    return NULL_var;
}

HRESULT QarZebList::SetSortingExpression(const QarUnicodeString& name)
{
    sortingEvaluator_ = FindEvaluator(name, QarParmDictionary::BooleanType, QarIZebSignature::FunctionMode);
    if (!sortingEvaluator_) return E_FAIL;
    sortingExpression_ = name;
    return S_OK;
}

void QarZebList::SetOperation(const QarUnicodeString& name)
{
    operation_ = name;
    operationEvaluator_ = FindEvaluator(name, QarZebContext::ObjectType, QarIZebSignature::OperatorMode);
}

namespace
{
// Runs something on items. E_FAIL when it raised or left any error, which nobody else hears of.
template <class Run>
HRESULT WithoutErrors(const Run& run)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    try {
        run();
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (const QarError::ThrowSmartPtr&) {
        return E_FAIL;
    }
    return QarDuvErrorManager::Instance()->ErrorCount("QarJUXError") ? E_FAIL : S_OK;
}

// A merge sort that takes the left of two items only when it is lower: equal ones change places.
class Sorting
{
  public:
    struct Item {
        QarBaseUnknown_var item;
        QarIZebParm_var compared;
    };

    explicit Sorting(const QarIZebEvaluator_var& isLower) : isLower_(isLower) {}

    void Sort(std::vector<Item>& items)
    {
        merged_ = items;
        Merge(items, merged_, 0, static_cast<int>(items.size()) - 1);
        items.swap(merged_);
    }

  private:
    // Sorts from `source` into `target`; both hold the same items there.
    void Merge(std::vector<Item>& source, std::vector<Item>& target, int low, int high)
    {
        if (high <= low) return;
        const int middle = (low + high) / 2;
        Merge(target, source, low, middle);
        Merge(target, source, middle + 1, high);
        int left = low, right = middle + 1;
        for (int i = low; i <= high; ++i) {
            const bool takesLeft =
                right > high || (left <= middle && IsLower(source[left].compared, source[right].compared));
            target[i] = source[takesLeft ? left++ : right++];
        }
    }

    bool IsLower(const QarIZebParm_var& a, const QarIZebParm_var& b)
    {
        arguments_[1] = a;
        arguments_[2] = b;
        buffer_->Valuate(QarZeb::False);
        isLower_->Do(&arguments_, buffer_, &context_);
        return buffer_->Value()->AsBoolean();
    }

    const QarIZebEvaluator_var isLower_;
    const QarIZebParm_var buffer_ = QarZebUsrFactory::Current()->CreateBoolean("buffer", QarZeb::False);
    const QarZebEvalContextSimple context_{QarZebEvalContext::SourceExpression};
    QarListValQarBaseUnknown_var arguments_{NULL_var, NULL_var};
    std::vector<Item> merged_;
};
} // namespace

HRESULT QarZebList::Sort()
{
    if (!sortingEvaluator_) return E_FAIL;
    std::vector<Sorting::Item> items;
    for (const QarBaseUnknown_var& item : items_) {
        const QarIZebParm_var parameter = item;
        items.push_back(
            {item, parameter || !item ? parameter : QarZebUsrFactory::Current()->CreateObjectReference(item)});
    }
    const HRESULT status = WithoutErrors([&] { Sorting(sortingEvaluator_).Sort(items); });
    if (FAILED(status) || static_cast<int>(items.size()) != GetSize()) return E_FAIL;
    for (int i = 1; i <= GetSize(); ++i) items_[i] = items[i - 1].item;
    return S_OK;
}

HRESULT QarZebList::GetOperationResult(QarIZebParm_var& result)
{
    const QarIZebParm_var first = GetSize() ? items_[1] : QarBaseUnknown_var();
    if (!operationEvaluator_ || !first || !result) return E_FAIL;
    const auto isParameter = [](const QarIZebParm_var& item) { return !!item; };
    result->Valuate(first->Value());
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    const HRESULT status = WithoutErrors([&] {
        for (int i = 2; i <= GetSize() && isParameter(items_[i]); ++i) {
            QarListValQarBaseUnknown_var arguments = {result, items_[i]};
            operationEvaluator_->Do(&arguments, result, &context);
        }
    });
    return SUCCEEDED(status) && std::ranges::all_of(items_, isParameter) ? S_OK : E_FAIL;
}

// As a parameter and as its value

QarIZebType_var QarZebList::Type() const { return QarParmDictionary::ListType; }

void QarZebList::Unset()
{
    if (!GetSize()) return;
    RemoveAll();
    SendChangeValueNotification(QarZeb::True);
}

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
    SetListType(list->GetListType());
    if (list->GetSortingExpression() != sortingExpression_) {
        sortingExpression_ = "";
        SetSortingExpression(list->GetSortingExpression());
    }
    RemoveAll();
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarBaseUnknown_var item = QarTake(list->GetItem(i));
        if (!item || item == this || (!duplicatesAllowed_ && Refuses(item))) continue;
        Remember(item);
        items_.Append(item);
    }
    SendChangeValueNotification(QarZeb::True);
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

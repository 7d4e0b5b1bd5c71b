/*
 * Sorts a list and folds its items into one result, each by a function that the list stores by
 * name. The function is looked up on first use and held until the name is set again. Sort works
 * out the whole order, writes it into the row and only then tells the readers; GetOperationResult
 * computes a value and hands it to KeepResult, which stores it with the list.
 */
#include "LifeCycleObject.h"
#include "QarDuvList.h"
#include "QarIZebParmFactory.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebContext.h"
#include "QarZebListOperations.h"
#include "QarZebSpecKeys.h"

// The functions that a list names: one compares its items, one makes a result of them.

HRESULT QarDuvList::SetSortingExpression(const QarUnicodeString& name)
{
    // Without the reset, GetSortEvaluator would go on returning the function of the former name.
    sortEvaluator_.reset();
    SetText(Key().sortExpression, name);
    return S_OK;
}
QarUnicodeString QarDuvList::GetSortingExpression() const { return Feature().GetString(Key().sortExpression); }

void QarDuvList::SetOperation(const QarUnicodeString& name)
{
    operationEvaluator_.reset();
    SetText(QARZEB_SPECKEY_Operation, name);
}
QarUnicodeString QarDuvList::GetOperation() const { return Feature().GetString(QARZEB_SPECKEY_Operation); }

const QarIZebFunction_var& QarDuvList::GetSortEvaluator()
{
    // A lookup that finds no function is remembered too, so it isn't repeated until the name
    // changes; Sort then fails on the null function.
    if (!sortEvaluator_)
        sortEvaluator_ =
            FindItemFunction(GetSortingExpression(), QarParmDictionary::BooleanType, QarIZebSignature::OperatorMode);
    return *sortEvaluator_;
}

const QarIZebFunction_var& QarDuvList::GetOperationEvaluator()
{
    if (!operationEvaluator_)
        operationEvaluator_ =
            FindItemFunction(GetOperation(), QarZebContext::ObjectType, QarIZebSignature::OperatorMode);
    return *operationEvaluator_;
}

HRESULT QarDuvList::Sort()
{
    const QarIZebFunction_var isLower = GetSortEvaluator();
    if (!isLower) return E_FAIL;
    KeepOwnItems();
    QarListValQarBaseUnknown_var items;
    std::vector<QarISpecObject_var> stored;
    for (int i = 1; i <= GetSize(); ++i) {
        stored.push_back(Stored(i));
        if (!stored.back()) return E_FAIL; // its document isn't open
        items.Append(Behind(stored.back()));
    }
    std::vector<int> order;
    if (FAILED(Order(items, isLower, order))) return E_FAIL;

    // All items are in place before anybody hears of it, since listeners may edit the list.
    int changes = 0;
    for (int i = 1; i <= items.Size(); ++i) {
        // The order counts from 1, the vector from 0. With stored items b, c, a and the order 3,
        // 1, 2, position 1 gets stored[2], which is a. The vector keeps the former row, so
        // overwriting positions loses nothing.
        const QarISpecObject_var& next = stored[order[i - 1] - 1];
        if (next == stored[i - 1]) continue;
        Feature().SetSpecObject(Key().items, next, i);
        ++changes;
    }
    NoteOtherItems();
    // Tell runs once for each position that got another item, so not at all for a list already in
    // order.
    const QarOneChange untilAllAreTold;
    while (changes--) Tell(Audience::Readers);
    FollowEdit();
    return S_OK;
}

HRESULT QarDuvList::GetOperationResult(QarIZebParm_var& result)
{
    const HRESULT status = Fold(GetOperationEvaluator(), result);
    return SUCCEEDED(status) ? KeepResult(result) : status;
}

HRESULT QarDuvList::KeepResult(const QarIZebParm_var& result)
{
    if (!isStored_ || !Feature().HasAttribute(Key().operationResult)) return E_FAIL;
    const QarIZebParm_var former = Feature().GetSpecObject(Key().operationResult);
    // A former result of a fitting type only gets the new value, so whatever refers to the
    // parameter keeps it.
    if (former && former->Type()->IsaKindOf(result->Type())) {
        former->Valuate(result->Value());
        return S_OK;
    }
    const QarIZebParmFactory_var factory = GetContainer();
    const QarIZebParm_var kept = factory ? factory->CreateParm(result->Type(), sOperationResult) : QarIZebParm_var();
    if (!kept) return E_FAIL;
    kept->Valuate(result->Value());
    kept->SetUserAccess(ParmRead);
    Feature().SetSpecObject(Key().operationResult, kept);
    // Deleted only once the new parameter has taken its place under the key.
    QarDelete(former);
    return S_OK;
}

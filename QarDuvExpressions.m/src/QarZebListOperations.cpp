#include "QarZebListOperations.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarISpecObject.h"
#include "QarIZebMKSUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebListSorting.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebParmFunctions.h"
#include "QarZebRaiseExc.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
[[noreturn]] void Refuse(const char* key, int most)
{
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key, {QarNumberText(most)});
    QarError::Throw((new QarError)->Setup(text, 0));
}

// Null for a list that stands in the document by itself, and is only referred to. None refers to itself.
QarIList_var ListToCopy(const QarBaseUnknown_var& item, const QarBaseUnknown_var& taker)
{
    const QarISpecObject_var feature = QarZebWithoutReference(item);
    if (!feature) return QarZebExprServices::ObjectIn(item);
    const bool isCopied = feature == taker || QarIList_var(feature->GetFather());
    return isCopied ? QarIList_var(feature) : QarIList_var();
}

int CountItems(const QarIList& list, const QarBaseUnknown_var& taker, int others, int depth)
{
    constexpr int deepest = 100;

    if (depth > deepest) Refuse("ListTooDeep", deepest);
    const int size = list.GetSize();
    int count = others + size;
    QarZebCheckListSize(count, QarZebMostStoredItems);
    for (int i = 1; i <= size; ++i)
        if (const QarIList_var inner = ListToCopy(QarTake(list.GetItem(i)), taker))
            count = CountItems(*inner, NULL_var, count, depth + 1);
    return count;
}
} // namespace

void QarZebCheckListSize(int size, int most)
{
    if (size > most) Refuse("ListTooLong", most);
}

void QarZebCheckListContent(const QarIList& taken, const QarBaseUnknown_var& taker) { CountItems(taken, taker, 0, 1); }

QarBaseUnknown_var QarZebWithoutReference(const QarBaseUnknown_var& item)
{
    if (QarISpecObject_var(item)) return item;
    const QarBaseUnknown_var held = QarZebExprServices::ObjectIn(item);
    return QarISpecObject_var(held) ? held : item;
}

bool QarZebMeasureTheSame(const QarIZebMKS_var& first, const QarIZebMKS_var& second)
{
    return !first || !second || first->GetMKS()->IsEqual(second->GetMKS());
}

int QarZebFindItem(const QarIList& list, QarBaseUnknown* item, int start)
{
    const QarBaseUnknown_var sought = QarZebWithoutReference(item);
    if (!sought) return 0;
    const QarIZebParm_var parameter = sought;
    const bool byValue = parameter && QarZeb_IsVolatile(parameter);
    const QarIZebInst_var value = byValue ? parameter->Value() : QarIZebInst_var();
    // A variable that holds an object finds this object, too.
    const QarBaseUnknown_var object = value ? value->AsObject() : sought;
    for (int i = std::max(start, 1); i <= list.GetSize(); ++i) {
        const QarBaseUnknown_var candidate = QarTake(list.GetItem(i));
        if (!candidate) continue;
        if (candidate == object) return i;
        const QarIZebParm_var other = byValue ? candidate : QarBaseUnknown_var();
        if (other && QarZebValueServices::CompareValues(value, other->Value()) &&
            QarZebMeasureTheSame(parameter, other))
            return i;
    }
    return 0;
}

namespace
{
// What a list keeps for a value goes with that list.
bool IsValue(const QarBaseUnknown_var& item)
{
    const QarISpecObject_var feature = item;
    return !feature || QarIList_var(feature->GetFather());
}

bool AreEqualItems(const QarIList& first, const QarIList& second);

bool IsEqualItem(const QarBaseUnknown_var& first, const QarBaseUnknown_var& second)
{
    if (first == second) return true;
    const QarIZebParm_var value = first, other = second;
    if (!value || !other || !IsValue(value) || !IsValue(other)) return false;
    const QarIList_var inner = QarZebExprServices::ObjectIn(value), otherInner = QarZebExprServices::ObjectIn(other);
    if (inner && otherInner) return AreEqualItems(*inner, *otherInner);
    return value->IsSet() == other->IsSet() && QarZebValueServices::CompareValues(value->Value(), other->Value()) &&
           QarZebMeasureTheSame(value, other);
}

bool AreEqualItems(const QarIList& first, const QarIList& second)
{
    const int size = first.GetSize();
    bool areEqual = size == second.GetSize();
    for (int i = 1; areEqual && i <= size; ++i)
        areEqual = IsEqualItem(QarZebWithoutReference(QarTake(first.GetItem(i))),
                               QarZebWithoutReference(QarTake(second.GetItem(i))));
    return areEqual;
}
} // namespace

bool QarZebHaveEqualItems(const QarIList& first, const QarIList& second)
{
    QarZebCheckListContent(first, NULL_var); // a list may hold itself by way of others
    return AreEqualItems(first, second);
}

QarIZebFunction_var QarZebFindItemFunction(const QarIList& list, const QarUnicodeString& name,
                                           const QarIZebType_var& result, QarIZebSignature::Mode notation)
{
    if (!name.GetLengthInChar()) return NULL_var;
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    QarIZebType_var type = QarParmDictionary::FindType(list.GetListType());
    if (!type) type = QarParmDictionary::RealType;
    const QarErrorScope scope(QarErrorScope::Forget);
    QarIZebFunction_var found;
    QarZebSucceeds([&] {
        const QarIZebSignature_var function = factory.CreateFunction(name, result);
        for (const char* argument : {"a1", "a2"})
            function->AddArgument(factory.CreateArg(argument, type, QarIZebArg::In));
        function->SetNotation(notation, nullptr);
        for (const QarIZebSignature_var& call : {function, factory.CreateComparator(name, type, type)})
            if (!found)
                found = QarZebMethodDictionary::GetMethodDictionary()->FindBestMethod(call, QarZeb::False, nullptr);
    });
    return found;
}

namespace
{
bool HasErrors() { return QarDuvErrorManager::Instance()->ErrorCount("QarJUXError") != 0; }

// Runs something on items. E_FAIL when it raised or left any error, which nobody else hears of.
template <class Run>
HRESULT WithoutErrors(const Run& run)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    return QarZebSucceeds(run) && !HasErrors() ? S_OK : E_FAIL;
}
} // namespace

HRESULT QarZebOrderItems(const QarListValQarBaseUnknown_var& items, const QarIZebFunction_var& isLower,
                         std::vector<int>& order)
{
    return WithoutErrors([&] { order = QarZebListSorting(items, isLower).Order(); });
}

HRESULT QarZebFoldItems(const QarIList& list, const QarIZebFunction_var& operation, const QarIZebParm_var& result)
{
    const QarIZebParm_var first = QarTake(list.GetItem(1));
    if (!operation || !first || !result) return E_FAIL;
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    QarListValQarBaseUnknown_var arguments;
    bool areParameters = true;
    const HRESULT status = WithoutErrors([&] {
        result->Valuate(first->Value());
        for (int i = 2; i <= list.GetSize() && areParameters && !HasErrors(); ++i) {
            const QarIZebParm_var item = QarTake(list.GetItem(i));
            areParameters = !!item;
            if (!item) continue;
            arguments = {result, item};
            operation->Run(&arguments, result, &context);
        }
    });
    return areParameters ? status : E_FAIL;
}

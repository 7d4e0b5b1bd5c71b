#include "QarZebListOperations.h"

#include "QarDuvEvaluationError.h"
#include "QarIProxyObject.h"
#include "QarISpecProxy.h"
#include "QarIZebInst.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParm.h"
#include "QarMsgCatalog.h"
#include "QarZebExprServices.h"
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
    const bool isCopied = feature == taker || QarZebIsListValue(feature);
    return isCopied ? QarIList_var(feature) : QarIList_var();
}

int CountItems(const QarIList& list, const QarBaseUnknown_var& taker, int others, int depth, int known = 0)
{
    constexpr int deepest = 100;

    if (depth > deepest) Refuse("ListTooDeep", deepest);
    const int size = list.GetSize();
    int count = others + size;
    QarZebCheckListSize(count, QarZebMostStoredItems);
    for (int i = known + 1; i <= size; ++i)
        if (const QarIList_var inner = ListToCopy(QarTake(list.GetItem(i)), taker))
            count = CountItems(*inner, NULL_var, count, depth + 1);
    return count;
}
} // namespace

void QarZebCheckListSize(int size, int most)
{
    if (size > most) Refuse("ListTooLong", most);
}

QarZebCountedItems QarZebCheckListContent(const QarIList& taken, const QarBaseUnknown_var& taker,
                                          QarZebCountedItems known)
{
    const int all = CountItems(taken, taker, known.inside, 1, known.items), size = taken.GetSize();
    return {size, all - size};
}

QarBaseUnknown_var QarZebWithoutReference(const QarBaseUnknown_var& item)
{
    if (QarISpecObject_var(item)) return QarBehindProxy(item);
    const QarBaseUnknown_var held = QarZebExprServices::ObjectIn(item);
    return QarISpecObject_var(held) ? held : item;
}

bool QarZebMeasureTheSame(const QarIZebMKS_var& first, const QarIZebMKS_var& second)
{
    return !first || !second || first->GetMKS()->IsEqual(second->GetMKS());
}

bool QarZebIsListValue(const QarISpecObject_var& item)
{
    if (!item || QarIList_var(item->GetFather())) return true;
    const QarISpecProxy_var proxy = item;
    return proxy && proxy->IsTargetDeleted();
}

namespace
{
using IsSkipped = std::function<bool(const QarBaseUnknown_var&)>;

bool AreEqualItems(const QarIList& first, const QarIList& second, const IsSkipped& isSkipped, int known = 0);

bool IsEqualItem(const QarBaseUnknown_var& first, const QarBaseUnknown_var& second, const IsSkipped& isSkipped)
{
    if (first == second) return true;
    const QarIZebParm_var value = first, other = second;
    if (!value || !other || !QarZebIsListValue(value) || !QarZebIsListValue(other)) return false;
    const QarIList_var inner = QarZebExprServices::ObjectIn(value), otherInner = QarZebExprServices::ObjectIn(other);
    if (inner && otherInner) return AreEqualItems(*inner, *otherInner, isSkipped);
    return value->IsSet() == other->IsSet() && QarZebValueServices::CompareValues(value->Value(), other->Value()) &&
           QarZebMeasureTheSame(value, other);
}

bool AreEqualItems(const QarIList& first, const QarIList& second, const IsSkipped& isSkipped, int known)
{
    const int size = first.GetSize(), otherSize = second.GetSize();
    if (size < otherSize || (size > otherSize && !isSkipped)) return false;
    int equal = known;
    for (int i = known + 1; i <= size; ++i) {
        const QarBaseUnknown_var item = QarZebWithoutReference(QarTake(first.GetItem(i)));
        if (equal < otherSize &&
            IsEqualItem(item, QarZebWithoutReference(QarTake(second.GetItem(equal + 1))), isSkipped))
            ++equal;
        else if (!isSkipped || !isSkipped(item))
            return false;
    }
    return equal == otherSize;
}
} // namespace

bool QarZebHaveEqualItems(const QarIList& first, const QarIList& second, const IsSkipped& isSkipped, int known)
{
    QarZebCheckListContent(first, NULL_var, {known}); // a list may hold itself by way of others
    return AreEqualItems(first, second, isSkipped, known);
}

int QarZebCountSameItems(const QarIList& first, const QarIList& second, int known)
{
    const int most = std::min(first.GetSize(), second.GetSize());
    for (int i = known + 1; i <= most; ++i) {
        const QarBaseUnknown_var item = QarZebWithoutReference(QarTake(first.GetItem(i))),
                                 other = QarZebWithoutReference(QarTake(second.GetItem(i)));
        if (item == other) continue;
        const QarIZebParm_var value = item, otherValue = other;
        if (!IsEqualItem(item, other, nullptr) || value->Type() != otherValue->Type()) return i - 1;
    }
    return most;
}

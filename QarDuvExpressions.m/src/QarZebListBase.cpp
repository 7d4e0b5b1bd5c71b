#include "QarZebListBase.h"

#include "QarDuvErrorManager.h"
#include "QarIInstance.h"
#include "QarIType.h"
#include "QarParmDictionary.h"
#include "QarUserStop.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebListOperations.h"
#include "QarZebListSorting.h"
#include "QarZebMethodDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebParmFunctions.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Reading

HRESULT QarZebListBase::GetItem(int position, QarBaseUnknown_var& item) const
{
    if (!Has(position)) return E_FAIL;
    item = ItemAt(position);
    return item ? S_OK : S_FALSE;
}

QarBaseUnknown* QarZebListBase::GetItem(int position) const
{
    return Has(position) ? QarGive(ItemAt(position)) : nullptr;
}

int QarZebListBase::GetIndexOfItem(QarBaseUnknown* item, int start) const
{
    const QarBaseUnknown_var sought = QarZebWithoutReference(item);
    if (!sought) return 0;
    const QarIZebParm_var parameter = sought;
    const bool byValue = parameter && QarZeb_IsVolatile(parameter);
    const QarIZebInst_var value = byValue ? parameter->Value() : QarIZebInst_var();
    // A variable that holds an object finds this object, too.
    const QarBaseUnknown_var object = value ? value->AsObject() : sought;
    for (int i = std::max(start, 1); i <= GetSize(); ++i) {
        const QarBaseUnknown_var candidate = ItemAt(i);
        if (!candidate) continue;
        if (candidate == object) return i;
        if (!byValue) continue;
        QarUserStop::Obey(); // long texts take their time
        const QarIZebParm_var other = candidate;
        if (other && QarZebValueServices::CompareValues(value, other->Value()) &&
            QarZebMeasureTheSame(parameter, other))
            return i;
    }
    return 0;
}

// Editing

HRESULT QarZebListBase::SetItem(int position, QarBaseUnknown* item)
{
    return IsDuplicateElementsAllowed() ? SetItemInternal(position, item) : SetItemWithoutRepeat(position, item);
}

HRESULT QarZebListBase::InsertItem(int position, QarBaseUnknown* item)
{
    return IsDuplicateElementsAllowed() ? InsertItemInternal(position, item) : InsertItemWithoutRepeat(position, item);
}

HRESULT QarZebListBase::SetItemWithoutRepeat(int position, const QarBaseUnknown_var& item)
{
    return Refuses(QarZebWithoutReference(item)) ? E_FAIL : SetItemInternal(position, item);
}

HRESULT QarZebListBase::InsertItemWithoutRepeat(int position, const QarBaseUnknown_var& item)
{
    return Refuses(QarZebWithoutReference(item)) ? E_FAIL : InsertItemInternal(position, item);
}

HRESULT QarZebListBase::SetItemInternal(int position, const QarBaseUnknown_var& item)
{
    const int size = GetSize();
    if (position < 0 || position > size + 1) return E_FAIL;
    const bool isNew = position == 0 || position > size;
    return isNew ? InsertAt(size + 1, item) : ReplaceAt(position, item);
}

HRESULT QarZebListBase::InsertItemInternal(int position, const QarBaseUnknown_var& item)
{
    return position < 1 || position > GetSize() + 1 ? E_FAIL : InsertAt(position, item);
}

// Items and functions

QarBaseUnknown_var QarZebListBase::AsOneOf(const QarIType_var& type, const QarBaseUnknown_var& object)
{
    if (!type) return NULL_var;
    if (const QarIInstance_var instance = object) return QarTake(instance->IsSupporting(type));
    const QarIZebParm_var parameter = object;
    return parameter && parameter->Type()->IsaKindOf(type) ? object : QarBaseUnknown_var();
}

QarIZebFunction_var QarZebListBase::FindItemFunction(const QarUnicodeString& name, const QarIZebType_var& result,
                                                     QarIZebSignature::Mode notation) const
{
    if (!name.GetLengthInChar()) return NULL_var;
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    QarIZebType_var type = QarParmDictionary::FindType(GetListType());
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

HRESULT QarZebListBase::Order(const QarListValQarBaseUnknown_var& items, const QarIZebFunction_var& isLower,
                              std::vector<int>& order)
{
    return WithoutErrors([&] { order = QarZebListSorting(items, isLower).Order(); });
}

HRESULT QarZebListBase::Fold(const QarIZebFunction_var& operation, const QarIZebParm_var& result) const
{
    const QarIZebParm_var first = QarTake(GetItem(1));
    if (!operation || !first || !result) return E_FAIL;
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    QarListValQarBaseUnknown_var arguments;
    bool areParameters = true;
    const HRESULT status = WithoutErrors([&] {
        result->Valuate(first->Value());
        for (int i = 2; i <= GetSize() && areParameters && !HasErrors(); ++i) {
            const QarIZebParm_var item = QarTake(GetItem(i));
            areParameters = !!item;
            if (!item) continue;
            arguments = {result, item};
            operation->Run(&arguments, result, &context);
        }
    });
    return areParameters ? status : E_FAIL;
}

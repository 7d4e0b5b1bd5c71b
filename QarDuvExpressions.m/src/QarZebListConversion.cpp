#include "QarZebExprServices.h"

#include "QarGlobalFunctions.h"
#include "QarIApplicationResourcesManager.h"
#include "QarISpecObject.h"
#include "QarITypeDictionary.h"
#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebValueServices.h"

// Values of the application that texts of the language name, and lists that both exchange.

QarBaseUnknown_var QarZebExprServices::GetResource(const QarUnicodeString& reference,
                                                   const QarUnicodeString& functionName, QarUnicodeString& message,
                                                   const QarBaseUnknown_var& contextObject)
{
    constexpr const char* catalog = "QarJuxEvaluationErrors";

    const int bar = reference.SearchSubString("|");
    const QarUnicodeString set = reference.SubString(0, std::max(bar, 0)),
                           name = bar < 0 ? QarUnicodeString() : reference.SubString(bar + 1, -1);
    if (!set.GetLengthInChar() || !name.GetLengthInChar()) {
        message = QarGetNlsString(catalog, "ARMBadString", {reference, functionName});
        return NULL_var;
    }
    const QarIApplicationResourcesManager_var resources = QarGlobalFunctions::GetTypeDictionary();
    QarBaseUnknown_var resource;
    const bool isFound = resources && SUCCEEDED(resources->GetResource(set, name, "", QarZeb::True, QarZeb::False,
                                                                       resource, contextObject, QarZeb::True));
    if (isFound && resource) return resource;
    message = QarGetNlsString(catalog, "ARMNotFound", {reference, functionName, set, name});
    return NULL_var;
}

// Into a list

namespace
{
// Values that no document holds can't go into a list that one holds.
bool TakesValues(const QarIList_var& list) { return list && !QarISpecObject_var(list); }

void Append(const QarIList_var& list, const QarBaseUnknown_var& item) { list->SetItem(0, item); }
} // namespace

HRESULT QarZebExprServices::FillQarIListWith(QarIList_var& list, const QarListValQarISpecObject_var& features)
{
    if (!list) return E_FAIL;
    for (const QarISpecObject_var& feature : features) Append(list, feature);
    return S_OK;
}

HRESULT QarZebExprServices::FillQarIListWith(QarIList_var& list, const QarListValQarUnicodeString& texts)
{
    if (!TakesValues(list)) return E_FAIL;
    const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
    for (const QarUnicodeString& text : texts) Append(list, factory->CreateString("", text));
    return S_OK;
}

HRESULT QarZebExprServices::FillQarIListWith(QarIList_var& list, const QarRawColldouble& reals,
                                             const QarIZebType_var& type)
{
    if (!TakesValues(list)) return E_FAIL;
    const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
    const QarIZebType_var itemType = type && type->IsaReal() ? type : QarParmDictionary::RealType;
    for (const double real : reals) {
        const QarIZebParm_var item = factory->CreateParm(itemType, "");
        item->Valuate(QarZebValueServices::ModelToMKS(real, type));
        Append(list, item);
    }
    return S_OK;
}

// Out of a list

namespace
{
// The list may change while it is read.
template <class Take>
HRESULT ForEachValue(const QarIList_var& list, const QarIZebType_var& type, const Take& take)
{
    if (!list) return E_FAIL;
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarIZebParm_var item = QarTake(list->GetItem(i));
        const QarIZebInst_var value = item && item->Type()->IsaKindOf(type) ? item->Value() : QarIZebInst_var();
        if (value) take(*value);
    }
    return S_OK;
}
} // namespace

HRESULT QarZebExprServices::FillListWithQarIList(QarListValQarUnicodeString& texts, const QarIList_var& list)
{
    return ForEachValue(list, QarParmDictionary::StringType,
                        [&](const QarIZebInst& value) { texts.Append(value.AsString()); });
}

HRESULT QarZebExprServices::FillListWithQarIList(QarRawColldouble& reals, const QarIList_var& list,
                                                 const QarIZebType_var& type)
{
    return ForEachValue(list, QarParmDictionary::RealType, [&](const QarIZebInst& value) {
        reals.Append(QarZebValueServices::MKSToModel(value.AsReal(), type));
    });
}

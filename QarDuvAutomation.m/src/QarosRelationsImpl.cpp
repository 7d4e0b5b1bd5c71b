#include "QarosRelationsImpl.h"

#include "GetParamByVariantIndex.h"
#include "QarDocument.h"
#include "QarEnumDisp.h"
#include "QarIAlias.h"
#include "QarIBaseAccess.h"
#include "QarIZebRelationSet.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebPlaceRelation.h"
#include "QarZebServices.h"
#include "QarosProduct.h"

#include <vector>

// An instance of a product has no parameters of its own.
static QarIParmPublisher_var WithParameters(const QarIParmPublisher_var& publisher)
{
    const QarosProduct_var product = publisher;
    QarosProduct* reference = nullptr;
    if (product) product->get_ReferenceProduct(reference);
    return reference ? QarIParmPublisher_var(QarTake(reference)) : publisher;
}

QarosRelationsImpl::QarosRelationsImpl(const QarIParmPublisher_var& publisher, bool recursive)
    : publisher_(WithParameters(publisher)), isRecursive_(recursive)
{
}

// Place

QarIParmPublisher_var QarosRelationsImpl::Root() const
{
    return publisher_ ? QarZebParmServices::GetLocalLiteralsRoot(publisher_, publisher_->GetContainer())
                      : QarIParmPublisher_var();
}

// Those of a product in the vault have a container of their own.
static bool IsManagedProduct(const QarIParmPublisher_var& publisher)
{
    int isProduct = 0, context = 0;
    return QarosProduct_var(publisher) && SUCCEEDED(QarJuxServices::GetPDMContext(publisher, isProduct, context)) &&
           isProduct == 1 && context == 5;
}

QarIZebRelationFactory_var QarosRelationsImpl::Factory() const
{
    if (!publisher_) return NULL_var;
    return IsManagedProduct(publisher_) ? QarZebParmServices::GetFactory(publisher_, "Relations")
                                        : QarBaseUnknown_var(publisher_->GetContainer());
}

void QarosRelationsImpl::Append(const QarISpecObject_var& relation, const QarUnicodeString& name) const
{
    if (!name.GetLengthInChar()) QarZebNameRelation(relation, Root());
    QarZebPlaceRelation(relation, publisher_);
}

HRESULT QarosRelationsImpl::get_Parent(QarBaseDispatch*& parent)
{
    parent = QarGive(QarAutomationObjectOf(QarZebParmServices::GetDocument(publisher_)));
    return parent ? S_OK : E_FAIL;
}

HRESULT QarosRelationsImpl::get_Name(BSTR& name)
{
    name = QarUnicodeString(QarosRelations::ClassName()).ConvertToBSTR();
    return S_OK;
}

// Members

QarListValQarBaseUnknown_var QarosRelationsImpl::Relations() const
{
    QarListValQarBaseUnknown_var relations;
    QarParmDictionary::VisibleRelations(publisher_, relations, isRecursive_);
    return relations;
}

QarBaseUnknown_var QarosRelationsImpl::FindByName(const QarUnicodeString& name) const
{
    for (const QarBaseUnknown_var& relation : Relations())
        if (QarAliasOf(relation) == name) return relation;
    return NULL_var;
}

QarBaseUnknown_var QarosRelationsImpl::Find(const VARIANT& index) const
{
    const QarListValQarBaseUnknown_var relations = Relations();
    int position = 0;
    return SUCCEEDED(GetParamByVariantIndex(index, relations, position)) ? relations[position] : QarBaseUnknown_var();
}

// The last one of that name.
static QarISpecObject_var FindSet(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    QarListValQarISpecObject_var sets;
    if (publisher) publisher->GetDirectChildren(QarIZebRelationSet::ClassName(), sets);
    QarISpecObject_var found;
    for (const QarISpecObject_var& set : sets)
        if (QarAliasOf(set) == name) found = set;
    return found;
}

HRESULT QarosRelationsImpl::GetItem(BSTR name, QarBaseDispatch*& item)
{
    item = nullptr;
    QarUnicodeString wanted;
    if (FAILED(wanted.BuildFromBSTR(name))) return E_FAIL;
    QarBaseDispatch_var found = QarosRelation_var(FindByName(wanted));
    if (!found) found = QarosBase_var(FindSet(publisher_, wanted));
    item = QarGive(found);
    return item ? S_OK : E_FAIL;
}

HRESULT QarosRelationsImpl::get_Count(int& count)
{
    count = Relations().Size();
    return S_OK;
}

HRESULT QarosRelationsImpl::Item(const VARIANT& index, QarosRelation*& relation)
{
    const QarBaseUnknown_var found = Find(index);
    if (!found) return E_INVALIDARG;
    relation = QarGive(QarosRelation_var(found));
    return relation ? S_OK : E_FAIL;
}

HRESULT QarosRelationsImpl::get__NewEnum(IUnknown*& items)
{
    const QarListValQarBaseUnknown_var relations = Relations();
    std::vector<IUnknown*> members(relations.begin(), relations.end());
    items = new QarEnumDisp(members.data(), IID_QarosRelation, relations.Size(), 0);
    return S_OK;
}

HRESULT QarosRelationsImpl::Remove(const VARIANT& index)
{
    QarJournalCall call(QarosRelations::ClassName(), this, "Remove", index);
    const QarBaseUnknown_var relation = Find(index);
    return relation ? call.End(QarZebServices::DeleteObject(relation)) : E_INVALIDARG;
}

HRESULT QarosRelationsImpl::SubList(QarosBase* object, short recursive, QarosRelations*& relations)
{
    if (!object) return E_INVALIDARG;
    const QarIParmPublisher_var publisher = object;
    if (!publisher) return E_FAIL;
    relations = new QarosRelationsImpl(publisher, recursive != 0);
    return S_OK;
}

HRESULT QarosRelationsImpl::CreateRuleBase(BSTR, QarosRelation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_Optimizations(QarosOptimizations*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateSetOfEquations(BSTR, BSTR, BSTR, QarosSetOfEquation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateConstraintsSatisfaction(BSTR, BSTR, BSTR, QarosSetOfEquation*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::CreateSetOfRelations(QarosBase*&) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::GenerateXMLReportForChecks(BSTR) { return E_NOTIMPL; }
HRESULT QarosRelationsImpl::get_FeatureGenerator(QarosFeatureGenerator*&) { return E_NOTIMPL; }

#include "QarosRelationsImpl.h"

#include "GetParamByVariantIndex.h"
#include "QarDocument.h"
#include "QarEnumDisp.h"
#include "QarIAlias.h"
#include "QarIBaseAccess.h"
#include "QarIGenerateXMLReport.h"
#include "QarIJuxReaction.h"
#include "QarILiteralsRoot.h"
#include "QarIZebRelationSet.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarKnownPlaces.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarReferenceProduct.h"
#include "QarScriptManager.h"
#include "QarStatusOf.h"
#include "QarZebChildParameter.h"
#include "QarZebPlaceRelation.h"
#include "QarZebScriptScreen.h"
#include "QarZebServices.h"
#include "QarosProduct.h"

#include <vector>

QarosRelationsImpl::QarosRelationsImpl(const QarIParmPublisher_var& publisher, bool recursive)
    : publisher_(QarReferenceProduct(publisher)), isRecursive_(recursive)
{
}

// Place

QarIParmPublisher_var QarosRelationsImpl::PlaceIn(const QarBaseUnknown_var& object)
{
    const QarILiteralsRoot_var document = object;
    return document ? document->GetLiteralsRoot() : QarIParmPublisher_var(object);
}

QarIParmPublisher_var QarosRelationsImpl::Root() const
{
    return publisher_ ? QarZebParmServices::GetLocalLiteralsRoot(publisher_, publisher_->GetContainer())
                      : QarIParmPublisher_var();
}

// Whether the product is in the vault, where its relations have a container of their own.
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

bool QarosRelationsImpl::IsInDrawing() const
{
    QarISpecObject_var feature = publisher_;
    while (feature && !feature->FindInterface(IID("QarIDrawing"))) feature = feature->GetFather();
    return !!feature;
}

HRESULT QarosRelationsImpl::get_Parent(QarBaseDispatch*& parent)
{
    return QarStatusOf(parent, [&] {
        const QarBaseUnknown_var document = QarZebParmServices::GetDocument(publisher_);
        if (IsInDrawing() && !(document && document->FindInterface(IID("QarosDrawingDocument")))) return E_FAIL;
        // A product is seen as itself, though it may also stand for its document.
        QarBaseDispatch_var found = QarosProduct_var(QarZebParmServices::GetRootFather(publisher_));
        if (!found) found = QarAutomationObjectOf(document);
        parent = QarGive(found);
        return parent ? S_OK : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::get_Name(BSTR& name)
{
    return QarStatusOf(name, [&] {
        name = QarUnicodeString("Relations").ConvertToBSTR();
        return S_OK;
    });
}

// Members

const QarListValQarBaseUnknown_var& QarosRelationsImpl::Relations()
{
    if (version_ == QarKnownPlaces::Version()) return relations_;
    relations_.RemoveAll();
    QarParmDictionary::VisibleRelations(publisher_, relations_, isRecursive_);
    version_ = QarKnownPlaces::Version();
    return relations_;
}

void QarosRelationsImpl::Append(const QarISpecObject_var& relation, const QarUnicodeString& name)
{
    if (!name.GetLengthInChar()) QarZebNameRelation(relation, Root());
    const bool isKnown = version_ == QarKnownPlaces::Version();
    QarZebPlaceRelation(relation, publisher_);
    if (isKnown && QarKnownPlaces::Version() == version_ + 1) Keep(relation);
}

void QarosRelationsImpl::Keep(const QarISpecObject_var& relation)
{
    const QarISpecObject_var father = relation->GetFather();
    const QarListValQarBaseUnknown_var& relations = relations_;
    int last = relations.Size();
    while (last && !(QarISpecObject_var(relations[last])->GetFather() == father)) --last;
    if (!last) return; // no relation beside it tells its place
    relations_.InsertAt(last + 1, relation);
    ++version_;
}

bool QarosRelationsImpl::Has(const QarISpecObject_var& relation) const
{
    const QarISpecObject_var father = relation->GetFather();
    const bool isPartOfReaction = !!QarIJuxReaction_var(father);
    return !isPartOfReaction && (isRecursive_ || father == publisher_) &&
           QarIZebRelation_var(relation)->UserAccess() != QarIZebNaming::AccessNone;
}

// The first relation of that name.
QarBaseUnknown_var QarosRelationsImpl::FindByName(const QarUnicodeString& name)
{
    const QarListValQarISpecObject_var named = QarZebFindAllBelow(publisher_, name, IID_QarIZebRelation);
    if (named.Size() == 1 && QarIsSameName(QarAliasOf(named[1]), name) && Has(named[1])) return named[1];
    const QarListValQarBaseUnknown_var& relations = Relations();
    const auto found = QarFindNamed(relations, name, QarAliasOf);
    return found == relations.end() ? NULL_var : *found;
}

HRESULT QarosRelationsImpl::Find(const VARIANT& index, QarBaseUnknown_var& relation)
{
    if (index.vt == VT_BSTR) {
        relation = FindByName(QarUnicodeString(QarUnitsOf(index.bstrVal)));
        return relation ? S_OK : E_INVALIDARG;
    }
    int position = index.vt == VT_DISPATCH ? Relations().Locate(index.pdispVal) : 0;
    const HRESULT status = position ? S_OK : GetParamByVariantIndex(index, Relations(), position);
    if (SUCCEEDED(status)) relation = relations_[position];
    return status;
}

// The last one of that name.
static QarISpecObject_var FindSet(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    QarListValQarISpecObject_var sets;
    if (publisher) publisher->GetDirectChildren(QarIZebRelationSet::ClassName(), sets);
    return QarFindInForms(name, [&](QarNameForm form) {
        QarISpecObject_var found;
        for (const QarISpecObject_var& set : sets)
            if (QarIsSameName(QarAliasOf(set), name, form)) found = set;
        return found;
    });
}

HRESULT QarosRelationsImpl::GetItem(BSTR name, QarBaseDispatch*& item)
{
    return QarStatusOf(item, [&] {
        QarUnicodeString wanted;
        if (FAILED(wanted.BuildFromBSTR(name))) return E_FAIL;
        QarBaseDispatch_var found = QarosRelation_var(FindByName(wanted));
        if (!found) found = QarosBase_var(FindSet(publisher_, wanted));
        item = QarGive(found);
        return item ? S_OK : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::get_Count(int& count)
{
    return QarStatusOf([&] {
        count = Relations().Size();
        return S_OK;
    });
}

HRESULT QarosRelationsImpl::Item(const VARIANT& index, QarosRelation*& relation)
{
    return QarStatusOf(relation, [&] {
        QarBaseUnknown_var found;
        const HRESULT status = Find(index, found);
        if (FAILED(status)) return status;
        relation = QarGive(QarosRelation_var(found));
        return relation ? status : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::get__NewEnum(IUnknown*& items)
{
    return QarStatusOf(items, [&] {
        const QarListValQarBaseUnknown_var relations = Relations();
        std::vector<IUnknown*> members(relations.begin(), relations.end());
        items = new QarEnumDisp(members.data(), IID_QarosRelation, relations.Size(), 0);
        return S_OK;
    });
}

HRESULT QarosRelationsImpl::Remove(const VARIANT& index)
{
    return QarStatusOf([&] {
        QarBaseUnknown_var relation;
        const HRESULT found = Find(index, relation);
        if (FAILED(found)) return found;
        QarJournalCall call(QarosRelations::ClassName(), this, "Remove", relation);
        const bool isKnown = version_ == QarKnownPlaces::Version();
        const HRESULT removed = QarZebServices::DeleteObject(relation);
        if (isKnown && QarKnownPlaces::Version() == version_ + 1) {
            relations_.RemoveValue(relation);
            ++version_;
        }
        return call.End(removed == S_OK ? found : removed);
    });
}

HRESULT QarosRelationsImpl::SubList(QarosBase* object, short recursive, QarosRelations*& relations)
{
    return QarStatusOf(relations, [&] {
        if (!object) return E_INVALIDARG;
        const QarIParmPublisher_var publisher = PlaceIn(object);
        if (!publisher) return E_FAIL;
        relations = new QarosRelationsImpl(publisher, recursive != 0);
        return S_OK;
    });
}

// What other products add to the collection

HRESULT QarosRelationsImpl::GenerateXMLReportForChecks(BSTR path)
{
    return QarStatusOf([&] {
        const QarIGenerateXMLReport_var report = this;
        QarUnicodeString text;
        const bool mayWrite = report && SUCCEEDED(text.BuildFromBSTR(path)) && QarZebMayWriteFile(text);
        return mayWrite ? report->GenerateXMLReport(text) : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::get_FeatureGenerator(QarosFeatureGenerator*& generator)
{
    return QarStatusOf(generator, [&] {
        generator = QarGive(QarosFeatureGenerator_var(this));
        return generator ? S_OK : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::get_Query(QarosQuery*& query)
{
    return QarStatusOf(query, [&] {
        query = QarGive(QarosQuery_var(this));
        return query ? S_OK : E_FAIL;
    });
}

// How a script reaches the collection

HRESULT QarosRelationsImpl::GetResolution(QarIScriptMethodCall*& call, QarBaseDispatch*)
{
    constexpr int isArgument = 0, isReturned = 1;

    QarScriptManager* recorder = GetScriptManager();
    QarBaseDispatch* parent = nullptr;
    if (!recorder || FAILED(get_Parent(parent))) return E_FAIL;
    const QarBaseDispatch_var owner = QarTake(parent);
    if (const HRESULT status = recorder->CreateCall(call); FAILED(status)) return status;
    const QarIParmPublisher_var root = Root();
    const QarosBase_var place = publisher_ == root || IsInDrawing() ? QarIParmPublisher_var() : publisher_;
    if (place) {
        call->SetMethodName("SubList");
        call->AddObject(place, isArgument, isArgument);
        call->AddBoolean(isRecursive_, isArgument, isArgument);
        call->SetTarget(QarJuxServices::GetRelationsCollection(root, 1));
    } else {
        call->SetMethodName("get_Relations");
        call->SetTarget(owner);
    }
    call->AddObject(this, isReturned, isReturned);
    return S_OK;
}

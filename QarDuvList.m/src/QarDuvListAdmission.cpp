#include "LifeCycleObject.h"
#include "QarDocument.h"
#include "QarDuvList.h"
#include "QarDuvListFactory.h"
#include "QarFollowing.h"
#include "QarIExtendable.h"
#include "QarIInstance.h"
#include "QarIParmValuator.h"
#include "QarIProxyObject.h"
#include "QarISpecAttribute.h"
#include "QarIZebInst.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarTrial.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebItemElsewhere.h"
#include "QarZebListOperations.h"
#include "QarZebMethodFactory.h"
#include "QarZebRelationKind.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarosProduct.h"
#include "QarosProducts.h"

// What may become an item of a list, and in which form the list keeps it.

namespace
{
// The document that a product lies in, when data management keeps that product. Null when there is none.
QarBaseUnknown_var ManagedDocumentOf(QarosProduct_var product)
{
    while (product) {
        QarBaseDispatch* parent = nullptr;
        if (FAILED(product->get_Parent(parent)) || !parent) return NULL_var;
        const QarBaseUnknown_var place = QarTake(parent);
        if (const QarosProducts_var products = place) {
            QarBaseDispatch* owner = nullptr;
            if (FAILED(products->get_Parent(owner)) || !owner) return NULL_var;
            product = QarTake(owner);
            continue;
        }
        const QarIExtendable_var extendable = product;
        const bool isManaged = extendable && SUCCEEDED(extendable->HasExtension("MORDataObject", "PDMData"));
        return isManaged && QarosProductDocument_var(place) ? place : NULL_var;
    }
    return NULL_var;
}
} // namespace

// The items of a part lie in that part, those of a product in its document. Values may come from anywhere: the list
// keeps copies of them.
bool QarDuvList::CanHold(const QarDocument* document, const QarBaseUnknown_var& given)
{
    const QarBaseUnknown_var object = QarZebWithoutReference(given);
    if (!document || QarZebIsListValue(object)) return true;
    if (document->IsA() == std::string_view("QarPart")) {
        const QarDocument* other = QarZebParmServices::GetDocument(object);
        return !other || other == document;
    }
    if (document->IsA() != std::string_view("QarProduct")) return true;
    const QarBaseUnknown_var other = ManagedDocumentOf(object);
    return !other || other == document;
}

bool QarDuvList::IsOutOfReach(const QarIList_var& list, const QarBaseUnknown_var& object)
{
    const auto* stored = QarCast<QarDuvList>(list->GetImpl());
    return stored && !stored->IsWithinReach(object);
}

bool QarDuvList::LeavesOut(const QarBaseUnknown_var& item) const
{
    if (IsWithinReach(item)) return false;
    QarZebTellLeftOutItem(QarZebWithoutReference(item));
    return true;
}

bool QarDuvList::HoldsWhatIsOutOfReach() const
{
    return followsDocuments_ && std::ranges::any_of(watched_, [&](const auto& watched) {
               return !IsWithinReach(watched.second.item.GetComponent());
           });
}

// A product goes on with the last value of another document's parameter: its lists refer to a proxy of their own
// document. Lists have no last value.
QarISpecObject_var QarDuvList::ThroughOwnProxy(const QarISpecObject_var& item) const
{
    const QarIZebParm_var parameter = QarIList_var(item) ? NULL_var : item;
    const QarISpecObject_var own = GetImpl(0);
    if (!QarJuxServices::IsProxyiable(own, parameter)) return item;
    return QarJuxServices::IsaProxy(parameter) ? QarJuxServices::CreateProxyLike(own, parameter)
                                               : QarJuxServices::CreateProxyFromParameter(own, parameter);
}

// Lists of former versions refer to the parameter itself, a copied one to proxies of another document.
void QarDuvList::TakeOwnProxies()
{
    const QarFollowing following(QarFollowing::Relations); // the user has changed nothing here
    for (int i = Feature().GetListSize(Key().items); i; --i) {
        const QarISpecObject_var stored = Feature().GetSpecObject(Key().items, i);
        if (!stored || QarZebParmServices::GetDocument(stored) == Feature().GetDocument()) continue;
        const QarISpecObject_var own = ThroughOwnProxy(QarBehindProxy(stored));
        if (own != stored) Feature().SetSpecObject(Key().items, own, i);
    }
}

// What holds a mere value outside documents.
static QarIZebParm_var AsParameter(const QarBaseUnknown_var& value)
{
    const QarIZebInst_var plain = QarIZebParm_var(value) ? NULL_var : value;
    return plain ? QarZebMethodFactory::myFactory_.CreateParm(plain, QarZeb::False) : QarIZebParm_var(value);
}

// Whether it is a text, or a list that may have some.
static bool MayHoldText(const QarBaseUnknown_var& item)
{
    const QarIZebParm_var value = AsParameter(QarZebWithoutReference(item));
    const QarIZebType_var type = value ? value->Type() : QarIZebType_var();
    return type && (type->IsaString() || QarIList_var(QarZebExprServices::ObjectIn(value)));
}

bool QarDuvList::MayTake(const QarBaseUnknown_var& item) const
{
    return !MayHoldText(item) || QarZebMayTakeText(*this);
}

bool QarDuvList::MayTakeItemsOf(const QarIList& source, int known) const
{
    for (int i = known + 1; i <= source.GetSize(); ++i)
        if (MayHoldText(QarTake(source.GetItem(i)))) return QarZebMayTakeText(*this);
    return true;
}

// What is stored for the object. Null when it can't be an item: then nothing was made for it, either.
QarISpecObject_var QarDuvList::Admit(const QarBaseUnknown_var& object)
{
    const QarBaseUnknown_var item = QarZebWithoutReference(object);
    if (!isStored_ || !item || item == this) return NULL_var;
    const QarISpecObject_var feature = item;
    const bool isValue = !feature || (!(feature->GetFather() == this) && QarZebIsListValue(feature));
    const QarBaseUnknown_var given = isValue ? QarBaseUnknown_var(AsParameter(item)) : item;
    const QarUnicodeString type = GetListType();
    if (type.GetLengthInChar() && !AsOneOf(QarParmDictionary::FindType(type), given)) return NULL_var;
    const QarISpecObject_var kept = isValue ? KeepCopy(given) : ThroughOwnProxy(feature);
    if (!kept) return NULL_var;
    return SUCCEEDED(QarZebParmServices::IsAExternalLink(this, kept)) ? KeepLink(kept) : kept;
}

std::vector<QarISpecObject_var> QarDuvList::AdmitBehind(int position, const QarIList& source)
{
    const QarZebSetting withAllListsInIt(isCopying_, true);
    std::vector<QarISpecObject_var> admitted;
    QarBaseUnknown_var refused; // the first one
    try {
        for (int i = position + 1; i <= source.GetSize(); ++i) {
            QarBaseUnknown_var item = QarTake(source.GetItem(i));
            if (item == this) item = QarZebExprServices::CopyOf(this, QarParmDictionary::GetVolatileFactory());
            if (LeavesOut(item)) continue;
            if (const QarISpecObject_var stored = Admit(item))
                admitted.push_back(stored);
            else if (!refused)
                refused = item;
        }
    } catch (...) {
        for (const QarISpecObject_var& item : admitted)
            if (!HasPlace(item)) Discard(item);
        throw;
    }
    if (refused) QarZebTellLeftOutItem(refused);
    return admitted;
}

QarISpecObject_var QarDuvList::KeepCopy(const QarIZebParm_var& value)
{
    const QarIZebParmFactory_var factory = GetContainer();
    const QarISpecObject_var copy = value && factory ? QarZebExprServices::CopyOf(value, factory) : QarIZebParm_var();
    if (!copy) return NULL_var;
    Feature().Require(Key().copies);
    if (SUCCEEDED(Feature().SetSpecObject(Key().copies, copy))) return copy;
    QarDelete(copy);
    return NULL_var;
}

QarISpecObject_var QarDuvList::KeepLink(const QarISpecObject_var& item)
{
    return QarJuxServices::CreateSemanticLinkTo(item, this, QarIZebKnowledgeMorlanLinkFactory::LinkInput);
}

// Called when an item has lost a place. After the last one, deletes the copy or link that the list keeps for it, unless
// that comes back at the end of a trial.
void QarDuvList::Discard(const QarISpecObject_var& stored)
{
    const bool isKept = stored && stored->GetFather() == this;
    if (RemoveCB(stored) && isKept && !QarTrial::IsUnderWay()) QarDelete(stored);
}

// The copy still refers to what the original list has made for itself and its items. It makes its own.
void QarDuvList::Copied()
{
    for (const QarISpecAttrKey_var& key : {Key().copies, QARZEB_SPECKEY_semlinks, Key().operationResult})
        Feature().ClearValue(key);
    ListSharedItems();
    Feature().ClearValue(Key().shared);
    CopyValues();
    TakeOwnProxies();
    if (const QarIContainer_var container = GetContainer()) QarDuvListFactory::AddSize(this, container);
    GereCB(1);
}

// In the place of those that another list keeps, which go with it.
void QarDuvList::CopyValues()
{
    const QarZebSetting withAllListsInIt(isCopying_, true);
    for (int i = GetSize(); i; --i) {
        const QarISpecObject_var stored = Stored(i);
        if (!stored || !QarZebIsListValue(stored)) continue;
        if (const QarISpecObject_var own = Admit(Behind(stored)))
            Feature().SetSpecObject(Key().items, own, i);
        else
            Feature().RemoveElement(Key().items, i);
    }
}

// In the place of those that a formula keeps of deleted parameters, since it goes with the list, also when it is off.
void QarDuvList::CopyItemsOfFormula()
{
    for (int i = GetSize(); i; --i) {
        const QarISpecObject_var stored = Stored(i);
        const bool isOfFormula = stored && QarZebIsFormula(stored->GetFather());
        if (const QarISpecObject_var own = isOfFormula ? KeepCopy(stored) : QarISpecObject_var())
            Feature().SetSpecObject(Key().items, own, i);
    }
}

// The type of all items

HRESULT QarDuvList::SetListType(const QarUnicodeString& typeName)
{
    sortEvaluator_.reset();
    operationEvaluator_.reset();
    if (typeName.GetLengthInChar()) {
        const QarIType_var type = QarParmDictionary::FindType(typeName);
        for (int i = 1; i <= GetSize(); ++i) {
            const QarISpecObject_var item = Stored(i);
            if (item && !AsOneOf(type, item)) return E_FAIL;
        }
    }
    return SetText(Key().listType, typeName);
}

QarUnicodeString QarDuvList::GetListType() const { return Feature().GetString(Key().listType); }

HRESULT QarDuvList::UnsetListType()
{
    SetListType("");
    return S_OK;
}

HRESULT QarDuvList::KeepTypeLock(QarZeb::Boolean on)
{
    if (!Naming()) return S_OK;
    if (!IsTypeSet()) return E_FAIL;
    SetRight(&QarDuvListRights::isTypeLocked, on);
    return S_OK;
}

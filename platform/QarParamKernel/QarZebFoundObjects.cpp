#include "QarZebFoundObjects.h"

#include "QarError.h"
#include "QarIInstance.h"
#include "QarIParmPublisher.h"
#include "QarIType.h"
#include "QarIZebParm.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarStdVisitor.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace
{
struct Keys {
    const QarISpecAttrKey_var read = QarSpecAttrKey::Get("foundObjects", TCList, TCReference),
                              searched = QarSpecAttrKey::Get("searchedObjects", TCList, TCReference),
                              types = QarSpecAttrKey::Get("searchedTypes", TCList, TCText);
};

const Keys& Key()
{
    static const auto& keys = *new Keys;
    return keys;
}

bool Follows(const QarSpecObject& relation)
{
    return relation.IsSubTypeOf("RelationExpFct") || relation.IsSubTypeOf("RelationExpCtr");
}

template <class Test>
bool HasReference(const QarSpecObject& object, const QarSpecObject& relation, Test isMeant)
{
    bool isThere = false;
    object.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        isThere |= reference.owner == &relation && isMeant(reference.key);
    });
    return isThere;
}

bool IsRead(const QarISpecAttrKey* key) { return Key().read == key; }
bool IsSearched(const QarISpecAttrKey* key) { return Key().searched == key; }

// Asks the relation, which has few inputs. Many may read the same object.
bool IsInputOf(const QarSpecObject& relation, const QarSpecObject& object)
{
    for (int i = relation.GetListSize(QARZEB_SPECKEY_relparamin); i > 0; --i) {
        const QarISpecObject_var input = relation.GetSpecObject(QARZEB_SPECKEY_relparamin, i);
        if (QarSpecObject::Of(input) == &object) return true;
    }
    return false;
}

bool IsOfType(const QarSpecObject& object, const QarUnicodeString& name)
{
    const QarIType_var type = QarParmDictionary::FindType(name);
    if (!type) return true; // any, or one whose library isn't there
    const QarIInstance_var instance = const_cast<QarSpecObject*>(&object);
    if (instance && QarTake(instance->IsSupporting(type))) return true;
    const QarIZebParm_var parameter = instance;
    return parameter && parameter->Type()->IsaKindOf(QarIZebType_var(type));
}

bool LooksFor(const QarSpecObject& relation, const QarSpecObject& object)
{
    const std::unique_ptr<const QarListValQarUnicodeString> types(relation.GetStrings(Key().types));
    return types && std::ranges::any_of(*types, [&](const auto& type) { return IsOfType(object, type); });
}

// Whether the relation has found the object, or one to which it belongs, by a search.
bool MayFind(const QarSpecObject& relation, const QarSpecObject& object)
{
    bool isWanted = false;
    for (const QarSpecObject* place = &object; place->Father(); place = place->Father()) {
        isWanted = isWanted || LooksFor(relation, *place);
        if (isWanted && HasReference(*place->Father(), relation, &IsSearched)) return true;
    }
    return false;
}

// Calls `note` for each formula and check in the document of the object whose text runs now.
template <class Note>
void ForEachReader(const QarSpecObject& object, Note note)
{
    for (const QarZebRunningText* text = QarZebRunningText::Innermost(); text; text = text->Caller()) {
        QarSpecObject* relation = QarSpecObject::Of(&text->Object());
        if (relation && relation != &object && relation->Container() == object.Container() && Follows(*relation))
            note(*relation);
    }
}

void Append(QarSpecObject& relation, const QarISpecAttrKey_var& key, const QarSpecObject& object)
{
    relation.Require(key);
    relation.SetSpecObject(key, const_cast<QarSpecObject*>(&object));
}
} // namespace

// A sheet tells those who read its table.
void QarZebFoundObjects::NoteRead(const QarBaseUnknown_var& object)
{
    if (!QarZebRunningText::Innermost()) return;
    const QarSpecObject* feature = QarSpecObject::Of(object);
    if (!feature || feature->FindInterface(IID_QarIZebSheet)) return;
    ForEachReader(*feature, [&](QarSpecObject& relation) {
        if (IsInputOf(relation, *feature)) return;
        isAnyKnown_ = true;
        const bool isKnown = HasReference(*feature, relation, &IsRead) || MayFind(relation, *feature);
        if (!isKnown) Append(relation, Key().read, *feature);
    });
}

void QarZebFoundObjects::NoteSearch(const QarBaseUnknown_var& start, const QarUnicodeString& type)
{
    const QarSpecObject* feature = QarSpecObject::Of(start);
    if (!feature) return;
    ForEachReader(*feature, [&](QarSpecObject& relation) {
        isAnyKnown_ = true;
        if (!HasReference(*feature, relation, &IsSearched)) Append(relation, Key().searched, *feature);
        const std::unique_ptr<QarListValQarUnicodeString> types(relation.GetStrings(Key().types));
        if (types && types->Locate(type)) return;
        relation.Require(Key().types);
        relation.SetString(Key().types, type);
    });
}

void QarZebFoundObjects::MarkAllFinders(const QarSpecObject& changed)
{
    std::vector<QarSpecObject*> finders;
    for (const QarSpecObject* place = &changed; place; place = place->Father())
        place->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            const bool isFinder = place == &changed ? IsRead(reference.key)
                                                    : IsSearched(reference.key) && MayFind(*reference.owner, changed);
            if (isFinder && !QarZebRunningText::Changes(*reference.owner)) finders.push_back(reference.owner);
        });
    for (QarSpecObject* finder : finders) {
        const bool hasRead = !QarSpecUpdate::IsOutdated(*finder);
        finder->SetUpToDate(0);
        if (hasRead) QarSpecUpdate::BuildAgain(*finder); // what it finds may follow its own result
    }
}

bool QarZebFoundObjects::HasAny(const QarSpecObject& relation)
{
    const bool hasAny = relation.HasValue(Key().read) || relation.HasValue(Key().searched);
    isAnyKnown_ |= hasAny;
    return hasAny;
}

// Those that can't be updated are read as they are. The update tells of them when they have their own turn.
static void TryToUpdate(QarSpecObject& feature)
{
    try {
        QarSpecUpdate::Update(feature);
    } catch (const QarError::ThrowSmartPtr&) {
    }
}

void QarZebFoundObjects::Update(const QarSpecObject& relation)
{
    QarListValQarBaseUnknown_var found;
    for (int i = 1; i <= relation.GetListSize(Key().read); ++i) found.Append(relation.GetSpecObject(Key().read, i));
    for (int i = 1; i <= relation.GetListSize(Key().searched); ++i) {
        QarStdVisitor visitor(IID_QarISpecObject, found);
        if (const QarIParmPublisher_var start = relation.GetSpecObject(Key().searched, i))
            start->VisitChildren(&visitor, 1);
    }
    for (const QarBaseUnknown_var& object : found)
        if (QarSpecObject* feature = QarSpecObject::Of(object);
            feature && feature != &relation && !feature->IsNull() && !QarSpecUpdate::IsUpToDate(*feature))
            TryToUpdate(*feature);
}

void QarZebFoundObjects::Forget(QarSpecObject& relation)
{
    for (const QarISpecAttrKey_var& key : {Key().read, Key().searched, Key().types})
        if (relation.HasValue(key)) relation.ClearValue(key);
}

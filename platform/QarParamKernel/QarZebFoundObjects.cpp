#include "QarZebFoundObjects.h"

#include "QarIParmPublisher.h"
#include "QarIZebSheet.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarStdVisitor.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"

#include <algorithm>

namespace
{
struct Keys {
    const QarISpecAttrKey_var read = QarSpecAttrKey::Get("foundObjects", TCList, TCReference),
                              searched = QarSpecAttrKey::Get("searchedObjects", TCList, TCReference);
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

bool IsInput(const QarISpecAttrKey* key) { return QARZEB_SPECKEY_relparamin == key; }
bool IsRead(const QarISpecAttrKey* key) { return Key().read == key; }
bool IsSearched(const QarISpecAttrKey* key) { return Key().searched == key; }

// Whether the object belongs to the relation, or to what that has searched.
bool IsBelowKnown(const QarSpecObject& object, const QarSpecObject& relation)
{
    for (const QarSpecObject* place = &object; place; place = place->Father())
        if (place == &relation || HasReference(*place, relation, &IsSearched)) return true;
    return false;
}

template <class Test>
void Note(const QarSpecObject& object, const QarISpecAttrKey_var& key, Test isKnown)
{
    for (const QarZebRunningText* text = QarZebRunningText::Innermost(); text; text = text->Caller()) {
        QarSpecObject* relation = QarSpecObject::Of(&text->Object());
        if (!relation || relation->Container() != object.Container()) continue;
        if (isKnown(*relation) || IsBelowKnown(object, *relation) || !Follows(*relation)) continue;
        relation->Require(key);
        relation->SetSpecObject(key, const_cast<QarSpecObject*>(&object));
    }
}
} // namespace

// A sheet tells those who read its table.
void QarZebFoundObjects::NoteRead(const QarBaseUnknown_var& object)
{
    if (!QarZebRunningText::Innermost()) return;
    const QarSpecObject* feature = QarSpecObject::Of(object);
    if (!feature || feature->FindInterface(IID_QarIZebSheet)) return;
    Note(*feature, Key().read, [&](const QarSpecObject& relation) {
        return HasReference(*feature, relation, &IsInput) || HasReference(*feature, relation, &IsRead);
    });
}

void QarZebFoundObjects::NoteSearch(const QarBaseUnknown_var& start)
{
    if (const QarSpecObject* feature = QarSpecObject::Of(start))
        Note(*feature, Key().searched, [](const QarSpecObject&) { return false; });
}

void QarZebFoundObjects::MarkFinders(const QarSpecObject& changed)
{
    for (const QarSpecObject* place = &changed; place; place = place->Father())
        place->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            const bool isFinder = IsSearched(reference.key) || (place == &changed && IsRead(reference.key));
            if (isFinder && !QarZebRunningText::Changes(*reference.owner)) reference.owner->SetUpToDate(0);
        });
}

bool QarZebFoundObjects::HasAny(const QarSpecObject& relation)
{
    return relation.HasValue(Key().read) || relation.HasValue(Key().searched);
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
            QarSpecUpdate::Update(*feature);
}

void QarZebFoundObjects::Forget(QarSpecObject& relation)
{
    for (const QarISpecAttrKey_var& key : {Key().read, Key().searched})
        if (relation.HasValue(key)) relation.ClearValue(key);
}

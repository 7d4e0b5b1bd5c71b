#include "QarZebFoundObjects.h"

#include "QarError.h"
#include "QarIInstance.h"
#include "QarIParmPublisher.h"
#include "QarIType.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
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
#include <unordered_set>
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

bool (*isRepeatable)(const QarSpecObject& rule) = nullptr;

bool IsFormula(const QarSpecObject& relation) { return relation.IsSubTypeOf("RelationExpFct"); }
bool IsCheck(const QarSpecObject& relation) { return relation.IsSubTypeOf("RelationExpCtr"); }
bool IsRule(const QarSpecObject& relation) { return relation.IsSubTypeOf("RelationExpPg"); }
bool Follows(const QarSpecObject& relation)
{
    return IsFormula(relation) || IsCheck(relation) || (IsRule(relation) && isRepeatable && isRepeatable(relation));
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
bool IsOutput(const QarISpecAttrKey* key) { return QARZEB_SPECKEY_relparamout == key; }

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

// Calls `note` for each formula, check and rule in the document of the object whose text runs now.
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

// A relation doesn't follow itself.
template <class Visitor>
static void ForEachFinder(const QarSpecObject& object, Visitor visit)
{
    const auto isItself = [&](const QarSpecObject& owner) { return &owner == &object || &owner == object.Father(); };
    for (const QarSpecObject* place = &object; place; place = place->Father())
        place->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            QarSpecObject& owner = *reference.owner;
            const bool isFinder =
                place == &object ? IsRead(reference.key) : IsSearched(reference.key) && MayFind(owner, object);
            if (isFinder && !isItself(owner) && !QarZebRunningText::Changes(owner)) visit(owner);
        });
}

void QarZebFoundObjects::MarkAllFinders(const QarSpecObject& changed)
{
    std::vector<QarSpecObject*> finders;
    ForEachFinder(changed, [&](QarSpecObject& finder) { finders.push_back(&finder); });
    for (QarSpecObject* finder : finders) QarSpecUpdate::MarkAgain(*finder); // what it finds may follow its own result
}

bool QarZebFoundObjects::HasAny(const QarSpecObject& relation)
{
    const bool hasAny = relation.HasValue(Key().read) || relation.HasValue(Key().searched);
    isAnyKnown_ |= hasAny;
    return hasAny;
}

// Checks that depend on what finds them

namespace
{
// What the present update has found out.
struct Turns {
    unsigned update = 0;
    std::unordered_set<const QarSpecObject*> begun{}; // relations that have found others
    std::unordered_set<const QarSpecObject*> done{};  // checks
    // Checks that have failed before, and depend on a search that is made again. They count as fulfilled until they
    // have had their turn. Else they would be found as failed, and fail for that reason.
    std::unordered_set<const QarSpecObject*> awaited{};
};

Turns& PresentTurns()
{
    static auto& turns = *new Turns;
    if (turns.update != QarSpecUpdate::Number()) turns = {QarSpecUpdate::Number()};
    return turns;
}

bool IsFailedCheck(const QarSpecObject* check)
{
    if (!IsCheck(*check)) return false;
    const QarIZebRelation_var relation = const_cast<QarSpecObject*>(check);
    const QarIZebParm_var result = check->GetSpecObject(QARZEB_SPECKEY_result);
    return relation && relation->IsActivated() && result && !(result->IsSet() && result->Value()->AsBoolean());
}

// Also through what others find.
std::unordered_set<QarSpecObject*> AllBehind(QarSpecObject& relation)
{
    std::unordered_set<QarSpecObject*> behind{&relation};
    std::vector<QarSpecObject*> waiting{&relation};
    const auto add = [&](QarSpecObject& next) {
        if (behind.insert(&next).second) waiting.push_back(&next);
    };
    while (!waiting.empty()) {
        QarSpecObject& next = *waiting.back();
        waiting.pop_back();
        for (QarSpecObject* dependent : QarSpecUpdate::Dependents(next)) add(*dependent);
        ForEachFinder(next, add);
    }
    return behind;
}
} // namespace

bool QarZebFoundObjects::CountsAsFulfilled(const QarBaseUnknown_var& check)
{
    const QarBaseUnknown* running = QarZebRunningText::RunningByItself();
    const bool isItself = running && running->Identity() == check->Identity();
    return isItself ||
           (isAnyKnown_ && QarSpecUpdate::IsUnderWay() && PresentTurns().awaited.contains(QarSpecObject::Of(check)));
}

void QarZebFoundObjects::EndTurn(const QarSpecObject& check)
{
    if (!isAnyKnown_ || !QarSpecUpdate::IsUnderWay()) return;
    PresentTurns().done.insert(&check);
    if (PresentTurns().awaited.erase(&check) && IsFailedCheck(&check)) MarkAllFinders(check);
}

// Those that can't be updated are read as they are. The update tells of them when they have their own turn.
static void TryToUpdate(QarSpecObject& feature)
{
    try {
        QarSpecUpdate::Update(feature);
    } catch (const QarError::ThrowSmartPtr&) {
    }
}

static QarListValQarBaseUnknown_var FoundBy(const QarSpecObject& relation)
{
    QarListValQarBaseUnknown_var found;
    for (int i = 1; i <= relation.GetListSize(Key().read); ++i) found.Append(relation.GetSpecObject(Key().read, i));
    for (int i = 1; i <= relation.GetListSize(Key().searched); ++i) {
        QarStdVisitor visitor(IID_QarISpecObject, found);
        if (const QarIParmPublisher_var start = relation.GetSpecObject(Key().searched, i))
            start->VisitChildren(&visitor, 1);
    }
    return found;
}

void QarZebFoundObjects::Update(QarSpecObject& relation)
{
    if (!HasAny(relation)) return;
    const bool isFirst = PresentTurns().begun.insert(&relation).second;
    const std::unordered_set<QarSpecObject*> behind = isFirst ? AllBehind(relation) : std::unordered_set{&relation};
    for (const QarBaseUnknown_var& object : FoundBy(relation))
        if (QarSpecObject* feature = QarSpecObject::Of(object);
            feature && !behind.contains(feature) && !feature->IsNull() && !QarSpecUpdate::IsUpToDate(*feature))
            TryToUpdate(*feature);
    if (!isFirst || !QarSpecUpdate::IsOutdated(relation)) return;
    for (QarSpecObject* check : behind)
        if (IsFailedCheck(check) && !PresentTurns().done.contains(check) && PresentTurns().awaited.insert(check).second)
            check->SetUpToDate(0);
}

void QarZebFoundObjects::LeaveEchoToUpdate(QarSpecObject& relation)
{
    if (QarSpecUpdate::IsUnderWay() || !HasAny(relation)) return;
    if (std::ranges::any_of(AllBehind(relation), &IsFailedCheck)) relation.SetUpToDate(0);
}

bool QarZebFoundObjects::IsOwnResult(const QarBaseUnknown_var& object)
{
    const QarBaseUnknown* running = QarZebRunningText::RunningByItself();
    const QarSpecObject* feature = running ? QarSpecObject::Of(object) : nullptr;
    const QarSpecObject* relation = feature ? QarSpecObject::Of(running) : nullptr;
    return relation && HasReference(*feature, *relation, &IsOutput) && !SearchingRule::HasSet(*relation, object);
}

void QarZebFoundObjects::SetRuleTest(bool (*test)(const QarSpecObject& rule)) { isRepeatable = test; }

void QarZebFoundObjects::Forget(QarSpecObject& relation)
{
    for (const QarISpecAttrKey_var& key : {Key().read, Key().searched, Key().types})
        if (relation.HasValue(key)) relation.ClearValue(key);
}

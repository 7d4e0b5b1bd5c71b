/*
 * Lets formulas, checks and repeatable rules follow objects that no input of theirs names. While a
 * text runs, NoteRead and NoteSearch enter what it reads and where it searches in lists of its
 * relation. When an object changes, AddFinders goes the other way, from the incoming references of
 * the object and its fathers back to those relations, which are then marked again. Update brings
 * what a relation has found up to date before the relation itself is built. Where a relation
 * depends on itself, DoubtEcho opens a reading for each failed check behind it, and EndRound
 * closes it after the check's turn.
 */
#include "QarZebFoundObjects.h"

#include "QarContainer.h"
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
#include <any>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace
{
// The first two lists hold references, so an object can tell its finders by its incoming
// references. The third holds mere names, and they aren't paired with the starts: a type searched
// below one start counts below the relation's other starts too.
struct Keys {
    const QarISpecAttrKey_var read = QarSpecAttrKey::Get("foundObjects", TCList, TCReference),
                              searched = QarSpecAttrKey::Get("searchedObjects", TCList, TCReference),
                              types = QarSpecAttrKey::Get("searchedTypes", TCList, TCText);
};

const Keys& Key()
{
    // Made at the first call and never destroyed, so that code which runs while the process ends
    // can still use the keys.
    static const auto& keys = *new Keys;
    return keys;
}

// Null until SetRuleTest hands a test over. Until then no rule is followed, only formulas and
// checks.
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
        // The callback can't stop the walk, so the result is gathered with |=. A plain assignment
        // would let a later reference wipe out a hit.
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
    // Lists of attributes count from 1. Going down asks for the size just once.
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
    // A parameter also matches by the type of its value, not only by the interfaces that it
    // supports.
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
    // Stays true on the way up, since the wanted type and the start of the search may be met on
    // different levels. If a search below A looks for the type of B, and the object C lies in B,
    // then C itself doesn't match, B does, and the reference is found at A, the father of B.
    bool isWanted = false;
    for (const QarSpecObject* place = &object; place->Father(); place = place->Father()) {
        isWanted = isWanted || LooksFor(relation, *place);
        if (isWanted && HasReference(*place->Father(), relation, &IsSearched)) return true;
    }
    return false;
}

// Calls `note` for each formula, check and rule whose text runs now.
template <class Note>
void ForEachReader(const QarSpecObject& object, Note note)
{
    // Callers are included, because the result of a text also depends on what the texts called by
    // it read.
    for (const QarZebRunningText* text = QarZebRunningText::Innermost(); text; text = text->Caller()) {
        QarSpecObject* relation = QarSpecObject::Of(&text->Object());
        if (relation && relation != &object && relation->Container() && object.Container() && Follows(*relation))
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
    // What the present search has come to needs no note of its own: the start and the type noted
    // by NoteSearch cover it.
    if (!feature || Search::LooksAt(*feature) || feature->FindInterface(IID_QarIZebSheet)) return;
    ForEachReader(*feature, [&](QarSpecObject& relation) {
        if (IsInputOf(relation, *feature)) return;
        // Set even if this read is noted already. The flag opens the way for MarkFinders,
        // NoteEvaluation and DoubtEcho, and it is never taken back.
        isAnyKnown_ = true;
        // Keeps the list short and free of duplicates, however often a text reads the object.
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
        // Ends the turn of this relation only; callers further out still get theirs. Each name
        // stands in the list once.
        if (types && types->Locate(type)) return;
        relation.Require(Key().types);
        relation.SetString(Key().types, type);
    });
}

// A relation that searches below itself doesn't note that.
QarZebFoundObjects::Search::Search(const QarBaseUnknown_var& start, const QarUnicodeString& type)
    : text_(QarZebRunningText::Innermost()), start_(QarSpecObject::Of(start)), outer_(innermost_)
{
    NoteSearch(start, type);
    // Without a start, ComeTo leaves present_ null, and NoteRead notes the objects one by one.
    if (start_ && QarZebRunningText::Changes(*start_)) start_ = nullptr;
    innermost_ = this;
}

// Publishers may also show what isn't below them.
void QarZebFoundObjects::Search::ComeTo(const QarBaseUnknown_var& object)
{
    if (!innermost_ || !innermost_->start_) return;
    const QarSpecObject* feature = QarSpecObject::Of(object);
    // Begins at the father, so the start doesn't count as being below itself.
    const QarSpecObject* place = feature ? feature->Father() : nullptr;
    while (place && place != innermost_->start_) place = place->Father();
    // Null for an object from elsewhere. The noted search wouldn't lead back from it, so NoteRead
    // has to note it by itself.
    innermost_->present_ = place ? feature : nullptr;
}

bool QarZebFoundObjects::Search::LooksAt(const QarSpecObject& object)
{
    // The text must be the one that began the search. One that it calls meanwhile has noted no
    // search, so its reads have to be noted.
    return innermost_ && innermost_->present_ == &object && innermost_->text_ == QarZebRunningText::Innermost();
}

namespace
{
bool AreInOneDocument(const QarSpecObject& one, const QarSpecObject& other)
{
    // Features without a container all answer null, and so count as being in one document.
    const auto documentOf = [](const QarSpecObject& feature) {
        return feature.Container() ? feature.Container()->GetDocument() : nullptr;
    };
    return documentOf(one) == documentOf(other);
}

// In the order in which they are found.
struct Features {
    std::vector<QarSpecObject*> row{};
    std::unordered_set<const QarSpecObject*> known{};
    std::unordered_set<const QarSpecObject*> places{}; // all who search below these are known

    void Add(QarSpecObject& feature)
    {
        // `known` keeps out duplicates, `row` keeps the order.
        if (known.insert(&feature).second) row.push_back(&feature);
    }
};

// Whether the relation, which searches below the place, looks for the object or one to which it belongs.
bool FindsBelow(const QarSpecObject& place, const QarSpecObject& relation, const QarSpecObject& object)
{
    // The place has to be the object or one of its fathers, or the loop would run past the top.
    // The place itself is never tested for the type, as a search finds only what is below its
    // start.
    const QarSpecObject* found = &object;
    while (found != &place && !LooksFor(relation, *found)) found = found->Father();
    return found != &place;
}

// Those that have found the object. A relation doesn't follow itself.
void AddFinders(const QarSpecObject& object, Features& finders)
{
    // On the object itself only reads count, on its fathers only searches. A search that starts at
    // the object doesn't find it.
    for (const QarSpecObject* place = &object; place; place = place->Father()) {
        const bool isItself = place == &object;
        if (!isItself && finders.places.contains(place)) continue;
        // A place is closed only when a walk meets no unknown searcher there. If a relation looks
        // for checks below P and the first object is none, the relation stays unknown and P open,
        // so a check that comes next can still add it. The walk after that finds it known and
        // closes P.
        bool areAllKnown = !isItself;
        place->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            QarSpecObject& owner = *reference.owner;
            const bool mayBeFinder = isItself ? IsRead(reference.key) : IsSearched(reference.key);
            if (!mayBeFinder || finders.known.contains(&owner)) return;
            areAllKnown = false;
            // What lies directly below a relation is treated as its own, like the relation itself.
            if (&owner == &object || &owner == object.Father()) return;
            if ((isItself || FindsBelow(*place, owner, object)) && !QarZebRunningText::Changes(owner))
                finders.Add(owner);
        });
        if (areAllKnown) finders.places.insert(place);
    }
}
} // namespace

void QarZebFoundObjects::MarkAllFinders(const QarSpecObject& changed)
{
    // The finders are collected before the first one is marked, so the walk over the references is
    // over by then.
    Features finders;
    AddFinders(changed, finders);
    for (QarSpecObject* finder : finders.row) QarSpecUpdate::MarkAgain(*finder); // what it finds may follow its result
}

// Also those that search for something else there: what the undo has deleted tells no more what it was.
void QarZebFoundObjects::MarkFindersElsewhere(const std::vector<QarSpecObject*>& takenBack)
{
    if (!isAnyKnown_) return;
    Features finders;
    const auto addThose = [&](const QarSpecObject& object, bool (*haveFound)(const QarISpecAttrKey*)) {
        object.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            if (haveFound(reference.key) && !AreInOneDocument(*reference.owner, object)) finders.Add(*reference.owner);
        });
    };
    for (const QarSpecObject* feature : takenBack) {
        addThose(*feature, &IsRead);
        // Stops at the first place visited before: that earlier climb went on to the top, so the
        // searches above are in already. Here `places` just means visited, unlike in AddFinders.
        for (const QarSpecObject* place = feature; place && finders.places.insert(place).second;
             place = place->Father())
            addThose(*place, &IsSearched);
    }
    for (QarSpecObject* finder : finders.row) QarSpecUpdate::MarkAgain(*finder);
}

bool QarZebFoundObjects::HasAny(const QarSpecObject& relation)
{
    const bool hasAny = relation.HasValue(Key().read) || relation.HasValue(Key().searched);
    // Relations of an opened document bring their lists along without any text having run. Unless
    // the flag is set here, MarkFinders would pass them over.
    isAnyKnown_ |= hasAny;
    return hasAny;
}

// Checks that depend on what finds them

bool QarZebFoundObjects::IsFailedCheck(const QarSpecObject& relation)
{
    if (!IsCheck(relation)) return false;
    const QarIZebRelation_var check = const_cast<QarSpecObject*>(&relation);
    const QarIZebParm_var result = relation.GetSpecObject(QARZEB_SPECKEY_result);
    // A result that isn't set counts as failed. A check that is switched off or has no result
    // doesn't.
    return check && check->IsActivated() && result && !(result->IsSet() && result->Value()->AsBoolean());
}

namespace
{
// Also through what others find. The relation is among them if it depends on itself.
Features AllBehind(QarSpecObject& relation)
{
    Features behind;
    const auto addThoseBehind = [&](QarSpecObject& feature) {
        for (QarSpecObject* dependent : QarSpecUpdate::Dependents(feature)) behind.Add(*dependent);
        AddFinders(feature, behind);
    };
    // The relation itself isn't put in at the start. If it turns up in `known` at the end,
    // something behind it leads back to it, and that is how callers recognise a loop.
    addThoseBehind(relation);
    // Goes by index because `row` grows meanwhile, which would invalidate iterators. It ends even
    // in a loop, since Add takes each feature once.
    for (std::size_t i = 0; i < behind.row.size(); ++i) addThoseBehind(*behind.row[i]);
    return behind;
}

// A failed check that reads as fulfilled in the present update, until its result counts.
struct Reading {
    QarVar<QarSpecObject> check;
    // Stays true for the rest of the update: the entry remains, so try_emplace in DoubtEcho can't
    // open it again. Each check is thus doubted at most once in an update, which keeps a loop from
    // going round forever.
    bool hasEnded = false;

    // A failed update is a turn as well; otherwise the reading of a check that can't be built
    // would stay open.
    bool HasHadTurn() const { return QarSpecUpdate::IsUpToDate(*check) || QarSpecUpdate::HasFailed(*check); }
};
using Readings = std::unordered_map<const QarSpecObject*, Reading>;

Readings& PresentReadings()
{
    // The notes must hold these readings or nothing, as any_cast answers null for another type.
    std::any& notes = QarSpecUpdate::Notes();
    if (!notes.has_value()) notes.emplace<Readings>();
    return *std::any_cast<Readings>(&notes);
}

// Whether a text that runs now reads the object because it has found it. One that names it comes behind it.
bool IsFoundNow(const QarSpecObject& object)
{
    bool isFound = false;
    ForEachReader(object, [&](const QarSpecObject& relation) {
        isFound |= HasReference(object, relation, &IsRead) || MayFind(relation, object);
    });
    return isFound;
}
} // namespace

bool QarZebFoundObjects::CountsAsFulfilled(const QarBaseUnknown_var& check)
{
    const QarBaseUnknown* running = QarZebRunningText::RunningByItself();
    // A check whose own text is running reads itself as fulfilled, whether or not an update is
    // under way.
    if (running && running->Identity() == check->Identity()) return true;
    // Readings belong to an update, so this has to be asked before PresentReadings.
    if (!QarSpecUpdate::IsUnderWay()) return false;
    const auto reading = PresentReadings().find(QarSpecObject::Of(check));
    return reading != PresentReadings().end() && !reading->second.hasEnded && IsFoundNow(*reading->second.check);
}

bool QarZebFoundObjects::DoubtEcho(QarSpecObject& relation)
{
    if (!isAnyKnown_) return false;
    const Features behind = AllBehind(relation);
    // The relation isn't behind itself, so no failure can be an echo of its former result.
    if (!behind.known.contains(&relation)) return false;
    bool isAnyFailed = false;
    for (QarSpecObject* check : behind.row) {
        if (!IsFailedCheck(*check)) continue;
        isAnyFailed = true;
        // Within an update the finders are marked only when the check is doubted for the first
        // time. Outside there are no readings to remember that, so they are marked each time.
        if (!QarSpecUpdate::IsUnderWay() || PresentReadings().try_emplace(check, Reading{check}).second)
            MarkAllFinders(*check);
    }
    return isAnyFailed;
}

bool QarZebFoundObjects::EndRound()
{
    std::vector<QarSpecObject*> failed;
    for (auto& [feature, reading] : PresentReadings()) {
        // Checks that still wait for their turn keep their reading for a later round.
        if (reading.hasEnded || !reading.HasHadTurn()) continue;
        reading.hasEnded = true;
        // Who has read a fulfilled check as fulfilled was right, so only failures send finders
        // searching again.
        if (IsFailedCheck(*reading.check)) failed.push_back(reading.check);
    }
    // Comes after the loop, when each reading due has ended: whoever searches again now gets the
    // true results.
    for (const QarSpecObject* check : failed) MarkAllFinders(*check);
    return !failed.empty();
}

// The initialiser hands over the hooks while the library loads; the value itself serves for
// nothing else.
[[maybe_unused]] static const bool handedOver = [] {
    QarSpecUpdate::SetRoundHook(&QarZebFoundObjects::EndRound);
    QarSpecUpdate::SetFinderHook(&QarZebFoundObjects::MarkFindersElsewhere);
    return true;
}();

// Those that can't be updated are read as they are. The update tells of them when they have their own turn.
static void TryToUpdate(QarSpecObject& feature)
{
    // Only this kind of error is held back. Others pass through to the caller of Update.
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
        // Takes what is below the start now, whatever its type, so objects made since the last run
        // are brought up to date as well.
        QarStdVisitor visitor(IID_QarISpecObject, found);
        if (const QarIParmPublisher_var start = relation.GetSpecObject(Key().searched, i))
            start->VisitChildren(&visitor, 1);
    }
    return found;
}

void QarZebFoundObjects::Update(QarSpecObject& relation)
{
    if (!HasAny(relation)) return;
    Features behind = AllBehind(relation);
    const bool isInLoop = behind.known.contains(&relation);
    // What is behind the relation would need its new result first, so neither that nor the
    // relation itself is updated here.
    behind.Add(relation);
    for (const QarBaseUnknown_var& object : FoundBy(relation))
        if (QarSpecObject* feature = QarSpecObject::Of(object);
            feature && !behind.known.contains(feature) && !feature->IsNull() && !QarSpecUpdate::IsUpToDate(*feature))
            TryToUpdate(*feature);
    // Has to happen before the relation runs, so that it already reads the failed checks behind it
    // as fulfilled.
    if (isInLoop && QarSpecUpdate::IsOutdated(relation)) DoubtEcho(relation);
}

bool QarZebFoundObjects::IsOwnResult(const QarBaseUnknown_var& object)
{
    const QarBaseUnknown* running = QarZebRunningText::RunningByItself();
    const QarSpecObject* feature = running ? QarSpecObject::Of(object) : nullptr;
    const QarSpecObject* relation = feature ? QarSpecObject::Of(running) : nullptr;
    // Without a SearchingRule for this relation, as with a formula, HasSet is false and an output
    // stays its own result.
    return relation && HasReference(*feature, *relation, &IsOutput) && !SearchingRule::HasSet(*relation, object);
}

void QarZebFoundObjects::SetRuleTest(bool (*test)(const QarSpecObject& rule)) { isRepeatable = test; }

void QarZebFoundObjects::Forget(QarSpecObject& relation)
{
    // isAnyKnown_ stays as it is, since other relations may still have lists.
    for (const QarISpecAttrKey_var& key : {Key().read, Key().searched, Key().types})
        if (relation.HasValue(key)) relation.ClearValue(key);
}

/*
 * Finds the relations next to a parameter or a relation: those that write it, and those that read
 * what it writes. The QarZeb...Of functions return whole lists, while Drivers and Dependents hand
 * out one relation for each call of Next, until null. Both keep a list of work that grows on the
 * way, Drivers by items of lists and inputs of called relations, Dependents by features that stand
 * for what was written. Sets of what was already opened or added end the walk where things refer
 * to each other in a circle. The same relation can come more than once from either.
 */
#include "QarZebRelationNeighbours.h"

#include "QarDuvList.h"
#include "QarIJuxAction.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebLinkedRelations.h"
#include "QarZebProxy.h"
#include "QarZebRelation.h"
#include "QarZebSpecKeys.h"

#include <algorithm>

using References = QarIncomingReferences;

namespace
{
// The cast relies on FindInterface being asked for just this class. Callers take null as "no
// relation".
QarZebRelation* RelationOf(const QarBaseUnknown* object)
{
    return object ? static_cast<QarZebRelation*>(object->FindInterface(IID_QarZebRelation)) : nullptr;
}

// What other features refer to when they use the parameter.
const QarSpecObject* FeatureBehind(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = QarZebRelation::FeatureBehind(parameter);
    return QarSpecObject::Of(feature);
}

QarIZebParm_var OwnParameter(const QarZebRelation& relation, const QarISpecAttrKey_var& key)
{
    const QarSpecObject* feature = QarSpecObject::Of(&relation);
    return feature ? feature->GetSpecObject(key) : QarISpecObject_var();
}

// Whether texts that read the relation as an object can ask for the result of its last evaluation, as of a check.
bool TellsOfResult(const QarZebRelation& relation)
{
    return std::ranges::any_of(QarZebResultKeys, [&](const auto* key) { return !!OwnParameter(relation, *key); });
}

// Compares the features behind the parameters, since the list comes as a feature here.
bool ChangesList(const QarZebRelation& relation, const QarSpecObject* list)
{
    const QarListValQarBaseUnknown_var changed = relation.ChangedLists();
    return std::ranges::any_of(changed, [&](const QarIZebParm_var& each) { return FeatureBehind(each) == list; });
}

// Also of one that isn't there now.
bool IsList(const QarSpecObject& feature)
{
    // The cast only serves the conversion, and nothing is changed through it. A feature that isn't
    // a parameter gives null and so is no list.
    const QarIZebParm_var parameter = const_cast<QarSpecObject*>(&feature);
    return parameter && parameter->Type()->IsaKindOf(QarParmDictionary::ListType);
}

// Those that do something with the feature, also in other documents, which refer to a proxy of it, and through its
// publication. One may come twice.
template <class Test>
void FindUsers(const QarSpecObject* feature, References::Role role, Test doesIt, std::vector<QarZebRelation*>& found)
{
    // Results of an earlier search are dropped, so whatever is to be added must be added after
    // this call.
    found.clear();
    std::vector<const QarSpecObject*> same;
    if (feature) same.push_back(feature);
    // The answer is wider than what is found: a relation whose text can't be read yet isn't
    // listed, but it still counts as one that may do it.
    const auto mayDoIt = [&](QarZebRelation& relation, bool isOutput) {
        const bool does = doesIt(relation, isOutput);
        if (does) found.push_back(&relation);
        return does || !relation.CanBeEvaluated(); // it may do so once its text can be read
    };
    // Goes by index because the callback appends proxies while the loop runs. If P is a proxy of F
    // and Q one of P, the list grows from F to F, P and then F, P, Q, and each is searched once.
    for (std::size_t i = 0; i < same.size(); ++i)
        same[i]->References().ForEach(role, [&](const References::Reference& reference) {
            // An input matters only if it is a list, because a relation can change or empty a list
            // that it merely has as input.
            const bool isOutput = reference.key == QARZEB_SPECKEY_relparamout;
            if (isOutput || (reference.key == QARZEB_SPECKEY_relparamin && IsList(*same[i]))) {
                QarZebRelation* relation = RelationOf(reference.owner);
                return !relation || mayDoIt(*relation, isOutput);
            }
            const bool isProxy = QarZebProxy::TargetKey() == reference.key;
            if (isProxy && std::ranges::find(same, reference.owner) == same.end()) same.push_back(reference.owner);
            return isProxy;
        });
    // With the role Emptier the answer is true even for a user that doesn't empty the list. Only
    // with Writer can it be false.
    QarZebLinkedRelations::ForEachWriter(feature, [&](QarZebRelation& user) {
        const bool does = mayDoIt(user, QarZebRelation::IsOutput(user, const_cast<QarSpecObject*>(feature)));
        return does || role != References::Writer; // it may still write it in another way
    });
}

// Those that set an activity as an attribute of its relation.
void FindSwitches(const QarSpecObject* activity, std::vector<QarZebRelation*>& writers)
{
    // Such writers refer to the whole relation as an input and not to its activity. So the search
    // starts at the father, once it is clear that the feature is the activity and not another
    // attribute.
    const QarSpecObject* owner = activity ? activity->Father() : nullptr;
    const QarZebRelation* switched = RelationOf(owner);
    if (!switched || FeatureBehind(OwnParameter(*switched, QARZEB_SPECKEY_relactive)) != activity) return;
    owner->References().ForEach([&](const References::Reference& reference) {
        QarZebRelation* reader = reference.key == QARZEB_SPECKEY_relparamin ? RelationOf(reference.owner) : nullptr;
        if (reader && reader->Switches(*owner)) writers.push_back(reader);
    });
}

// Those that write it.
void FindWriters(const QarSpecObject* feature, std::vector<QarZebRelation*>& writers)
{
    const auto writes = [&](const QarZebRelation& relation, bool isOutput) {
        return isOutput || ChangesList(relation, feature);
    };
    // This must come first, as it clears the list to which FindSwitches appends.
    FindUsers(feature, References::Writer, writes, writers);
    FindSwitches(feature, writers);
}
} // namespace

std::vector<QarZebRelation*> QarZebWritersOf(const QarIZebParm_var& parameter)
{
    std::vector<QarZebRelation*> writers;
    if (parameter) FindWriters(FeatureBehind(parameter), writers);
    // Inserting fails for a relation that was seen before, so A, B, A becomes A, B. The first of
    // each stays in its place.
    std::unordered_set<const QarZebRelation*> known;
    std::erase_if(writers, [&](const QarZebRelation* writer) { return !known.insert(writer).second; });
    return writers;
}

// Unlike in QarZebWritersOf, duplicates are kept here.
std::vector<QarZebRelation*> QarZebEmptiersOf(const QarSpecObject& list)
{
    std::vector<QarZebRelation*> emptiers;
    const auto empties = [&](const QarZebRelation& relation, bool) { return relation.Empties(list); };
    FindUsers(&list, References::Emptier, empties, emptiers);
    return emptiers;
}

std::vector<QarZebRelation*> QarZebAllWritersOf(const QarIZebParm_var& parameter)
{
    std::vector<QarZebRelation*> writers = QarZebWritersOf(parameter);
    const auto isIt = [&](const QarIZebParm_var& changed) { return QarZebRelation::AreSame(changed, parameter); };
    // A relation may also change what it has as an input, so the readers are searched for those.
    // They can come repeatedly, hence the look into the list before one is added.
    for (QarZebRelationNeighbours::Dependents readers(parameter); QarZebRelation* reader = readers.Next();) {
        const bool isKnown = std::ranges::find(writers, reader) != writers.end();
        if (!isKnown && std::ranges::any_of(reader->ChangedInputs(), isIt)) writers.push_back(reader);
    }
    return writers;
}

// Drivers

QarZebRelationNeighbours::Drivers::Drivers(const QarZebRelation& relation, bool ofInputs, bool ofActivity)
    : reader_(&relation)
{
    // Without ofInputs this stays null, which NextRead checks. The activity is kept apart, to be
    // read after all else.
    if (ofInputs) inputs_ = relation.InParameters();
    if (ofActivity) last_ = OwnParameter(relation, QARZEB_SPECKEY_relactive);
}

// A parameter knows who drives it now. Others that write it are asleep, or about to drive it, or only change a list.
QarZebRelation* QarZebRelationNeighbours::Drivers::Next()
{
    // The writers of the last thing read are handed out before the next is read. If D drives a
    // parameter that D and E write, the calls give D as the driver, then D and E from the list.
    for (;;) {
        if (writer_ < writers_.size()) return writers_[writer_++];
        const QarBaseUnknown_var read = NextRead();
        if (!read) return nullptr;
        const QarIZebParm_var parameter = read;
        FindWriters(parameter ? FeatureBehind(parameter) : QarSpecObject::Of(read), writers_);
        writer_ = 0;
        const QarIParmValuator_var driver = parameter ? QarZebDriverOf(*parameter) : QarIParmValuator_var();
        if (QarZebRelation* relation = RelationOf(driver)) return relation;
        QarBaseUnknown_var object = read;
        if (parameter && QarZebRelation::UnderlyingSpec(parameter, object)) continue;
        // The inputs of a called relation are read later, even if it has no result to ask for and
        // isn't returned itself.
        if (QarZebRelation* relation = RelationOf(object)) {
            ReadInputsOf(*relation);
            if (TellsOfResult(*relation)) return relation;
        }
    }
}

void QarZebRelationNeighbours::Drivers::ReadInputsOf(const QarZebRelation& called)
{
    // The identity is noted at the first visit, so actions that call each other are opened once
    // and the walk ends.
    if (!called.IsCalled() || !opened_.insert(called.Identity()).second) return;
    for (const QarBaseUnknown_var& input : *called.InParameters())
        if (called.DoCallersRead(input)) called_.push_back(input);
}

QarBaseUnknown_var QarZebRelationNeighbours::Drivers::NextRead()
{
    // Takes the items of the list opened last, then inputs of called relations, then own inputs,
    // and the activity at the end.
    QarBaseUnknown_var read;
    while (!read && !lists_.empty()) {
        auto& [list, item] = lists_.back();
        const auto* stored = QarCast<QarDuvList>(list->GetImpl());
        // Zero means that the list is done. With two items in a list of another class, the index
        // goes 0, 1, 2, 0, and the list is dropped. A stored list may skip items that nothing can
        // drive.
        item = stored ? stored->NextThatMayBeDriven(item) : item < list->GetSize() ? item + 1 : 0;
        if (item)
            read = QarTake(list->GetItem(item));
        else
            lists_.pop_back();
    }
    if (!read && !called_.empty()) {
        read = std::move(called_.back());
        called_.pop_back();
    }
    // The index is raised before use, as lists count from 1. Inputs that the relation only fills
    // are passed over.
    while (!read && inputs_ && input_ < inputs_->Size())
        if (const QarBaseUnknown_var& input = (*inputs_)[++input_]; !reader_->OnlyFillsInput(input)) read = input;
    // The exchange leaves null behind, so the activity comes once and the call after it can end
    // the walk.
    if (!read) read = std::exchange(last_, NULL_var);
    const QarIList_var list = QarZebExprServices::ObjectIn(read);
    // The list itself is returned now and its items follow with the next calls. One that contains
    // itself isn't opened again.
    if (list && opened_.insert(list->Identity()).second) lists_.push_back({list, 0});
    return read;
}

// Dependents

QarZebRelationNeighbours::Dependents::Dependents(const QarZebRelation& relation, Switches switches)
    : switches_(switches)
{
    for (const QarIZebParm_var output : *relation.OutParameters()) Add(output);
    // Must run before the changed lists are added below, because those keep the tie that Add gave
    // them.
    if (relation.ComputesOutput())
        for (Written& output : written_) output.tie = Tie::Value; // also of a list, which never keeps items
    for (const QarIZebParm_var list : relation.ChangedLists()) Add(list);
    for (const QarISpecAttrKey_var* key : QarZebResultKeys) Add(OwnParameter(relation, *key));
    if (TellsOfResult(relation)) written_.push_back({QarSpecObject::Of(&relation), Tie::Object});
    outputs_ = written_.size();
}

// With GiveWay, a relation isn't returned for having the parameter as its activity.
QarZebRelationNeighbours::Dependents::Dependents(const QarIZebParm_var& written) : switches_(Switches::GiveWay)
{
    Add(written);
    outputs_ = written_.size();
}

void QarZebRelationNeighbours::Dependents::Add(const QarIZebParm_var& output)
{
    const QarSpecObject* feature = output ? FeatureBehind(output) : nullptr;
    if (!feature) return;
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(output);
    // The tie tells what readers get hold of: a plain value, a list, or another object.
    written_.push_back({feature, !object ? Tie::Value : QarIList_var(object) ? Tie::List : Tie::Object});
}

QarZebRelation* QarZebRelationNeighbours::Dependents::Next()
{
    for (;;) {
        // No feature is present at the first call, so this is skipped until one is loaded below.
        // References come first, then links, then the next feature.
        while (const auto* reference = present_.feature ? NextReference() : nullptr)
            if (QarZebRelation* reader = ReaderBy(*reference)) return reader;
        // Set anew for the links, since ReaderBy may have left the tie of an activity.
        tie_ = present_.tie;
        if (link_ < links_.size()) return links_[link_++];
        if (next_ == written_.size()) return nullptr;
        // Taken as a copy, because AddStandIn may enlarge the vector while this feature is in use.
        present_ = written_[next_++];
        links_ = QarZebLinkedRelations::ReadersOf(present_.feature);
        reference_ = link_ = 0;
    }
}

const QarIncomingReferences::Reference* QarZebRelationNeighbours::Dependents::NextReference()
{
    const References& references = present_.feature->References();
    while ((reference_ = references.Next(References::Reader, reference_)) < references.Size()) {
        // The index moves on before the return, so the next call resumes behind this reference.
        const References::Reference& reference = references[reference_++];
        if (reference.owner && reference.mayBe[References::Reader]) return &reference;
    }
    return nullptr;
}

bool QarZebRelationNeighbours::Dependents::IsThroughOwnList() const
{
    return std::any_of(written_.begin(), written_.begin() + outputs_,
                       [&](const Written& own) { return own.tie == Tie::List && own.feature == present_.feature; });
}

bool QarZebRelationNeighbours::Dependents::IsThroughCall() const { return RelationOf(present_.feature) != nullptr; }

// The relation that reads by this reference, or null. An owner that stands for what was written, such as a list that
// has it as item, is looked through later.
QarZebRelation* QarZebRelationNeighbours::Dependents::ReaderBy(const QarIncomingReferences::Reference& reference)
{
    const QarSpecObject* owner = reference.owner;
    const QarISpecAttrKey* key = reference.key;
    const bool isSwitch = key == QARZEB_SPECKEY_relactive;
    tie_ = isSwitch ? Tie::Activity : present_.tie;
    // A relation that is merely switched on or off counts as reader only if the constructor was
    // told so.
    if (key == QARZEB_SPECKEY_relparamin || (isSwitch && switches_ == Switches::Count)) {
        QarZebRelation* reader = RelationOf(owner);
        if (!isSwitch && reader && reader->OnlyFills(*present_.feature)) {
            reference.mayBe[References::Reader] = false; // kept for the many others that may look at this reference
            return nullptr;
        }
        if (!isSwitch && reader && reader->DoCallersRead(const_cast<QarSpecObject*>(present_.feature)))
            AddStandIn(owner, QarIJuxAction_var(reader) ? Tie::Object : present_.tie);
        return reader;
    }
    const bool isOwnCopy = key == QARZEB_SPECKEY_relcomp && present_.feature->Referred(QARZEB_SPECKEY_standsfor);
    if (QarZebRelation* user = isOwnCopy ? RelationOf(owner) : nullptr) { // of what was deleted in another document
        const QarBaseUnknown_var copy = const_cast<QarSpecObject*>(present_.feature);
        // The copy counts only if it is among the inputs, as this key alone doesn't show that the
        // relation reads it.
        return user->InParameters()->Locate(copy) ? user : nullptr;
    }
    if (QarSpecUpdate::IsOfStandIn(key)) AddStandIn(owner, present_.tie);
    return nullptr;
}

void QarZebRelationNeighbours::Dependents::AddStandIn(const QarSpecObject* feature, Tie tie)
{
    if (standIns_.emplace(feature, tie).second) written_.push_back({feature, tie});
}

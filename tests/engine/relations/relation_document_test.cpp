/*
 * Puts three documents that use each other's parameters through weighted random changes and tests
 * that their relations still hold. RandomDocuments makes the documents; its Step picks one change,
 * writes it down, closes the undo step in the open documents and calls Check. Check reads the
 * relations through Stored, straight from their attributes, and compares sums and drivers with
 * what the engine reports. State puts the same facts into text, which also shows whether a refusal
 * has left something changed. The fixed tests after it play short sequences of closing, reopening
 * and undoing, mostly across two documents.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarIProperty.h"
#include "QarIProxyObject.h"
#include "QarJUXDuvLoopDetected.h"
#include "QarZebChildParameter.h"
#include "QarZebSpecKeys.h"
#include "RandomSeries.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <random>
#include <set>

// Relations in whole documents.

namespace
{
using Objects = QarListValQarISpecObject_var;

// Null gives "nothing", so a report can name a missing driver or a missing input without a test at
// the caller.
std::string NameOf(const QarISpecObject_var& feature)
{
    return feature ? feature->GetName().CastToCharPtr() : "nothing";
}

// A relation as its document has stored it. The test asks nothing of the engine's relation class.
struct Stored {
    // Takes a snapshot: later changes of the relation don't show here, so callers build a new one
    // whenever they need the present state.
    explicit Stored(const QarISpecObject_var& of) : feature(of)
    {
        const QarISpecAttrAccess_var access = of;
        const QarIZebParm_var activity = access->GetSpecObject(QARZEB_SPECKEY_relactive);
        isActive = ValueOf(activity) != 0;
        // The lists count from 1. The sum takes the value of the listed object itself, which may
        // be a proxy, while inputs gets what it stands for. An input whose target is missing stays
        // in the list as null and clears isComplete.
        for (int i = 1; i <= access->GetListSize(QARZEB_SPECKEY_relparamin); ++i) {
            const QarIZebParm_var input = access->GetSpecObject(QARZEB_SPECKEY_relparamin, i);
            sum += ValueOf(input);
            inputs.push_back(Target(input));
            isComplete &= !!inputs.back();
        }
        // Unlike inputs, outputs leaves out those without a target, so its entries are never null
        // and Check can use them directly.
        for (int i = 1; i <= access->GetListSize(QARZEB_SPECKEY_relparamout); ++i)
            if (const QarIZebParm_var output = Target(access->GetSpecObject(QARZEB_SPECKEY_relparamout, i)))
                outputs.push_back(output);
    }
    // What a proxy stands for, null while that isn't there.
    static QarIZebParm_var Target(const QarIZebParm_var& parameter)
    {
        // A parameter that is no proxy stands for itself. Drivers can be compared only after this
        // step, since a proxy and its target are different objects.
        return QarIProxyObject_var(parameter) ? QarTargetOf<QarIZebParm>(parameter) : parameter;
    }

    QarISpecObject_var feature;
    std::vector<QarIZebParm_var> inputs, outputs;
    bool isActive = false, isComplete = true; // all inputs are there
    double sum = 0;
};

// Documents that use each other's parameters, changed at random as their users do. Each step is written down.
class RandomDocuments : RandomChoices
{
  public:
    // An odd seed allows relations to become asynchronous, an even one keeps ChangeSynchrony from
    // doing anything. Check depends on this, as it updates the documents first in the odd case.
    explicit RandomDocuments(unsigned seed) : RandomChoices(seed), hasAsynchronous_(seed % 2)
    {
        // The counter runs on across the documents: the first gets p1 to p5, the second p6 to p10,
        // the third p11 to p15. Saving comes before the first step because CloseOrOpen may close a
        // document unsaved and open its file later. Undo starts after that, so no step can take
        // these parameters away.
        for (Place& place : places_) {
            place.document = QarDocumentServices::New(place.type);
            for (int i = 0; i < 5; ++i) MakeParameter(place);
            Save(place);
            place.document->EnableUndo(1);
        }
    }
    // The places hold plain pointers to documents that the destructor removes. A copy would remove
    // the same ones a second time.
    RandomDocuments(const RandomDocuments&) = delete;
    ~RandomDocuments()
    {
        // Places that a step has closed hold null and are passed over. This body runs before
        // folder_ is destroyed, so no document is open any more when the folder's turn comes.
        for (const Place& place : places_)
            if (place.document) QarDocumentServices::Remove(place.document);
    }

    // Empty when all relations have done what they should.
    std::string Step()
    {
        const QarErrorScope refusals(QarErrorScope::Forget);
        // The weights add up to 54, the number that the draw below uses. Whoever adds a change or
        // alters a weight has to alter that number too: if it is too large, some steps do nothing,
        // and if it is too small, the last changes become rarer or never come.
        static const struct {
            int weight;
            void (RandomDocuments::*change)();
        } changes[] = {
            {8, &RandomDocuments::ChangeValue},
            {3, &RandomDocuments::AddParameter},
            {6, &RandomDocuments::AddRelation},
            {3, &RandomDocuments::AddInput},
            {3, &RandomDocuments::RemoveInput},
            {4, &RandomDocuments::ReplaceParameter},
            {6, &RandomDocuments::Switch},
            {2, &RandomDocuments::DeleteParameter},
            {2, &RandomDocuments::DeleteRelation},
            {6, &RandomDocuments::Undo},
            {4, &RandomDocuments::Redo},
            {2, &RandomDocuments::SaveOne},
            {3, &RandomDocuments::CloseOrOpen},
            {1, &RandomDocuments::UpdateAll},
            {1, &RandomDocuments::ChangeSynchrony},
        };
        fault_.clear();
        int choice = Below(54);
        // Takes the weights off the draw until it falls below zero. A draw of 12 becomes 4 after
        // ChangeValue and 1 after AddParameter, then -5, so AddRelation is made.
        for (const auto& [weight, change] : changes)
            if ((choice -= weight) < 0) {
                Make(change);
                break;
            }
        // A change in one document can reach parameters in the others, so the step ends in all
        // that are open. Otherwise a later undo in one of them would take back several steps at
        // once.
        for (const Place& place : places_)
            if (place.document) place.document->CloseUndoStep();
        // A fault from the change itself is kept as it is. Check would add what merely follows
        // from it.
        if (fault_.empty()) Check();
        return fault_;
    }
    const std::string& Steps() const { return steps_; }
    // Starts the choices anew for the documents as they are. Whether asynchronous relations are
    // allowed stays as the seed of the constructor has set it.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }

  private:
    struct Place {
        const char *type, *file;
        // Null while the document is closed. Code that goes through the places tests this or takes
        // them from Open.
        QarDocument* document = nullptr;
    };

    void Make(void (RandomDocuments::*change)())
    {
        // A refused replacement is caught earlier, in ReplaceParameter. What arrives here is an
        // error that no step expects, and it becomes the fault of the step instead of ending the
        // series.
        try {
            (this->*change)();
        } catch (const QarError::ThrowSmartPtr& error) {
            fault_ = std::string("raised: ") + error->GetNLSMessage().CastToCharPtr() + "\n" + State();
        }
    }
    void Note(const std::string& step) { steps_ += step + "\n"; }
    static std::string Shown(const QarISpecObject_var& feature)
    {
        // Adds the document, since a relation may use parameters of several documents and the bare
        // name doesn't tell which one is meant.
        const QarDocument* document = feature ? QarILinkableObject_var(feature)->GetDocument() : nullptr;
        return NameOf(feature) + (document ? " of " + std::string(document->DisplayName().CastToCharPtr()) : "");
    }

    std::vector<Place*> Open()
    {
        // The pointers lead into places_ itself, so they stay good as long as this object lives,
        // but a later CloseOrOpen can leave one with a null document.
        std::vector<Place*> open;
        for (Place& place : places_)
            if (place.document) open.push_back(&place);
        return open;
    }
    static std::vector<QarISpecObject_var> Children(const Place& place, const char* interfaceName)
    {
        Objects children;
        // Asks the document without a test, so the place has to be an open one.
        place.document->GetLiteralsRoot()->GetDirectChildren(interfaceName, children);
        return {children.begin(), children.end()};
    }
    std::vector<QarISpecObject_var> All(const char* interfaceName)
    {
        std::vector<QarISpecObject_var> all;
        // Goes through the documents in the order of places_. State relies on a steady order,
        // because it is compared as text.
        for (const Place* place : Open()) std::ranges::copy(Children(*place, interfaceName), std::back_inserter(all));
        return all;
    }
    // Null when there is none.
    QarISpecObject_var AnyOf(const char* interfaceName)
    {
        const auto all = All(interfaceName);
        return all.empty() ? QarISpecObject_var() : Any(all);
    }
    QarIZebParm_var AnyParameter() { return AnyOf("QarIZebParm"); }
    QarIZebRelation_var AnyRelation() { return AnyOf("QarIZebRelation"); }
    // Also whether a relation is active, which may be the one that reads it.
    QarIZebParm_var AnyInput()
    {
        // One draw in four asks for a relation and takes the parameter that holds its switch.
        // Without a relation it falls back to a plain parameter, and the result is null when there
        // is none of those either.
        const QarIZebRelation_var relation = Below(4) ? QarIZebRelation_var() : AnyRelation();
        return relation ? relation->ActivityFacet() : AnyParameter();
    }

    // Steps

    void MakeParameter(const Place& place)
    {
        // Relations draw their names from the same counter, so a number is never used twice and
        // the notes stay unambiguous. Values run from 1 to 9.
        MakeLength(*place.document, ("p" + std::to_string(++number_)).c_str(), 1 + Below(9));
    }
    void AddParameter()
    {
        if (Open().empty()) return;
        // The list is a temporary, but the reference is to an element of places_ and outlives it.
        const Place& place = *Any(Open());
        MakeParameter(place);
        Note("add p" + std::to_string(number_) + " to " + place.file);
    }
    void ChangeValue()
    {
        const QarIZebParm_var parameter = AnyParameter();
        // A parameter that a relation computes isn't set by hand here. The step then does nothing
        // and notes nothing.
        if (!parameter || parameter->Relation()) return;
        const int value = 1 + Below(9);
        // Steps are noted before they are made. If the call raises an error, the notes already end
        // with the step that caused it.
        Note(Shown(parameter) + " = " + std::to_string(value));
        parameter->Valuate(double(value));
    }
    void AddRelation()
    {
        // No relation is added once the open documents hold more than 30, which bounds the work of
        // State and Check. A parameter that can be found also proves that a document is open, so
        // the choice of a place below has something to choose from.
        if (!AnyParameter() || All("QarIZebRelation").size() > 30) return;
        const Place& place = *Any(Open());
        // The three are drawn one after the other in a fixed order, so the same seed gives the
        // same relation. They may be one and the same parameter, which makes a loop, or belong to
        // documents other than the one that gets the relation.
        const QarIZebParm_var first = AnyParameter(), second = AnyParameter(), output = AnyParameter();
        const std::string name = "r" + std::to_string(++number_);
        Note("add " + name + " to " + place.file + ": " + Shown(output) + " = " + Shown(first) + " + " + Shown(second));
        const QarIZebRelation_var relation = MakeSum(*place.document, name.c_str(), {first, second}, output);
        QarIProperty_var(relation)->SetProperty("QarZebRelationVersion", 1); // as new ones have it
        Activate(relation);
    }
    void AddInput()
    {
        const QarIZebRelation_var relation = AnyRelation();
        const QarIZebParm_var input = AnyInput();
        // Relations start with two inputs and get no more here once they have five.
        if (!relation || !input || Stored(relation).inputs.size() > 4) return;
        Note("add input " + Shown(input) + " to " + Shown(relation));
        relation->Add(input, QarIZebArg::In);
        // Asks for activation even if the relation was off before. An input that closes a loop
        // thus goes through the test of refusals in Activate.
        Activate(relation);
    }
    void RemoveInput()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation || !relation->InParameters()->Size()) return;
        // The list counts from 1, so the draw from 0 to size - 1 is moved up by one. The test for
        // an empty list above has to come first.
        const QarIZebParm_var input = (*relation->InParameters())[1 + Below(relation->InParameters()->Size())];
        const QarIZebParm_var target = Stored::Target(input);
        Note("remove input " + Shown(input) + " from " + Shown(relation));
        // Names the input half of the time by what it stands for and otherwise by the listed
        // object, so both ways have to work. When the target isn't there, the listed object is the
        // one way left.
        relation->Suppress(target && Below(2) ? target : input);
    }
    void ReplaceParameter()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation || !relation->Parameters()->Size()) return;
        const QarIZebParm_var used = (*relation->Parameters())[1 + Below(relation->Parameters()->Size())];
        const QarIZebParm_var target = Stored::Target(used), replacement = AnyParameter();
        // As in RemoveInput, the old parameter is named either by the listed object or by its
        // target.
        const QarIZebParm_var old = target && Below(2) ? target : used;
        Note("replace " + Shown(old) + " by " + Shown(replacement) + " in " + Shown(relation));
        const std::string before = State();
        try {
            // Replace refuses by raising an error, whereas Activate refuses by leaving the
            // relation off. A refusal is allowed here, for instance when the replacement would
            // close a loop, but it must leave State exactly as it was.
            relation->Replace(old, replacement);
        } catch (const QarError::ThrowSmartPtr&) {
            Note("refused");
            if (State() != before) fault_ = "a refused replacement left\n" + State() + "instead of\n" + before;
        }
    }
    void Switch()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation) return;
        // Whether the relation is on decides the direction, so repeated draws of the same relation
        // turn it on and off in turn.
        if (!relation->IsActivated()) return Activate(relation);
        Note("switch off " + Shown(relation));
        relation->Desactivate();
    }
    void Activate(const QarIZebRelation_var& relation)
    {
        Note("switch on " + Shown(relation));
        // State is taken before the attempt, since a relation that can't become active must not
        // have changed a value, a driver or another relation on the way.
        const std::string before = State();
        relation->Activate();
        if (relation->IsActivated()) return;
        Note("refused");
        if (State() != before) fault_ = "a refused activation left\n" + State() + "instead of\n" + before;
    }
    void Delete(const QarISpecObject_var& feature)
    {
        if (!feature) return;
        Note("delete " + Shown(feature));
        feature->Remove(feature);
    }
    void DeleteParameter()
    {
        // Parameters of closed documents don't count. With 10 or fewer in the open ones nothing is
        // deleted, so the other steps keep something to work on.
        if (All("QarIZebParm").size() > 10) Delete(AnyParameter());
    }
    void DeleteRelation() { Delete(AnyRelation()); }
    void Undo()
    {
        if (Open().empty()) return;
        const Place& place = *Any(Open());
        Note(std::string("undo in ") + place.file);
        // Takes the step back in this document alone; the others keep what the same step has
        // changed there. Check has to hold even for such a mixture.
        place.document->Undo();
    }
    void Redo()
    {
        if (Open().empty()) return;
        const Place& place = *Any(Open());
        Note(std::string("redo in ") + place.file);
        place.document->Redo();
    }
    void Save(const Place& place)
    {
        if (QarDocumentServices::SaveAs(place.document, folder_.Path(place.file)) != S_OK) fault_ = "can't be saved";
    }
    void SaveOne()
    {
        if (Open().empty()) return;
        const Place& place = *Any(Open());
        Note(std::string("save ") + place.file);
        Save(place);
    }
    void CloseOrOpen()
    {
        // Draws from all three places, open or not, because the state of the place decides between
        // closing and opening.
        Place& place = places_[Below(std::size(places_))];
        if (place.document) {
            // Closing without saving drops the changes since the last save, so the document comes
            // back older than the ones that refer to it.
            const bool isSaved = Below(2);
            Note(std::string(isSaved ? "save and close " : "close ") + place.file);
            if (isSaved) Save(place);
            // The place is null before Remove starts, so it already counts as closed while the
            // document goes.
            QarDocumentServices::Remove(std::exchange(place.document, nullptr));
        } else {
            Note(std::string("open ") + place.file);
            place.document = QarDocumentServices::Open(folder_.Path(place.file));
            // Undo is switched on per document, so one that was just opened needs it again, as in
            // the constructor.
            place.document->EnableUndo(1);
        }
    }
    // Until nothing changes: one document may compute what another one reads that was updated before.
    void UpdateAll()
    {
        Note("update");
        // Ends after a round that changes nothing. If the wing reads what the plane computes, the
        // first round updates the wing too early, the second brings it the new value, and a third
        // finds State unchanged. Without features State is empty from the start and no round is
        // made.
        for (std::string before; before != State();) {
            before = State();
            for (const Place* place : Open())
                if (place->document->Update() != S_OK) fault_ = "an update failed";
        }
    }
    void ChangeSynchrony()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation || !hasAsynchronous_) return;
        Note("change the synchrony of " + Shown(relation));
        relation->SetSynchronous(!relation->IsSynchronous());
    }
    // All that the user sees.
    std::string State()
    {
        // Two states count as equal when these texts are equal. Values are written with six
        // decimals, so smaller differences don't show, and a missing input appears as "nothing".
        std::string state;
        for (const QarISpecObject_var& feature : All("QarIZebParm")) {
            const QarIZebParm_var parameter = feature;
            state += Shown(feature) + " = " + std::to_string(ValueOf(parameter)) + " by " +
                     NameOf(parameter->Relation()) + "\n";
        }
        for (const QarISpecObject_var& feature : All("QarIZebRelation")) {
            const Stored relation(feature);
            state += Shown(feature) + (relation.isActive ? " on:" : " off:");
            for (const auto& parameters : {relation.inputs, relation.outputs}) {
                for (const QarIZebParm_var& parameter : parameters) state += " " + NameOf(parameter);
                state += ";";
            }
            state += "\n";
        }
        return state;
    }

    void Check()
    {
        // An asynchronous relation may lag behind its inputs until an update, so its sum can be
        // compared only after one. This update is noted as part of the step.
        if (hasAsynchronous_) UpdateAll();
        // The key is the identity of the parameter, so that an output reached through a proxy and
        // the same parameter found in its own document meet in one entry.
        std::map<const QarBaseUnknown*, QarISpecObject_var> drivers;
        for (const QarISpecObject_var& feature : All("QarIZebRelation")) {
            const Stored relation(feature);
            // A relation that is off computes nothing: its output may hold any value and may have
            // another driver.
            if (!relation.isActive) continue;
            for (const QarIZebParm_var& output : relation.outputs) {
                // The first relation found stays in the map when a second one claims the same
                // output. A relation that lists an output twice meets itself here and is no
                // conflict.
                const auto [driver, isFirst] = drivers.emplace(output->Identity(), feature);
                if (!isFirst && driver->second != feature)
                    fault_ +=
                        Shown(output) + " is driven by " + Shown(feature) + " and " + Shown(driver->second) + "\n";
                // With an input missing, the sum can't be told, so the value isn't tested. The
                // tolerance is relative: a sum of 12 allows 0.000012, and a sum of 0 allows
                // nothing, so the output then has to be exactly 0.
                if (relation.isComplete && std::abs(ValueOf(output) - relation.sum) > 1e-6 * relation.sum)
                    fault_ += Shown(output) + " is " + std::to_string(ValueOf(output)) + ", but " + Shown(feature) +
                              " gives " + std::to_string(relation.sum) + "\n";
            }
        }
        for (const QarISpecObject_var& feature : All("QarIZebParm")) {
            // Tests the other direction: a parameter has to name the driver found above, and none
            // if no active relation of an open document computes it. A driver that was deleted or
            // switched off but is still remembered shows up here.
            const auto driver = drivers.find(feature->Identity());
            const QarISpecObject_var expected = driver == drivers.end() ? QarISpecObject_var() : driver->second;
            const QarISpecObject_var known = QarIZebParm_var(feature)->Relation();
            if (known != expected)
                fault_ +=
                    Shown(feature) + " takes " + Shown(known) + " as its driver, which is " + Shown(expected) + "\n";
        }
        // The state is added once, after all complaints, so a report ends with the situation they
        // arose in.
        if (!fault_.empty()) fault_ += State();
    }

    const bool hasAsynchronous_;
    const TestFolder folder_;
    Place places_[3] = {{"QarPart", "wing"}, {"QarPart", "engine"}, {"QarProduct", "plane"}};
    int number_ = 0;
    std::string steps_, fault_;
};
} // namespace

TEST(RelationsOfDocuments, FollowTheirInputsWhateverHappens) { RunRandomSeries<RandomDocuments>({8, 100}, {500, 300}); }

// Span keeps the span at 3, and Other, which would make it 5, has to give way when the wing comes
// back. It must not write its 5 before it does.
TEST(RelationsOfDocuments, OneThatHasToGiveWayLeavesTheValueOfTheOther)
{
    const QarErrorScope refusals(QarErrorScope::Forget);
    const TestFolder folder;
    QarDocument *plane = QarDocumentServices::New("QarProduct"), *wing = QarDocumentServices::New("QarPart");
    const QarIZebParm_var a = MakeLength(*plane, "a", 1), b = MakeLength(*plane, "b", 1);
    const QarIZebParm_var span = MakeLength(*wing, "span", 0);
    MakeSum(*wing, "Span", {MakeLength(*wing, "half", 3)}, span)->Activate();
    // This relation belongs to the wing although both its parameters are in the plane. While the
    // wing is closed, b therefore doesn't follow a.
    MakeSum(*wing, "Between", {a}, b)->Activate();
    const QarIZebRelation_var other = MakeSum(*plane, "Other", {b}, span);
    for (const auto& [document, file] : {std::pair(plane, "plane"), {wing, "wing"}})
        ASSERT_EQ(QarDocumentServices::SaveAs(document, folder.Path(file)), S_OK);
    QarDocumentServices::Remove(wing);
    // Possible because Span is closed together with the wing, so nothing else claims the output
    // now.
    other->Activate();
    a->Valuate(5.0); // which the other one hears of while the wing is opened
    wing = QarDocumentServices::Open(folder.Path("wing"));
    EXPECT_EQ(ValueOf(b), 5);
    EXPECT_FALSE(other->IsActivated());
    // The variable span belongs to the wing that was closed. The value in the opened one is
    // reached through the output of Other.
    EXPECT_EQ(ValueOf((*other->OutParameters())[1]), 3);
    for (QarDocument* document : {wing, plane}) QarDocumentServices::Remove(document);
}

// The plane's step switches Own off and takes the value 5 from Other. Undoing it would bring back
// Own and its 1, but Other lives in the wing, is still active and keeps the span.
TEST(RelationsOfDocuments, OneThatAnUndoSwitchesOnLeavesTheValueOfTheOther)
{
    const QarErrorScope refusals(QarErrorScope::Forget);
    QarDocument *plane = QarDocumentServices::New("QarProduct"), *wing = QarDocumentServices::New("QarPart");
    const QarIZebParm_var span = MakeLength(*plane, "span", 0);
    const QarIZebRelation_var own = MakeSum(*plane, "Own", {MakeLength(*plane, "own", 1)}, span),
                              other = MakeSum(*wing, "Other", {MakeLength(*wing, "other", 5)}, span);
    own->Activate();
    // Undo starts once Own is active, so the step holds just the change from Own to Other.
    plane->EnableUndo(1);
    own->Desactivate();
    other->Activate(); // in the same step, which takes the value back, too
    ASSERT_EQ(ValueOf(span), 5);
    plane->Undo();
    EXPECT_FALSE(own->IsActivated());
    EXPECT_EQ(ValueOf(span), 5);
    plane->Redo();
    EXPECT_EQ(ValueOf(span), 5);
    for (QarDocument* document : {wing, plane}) QarDocumentServices::Remove(document);
}

// The plane is saved while Other is active and Reader shows 1. On opening, Other finds the output
// taken by Span and goes off, so Reader has to turn to 0 instead of keeping the saved 1.
TEST(RelationsOfDocuments, WhoReadsWhetherAnotherIsActiveHearsThatItHasToGiveWay)
{
    const QarErrorScope refusals(QarErrorScope::Forget);
    const TestFolder folder;
    QarDocument *plane = QarDocumentServices::New("QarProduct"), *wing = QarDocumentServices::New("QarPart");
    const QarIZebParm_var span = MakeLength(*wing, "span", 0);
    const QarIZebRelation_var other = MakeSum(*plane, "Other", {MakeLength(*plane, "b", 1)}, span);
    const QarIZebParm_var isActive = MakeLength(*plane, "isActive", 0);
    MakeSum(*plane, "Reader", {other->ActivityFacet()}, isActive)->Activate();
    other->Activate();
    ASSERT_EQ(ValueOf(isActive), 1);
    for (const auto& [document, file] : {std::pair(plane, "plane"), {wing, "wing"}})
        ASSERT_EQ(QarDocumentServices::SaveAs(document, folder.Path(file)), S_OK);
    QarDocumentServices::Remove(plane);
    // Span can take the output because the plane with Other is closed at this moment.
    MakeSum(*wing, "Span", {MakeLength(*wing, "half", 3)}, span)->Activate();
    plane = QarDocumentServices::Open(folder.Path("plane"));
    // The opened plane has new objects, so the parameter is looked up by its name rather than
    // through the old variable.
    EXPECT_EQ(ValueOf(QarZebFindChildParameter(plane->GetLiteralsRoot(), "isActive")), 0);
    for (QarDocument* document : {wing, plane}) QarDocumentServices::Remove(document);
}

TEST(RelationsOfDocuments, AnUndoneInputIsFollowedByTheNextUpdate)
{
    const QarErrorScope refusals(QarErrorScope::Forget);
    QarDocument *plane = QarDocumentServices::New("QarProduct"), *wing = QarDocumentServices::New("QarPart");
    const QarIZebParm_var a = MakeLength(*plane, "a", 5), half = MakeLength(*wing, "half", 9);
    const QarIZebParm_var span = MakeLength(*plane, "span", 0);
    for (QarDocument* document : {wing, plane}) document->EnableUndo(1);
    MakeSum(*plane, "Loop", {a}, a)->Activate(); // is refused, and leaves what reads its output in doubt
    MakeSum(*wing, "Span", {a, half}, span)->Activate();
    // Ends the step that made the relations, so that the undo in the wing takes back nothing but
    // the change of half from 9 to 1.
    for (QarDocument* document : {wing, plane}) document->CloseUndoStep();
    half->Valuate(1.0);
    for (QarDocument* document : {wing, plane}) document->CloseUndoStep();
    ASSERT_EQ(ValueOf(span), 6);
    // Brings half back to 9 in the wing, while the plane undoes nothing itself. The updates then
    // have to carry it over: 5 + 9 = 14.
    wing->Undo();
    for (QarDocument* document : {wing, plane}) EXPECT_EQ(document->Update(), S_OK);
    EXPECT_EQ(ValueOf(span), 14);
    for (QarDocument* document : {wing, plane}) QarDocumentServices::Remove(document);
}

// The span was 9 + 5 = 14 and became 1 + 5 = 6 when half changed. The undo in the plane must not
// return to 14, because the change of half belongs to the wing and stays as it was when the wing
// was closed.
TEST(RelationsOfDocuments, AnUndoLeavesWhatADocumentHasChangedThatIsClosedNow)
{
    QarDocument *plane = QarDocumentServices::New("QarProduct"), *wing = QarDocumentServices::New("QarPart");
    const QarIZebParm_var half = MakeLength(*wing, "half", 9), span = MakeLength(*plane, "span", 0);
    MakeSum(*plane, "Span", {half, MakeLength(*plane, "body", 5)}, span)->Activate();
    plane->EnableUndo(1);
    half->Valuate(1.0);
    ASSERT_EQ(ValueOf(span), 6);
    QarDocumentServices::Remove(wing);
    plane->Undo();
    EXPECT_EQ(plane->Update(), S_OK);
    EXPECT_EQ(ValueOf(span), 6);
    QarDocumentServices::Remove(plane);
}

// Both may have the same name.
TEST(RelationsOfDocuments, AnObstacleInAnotherOneIsToldWithItsDocument)
{
    QarDocument *wing = QarDocumentServices::New("QarPart"), *plane = QarDocumentServices::New("QarPart");
    const QarIZebParm_var width = MakeLength(*wing, "Width", 0);
    const QarIZebRelation_var own = MakeSum(*wing, "Sum", {}, width), other = MakeSum(*plane, "Sum", {}, width);
    // Builds the error directly, without trying to activate anything, so the test is about the
    // wording alone.
    const auto told = [&](const QarIZebRelation_var& reason) {
        return QarJUXDuvLoopDetected(own, QarJUXDuvLoopDetected::Conflict, reason).GetNLSMessage();
    };
    // Both relations are called "Sum", so this beginning is the same for either reason and the
    // rest has to tell them apart.
    const QarUnicodeString start = "\"" + own->Name() + "\" can't be active: \"" + other->Name() + "\"";
    EXPECT_EQ(told(own), start + " computes its result already.");
    EXPECT_EQ(told(other), start + " of another document computes its result already.");
    const TestFolder folder;
    // From here on the message can name the document. Before it is saved, it just says "another
    // document".
    QarDocumentServices::SaveAs(plane, folder.Path("plane"));
    EXPECT_EQ(told(other), start + " of \"" + plane->DisplayName() + "\" computes its result already.");
    for (QarDocument* document : {wing, plane}) QarDocumentServices::Remove(document);
}

// The original is switched off after copying. The copy has to stay on, both at once and after its
// document was saved and opened again.
TEST(RelationsOfDocuments, ACopyInAnotherOneHasItsOwnSwitch)
{
    KnownDocument first, second;
    first.AddReal("x", 1);
    const QarIZebRelation_var formula = first.AddFormula(first.AddReal("y", 0), "x + 1");
    second.Get().GetLiteralsRoot()->Append(
        QarISpecObject_var(formula)->Instanciate("Copy", second.Get().Containers().front()));
    formula->Desactivate();
    // Looks the copy up at every call, because the document has other objects after it was
    // reopened.
    const auto isOn = [&] { return QarIZebRelation_var(second.Relations()[1])->IsActivated() != 0; };
    EXPECT_TRUE(isOn());
    second.SaveAndReopen();
    EXPECT_TRUE(isOn());
}

/*
 * Drives documents through edits, undo and redo and compares what they hold with texts, values or
 * lists noted earlier. In the random test RandomSteps edits a document, and UndoneSteps notes its
 * text after each step and expects that an undo brings back the text before it and a redo the one
 * after. Input does similar work for the features that refer to one other feature. Edits gather in
 * an open step until CloseUndoStep or DropUndoStep ends it, so the tests close a step before they
 * undo it.
 */
#include "DocumentText.h"
#include "QarDocumentServices.h"
#include "QarFollowing.h"
#include "QarISpecAttribute.h"
#include "QarMemoryReserve.h"
#include "QarOneChange.h"
#include "QarStartUps.h"
#include "QarTrial.h"
#include "RandomSeries.h"

#include <functional>
#include <memory>
#include <numeric>
#include <random>
#include <set>

namespace
{
// Changes a document at random, as its users and the engine do.
class RandomSteps : RandomChoices
{
  public:
    explicit RandomSteps(unsigned seed) : RandomChoices(seed)
    {
        document_->EnableUndo(1);
        for (int i = 0; i < 10; ++i) Make();
    }
    // The destructor removes the document, so a copy would remove it a second time.
    RandomSteps(const RandomSteps&) = delete;
    ~RandomSteps() { QarDocumentServices::Remove(document_); }

    QarDocument& Document() { return *document_; }

    // No step leaves the document as it was.
    void Step()
    {
        ChangeSome();
        // Three steps in four go on without a trial; the fourth has one in its middle, with real
        // changes on both sides that must survive it.
        if (!Below(4)) {
            Try();
            ChangeSome();
        }
        document_->CloseUndoStep();
    }

    // The document knows nothing of it afterwards.
    void Try()
    {
        const std::string text = Text();
        {
            // The trials are nested, and the inner one ends first. The outer one then has to take
            // back its own changes, made before the inner one began.
            const QarTrial trial;
            ChangeSome();
            const QarTrial inside;
            ChangeSome();
        }
        EXPECT_EQ(Text(), text);
    }

    void StepThatIsDropped()
    {
        ChangeSome();
        document_->DropUndoStep();
    }

    // As relations do it when something has changed elsewhere.
    void Follow()
    {
        const QarFollowing following(QarFollowing::Relations);
        // Half of the time only values change, otherwise features and lists may change as well, so
        // both ways of following are tried.
        Below(2) ? ChangeValues() : ChangeSome();
        document_->CloseUndoStep();
    }

    // Two documents count as equal if this text is equal, so the references are part of it: a lost
    // or doubled reference shows even if the attributes look right.
    std::string Text() const { return DocumentText(*document_) + References(); }

  private:
    // Who refers to each feature, in any order.
    std::string References() const
    {
        // Sorting makes the text independent of the order in which references are kept, while a
        // multiset still shows duplicates that a set would hide.
        std::multiset<std::string> references;
        document_->Containers().front()->ForEach([&](const QarSpecObject& feature) {
            feature.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
                std::ostringstream text;
                text << reference.count << " of " << reference.owner->PlaceInContainer() << " to "
                     << feature.PlaceInContainer() << "\n";
                references.insert(text.str());
            });
        });
        return std::accumulate(references.begin(), references.end(), std::string());
    }

    void ChangeSome()
    {
        // The number only grows, even across undo and trials, so the root gets a name it never had
        // before. This is what guarantees that a step isn't empty, whatever the random changes
        // below do or cancel out.
        document_->Root()->SetDisplayName(QarNumberText(++number_));
        for (int changes = Below(6); changes >= 0; --changes) Change();
        if (!Below(50)) FillAgainAndAgain();
    }

    // More often than the step keeps each edit.
    void FillAgainAndAgain()
    {
        if (Features().Size() < 3) Make();
        const QarISpecAttrAccess_var access = Any();
        const QarISpecObject_var input = Any();
        const QarISpecAttrKey_var items = access->GetKey("relcomp"), inputs = access->GetKey("relparamin");
        // Each round puts a feature into both lists and takes one out at place 1 or 2, so the same
        // few places are edited hundreds of times within one step.
        for (int rounds = 200; rounds; --rounds) {
            access->SetSpecObject(items, startUp_->Instanciate("", document_->Containers().front()), Below(2));
            access->SetSpecObject(inputs, input, Below(2));
            access->RemoveElement(items, 1 + Below(2));
            access->RemoveElement(inputs, 1 + Below(2));
        }
    }

    void ChangeValues()
    {
        if (Features().Size() < 2) return; // only the root feature
        for (int changes = Below(6); changes >= 0; --changes) {
            const QarISpecObject_var feature = Any();
            const QarISpecAttrAccess_var access = feature;
            // Size would add the attribute where it is missing, which is more than a change of
            // value, so features without it are skipped.
            if (access->GetKey("own size")) Size(feature, Below(1000));
            access->SetInteger(access->GetKey("configrow"), Below(1000));
            QarIProperty_var(feature)->SetProperty("followed", Below(1000));
        }
    }

    QarListValQarBaseUnknown_var Features() const
    {
        QarListValQarBaseUnknown_var features;
        document_->Containers().front()->ListMembers("QarISpecObject", features);
        return features;
    }

    QarISpecObject_var Any()
    {
        const QarListValQarBaseUnknown_var features = Features();
        // Places count from 1 and the root feature has the first. With 5 features, Below(4) gives
        // 0 to 3 and so the places 2 to 5. There must be at least two features, which callers see
        // to.
        return features[2 + Below(features.Size() - 1)]; // the root feature stays
    }

    QarISpecObject_var Make()
    {
        // One in four is made from the feature made last instead of the start-up, so that copies
        // of edited features occur, too. Before the first one there is no last feature, and the
        // start-up is used.
        const QarISpecObject_var source = Below(4) ? startUp_ : QarISpecObject_var(last_);
        const QarISpecObject_var made = (source ? source : startUp_)->Instanciate("", document_->Containers().front());
        made->SetName(QarNumberText(++number_));
        last_ = made;
        return made;
    }

    void Change()
    {
        if (Features().Size() < 3) Make();
        // The two are drawn independently and can be the same feature, so a feature may come to
        // refer to itself.
        const QarISpecObject_var feature = Any(), other = Any();
        const QarISpecAttrAccess_var access = feature;
        const auto key = [&](const char* name) { return access->GetKey(name); };
        // Runs from 0 to 3. Besides being a place in a list, it decides between two actions in
        // several cases, where 0 mostly picks the rarer one.
        const int place = Below(4);
        switch (Below(17)) {
        case 0:
            Make();
            break;
        case 1:
            // With the root and two others left nothing is removed, so that Any keeps a choice.
            if (Features().Size() <= 3) break;
            feature->Remove(feature);
            access->ClearValue(key("associations")); // some still hold it
            break;
        case 2:
            feature->SetDisplayName(QarNumberText(++number_));
            break;
        case 3:
        case 14:
            Size(feature, Below(1000));
            break;
        case 15:
            place ? void(access->SetInteger(key("configrow"), Below(1000))) : access->ClearValue(key("configrow"));
            break;
        case 16:
            // The property "followed" is also set by ChangeValues, so steps and following changes
            // meet on the same property, while "own" is left to steps.
            QarIProperty_var(feature)->SetProperty(place % 2 ? "own" : "followed", Below(1000));
            break;
        case 4:
            access->SetString(key("associations"), QarUnicodeString::BuildFromNum(Below(1000), "%x"), place);
            break;
        case 5:
            access->SetStrings(key("associations"), {"one", "two"});
            break;
        case 6:
        case 7:
            access->SetSpecObject(key("relcomp"), other, place);
            break;
        case 8:
            access->SetSpecObject(key("sheet"), other);
            break;
        case 9:
            access->SetSpecObject(key(place ? "relparamin" : "relparamout"), other, place);
            break;
        case 10:
            access->MoveSpecObject(key("relcomp"), access->GetSpecObject(key("relcomp"), 1), place);
            break;
        case 11:
            access->RemoveElement(key(place ? "relparamin" : "relcomp"), place);
            break;
        case 12:
            place ? void(feature->AddAttribute("own", TCInteger, 0, place)) : feature->RemoveAttribute("own");
            break;
        default:
            // Reached for 13, the one number without a case. Places 1 and 3 mark the feature as up
            // to date, 2 as not, and 0 empties the list.
            place ? feature->SetUpToDate(place % 2) : access->ClearValue(key("relcomp"));
        }
    }

    void Size(const QarISpecObject_var& feature, double size)
    {
        const QarISpecAttrKey_var key = feature->AddAttribute("own size", TCReal)->GetKey();
        QarSpecObject& object = *QarSpecObject::Of(feature);
        // Half of the sizes try OverwriteReal first, and SetReal steps in when that returns false.
        // The size is set either way, and both ways of writing a number get mixed within a step.
        if (Below(2) || !object.OverwriteReal(key, size)) object.SetReal(key, size);
    }

    // It has attributes of many kinds.
    const QarISpecObject_var startUp_ = QarStartUps::Find("DesignTable");
    QarDocument* document_ = QarDocumentServices::New("QarPart");
    QarISpecObject_var last_;
    int number_ = 0;
};

class UndoneSteps
{
  public:
    explicit UndoneSteps(unsigned seed) : random_(seed), changes_(seed)
    {
        // RandomSteps has already switched undo on and made ten features. Starting afresh gives
        // one state and no steps, and from here on there is one state more than there are steps to
        // undo.
        document_.EnableUndo(0); // forgets how it was made
        document_.EnableUndo(1);
        states_.push_back(changes_.Text());
        // Odd seeds get a small limit, so that old steps are dropped during the run; even seeds
        // keep the default.
        if (seed % 2) document_.SetUndoSize(100'000);
    }

    // Takes one random action on the document and on the noted states alike, then compares them.
    // An empty result means that they agree; otherwise it tells what went wrong.
    std::string Step()
    {
        const unsigned choice = random_() % 8;
        if (random_() % 50 == 0) GiveWay();
        if (choice == 0 && states_.size() > 1) {
            // As a state before the current one is noted, the document must have a step to undo,
            // and a refusal is a failure.
            if (!document_.Undo()) return "nothing can be undone\n";
            undone_.push_back(states_.back());
            states_.pop_back();
        } else if (choice == 1 && !undone_.empty()) {
            if (!document_.Redo()) return "nothing can be done again\n";
            states_.push_back(undone_.back());
            undone_.pop_back();
        } else if (choice == 2) {
            // Neither leaves a trace, so both lists stay as they are. A later redo must still
            // work, although edits were made and taken back in between.
            changes_.StepThatIsDropped();
            changes_.Try();
        } else if (choice <= 4) {
            changes_.Follow();
            // The steps that can be done again are kept. A later redo must lead to the text noted
            // before the undo, and an undo after that to this changed one.
            states_.back() = changes_.Text(); // which belongs to the last step
        } else {
            changes_.Step();
            states_.push_back(changes_.Text());
            // A new step ends the chance to redo what was undone before it.
            undone_.clear();
        }
        // The size limit may have dropped the oldest steps. With 9 states and 6 steps left, 9 - 1
        // - 6 = 2 states are forgotten. The document must not have more steps than noted states
        // allow, as the unsigned difference would wrap round.
        ForgetFirst(states_, states_.size() - 1 - document_.UndoSteps());
        const std::string text = changes_.Text();
        return text == states_.back() ? "" : text + "instead of\n" + states_.back();
    }
    std::string Steps() const { return std::to_string(states_.size()) + " states\n"; }

  private:
    // Both lists have the nearest state last, so the first ones are those furthest away from the
    // present.
    static void ForgetFirst(std::vector<std::string>& states, std::size_t count)
    {
        states.erase(states.begin(), states.begin() + static_cast<std::ptrdiff_t>(count));
    }

    // As for lack of memory.
    void GiveWay()
    {
        QarMemoryReserve::Relieve();
        // The current state isn't a step and doesn't count: 10 states are 9 steps, of which 4 go
        // and 5 stay. The steps that can be done again are halved on their own, also rounded in
        // favour of keeping.
        ForgetFirst(states_, (states_.size() - 1) / 2);
        ForgetFirst(undone_, undone_.size() / 2);
    }

    std::mt19937 random_;
    RandomSteps changes_;
    // Members are initialised in the order of their declaration, so this has to come after
    // changes_, which owns the document.
    QarDocument& document_ = changes_.Document();
    std::vector<std::string> states_, undone_; // the nearest last
};
} // namespace

TEST(Undo, GivesBackEachStateOfADocument) { RunRandomSeries<UndoneSteps>({10, 300}, {1000, 300}); }

TEST(Undo, ValuesThatAreOnlyTriedLeaveWhatCanBeDoneAgain)
{
    QarDocument& document = *QarDocumentServices::New("QarPart");
    const QarISpecAttrAccess_var table =
        QarStartUps::Find("DesignTable")->Instanciate("", document.Containers().front());
    const QarISpecAttrKey_var row = table->GetKey("configrow");
    document.EnableUndo(1);
    table->SetInteger(row, 2);
    document.CloseUndoStep();
    document.Undo();
    table->SetInteger(row, 3);
    // The row was 0 before, so 3 and then 0 amount to no change. The step closes as empty, and the
    // undone step with the 2 must remain available.
    table->SetInteger(row, 0);
    EXPECT_FALSE(document.CloseUndoStep());
    EXPECT_TRUE(document.Redo());
    EXPECT_EQ(table->GetInteger(row), 2);
    QarDocumentServices::Remove(&document);
}

TEST(Undo, WhatIsTakenBackBeforeAllHaveFollowedCantBeDoneAgain)
{
    // The step that sets 3 is undone either within the same QarOneChange that made it or within a
    // later one. Only the later undo may be followed by a redo.
    for (const bool isOwnChange : {true, false}) {
        QarDocument& document = *QarDocumentServices::New("QarPart");
        const QarISpecAttrAccess_var table =
            QarStartUps::Find("DesignTable")->Instanciate("", document.Containers().front());
        const QarISpecAttrKey_var row = table->GetKey("configrow");
        document.EnableUndo(1);
        for (const int next : {2, 3}) {
            const QarOneChange change;
            table->SetInteger(row, next);
            document.CloseUndoStep();
            // The change object still lives here and ends only with the loop body, so the undo
            // comes before the others have followed.
            if (next == 3 && isOwnChange) document.Undo();
        }
        {
            const QarOneChange elsewhere;
            if (!isOwnChange) document.Undo();
        }
        EXPECT_EQ(table->GetInteger(row), 2);
        EXPECT_EQ(document.Redo() != 0, !isOwnChange);
        // If the redo was refused, this takes back the step that set 2; otherwise it takes back
        // the 3 once more. In both cases a redo must work now.
        EXPECT_TRUE(document.Undo());
        EXPECT_TRUE(document.Redo()) << "as any other step";
        QarDocumentServices::Remove(&document);
    }
}

TEST(Undo, AStepThatOnlyOverwritesANumberHasItsOwnLabel)
{
    QarDocument& document = *QarDocumentServices::New("QarPart");
    const QarISpecObject_var feature = QarStartUps::Find("DesignTable")->Instanciate("", document.Containers().front());
    const QarISpecAttrKey_var size = feature->AddAttribute("own size", TCReal)->GetKey();
    const QarISpecAttrAccess_var table = feature;
    document.EnableUndo(1);
    table->SetReal(size, 1);
    document.CloseUndoStep("set 1");
    ASSERT_TRUE(QarSpecObject::Of(table)->OverwriteReal(size, 2));
    // The overwriting has opened a new step that has no label yet. If it had been missed, the
    // label would still be "set 1".
    EXPECT_EQ(document.UndoLabel(), "");
    document.CloseUndoStep("set 2");
    EXPECT_EQ(document.UndoLabel(), "set 2");
    document.Undo();
    // The number before the overwriting comes back, so the two values weren't merged into one
    // step.
    EXPECT_EQ(table->GetReal(size), 1);
    QarDocumentServices::Remove(&document);
}

TEST(Undo, ANewFeatureTakesNoMoreMemoryForWhatItHolds)
{
    std::vector<std::size_t> steps;
    // The same 200 features are made without and with 20 rounds of writing to them in the step
    // that makes them.
    for (const int values : {0, 20}) {
        QarDocument& document = *QarDocumentServices::New("QarPart");
        document.EnableUndo(1);
        document.SetUndoSize(20'000);
        for (int i = 0; i < 200; ++i) {
            const QarISpecObject_var made =
                QarStartUps::Find("DesignTable")->Instanciate("", document.Containers().front());
            const QarISpecAttrAccess_var table = made;
            for (int value = 1; value <= values; ++value) {
                made->SetDisplayName(QarNumberText(value));
                made->SetUpToDate(value % 2);
                table->SetString(table->GetKey("associations"), QarNumberText(value), 0);
                const QarISpecAttrKey_var size = made->AddAttribute("size " + QarNumberText(value), TCReal)->GetKey();
                table->SetReal(size, 1);
                QarSpecObject::Of(made)->OverwriteReal(size, 2);
            }
            document.CloseUndoStep();
        }
        steps.push_back(document.UndoSteps());
        QarDocumentServices::Remove(&document);
    }
    // The limit must have dropped some steps in the plain run. Otherwise both runs could keep all
    // 200, and the equal counts would prove nothing.
    EXPECT_LT(steps.front(), 200);
    EXPECT_EQ(steps.front(), steps.back());
}

TEST(Undo, APropertyThatIsSetAgainAndAgainLeavesRoomForOthers)
{
    QarDocument& document = *QarDocumentServices::New("QarPart");
    const QarIProperty_var feature = document.Root();
    document.EnableUndo(1);
    document.SetUndoSize(20'000);
    // The first step writes 1 to 2000 and the second 2001 to 4000, so each write is a real change.
    // Both steps fit into the limit only if the values in between take no lasting room.
    for (const int first : {0, 2000}) {
        for (int next = 1; next <= 2000; ++next) feature->SetProperty("size", first + next);
        document.CloseUndoStep();
    }
    EXPECT_EQ(document.UndoSteps(), 2);
    document.Undo();
    int size = 0;
    feature->GetProperty("size", size);
    EXPECT_EQ(size, 2000);
    QarDocumentServices::Remove(&document);
}

// A step that fills a list again and again only needs to know the former items.
TEST(Undo, WhatCameAndWentInAStepLeavesRoomForOthers)
{
    QarDocument& document = *QarDocumentServices::New("QarPart");
    const QarISpecObject_var startUp = QarStartUps::Find("DesignTable");
    const QarIContainer_var container = document.Containers().front();
    const QarISpecAttrAccess_var table = startUp->Instanciate("", container);
    const QarISpecAttrKey_var row = table->GetKey("configrow"), parts = table->GetKey("relcomp");
    // Lists the names in order, so a wrong order fails as well as a wrong item.
    const auto items = [&] {
        QarUnicodeString names;
        for (int i = 1; i <= table->GetListSize(parts); ++i) names += table->GetSpecObject(parts, i)->GetName() + " ";
        return names;
    };
    for (const char* name : {"a", "b", "c"}) table->SetSpecObject(parts, startUp->Instanciate(name, container), 0);
    document.EnableUndo(1);
    document.SetUndoSize(100'000);
    // A small step before the long one. It would be the first to go if the long one took too much
    // room.
    table->SetInteger(row, 2);
    document.CloseUndoStep();
    for (int i = 0; i < 2000; ++i) {
        table->SetSpecObject(parts, startUp->Instanciate(QarNumberText(i), container), 1 + i % 4);
        // The list has at most three items after each round, while 2000 new features pass through
        // it.
        if (table->GetListSize(parts) > 3) table->RemoveElement(parts, 1 + i % 3);
    }
    const QarUnicodeString last = items();
    document.CloseUndoStep();
    EXPECT_EQ(document.UndoSteps(), 2);
    EXPECT_TRUE(document.Undo());
    EXPECT_EQ(items(), "a b c ");
    EXPECT_TRUE(document.Redo());
    EXPECT_EQ(items(), last);
    // Undoes the long step again, so that the next undo reaches the small one behind it.
    document.Undo();
    EXPECT_TRUE(document.Undo());
    EXPECT_EQ(table->GetInteger(row), 0);
    QarDocumentServices::Remove(&document);
}

TEST(Undo, WhatWasMadeBeforeItWasSwitchedOnStays)
{
    QarDocument& document = *QarDocumentServices::New("QarPart");
    document.EnableUndo(1);
    const QarISpecAttrAccess_var table =
        QarStartUps::Find("DesignTable")->Instanciate("", document.Containers().front());
    const QarISpecAttrKey_var row = table->GetKey("configrow");
    // Switching off drops the unfinished step in which the table was made. The 2 is then written
    // unrecorded, so the undo below must stop at it and neither go back to 0 nor take the table
    // away.
    document.EnableUndo(0);
    table->SetInteger(row, 2);
    document.EnableUndo(1);
    table->SetInteger(row, 3);
    document.CloseUndoStep();
    EXPECT_TRUE(document.Undo());
    EXPECT_EQ(table->GetInteger(row), 2);
    EXPECT_TRUE(document.Redo());
    EXPECT_EQ(table->GetInteger(row), 3);
    QarDocumentServices::Remove(&document);
}

namespace
{
// A feature to which others refer.
class Input
{
  public:
    // The input is made by its member initialiser, before this body runs, so no undo can take it
    // away.
    Input() { document_->EnableUndo(1); }
    Input(const Input&) = delete;
    ~Input() { QarDocumentServices::Remove(document_); }

    QarDocument& Document() { return *document_; }

    QarISpecObject_var AddReader()
    {
        const QarISpecAttrAccess_var reader = Make();
        reader->SetSpecObject(reader->GetKey("relparamin"), input_, 0);
        return reader;
    }

    std::vector<QarISpecObject_var> Readers() const
    {
        std::vector<QarISpecObject_var> readers;
        // The caller owns the returned list, and the pointer deletes it.
        const std::unique_ptr<QarListValQarBaseUnknown_var> references(input_->InverseAttrLink("", "relparamin", ""));
        for (const QarISpecAttribute_var reference : *references) readers.push_back(reference->GetOwner());
        return readers;
    }

    // Those of them that write the input, too: every third one. Notes how many it takes to ask.
    std::vector<QarISpecObject_var> Writers()
    {
        std::vector<QarISpecObject_var> writers;
        asked = 0;
        QarSpecObject::Of(input_)->References().ForEach(QarIncomingReferences::Writer, [&](const auto& reference) {
            ++asked;
            const bool writes = IsWriter(reference.owner);
            if (writes) writers.emplace_back(reference.owner);
            // The answer goes back to the references, which can remember it: a reader that doesn't
            // write isn't asked again, but one that writes is.
            return writes;
        });
        return writers;
    }
    static bool IsWriter(const QarISpecObject_var& reader)
    {
        // It depends on the place alone, so the expected writers can be worked out without the
        // references.
        return QarSpecObject::Of(reader)->PlaceInContainer() % 3 == 0;
    }
    int asked = 0;

    // That have to be looked at to find the readers.
    std::size_t Places() const { return QarSpecObject::Of(input_)->References().Size(); }

  private:
    QarISpecObject_var Make()
    {
        return QarStartUps::Find("DesignTable")->Instanciate("", document_->Containers().front());
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
    // Make uses the document, so this must be declared after it.
    const QarISpecObject_var input_ = Make();
};
} // namespace

TEST(Undo, DeletedReadersGetTheirPlacesBack)
{
    Input input;
    std::mt19937 random(1);
    // Begins with the state without readers. As in the random test, the last entry is the present
    // one.
    std::vector<std::vector<QarISpecObject_var>> states{input.Readers()}, undone;
    for (int i = 0; i < 1000; ++i) {
        const unsigned choice = random() % 4;
        if (choice == 0 && states.size() > 1) {
            ASSERT_TRUE(input.Document().Undo());
            undone.push_back(states.back());
            states.pop_back();
        } else if (choice == 1 && !undone.empty()) {
            ASSERT_TRUE(input.Document().Redo());
            states.push_back(undone.back());
            undone.pop_back();
        } else {
            std::vector<QarISpecObject_var> readers = input.Readers();
            std::ranges::shuffle(readers, random);
            // After the shuffle, this leaves a random part of the readers, from none to all, to be
            // removed in random order.
            readers.resize(random() % (readers.size() + 1));
            for (const QarISpecObject_var& reader : readers) reader->Remove(reader);
            for (unsigned made = random() % 60; made; --made) input.AddReader();
            // If nothing was removed or added, no step arises. Noting a state would then shift all
            // later comparisons, and what was undone stays available.
            if (!input.Document().CloseUndoStep()) continue;
            states.push_back(input.Readers());
            undone.clear();
        }
        // Vectors compare in order, so readers that come back must also stand where they stood
        // before.
        ASSERT_EQ(input.Readers(), states.back()) << "step " << i;
        // Asking only in about half of the steps lets remembered answers grow old over several
        // changes before they are used.
        if (random() % 2) continue;
        std::vector<QarISpecObject_var> writers = states.back();
        std::erase_if(writers, std::not_fn(&Input::IsWriter));
        ASSERT_EQ(input.Writers(), writers) << "step " << i;
    }
}

TEST(Undo, ReadersAreAskedOnceWhetherTheyWrite)
{
    for (const int readers : {9, 900}) {
        Input input;
        std::vector<QarISpecObject_var> made;
        for (int i = 0; i < readers; ++i) made.push_back(input.AddReader());
        input.Document().CloseUndoStep();
        // Of 9 consecutive places, 3 are multiples of three, wherever they start.
        EXPECT_EQ(input.Writers().size(), readers / 3);
        EXPECT_EQ(input.asked, readers);
        input.Writers();
        // The second time only the writers are asked, 3 of 9 or 300 of 900. Asking all again would
        // make each search as long as the list.
        EXPECT_EQ(input.asked, readers / 3);

        for (const QarISpecObject_var& reader : made) reader->Remove(reader);
        EXPECT_TRUE(input.Writers().empty());
        input.Document().CloseUndoStep();
        input.Document().Undo();
        EXPECT_EQ(input.Writers().size(), readers / 3) << "they may come back as others";
        // What was remembered about the readers must not outlive their removal, so after the undo
        // each is asked afresh.
        EXPECT_EQ(input.asked, readers);
    }
}

TEST(Undo, WhatWasDeletedCostsNothingLater)
{
    Input input;
    QarISpecObject_var reader = input.AddReader();
    for (int i = 0; i < 1000; ++i) {
        // The new reader is added before the former one goes, so the input is never without a
        // reader.
        const QarISpecObject_var former = std::exchange(reader, input.AddReader());
        former->Remove(former);
        input.Document().CloseUndoStep();
    }
    EXPECT_EQ(input.Readers().size(), 1);
    // 1001 readers have been added in all, so the removed ones can't have kept their places, even
    // though undo is on.
    EXPECT_LT(input.Places(), 10);
}

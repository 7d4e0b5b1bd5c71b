/*
 * Checks that a relation follows what it reads of a wing, both from the wing itself and from
 * another document. Reader builds the wing with a Width of 20mm in the set Inner, then a relation
 * Reading that writes the parameter Read. Two tables pair a text with a change and with what Read
 * shows before and after it; the tests take each row through undo, redo, saving, closing and
 * opening. RandomReaders mixes such steps at random and compares Read with a small model of the
 * wing. A change has to be closed with EndStep before Undo can take back just that change.
 */
#include "DrivingText.h"
#include "KnownDocument.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIAllowUserInfo.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarIParmTolerance.h"
#include "QarIRelationEvents.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

// What texts read in another document besides the values that they name.

// Details of a parameter

namespace
{
// One row per detail of Width. The type must fit the text, since Read is created with it. SetRange
// and the tolerances take millimetres here, so 10 shows as 10mm. Without a range both bounds show
// -1e+15mm; so the last row, which keeps lengths with a bound above 0mm, counts 0 first and 1 once
// the bound is 50mm.
const struct {
    const char* text; // "%1" is a length
    const char* type;
    void (*change)(const QarIZebParm_var& width);
    const char *before, *after;
} details[] = {
    {"%1.Constant", "Boolean", [](const auto& width) { width->SetConst(QarZeb::True); }, "false", "true"},
    {"%1.Show", "Boolean", [](const auto& width) { width->SetHidden(QarZeb::True); }, "true", "false"},
    {"%1.UserInfoComment", "String", [](const auto& width) { QarIAllowUserInfo_var(width)->SetComment("Of the wing"); },
     "", "Of the wing"},
    {"%1.InferiorRange", "Length", [](const auto& width) { width->CreateManipulator()->SetRange(10, 1, 50, 1); },
     "-1e+15mm", "10mm"},
    {"%1.SuperiorRange", "Length", [](const auto& width) { width->CreateManipulator()->SetRange(10, 1, 50, 1); },
     "-1e+15mm", "50mm"},
    {"%1.ToleranceMin", "Length", [](const auto& width) { QarIParmTolerance_var(width)->SetMinimumTolerance(-0.1); },
     "0mm", "-0.1mm"},
    {"%1.ToleranceMax", "Length", [](const auto& width) { QarIParmTolerance_var(width)->SetMaximumTolerance(0.1); },
     "0mm", "0.1mm"},
    {"%1.AuthorizedValues.Size()", "Integer",
     [](const auto& width) {
         width->CreateManipulator()->SetAuthorizedValues(QarRawColldouble{10, 20});
     },
     "0", "2"},
    {R"(List(%1).Filter("Length", "x.SuperiorRange > 0mm").Size())", "Integer",
     [](const auto& width) { width->CreateManipulator()->SetRange(10, 1, 50, 1); }, "0", "1"},
};

// A relation reads something of a wing into the parameter Read of its own document.
class Reader : protected TestFolder
{
  public:
    // Find turns this into the object that the relation gets as its input.
    enum Input { Width, Inner, Root }; // "%1" in the text

    // Without document type: in the wing itself.
    Reader(const char* documentType, Input input, const char* text, const char* resultType)
        : document_(documentType ? QarDocumentServices::New(documentType) : nullptr)
    {
        const QarIZebParmFactory_var factory = Place().Containers().front();
        Place().GetLiteralsRoot()->Append(factory->CreateParm(QarParmDictionary::FindType(resultType), "Read"));
        // A text that assigns to "%2" has to become a rule; the others are expressions whose value
        // goes to Read.
        const bool isRule = std::string_view(text).find("%2 = ") != std::string_view::npos;
        Drive(Place(), Result(), text, isRule, {Find(input)}, "Reading");
        // Closes the step of the building, so that the next change is a step of its own.
        EndStep();
    }
    ~Reader()
    {
        // Closing sets a pointer to null, so a document that a test has closed already is skipped
        // here.
        for (QarDocument* document : {wing_, document_})
            if (document) QarDocumentServices::Remove(document);
    }

    // This and the lookups below search anew at each call, because reopening a document replaces
    // its objects. They need the document concerned to be open.
    QarIParmPublisher_var FindInner() const { return QarZebFindChild(wing_->Root(), "Inner", IID_QarIParmPublisher); }
    QarIZebParm_var FindWidth() const { return QarZebFindChildParameter(FindInner(), "Width"); }
    QarIZebRelation_var Relation() const { return QarZebFindChild(Place().Root(), "Reading", IID_QarIZebRelation); }
    std::string Shown() const { return Result()->Show().CastToCharPtr(); }
    // Updates only the document that holds the relation, not a separate wing.
    std::string ShownAfterUpdate() const
    {
        EXPECT_EQ(Place().Update(), S_OK);
        return Shown();
    }
    // Counts evaluations through the relation's own notification, so a relation that is up to date
    // gives 0.
    int RunsInUpdate() const
    {
        int runs = 0;
        // It captures nothing, so that the unary plus can turn it into a plain function pointer;
        // the counter comes in through data instead.
        const auto count = [](const char*, void*, QarNotification*, void* data, int) { ++*static_cast<int*>(data); };
        const QarIRelationEvents_var relation = Relation();
        const int counter =
            AddCallback(nullptr, relation, relation->GetEvaluateNotification(), QarEventMethod(+count), &runs);
        Place().Update();
        // The callback holds the address of runs, so it must go before this method returns.
        RemoveCallback(nullptr, relation, counter);
        return runs;
    }

    // Steps are closed in both documents, because a change of the wing may alter Read in the other
    // one.
    void EndStep() const
    {
        for (QarDocument* document : {wing_, document_})
            if (document) document->CloseUndoStep();
    }
    // Only the wing is undone; a reader elsewhere has to follow by itself. Tests call Redo
    // afterwards, so closing the step here must leave the wing's redo steps in place.
    void Undo() const
    {
        wing_->Undo();
        EndStep();
    }
    void Redo() const
    {
        wing_->Redo();
        EndStep();
    }

    void SaveWing() const { Save(*wing_, "wing"); }
    void CloseWing() { Close(wing_); }
    void OpenWing() { Open(wing_, "wing"); }
    void SaveReader() const { Save(*document_, "reader"); }
    void CloseReader() { Close(document_); }
    void OpenReader() { Open(document_, "reader"); }
    // Both documents are open afterwards: the wing was all the time, or comes last.
    template <class Change>
    void ChangeWhileClosed(Change change, bool isWingLast)
    {
        // The reader is saved and closed before the change, so it can't hear of the change and has
        // to find it out on opening.
        SaveReader();
        CloseReader();
        change();
        EndStep();
        // Saved after the change, so that a wing opened last brings the new state from its file.
        SaveWing();
        if (isWingLast) CloseWing();
        OpenReader();
        if (isWingLast) OpenWing();
    }

  private:
    QarIZebParm_var Find(Input input) const
    {
        // A parameter can be the input itself. A set can't, so it is wrapped in a reference
        // parameter.
        if (input == Width) return FindWidth();
        return QarParmDictionary::GetVolatileFactory()->CreateObjectReference(
            input == Inner ? FindInner() : wing_->GetLiteralsRoot());
    }
    // It has the Width of 20mm in an inner set.
    static QarDocument* MakeWing()
    {
        QarDocument* wing = QarDocumentServices::New("QarPart");
        const QarIContainer_var container = wing->Containers().front();
        const QarISpecObject_var inner = QarStartUps::Find("ParameterSet")->Instanciate("Inner", container);
        wing->GetLiteralsRoot()->Append(inner);
        // Lengths are given in metres here: 0.02 is 20mm.
        QarIParmPublisher_var(inner)->Append(QarIZebParmFactory_var(container)->CreateLength("Width", 0.02));
        // Enabled once the set and Width are there, so that the building isn't among the steps
        // that Undo takes back.
        wing->EnableUndo(1);
        return wing;
    }
    QarDocument& Place() const { return document_ ? *document_ : *wing_; }
    QarIZebParm_var Result() const { return QarZebFindChildParameter(Place().GetLiteralsRoot(), "Read"); }
    void Save(QarDocument& document, const char* file) const
    {
        EXPECT_EQ(QarDocumentServices::SaveAs(&document, Path(file)), S_OK);
    }
    // The reference lets the exchange clear the member itself before the document goes, so the
    // destructor won't remove it twice.
    static void Close(QarDocument*& document) { QarDocumentServices::Remove(std::exchange(document, nullptr)); }
    void Open(QarDocument*& document, const char* file) const
    {
        document = QarDocumentServices::Open(Path(file));
        // Undo is enabled for each opened document anew, and what opening changed is closed as a
        // step, apart from the changes of the test.
        document->EnableUndo(1);
        EndStep();
    }

    // The wing is made first, as it is declared first and has its initializer here. A null
    // document_ means that the relation is in the wing.
    QarDocument *wing_ = MakeWing(), *document_;
};
} // namespace

// No update is asked for: Read must be right as soon as the change, the undo or the redo is done.
TEST(ParameterDetail, IsFollowedFromAllDocuments)
{
    for (const auto& [text, type, change, before, after] : details)
        for (const char* place : {static_cast<const char*>(nullptr), "QarPart", "QarProduct"}) {
            SCOPED_TRACE(std::string(text) + " in " + (place ? place : "the same document"));
            Reader reader(place, Reader::Width, text, type);
            EXPECT_EQ(reader.Shown(), before);
            change(reader.FindWidth());
            reader.EndStep();
            EXPECT_EQ(reader.Shown(), after);
            reader.Undo();
            EXPECT_EQ(reader.Shown(), before);
            reader.Redo();
            EXPECT_EQ(reader.Shown(), after);
        }
}

TEST(ParameterDetail, IsKnownInProductsWhileItsDocumentIsClosed)
{
    for (const auto& [text, type, change, before, after] : details) {
        SCOPED_TRACE(text);
        Reader reader("QarProduct", Reader::Width, text, type);
        // While inactive, the relation leaves Read as it was, so the new value can only come from
        // the activation after the wing is closed.
        reader.Relation()->Desactivate();
        change(reader.FindWidth());
        reader.EndStep();
        EXPECT_EQ(reader.Shown(), before);
        reader.SaveWing();
        reader.CloseWing();
        reader.Relation()->Activate();
        EXPECT_EQ(reader.Shown(), after);
        reader.SaveReader();
        reader.CloseReader();
        reader.OpenReader();
        // Switching it off and on forces an evaluation with the wing still closed, so a value
        // merely saved in Read isn't enough.
        reader.Relation()->Desactivate();
        reader.Relation()->Activate();
        EXPECT_EQ(reader.Shown(), after);
    }
}

// With the wing last, the reader is opened while the document that it reads is absent, and must
// catch up when that comes.
TEST(ParameterDetail, IsFollowedWhenBothDocumentsAreOpenAgain)
{
    for (const auto& [text, type, change, before, after] : details)
        for (const char* place : {"QarPart", "QarProduct"})
            for (const bool isWingLast : {false, true}) {
                SCOPED_TRACE(std::string(text) + " in " + place + (isWingLast ? ", the wing last" : ""));
                Reader reader(place, Reader::Width, text, type);
                reader.ChangeWhileClosed([&] { change(reader.FindWidth()); }, isWingLast);
                EXPECT_EQ(reader.Shown(), after);
            }
}

// Objects that a text finds by itself. It follows them at the next update, and when documents are opened.

namespace
{
// 40mm passes the filter "x > 30mm", which the first 20mm doesn't.
void Widen(const Reader& reader) { reader.FindWidth()->Valuate(0.04); }
void Delete(const Reader& reader) { QarDelete(reader.FindWidth()); }
void AddTo(const QarIParmPublisher_var& place)
{
    // The factory comes from the container of the place itself, so the new length is made in the
    // document that it is added to. Its 50mm pass the 30mm filter too.
    place->Append(QarIZebParmFactory_var(place->GetContainer())->CreateLength("Depth", 0.05));
}
void Add(const Reader& reader) { AddTo(reader.FindInner()); }
// The father of Inner is the literals root, where MakeWing has put it.
void AddToRoot(const Reader& reader) { AddTo(QarISpecObject_var(reader.FindInner())->GetFather()); }

// Read is a Real in these tests, so it isn't counted among the lengths when it is in the wing
// itself. Children are direct ones: the root has only Inner at first, hence 0 lengths although
// Width is deeper down, and 1 after AddToRoot.
const struct {
    Reader::Input input;
    const char* text;
    void (*change)(const Reader& reader);
    const char *before, *after;
} searches[] = {
    {Reader::Root, R"(%1.Query("Length", "x > 30mm").Size())", &Widen, "0", "1"},
    {Reader::Root, R"(%1.Query("Length", "x > 30mm").Size())", &Add, "0", "1"},
    {Reader::Root, R"(%1.Query("Length", "").Size())", &Delete, "1", "0"},
    {Reader::Root, R"(%1.Find("ParameterSet", "", true).GetAttributeReal("Width") / 1mm)", &Widen, "20", "40"},
    {Reader::Inner, "%1.Children.Size()", &Add, "1", "2"},
    {Reader::Root, R"(%1.Children.Filter("Length", "").Size())", &AddToRoot, "0", "1"},
    {Reader::Root, R"(%2 = 0 let l (Length) for l inside %1.Query("Length", "") { %2 = %2 + l/1mm })", &Widen, "20",
     "40"},
};
} // namespace

TEST(FoundObject, IsFollowedFromAllDocuments)
{
    for (const auto& [input, text, change, before, after] : searches)
        for (const char* place : {static_cast<const char*>(nullptr), "QarPart", "QarProduct"}) {
            SCOPED_TRACE(std::string(text) + " in " + (place ? place : "the same document"));
            Reader reader(place, input, text, "Real");
            EXPECT_EQ(reader.ShownAfterUpdate(), before);
            reader.EndStep();
            change(reader);
            reader.EndStep();
            EXPECT_EQ(reader.ShownAfterUpdate(), after);
            reader.EndStep();
            // A second update without a change in between must not evaluate the relation again.
            EXPECT_EQ(reader.RunsInUpdate(), 0) << "nothing has changed";
            reader.Undo();
            EXPECT_EQ(reader.ShownAfterUpdate(), before);
        }
}

TEST(FoundObject, IsFollowedWhenBothDocumentsAreOpenAgain)
{
    for (const auto& [input, text, change, before, after] : searches)
        for (const char* place : {"QarPart", "QarProduct"})
            for (const bool isWingLast : {false, true}) {
                SCOPED_TRACE(std::string(text) + " in " + place + (isWingLast ? ", the wing last" : ""));
                Reader reader(place, input, text, "Real");
                EXPECT_EQ(reader.ShownAfterUpdate(), before);
                reader.ChangeWhileClosed([&] { change(reader); }, isWingLast);
                // Shown without an update: opening the documents must have evaluated the relation
                // already.
                EXPECT_EQ(reader.Shown(), after);
            }
}

// Both together

namespace
{
// The model is a list of wing states with an index to the present one. Each step changes the
// documents and the model alike, and Fault compares the two.
class RandomReaders : RandomChoices
{
  public:
    explicit RandomReaders(unsigned seed)
        : RandomChoices(seed),
          text_(texts[Below(std::size(texts))]),
          reader_(Below(2) ? "QarPart" : "QarProduct", text_.input, text_.text, "Real")
    {
        // The wing has no range until now, though the first State claims a bound of 1001. Saving
        // next makes sure that both files exist before a document is closed.
        SetRange();
        Save();
        steps_ = std::string(text_.text) + "\n";
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    const std::string& Steps() const { return steps_; }
    // Empty when all is as it should be.
    std::string Step()
    {
        static const struct {
            int weight;
            const char* name;
            void (RandomReaders::*change)();
            bool inWing, inReader; // which must be open
        } changes[] = {
            {8, "set the width", &RandomReaders::SetWidth, true, false},
            {8, "set the range", &RandomReaders::SetRange, true, false},
            {6, "undo", &RandomReaders::Undo, true, false},
            {4, "redo", &RandomReaders::Redo, true, false},
            {4, "save", &RandomReaders::Save, true, true},
            {3, "close the wing", &RandomReaders::CloseWing, true, false},
            {3, "close the reader", &RandomReaders::CloseReader, false, true},
            {4, "open", &RandomReaders::Open, false, false},
        };
        const auto& chosen = ChooseByWeight(changes, random_);
        // A choice that needs a closed document counts as an empty step and isn't noted.
        if ((chosen.inWing && !isWingOpen_) || (chosen.inReader && !isReaderOpen_)) return {};
        steps_ += chosen.name + std::string("\n");
        (this->*chosen.change)();
        // With a document closed there is nothing to compare; the next step that leaves both open
        // does it.
        return isWingOpen_ && isReaderOpen_ ? Fault() : "";
    }

  private:
    struct State {
        int width = 20, high = 1001; // in mm
    };
    // Each compute gives the number that its text must show for a state: width 20 and bound 1001
    // give 1021 for the sum, and 0 for the query until the bound is above 1050.
    static constexpr struct {
        Reader::Input input;
        const char* text;
        int (*compute)(State wing);
    } texts[] = {
        {Reader::Width, "%1.SuperiorRange / 1mm", [](State wing) { return wing.high; }},
        {Reader::Width, "(%1 + %1.SuperiorRange) / 1mm", [](State wing) { return wing.width + wing.high; }},
        {Reader::Root, R"(%1.Find("ParameterSet", "", true).GetAttributeReal("Width") / 1mm)",
         [](State wing) { return wing.width; }},
        {Reader::Root, R"(%1.Query("Length", "x.SuperiorRange > 1050mm").Size())",
         [](State wing) { return int(wing.high > 1050); }},
    };

    std::string Fault() const
    {
        const std::string expected = std::to_string(text_.compute(states_[present_]));
        // Texts that read Width directly must be right at once, while those that search for
        // objects need only be right after an update.
        if (text_.input == Reader::Width && reader_.Shown() != expected)
            return reader_.Shown() + " is shown instead of " + expected + "\n";
        const std::string updated = reader_.ShownAfterUpdate();
        reader_.EndStep();
        return updated == expected ? "" : updated + " is shown after an update instead of " + expected + "\n";
    }
    void Take(State next)
    {
        reader_.EndStep();
        // A new change ends what could be redone. With 4 states and present_ at 1, two are kept,
        // the new one is added, and present_ becomes 2.
        states_.resize(present_ + 1);
        states_.push_back(next);
        ++present_;
    }
    void SetWidth()
    {
        State next = states_[present_];
        // Gives 1 to 98 and differs from the old value, so that each change makes a step to undo:
        // 20 becomes 21 to 29, and 95 becomes 6 to 14.
        next.width = next.width % 90 + 1 + Below(9); // another one
        reader_.FindWidth()->Valuate(next.width / 1000.);
        Take(next);
    }
    void SetRange()
    {
        State next = states_[present_];
        // Stays within 1001 to 1099, above any width. The place in that range moves on by 1 to 98
        // of 99, so it can't come back to itself: 1099 can become 1001, but not 1099.
        next.high = 1001 + (next.high - 1000 + Below(98)) % 99; // another one
        reader_.FindWidth()->CreateManipulator()->SetRange(0, 1, next.high, 1);
        Take(next);
    }
    void Undo()
    {
        if (present_ <= first_) return;
        reader_.Undo();
        --present_;
    }
    void Redo()
    {
        if (present_ + 1 == states_.size()) return;
        reader_.Redo();
        ++present_;
    }
    void Save()
    {
        reader_.SaveWing();
        reader_.SaveReader();
        // Kept because a wing that is closed without saving comes back in this state.
        saved_ = states_[present_];
    }
    void CloseWing()
    {
        reader_.CloseWing();
        isWingOpen_ = false;
        // The history ends with the document. What is opened later is the saved state, which is a
        // real one, so undo may go back to index 0.
        states_ = {saved_};
        present_ = first_ = 0;
    }
    void CloseReader()
    {
        reader_.CloseReader();
        isReaderOpen_ = false;
    }
    void Open()
    {
        // Opens one document per step. If both are closed, chance decides which comes first; if
        // both are open, nothing happens.
        if (!isWingOpen_ && (isReaderOpen_ || Below(2))) {
            reader_.OpenWing();
            isWingOpen_ = true;
        } else if (!isReaderOpen_) {
            reader_.OpenReader();
            isReaderOpen_ = true;
        }
    }

    // Must be declared before reader_, which is built from its text and input.
    const std::remove_cvref_t<decltype(texts[0])>& text_;
    Reader reader_;
    std::vector<State> states_{State()}; // of the wing, after each step
    // Undo stops at index 1 at first: state 0 has a bound of 1001 that the wing never had, as its
    // range was set only by the first SetRange.
    std::size_t present_ = 0, first_ = 1;
    State saved_;
    bool isWingOpen_ = true, isReaderOpen_ = true;
    std::string steps_;
};
} // namespace

TEST(RandomReaders, KnowWhatTheOtherDocumentHolds) { RunRandomSeries<RandomReaders>({20, 40}, {300, 100}); }

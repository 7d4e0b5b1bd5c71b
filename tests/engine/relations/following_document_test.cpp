/*
 * Checks undo and redo where relations in one document follow values of another. A Plane holds a
 * formula on the Width of a second document, the wing; when that changes, the plane follows, but
 * the step is the wing's. The tests change either side, end the steps, undo or redo and compare
 * the shown values, partly with listeners that interfere meanwhile. A Fleet does this through
 * lists, and RandomFollowers compares random series with a simple model. Changes run together into
 * one step until it is ended.
 */
#include "DrivingText.h"
#include "KnownReaction.h"
#include "KnownTable.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

// Undo in a document whose relations follow another one.

namespace
{
// Its Span is twice the Width of the wing, which is a document of its own.
struct Plane : KnownDocument {
    Plane()
    {
        wing->EnableUndo(1);
        // Ends the setting up, so that adding the formula becomes a step of its own, which can be
        // undone alone.
        EndStep();
        Follow(span, "Width * 2");
        EndStep();
    }
    ~Plane()
    {
        if (wing) QarDocumentServices::Remove(wing);
    }

    // The formula lies in the plane though its input lies in the wing, so adding it is a step of
    // the plane.
    void Follow(const QarIZebParm_var& output, const char* body)
    {
        QarListValQarBaseUnknown_var candidates{width};
        const QarIZebRelationFactory_var factory = Get().Containers().front();
        const QarIParmPublisher_var root = Get().GetLiteralsRoot();
        root->Append(factory->CreateFormula("", "", "", output, &candidates, body, root, QarZeb::True));
    }
    // Ends the step in both, since a change in one document may have been followed in the other.
    void EndStep() const
    {
        for (QarDocument* document : {wing, &Get()})
            if (document) document->CloseUndoStep();
    }
    void Set(const QarIZebParm_var& parameter, double value) const
    {
        parameter->Valuate(value);
        EndStep();
    }
    bool Undo() const { return TakeBack(&QarDocument::Undo); }
    bool Redo() const { return TakeBack(&QarDocument::Redo); }
    // The step is ended afterwards because relations may have followed what was taken back. False
    // means that there was nothing to take back or to do again.
    bool TakeBack(int (QarDocument::*take)()) const
    {
        const bool isDone = (Get().*take)();
        EndStep();
        return isDone;
    }

    QarDocument* wing = QarDocumentServices::New("QarPart"); // null while it is closed
    // Lengths are in metres: 0.01 is 10mm, so the Span starts with 20mm. The parameter is made in
    // the wing, which therefore has to be declared first.
    const QarIZebParm_var width = MakeLength(*wing, "Width", 0.01);
    const QarIZebParm_var depth = AddLength("Depth", 0.001), span = AddLength("Span", 0);
};

// What leads from the span to a result, which is shown when that is 20mm and 80mm.
const struct {
    const char* name;
    QarIZebParm_var (*add)(Plane& plane);
    const char *narrow, *wide;
} followers[] = {
    {"formula", [](Plane& plane) { return plane.span; }, "20mm", "80mm"},
    {"rule",
     [](Plane& plane) {
         // 20mm isn't above the limit, so the else branch gives 5mm. 80mm is, which gives 80mm +
         // 1mm.
         const QarIZebParm_var length = plane.AddLength("Length", 0);
         plane.AddRule("if Span > 30mm { Length = Span + 1mm } else { Length = 5mm }");
         return length;
     },
     "5mm", "81mm"},
    {"check", [](Plane& plane) { return QarIZebCheck_var(plane.AddCheck("Span < 30mm"))->GetResultParameter(); },
     "true", "false"},
    {"design table",
     [](Plane& plane) {
         const QarIZebParm_var length = plane.AddLength("Length", 0);
         // Has a row for each width from 10mm to 40mm: int(10mm / 10mm) = 1 chooses the 5 and
         // int(40mm / 10mm) = 4 the 8. This follower reads the Width itself, not the Span.
         const KnownTable table(plane, {{"Length (mm)"}, {"5"}, {"6"}, {"7"}, {"8"}});
         table.Bind();
         plane.Follow(table->ConfigurationParameter(), "int(Width / 10mm)");
         return length;
     },
     "5mm", "8mm"},
    {"list",
     [](Plane& plane) {
         const QarIZebParmFactory_var factory = plane.Get().Containers().front();
         plane.Get().GetLiteralsRoot()->Append(factory->CreateParm(QarParmDictionary::ListType, "Sizes"));
         const QarIZebParm_var length = plane.AddLength("Length", 0);
         // Two relations follow one after the other here. The sum is 2*20 + 20 + 1 = 61mm, later
         // 2*80 + 80 + 1 = 241mm.
         plane.AddRule("Sizes = List(2 * Span, Span, 1mm)");
         plane.AddFormula(length, "Sizes.Sum()");
         return length;
     },
     "61mm", "241mm"},
};
} // namespace

TEST(UndoOfFollowers, ReachesTheOwnStepBehindWhatFollowedAnotherDocument)
{
    for (const auto& [name, add, narrow, wide] : followers) {
        SCOPED_TRACE(name);
        Plane plane;
        const QarIZebParm_var result = add(plane);
        plane.EndStep();
        const auto shown = [&] { return plane.depth->Show() + " " + result->Show(); };
        // An undo in the plane brings back its Depth of 1mm, but the result has to stay with the
        // present width of the wing.
        const QarUnicodeString before = QarUnicodeString("1mm ") + wide, after = QarUnicodeString("5mm ") + wide;
        plane.Set(plane.depth, 0.005);
        ASSERT_EQ(shown(), QarUnicodeString("5mm ") + narrow);
        // These are three steps of the wing. The plane's last own step, the Depth, lies behind
        // what followed them.
        for (const double width : {0.02, 0.03, 0.04}) plane.Set(plane.width, width);
        ASSERT_EQ(shown(), after);
        EXPECT_TRUE(plane.Undo());
        EXPECT_EQ(shown(), before);
        EXPECT_TRUE(plane.Redo());
        EXPECT_EQ(shown(), after);

        // Taken back where it was changed, the Width returns from 40mm to 10mm, and the result
        // follows.
        for (int i = 0; i < 3; ++i) plane.wing->Undo();
        EXPECT_EQ(result->Show(), narrow);
    }
}

TEST(UndoOfFollowers, WhatIsTakenBackInOneDocumentIsFollowedInBothAtOnce)
{
    Plane plane;
    const QarIZebParm_var all = MakeLength(*plane.wing, "All", 0); // both depend on each other
    // All is the Span plus the Depth, so a change of the Width goes from the wing to the plane and
    // back again.
    MakeSum(*plane.wing, "Sum", {plane.span, plane.depth}, all)->Activate();
    plane.EndStep();
    const auto shown = [&] { return plane.span->Show() + " " + all->Show(); };
    plane.Set(plane.depth, 0.002);
    plane.Set(plane.width, 0.02);
    ASSERT_EQ(shown(), "40mm 42mm");
    const std::size_t steps = plane.Get().UndoSteps(), wingSteps = plane.wing->UndoSteps();

    plane.width->Valuate(0.05);
    // Drops the open change to 50mm. The Width is 20mm again, and both documents have followed
    // that.
    plane.wing->DropUndoStep();
    EXPECT_EQ(shown(), "40mm 42mm");
    // Each document takes back its own value. First the Depth returns to 1mm, which gives 40 + 1,
    // then the Width to 10mm, which gives 20 + 1. The redos bring 20 + 2 and at last 40 + 2.
    plane.Get().Undo();
    EXPECT_EQ(shown(), "40mm 41mm");
    plane.wing->Undo();
    EXPECT_EQ(shown(), "20mm 21mm");
    plane.Get().Redo();
    EXPECT_EQ(shown(), "20mm 22mm");
    plane.wing->Redo();
    EXPECT_EQ(shown(), "40mm 42mm");
    plane.EndStep();
    // What was followed on the way has added no steps on either side.
    EXPECT_EQ(plane.Get().UndoSteps(), steps);
    EXPECT_EQ(plane.wing->UndoSteps(), wingSteps);
}

TEST(UndoOfFollowers, WhatAListenerChangesMeanwhileIsAStepAsTheUsers)
{
    // In the second turn a step is undone first, so that there is something to redo, which the
    // listener's change has to discard.
    for (const bool isAnyUndone : {false, true}) {
        SCOPED_TRACE(isAnyUndone);
        Plane plane;
        plane.Set(plane.depth, 0.005);
        if (isAnyUndone) plane.Undo();
        const QarUnicodeString before = plane.depth->Show();
        const std::size_t steps = plane.Get().UndoSteps();
        // Captures nothing, so that it converts to a plain function. The plane comes through the
        // data pointer.
        const auto setDepth = [](const char*, void*, QarNotification*, void* data, int) {
            static_cast<Plane*>(data)->depth->Valuate(0.007);
        };
        const int listener =
            AddCallback(nullptr, plane.span, QarIParmEvents_var(plane.span)->GetChangeValueNotification(),
                        QarEventMethod(setDepth), &plane);
        plane.Set(plane.width, 0.02);
        // Taken off before the undo, so that it can't set the 7mm again.
        RemoveCallback(nullptr, plane.span, listener);
        EXPECT_EQ(plane.depth->Show(), "7mm");
        // The new Span doesn't count as a step, but the new Depth does. Undo takes back just that,
        // and the Span keeps the 40mm that follow from the wing.
        EXPECT_EQ(plane.Get().UndoSteps(), steps + 1);
        EXPECT_FALSE(plane.Get().CanRedo());
        EXPECT_TRUE(plane.Undo());
        EXPECT_EQ(plane.depth->Show() + " " + plane.span->Show(), before + " 40mm");
    }
}

// The host drops the step afterwards, in which others have followed.
TEST(UndoOfFollowers, LeavesWhatHasFollowedAStepThatAListenerEnds)
{
    KnownDocument part;
    const QarIZebParm_var width = part.AddLength("Width", 0.001), span = part.AddLength("Span", 0),
                          area = part.AddLength("Area", 0);
    part.AddFormula(span, "2 * Width");
    part.AddFormula(area, "2 * Span");
    part.Get().CloseUndoStep();
    // Ends the step while relations are still following: the Span has its new value, and the Area,
    // which depends on it, comes later.
    const auto end = [](const char*, void*, QarNotification*, void* document, int) {
        static_cast<QarDocument*>(document)->CloseUndoStep();
    };
    AddCallback(nullptr, span, QarIParmEvents_var(span)->GetChangeValueNotification(), QarEventMethod(+end),
                &part.Get());
    width->Valuate(0.002);
    // Drops what was recorded after the listener had ended the step. The Area has to keep its 2 *
    // 2 * 2mm = 8mm all the same, as the Width is still 2mm. Undo takes back the whole change, to
    // 2 * 2 * 1mm.
    part.Get().DropUndoStep();
    EXPECT_EQ(area->Show(), "8mm");
    part.Get().Undo();
    EXPECT_EQ(area->Show(), "4mm");
}

TEST(UndoOfFollowers, BringsBackTheResultOfAFormulaThatIsFailing)
{
    KnownDocument part;
    const QarIZebParm_var width = part.AddLength("Width", 0.003), span = part.AddLength("Span", 0);
    part.AddFormula(span, "1mm / (Width / 1mm - 2)");
    part.Get().CloseUndoStep();
    // Undoes just when the Span has no value. The undo gives it one, so it doesn't call for
    // another undo.
    const auto undo = [](const char*, void* told, QarNotification*, void* document, int) {
        if (!QarIZebParm_var(static_cast<QarBaseUnknown*>(told))->IsSet()) static_cast<QarDocument*>(document)->Undo();
    };
    AddCallback(nullptr, span, QarIParmEvents_var(span)->GetChangeValueNotification(), QarEventMethod(+undo),
                &part.Get());
    // 3mm gives 1mm / (3 - 2) = 1mm, but 2mm would divide by zero. The Span loses its value, and
    // the listener undoes in the midst of the evaluation. Both former values have to be back
    // afterwards.
    width->Valuate(0.002);
    EXPECT_EQ(width->Show() + " " + span->Show(), "3mm 1mm");
}

TEST(UndoOfFollowers, FollowsWhatAListenerHasUndoneMeanwhile)
{
    struct Listener {
        Plane plane;
        bool hasUndone = false;
    };
    for (const bool isUndoneInWing : {false, true}) {
        SCOPED_TRACE(isUndoneInWing);
        Listener listener;
        const Plane& plane = listener.plane;
        for (const double width : {0.02, 0.03, 0.04}) plane.Set(plane.width, width);
        const auto undo = [](const char*, void*, QarNotification*, void* data, int) {
            auto& self = *static_cast<Listener*>(data);
            // The undo changes the Span too, which calls this again. The flag is set before it, so
            // it happens once.
            if (!std::exchange(self.hasUndone, true)) self.plane.wing->Undo();
        };
        AddCallback(nullptr, plane.span, QarIParmEvents_var(plane.span)->GetChangeValueNotification(),
                    QarEventMethod(undo), &listener);
        // In the wing, the listener's undo comes on top of the first one: from 40mm over 30mm to
        // 20mm. Otherwise it takes back the open change to 50mm, and the 40mm remain.
        if (isUndoneInWing)
            plane.wing->Undo();
        else
            plane.width->Valuate(0.05);
        EXPECT_TRUE(listener.hasUndone);
        EXPECT_EQ(plane.width->Show() + " " + plane.span->Show(), isUndoneInWing ? "20mm 40mm" : "40mm 80mm");
    }
}

// It would come with half of what relations have followed.
TEST(UndoOfFollowers, CantBeTakenBackWhenAListenerHasDoneItMeanwhile)
{
    struct Listener {
        Plane plane;
        // canRedo starts as true, so that the test also fails when the listener is never called.
        bool hasUndone = false, canRedo = true;
    } listener;
    const Plane& plane = listener.plane;
    plane.Set(plane.depth, 0.005);
    plane.Set(plane.width, 0.02);
    const auto undo = [](const char*, void*, QarNotification*, void* data, int) {
        auto& self = *static_cast<Listener*>(data);
        if (std::exchange(self.hasUndone, true)) return;
        // Takes back the Depth in the plane while the Span is following the wing. Whether that can
        // be redone is asked at once, before the following has come to its end.
        self.plane.Get().Undo();
        self.canRedo = self.plane.Get().CanRedo();
    };
    AddCallback(nullptr, plane.span, QarIParmEvents_var(plane.span)->GetChangeValueNotification(),
                QarEventMethod(+undo), &listener);
    plane.width->Valuate(0.03);
    // The undone Depth stays undone, and the Span has still followed to 2 * 30mm.
    EXPECT_EQ(plane.depth->Show() + " " + plane.span->Show(), "1mm 60mm");
    EXPECT_FALSE(listener.canRedo);
}

TEST(UndoOfFollowers, KeepsTheOwnStepsHoweverOftenTheOtherDocumentChanges)
{
    for (const auto& follower : followers) {
        SCOPED_TRACE(follower.name);
        Plane plane;
        follower.add(plane);
        plane.EndStep();
        // Limits what is kept for undo. The many changes that are followed below must not push the
        // three steps of the Depth out of it.
        plane.Get().SetUndoSize(100'000);
        for (const double depth : {0.002, 0.003, 0.004}) plane.Set(plane.depth, depth);
        // The remainder is taken first, so the Width runs through 0mm, 10mm, 20mm and 30mm.
        for (int i = 0; i < 300; ++i) plane.Set(plane.width, i % 4 / 100.0);
        for (const char* depth : {"3mm", "2mm", "1mm"}) {
            EXPECT_TRUE(plane.Undo());
            EXPECT_EQ(plane.depth->Show(), depth);
        }
    }
}

TEST(UndoOfFollowers, TakesBackTheFormulaWithAllThatItHasFollowed)
{
    const Plane plane;
    plane.Set(plane.width, 0.03);
    // The last step of the plane itself is the one that added the formula, so the Span is back at
    // 0mm. Changing the Width then doesn't prevent the redo, and the formula gives 2 * 40mm, not
    // the 60mm of before.
    EXPECT_TRUE(plane.Undo());
    EXPECT_EQ(plane.span->Show(), "0mm");
    plane.Set(plane.width, 0.04);
    EXPECT_TRUE(plane.Redo());
    EXPECT_EQ(plane.span->Show(), "80mm");
}

TEST(UndoOfFollowers, GoesOnWhenTheOtherDocumentIsOpenedAgain)
{
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("wing.part");
    Plane plane;
    plane.Set(plane.depth, 0.005);
    plane.Set(plane.width, 0.04);
    ASSERT_EQ(QarDocumentServices::SaveAs(plane.wing, file), S_OK);
    // The pointer is null before the document goes, so EndStep and the destructor skip it from
    // then on.
    QarDocumentServices::Remove(std::exchange(plane.wing, nullptr));
    EXPECT_TRUE(plane.Undo());
    EXPECT_EQ(plane.depth->Show(), "1mm");
    plane.wing = QarDocumentServices::Open(file);
    plane.EndStep();
    // The Width was saved with 40mm, so the Span keeps its 80mm while the wing is closed and
    // opened and the Depth is redone.
    EXPECT_EQ(plane.span->Show(), "80mm");
    EXPECT_TRUE(plane.Redo());
    EXPECT_EQ(plane.depth->Show(), "5mm");
    EXPECT_EQ(plane.span->Show(), "80mm");
}

TEST(UndoOfFollowers, FollowsAParameterAgainThatWasDeletedMeanwhile)
{
    const Plane plane;
    // Looks the parameter up anew, since plane.width still refers to the one that gets deleted.
    const auto width = [&] { return QarIZebParm_var(QarZebFindChild(plane.wing->Root(), "Width", IID_QarIZebParm)); };
    plane.Set(plane.depth, 0.005);
    const std::size_t steps = plane.Get().UndoSteps();
    QarISpecObject_var(plane.width)->Remove(plane.width);
    plane.EndStep();
    EXPECT_EQ(plane.span->Show(), "20mm") << "the formula has got its last value instead";
    plane.wing->Undo();
    plane.EndStep();
    EXPECT_EQ(plane.Get().UndoSteps(), steps) << "the user has changed nothing here";
    // The formula has to follow the parameter that the undo brought back. Its 60mm and 80mm below
    // are twice the new Width, while undo and redo in the plane move just the Depth.
    plane.Set(width(), 0.03);
    EXPECT_EQ(plane.span->Show(), "60mm");
    EXPECT_TRUE(plane.Undo());
    EXPECT_EQ(plane.depth->Show(), "1mm");
    EXPECT_EQ(plane.span->Show(), "60mm");
    plane.Set(width(), 0.04);
    EXPECT_TRUE(plane.Redo());
    EXPECT_EQ(plane.depth->Show(), "5mm");
    EXPECT_EQ(plane.span->Show(), "80mm");
}

TEST(UndoOfFollowers, ARuleThatAppendsDoesSoOnlyForNewValues)
{
    const TestFolder folder;
    Plane plane;
    const QarIZebParmFactory_var factory = plane.Get().Containers().front();
    plane.Get().GetLiteralsRoot()->Append(factory->CreateParm(QarParmDictionary::ListType, "Sizes"));
    plane.AddRule("Sizes.Append(1 * Width)", {plane.width});
    plane.EndStep();
    const auto size = [&] { return QarIList_var(plane.Find("Sizes"))->GetSize(); };
    plane.Set(plane.depth, 0.005);
    plane.Set(plane.width, 0.02);
    // One value comes from adding the rule with 10mm, the other from the change to 20mm.
    ASSERT_EQ(size(), 2);
    // Undo and redo move just the Depth here. The rule reads the same Width as before, so running
    // it again would append a value that nobody has changed.
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(plane.Undo());
        EXPECT_EQ(size(), 2);
        EXPECT_TRUE(plane.Redo());
        EXPECT_EQ(size(), 2);
    }
    EXPECT_EQ(QarDocumentServices::SaveAs(plane.wing, folder.Path("wing")), S_OK);
    plane.SaveAndReopen();
    EXPECT_EQ(size(), 2);
    // The wing has stayed open and still has its step. The Width returns to 10mm, which differs
    // from the last value that the rule has read, so it appends a third one.
    plane.wing->Undo();
    EXPECT_EQ(size(), 3);
}

// It wouldn't do that again by itself.
TEST(UndoOfFollowers, TakesBackAloneWhatAReactionHasDone)
{
    Plane plane;
    const QarIZebParm_var widest = plane.AddLength("Widest", 0.01);
    AddReaction(plane, "ValueChange", {plane.width}, [&](const auto&) { widest->Valuate(plane.width->Value()); });
    plane.EndStep();
    plane.Set(plane.depth, 0.005);
    plane.Set(plane.width, 0.02);
    ASSERT_EQ(widest->Show(), "20mm");
    // What the reaction has done counts as a step of the plane, unlike what a relation follows. So
    // the first undo takes back the Widest and the second one the Depth.
    EXPECT_TRUE(plane.Undo());
    EXPECT_EQ(widest->Show(), "10mm");
    EXPECT_EQ(plane.depth->Show(), "5mm");
    EXPECT_TRUE(plane.Undo());
    EXPECT_EQ(plane.depth->Show(), "1mm");
}

TEST(UndoOfFollowers, AnUpdateWithALabelIsAStepOfItsOwn)
{
    const Plane plane;
    plane.Set(plane.depth, 0.005);
    plane.width->Valuate(0.02);
    // Without a label, a change of the Span that merely follows the wing would be no step. With
    // one it is, so the undo stops there and the Depth keeps its 5mm.
    EXPECT_TRUE(plane.Get().CloseUndoStep("update"));
    EXPECT_EQ(plane.Get().UndoLabel(), "update");
    EXPECT_TRUE(plane.Undo());
    EXPECT_EQ(plane.depth->Show(), "5mm");
}

namespace
{
// A product that reads a list of the wing, which holds its Width.
struct Fleet {
    // The list holds the parameter itself, so a new Width changes what the list adds up to.
    Fleet() { QarIList_var(sizes)->InsertItem(1, width); }
    // A copy would remove the product a second time.
    Fleet(const Fleet&) = delete;
    ~Fleet() { QarDocumentServices::Remove(document); }

    static QarIZebParm_var AddList(QarDocument& place, const char* name)
    {
        const QarIZebParmFactory_var factory = place.Containers().front();
        const QarIZebParm_var list = factory->CreateParm(QarParmDictionary::ListType, name);
        place.GetLiteralsRoot()->Append(list);
        return list;
    }

    void CheckUndo(double narrow, double wide) const
    {
        // Ends the step first, so that the undo takes back just the change to 7. It happens in the
        // wing alone; the product has to follow each time.
        wing.Get().CloseUndoStep();
        width->Valuate(7.);
        ASSERT_EQ(ValueOf(span), wide);
        wing.Get().Undo();
        EXPECT_EQ(ValueOf(span), narrow);
        wing.Get().Redo();
        EXPECT_EQ(ValueOf(span), wide);
    }

    KnownDocument wing;
    const QarIZebParm_var width = wing.AddLength("Width", 5), sizes = AddList(wing.Get(), "Sizes");
    QarDocument* const document = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var span = MakeLength(*document, "Span", 0);
};
} // namespace

TEST(UndoOfFollowers, ReachesProductsThatReadAList)
{
    static const struct {
        const char* computed; // a list of the product between both
        const char* text;
        // The Width is 5m, then 7m. A list joined to itself doubles the sum to 10 and 14. Only the
        // 7m pass the limit of 6m, which turns 1m into 2m and the number of filtered items from 0
        // into 1.
        double narrow, wide;
    } readers[] = {
        {nullptr, "%2 = %1.Sum()", 5, 7},
        {nullptr, "if %1.Sum() > 6m { %2 = 2m } else { %2 = 1m }", 1, 2},
        {"%1", "%2 = %1.Sum()", 5, 7},
        {"%1 + %1", "%2 = %1.Sum()", 10, 14},
        {"%1.Filter(\"Length\", \"x > 6m\")", "%2 = 1m * %1.Size()", 0, 1},
    };
    for (const auto& [computed, text, narrow, wide] : readers) {
        SCOPED_TRACE(std::string(text) + " from " + (computed ? computed : "the list"));
        const Fleet fleet;
        // Either the text reads the list of the wing directly, or one of the product that is
        // computed from it.
        const QarIZebParm_var list = computed ? Fleet::AddList(*fleet.document, "Computed") : fleet.sizes;
        if (computed) Drive(*fleet.document, list, computed, false, {fleet.sizes});
        Drive(*fleet.document, fleet.span, text, true, {list});
        fleet.CheckUndo(narrow, wide);
    }
}

TEST(UndoOfFollowers, ReachesProductsThroughAnyNumberOfLists)
{
    const Fleet fleet;
    QarIZebParm_var list = fleet.sizes;
    std::string text = "let l (List) l = %1 ";
    for (const char* name : {"First", "Second", "Third", "Fourth"}) {
        // The new list takes the place of the old one, which goes inside it: First holds Sizes,
        // Second holds First, and so on. The text gets one GetItem for each level, so the fourth
        // leads back to Sizes.
        const QarIZebParm_var inner = std::exchange(list, Fleet::AddList(*fleet.document, name));
        QarIList_var(list)->InsertItem(1, inner);
        text += "l = l.GetItem(1) ";
    }
    Drive(*fleet.document, fleet.span, text + "%2 = l.Sum()", true, {list});
    fleet.CheckUndo(5, 7);
}

namespace
{
// Two documents, in each of which a sum follows the values of both.
class RandomFollowers
{
  public:
    explicit RandomFollowers(unsigned seed) : random_(seed)
    {
        // Both sums read both documents, so whatever one of them changes has to be followed in
        // each.
        for (const Place& place : places_)
            MakeSum(place.document.Get(), "Sum", {places_[0].own, places_[1].own}, place.sum)->Activate();
        EndStep();
        // Setting up has made steps too. What comes on top of this number belongs to the series.
        for (Place& place : places_) place.stepsBefore = place.document.Get().UndoSteps();
    }

    // Does something by chance in one of the documents and in the model of it, then gives what
    // differs between them. An empty text means that nothing does.
    std::string Step()
    {
        Place& place = places_[random_() % 2];
        const unsigned choice = random_() % 4;
        if (choice < 2) {
            // The numbers don't repeat, so a value from the wrong step can't pass for the right
            // one.
            place.own->Valuate(double(++number_));
            // A new step discards what could have been redone. With the values 0, 1, 2 and present
            // at 1, setting 3 leaves 0, 1, 3 and present at 2.
            place.values.resize(place.present + 1);
            place.values.push_back(number_);
            ++place.present;
        } else if (choice == 2 && place.present) {
            // The model still has a step to take back, so the document has to have one as well.
            if (!place.document.Get().Undo()) return "nothing can be undone\n";
            --place.present;
        } else if (choice == 3 && place.present + 1 < place.values.size()) {
            if (!place.document.Get().Redo()) return "nothing can be done again\n";
            ++place.present;
        }
        // Also notes an undo or redo for which the model had no step, where nothing was done.
        steps_ += std::string(choice < 2    ? "set"
                              : choice == 2 ? "undo"
                                            : "redo") +
                  " in " + std::to_string(&place - places_) + "\n";
        // Sometimes ends the steps twice, as an end without any change in between must not add a
        // step.
        if (random_() % 2) EndStep();
        EndStep();
        return Faults();
    }
    const std::string& Steps() const { return steps_; }

  private:
    struct Place {
        KnownDocument document;
        const QarIZebParm_var own = document.AddLength("Own", 0), sum = document.AddLength("Sum", 0);
        // The entry at present is what Own has to show. Those before it can be undone, those
        // behind it redone.
        std::vector<int> values = {0}; // after each step
        std::size_t present = 0, stepsBefore = 0;
    };

    void EndStep() const
    {
        for (const Place& place : places_) place.document.Get().CloseUndoStep();
    }
    std::string Faults() const
    {
        std::string faults;
        int sum = 0;
        for (const Place& place : places_) sum += place.values[place.present];
        for (const Place& place : places_) {
            if (ValueOf(place.own) != place.values[place.present]) faults += "another own value\n";
            if (ValueOf(place.sum) != sum) faults += "another sum\n";
            // Just the document's own changes may count. A step for a sum that followed the other
            // document would show up here.
            if (place.document.Get().UndoSteps() != place.stepsBefore + place.present) faults += "other steps\n";
        }
        return faults;
    }

    std::mt19937 random_;
    Place places_[2];
    int number_ = 0;
    std::string steps_;
};
} // namespace

TEST(UndoOfFollowers, LeadsBackAndForthInBothDocuments) { RunRandomSeries<RandomFollowers>({5, 100}, {300, 300}); }

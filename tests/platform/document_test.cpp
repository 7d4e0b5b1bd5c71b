/*
 * Builds small graphs of features in a document and checks how updates, undo, deletion, callbacks,
 * closing and automatic naming treat them. The extension Step sits on a start-up made by the
 * fixture and appends a feature's name to the shared list built when its build succeeds, so a test
 * reads from that list what was built and in which order. Mourned writes to the same list when its
 * feature is deleted or closed. The list grows until it is emptied, so tests clear it between
 * phases, and the fixture's destructor removes the current document and resets the list for the
 * next test.
 */
#include "QarCallbackManager.h"
#include "QarClass.h"
#include "QarDocumentServices.h"
#include "QarIBuild.h"
#include "QarISpecAttribute.h"
#include "QarMetaClass.h"
#include "QarMfErrUpdate.h"
#include "QarSpecLifeCycleObjectExt.h"
#include "QarSpecListSizes.h"
#include "QarSpecNotification.h"
#include "QarSpecObjServices.h"
#include "QarStartUps.h"
#include "QarTrial.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <stdexcept>

namespace
{
// Log shared by both extensions. Builds that fail or throw leave no entry, so it tells successful
// work, in order.
std::vector<std::string> built;

// A step in a calculation: notes that it was built.
class Step : public virtual QarIBuild
{
    QAR_CLASS(Step, QarBaseUnknown, QarIBuild)
  public:
    // The feature's name chooses the outcome: "throws" leaves by an exception, the name in failing
    // returns E_FAIL, "tries" first runs a nested update, and other names just succeed.
    HRESULT Build() override
    {
        const std::string name = QarISpecObject_var(this)->GetName().CastToCharPtr();
        // Counted before anything can fail, so that attempts also covers the builds that never
        // reach the log.
        ++attempts;
        if (name == "throws") throw std::runtime_error("in another library");
        if (name == failing) return E_FAIL;
        // The nested trial runs before the name is logged, so "tries" comes into the list after
        // whatever happened in the trial.
        if (name == "tries") TryInVain();
        built.push_back(name);
        return S_OK;
    }

    // The feature of this name fails to build. "none" switches that off, which holds as long as no
    // test gives a feature this name.
    static inline std::string failing = "none";
    // Must be set before a feature named "tries" is built, as TryInVain uses it unchecked. Being
    // static, it outlives a document unless the test lets go of it.
    static inline QarISpecObject_var tried;
    static inline int attempts = 0;

  private:
    // Updates the feature in tried inside a trial and expects it to fail. Setting failing to its
    // name causes the failure; setting it back lets the surrounding update build the same feature
    // afterwards.
    static void TryInVain()
    {
        const QarTrial trial;
        failing = tried->GetName().CastToCharPtr();
        EXPECT_THROW(tried->Update(), QarMfErrUpdate::ThrowSmartPtr);
        failing = "none";
    }
};
QAR_EXTENSION(Step, "TestStep");

// Has its say when its feature is deleted.
class Mourned : public QarSpecLifeCycleObjectExt
{
    QAR_CLASS(Mourned, QarSpecLifeCycleObjectExt)
  public:
    // Logs before handing over to the base class, while the feature can still tell its name. A
    // nonzero closing gives for example "closed last", zero gives "deleted top".
    HRESULT remove(int closing) override
    {
        const QarISpecObject_var feature = this;
        // Leaves before the entry is written and before the base class has done its part, so a
        // feature of this name never shows up in the log.
        if (feature->GetName() == "throws") throw std::runtime_error("in another library");
        built.push_back((closing ? "closed " : "deleted ") + std::string(feature->GetName().CastToCharPtr()));
        return QarSpecLifeCycleObjectExt::remove(closing);
    }
};
QAR_EXTENSION(Mourned, "TestMourned");

// Adapts a callback to a std::function, whose address travels as the client data. The function
// must therefore live as long as the callback can fire, and assigning a new one to the same
// variable changes what a registered callback does.
void Call(const char*, void*, QarNotification*, void* action, int) { (*static_cast<std::function<void()>*>(action))(); }

class Document : public testing::Test
{
  protected:
    // Removes whichever document the member holds by now, so a test that removes it itself must
    // first put another in its place. The log is cleared last because closing can still add
    // entries to it.
    ~Document() override
    {
        QarDocumentServices::Remove(document);
        Step::failing = "none";
        built.clear();
    }

    QarISpecObject_var Make(const char* name) { return startUp->Instanciate(name, container); }
    // Without an index the object is added at the end of the list, so connecting b and then c
    // leaves both. It expects S_OK; a test of a refused connection has to call SetSpecObject
    // directly.
    static void Connect(const char* list, const QarISpecObject_var& feature, const QarISpecObject_var& other)
    {
        const QarISpecAttrAccess_var access = feature;
        EXPECT_EQ(access->SetSpecObject(access->GetKey(list), other), S_OK);
    }
    // Names of the parts, in order, each with its own parts.
    static std::string Parts(const QarISpecObject_var& feature)
    {
        const QarISpecAttrAccess_var access = feature;
        std::string text = feature->GetName().CastToCharPtr();
        // The caller owns the returned list. It is null for a feature without parts, which ends
        // the recursion with the bare name and no brackets.
        const std::unique_ptr<QarListValQarISpecObject_var> parts(access->GetSpecObjects(access->GetKey("parts")));
        if (!parts) return text;
        text += "(";
        // The list counts from 1. A part is recognised as the first by identity, not by its name,
        // so equal names still get their space.
        for (const QarISpecObject_var& part : *parts) text += (part == (*parts)[1] ? "" : " ") + Parts(part);
        return text + ")";
    }

    // Members are initialised in this order, and the container is taken from the document, so the
    // document has to stay first.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    // The type "TestStep" is what ties features made from this start-up to Step, and they take
    // over both lists declared here.
    const QarISpecObject_var startUp = [] {
        const QarISpecObject_var made = QarMake<QarSpecObject>(QarMetaClass::Declare("TestStep", nullptr));
        // The last argument is the quality: with 1 the reader follows what it refers to as an
        // input, with 2 it drives it as an output. "parts" holds components instead, which belong
        // to their father and are deleted with it.
        made->AddAttribute("inputs", TCList, TCReference, 1);
        made->AddAttribute("parts", TCList, TCComponent);
        return made;
    }();
};
} // namespace

TEST_F(Document, UpdateBuildsEachFeatureOnceAfterWhatItReads)
{
    // The features form a diamond, a read by b and c, and these by d. They are made in another
    // order than the one expected, so that creation order alone can't give the right result.
    const QarISpecObject_var a = Make("a"), d = Make("d"), b = Make("b"), c = Make("c"), driver = Make("driver");
    for (const QarISpecObject_var& middle : {b, c}) {
        Connect("inputs", middle, a);
        Connect("inputs", d, middle);
    }
    // As an output of driver, a has to wait for it, although driver was made last.
    driver->AddAttribute("outputs", TCList, TCReference, 2);
    Connect("outputs", driver, a);
    EXPECT_EQ(document->Update(), S_OK);
    EXPECT_EQ(built, (std::vector<std::string>{"driver", "a", "b", "c", "d"}));
    EXPECT_TRUE(d->IsUpToDate());

    built.clear();
    // Outdates a and what follows from it, but not driver, which is why driver is missing from the
    // next list.
    a->SetUpToDate(0);
    EXPECT_FALSE(d->IsUpToDate());
    Step::failing = "b";
    // The failure of b holds back only d, which reads it; c doesn't depend on b and is still
    // built.
    EXPECT_EQ(document->Update(), E_FAIL);
    EXPECT_EQ(built, (std::vector<std::string>{"driver", "a", "c"})) << "the others are built all the same";
    // Updating a single feature reports the failure of its input as an exception, whereas the
    // document returns E_FAIL.
    EXPECT_THROW(d->Update(), QarMfErrUpdate::ThrowSmartPtr);
    Step::failing = "none";
    built.clear();
    EXPECT_EQ(document->Update(), S_OK);
    // a and c kept their state from the failed update, so only the feature that failed and the one
    // that waited are left.
    EXPECT_EQ(built, (std::vector<std::string>{"b", "d"}));
}

TEST_F(Document, UpdateGoesOnAfterAnExceptionOfAnotherLibrary)
{
    const QarISpecObject_var first = Make("throws"), second = Make("second");
    // An exception of a foreign type is turned into a failure of that one feature, and the update
    // goes on with the next.
    EXPECT_EQ(document->Update(), E_FAIL);
    EXPECT_EQ(built, std::vector<std::string>{"second"});
    // With its new name the step no longer throws. The failed feature has stayed outdated, so the
    // next update tries it again, while "second" isn't rebuilt.
    first->SetName("first");
    EXPECT_EQ(document->Update(), S_OK);
    EXPECT_EQ(built, (std::vector<std::string>{"second", "first"}));
}

TEST_F(Document, LongChainsNeedNoStack)
{
    // Long enough that an update or an outdating that recursed once per link would run out of
    // stack.
    constexpr int length = 100000;
    QarISpecObject_var last = Make("");
    const QarISpecObject_var first = last;
    for (int i = 1; i < length; ++i) {
        const QarISpecObject_var next = Make("");
        Connect("inputs", next, last);
        last = next;
    }
    EXPECT_EQ(last->Update(), S_OK);
    EXPECT_EQ(built.size(), length);
    // Outdating must travel from one end of the chain to the other, over 99999 links.
    first->SetUpToDate(0);
    EXPECT_FALSE(last->IsUpToDate());

    first->SetName("first");
    Step::failing = "first";
    // Nothing else resets this counter, so it still holds the builds of the chain and of earlier
    // tests.
    Step::attempts = 0;
    EXPECT_EQ(document->Update(), E_FAIL);
    // The first feature fails, and the other 99999 aren't even attempted because each waits for
    // the one before.
    EXPECT_EQ(Step::attempts, 1) << "all others wait for it";
}

TEST_F(Document, UndoTakesBackStepsAndRedoMakesThemAgain)
{
    const QarISpecObject_var top = Make("top"), a = Make("a"), b = Make("b"), c = Make("c");
    for (const QarISpecObject_var& part : {a, b, c}) Connect("parts", top, part);
    // top also reads one of its own parts, so deleting b has to clear a reference as well as a
    // component, and undo has to restore both.
    Connect("inputs", top, b);
    document->EnableUndo(1);
    // Recording starts with EnableUndo, so the connections made above can't be taken back.
    EXPECT_EQ(document->Undo(), 0);

    // Entry 0 is the state before the first step and entry i the state after step i, here "top(a b
    // c)", "top(a b(c))", "top(a(D) b(c))" and "top(a(D))".
    std::vector<std::string> states{Parts(top)};
    const auto step = [&](const char* label) {
        document->CloseUndoStep(label);
        states.push_back(Parts(top));
    };
    // A component has one father, so connecting c to b also takes it away from top.
    Connect("parts", b, c);
    step("move");
    // Making, connecting and renaming belong to one step and must be undone together.
    const QarISpecObject_var d = Make("d");
    Connect("parts", a, d);
    d->SetName("D");
    step("make");
    // Takes c along, as it has been a part of b since the first step.
    top->Remove(b);
    step("delete");
    EXPECT_EQ(states.back(), "top(a(D))");
    const QarISpecAttrAccess_var access = top;
    // The entry stays in the list and becomes null, so the positions of later entries wouldn't
    // shift.
    EXPECT_EQ(access->GetListSize(access->GetKey("inputs")), 1);
    EXPECT_FALSE(access->GetSpecObject(access->GetKey("inputs"), 1));

    // The second round checks that a full redo leaves a history that can be undone once more.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(document->UndoLabel(), "delete");
        // The state is now entry 3, so the first undo must lead to entry 2 and the third to entry
        // 0.
        for (int i = 2; i >= 0; --i) {
            EXPECT_TRUE(document->Undo());
            EXPECT_EQ(Parts(top), states[i]);
        }
        // Handles taken before the deletion must be valid again after undo, so the feature may not
        // be replaced by a copy.
        EXPECT_TRUE(access->GetSpecObject(access->GetKey("inputs"), 1) == b) << "the same object";
        EXPECT_FALSE(document->Undo());
        for (int i = 1; i <= 3; ++i) {
            EXPECT_TRUE(document->Redo());
            EXPECT_EQ(Parts(top), states[i]);
        }
        EXPECT_FALSE(document->Redo());
    }
}

TEST_F(Document, ExtensionsHaveTheirSayInADeletion)
{
    // Parts of this type use Mourned, while reader is a Step and adds nothing to the log when it
    // goes.
    const QarISpecObject_var type = QarMake<QarSpecObject>(QarMetaClass::Declare("TestMourned", nullptr));
    type->AddAttribute("parts", TCList, TCComponent);
    const QarISpecObject_var top = type->Instanciate("top", container), part = type->Instanciate("part", container),
                             reader = Make("reader");
    Connect("parts", top, part);
    Connect("inputs", reader, part);
    const QarISpecAttrAccess_var access = reader;
    int resolved = 0, unresolved = 0;
    EXPECT_EQ(QarSpecGetListAnySize(reader, access->GetKey("inputs"), resolved, unresolved), 1);
    EXPECT_EQ(resolved, 1);
    // Marks both as up to date by hand, which spares an update and makes sure that it is
    // MarkForRebuild that outdates the reader.
    reader->SetUpToDate(1);
    part->SetUpToDate(1);
    QarCast<Mourned>(LifeCycleObject_var(part)->GetImpl(1))->MarkForRebuild();
    EXPECT_FALSE(reader->IsUpToDate());

    top->Remove(top);
    // The father has its say before its parts. Exchanging the list empties it in the same
    // statement, so only the closing below is seen afterwards.
    EXPECT_EQ(std::exchange(built, {}), (std::vector<std::string>{"deleted top", "deleted part"}));
    EXPECT_TRUE(part->IsNull());
    // The list still has its one entry, which now counts as unresolved because its feature is
    // gone.
    EXPECT_EQ(QarSpecGetListAnySize(reader, access->GetKey("inputs"), resolved, unresolved), 1);
    EXPECT_EQ(unresolved, 1);
    const QarISpecObject_var last = type->Instanciate("last", container);
    // The new document is made and stored in the member before the old one is removed, so the
    // fixture's destructor finds a valid document and doesn't remove the old one twice.
    QarDocumentServices::Remove(std::exchange(document, QarDocumentServices::New("QarPart")));
    EXPECT_EQ(built, std::vector<std::string>{"closed last"});
}

TEST_F(Document, ListenersMayDeleteMoreAndKeepComponents)
{
    const QarISpecObject_var top = Make("top"), group = Make("group"), a = Make("a"), b = Make("b");
    Connect("parts", top, group);
    for (const QarISpecObject_var& part : {a, b}) Connect("parts", group, part);
    document->EnableUndo(1);
    // Runs while a is being deleted and deletes the group that a belongs to, so one deletion
    // begins inside another and meets the same feature again.
    std::function<void()> deleteGroup = [&] { group->Remove(group); };
    const char* deletion = QarISpecEvents_var(top)->GetDeleteNotification();
    ::AddCallback(top, a, deletion, &Call, &deleteGroup);
    top->Remove(a);
    EXPECT_EQ(Parts(top), "top");
    // No step was closed in between, so the deletion asked for and the one made by the listener
    // come back with a single undo.
    document->Undo();
    EXPECT_EQ(Parts(top), "top(group(a b))");

    // Hangs a under top while its father is being deleted. That takes it out of the deletion,
    // whereas b stays in the group and goes with it.
    std::function<void()> keepPart = [&] { Connect("parts", top, a); };
    ::AddCallback(top, group, deletion, &Call, &keepPart);
    top->Remove(group);
    EXPECT_EQ(Parts(top), "top(a)");
    // The mark set when the deletion of the group began must be taken off the part that was kept.
    EXPECT_FALSE(QarSpecObjServices::WillBeRemoved(a));
    EXPECT_TRUE(b->IsNull());
}

TEST_F(Document, CanDeleteWhatAListenerHasKeptOnce)
{
    const QarISpecObject_var top = Make("top"), group = Make("group"), part = Make("part");
    Connect("parts", top, group);
    Connect("parts", group, part);
    // A listener that throws stops the deletion, and its exception reaches the caller of Remove.
    std::function<void()> answer = [] { throw std::runtime_error("still in use"); };
    ::AddCallback(top, group, QarISpecEvents_var(top)->GetDeleteNotification(), &Call, &answer);
    EXPECT_THROW(top->Remove(group), std::runtime_error);
    // Had a mark been left on the group or its part, the second attempt below could take them for
    // already being deleted.
    for (const QarISpecObject_var& kept : {group, part}) EXPECT_FALSE(QarSpecObjServices::WillBeRemoved(kept));
    // The callback holds the address of answer, so it now runs the new function without being
    // registered again.
    answer = [] {};
    top->Remove(group);
    EXPECT_EQ(Parts(top), "top");
}

TEST_F(Document, ClosesAlthoughAFeatureFails)
{
    const QarISpecObject_var type = QarMake<QarSpecObject>(QarMetaClass::Declare("TestMourned", nullptr)),
                             first = type->Instanciate("throws", container),
                             last = type->Instanciate("last", container);
    // The feature "throws" leaves its remove by an exception. Closing must go on to the next
    // feature and still end the first, whose handle turns null.
    QarDocumentServices::Remove(std::exchange(document, QarDocumentServices::New("QarPart")));
    EXPECT_EQ(built, std::vector<std::string>{"closed last"});
    EXPECT_TRUE(first->IsNull());
}

TEST_F(Document, LeavesFeaturesInTheHandsOfOthersWhoKnowOnlyThese)
{
    QarDocument* other = QarDocumentServices::New("QarPart");
    const QarISpecObject_var reader = startUp->Instanciate("far", QarIContainer_var(other->Containers().front()));
    const QarISpecObject_var father = Make("father"), near = Make("near"), part = Make("held"), input = Make("alone");
    // These handles keep the features themselves alive after their document is gone, so that their
    // references can still be examined.
    const QarVar<QarSpecObject> held = QarSpecObject::Of(part), alone = QarSpecObject::Of(input);
    Connect("parts", father, held);
    for (const QarISpecObject_var& each : {near, reader}) Connect("inputs", each, held);
    Connect("inputs", near, alone);
    // Names the owners of all references to a feature, the father included, in the order they were
    // made, each followed by a space.
    const auto readers = [](const QarSpecObject& feature) {
        std::string names;
        feature.References().ForEach(
            [&](const auto& reference) { names += reference.owner->GetName().CastToCharPtr() + std::string(" "); });
        return names;
    };
    EXPECT_EQ(readers(*held), "father near far ");
    // Takes away the references held by father and near. The reader in the other document is still
    // there, so its reference must stay.
    QarDocumentServices::Remove(document);
    EXPECT_EQ(readers(*held), "far ");
    EXPECT_EQ(readers(*alone), "");
    EXPECT_FALSE(held->Father());
    QarDocumentServices::Remove(other);
    EXPECT_EQ(readers(*held), "");
    // The member still pointed to the removed document, and the fixture's destructor needs one
    // that it can remove.
    document = QarDocumentServices::New("QarPart");
}

TEST_F(Document, MayBeClosedByItsUpdate)
{
    document->AddContainer("QarProdCont");
    const QarISpecObject_var first = Make("first"), second = Make("second");
    // Runs from within the update. As the member is exchanged, the destructor later removes the
    // new document and not the one closed here.
    std::function<void()> close = [&] {
        QarDocumentServices::Remove(std::exchange(document, QarDocumentServices::New("QarPart")));
    };
    ::AddCallback(second, first, QarSpecNewEvents::UpdateEvent, &Call, &close);
    // The update notices that its document has gone: it ends without an error and doesn't get to
    // second.
    EXPECT_EQ(document->Update(), S_OK);
    EXPECT_EQ(built, std::vector<std::string>{"first"});
}

TEST_F(Document, AReferenceCountsFromWhenItIsAnInput)
{
    const QarISpecObject_var input = Make("input"), reader = Make("reader");
    // Declared without a quality, so at first the reference is neither an input nor an output.
    const QarISpecAttribute_var notes = reader->AddAttribute("notes", TCList, TCReference);
    Connect("notes", reader, input);
    document->EnableUndo(1);
    // Brings everything up to date, outdates the input and tells whether the reader became
    // outdated with it.
    const auto isFollowed = [&] {
        document->Update();
        input->SetUpToDate(0);
        return !reader->IsUpToDate();
    };
    EXPECT_FALSE(isFollowed());
    // Closing a step on both sides gives the change of quality a step of its own, which undo and
    // redo then switch off and on.
    document->CloseUndoStep();
    notes->SetQuality(1);
    document->CloseUndoStep();
    EXPECT_TRUE(isFollowed());
    document->Undo();
    EXPECT_FALSE(isFollowed());
    document->Redo();
    EXPECT_TRUE(isFollowed());
}

TEST_F(Document, AReferenceCountsFromWhenItIsAnOutput)
{
    const QarISpecObject_var driver = Make("driver"), output = Make("output");
    const QarISpecAttribute_var notes = driver->AddAttribute("notes", TCList, TCReference);
    Connect("notes", driver, output);
    document->EnableUndo(1);
    // Tells whether outdating the feature also outdates output. The output is then outdated in any
    // case and updated: if it is driven, the build of its driver comes first and the log has two
    // entries, otherwise only its own.
    const auto drives = [&](const QarISpecObject_var& feature) {
        document->Update();
        feature->SetUpToDate(0);
        built.clear();
        const bool isOutdated = !output->IsUpToDate();
        output->SetUpToDate(0);
        output->Update();
        EXPECT_EQ(built.size(), isOutdated ? 2 : 1);
        return isOutdated;
    };
    EXPECT_FALSE(drives(driver));
    document->CloseUndoStep();
    notes->SetQuality(2);
    document->CloseUndoStep();
    EXPECT_TRUE(drives(driver));
    document->Undo();
    EXPECT_FALSE(drives(driver));
    document->Redo();
    EXPECT_TRUE(drives(driver));

    // The copy takes over the reference and its quality from driver, and must drive the output by
    // itself once driver is deleted.
    const QarISpecObject_var copy = driver->Instanciate("copy", container);
    driver->Remove(driver);
    EXPECT_TRUE(drives(copy));
    document->CloseUndoStep();
    copy->Remove(copy);
    document->CloseUndoStep();
    // Restoring the deleted copy has to restore its effect on the output too, not just the
    // feature.
    document->Undo();
    EXPECT_TRUE(drives(copy));
}

TEST_F(Document, AnOutputOfItsStartUpIsOneOfTheFeature)
{
    const QarISpecObject_var output = Make("output"), other = Make("other");
    // The start-up's own list isn't hidden by the list of the feature: driver drives output
    // through the start-up and other through its own entry.
    startUp->AddAttribute("outputs", TCList, TCReference, 2);
    Connect("outputs", startUp, output);
    const QarISpecObject_var driver = Make("driver");
    Connect("outputs", driver, other);
    document->Update();
    driver->SetUpToDate(0);
    EXPECT_FALSE(output->IsUpToDate() || other->IsUpToDate());
    startUp->RemoveAttribute("outputs"); // else it holds a feature that holds it
}

TEST_F(Document, UndoKeepsWhatOtherDocumentsChanged)
{
    QarDocument* other = QarDocumentServices::New("QarPart");
    const QarISpecObject_var input = startUp->Instanciate("input", other->Containers().front()),
                             reader = Make("reader"), last = Make("last");
    Connect("inputs", reader, input);
    Connect("inputs", last, reader);
    document->Update();
    document->EnableUndo(1);
    // Gives the undo something to take back in last, so that its earlier state is restored.
    last->SetName("Last");
    // This change belongs to the other document, so undoing here doesn't take it back. The
    // restored state of last was built from the input before this change and can't count as up to
    // date.
    input->SetUpToDate(0);
    document->Update();
    document->Undo();
    EXPECT_FALSE(last->IsUpToDate()) << "it may be as it was with the former input";
    QarDocumentServices::Remove(other);
}

TEST_F(Document, OwnsNoFeaturesOfAnother)
{
    QarDocument* other = QarDocumentServices::New("QarPart");
    const QarISpecObject_var top = Make("top"), part = startUp->Instanciate("part", other->Containers().front());
    const QarISpecAttrAccess_var access = top;
    // A refused connection must leave both sides alone: top gets no part and part gets no father.
    EXPECT_TRUE(FAILED(access->SetSpecObject(access->GetKey("parts"), part)));
    EXPECT_EQ(Parts(top), "top");
    EXPECT_FALSE(part->GetFather());
    QarDocumentServices::Remove(other);
}

TEST_F(Document, WhatIsMadeAgainAfterAnUpdateIsBuilt)
{
    const QarISpecObject_var input = Make("input"), reader = Make("reader");
    document->EnableUndo(1);
    Connect("inputs", reader, input);
    document->Undo();
    // Builds both features while they are unconnected. The redo then outdates them again, and the
    // last update must build them in the order of the restored connection.
    document->Update();
    document->Redo();
    built.clear();
    document->Update();
    EXPECT_EQ(built, (std::vector<std::string>{"input", "reader"}));
}

TEST_F(Document, ATrialOutdatesOnlyWhatItHasBuilt)
{
    const QarISpecObject_var size = Make("size"), pad = Make("pad"), hole = Make("hole");
    Connect("inputs", pad, size);
    Connect("inputs", hole, size);
    document->Update();
    {
        const QarTrial trial;
        size->SetUpToDate(0);
    }
    EXPECT_TRUE(pad->IsUpToDate());
    {
        const QarTrial trial;
        pad->SetUpToDate(0);
        pad->Update();
        EXPECT_TRUE(pad->IsUpToDate());
    }
    EXPECT_TRUE(hole->IsUpToDate());
    built.clear();
    document->Update();
    EXPECT_EQ(built, std::vector<std::string>{"pad"});
}

TEST_F(Document, WhatFailsInATrialDoesNotFailInTheUpdateAroundIt)
{
    // tries is made first, so that pad is still unbuilt when the trial inside the build of tries
    // makes it fail.
    const QarISpecObject_var tries = Make("tries"), pad = Make("pad");
    Step::tried = pad;
    EXPECT_EQ(document->Update(), S_OK);
    // Lets go of the static handle before the fixture removes the document.
    Step::tried = NULL_var;
    EXPECT_EQ(built, (std::vector<std::string>{"tries", "pad"}));
}

TEST_F(Document, AutomaticNumbersFollowTheHighestInUse)
{
    const QarVar<QarSpecObject> formula = QarStartUps::Find("RelationExpFct");
    const auto make = [&] {
        const QarISpecObject_var made = formula->Instanciate("", container);
        made->SetAutoNameFather(document->Root());
        return made;
    };
    const QarISpecObject_var first = make(), second = make();
    EXPECT_EQ(second->GetDisplayName(), "Formula.2");
    // Leaves number 1 free, but the next number follows the highest in use, 2, and so is 3. Once
    // Formula.3 is deleted too, the highest is 2 again and 3 is given anew.
    first->Remove(first);
    const QarISpecObject_var third = make();
    EXPECT_EQ(third->GetDisplayName(), "Formula.3");
    third->Remove(third);
    EXPECT_EQ(make()->GetDisplayName(), "Formula.3");
}

TEST_F(Document, AutomaticNamesAreNeverGivenTwice)
{
    const auto make = [&](const char* startUp) {
        const QarISpecObject_var made = QarStartUps::Find(startUp)->Instanciate("", container);
        made->SetAutoNameFather(document->Root());
        return made;
    };
    // With the highest number taken, naming falls back to the lowest free one, here 1.
    make("RelationExpFct")->SetDisplayName("Formula.999999999");
    EXPECT_EQ(make("RelationExpFct")->GetDisplayName(), "Formula.1") << "no number is left above";
    // A feature of another type occupies the name as well, so after 1 the next free number is 3.
    make("Literal")->SetDisplayName("Formula.2");
    EXPECT_EQ(make("RelationExpFct")->GetDisplayName(), "Formula.3");
    // None of these counts as number 4: one is too large, one has a letter after the digit, one
    // has other text in front and one has no digits.
    for (const char* name : {"Formula.4000000000", "Formula.4a", "My Formula.4", "Formula."})
        make("RelationExpFct")->SetDisplayName(name);
    EXPECT_EQ(make("RelationExpFct")->GetDisplayName(), "Formula.4");
    const QarISpecObject_var five = make("RelationExpFct");
    // With a leading zero it still counts as number 5. So 5 isn't free after Formula.5 itself is
    // deleted, and the next name gets 6.
    make("RelationExpFct")->SetDisplayName("Formula.05");
    five->Remove(five);
    EXPECT_EQ(make("RelationExpFct")->GetDisplayName(), "Formula.6");
}

TEST_F(Document, AStepTellsWhatItChangedAndAnUpdateLeavesWhatCanBeMadeAgain)
{
    const QarISpecObject_var top = Make("top"), part = Make("part");
    document->EnableUndo(1);
    // Nothing has changed since recording began, so there is no step to close.
    EXPECT_FALSE(document->CloseUndoStep());
    Connect("parts", top, part);
    EXPECT_TRUE(document->CloseUndoStep());
    const std::vector<QarVar<QarSpecObject>> changed = document->UndoFeatures();
    // Connecting changes both ends, the father and the part. Their order in the list is left open,
    // so both orders pass.
    ASSERT_EQ(changed.size(), 2);
    EXPECT_TRUE((changed[0] == part && changed[1] == top) || (changed[0] == top && changed[1] == part));

    document->Undo();
    // Building isn't a change to be undone: it neither starts a step nor discards what can be made
    // again, so the redo still works.
    document->Update();
    EXPECT_FALSE(document->CloseUndoStep());
    EXPECT_TRUE(document->Redo());
    EXPECT_EQ(Parts(top), "top(part)");
    document->Update();
    // The update after the redo added no step either, so one undo leads back to the start and a
    // second finds nothing.
    EXPECT_TRUE(document->Undo());
    EXPECT_EQ(Parts(top), "top");
    EXPECT_FALSE(document->Undo());
}

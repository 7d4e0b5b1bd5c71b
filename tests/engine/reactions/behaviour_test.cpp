/*
 * Checks scripts that hang below a feature and run when that feature is dropped. The fixture makes
 * two holders, "a" and "b", and one behaviour below "a". A drop runs the script, the script calls
 * its holder, and the extension Holder adds the holder's name to a static text, which Run collects
 * and clears. Tests therefore compare texts such as "a b ", which show who ran, how often and in
 * what order. Holder::action lets a test do something in the middle of a running script.
 */
#include "KnownDocument.h"
#include "QarBaseObject.h"
#include "QarBehaviourFactory.h"
#include "QarDropFeature.h"
#include "QarIParmRestore.h"
#include "QarISpecAttribute.h"
#include "QarStartUps.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebSwitches.h"
#include "ScriptSetting.h"
#include "ShownBoxes.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <functional>

// Scripts that run when something happens to their holder.
namespace
{
// Notes that a script has called it, and does what the test wants.
class Holder : public QarBaseObject
{
    QAR_CLASS(Holder, QarBaseObject, QarosBase)
  public:
    HRESULT InvokeByName(const QarUnicodeString&, int, const VARIANT*, int, VARIANT*) override
    {
        // The name is added before the action runs, so an action can tell from the text which
        // holder is calling. The method name from the script isn't looked at.
        called += QarISpecObject_var(GetImpl(0))->GetName() + " ";
        if (action) action();
        return S_OK;
    }

    static inline QarUnicodeString called;
    static inline std::function<void()> action;
};
QAR_EXTENSION(Holder, "TestHolder");

class Behaviour : public testing::Test
{
  protected:
    ~Behaviour() override
    {
        // The statics outlive the test, while the actions capture its locals and members by
        // reference. This body runs before the members are destroyed, so nothing that happens
        // while the document goes can reach a stale action.
        Holder::action = nullptr;
        Holder::called = "";
    }

    static constexpr const char* event = "QarDropFeatureEvent";
    static constexpr const char* statements = "Set holder = bhvmyEvent.GetDroppedFeature\nholder.Call";

    QarISpecObject_var AddHolder(const char* name)
    {
        return QarStartUps::Declare("TestHolder", nullptr)->Instanciate(name, document.Get().Containers().front());
    }
    void Drop(const QarISpecObject_var& feature)
    {
        const QarZebSetting asNotification(QarZebVersion8, 0);
        QarPathElement path(document.Get().Root());
        QarDropFeature::Drop(feature, &path);
    }
    // Drops each holder; gives those whose scripts have run, in order.
    std::string Run()
    {
        QarListValQarBaseUnknown_var holders;
        document.Get().Containers().front()->ListMembers("QarISpecObject", holders);
        for (const QarISpecObject_var holder : holders)
            if (holder && holder->IsSubTypeOf("TestHolder")) Drop(holder);
        // Empties the text for the next run. The old text is copied into the std::string before
        // the temporary that owns the characters is gone.
        return std::exchange(Holder::called, "").CastToCharPtr();
    }
    void DeleteAndUndo(const QarISpecObject_var& feature)
    {
        // Without this, the deletion would share an undo step with what came before it, and Undo
        // would take back more than the deletion.
        document.Get().CloseUndoStep();
        QarDelete(feature);
        EXPECT_EQ(Run(), "");
        document.Get().Undo();
        EXPECT_EQ(Run(), "a ");
    }

    KnownDocument document;
    // The order of these members matters: AddHolder needs the document, and the behaviour needs
    // "a".
    const QarISpecObject_var a = AddHolder("a"), b = AddHolder("b");
    const QarISpecObject_var behaviour = QarBehaviourFactory::MakeBehaviour(event, statements, a);
};
} // namespace

TEST_F(Behaviour, FollowsItsFather)
{
    EXPECT_EQ(Run(), "a ");
    AddChild(b, "parts", behaviour);
    EXPECT_EQ(Run(), "b ");
    const QarISpecAttrAccess_var holder = b;
    // Takes the behaviour out of the list without deleting it. With no father it has no holder to
    // listen to, until it is added to "a" below.
    holder->RemoveSpecObject(holder->GetKey("parts"), behaviour, 1);
    EXPECT_EQ(Run(), "");
    AddChild(a, "parts", behaviour);
    EXPECT_EQ(Run(), "a ");
}

TEST_F(Behaviour, RunsOnceAfterUndoCopyingAndLoading)
{
    DeleteAndUndo(behaviour);
    DeleteAndUndo(a);
    document.Get().Redo();
    EXPECT_EQ(Run(), "");
    document.Get().Undo();
    // The copy brings its own behaviour. One name for each holder shows that undo and redo haven't
    // left a second reaction behind.
    a->Instanciate("copy", a->GetFeatContainer());
    EXPECT_EQ(Run(), "a copy ");

    const ScriptSetting allow(0);
    document.SaveAndReopen();
    EXPECT_EQ(Run(), "a copy ");
}

TEST_F(Behaviour, TakesAnotherEventWithTheNextRestoreAndAnotherScriptAtOnce)
{
    const QarISpecAttrAccess_var attributes = behaviour;
    attributes->SetString(QARZEB_SPECKEY_bhvAction, "");
    EXPECT_EQ(Run(), "");
    attributes->SetString(QARZEB_SPECKEY_bhvAction, statements);
    attributes->SetString(QARZEB_SPECKEY_bhvmyEvent, "QarSpecModify");
    EXPECT_EQ(Run(), "a ");
    // Until here the old event still counted, although the attribute had changed. Restore makes
    // the behaviour listen to the new one, so a drop no longer starts it.
    QarIParmRestore_var(behaviour)->Restore();
    EXPECT_EQ(Run(), "");
}

TEST_F(Behaviour, IsNotEnteredAgainWhileItsScriptRuns)
{
    QarBehaviourFactory::MakeBehaviour(event, statements, b);
    // The script of "a" drops both: "a" is still running and is passed over, "b" starts. The
    // script of "b" drops both again, and now both are running, so the text ends as "a b ".
    Holder::action = [&] {
        Drop(a);
        Drop(b);
    };
    Drop(a);
    EXPECT_EQ(Holder::called, "a b ");
}

TEST_F(Behaviour, MayDeleteItselfAndItsHolder)
{
    const QarISpecObject_var other = QarBehaviourFactory::MakeBehaviour(event, statements, b);
    // In the first call the text is "a " and the behaviour deletes itself while its script runs.
    // In the second it is "a b ", so "b" goes, together with the behaviour below it.
    Holder::action = [&] { QarDelete(Holder::called == "a " ? behaviour : b); };
    EXPECT_EQ(Run(), "a b ");
    EXPECT_TRUE(behaviour->IsNull() && other->IsNull());
    EXPECT_EQ(Run(), "");
}

TEST_F(Behaviour, ShowsWhyItsScriptFailed)
{
    QarISpecAttrAccess_var(behaviour)->SetString(QARZEB_SPECKEY_bhvAction, "x = 1\nx = bhvmyEvent.Missing");
    const ShownBoxes user;
    Run();
    // Position 0 means that the text begins with the word, and -1 below would mean that it isn't
    // found.
    EXPECT_EQ(user.text.SearchSubString("Warning|"), 0) << user.text.CastToCharPtr();
    EXPECT_NE(user.text.SearchSubString("Missing"), -1) << user.text.CastToCharPtr();
}

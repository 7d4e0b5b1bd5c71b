/*
 * Tests scripts as features of a document: how they are stored, how they check their arguments,
 * and how their changes are undone. The fixture owns the document and creates scripts through the
 * factory in its first container. A change is checked by closing the undo step and reading its
 * label, and errors of a run are read from the boxes shown later.
 */
#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarContainerLog.h"
#include "QarIJuxVBScript.h"
#include "QarIRedrawEvent.h"
#include "QarIZebFunction.h"
#include "QarIZebMacrosSet.h"
#include "QarIZebRelationFactory.h"
#include "QarZebParmServices.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

// Scripts that a document keeps.
namespace
{
class ScriptFeature : public testing::Test
{
  protected:
    QarIZebRelationFactory_var Factory() { return document.Get().Containers().front(); }
    QarIJuxVBScript_var AddScript(const char* arguments, const char* text)
    {
        const QarISpecObject_var script = Factory()->CreateJuxMacro(arguments, text);
        script->SetDisplayName("Widen");
        // Puts the script into a macros set below the literals root, which is where the first test
        // looks for it after reopening.
        QarZebParmServices::AddToCurrentMacrosSet(script, document.Get().GetLiteralsRoot());
        return script;
    }
    // That of the last step, which ends now.
    QarUnicodeString Label()
    {
        // The step has to be closed first, so that the label read is that of the change just made.
        document.Get().CloseUndoStep();
        return document.Get().UndoLabel();
    }

    KnownDocument document;
};

QarUnicodeString CompleteText(const QarIJuxVBScript_var& script)
{
    QarUnicodeString text;
    EXPECT_EQ(script->GetCompleteScriptText(text), S_OK);
    return text;
}
} // namespace

TEST_F(ScriptFeature, IsKeptWithItsDocument)
{
    AddScript("a, b", "a = b\nEnd Sub");
    document.SaveAndReopen();
    QarListValQarISpecObject_var scripts;
    document.Get().GetLiteralsRoot()->GetAllChildren(QarIJuxVBScript::ClassName(), scripts);
    // These lists count from 1, so the only script is scripts[1].
    ASSERT_EQ(scripts.Size(), 1);
    EXPECT_TRUE(QarIZebMacrosSet_var(scripts[1]->GetFather()));
    EXPECT_EQ(CompleteText(scripts[1]), "Sub main (a, b)\na = b\nEnd Sub");
    // Without arguments and text a script still gets the entry point main, an empty line and an
    // end.
    EXPECT_EQ(CompleteText(Factory()->CreateJuxMacro()), "Sub main ()\n\nEnd Sub");
}

TEST_F(ScriptFeature, GetsAsManyArgumentsAsItDeclares)
{
    const QarIZebFunction_var script = AddScript("a, b", "a = b\nEnd Sub");
    // One value for the two declared arguments, hence "1 instead of 2".
    QarListValQarBaseUnknown_var arguments = {QarZebUsrFactory::Current()->CreateReal("", 1)};
    // Delayed messages outlive a test, so old ones are shown before the recorder exists.
    QarZebValueServices::ShowDelayedMessages(); // of other tests
    // The run itself only queues its message; the box appears with the next call to show them.
    script->Run(&arguments, NULL_var, nullptr);
    const ShownBoxes user;
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.text, "Error|Wrong number of arguments|The script \"Widen\" got the wrong number of arguments: 1 "
                         "instead of 2.");
}

TEST_F(ScriptFeature, CanBeUndone)
{
    const QarIJuxVBScript_var script = AddScript("", "\nEnd Sub");
    EXPECT_EQ(Label(), "Creation vbscript");
    script->SetScriptText("x = 1\nEnd Sub");
    EXPECT_EQ(Label(), "VBScript text modified");
    script->SetEntryPoint("first");
    EXPECT_EQ(Label(), "VBScript entrypoint modified");
    script->SetArgumentsString("p");
    EXPECT_EQ(Label(), "VBScript argumentsString modified");
    // The handle stays usable after the deletion, but the calls made through it fail.
    QarDelete(script);
    EXPECT_EQ(Label(), "VBScript deleted");
    QarUnicodeString text;
    EXPECT_EQ(script->GetScriptText(text), E_FAIL);
    EXPECT_EQ(script->Run(0), E_FAIL);

    // Takes back the deletion alone, so the text, entry point and arguments set before it are all
    // there again.
    document.Get().Undo();
    EXPECT_EQ(CompleteText(QarISpecObject_var(script->GetImpl(0))), "Sub first (p)\nx = 1\nEnd Sub");
}

#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarIJuxVBScript.h"
#include "QarIJuxVBScriptError.h"
#include "QarIRedrawEvent.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebMacrosSet.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarJuxVBScript.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"
#include "TestButton.h"
#include "TestDocument.h"
#include "any.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>

// Scripts that a document keeps.
namespace
{
// A feature whose members all do the same.
class Witness : public virtual QarBaseDispatch
{
    QAR_CLASS(Witness, QarBaseUnknown, QarBaseDispatch)
  public:
    using Action = std::function<void(const any& argument)>;
    static inline Action action;

    HRESULT InvokeByName(const QarUnicodeString&, int, const VARIANT* arguments, int count, VARIANT*) override
    {
        action(count ? any(arguments[0]) : any());
        return S_OK;
    }
};
QAR_EXTENSION(Witness, "TestWitness");

QarIZebParmFactory_var Values() { return QarZebUsrFactory::Current(); }

// As an argument of a script.
QarIZebParm_var MakeWitness(Witness::Action action)
{
    Witness::action = std::move(action);
    return Values()->CreateObjectReference(MakeStored("TestWitness", nullptr, "Witness"));
}

void Call(const QarIZebFunction_var& script, QarListValQarBaseUnknown_var arguments = {})
{
    script->Run(&arguments, NULL_var, nullptr);
}

class ScriptFeature : public testing::Test
{
  protected:
    QarIJuxVBScript_var AddScript(const char* arguments, const char* statements)
    {
        return document->AddScript("Widen", arguments, statements);
    }
    // That of the last step, which ends now.
    QarUnicodeString Label()
    {
        document->Get().CloseUndoStep();
        return document->Get().UndoLabel();
    }

    std::optional<KnownDocument> document{std::in_place};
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
    AddScript("a, b", "a = b");
    document->SaveAndReopen();
    QarListValQarISpecObject_var scripts;
    document->Get().GetLiteralsRoot()->GetAllChildren(QarIJuxVBScript::ClassName(), scripts);
    ASSERT_EQ(scripts.Size(), 1);
    EXPECT_TRUE(QarIZebMacrosSet_var(scripts[1]->GetFather()));
    EXPECT_EQ(CompleteText(scripts[1]), "Sub main (a, b)\na = b\nEnd Sub");
    const QarIZebRelationFactory_var factory = document->Get().Containers().front();
    EXPECT_EQ(CompleteText(factory->CreateJuxMacro()), "Sub main ()\n\nEnd Sub");
}

TEST_F(ScriptFeature, GetsAsManyArgumentsAsItDeclares)
{
    QarZebValueServices::ShowDelayedMessages(); // of other tests
    Call(AddScript("a, b", "a = b"), {Values()->CreateReal("", 1)});
    const ShownBoxes user;
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.text, "Error|Wrong number of arguments|The script \"Widen\" got 1 instead of 2.");
}

TEST_F(ScriptFeature, CanBeUndone)
{
    const QarIJuxVBScript_var script = AddScript("", "");
    EXPECT_EQ(Label(), "Creation vbscript");
    script->SetScriptText("x = 1\nEnd Sub");
    EXPECT_EQ(Label(), "VBScript text modified");
    script->SetEntryPoint("first");
    EXPECT_EQ(Label(), "VBScript entrypoint modified");
    script->SetArgumentsString("p");
    EXPECT_EQ(Label(), "VBScript argumentsString modified");
    QarDelete(script);
    EXPECT_EQ(Label(), "VBScript deleted");
    QarUnicodeString text;
    EXPECT_EQ(script->GetScriptText(text), E_FAIL);
    EXPECT_EQ(script->Run(0), E_FAIL);

    document->Get().Undo();
    EXPECT_EQ(CompleteText(QarISpecObject_var(script->GetImpl(0))), "Sub first (p)\nx = 1\nEnd Sub");
}

TEST_F(ScriptFeature, ChangesParametersThatOthersFollow)
{
    const QarIZebParm_var width = document->AddLength("width", 0.01), half = document->AddLength("half", 0);
    document->AddFormula(half, "width / 2");
    const QarIJuxVBScript_var script = AddScript("p, factor", "p = p * factor");
    document->Get().CloseUndoStep();
    Call(script, {width, Values()->CreateReal("", 3)});
    EXPECT_EQ(width->Show(), "30mm");
    EXPECT_EQ(half->Show(), "15mm");
    document->Get().Undo();
    EXPECT_EQ(width->Show(), "10mm");
    EXPECT_EQ(half->Show(), "5mm");
}

TEST_F(ScriptFeature, GetsValuesAsTheyAre)
{
    const struct {
        QarIZebParm_var value;
        VARTYPE type;
        const char* text;
    } cases[] = {
        {Values()->CreateReal("", 2), VT_I4, "2"},
        {Values()->CreateReal("", 0.0000001), VT_R8, "1e-07"},
        {Values()->CreateReal("", 3e9), VT_R8, "3000000000"},
        {Values()->CreateInteger("", -7), VT_I4, "-7"},
        {Values()->CreateLength("", 0.005), VT_R8, "0.005"}, // in metres, like the values of parameters
        {Values()->CreateBoolean("", QarZeb::True), VT_BOOL, "True"},
        {Values()->CreateString("", "007"), VT_BSTR, "007"},
        {Values()->CreateString("", ""), VT_BSTR, ""},
        {Values()->CreateParm(QarParmDictionary::RealType, ""), VT_EMPTY, ""},
    };
    const QarIJuxVBScript_var script = AddScript("witness, value", "witness.Tell value");
    for (const auto& [value, type, text] : cases) {
        any got = "nothing";
        Call(script, {MakeWitness([&](const any& argument) { got = argument; }), value});
        EXPECT_EQ(got->vt, type) << text;
        QarUnicodeString shown;
        EXPECT_EQ(ReadVariant(*got, shown, VARIANT_ALPHABOOL), S_OK);
        EXPECT_EQ(shown, text);
    }
}

TEST_F(ScriptFeature, GetsObjectsThatItCanSee)
{
    const QarBaseUnknown_var check = document->AddCheck("1 < 2");
    const QarIJuxVBScript_var script = AddScript("witness, object", "witness.Tell object");
    const auto pass = [&](const QarBaseUnknown_var& object) {
        any got = "nothing";
        Call(script,
             {MakeWitness([&](const any& argument) { got = argument; }), Values()->CreateObjectReference(object)});
        return got;
    };
    EXPECT_EQ(QarBaseUnknown_var(pass(check)->pdispVal), check);
    const any none = pass(NULL_var);
    EXPECT_EQ(none->vt, VT_DISPATCH);
    EXPECT_FALSE(none->pdispVal);

    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(pass(MakeStored("UdfFeature", nullptr, "Pocket"))->vt, VT_BSTR) << "it doesn't run";
    const ShownBoxes user;
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(user.text, "Error|Unsuitable argument|The object Pocket can't be passed to the script \"Widen\".");
}

TEST_F(ScriptFeature, TellsOnceWhyItFailed)
{
    const auto errorLine = [](const QarIJuxVBScript_var& script) {
        QarIJuxVBScriptError* error = nullptr;
        return SUCCEEDED(script->GetErrorInfo(error)) ? QarTake(error)->GetLine() : 0;
    };
    const QarIJuxVBScript_var script = AddScript("", "x = 1\ny = x / 0");
    ShownBoxes user;
    Call(script);
    EXPECT_EQ(user.text, "Warning|Error in the script Widen|Line 2: Division by zero.");
    EXPECT_EQ(errorLine(script), 3);
    EXPECT_FALSE(QarTake(QarError::QarGetLastError(E_FAIL))) << "the error panel would tell it again";

    user.text = "";
    QarJuxServices::DisableVBExecution();
    Call(script);
    QarJuxServices::EnableVBExecution();
    EXPECT_EQ(user.text, "") << "it was refused, which is no error of the script";
    EXPECT_EQ(errorLine(script), 3);

    script->SetScriptText("x = (\nEnd Sub");
    Call(script);
    EXPECT_EQ(errorLine(script), 2);
    script->SetScriptText("x = 1\nEnd Sub");
    Call(script);
    EXPECT_EQ(errorLine(script), 0);
}

TEST_F(ScriptFeature, ForgetsTheArgumentsOfItsFormerDeclaration)
{
    const QarIJuxVBScript_var script = AddScript("p", "x = 1");
    Call(script, {Values()->CreateReal("", 1)});
    script->SetArgumentsString("");
    EXPECT_EQ(script->Run(0), S_OK);
}

TEST_F(ScriptFeature, DoesNotLetTheUserPick)
{
    const ShownBoxes user;
    EXPECT_EQ(AddScript("", "x = SelectElement2(1)")->Run(0), E_FAIL);
    EXPECT_EQ(user.text, "Warning||Scripts that let you select elements can't run here.");
}

TEST_F(ScriptFeature, EndsEvenIfItDeletesItself)
{
    QarIJuxVBScript_var script = AddScript("witness, p", "witness.Delete\np = 2\nx = 1 / 0");
    const QarIZebParm_var real = document->AddReal("real", 1);
    const ShownBoxes user;
    Call(script, {MakeWitness([&](const any&) { QarDelete(std::exchange(script, NULL_var)); }), real});
    EXPECT_EQ(real->Show(), "2");
    EXPECT_EQ(user.text, "Warning|Error in the script Widen|Line 3: Division by zero.");
}

TEST_F(ScriptFeature, DoesNotRunInsideItself)
{
    const QarIZebParm_var real = document->AddReal("real", 1);
    const QarIJuxVBScript_var script =
        AddScript("witness, p, step", "witness.RunAgain\np = p + step\nwitness.RunAgain");
    const QarIZebParm_var step = Values()->CreateInteger("", 5), other = Values()->CreateInteger("", 100);
    int calls = 0;
    QarIZebParm_var witness;
    witness = MakeWitness([&](const any&) {
        ++calls;
        Call(script, {witness, real, other});
        EXPECT_EQ(script->Run(0), E_FAIL);
    });
    for (int run = 1; run <= 2; ++run) {
        Call(script, {witness, real, step});
        EXPECT_EQ(calls, 2 * run);
        EXPECT_EQ(real->Value()->AsInteger(), 1 + 5 * run);
    }
    EXPECT_EQ(script->Run(0), S_OK) << "with the arguments that it has";
    EXPECT_EQ(real->Value()->AsInteger(), 16);
}

TEST_F(ScriptFeature, StopsWithTheEvaluation)
{
    const QarIJuxVBScript_var script = AddScript("witness", "witness.Look");
    bool stops = true;
    int looks = 0;
    const QarIZebParm_var witness = MakeWitness([&](const any&) {
        ++looks;
        if (stops) (new QarZebStopEvaluationError(1))->raise();
    });
    EXPECT_THROW(Call(script, {witness}), QarZebStopEvaluationError::ThrowSmartPtr);
    stops = false;
    Call(script, {witness});
    EXPECT_EQ(looks, 2);
}

TEST_F(ScriptFeature, RunsOnceForEachChangeAlthoughItChangesAnInputOfItsRule)
{
    const QarIZebParm_var width = document->AddLength("width", 0.01), factor = document->AddReal("factor", 2);
    AddScript("p, factor", "p = p * factor");
    document->AddRule("Widen.Run(width, factor)")->IntegrateToUpdateProcess(1);
    EXPECT_EQ(width->Show(), "20mm");
    document->Get().Update();
    EXPECT_EQ(width->Show(), "20mm");
    factor->Valuate(3.0);
    EXPECT_EQ(width->Show(), "60mm");
    document->Get().Update();
    EXPECT_EQ(width->Show(), "60mm");
    width->Valuate(0.01);
    document->Get().Update();
    EXPECT_EQ(width->Show(), "30mm");
}

TEST_F(ScriptFeature, ReadsWhatFormulasMakeOfItsChanges)
{
    const QarIZebParm_var width = document->AddReal("width", 1), half = document->AddReal("half", 0),
                          read = document->AddReal("read", 0), runs = document->AddReal("runs", 0);
    document->AddFormula(half, "width / 2");
    AddScript("w, h, r, n", "w = 30\nr = h.Value\nn = n + 1");
    document->AddRule("Widen.Run(width, half, read, runs)");
    EXPECT_EQ(read->Show() + " " + runs->Show(), "15 1");
}

TEST_F(ScriptFeature, RunsForARuleThatFollowsWhatItChanges)
{
    const QarIZebParm_var first = document->AddReal("first", 0), second = document->AddReal("second", 0);
    const QarIJuxVBScript_var script = AddScript("p", "p = p + 1");
    document->AddRule("if first > 0 { Widen.Run(second) }");
    Call(script, {first});
    EXPECT_EQ(first->Show() + " " + second->Show(), "1 1");
}

TEST_F(ScriptFeature, RunsAgainWhenItsTextHasChanged)
{
    const QarIZebParm_var width = document->AddLength("width", 0.01);
    const QarIJuxVBScript_var script = AddScript("p", "p = 0.02");
    document->AddRule("Widen.Run(width)")->IntegrateToUpdateProcess(1);
    document->Get().Update();
    EXPECT_EQ(width->Show(), "20mm");
    script->SetScriptText("p = 0.03\nEnd Sub");
    EXPECT_EQ(document->Get().Update(), S_OK);
    EXPECT_EQ(width->Show(), "30mm");
    EXPECT_EQ(document->Get().Update(), S_OK);
}

TEST_F(ScriptFeature, MayTakeAwayWhatRunsIt)
{
    const QarISpecObject_var witness = MakeStored("TestWitness", nullptr, "Witness");
    const struct {
        const char* what;
        Witness::Action takeAway;
    } cases[] = {
        {"script", [&](const any& script) { QarDelete(QarBaseUnknown_var(script->pdispVal)); }},
        {"rule", [&](const any&) { QarDelete(document->Relations()[1]); }},
        {"document", [&](const any&) { document.reset(); }},
    };
    for (const auto& [what, takeAway] : cases) {
        document.emplace();
        const QarIZebParm_var real = document->AddReal("real", 0);
        const QarIJuxVBScript_var script = AddScript("witness, script, p", "witness.TakeAway script\np = p + 2");
        const QarIZebRelation_var rule =
            document->AddRule("if real == 1 { Widen.Run(Witness, Widen, real) }", {witness});
        int calls = 0;
        Witness::action = [&](const any& argument) {
            ++calls;
            takeAway(argument);
        };
        const ShownBoxes user;
        real->Valuate(1.0);
        EXPECT_EQ(calls, 1) << what;
        EXPECT_EQ(document ? real->Show() : "3", "3") << what;
    }
}

TEST(ScriptObject, IsThereUntilItHasRun)
{
    QarVar<QarJuxVBScript> script = QarMake<QarJuxVBScript>();
    script->SetEntryPoint("main");
    script->SetArgumentsString("button");
    script->SetScriptText("button.Press\nEnd Sub");
    script->SetArguments({QarMake<TestButton>([&] { script = NULL_var; })});
    EXPECT_EQ(script->Run(0), S_OK);
    EXPECT_FALSE(script);
}

TEST(ScriptObject, NamesItsEventsAfterTheirClasses)
{
    const auto script = QarMake<QarJuxVBScript>();
    const std::pair<const char*, const char*> cases[] = {
        {script->GetScriptStartNotification(), "QarJuxVBScriptScriptStartNotificationEvt"},
        {script->GetScriptStopNotification(), "QarJuxVBScriptScriptStopNotificationEvt"},
        {script->GetScriptErrorNotification(), "QarJuxVBScriptScriptErrorNotificationEvt"},
    };
    for (const auto& [event, name] : cases) {
        EXPECT_STREQ(event, name);
        EXPECT_TRUE(QarMetaClass::Find(event)->IsAKindOf("QarNotification")) << event;
    }
}

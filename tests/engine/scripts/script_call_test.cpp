/*
 * Tests relations that start scripts: those of their document by name, macros by file or name, and
 * texts that stand in the rule itself. A rule runs when it is added, so the tests set up
 * parameters, scripts and a recorder of boxes first and look at values and messages right after.
 * Further tests cover renaming and storing, rules whose scripts change their own inputs, and the
 * messages for failures.
 */
#include "KnownDocument.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarMacroFunctions.h"
#include "QarStartUps.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebValueServices.h"
#include "ScriptSetting.h"
#include "ShownBoxes.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <cstring>
#include <fstream>

// Relations start the scripts of their document, macros, and scripts that stand in their own text.
namespace
{
// Deriving from the document lets the tests call its helpers directly, and gives each test a new
// one.
class ScriptCall : public testing::Test, protected KnownDocument
{
};

std::string Text(const QarUnicodeString& text) { return text.CastToCharPtr(); }

std::string BodyOf(const QarIZebRelationExp_var& relation) { return Text(relation->Body(QarZeb::True, NULL_var)); }
} // namespace

TEST_F(ScriptCall, GivesParametersAndValues)
{
    const QarIZebParm_var width = AddLength("Width", 0.01);
    AddScript("Widen", "p, factor", "p = p*factor");
    AddScript("Greet", "", "MsgBox \"Hello\"");
    const ShownBoxes user;
    // The width goes in as a parameter the script can change, the factor as a mere value: 10mm *
    // 2.5 = 25mm.
    AddRule("Widen.Run(Width, 2.5) Greet.Run()");
    EXPECT_EQ(width->Show(), "25mm");
    EXPECT_EQ(user.text, "Information||Hello");
}

// A box for each call would stop the user a thousand times.
TEST_F(ScriptCall, WarnsOnceInAllCallsOfARule)
{
    AddReal("Area", 0);
    AddScript("Square", "n, side", "side = n*n");
    const ShownBoxes user;
    // The loop makes ten calls, two in each of five rounds, and all of them lose what they assign
    // to the local x. That gives one message.
    AddRule("let x = 0.5 let i = 0 for i while i < 5 { Square.Run(i, x) "
            "CallJUXVB(\"side = n*n\", \"\", i, \"n\", x, \"side\") i = i + 1 } Area = x")
        ->Desactivate();
    // Another rule gets a message of its own, hence two in all.
    AddRule("let x = 0.5 CallJUXVB(\"wall = 4\", \"\", x, \"wall\") Area = x");
    EXPECT_EQ(user.text, "");
    const std::vector<QarDelayedMessage> told = QarZebValueServices::DelayedMessages();
    ASSERT_EQ(told.size(), 2u);
    EXPECT_GE(told[0].text.SearchSubString("\"side\" is lost"), 0) << Text(told[0].text);
    EXPECT_GE(told[1].text.SearchSubString("\"wall\" is lost"), 0) << Text(told[1].text);
}

TEST_F(ScriptCall, TellsTheLineOfTheScriptAndNotThatOfTheRule)
{
    AddLength("Width", 0.01);
    AddScript("Widen", "p", "p = \"wide\"");
    const ShownBoxes user;
    AddRule("\n\nWiden.Run(Width)");
    EXPECT_EQ(Text(user.text),
              "Warning|Error in the script Widen|Line 1: The parameter \"Width\" can't take the value wide.");
}

TEST_F(ScriptCall, FollowsTheNameOfTheScriptAndIsStored)
{
    AddLength("Width", 0.01);
    AddReal("Load", 1);
    const QarISpecObject_var script = AddScript("Widen", "p", "p = p + 0.001");
    // Runs at once and widens 10mm to 11mm. The new name below only changes the body, where the
    // space calls for quotes, and doesn't run the script again.
    QarIZebRelationExp_var rule = AddRule("if Load > 0 Widen.Run(Width)");
    QarIAlias_var(script)->SetAlias("Make wider");
    EXPECT_EQ(BodyOf(rule), "if Load > 0 `Make wider`.Run(Width)");
    EXPECT_EQ(Find("Width")->Show(), "11mm");

    // Has to be set before reopening, so that the rule of the loaded document may run its script.
    const ScriptSetting runAll(0);
    SaveAndReopen();
    // Fetched anew, since the former handle belongs to the document before it was reopened.
    rule = Relations()[1];
    EXPECT_EQ(BodyOf(rule), "if Load > 0 `Make wider`.Run(Width)");
    EXPECT_EQ(Find("Width")->Show(), "11mm");
    // Reopening has left the width at 11mm; only this change of an input runs the rule and adds
    // another millimetre.
    Find("Load")->Valuate(2.0);
    EXPECT_EQ(Find("Width")->Show(), "12mm");
    // The other two are Load and Width.
    EXPECT_EQ(rule->InParameters()->Size(), 3) << "the script is one of them";
}

TEST_F(ScriptCall, MayChangeWhatItsOwnRuleComputes)
{
    const QarIZebParm_var x = AddReal("x", 1);
    AddScript("Double", "p", "p = 2*p");
    // The script gets the x that the rule has just set to 3, and its 6 stays.
    AddRule("x = 3 Double.Run(x)");
    EXPECT_EQ(x->Show(), "6");
}

TEST_F(ScriptCall, MayChangeInputsOfItsOwnRule)
{
    const QarIZebParm_var x = AddReal("x", 1), y = AddReal("y", 0), z = AddReal("z", 0);
    AddFormula(y, "2*x");
    AddScript("Settle", "p", "If p < 4 Then p = p + 1");
    // The script changes x, on which y depends, so the rule has to run again until nothing
    // changes: x goes 1, 2, 3, 4, and then y and z are 8.
    AddRule("Settle.Run(x) z = y");
    const auto values = [&] { return Text(x->Show() + " " + y->Show() + " " + z->Show()); };
    EXPECT_EQ(values(), "4 8 8");
    // Starting from 2 leads to the same end.
    x->Valuate(2.0);
    EXPECT_EQ(values(), "4 8 8");
}

TEST_F(ScriptCall, EndsWhenItsRuleNeverSettles)
{
    // The queue is shared between tests, and the check below expects a single message.
    QarZebValueServices::ShowDelayedMessages(); // of other tests
    const QarIZebParm_var x = AddReal("x", 1), y = AddReal("y", 0), z = AddReal("z", 0);
    AddFormula(y, "2*x");
    // Without a bound x grows in every run, so the rule never settles and has to be stopped.
    AddScript("Increment", "p", "p = p + 1");
    AddRule("Increment.Run(x) z = y");
    // Where x stops is left open, but the formula must agree with it.
    EXPECT_EQ(ValueOf(y), 2 * ValueOf(x));
    ShownBoxes user;
    QarZebValueServices::ShowDelayedMessages();
    EXPECT_EQ(Text(user.text), "Error|Rule.1|The relation depends on itself");
}

TEST_F(ScriptCall, RunsATextWithObjectsAndNames)
{
    const QarIZebParm_var load = AddReal("Load", 1), fits = AddReal("Fits", 0);
    // The result gives Fits and then Load, where Fits is 1 if the call returned true. Without a
    // function name the call is true even if the text divides by zero. With the name "Check" and
    // no returnValue it is false, although the text has set Load to 7. An object without a name
    // runs nothing.
    const struct {
        const char *call, *result;
    } cases[] = {
        {"CallJUXVB(\"p = 7\", \"\", Load, \"p\")", "1 7"},
        {"CallJUXVB(\"returnValue = p > q\", \"Check\", Load, \"p\", Fits, \"q\")", "1 1"},
        {"CallJUXVB(\"p = 7\", \"Check\", Load, \"p\")", "0 7"},
        {"CallJUXVB(\"p = 7\", \"\", Load)", "0 1"},
        {"CallJUXVB(\"p = 1/0\", \"\", Load, \"p\")", "1 1"},
    };
    const ShownBoxes user;
    for (const auto& [call, result] : cases) {
        // Earlier rows may have left 7 here. Their rules are deactivated, so this doesn't run them
        // again.
        load->Valuate(1.0);
        AddRule((std::string("let b (Boolean) b = ") + call + " if b Fits = 1 else Fits = 0").c_str())->Desactivate();
        EXPECT_EQ(Text(fits->Show() + " " + load->Show()), result) << call;
    }
    // Only the division by zero shows a box.
    EXPECT_EQ(Text(user.text), "Warning|Error in the script  of verdan rule machin|Line 1: Division by zero.");
}

TEST_F(ScriptCall, TellsWhichObjectNoScriptCanSee)
{
    const QarISpecObject_var pocket =
        QarStartUps::Find("UdfFeature")->Instanciate("Pocket", Get().Containers().front());
    pocket->SetDisplayName("Pocket");
    // Opened before the rule runs, and still open when its errors are read.
    const QarErrorScope errors(QarErrorScope::Forget);
    AddRule("let b (Boolean) b = CallJUXVB(\"\", \"\", Pocket, \"p\")", {pocket});
    const auto told = QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName());
    ASSERT_EQ(told.size(), 1);
    EXPECT_EQ(Text(told[0]->ToString()),
              "Line 1: The rule \"Rule.1\" failed.\nThe object Pocket can't be used in a script.");
}

TEST_F(ScriptCall, RunsMacrosFromFiles)
{
    const TestFolder folder;
    const char *hello = "Information||Hello", *missing = "Warning|LaunchMacroFromFile|The macro file can't be found";
    // A null content means that no file is written, a null name that the path has no folder. A
    // name that consists of the ending alone counts as missing too, although that file exists.
    const struct {
        const char *file, *content, *shown;
    } cases[] = {
        {"hello.vb", "Sub main()\nMsgBox \"Hello\"\nEnd Sub", hello},
        {"hello.QarVBA", "Sub Greet()\nMsgBox \"Hello\"", hello},
        {"broken.vb", "Sub main()\nx = (\nEnd Sub", "ErrorPanel|Error in the script broken.vb|Line 2: "},
        {"asks.vb", "Sub main(x)\nEnd Sub", "ErrorPanel|Error in the script asks.vb|Line 1: "},
        {"picks.vb", "Sub main()\nx = Qaros.SelectElement2(1)", "ErrorPanel|Error in the script picks.vb|Line 2: "},
        {".qarvba", "Sub main()\nEnd Sub", missing},
        {"missing.vb", nullptr, missing},
        {"missing.qarvba", nullptr, missing},
        {"missing/hello.vb", nullptr, missing},
        {nullptr, nullptr, missing},
    };
    const QarIZebParm_var file = QarIZebParmFactory_var(Get().Containers().front())->CreateString("File", "");
    Get().GetLiteralsRoot()->Append(file);
    for (const auto& [name, content, shown] : cases) {
        if (content) std::ofstream(folder.folder / name) << content;
        file->Valuate(name ? folder.Path(name) : QarUnicodeString("hello.vb")); // without folder
        const ShownBoxes user;
        // Deactivated, so that the next path doesn't start this rule again.
        AddRule("LaunchMacroFromFile(File)")->Desactivate();
        // Compares only the beginning, so a row can stop after the line number and leave the rest
        // of the message open.
        EXPECT_EQ(Text(user.text).substr(0, std::strlen(shown)), shown);
    }
}

// Other libraries call it, too.
TEST_F(ScriptCall, LaunchesNothingWithoutAFile)
{
    // The context needs a relation, so a harmless one is added. Neither a null list nor an empty
    // one may show a box.
    const QarZebEvalContextImpl context(AddRule("let n = 1"), QarZebEvalContext::SourceExpression);
    QarListValQarBaseUnknown_var none;
    const ShownBoxes user;
    LaunchMacroEv(nullptr, NULL_var, &context);
    LaunchMacroEv(&none, NULL_var, &context);
    EXPECT_EQ(user.text, "");
}

TEST_F(ScriptCall, RunsMacrosOfTheDocument)
{
    AddScript("Greet", "", "MsgBox \"Hello\"");
    AddScript("Fail", "", "x = 1\nx = x / 0");
    const struct {
        const char *rule, *shown;
    } cases[] = {
        {"LaunchMacroFromDoc(\"Greet\")", "Information||Hello"},
        {"LaunchMacroFromDoc(\"Fail\")", "ErrorPanel|Error in the script Fail|Line 2: Division by zero."},
        {"LaunchMacroFromDoc(\"Great\")",
         "Error|LaunchMacroFromDoc|The document has no macro of the name that the relation \"Rule.3\" gives."},
    };
    // The last row expects the name "Rule.3", so the order of the rows matters.
    for (const auto& [rule, shown] : cases) {
        const ShownBoxes user;
        AddRule(rule);
        EXPECT_EQ(Text(user.text), shown) << rule;
    }
    const ShownBoxes user;
    // Applies beyond this document, so it has to be switched back on. In between, neither the
    // macro that exists nor the missing one shows a box.
    QarJuxServices::DisableVBExecution();
    AddRule("LaunchMacroFromDoc(\"Greet\") LaunchMacroFromDoc(\"Great\") Greet.Run()");
    QarJuxServices::EnableVBExecution();
    EXPECT_EQ(user.text, "");
}

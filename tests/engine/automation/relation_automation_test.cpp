/*
 * Runs scripts that create, read and change formulas, checks, laws and programs, and checks the
 * effect on parameters, error counts, undo steps and the journal. Each test starts with a fresh
 * document with three real parameters, which the scripts use by name. Run gives the messages of a
 * script or its error as text, so an empty answer means that it went through silently. A wrong
 * relation text is often no error of the script: it is counted by QarDuvErrorManager, and the
 * relation keeps its old text.
 */
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIContainer.h"
#include "QarIExecLogEnv.h"
#include "QarIZebLaw.h"
#include "QarJournalItem.h"
#include "QarParmDictionary.h"
#include "QarZebParseException.h"
#include "ScriptedDocument.h"

#include <gtest/gtest.h>

#include <regex>

// Scripts that read and change relations.

namespace
{
class RelationAutomation : public testing::Test
{
  protected:
    std::string Run(const std::string& statements) { return document.Run(statements); }
    // The expression is shown in a message, which comes back as the answer. A truth value joined
    // to text reads -1 for true.
    std::string Tell(const std::string& expression) { return Run("MsgBox " + expression); }

    // Must stand before the parameters, because members are initialized in this order and the
    // parameters are made by the document.
    ScriptedDocument document;
    QarIZebParm_var width = document.AddReal("Width", 3), height = document.AddReal("Height", 0),
                    total = document.AddReal("Total", 0);
};
} // namespace

TEST_F(RelationAutomation, TellsWhatARelationIs)
{
    // The longer delimiter is needed because the script itself contains a bracket followed by a
    // quote, which would end the plain form too early.
    EXPECT_EQ(Run(R"~(
        relations.CreateFormula "Twice", "", Height, "2*Width"
        relations.CreateCheck "Small", "of the plate", "Width < 5"
        Set curve = relations.CreateLaw("Curve", "", "")
        curve.CreateFormalParameter "x", "Real"
        curve.CreateFormalParameter "y", "Real"
        curve.Modify "y = x*x"
        relations.CreateFormula "Ask", "", Total, "Curve.Evaluate(3)")~"),
              "");
    EXPECT_NE(Run(R"(relations.Item("Twice").Modify "x" : MsgBox relations.Item("Twice").Value)"), "x")
        << "only the law knows its formal parameters";
    // A name in single quotes is short for `relations.Item("...")` and is expanded in the loop
    // below. Parameters are counted from 1, so 0 and 2 are errors for a formula with one input.
    // "11" is 1 and 1 joined, and Total is 9 because the law is evaluated at 3.
    const struct {
        const char *expression, *told;
    } cases[] = {
        {"'Twice'.Value", "2*Width"},
        {"'Twice'.NbInParameters & 'Twice'.NbOutParameters", "11"},
        {"'Twice'.GetInParameter(1).Name", "Width"},
        {"'Twice'.GetOutParameter(1).Value", "6"},
        {"'Twice'.GetInParameter(0)", "error: "},
        {"'Twice'.GetInParameter(2)", "error: "},
        {"'Twice'.GetOutParameter(2)", "error: "},
        {"'Twice'.Parent.Item(\"Small\").Comment", "of the plate"},
        {"'Twice'.Context.Relations.Count", "4"},
        {"'Small'.Diagnosis", "-1"},
        {"'Ask'.GetInParameter(1).Value", "y = x*x"}, // the law itself
        {"Total.Value", "9"},
    };
    for (const auto& [expression, told] : cases) {
        const std::string answer =
            Tell(std::regex_replace(expression, std::regex("'(\\w+)'"), "relations.Item(\"$1\")"));
        // Only the beginning is compared, so "error: " fits whatever the error goes on to say.
        EXPECT_EQ(answer.substr(0, std::string(told).size()), told) << expression;
    }
}

TEST_F(RelationAutomation, GivesARelationAnotherText)
{
    Run(R"(relations.CreateFormula "Twice", "", Height, "2*Width")");
    const QarIZebRelation_var formula = height->Relation();
    const auto modify = [&](const std::string& text) {
        return Run("relations.Item(\"Twice\").Modify \"" + text + "\"");
    };
    // With a width of 3 and a total of 0 this gives 9, and the text further below gives 12.
    EXPECT_EQ(modify("3*Width + Total"), "");
    EXPECT_EQ(height->Show(), "9");
    formula->Desactivate();
    EXPECT_EQ(modify("4*Width"), "");
    EXPECT_EQ(height->Show(), "12") << "it is active from then on";

    // The wrong text below raises an error on purpose. There is no parameter "Depth", so one error
    // is counted and the height stays at 12.
    const QarErrorScope errors(QarErrorScope::Forget);
    EXPECT_EQ(modify("5*Depth"), "") << "not a failure of the script";
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount(QarZebParseException::ClassName()), 1);
    EXPECT_EQ(height->Show(), "12");
    // Now the formula has lost its output, and this time the script itself gets the error.
    QarDelete(height);
    EXPECT_NE(modify("5*Width"), "") << "there is nothing to compute";
}

TEST_F(RelationAutomation, RefusesASeverityThatIsNone)
{
    Run(R"(relations.CreateCheck "Small", "", "Width < 5")");
    EXPECT_EQ(Run("relations.Item(1).Severity = 2 : MsgBox relations.Item(1).Severity"), "2");
    // Each refused number must leave the 2 set above as it was.
    for (const char* severity : {"-1", "0", "4", "70000"}) {
        EXPECT_NE(Run(std::string("relations.Item(1).Severity = ") + severity), "");
        EXPECT_EQ(Tell("relations.Item(1).Severity"), "2");
    }
}

TEST_F(RelationAutomation, ChangesTheFormalParametersOfALaw)
{
    const QarIZebParm_var x = document.AddReal("x", 3), y = document.AddReal("y", 0);
    Run(R"(relations.CreateLaw "Curve", "", "y = 2*x")");
    // The law computes y, so it can be reached as the relation of y.
    const QarIZebLaw_var law = y->Relation();
    ASSERT_TRUE(law);
    const auto change = [&](const std::string& call) { return Run("relations.Item(1)." + call); };
    EXPECT_EQ(change(R"(CreateFormalParameter "x", "Real")"), "");
    EXPECT_EQ(change(R"(AddFormalParameter "y", "Real")"), "");
    // The law takes the existing x and y as its formal parameters instead of making new ones.
    EXPECT_TRUE(QarFormalParametersOf(law) == QarListValQarBaseUnknown_var({x, y})) << "which its text uses already";

    // Counts the parameter features in the first container, including any that a failed or undone
    // call may have left behind.
    const auto countFeatures = [&] {
        QarListValQarBaseUnknown_var all;
        document.Get().Containers().front()->ListMembers(QarIZebParm::ClassName(), all);
        return all.Size();
    };
    const int features = countFeatures();
    // The unknown type has to be noticed without leaving a feature or a formal parameter.
    EXPECT_NE(change(R"(CreateFormalParameter "z", "Nothing")"), "");
    EXPECT_EQ(countFeatures(), features);
    EXPECT_EQ(QarFormalParametersOf(law).Size(), 2);

    // Here "z" has to be made for the law, so deleting it from the law must also remove its
    // feature.
    EXPECT_EQ(change(R"(CreateFormalParameter "z", "Real")"), "");
    EXPECT_EQ(change(R"(DeleteFormalParameter "z")"), "");
    EXPECT_EQ(countFeatures(), features);

    EXPECT_EQ(change(R"(DeleteFormalParameter "x")"), "");
    EXPECT_NE(change(R"(DeleteFormalParameter "x")"), "");
    // The x of the document is a real, so it can't serve as a length. The law gets another one,
    // and the old x keeps its type.
    EXPECT_EQ(change(R"(CreateFormalParameter "x", "Length")"), "");
    EXPECT_EQ(QarFormalParametersOf(law).Size(), 2);
    EXPECT_EQ(x->Type(), QarParmDictionary::RealType);
}

TEST_F(RelationAutomation, TheVariableOfALawHidesAParameterOfItsName)
{
    Run(R"~(
        Set curve = relations.CreateLaw("Curve", "", "")
        curve.CreateFormalParameter "x", "Real"
        curve.CreateFormalParameter "y", "Real"
        curve.Modify "y = x*x"
        relations.CreateFormula "Ask", "", Total, "Curve.Evaluate(Width)")~");
    // Added after the law has its own x. If the new text took this one, Total would be 4*5 = 20
    // instead of 4*3 = 12.
    document.AddReal("x", 5);
    EXPECT_EQ(Tell(R"(relations.Item("Curve").Value)"), "y = x*x");
    EXPECT_EQ(Run(R"(relations.Item("Curve").Modify "y = 4*x")"), "");
    EXPECT_EQ(Tell(R"(relations.Item("Curve").Value & ", " & Total.Value)"), "y = 4*x, 12");
}

TEST_F(RelationAutomation, ReadsTheTextOfALawAgainWithEachFormalParameter)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    Run(R"~(Set curve = relations.CreateLaw("Curve", "", "y = Width*x")
           curve.CreateFormalParameter "x", "Real"
           curve.CreateFormalParameter "y", "Real"
           relations.CreateFormula "Ask", "", Total, "Curve.Evaluate(2)")~");
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount(QarZebParseException::ClassName()), 0)
        << "what comes later isn't missing";
    // An unset total counts as 0, which differs from the 6 that a working law gives: 3 for the
    // width times 2.
    const auto answerAfter = [&](const char* call) {
        Run(std::string("relations.Item(\"Curve\").") + call);
        document.Get().Update();
        return total->IsSet() ? ValueOf(total) : 0;
    };
    EXPECT_EQ(ValueOf(total), 6);
    EXPECT_EQ(answerAfter(R"(DeleteFormalParameter "x")"), 0);
    EXPECT_EQ(answerAfter(R"(CreateFormalParameter "x", "Real")"), 6) << "its readers follow";
}

TEST_F(RelationAutomation, ChangesNothingWithTheSameText)
{
    Run(R"(relations.CreateCheck "Small", "", "Width < 5"
           relations.CreateProgram "Rule", "", "if Small.Activity { Height = 2 }")");
    // Closes the step with the creations, so that the call after Modify tells only whether that
    // changed anything.
    document.Get().CloseUndoStep();
    EXPECT_EQ(Run(R"(relations.Item("Rule").Modify relations.Item("Rule").Value)"), "");
    EXPECT_FALSE(document.Get().CloseUndoStep());
    const QarIZebRelation_var rule = height->Relation();
    EXPECT_TRUE(rule->IsIntegratedToUpdateProcess());
    // The first text read the Activity of a check, which is why the program took part in the
    // update.
    Run(R"(relations.Item("Rule").Modify "Height = 3")");
    EXPECT_FALSE(rule->IsIntegratedToUpdateProcess()) << "it reads no object any more";
}

TEST_F(RelationAutomation, WritesEachChangeIntoTheJournalOnce)
{
    Run(R"(relations.CreateCheck "Small", "", "Width < 5"
           relations.CreateLaw "Curve", "", "Height = 2*Width")");
    // Switched on after the two relations have been created, so their creation isn't in the list
    // below.
    QarIExecLogEnv::SetActive(1);
    // The answer is put together from "Width < 6", 1, -1, "a", 1 and -1. The unfinished text
    // "Width <" has changed nothing.
    EXPECT_EQ(Run(R"(Set c = relations.Item("Small") : Set l = relations.Item("Curve")
                     c.Comment = "a" : c.Severity = 1 : c.Modify "Width < 6" : c.Modify "Width <" : c.Hidden = True
                     c.IsConst = True : c.Deactivate : c.Activate : c.Rename "Tall" : c.Name = "Flat"
                     l.CreateFormalParameter "Width", "Real" : l.DeleteFormalParameter "Width"
                     MsgBox c.Value & c.Severity & c.Diagnosis & c.Comment & c.NbInParameters & c.Hidden)"),
              "Width < 61-1a1-1");
    QarIExecLogEnv::SetActive(0);
    std::string methods;
    for (const QarBaseUnknown_var& item : QarIExecLogEnv::GetItems())
        methods += QarCast<QarJournalItem>(item->GetImpl(0))->method + " ";
    // Modify appears once for two calls, since the one with the unfinished text isn't recorded.
    // Rename appears twice, as assigning Name is recorded in the same way.
    EXPECT_EQ(methods, "put_Comment put_Severity Modify put_Hidden put_IsConst Deactivate Activate Rename Rename "
                       "CreateFormalParameter DeleteFormalParameter ");
}

/*
 * Checks when a rule in the user's own document may run a script whose text comes from another
 * document. The fixture fills a received document with script texts and reopens it, then adds
 * rules to its own document that hand such texts to CallJUXVB. A script that runs writes 1 into
 * result, which is how Runs can tell. The tests lead the text through formulas, lists and actions,
 * and expect that it stays bound to the permission of the document it came from.
 */
#include "KnownDocument.h"
#include "QarIAllowUserInfo.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxScriptSecurityManager.h"
#include "ScriptSetting.h"

#include <gtest/gtest.h>
#include <optional>

// The user's own rules run texts that they read. Those of a document that may run no scripts aren't run, either.
namespace
{
class TextSources : public testing::Test
{
  protected:
    static constexpr const char* script = "p = 1\nEnd Sub";

    TextSources()
    {
        AddText(*received, "Text", script);
        // Carries the call within the text itself, with x for the item to which Apply runs it.
        AddText(*received, "Program", "let b (Boolean) b = CallJUXVB(\"p = 1\nEnd Sub\", \"\", x, \"p\")");
        // The number itself is harmless to read; its comment holds the script.
        QarIAllowUserInfo_var(received->AddReal("Number", 5))->SetComment(script);
        received->SaveAndReopen();
    }

    static QarIZebParmFactory_var FactoryOf(KnownDocument& document) { return document.Get().Containers().front(); }
    static QarIZebParm_var AddText(KnownDocument& document, const char* name, const char* text)
    {
        const QarIZebParm_var parameter = FactoryOf(document)->CreateString(name, text);
        document.Get().GetLiteralsRoot()->Append(parameter);
        return parameter;
    }
    // Its text names the result, the input and what starts it.
    QarIZebRelation_var AddRule(const QarIZebParm_var& input, const char* body)
    {
        const QarUnicodeString text = QarUnicodeString("let b (Boolean) if Go > 0 { ") + body + " }";
        QarListValQarBaseUnknown_var candidates = {result, input, go};
        const QarIZebRelationFactory_var factory = FactoryOf(own);
        const QarIZebRelation_var rule =
            factory->CreateProgram("", "", "", &candidates, text, own.Get().GetLiteralsRoot(), QarZeb::True);
        own.Get().GetLiteralsRoot()->Append(rule);
        return rule;
    }
    // Whether the script runs, which writes 1.
    bool Runs()
    {
        // Go drops to 0 first, so that setting it to 1 is a change that starts the rule. The
        // result is cleared in between, or a 1 left by an earlier run would count as a new one.
        go->Valuate(0);
        result->Valuate(0);
        go->Valuate(1);
        return result->Value()->AsReal() == 1;
    }

    // Declared before the documents, so that the setting is there before they are made and until
    // after they are gone.
    const ScriptSetting refused{3};
    // Optional, so that a test can close this document while the other one stays open.
    std::optional<KnownDocument> received{std::in_place};
    KnownDocument own;
    // Both belong to own, which therefore has to be declared before them.
    const QarIZebParm_var result = own.AddReal("result", 0), go = own.AddReal("Go", 0);
};
} // namespace

TEST_F(TextSources, WhatARuleRunsNeedsThePermissionOfTheDocumentsFromWhichItComes)
{
    const QarIZebParm_var text = received->Find("Text"), number = received->Find("Number"),
                          typed = AddText(own, "Typed", script), copy = AddText(own, "Copy", "");
    const QarIZebParm_var list = QarIZebParmFactory_var(FactoryOf(own))->CreateList("Items");
    own.Get().GetLiteralsRoot()->Append(list);
    // Items count from 0 here, but from 1 in the texts of rules: this is what Items.GetItem(1)
    // reads below.
    ASSERT_EQ(QarIList_var(list)->SetItem(0, copy), S_OK);
    QarListValQarBaseUnknown_var candidates = {text, copy};
    const QarIZebRelationFactory_var factory = FactoryOf(own);
    // The formula gives Copy the value of Text, so the script arrives in a parameter of the user's
    // own document.
    own.Get().GetLiteralsRoot()->Append(
        factory->CreateFormula("", "", "", copy, &candidates, "Text", own.Get().GetLiteralsRoot(), QarZeb::True));
    ASSERT_EQ(copy->Show(), text->Show());
    const QarIZebParm_var collected = QarIZebParmFactory_var(FactoryOf(own))->CreateList("Collected");
    own.Get().GetLiteralsRoot()->Append(collected);
    candidates = {text, collected};
    // Adding an empty string makes the item the result of an expression instead of the parameter
    // Text itself.
    own.Get().GetLiteralsRoot()->Append(factory->CreateProgram("", "", "", &candidates, "Collected.Append(Text + \"\")",
                                                               own.Get().GetLiteralsRoot(), QarZeb::True));
    ASSERT_EQ(QarIList_var(collected)->GetSize(), 1);
    const QarIZebParm_var handed = AddText(own, "Handed", "");
    const QarIZebRelation_var action = own.AddAction("t : #In String", "Handed = t");
    action->Rename("Put");
    // The action gets the text as its argument t and writes it to Handed, so the rule that runs
    // Handed never names Text.
    own.AddRule("Put.Run(Text)", {text, action});
    EXPECT_EQ(handed->Show(), text->Show());
    const QarIZebParm_var given = AddText(own, "Given", "");
    const QarIZebRelation_var copier = own.AddAction("from : #In String, to : #Out String", "to = from");
    copier->Rename("Give");
    // Here the text leaves the action by its output argument, which sets Given.
    own.AddRule("Give.Run(Text, Given)", {text, copier});
    EXPECT_EQ(given->Show(), text->Show());

    // The second case reads a number of the received document, but the script stands in the rule's
    // own text, so it runs: Number is 5 and passes the test for more than 1.
    const struct {
        const char* way;
        QarIZebParm_var input;
        const char* body;
        bool isRun;
    } cases[] = {
        {"a text of its own", typed, "b = CallJUXVB(Typed, \"\", result, \"p\")", true},
        {"a number", number, "if Number > 1 { b = CallJUXVB(\"p = 1\nEnd Sub\", \"\", result, \"p\") }", true},
        {"a text", text, "b = CallJUXVB(Text, \"\", result, \"p\")", false},
        {"a text for each item", received->Find("Program"), "List(result).Apply(\"Real\", Program)", false},
        {"the comment of a number", number, "b = CallJUXVB(Number.UserInfoComment, \"\", result, \"p\")", false},
        {"by way of a formula", copy, "b = CallJUXVB(Copy, \"\", result, \"p\")", false},
        {"in a list", list, "let s (String) s = Items.GetItem(1) b = CallJUXVB(s, \"\", result, \"p\")", false},
        {"by way of an action", handed, "b = CallJUXVB(Handed, \"\", result, \"p\")", false},
        {"as an argument that an action sets", given, "b = CallJUXVB(Given, \"\", result, \"p\")", false},
        {"in a list to which a rule has added it", collected,
         "let s (String) s = Collected.GetItem(1) b = CallJUXVB(s, \"\", result, \"p\")", false},
    };
    for (const auto& [way, input, body, isRun] : cases) {
        const QarIZebRelation_var rule = AddRule(input, body);
        EXPECT_EQ(Runs(), isRun) << way;
        if (!isRun) {
            // With the permission the same rule writes its 1, so it was the refusal that kept it
            // from running and not a mistake in its text. The permission must not reach other
            // rules, as the next cases expect a refusal again.
            QarJuxScriptSecurityManager::GetObjectW()->GetRecord(rule)->EnableInsecureFeatures();
            EXPECT_TRUE(Runs()) << way << ", with the user's permission";
        }
        // Every rule listens to Go and writes to result, so one left active would run again in the
        // next case and spoil its outcome.
        rule->Desactivate();
    }
}

// What was read from it stays.
TEST_F(TextSources, CountAlsoWhileTheirDocumentIsClosed)
{
    AddRule(received->Find("Text"), "b = CallJUXVB(Text, \"\", result, \"p\")");
    // The rule still has the text it read, and the refusal has to hold without the document that
    // gave it.
    received.reset();
    EXPECT_FALSE(Runs());
}

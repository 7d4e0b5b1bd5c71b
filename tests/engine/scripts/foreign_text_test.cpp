/*
 * Tests what a received document may write into the parameters and objects of another document
 * while its scripts are refused. Rules in the own document decide whether a text there could end
 * up being run as a script; rules, formulas or a design table in the received one then try to
 * write or delete. What is refused is kept, and after the document is trusted it is made up for.
 * The helpers wire both documents to the same text and list, but to separate numbers, so that one
 * document can be triggered alone.
 */
#include "KnownDocument.h"
#include "QarIDesignTable.h"
#include "QarIJuxScriptDetector.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarZebPlaceRelation.h"
#include "QarZebRefusals.h"
#include "QarZebRelation.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

// A received document knows parameters of its reader's own one, and gives them other texts.
namespace
{
class TwoDocuments
{
  public:
    // Declared first, because the parameters below are created from these documents and must be
    // released before them.
    KnownDocument own, received;

    // The text calls the number of its document a1, the own text a2, the list a3, and another text a4.
    void AddRule(KnownDocument& document, const char* body)
    {
        // The rules of each document get its own number, while the text, the list and the other
        // text belong to the own document in both cases.
        const bool isOwn = &document == &own;
        QarListValQarBaseUnknown_var candidates = {isOwn ? ownNumber_ : number_, text_, list_, other_};
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        document.Get().GetLiteralsRoot()->Append(
            factory->CreateProgram("", "", "", &candidates, body, NULL_var, QarZeb::False));
    }
    // Leaves the text without a value, which is not the same as an empty string.
    void EmptyText() { text_->Unset(); }
    // Computes the text from the number.
    void AddReceivedFormula(const char* body)
    {
        // The formula reads only the number; the text is its output and no candidate.
        QarListValQarBaseUnknown_var candidates = {number_};
        const QarIZebRelationFactory_var factory = received.Get().Containers().front();
        received.Get().GetLiteralsRoot()->Append(
            factory->CreateFormula("", "", "", text_, &candidates, body, NULL_var, QarZeb::False));
    }
    // Raises the number from 1 to 2, which satisfies "a1 > 1" in received rules. The own number
    // stays 1, so the calls behind "a1 > 5" never run; their mere presence is what counts.
    void RunReceived() { number_->Valuate(number_->Value()->AsReal() + 1); }

    // Gives the text first and then the items of the list, as in "good, harm, 5".
    std::string Texts() const
    {
        std::string texts = text_->Content().CastToCharPtr();
        const QarIList_var items = list_->Value()->AsObject();
        for (int i = 1; i <= items->GetSize(); ++i)
            texts += std::string(", ") + QarIZebParm_var(QarTake(items->GetItem(i)))->Show().CastToCharPtr();
        return texts;
    }

  private:
    QarIZebParm_var Add(const QarIZebParm_var& parameter)
    {
        own.Get().GetLiteralsRoot()->Append(parameter);
        return parameter;
    }

    const QarIZebParmFactory_var factory_ = own.Get().Containers().front();
    const QarIZebParm_var ownNumber_ = own.AddReal("n", 1), number_ = received.AddReal("m", 1),
                          text_ = Add(factory_->CreateString("Text", "good")),
                          list_ = Add(factory_->CreateList("Texts")), other_ = Add(factory_->CreateString("Other", ""));
};
} // namespace

TEST(ForeignText, IsOnlyTakenWhereNothingRunsIt)
{
    // The received rule writes "harm" into the text and appends "harm" and 5 to the list. A text
    // that is only compared is taken; one that a reader runs is not. The number 5 is taken in
    // every row, as only strings are held back from the list.
    const struct {
        const char *reader, *texts;
    } cases[] = {
        {"if a1 > 5 and a2 == \"steel\" { let n = a3.Size() }", "harm, harm, 5"},
        {"if a2 == \"steel\" { let b (Boolean) b = CallJUXVB(\"p = 1\", \"\", a1, \"p\") }", "harm, harm, 5"},
        {"a4 = \"p = \" + a2", "good, harm, 5"},
        {"if a1 > 5 { let b (Boolean) b = CallJUXVB(a2, \"\", a1, \"p\") }", "good, harm, 5"},
        {"if a1 > 5 { let b (Boolean) b = CallJUXVB(a3.GetItem(1), \"\", a1, \"p\") }", "harm, 5"},
        {"if a1 > 5 { List(a1).Apply(\"Real\", a2) a3.Apply(\"String\", \"LaunchMacroFromDoc(x)\") }", "good, 5"},
    };
    for (const auto& [reader, texts] : cases) {
        SCOPED_TRACE(reader);
        TwoDocuments documents;
        documents.AddRule(documents.own, reader);
        // Makes the other text one that is run, so in the row that copies a2 into a4 the text a2
        // counts as run by way of a4.
        documents.AddRule(documents.own, "if a1 > 5 { let b (Boolean) b = CallJUXVB(a4, \"\", a1, \"p\") }");
        documents.AddRule(documents.received, "if a1 > 1 { a2 = \"harm\" a3.Append(\"harm\") a3.Append(5) }");
        documents.received.Get().SetScriptMode(QarIJuxScriptDetector::Refused);
        documents.RunReceived();
        EXPECT_EQ(documents.Texts(), texts);
    }
}

TEST(ForeignText, IsNotTakenFromAnyRelation)
{
    // Different ways to write: a plain assignment, one under a condition, an unassigned local
    // string, a new list, a nested list, and single items.
    constexpr const char* writers[] = {
        "a2 = \"harm\" + a1",
        "if a1 > 1 { a2 = \"harm\" }",
        "if a1 > 1 { let t (String) a2 = t }",
        "a3 = List(\"harm\" + a1)",
        "if a1 > 1 { a3 = List(List(\"harm\")) }",
        "if a1 > 1 { a3.InsertItem(\"harm\", 1) a3.SetItem(a4, 1) }",
    };
    for (const char* writer : writers) {
        SCOPED_TRACE(writer);
        TwoDocuments documents;
        // Runs both the text and an item of the list, so neither may be written from the received
        // document.
        documents.AddRule(documents.own, "if a1 > 5 { let b (Boolean) b = CallJUXVB(a2, \"\", a1, \"p\") "
                                         "b = CallJUXVB(a3.GetItem(1), \"\", a1, \"p\") }");
        documents.AddRule(documents.received, writer);
        documents.received.Get().SetScriptMode(QarIJuxScriptDetector::Refused);
        // Read after the rules are in place, so that the comparison covers only what the next run
        // does.
        const std::string former = documents.Texts();
        // Throws away refusals left from the setup; those found below then stem from the run.
        QarZebRefusals::Take();
        documents.RunReceived();
        EXPECT_EQ(documents.Texts(), former);
        EXPECT_FALSE(QarZebRefusals::Take().empty()) << "hosts tell the user";
        documents.received.Get().TrustTexts();
        // Carries out what was refused, with no further change of the number.
        QarZebRefusals::MakeUp();
        EXPECT_NE(documents.Texts(), former) << "once the document is allowed";
    }
}

TEST(ForeignText, IsNeitherTakenWhereThereWasNoneNorLostToAFailure)
{
    // The first formula meets a text without a value. The second fails, because a list of one
    // number has no ninth item, and the text must stay "good" while scripts are refused.
    const struct {
        const char* formula;
        bool hasText;
    } cases[] = {{"\"harm\" + a1", false}, {"List(a1).GetItem(9) + \"harm\"", true}};
    for (const auto& [formula, hasText] : cases)
        for (const int mode : {QarIJuxScriptDetector::Refused, QarIJuxScriptDetector::Allowed}) {
            SCOPED_TRACE(formula);
            TwoDocuments documents;
            documents.AddRule(documents.own, "if a1 > 5 { let b (Boolean) b = CallJUXVB(a2, \"\", a1, \"p\") }");
            documents.received.Get().SetScriptMode(mode);
            if (!hasText) documents.EmptyText();
            // Has to follow the emptying, or the missing value itself would count as a change.
            const std::string former = documents.Texts();
            documents.AddReceivedFormula(formula);
            documents.RunReceived();
            // One check for both modes: the texts change exactly when the document is allowed.
            EXPECT_EQ(documents.Texts() != former, mode == QarIJuxScriptDetector::Allowed) << documents.Texts();
        }
}

TEST(ForeignText, IsNotTakenFromASheet)
{
    const TestFolder folder;
    // The first line names the column, the others are the configurations: 1 is "good" and 2 is
    // "harm".
    std::ofstream(folder.folder / "texts.txt") << "Text\ngood\nharm\n";
    TwoDocuments documents;
    documents.AddRule(documents.own, "if a1 > 5 { let b (Boolean) b = CallJUXVB(a2, \"\", a1, \"p\") }");
    const QarIZebRelationFactory_var factory = documents.received.Get().Containers().front();
    const QarIDesignTable_var table = factory->CreateDesignTable("", "", folder.Path("texts.txt"), 1, 0);
    documents.received.Get().GetLiteralsRoot()->Append(table);
    // Ties the column to the parameter of the own document, so choosing a row writes across
    // documents.
    table->AddAssociation("Text", documents.own.Find("Text"));
    documents.received.Get().SetScriptMode(QarIJuxScriptDetector::Refused);
    const ShownBoxes user;
    // Choosing the second row would write "harm". It is held back without a box.
    table->ConfigurationParameter()->Valuate(2);
    EXPECT_EQ(documents.Texts(), "good");
    EXPECT_EQ(user.text, "");
    documents.received.Get().TrustTexts();
    QarZebRefusals::MakeUp();
    EXPECT_EQ(documents.Texts(), "harm") << "once the document is allowed";
}

namespace
{
// The text calls the number of its document a1, and the objects a2, a3 and so on.
QarISpecObject_var AddRule(KnownDocument& document, const char* body, const QarListValQarBaseUnknown_var& objects)
{
    // The number comes first and the objects follow in their order, which gives them the names a2,
    // a3 and so on.
    QarListValQarBaseUnknown_var candidates = {document.Find("n")};
    for (const QarBaseUnknown_var& object : objects) {
        QarIZebParm_var reference;
        // A relation takes parameters, so an object is wrapped in one that refers to it.
        QarZebRelation::ParameterFromSpec(object, reference);
        candidates.Append(reference);
    }
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIZebRelation_var rule = factory->CreateProgram("", "", "", &candidates, body, NULL_var, QarZeb::False);
    QarZebPlaceRelation(rule, document.Get().GetLiteralsRoot());
    return rule;
}
} // namespace

// Whoever runs the text, and whatever it has deleted before.
TEST(ForeignText, DeletesNothingElsewhereUntilItsDocumentIsAllowed)
{
    enum Place { Own, Received };
    // The first three rows delete through an action, where either the action or the rule that runs
    // it comes from the received document. In the last one the rule deletes a set of its own
    // document first and the foreign formula after it.
    const struct {
        Place action, rule;
        const char* text;
        bool isGoneAfterwards = false;
    } cases[] = {
        {Received, Received, "if a1 > 1 { a2.Run(a3) }"},
        {Received, Own, "if a1 > 1 { a2.Run(a3) }"},
        {Own, Received, "if a1 > 1 { a2.Run(a3) }"},
        {Received, Received, "if a1 > 1 { a4.Delete() a3.Delete() }", true},
    };
    for (const auto& [action, rule, text, isGoneAfterwards] : cases)
        for (const int mode : {QarIJuxScriptDetector::Refused, QarIJuxScriptDetector::Allowed}) {
            SCOPED_TRACE(text);
            KnownDocument own, received;
            KnownDocument* const documents[] = {&own, &received};
            for (KnownDocument* document : documents) document->AddReal("n", 1);
            // The formula to be deleted lies in the own document. The set is the father of a
            // helper rule and so belongs to the document of the rule under test.
            const QarISpecObject_var formula = own.AddFormula(own.AddReal("y", 1), "2*n"),
                                     run = documents[action]->AddAction("f : #In Feature", "f.Delete()"),
                                     set = AddRule(*documents[rule], "let b (Real) b = a1", {})->GetFather();
            // In the texts the action is a2, the formula a3 and the set a4.
            AddRule(*documents[rule], text, {run, formula, set});
            own.Get().SetScriptMode(QarIJuxScriptDetector::Refused); // then it runs nothing that could start scripts
            received.Get().SetScriptMode(mode);
            // Going from 1 to 2 satisfies the condition and starts the rule.
            documents[rule]->Find("n")->Valuate(2.0);
            EXPECT_EQ(formula->IsNull(), mode == QarIJuxScriptDetector::Allowed);
            // The set lies in the document of the rule itself, so it goes in both modes.
            EXPECT_EQ(set->IsNull(), isGoneAfterwards);
            received.Get().TrustTexts();
            QarZebRefusals::MakeUp();
            // A refused deletion is made up for after the document is trusted, except in the last
            // row, where the set has been deleted before it: there the formula stays.
            EXPECT_EQ(formula->IsNull(), mode == QarIJuxScriptDetector::Allowed || !isGoneAfterwards);
        }
}

// A comment or a new attribute is no parameter that a relation reads, but it may find one.
TEST(ForeignText, IsNotTakenAsAnAttributeWhereItCouldRun)
{
    // Both readers use the comment of the formula, but only the first hands it to a script call.
    constexpr const char *runs = "if a1 > 5 { let b (Boolean) b = CallJUXVB(a2.UserInfoComment, \"\", a1, \"p\") }",
                         *reads = "if a1 > 5 { let t (String) t = a2.UserInfoComment }";
    for (const char* reader : {runs, reads})
        for (const char* name : {"UserInfoComment", "Maker"}) {
            SCOPED_TRACE(reader);
            KnownDocument own, received;
            for (KnownDocument* document : {&own, &received}) document->AddReal("n", 1);
            const QarISpecObject_var formula = own.AddFormula(own.AddReal("y", 1), "2*n");
            AddRule(own, reader, {formula});
            AddRule(received, ("if a1 > 1 { a2.SetAttributeString(\"" + std::string(name) + "\", \"p = 7\") }").c_str(),
                    {formula});
            received.Get().SetScriptMode(QarIJuxScriptDetector::Refused);
            // An attribute that doesn't exist yet counts as not taken.
            const auto isTaken = [&] {
                const QarIZebParm_var value = QarZebValueServices::FindAttributeValue(formula, name, 0);
                return value && value->Content() == "p = 7";
            };
            received.Find("n")->Valuate(2.0);
            // The reader decides, not the name: next to the one that runs the comment, even the
            // new attribute "Maker" is refused.
            EXPECT_EQ(isTaken(), reader == reads);
            received.Get().TrustTexts();
            QarZebRefusals::MakeUp();
            EXPECT_TRUE(isTaken());
        }
}

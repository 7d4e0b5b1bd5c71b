/*
 * Checks the services of QarJuxServices that stand between the text in an expression editor and
 * the parser: showing an action under other names, listing keywords and operators, rewriting a
 * signature, dropping a last semicolon, finding a type and trying texts out. After the first test,
 * each one runs a table of cases through the service. Strings and lists that a service fills start
 * with old content, which shows whether it appends, replaces or clears. Parameters are written by
 * name or by place, where a1 is the first in the list.
 */
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebFunction.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebParseException.h"
#include "QarZebTermFactory.h"
#include "QarZebUsrFactory.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace
{
using FillList = void (*)(const QarIZebType_var& kind, QarListValQarUnicodeString& list);

// The list starts with a word of its own to prove that fill appends to it. Each word is followed
// by a space, so the expected strings end in one too.
std::string Words(FillList fill, const QarIZebType_var& kind)
{
    QarListValQarUnicodeString list = {"Own:"};
    fill(kind, list);
    std::string words;
    for (const QarUnicodeString& word : list) words += word.CastToCharPtr() + std::string(" ");
    return words;
}

// Runs the transformation while it is constructed and keeps all its results for the checks.
struct Signature {
    explicit Signature(const char* text)
        : status(QarJuxServices::TransformSigOfEditorToSigForParser(text, forParser, titles, messages))
    {
    }

    // These must be declared before status. Members are initialised in the order of declaration,
    // and the call that sets status writes into them, so they have to exist by then.
    QarUnicodeString forParser = "old";
    QarListValQarUnicodeString titles = {"old"}, messages = {"old"};
    HRESULT status;
};

// An action with a text over parameters of the document and over arguments of its own.
class TestAction : public TestRelation, public virtual QarIJuxAction, public virtual QarIZebFunction
{
    QAR_CLASS(TestAction, TestRelation, QarIJuxAction, QarIZebFunction)
  public:
    // Both members are programs: text_ declares the parameters that the body uses, while
    // arguments_ has an empty body and serves only to get a signature out of a declaration.
    TestAction(const char* used, const char* body, const char* declared)
        : TestRelation("Action.1"), text_(Program(used, body)), arguments_(Program(declared, ""))
    {
    }
    QarIZebExpression_var Expression() const override { return text_; }
    QarIZebSignature_var GetDescription() override { return arguments_->Signature(); }
    QarZeb::Boolean IsRunnable() override { return QarZeb::True; }
    void Run(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) const override {}
    int ModifyAction(QarListValQarBaseUnknown_var*, const QarUnicodeString&, const QarUnicodeString&,
                     const QarIParmPublisher_var&, const QarZeb::Boolean&) override
    {
        return 0;
    }

  private:
    static QarIZebExpression_var Program(const char* declaration, const char* body)
    {
        const QarIZebExpressionFactory_var factory = QarParmDictionary::GetVolatileFactory();
        return factory->CreateProgram("", "", declaration, body);
    }

    const QarIZebExpression_var text_, arguments_;
};
} // namespace

TEST(ExpressionEditor, ShowsAnActionWithOtherNamesForItsParameters)
{
    // #1_ and #2_ stand for names that the caller gives, #Ext1_ and #Ext2_ for the action's own
    // arguments. The number picks the argument, not the order of the declaration: #Ext2_ is listed
    // before #Ext1_ here but still becomes `the rest`.
    const QarIJuxAction_var action = QarMake<TestAction>(
        "(#1_ : #Out #Real, #Ext2_ : #In #Real, #2_ : #In #Real, #Ext1_ : #In #Real) : VoidType",
        "#1_ = #2_*#Ext2_ + #Ext1_ #1_ = #1_ + 1", "(factor : #In #Real, `the rest` : #In #Real) : VoidType");
    const auto view = [&](const QarListValQarUnicodeString& names) {
        return QarJuxServices::ViewActionBodyForPDM(action, names);
    };
    // The second name looks like a placeholder itself. #2_ becomes "#1_" and must stay so;
    // replacing one placeholder after the other over the whole text could turn it into a1.
    EXPECT_EQ(view({"a1", "#1_"}), "a1 = #1_*`the rest` + factor a1 = a1 + 1");
    // One missing name empties the whole text, so no half-translated body is shown.
    EXPECT_EQ(view({"a1"}), "") << "a name is missing";
    EXPECT_EQ(QarJuxServices::ViewActionBodyForPDM(NULL_var, {"a1", "a2"}), "");
}

TEST(ExpressionEditor, OffersWhatEachKindOfRelationHas)
{
    const std::string statements = "Own: if else else if let set for inside while { } ";
    const std::string comparisons = "Own: == <> >= > < <= + - * / ( ) ** ", values = comparisons + "and or . -> ";
    // The single = stands third, between == and <>, so this list can't be built by adding to
    // comparisons as values is.
    const std::string assignments = "Own: == <> = >= > < <= + - * / ( ) ** and or . -> ";
    const struct {
        QarIZebType_var kind;
        std::string keywords, operators;
    } cases[] = {
        {QarZebContext::RelationExpPgType, statements, assignments},
        {QarZebContext::LawType, statements, assignments},
        {QarZebContext::ActionType, statements, assignments},
        {QarZebContext::RelationExpCtrType, "Own: => ", values},
        {QarZebContext::RelationExpFctType, "Own: ", values},
        {QarZebContext::RelationExpEquType, "Own: ", comparisons},
        {QarZebContext::ConstraintSatisfactionType, "Own: ", comparisons},
    };
    for (const auto& row : cases) {
        // The rows have no label, so the trace shows their index. The subtraction needs row to be
        // a reference into the array, not a copy.
        SCOPED_TRACE(&row - cases);
        EXPECT_EQ(Words(&QarJuxServices::FillKeywordsList, row.kind), row.keywords);
        EXPECT_EQ(Words(&QarJuxServices::FillOperatorsList, row.kind), row.operators);
    }
}

TEST(ExpressionEditor, TheParserReadsWhatASignatureBecomes)
{
    // An argument without a direction becomes #In, and the result type is added as #Void.
    EXPECT_EQ(Signature("a : Length, b : Out Real").forParser, "(a : #In Length, b : #Out Real) : #Void");

    // The expected text is what the factory writes after parsing, so its double spaces, VoidType
    // and line end come from there. The third row shows that backquotes let a name hold a space or
    // be a keyword such as let.
    const struct {
        const char *typed, *read;
    } cases[] = {
        {"a:Length", "(a :  #In Length) : VoidType\n"},
        {"  a  :  Out  Boolean  ,b : String", "(a :  #Out Boolean,b :  #In String) : VoidType\n"},
        {"`a b` : Feature, `let` : Out List", "(`a b` :  #In Feature,`let` :  #Out List) : VoidType\n"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.typed);
        const Signature signature(row.typed);
        EXPECT_EQ(signature.status, S_OK);
        EXPECT_EQ(signature.titles.Size() + signature.messages.Size(), 0);
        QarIZebSignature_var read;
        const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
        // The caller owns the error that ParseSignature returns, so it is held here to be freed.
        // Success is judged by read.
        const std::unique_ptr<QarZebParseError> error(factory.ParseSignature("f", signature.forParser, read));
        ASSERT_TRUE(read);
        EXPECT_EQ(factory.ComputeInternalSignature(read), row.read);
    }
}

TEST(ExpressionEditor, TellsWhatIsWrongWithASignature)
{
    const char *unreadable = "Arguments can't be read", *unknown = "Unknown type";
    // Each row gives one title and one message, even when more is wrong: with both Lenght and Rael
    // in the text, only the first is reported.
    const struct {
        const char *typed, *title, *message;
    } cases[] = {
        {", a : Length", unreadable, "An argument is missing before a comma."},
        {"a : Length,, b : Real", unreadable, "An argument is missing before a comma."},
        {"a : Length,", unreadable, "An argument is missing after the last comma."},
        {"a : Length, : Real", unreadable, "An argument has no name. Write each one as \"name : type\"."},
        {"a, b : Real", unreadable, "An argument has no type. Write each one as \"name : type\"."},
        {"a : Out ", unreadable, "An argument has no type after its colon."},
        {"a : Real, b : Lenght, c : Rael", unknown,
         "There is no type \"Lenght\". Write outputs as \"name : Out type\"."},
        {"a:Out Length", unknown, "There is no type \"Out Length\". Write outputs as \"name : Out type\"."},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.typed);
        const Signature signature(row.typed);
        EXPECT_EQ(signature.status, E_FAIL);
        // A failure clears the old text, so a caller can't pass on a stale signature.
        EXPECT_EQ(signature.forParser, "");
        // The sizes are asserted first because the elements at 1 are read below.
        ASSERT_EQ(signature.titles.Size(), 1);
        ASSERT_EQ(signature.messages.Size(), 1);
        EXPECT_EQ(signature.titles[1], row.title);
        EXPECT_EQ(signature.messages[1], row.message);
    }

    // An empty text fails as well, but without a message, so status alone tells the caller.
    const Signature nothing("");
    EXPECT_EQ(nothing.status, E_FAIL);
    EXPECT_EQ(nothing.titles.Size() + nothing.messages.Size(), 0);
}

TEST(ExpressionEditor, TakesTheLastSemicolonOutWithoutMovingAnything)
{
    // The semicolon becomes a space, so the other characters keep their places. Only white space
    // may follow it, and just one is taken: "a;;" keeps its first, and "a;b" stays as it is.
    const struct {
        const char *text, *expected;
    } cases[] = {{"a; b;  \r\n", "a; b   \r\n"}, {"a;;", "a; "}, {"a;b", "a;b"}, {" ", " "}, {"", ""}};
    for (const auto& row : cases) {
        QarUnicodeString result = "old";
        EXPECT_EQ(QarJuxServices::RemoveLastSemiColon(row.text, result), S_OK);
        EXPECT_EQ(result, row.expected) << row.text;
    }
}

TEST(ExpressionEditor, KnowsTheTypeOfWhatIsTyped)
{
    QarZebUsrFactory& values = *QarZebUsrFactory::Current();
    const QarListValQarBaseUnknown_var parameters = {values.CreateLength("Radius", 0.01),
                                                     values.CreateInteger("Holes", 3)};
    constexpr int byName = 1, byPlace = 0;
    // The type comes from the operation: a1 is Radius, and a length times 2mm is an Area. A name
    // is unknown when parameters go by place, and an unfinished text or a single = has no type
    // either.
    const struct {
        const char* text;
        int naming;
        const char* type; // empty: none yet
    } cases[] = {
        {"Radius + 2mm", byName, "Length"},
        {"a1 * 2mm", byPlace, "Area"},
        {"Holes + 1", byName, "Integer"},
        {"Holes > 3", byName, "Boolean"},
        {"Radius", byPlace, ""},
        {"Radius +", byName, ""},
        {"Radius = 2mm", byName, ""},
        {"", byName, ""},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.text);
        const QarIZebType_var type = QarJuxServices::TypeOfExpression(row.text, parameters, nullptr, row.naming);
        // No type comes back as null, which has to be tested before Name is called.
        EXPECT_EQ(type ? type->Name() : QarUnicodeString(), row.type);
    }
    // Checked after all rows, so it covers the texts that failed as well.
    EXPECT_TRUE(QarZebValueServices::DelayedMessages().empty()) << "while the user still types";
}

TEST(ExpressionEditor, TriesTextsOut)
{
    QarZebUsrFactory& values = *QarZebUsrFactory::Current();
    const QarListValQarBaseUnknown_var parameters = {values.CreateLength("Radius", 0.01),
                                                     values.CreateReal("Factor", 2)};
    // Only a formula is told which type its result must have, here a length.
    const auto formula = [&](const char* body, QarZeb::Boolean naming) {
        return QarJuxServices::TestFormula(&parameters, QarParmDictionary::LengthType, body, NULL_var, naming);
    };
    const auto check = [&](const char* body, QarZeb::Boolean naming) {
        return QarJuxServices::TestCheck(&parameters, body, NULL_var, naming);
    };
    const auto rule = [&](const char* body, QarZeb::Boolean naming) {
        return QarJuxServices::TestRule(&parameters, body, NULL_var, naming);
    };
    // Every body goes to all three trials. A comparison is a check but no formula, since its
    // result isn't a length. Division by zero doesn't make a formula unusable, while an unknown
    // name or an unfinished text fails everywhere.
    const struct {
        const char* body;
        QarZeb::Boolean naming;
        bool isFormula, isCheck, isRule;
    } cases[] = {
        {"Radius * Factor", QarZeb::True, true, false, false},
        {"a1 * a2", QarZeb::False, true, false, false},
        {"Radius / 0", QarZeb::True, true, false, false},
        {"Radius > 2mm", QarZeb::True, false, true, false},
        {"if Radius > 2mm { Factor = 3 }", QarZeb::True, false, false, true},
        {"Height", QarZeb::True, false, false, false},
        {"Radius *", QarZeb::True, false, false, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.body);
        EXPECT_EQ(bool(formula(row.body, row.naming)), row.isFormula);
        EXPECT_EQ(bool(check(row.body, row.naming)), row.isCheck);
        EXPECT_EQ(bool(rule(row.body, row.naming)), row.isRule);
    }

    // Opened after the table and kept to the end of the test, so both counts below are taken
    // inside it.
    const QarErrorScope scope(QarErrorScope::Forget);
    const auto countErrors = [] { return QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"); };
    EXPECT_TRUE(formula("Radius * Factor", QarZeb::True));
    EXPECT_EQ(countErrors(), 0);
    // Adding a mass to a length is reported as an error, but the text still passes as a formula. A
    // caller that needs matching units must look at the error count too.
    EXPECT_TRUE(formula("Radius + 2kg", QarZeb::True));
    EXPECT_EQ(countErrors(), 1) << "the units";
}

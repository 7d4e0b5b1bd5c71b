/*
 * Tests the built-in functions Question, Message and Trace by building calls as terms, evaluating
 * them and looking at what reaches the user, the queue of waiting messages, the error manager or
 * the trace file. A TestUser catches the boxes and supplies the answers. Calls evaluated through
 * EvaluateIn run on behalf of a relation, whose name then heads the message or the trace line;
 * calls evaluated directly have no such name. The order of calls counts, because the queue, the
 * errors and the trace file outlive a single evaluation.
 */
#include "BuiltinCall.h"
#include "OwnProcess.h"
#include "QarDuvErrorManager.h"
#include "QarIJuxReaction.h"
#include "QarRecord.h"
#include "QarUserHandler.h"
#include "QarZebExprServices.h"
#include "QarZebRunningText.h"
#include "QarZebValueServices.h"
#include "StoredRelation.h"
#include "TestDocument.h"
#include "TestFolder.h"
#include "TestRelation.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

using namespace Tree;

namespace
{
// Keeps what is shown, and answers.
class TestUser : public QarUserHandler
{
  public:
    // Registers itself as the handler for as long as it lives, so a test needs this object in
    // scope before it evaluates a call that shows a box. The destructor leaves no handler at all
    // instead of putting an earlier one back, so two of them must not be nested.
    TestUser() { QarUserHandler::Set(this); }
    ~TestUser() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        shown.push_back(box);
        return answer;
    }

    std::vector<QarShown> shown;
    // Every box gets this answer until the test sets another one.
    int answer = Yes;
};

QarIZebTerm_var Text(const char* text) { return Of(Values().CreateString("", text)); }

QarIZebTerm_var Call(const char* name, std::initializer_list<QarIZebTerm_var> operands)
{
    return Builtin(QarIZebSignature::FunctionMode, name, operands);
}

// An action belongs to the reaction that runs it.
class TestAction : public TestRelation, public virtual QarIJuxAction
{
    QAR_CLASS(TestAction, TestRelation, QarIJuxAction)
  public:
    TestAction() : TestRelation("") {}
    int ModifyAction(QarListValQarBaseUnknown_var*, const QarUnicodeString&, const QarUnicodeString&,
                     const QarIParmPublisher_var&, const QarZeb::Boolean&) override
    {
        return 0;
    }
};
QAR_EXTENSION(TestAction, "TestAction");

// The name given here is what the tests find again as object name, in titles such as "Rule.1 :
// Information" and at the start of trace lines.
QarIZebRelation_var Rule(const char* name)
{
    QarISpecObject_var feature;
    MakeExpression(feature, name, "");
    const QarIZebRelation_var rule = feature;
    rule->Rename(name);
    return rule;
}

void EvaluateIn(const QarIZebRelation_var& relation, const QarIZebTerm_var& term)
{
    // The context tells the evaluation which relation is running. Eval gets only its address, so
    // it has to live until Eval returns.
    const TestRelationContext context(relation);
    term->Eval(&context);
}

QarUnicodeString OnlyError()
{
    // Gives an empty text both for no error and for several, so a search for the expected message
    // fails in either case.
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    return errors.size() == 1 ? errors[0]->ToString() : "";
}

std::string Content(const std::filesystem::path& file)
{
    std::stringstream content;
    // A file that can't be opened gives an empty text, so a comparison fails instead of the test
    // breaking off.
    content << std::ifstream(file).rdbuf();
    return content.str();
}
} // namespace

TEST(MessageFunction, FillsThePlacesOfItsText)
{
    // The length is given in metres: 0.04 is shown as 40mm, and twice that as 80mm.
    const QarIZebTerm_var p = Text("p"), q = Text("q"), length = Of(Values().CreateLength("", 0.04));
    // A # takes the next operand and a | in the first text starts a new line. A # without an
    // operand stays as it is, and operands without a # are appended, so "x" with p and q gives
    // "xpq". What was filled in isn't read again: the operand "#|" shows up unchanged, and p goes
    // to the second place of the text, not into the operand.
    const struct {
        QarIZebTerm_var question;
        const char* text;
    } cases[] = {
        {Call("Question", {Text("a=#|b=#"), p, q}), "a=p\nb=q"},
        {Call("Question", {Text("x=#")}), "x=#"},
        {Call("Question", {Text("x"), p, q}), "xpq"},
        {Call("Question", {Text("# and #|#"), p}), "p and #\n#"},
        {Call("Question", {Text("#, #"), Text("#|"), p}), "#|, p"},
        {Call("Question", {Text("#, # and #"), length, Constant(3), Constant(QarZeb::True)}), "40mm, 3 and true"},
        {Call("Question", {Text("Twice: #, # times"), Binary("*", Constant(2.0), length), Constant(2)}),
         "Twice: 80mm, 2 times"},
    };
    TestUser user;
    for (const auto& row : cases) {
        Evaluate(row.question);
        EXPECT_EQ(user.shown.back().text, row.text);
    }
    EXPECT_EQ(user.shown.back().title, "Question");
}

TEST(MessageFunction, AsksAndAnswers)
{
    TestUser user;
    const QarIZebTerm_var question = Call("Question", {Text("Sure?")});
    // Yes alone gives true; No and the value 0 both give false.
    for (const auto& [answer, result] : {std::pair(QarUserHandler::Yes, "true"), std::pair(QarUserHandler::No, "false"),
                                         std::pair(QarUserHandler::Answer(0), "false")}) {
        user.answer = answer;
        EXPECT_EQ(Evaluate(question)->Show(), result);
    }
    const QarIZebParm_var text = Values().CreateString("", "Sure?");
    const QarIZebTerm_var changing = Call("Question", {Of(text)});
    Evaluate(changing);
    // The result was set by the evaluation before. Once the text has no value, that old answer
    // must not survive the next evaluation.
    text->Unset();
    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_FALSE(Evaluate(changing)->IsSet());
}

TEST(MessageFunction, ShowsMessagesOfRelationsLater)
{
    TestUser user;
    const QarIZebTerm_var message = Call("Message", {Text("Width #"), Text("ok")});
    const QarIZebRelation_var rule = Rule("Rule.1");
    QarZebExprServices::IncreaseLoopLevel();
    for (const int pass : {1, 2, 2}) { // the last one replaces the one before
        QarZebExprServices::SetCurrentLoopIteration(pass);
        EvaluateIn(rule, message);
    }
    QarZebExprServices::DecreaseLoopLevel();
    // Messages of a relation don't reach the user during the evaluation; they wait in the queue
    // read below.
    EXPECT_TRUE(user.shown.empty());

    const auto waiting = QarZebValueServices::DelayedMessages();
    // Ends the test on any other count, since the lines below index both entries.
    ASSERT_EQ(waiting.size(), 2);
    EXPECT_EQ(waiting[0].objectName, "Rule.1");
    EXPECT_EQ(waiting[0].title, "Rule.1 : Information");
    EXPECT_EQ(waiting[1].text, "Width ok");
    EXPECT_EQ(waiting[1].kind, "I");
    // The key joins the text before filling, "Width #", with the pass, "2-". The second and third
    // evaluation share it, which is why three evaluations leave two entries.
    EXPECT_EQ(waiting[1].key, "Width #2-");
}

// Each value is told by a call of its own, as in two loops with the same text.
static void Tell(const QarIZebRelation_var& relation, std::initializer_list<const char*> values)
{
    for (const char* value : values) EvaluateIn(relation, Call("Message", {Text("#"), Text(value)}));
}

TEST(MessageFunction, ReplacesOnlyMessagesOfAnEarlierRun)
{
    const QarIZebRelation_var rule = Rule("Rule.1"), action = Rule("Action.1"), other = Rule("Rule.2");
    const auto run = [&](std::initializer_list<const char*> values, const char* ofAction, const char* ofOther) {
        // One run of the rule lasts until the lambda returns. Messages of the same run don't
        // replace each other, so a, b and c all stay although they share the text "#".
        const QarZebRunningText running(*rule, QarZebRunningText::Event);
        Tell(rule, values);
        for (int i = 0; i < 2; ++i) {
            // A call counts as part of the run around it, so both messages of the action stay: "d
            // d".
            const QarZebRunningText called(*action, QarZebRunningText::Call);
            Tell(action, {ofAction});
        }
        for (int i = 0; i < 2; ++i) { // updated twice meanwhile
            // Each of these is a run of its own, even inside the run of the rule, so the second e
            // takes the place of the first.
            const QarZebRunningText ownRun(*other, QarZebRunningText::Event);
            Tell(other, {ofOther});
        }
        Tell(rule, {"last"});
    };
    const auto waiting = [] {
        std::string texts;
        for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
            texts += message.text.CastToCharPtr() + std::string(" ");
        return texts;
    };
    run({"a", "b", "c"}, "d", "e");
    EXPECT_EQ(waiting(), "a b c d d e last ");
    run({"A"}, "D", "E");
    // In the second run the rule says two things, A and last. They take the places of its two
    // oldest messages, a and b, so c and the former last remain in front, and what is new stands
    // at the end.
    EXPECT_EQ(waiting(), "c last A D D E last ") << "the second run has said less";
}

TEST(MessageFunction, LosesNoneOfTheLastOfVeryMany)
{
    const QarIZebRelation_var rule = Rule("Rule.1");
    const QarZebRunningText running(*rule, QarZebRunningText::Event);
    // All 25,000 belong to one run, so none replaces another and only the limit of the queue,
    // 10,000 entries, holds them back.
    for (int i = 0; i < 25'000; ++i) Tell(rule, {"x"});
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 10'000);
}

TEST(MessageFunction, CallsAnActionByItsReaction)
{
    const QarISpecObject_var reaction = MakeStored("juxReaction", nullptr, "On opening");
    const QarISpecObject_var action = MakeStored("TestAction", nullptr, "");
    // The action is stored without a name. This link to the reaction is what lets the message find
    // a name for its title.
    QarIJuxReaction_var(reaction)->SetAction(action);
    EvaluateIn(action, Call("Message", {Text("Hello")}));
    EXPECT_EQ(QarZebValueServices::DelayedMessages().back().title, "On opening : Information");
}

TEST(MessageFunction, ShowsMessagesAtOnceOutsideRelationsAndWhileActionsAreRecorded)
{
    TestUser user;
    const QarIZebTerm_var message = Call("Message", {Text("Hello")});
    Evaluate(message);
    ASSERT_EQ(user.shown.size(), 1);
    // A box spells the kind out, whereas a waiting message has the kind "I".
    EXPECT_EQ(user.shown[0].kind, "Information");
    EXPECT_EQ(user.shown[0].title, "Information");

    const QarIZebRelation_var rule = Rule("Rule.1");
    QarRecord record;
    EvaluateIn(rule, message); // nothing is captured yet
    EXPECT_EQ(user.shown.size(), 1);
    // From here on, and in Replay as well, a message of a relation goes straight to the user. A
    // record that merely exists changes nothing, as the evaluation above shows.
    record.SetState(QarRecord::Capture);
    EvaluateIn(rule, message);
    ASSERT_EQ(user.shown.size(), 2);
    EXPECT_EQ(user.shown[1].title, "Rule.1 : Information");
    EXPECT_EQ(record.GetSoftwareRecordLevel("JUXRecordVersion"), 1);
    record.SetState(QarRecord::Replay);
    EvaluateIn(rule, message);
    EXPECT_EQ(user.shown.size(), 3);
}

TEST(MessageFunction, NeedsAText)
{
    TestUser user;
    const QarIZebTerm_var unset = Of(Values().CreateParm(QarParmDictionary::StringType, ""));
    // The text is the first argument of Message and Question but the second of Trace, which takes
    // a level before it.
    const std::pair<QarIZebTerm_var, const char*> cases[] = {
        {Call("Message", {unset, Text("p")}), "Argument 1 of \"Message\" isn't set."},
        {Call("Question", {unset}), "Argument 1 of \"Question\" isn't set."},
        {Call("Trace", {Constant(1), unset}), "Argument 2 of \"Trace\" isn't set."},
    };
    for (const auto& [call, error] : cases) {
        // Each row needs a scope of its own: OnlyError wants exactly one error, so those of one
        // row must be gone before the next.
        const QarErrorScope scope(QarErrorScope::Forget);
        Evaluate(call);
        EXPECT_GE(OnlyError().SearchSubString(error), 0) << OnlyError().CastToCharPtr();
    }
    EXPECT_TRUE(user.shown.empty());
}

TEST(TraceFunction, AppendsLinesToTheFile)
{
    // Trace settles on its file once per process, as the late setenv below shows, so each of these
    // tests needs a fresh process with the variable set before the first call.
    if (HasRunInOwnProcess()) return;
    const TestFolder test;
    const auto file = test.folder / "trace.txt";
    setenv("QarKnowledgeTracePath", file.c_str(), 1);
    EvaluateIn(Rule("Formula.1"), Call("Trace", {Constant(1), Text("x")}));
    EvaluateIn(Rule("Formula.1"), Call("Trace", {Constant(3), Text("a=#"), Text("é")}));
    setenv("QarKnowledgeTracePath", "/nowhere/else", 1); // too late
    Evaluate(Call("Trace", {Constant(9), Text("y")}));
    // A line is indented by one tab less than its level: none for 1, two for 3, eight for 9. The
    // name of the relation comes before the tabs, and the last line has none because it was
    // evaluated outside a relation.
    EXPECT_EQ(Content(file), "Formula.1: x\nFormula.1: \t\ta=é\n\t\t\t\t\t\t\t\ty\n");
}

TEST(TraceFunction, MakesAFileOfItsOwnInTheFolderForTemporaryFiles)
{
    if (HasRunInOwnProcess()) return;
    const TestFolder test;
    unsetenv("QarKnowledgeTracePath");
    setenv("QarTemp", test.folder.c_str(), 1);
    for (const char* text : {"x", "y"}) Evaluate(Call("Trace", {Constant(1), Text(text)}));

    const std::filesystem::directory_iterator files(test.folder);
    // Without this check an empty folder would make the next line read from the end iterator.
    ASSERT_NE(files, std::filesystem::directory_iterator());
    const std::string name = files->path().filename();
    EXPECT_EQ(Content(files->path()), "x\ny\n");
    constexpr const char* format = "QarKnowledgeTrace_%d-%d-%d_%d-%d-%d.txt"; // without leading zeros
    int year, month, day, hour, minute, second;
    ASSERT_EQ(std::sscanf(name.c_str(), format, &year, &month, &day, &hour, &minute, &second), 6) << name;
    char expected[100];
    // Writes the numbers just read with the same format. A month written as 03 would be read as 3
    // and come out as 3, so the names would differ.
    std::snprintf(expected, sizeof expected, format, year, month, day, hour, minute, second);
    EXPECT_EQ(name, expected);
}

TEST(TraceFunction, TellsWhyItWritesNothing)
{
    if (HasRunInOwnProcess()) return;
    const TestFolder test;
    setenv("QarKnowledgeTracePath", (test.folder / "missing" / "trace.txt").c_str(), 1);
    // The file can't be created in any of these rows, yet the first three report only the level,
    // so the level is checked first. An unset level counts as 0.
    const std::pair<QarIZebTerm_var, const char*> cases[] = {
        {Constant(0), "must lie between 1 and 9, not 0."},
        {Constant(10), "must lie between 1 and 9, not 10."},
        {Of(Values().CreateParm(QarParmDictionary::IntegerType, "")), "must lie between 1 and 9, not 0."},
        {Constant(1), "trace.txt\" can't be created."},
    };
    for (const auto& [level, error] : cases) {
        const QarErrorScope scope(QarErrorScope::Forget);
        Evaluate(Call("Trace", {level, Text("x")}));
        EXPECT_GE(OnlyError().SearchSubString(error), 0) << OnlyError().CastToCharPtr();
    }
}

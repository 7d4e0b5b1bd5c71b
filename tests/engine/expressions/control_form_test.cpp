/*
 * Runs the control forms of the language, which are connectives, conditions and loops, and checks
 * which operands they evaluate and in what order. The operands are calls to small functions that
 * append to one shared text, and a helper clears that text, evaluates a term and returns what was
 * noted. Functions given to an operator are plain pointers and can't capture, so whatever they
 * share with a test is global or static. Later tests cover long loops, which refresh the display,
 * and the text that the forms write of themselves.
 */
#include "ExpressionTree.h"
#include "OwnProcess.h"
#include "QarDuvErrorManager.h"
#include "QarIList.h"
#include "QarIMuiPartModelEventManagement.h"
#include "QarUserHandler.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebRaiseExc.h"
#include "StoredRelation.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

#include <string>

using namespace Tree;

namespace
{
// What ran, in order.
std::string ran;

// Notes its operand's number and gives it back.
QarIZebTerm_var Note(double number, const QarIZebType_var& result = QarParmDictionary::RealType)
{
    // The plus turns the lambda into a function pointer. The function reads its first operand and
    // ignores the second.
    const auto note =
        +[](QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& noted, const QarZebEvalContext*) {
            const double operand = Number(arguments, 1);
            ran += std::to_string(int(operand)) + " ";
            // A condition needs a truth value, so a result of that type is set from whether the
            // operand differs from 0.
            if (noted->Type() == QarParmDictionary::BooleanType)
                noted->Valuate(QarZeb::Boolean(operand != 0));
            else
                noted->Valuate(operand);
        };
    return Call(Operator("note", note, result), {Constant(number), Constant(0.0)});
}
QarIZebTerm_var Condition(bool value) { return Note(value, QarParmDictionary::BooleanType); }

QarZebTermFactory& Forms() { return QarZebTermFactory::myFactory_; }
QarIZebTerm_var Block(std::initializer_list<QarIZebTerm_var> statements) { return With(Forms().Bloc(), statements); }

// Clears the notes first, so that each call returns those of its own term.
std::string Ran(const QarIZebTerm_var& term)
{
    ran.clear();
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    term->Eval(&context);
    return ran;
}

QarIZebFvar_var ListOf(std::initializer_list<QarIZebParm_var> parameters)
{
    const QarIZebFvar_var variable = Local("list", QarParmDictionary::ListType);
    const QarIList_var list = variable->Value();
    // Position 0 appends, so the items keep the order in which they are passed.
    for (const QarIZebParm_var& parameter : parameters) list->SetItem(0, parameter);
    return variable;
}
} // namespace

TEST(ControlForm, ConnectivesEvaluateBothSides)
{
    for (const bool a : {false, true})
        for (const bool b : {false, true}) {
            const struct {
                QarIZebTerm_var form;
                bool result;
            } cases[] = {{Forms().And(), a && b}, {Forms().Or(), a || b}, {Forms().IfThenDeclarative(), !a || b}};
            // Neither side is skipped, even if the first decides the result: false and true note
            // "0 1 " for all three forms. The declarative condition is an implication, which fails
            // just for true and false.
            for (const auto& row : cases) {
                const QarIZebTerm_var term = With(row.form, {Condition(a), Condition(b)});
                EXPECT_EQ(Ran(term), std::to_string(a) + " " + std::to_string(b) + " ");
                EXPECT_EQ(bool(term->Result()->Value()->AsBoolean()), row.result) << term->Show().CastToCharPtr();
            }
        }
}

TEST(ControlForm, ConditionsRunOneBranch)
{
    using Node = QarZebMethodDictionary;
    // The notes begin with the condition, 1 or 0, followed by the branch that ran: 5 for the
    // first, 6 for the alternative. A false condition without an alternative leaves "0 ".
    const struct {
        Node::IfThenElseNode node;
        bool condition, hasElse;
        const char* ran;
    } cases[] = {
        {Node::IfThen, true, false, "1 5 "},    {Node::IfThen, false, false, "0 "},
        {Node::IfThenElse, true, true, "1 5 "}, {Node::IfThenElse, false, true, "0 6 "},
        {Node::ElseIf, false, false, "0 "},     {Node::ElseIfElse, false, true, "0 6 "},
    };
    for (const auto& row : cases) {
        const QarIZebTerm_var term = With(Forms().IfThenElse(row.node), {Condition(row.condition), Note(5)});
        // The alternative is the third operand and may be absent.
        if (row.hasElse) term->AddSubExpr(Note(6));
        EXPECT_EQ(Ran(term), row.ran);
    }
    // A plain else has no condition, so its block is the first operand.
    EXPECT_EQ(Ran(With(Forms().IfThenElse(Node::Else), {Note(7)})), "7 ");
}

TEST(ControlForm, UnsetConditionIsNamed)
{
    const QarIZebFvar_var active = Local("", QarParmDictionary::BooleanType);
    // The variable has an empty name and is bound to a parameter without a value. The message has
    // to name that parameter.
    active->Assign(Nodes().CreateParm(QarParmDictionary::BooleanType, "Active", 0));
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebTerm_var term = With(Forms().IfThenElse(QarZebMethodDictionary::IfThen), {active, Note(5)});
    try {
        Ran(term);
        FAIL();
    } catch (const QarZebUnsetParameter::ThrowSmartPtr& error) {
        EXPECT_EQ(error->GetNLSMessage(), "\"Active\" has no value.");
    }
}

TEST(ControlForm, ForVisitsEachItem)
{
    const QarIZebFvar_var item = Local("x", QarParmDictionary::RealType),
                          sum = Local("sum", QarParmDictionary::RealType);
    sum->Valuate(Values().Bind(0.0));
    // The integer converts to the real variable, while the text can't. That item is skipped with
    // an error and the loop goes on, so the sum is 1 + 2 + 4 = 7.
    const QarIZebFvar_var list = ListOf({Values().CreateReal("", 1), Values().CreateInteger("", 2),
                                         Values().CreateString("", "text"), Values().CreateReal("", 4)});
    // The last argument is 0 for a loop over a list and 1 for a loop with a condition.
    const QarIZebTerm_var loop = Forms().For(item, list, Assign(sum, Sum(sum, item)), 0);
    const QarErrorScope scope(QarErrorScope::Forget);
    Ran(loop);
    EXPECT_EQ(Value(sum), 7);
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 1);
    EXPECT_GE(errors[0]->ToString().SearchSubString("Item 3 of the list has the type String"), 0);
    EXPECT_EQ(loop->Show(), "for x in list\n  sum = sum + x\n");

    try {
        // A real in place of the list ends the evaluation with an exception, unlike a single item
        // that doesn't fit.
        Ran(Forms().For(item, item, Note(1), 0));
        FAIL();
    } catch (const QarZebAssertFailed::ThrowSmartPtr& error) {
        EXPECT_GE(error->GetNLSMessage().SearchSubString("A value of type Real doesn't fit"), 0);
    }
}

// The list is as long as at the start; what is gone is skipped.
TEST(ControlForm, ForBearsAShrinkingList)
{
    const QarIZebFvar_var item = Local("x", QarParmDictionary::RealType);
    const QarIZebFvar_var list =
        ListOf({Values().CreateReal("", 1), Values().CreateReal("", 2), Values().CreateReal("", 3)});
    const auto removeLast =
        +[](QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext*) {
            // Operands count from 1, so the list is the second. Items do too, which makes the size
            // the position of the last one.
            const QarIList_var items = QarIZebParm_var((*arguments)[2])->Value();
            items->RemoveItem(items->GetSize());
            ran += "x ";
        };
    // The first pass removes item 3 and the second item 2. Position 3 is then empty, so there are
    // two notes.
    EXPECT_EQ(Ran(Forms().For(item, list, Call(Operator("shorten", removeLast), {item, list}), 0)), "x x ");
}

TEST(ControlForm, ForWhileCounts)
{
    const QarIZebFvar_var counter = Local("i", QarParmDictionary::IntegerType);
    const auto count = [&](const QarIZebTerm_var& body) {
        // Set anew for each count, since a loop leaves the counter where it stopped.
        counter->Valuate(Values().Bind(5));
        Ran(Forms().For(counter, IsLess(counter, Constant(8.0)), body, 1));
        return ran;
    };
    // The counter runs through 5, 6 and 7, and stops at 8.
    EXPECT_EQ(count(Note(1)), "1 1 1 ");
    EXPECT_EQ(counter->Value()->AsInteger(), 8);
    // The loop adds 1 only if the body has left the counter alone. Here the body leads from 5 to 7
    // and 9; with a further 1 the loop would end after one pass.
    EXPECT_EQ(count(Block({Note(2), Assign(counter, Sum(counter, Constant(2.0)))})), "2 2 ");
    EXPECT_EQ(counter->Value()->AsInteger(), 9);
}

TEST(ControlForm, LoopsCountTheirPasses)
{
    static QarUnicodeString identifiers;
    // Static data outlives the test, so it is emptied in case the test is repeated.
    identifiers = "";
    const auto note = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        identifiers += QarZebExprServices::ComputeLoopIdentifier() + " ";
    };
    const QarIZebTerm_var body = Call(Operator("note", note), {Constant(0.0), Constant(0.0)});
    const QarIZebFvar_var outer = Local("x", QarParmDictionary::RealType),
                          inner = Local("y", QarParmDictionary::RealType);
    const QarIZebFvar_var list = ListOf({Values().CreateReal("", 1), Values().CreateReal("", 2)});
    Ran(Forms().For(outer, list, Block({Forms().For(inner, list, body, 0), body}), 0));
    // The identifier joins the pass numbers of the running loops, outermost first: "2-1-" is the
    // first inner pass within the second outer one. When the inner loop ends, its number is
    // dropped again.
    EXPECT_EQ(identifiers, "1-1- 1-2- 1- 2-1- 2-2- 2- ");

    const auto fail = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        QarZebRaiseExc::RaiseInvalidType();
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_THROW(Ran(Forms().For(outer, list, Call(Operator("fail", fail), {Constant(0.0), Constant(0.0)}), 0)),
                 QarZebInvalidType::ThrowSmartPtr);
    // The exception leaves the loop in its first pass. Its number must be gone all the same, or
    // later identifiers would begin with it.
    EXPECT_EQ(QarZebExprServices::ComputeLoopIdentifier(), "");
}

// One evaluator serves all loops of the process, and a unit check may come while one runs.
TEST(ControlForm, UnitCheckLeavesARunningLoopAlone)
{
    static QarIZebTerm_var other;
    const QarIZebFvar_var counter = Local("i", QarParmDictionary::IntegerType);
    const auto check = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        // Comes in the middle of each pass of the running loop and visits a different loop that
        // uses the same counter. If it disturbed the shared evaluator or the counter, there
        // wouldn't be three passes.
        other->CheckMagnitude(nullptr);
        ran += "x ";
    };
    other = Forms().For(counter, IsLess(counter, Constant(1.0)), Constant(1.0), 1);
    counter->Valuate(Values().Bind(0));
    const QarIZebTerm_var body = Call(Operator("check", check), {Constant(0.0), Constant(0.0)});
    EXPECT_EQ(Ran(Forms().For(counter, IsLess(counter, Constant(3.0)), body, 1)), "x x x ");
    // Lets go of the tree, which the static variable would otherwise hold until the process ends.
    other = NULL_var;
}

namespace
{
// The part to which a relation belongs; its display follows long loops.
class TestPartEvents : public virtual QarIMuiPartModelEventManagement
{
    QAR_CLASS(TestPartEvents, QarBaseUnknown, QarIMuiPartModelEventManagement)
  public:
    void CommitEvents() override { ran += "commit "; }
};
// Binds the class to the type of the relation, through which a loop finds whom to tell.
QAR_EXTENSION(TestPartEvents, "RelationExpPg");

// Half a second goes by at each look.
class TestClock : public QarUserHandler
{
    int Clock() override { return now_ += 500; }
    int now_ = 0;
};

// Runs six short passes under the false clock and returns the notes, with a "commit" wherever the
// display was refreshed.
std::string RanFor3Seconds()
{
    TestClock clock;
    QarUserHandler::Set(&clock);
    ran.clear();
    const QarIZebFvar_var counter = Local("i", QarParmDictionary::IntegerType);
    counter->Valuate(Values().Bind(0));
    QarISpecObject_var relation;
    const QarIZebExpression_var expression = MakeExpression(relation, "Rule.1", "");
    // The context names the relation, which leads the loop to the events of its part.
    const TestRelationContext context(relation);
    Forms().For(counter, IsLess(counter, Constant(6.0)), Note(0), 1)->Eval(&context);
    // The clock is a local object, so the handler has to be reset before the function returns.
    QarUserHandler::Set(nullptr);
    return ran;
}
} // namespace

// The time adds up to one refresh, which falls between the fifth and the sixth pass.
TEST(ControlForm, LongLoopsUpdateTheDisplay) { EXPECT_EQ(RanFor3Seconds(), "0 0 0 0 0 commit 0 "); }

TEST(ControlForm, DisplayMayStayAsItIs)
{
    // The variable set below holds for the whole process and would silence the refresh in other
    // tests, so this one runs in a process of its own.
    if (HasRunInOwnProcess()) return;
    setenv("JuxNoVisuEventsCommit", "", 1);
    EXPECT_EQ(RanFor3Seconds(), "0 0 0 0 0 0 ");
}

TEST(ControlForm, WritesItselfAsText)
{
    using Node = QarZebMethodDictionary;
    const QarIZebFvar_var a = Local("a", QarParmDictionary::RealType), b = Local("b", QarParmDictionary::RealType);
    const QarIZebTerm_var then = Block({Assign(a, Constant(1.0)), Assign(b, a)});
    const QarIZebTerm_var otherwise = With(Forms().IfThenElse(Node::Else), {Block({Assign(a, b)})});
    // A block of two statements is written in braces, one of a single statement without them. Each
    // level indents by two spaces.
    EXPECT_EQ(With(Forms().IfThenElse(Node::IfThenElse), {IsLess(a, b), then, otherwise})->Show(),
              "if\n  a < b\n  {\n    a = 1\n    b = a\n  }\n\n  else\n    a = b\n\n\n");
    // The declarative form writes "then" before its second operand, which the other form doesn't.
    EXPECT_EQ(With(Forms().IfThenDeclarative(), {IsLess(a, b), IsLess(b, a)})->Show(), "if\n  a < b\nthen\n  b < a\n");
}

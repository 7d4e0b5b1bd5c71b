/*
 * Tests what a tree does once it has run several times and works from remembered places of its
 * values. The usual path is to evaluate three times, change something the tree may have
 * remembered, evaluate again and compare with what a first run would give. Remembered does this
 * for a plain expression, Assigned for an assignment, and Function for an evaluator that hands its
 * value to a parameter. Later tests change values or even nodes in the middle of a run.
 */
#include "BuiltinCall.h"
#include "KnownDocument.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIParmValuator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebExpressionTree.h"
#include "QarZebFvar.h"
#include "QarZebRunningText.h"
#include "QarZebTreeWalk.h"
#include "QarZebUsrAny.h"

#include <string>

using namespace Tree;

// From the second run on a tree remembers where its values lie. Nobody may notice.

namespace
{
// (a + 1) * 2, evaluated often enough to be remembered. The results are 4 and 8.
struct Remembered {
    // The order of the members matters: each initialiser uses those before it.
    QarIZebParm_var a;
    QarIZebTerm_var variable = Of(a), sum = Binary("+", variable, Constant(1.0)),
                    product = Binary("*", sum, Constant(2.0));

    explicit Remembered(const QarIZebParm_var& a = Values().CreateReal("a", 3)) : a(a)
    {
        for (int i = 0; i < 3; ++i) Evaluate(product);
    }

    double Evaluated() const { return Evaluate(product)->Value()->AsReal(); }
};

// Shared by several tests, which set it to zero before they count.
int calls;
void Count(const char*, void*, QarNotification*, void*, int) { ++calls; }
} // namespace

TEST(RepeatedEvaluation, FindsTheValuesWhereTheyAreNow)
{
    // Each case begins with a = 3 and a remembered tree. The result is (a + 1) * 2 for the new a,
    // so 4 gives 10; where just the sum's result was unset, 8 has to come back.
    struct {
        const char* what;
        void (*happens)(Remembered& tree);
        double result;
    } const cases[] = {
        {"another value", [](Remembered& tree) { tree.a->Valuate(4.0); }, 10},
        {"a value that replaces one in other hands",
         [](Remembered& tree) {
             // While held shares the value, Valuate has to give a another value object, and the
             // old place no longer holds what counts: (5 + 1) * 2 = 12.
             const QarIZebInst_var held = tree.a->Value();
             tree.a->Valuate(5.0);
             EXPECT_EQ(held->AsReal(), 3);
         },
         12},
        {"unset in between",
         [](Remembered& tree) {
             tree.a->Unset();
             tree.a->Valuate(6.0);
         },
         14},
        {"another parameter",
         [](Remembered& tree) {
             // The variable gets another parameter, an integer, and the old one is let go, so a
             // remembered place in it would be stale.
             QarIZebFvar_var(tree.variable)->Assign(Values().CreateInteger("", 7));
             tree.a = NULL_var;
         },
         16},
        {"another parameter for the time being",
         [](Remembered& tree) { tree.variable->Node().AsVariable()->SetParameter(Values().CreateReal("", 8)); }, 18},
        {"another result", [](Remembered& tree) { tree.sum->Result()->Unset(); }, 8},
        {"another layer",
         [](Remembered& tree) {
             // The new layer has results of its own: 20 for a = 9 here, then 8 and 4 again once it
             // is removed. The next evaluation must still see the 9.
             tree.product->NewLayer();
             tree.a->Valuate(9.0);
             EXPECT_EQ(tree.Evaluated(), 20);
             tree.product->RemoveLayer(1);
             EXPECT_EQ(Value(tree.product), 8);
             EXPECT_EQ(Value(tree.sum), 4);
         },
         20},
    };
    for (const auto& [what, happens, result] : cases) {
        Remembered tree;
        happens(tree);
        EXPECT_EQ(tree.Evaluated(), result) << what;
        EXPECT_EQ(tree.Evaluated(), result) << what;
    }
}

TEST(RepeatedEvaluation, FindsWhatUndoPutsBack)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    {
        // The tree lives in an inner block, so that it lets go of the document's parameter before
        // the document is removed.
        const Remembered tree(QarIZebParmFactory_var(document->Containers().front())->CreateReal("a", 3));
        document->EnableUndo(1);
        tree.a->Valuate(4.0);
        document->CloseUndoStep();
        const QarIZebInst_var held = tree.a->Value();
        tree.a->Valuate(5.0);
        document->CloseUndoStep();
        tree.a->Unset();
        // The undos put back 5, 4 and 3, which gives 12, 10 and 8.
        for (const double result : {12, 10, 8}) {
            EXPECT_TRUE(document->Undo());
            EXPECT_EQ(tree.Evaluated(), result);
        }
        EXPECT_TRUE(document->Redo());
        EXPECT_EQ(tree.Evaluated(), 10);
        EXPECT_EQ(held->AsReal(), 4);
    }
    QarDocumentServices::Remove(document);
}

TEST(RepeatedEvaluation, ResultsInOtherHandsStay)
{
    const Remembered tree;
    // Because the value is held here, the next sum may not be written over it: the product moves
    // on to (10 + 1) * 2 = 22, and held stays 4.
    const QarIZebInst_var held = tree.sum->Result()->Value();
    tree.a->Valuate(10.0);
    EXPECT_EQ(tree.Evaluated(), 22);
    EXPECT_EQ(held->AsReal(), 4);
}

TEST(RepeatedEvaluation, ListenersOfResultsAreCalled)
{
    const Remembered tree;
    const QarIZebParm_var sum = tree.sum->Result();
    AddCallback(nullptr, sum, QarIParmEvents_var(sum)->GetChangeValueNotification(), &Count);
    calls = 0;
    // The sum goes from 4 to 11 and then 12. The third run gives 12 again, which isn't told, hence
    // two calls.
    for (const double value : {10.0, 11.0, 11.0}) {
        tree.a->Valuate(value);
        tree.Evaluated();
    }
    EXPECT_EQ(calls, 2);
}

TEST(RepeatedEvaluation, ResultsKeepTheirLimits)
{
    const Remembered tree;
    const QarIParmManipulator_var limits = tree.sum->Result()->CreateManipulator();
    tree.a->Valuate(4.0);
    EXPECT_EQ(tree.Evaluated(), 10);
    // With a = 10 the sum would be 11, beyond the limit of 6. It is refused with an error and the
    // sum keeps 5 from the run before, so the product stays 10.
    limits->SetRange(0, 1, 6, 1);
    tree.a->Valuate(10.0);
    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_EQ(tree.Evaluated(), 10);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvValueError"), 1);
}

namespace
{
// target = a + 1, or target = a, evaluated often enough to be remembered.
struct Assigned {
    QarIZebParm_var a, target;
    QarIZebTerm_var assignment;

    Assigned(const QarIZebParm_var& a, const QarIZebParm_var& target, const QarIZebTerm_var& value)
        : a(a), target(target), assignment(Assign(Of(target), value))
    {
        for (int i = 0; i < 3; ++i) Evaluate(assignment);
    }
    Assigned(const QarIZebParm_var& a, const QarIZebParm_var& target)
        : Assigned(a, target, Binary("+", Of(a), Constant(1.0)))
    {
    }

    QarUnicodeString Result() const
    {
        Evaluate(assignment);
        return target->Content();
    }
};

// Nobody but itself may set what it drives.
class Driver : public virtual QarIParmValuator
{
    QAR_CLASS(Driver, QarBaseUnknown, QarIParmValuator)
    QarUnicodeString Show() const override { return "Driver"; }
    // With both refused, another text can't take over the parameter by removing the driver's link.
    HRESULT AllowLinkRemoval(const QarIZebParm_var&) override { return E_FAIL; }
    HRESULT RemoveLink(const QarIZebParm_var&) override { return E_FAIL; }
};
} // namespace

TEST(RepeatedEvaluation, AssignmentsDoWhatTheyDidTheFirstTime)
{
    static QarIZebInst_var held;
    const QarIZebParm_var other = Values().CreateReal("", 0);
    // When a case begins, a is 3 and target is 4. Assigning no value unsets the target, and so
    // does a value that the limits refuse: 6 + 1 = 7 is beyond 6 and adds an error.
    struct {
        const char* what;
        void (*happens)(const Assigned& text);
        const char* result;
        int errors = 0;
    } const cases[] = {
        {"another value", [](const Assigned& text) { text.a->Valuate(4.5); }, "5.5"},
        {"no value", [](const Assigned& text) { text.a->Unset(); }, "<unset>"},
        {"a target without value", [](const Assigned& text) { text.target->Unset(); }, "4"},
        {"a target whose value is in other hands", [](const Assigned& text) { held = text.target->Value(); }, "4"},
        {"a target that others listen to",
         [](const Assigned& text) {
             AddCallback(nullptr, text.target, QarIParmEvents_var(text.target)->GetChangeValueNotification(), &Count);
             text.a->Valuate(5.0);
         },
         "6"},
        {"a target with limits",
         [](const Assigned& text) {
             text.target->CreateManipulator()->SetRange(0, 1, 6, 1);
             text.a->Valuate(6.0);
         },
         "<unset>", 1},
    };
    calls = 0;
    for (const auto& [what, happens, result, errors] : cases) {
        const Assigned text(Values().CreateReal("a", 3), Values().CreateReal("target", 0));
        const QarErrorScope scope(QarErrorScope::Forget);
        happens(text);
        EXPECT_EQ(text.Result(), result) << what;
        EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), errors) << what;
    }
    // The listener hears the one change from 4 to 6.
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(held->AsReal(), 4);
    held = NULL_var;
}

// A number that counts in mm for a length, and a driver that keeps others away.
TEST(RepeatedEvaluation, AssignmentsAskAgainWhatANumberMeansAndWhoMaySetTheTarget)
{
    const QarIZebParm_var a = Values().CreateReal("a", 3), length = Values().CreateLength("length", 0);
    // A plain 3 counts in metres and gives 3000mm. The next value counts in mm and the one after
    // that in metres again, so its meaning has to be looked up for each value.
    const Assigned copy(a, length, Of(a));
    EXPECT_EQ(copy.Result(), "3000mm");
    a->Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(5.0, 1)));
    EXPECT_EQ(copy.Result(), "5mm");
    a->Valuate(2.0);
    EXPECT_EQ(copy.Result(), "2000mm");

    const auto action = QarMake<Driver>(), driver = QarMake<Driver>();
    const QarZebRunningText running(*action, QarZebRunningText::Call);
    a->Valuate(1.0);
    EXPECT_EQ(copy.Result(), "1000mm");
    // Up to here nothing drives length and the assignment goes through. From now on driver refuses
    // to give it up, so the same assignment fails with one error and 1000mm stays.
    length->SetRelation(driver, QarZeb::False);
    a->Valuate(2.0);
    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_EQ(copy.Result(), "1000mm");
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 1);
}

namespace
{
// f(a), which gives its value to a parameter as relations do.
struct Function {
    QarIZebEvaluator_var evaluator;
    QarIZebParm_var a = Values().CreateReal("a", 0);
    // Holds the same parameter as a, so that Give reaches the evaluator; whoever replaces one has
    // to replace the other.
    QarListValQarBaseUnknown_var arguments = {a};

    explicit Function(const char* text)
        : evaluator(QarIZebExpressionFactory_var(QarZebUsrFactory::Current())
                        ->CreateFunctionalExpression("f", "", "(a : #In #Real) : #Real", text))
    {
    }

    // The root stands for the function, and its first child is the expression.
    QarIZebTerm_var Body() const { return QarIZebExpressionTree_var(evaluator)->AccessTreeRoot()->GetSubExpr(0); }

    void Give(double value, const QarIZebParm_var& result)
    {
        a->Valuate(value);
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        evaluator->Do(&arguments, result, &context);
    }
};
} // namespace

TEST(RepeatedEvaluation, WhoTakesTheValueMayChange)
{
    static QarIZebInst_var held;
    // Runs with 1, 2 and 3 leave 6 in the result, then the case changes it and a run with 7 should
    // give 14. Limits up to 10 refuse that and keep 6, and a missing result is no error.
    struct {
        const char* what;
        void (*happens)(QarIZebParm_var& result);
        const char* content;
        int errors = 0;
    } const cases[] = {
        {"nothing", [](QarIZebParm_var&) {}, "14"},
        {"others have its value", [](QarIZebParm_var& result) { held = result->Value(); }, "14"},
        {"it has no value", [](QarIZebParm_var& result) { result->Unset(); }, "14"},
        {"others listen to it",
         [](QarIZebParm_var& result) {
             AddCallback(nullptr, result, QarIParmEvents_var(result)->GetChangeValueNotification(), &Count);
         },
         "14"},
        {"it has limits", [](QarIZebParm_var& result) { result->CreateManipulator()->SetRange(0, 1, 10, 1); }, "6", 1},
        {"another one, maybe in the same place",
         [](QarIZebParm_var& result) {
             // Letting go of the old parameter first allows the new one to lie at the same
             // address, so comparing addresses wouldn't be enough to notice the change.
             result = NULL_var;
             result = Values().CreateString("", "");
         },
         "14"},
        {"a whole number", [](QarIZebParm_var& result) { result = Values().CreateInteger("", 1); }, "14"},
        {"none", [](QarIZebParm_var& result) { result = NULL_var; }, ""},
    };
    // One text serves all cases, so a case also meets what was remembered for the result of the
    // case before.
    Function text("2 * a");
    calls = 0;
    for (const auto& [what, happens, content, errors] : cases) {
        QarIZebParm_var result = Values().CreateReal("result", 0);
        for (const double value : {1, 2, 3}) text.Give(value, result);
        EXPECT_EQ(result->Content(), "6");
        const QarErrorScope scope(QarErrorScope::Forget);
        happens(result);
        text.Give(7, result);
        EXPECT_EQ(result ? result->Content() : QarUnicodeString(), content) << what;
        EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), errors) << what;
    }
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(held->AsReal(), 6);
    held = NULL_var;
}

TEST(RepeatedEvaluation, SeesWhatBecomesOfTheParametersOfADocument)
{
    KnownDocument document;
    document.Get().EnableUndo(1);
    const QarIZebParm_var result = document.AddReal("result", 0);
    document.Get().CloseUndoStep();
    Function text("2 * a");
    QarISpecObject_var(result)->Remove(result);
    document.Get().CloseUndoStep();
    for (const double value : {1, 2, 3}) text.Give(value, result);
    // Makes sure that the removed parameter offers a place for its number, which is what the steps
    // below put to the test.
    ASSERT_NE(result->PlaceForNumber(), nullptr);
    document.Get().Undo();
    text.Give(7, result);
    document.Get().CloseUndoStep();
    EXPECT_EQ(ValueOf(result), 14);
    // Undo must bring back 0, so a number written to a remembered place has to be known to undo
    // like any other change.
    document.Get().Undo();
    EXPECT_EQ(ValueOf(result), 0);

    text.arguments = {text.a = document.AddReal("a", 0)};
    const QarIZebParm_var taker = Values().CreateReal("", 0);
    for (const double value : {1, 2, 3}) text.Give(value, taker);
    document.SaveAndReopen();
    document.Find("a")->Valuate(8.0);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    // Do is called directly, because Give would set a value through its own handle. The arguments
    // still hold the handle from before the reopening, which must lead to the 8 just set: 2 * 8 =
    // 16.
    text.evaluator->Do(&text.arguments, taker, &context);
    EXPECT_EQ(ValueOf(taker), 16);
}

// Whoever looks at the nodes, whenever he does, sees what they would have in a text that runs for the first time.
TEST(RepeatedEvaluation, NodesHaveTheValuesOfTheLastRun)
{
    // Joins the results of the nodes in the order of the walk, so that two trees can be compared
    // as text.
    const auto contentOf = [](const QarIZebTerm_var& body) {
        std::string content;
        for (QarZebTreeWalk walk(body->Node()); QarZebTerm* term = walk.Next();)
            content += std::string(term->Result()->Content().CastToCharPtr()) + " ";
        return content;
    };
    const QarErrorScope errors(QarErrorScope::Forget);
    for (const char* text : {"(a + 1) * 2 - a", "(1 / a + 1) * 2", "2 * (3 + 4) - sqrt(a * a) * 2",
                             "-(a + 1) / (a - 3)", "\"12\".Length() * a + a * 2 + 1", "max(a + 1, 3) ** 2"}) {
        // Looking at the nodes may itself affect what is remembered, so the looks come at
        // different distances. With 5 they fall on the values 0, 3 and 13: 0 makes 1 / a fail, 3
        // makes a - 3 a zero divisor.
        for (const int runsBetweenLooks : {1, 2, 3, 5}) {
            Function remembered(text);
            const QarIZebTerm_var body = remembered.Body();
            const QarIZebParm_var result = Values().CreateReal("", 0);
            int runs = 0;
            for (const double value : {1, 2, 4, 5, 0, 0, 6, 7, 8, 3, 9, 10, 11, 12, 13}) {
                remembered.Give(value, result);
                if (++runs % runsBetweenLooks) continue;
                // A text read just now and run once tells what is right, failures included.
                Function anew(text);
                const QarIZebParm_var expected = Values().CreateReal("", 0);
                anew.Give(value, expected);
                EXPECT_EQ(result->Content(), expected->Content()) << text << " of " << value;
                EXPECT_EQ(contentOf(body), contentOf(anew.Body())) << text << " of " << value;
            }
        }
    }
}

// Before the whole text has run, or only afterwards.
TEST(RepeatedEvaluation, APartMayRunByItselfInBetween)
{
    for (const int runsBefore : {0, 4}) {
        Function text("((a + 1) * 2 + 3) * 10");
        const QarIZebTerm_var sum = text.Body()->GetSubExpr(0), product = sum->GetSubExpr(0);
        const QarIZebParm_var result = Values().CreateReal("", 0);
        // Evaluating the product alone doesn't go through Do, so the parameters have to be handed
        // over beforehand.
        text.evaluator->SetParameters(&text.arguments);
        for (int i = 0; i < runsBefore; ++i) Evaluate(product);
        for (double value = 1; value < 10; ++value) {
            for (int i = 0; i < 4; ++i) text.Give(value, result);
            EXPECT_EQ(ValueOf(result), ((value + 1) * 2 + 3) * 10);
            // For value 1 the whole text has given (2 * 2 + 3) * 10 = 70. Now a becomes 101 and
            // the product alone gives 204, but the sum keeps 7 and the whole 70, as neither has
            // run since. The number of these runs grows with value, from 1 to 9.
            text.a->Valuate(value + 100);
            for (int i = 0; i < value; ++i) EXPECT_EQ(Evaluate(product)->Value()->AsReal(), (value + 101) * 2);
            EXPECT_EQ(Value(sum), (value + 1) * 2 + 3);
            EXPECT_EQ(Value(text.Body()), ValueOf(result));
        }
    }
}

// Long ones run in parts.
TEST(RepeatedEvaluation, LengthMakesNoDifference)
{
    const QarIZebParm_var a = Values().CreateReal("a", 0);
    // The sum nests to the left, one level for each further term. A term lost or taken twice where
    // two parts meet would show: 201 terms of 4 have to give 804.
    for (const int terms : {199, 200, 201, 1000}) {
        QarIZebTerm_var sum = Of(a);
        for (int i = 1; i < terms; ++i) sum = Binary("+", sum, Of(a));
        for (const double value : {1, 2, 3, 4}) {
            a->Valuate(value);
            EXPECT_EQ(Evaluate(sum)->Value()->AsReal(), terms * value);
        }
    }
}

// What has run before the failure doesn't run again.
TEST(RepeatedEvaluation, AFailureInABlockRepeatsNothing)
{
    const QarIZebParm_var a = Values().CreateReal("a", 1), count = Values().CreateReal("count", 0),
                          target = Values().CreateReal("target", 0);
    // Each run adds 1 to count before the division and 10 after it, even the two with a = 0, where
    // the division fails and target ends up unset: 6 * 11 = 66. A block that started over after
    // the failure would add the 1 twice.
    const QarIZebTerm_var block =
        With(QarZebTermFactory::myFactory_.Bloc(),
             {Assign(Of(count), Binary("+", Of(count), Constant(1.0))),
              Assign(Of(target), Binary("+", Binary("/", Constant(1.0), Of(a)), Constant(1.0))),
              Assign(Of(count), Binary("+", Of(count), Constant(10.0)))});
    for (const double value : {1, 2, 4, 0, 0, 8}) {
        a->Valuate(value);
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        const QarErrorScope scope(QarErrorScope::Forget, &context);
        block->Eval(&context);
        const bool hasFailed = QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError") != 0;
        EXPECT_EQ(hasFailed, value == 0);
        EXPECT_EQ(target->IsSet() ? target->Value()->AsReal() : 0, value ? 1 / value + 1 : 0);
    }
    EXPECT_EQ(count->Value()->AsReal(), 66);
}

// An item of a list may be anything.
TEST(RepeatedEvaluation, ANumberMayBecomeAText)
{
    const QarIZebFvar_var item = Local("item", QarZebContext::UndefinedType);
    const QarIZebTerm_var sum = Binary("+", Of(Values().CreateReal("a", 1)), item);
    const QarErrorScope scope(QarErrorScope::Forget);
    // Whole numbers and a real take turns in the same variable, and 3.5 + 1 has to give 4.5.
    for (const QarIZebInst_var& number : {Values().Bind(3), Values().Bind(3), Values().Bind(3.5), Values().Bind(4)}) {
        item->Valuate(number);
        EXPECT_EQ(Evaluate(sum)->Value()->AsReal(), number->AsReal() + 1);
    }
    // The text "3" isn't taken for a number: the sum fails and is unset instead of keeping its
    // last value of 5.
    item->Valuate(Values().Bind(QarUnicodeString("3")));
    EXPECT_FALSE(Evaluate(sum)->IsSet());
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 1);
}

// f(0) + a, where f gives a another value object first.
TEST(RepeatedEvaluation, StepsSeeWhatThoseBeforeThemDid)
{
    static QarIZebParm_var a;
    a = Values().CreateReal("a", 0);
    // While held shares the old value, a has to take another value object. The sum reads a after
    // this call and must find the new one, so the first run gives 100 + 1 = 101.
    const auto countUp = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        const QarIZebInst_var held = a->Value();
        a->Valuate(held->AsReal() + 1);
        result->Valuate(100.0);
    };
    const QarIZebTerm_var sum = Binary("+", Call(Operator("f", countUp), {Constant(0.0), Constant(0.0)}), Of(a));
    for (const double expected : {101, 102, 103, 104}) EXPECT_EQ(Evaluate(sum)->Value()->AsReal(), expected);
    a = NULL_var;
}

// The row of steps that is under way outlives the change, and ends as it began.
TEST(RepeatedEvaluation, ATreeMayChangeWhileItRuns)
{
    static QarIZebTerm_var root, changed;
    static int depth;
    const auto evaluateAgain =
        +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext* context) {
            // When depth is 0, the plus in changed turns into a minus and the tree runs twice more
            // inside its own run, so new steps are made while the old ones are under way. The
            // inner runs find depth above 0 and go no further.
            if (depth++ == 0) {
                changed->SetPrototype(Binary("-", Constant(1.0), Constant(1.0))->Signature());
                root->Eval(context);
                root->Eval(context);
            }
            result->Valuate(0.0);
        };
    changed = Binary("+", Constant(5.0), Constant(2.0));
    root = Binary("+", Call(Operator("f", evaluateAgain), {Constant(0.0), Constant(0.0)}), changed);
    // Starting at 1 keeps the change from happening while the tree is being remembered.
    depth = 1;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Evaluate(root)->Value()->AsReal(), 7);
    depth = 0;
    // The run under way still adds, 0 + (5 + 2) = 7; the one after it subtracts, 0 + (5 - 2) = 3.
    EXPECT_EQ(Evaluate(root)->Value()->AsReal(), 7);
    EXPECT_EQ(Evaluate(root)->Value()->AsReal(), 3);
    root = changed = NULL_var;
}

TEST(RepeatedEvaluation, AFunctionMayChangeWhileItRuns)
{
    static QarIZebEvaluator_var function;
    static QarIZebTerm_var changed;
    static bool changes;
    static const auto evaluate = [] {
        QarListValQarBaseUnknown_var none;
        const QarIZebParm_var result = Values().CreateReal("", 0);
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        function->Do(&none, result, &context);
        return result->Value()->AsReal();
    };
    const auto change = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        // The flag is cleared before the inner evaluation, which would otherwise start another
        // one, and so on without end.
        if (std::exchange(changes, false)) {
            changed->SetPrototype(Binary("-", Constant(1.0), Constant(1.0))->Signature());
            evaluate();
        }
        result->Valuate(0.0);
    };
    const QarIZebTerm_var procedure = Nodes().CreateProcedure(
        Signatures().CreateFunction("f", QarParmDictionary::RealType), QarZebContext::ValuationType);
    changed = Binary("+", Constant(5.0), Constant(2.0));
    procedure->AddSubExpr(Binary("+", Call(Operator("f", change), {Constant(0.0), Constant(0.0)}), changed));
    function = Nodes().CreateEvaluator(QarCast<QarZebTerm>(procedure));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(evaluate(), 7);
    changes = true;
    // The result of the run that changes its own function is left open here; the runs after it
    // have to give 5 - 2 = 3.
    evaluate();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(evaluate(), 3);
    function = NULL_var;
    changed = NULL_var;
}

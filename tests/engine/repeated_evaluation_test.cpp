/*
 * Checks that a tree of terms gives right results after it has been evaluated several times and
 * something beneath it changes. The fixture builds a product over a sum and evaluates it in its
 * constructor; the tests then change a value, a parameter, a result, a layer or the undo state,
 * evaluate again and compare with the sum done by hand. Some tests also hold an old value object,
 * which has to keep its number. The last two put a function into the tree that changes a parameter
 * or the tree itself in the middle of an evaluation.
 */
#include "BuiltinCall.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarZebFvar.h"

using namespace Tree;

// From the second run on a tree remembers where its values lie. Nobody may notice.

namespace
{
// (a + 1) * 2, evaluated often enough to be remembered. The results are 4 and 8.
struct Remembered {
    // The order of the members matters: the terms are built from a, and the product from the sum,
    // so a has to be initialized first.
    QarIZebParm_var a;
    QarIZebTerm_var variable = Of(a), sum = Binary("+", variable, Constant(1.0)),
                    product = Binary("*", sum, Constant(2.0));

    explicit Remembered(const QarIZebParm_var& a = Values().CreateReal("a", 3)) : a(a)
    {
        for (int i = 0; i < 3; ++i) Evaluate(product);
    }

    double Evaluated() const { return Evaluate(product)->Value()->AsReal(); }
};

int calls;
void Count(const char*, void*, QarNotification*, void*, int) { ++calls; }
} // namespace

TEST(RepeatedEvaluation, FindsTheValuesWhereTheyAreNow)
{
    // A fresh tree goes through one change and then has to give the result. With a = 4, for
    // example, (4 + 1) * 2 = 10.
    struct {
        const char* what;
        void (*happens)(Remembered& tree);
        double result;
    } const cases[] = {
        {"another value", [](Remembered& tree) { tree.a->Valuate(4.0); }, 10},
        {"a value that replaces one in other hands",
         [](Remembered& tree) {
             // While held shares the old value object, the 5 must not be written into it. The tree
             // has to read the new object, (5 + 1) * 2 = 12.
             const QarIZebInst_var held = tree.a->Value();
             tree.a->Valuate(5.0);
             EXPECT_EQ(held->AsReal(), 3);
         },
         12},
        {"unset in between",
         [](Remembered& tree) {
             // Nothing is evaluated while a has no value, so the tree meets only the 6.
             tree.a->Unset();
             tree.a->Valuate(6.0);
         },
         14},
        {"another parameter",
         [](Remembered& tree) {
             // The new parameter is an integer where a real one was, so the type changes along
             // with the place.
             QarIZebFvar_var(tree.variable)->Assign(Values().CreateInteger("", 7));
             tree.a = NULL_var;
         },
         16},
        {"another parameter for the time being",
         [](Remembered& tree) { tree.variable->Node().AsVariable()->SetParameter(Values().CreateReal("", 8)); }, 18},
        {"another result", [](Remembered& tree) { tree.sum->Result()->Unset(); }, 8},
        {"another layer",
         [](Remembered& tree) {
             // The new layer gets its own results, 20 for a = 9. Once it is removed, the results
             // of the layer below, 8 and 4, must still be there. As a stays 9, the next evaluation
             // gives 20 again.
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
        // The second run may already rely on what the first one after the change has remembered.
        EXPECT_EQ(tree.Evaluated(), result) << what;
    }
}

TEST(RepeatedEvaluation, FindsWhatUndoPutsBack)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    {
        // The inner block lets go of the tree and the held value before the document is removed.
        const Remembered tree(QarIZebParmFactory_var(document->Containers().front())->CreateReal("a", 3));
        document->EnableUndo(1);
        tree.a->Valuate(4.0);
        document->CloseUndoStep();
        const QarIZebInst_var held = tree.a->Value();
        tree.a->Valuate(5.0);
        document->CloseUndoStep();
        // This change has no closed step of its own, yet the first undo takes back just this. So a
        // goes back to 5, 4 and 3, which gives 12, 10 and 8.
        tree.a->Unset();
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
    // Holds the 4 that the sum has computed. The next evaluation gives 11 for the sum and has to
    // leave this object alone.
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
    // The sum becomes 11 and then 12. The third value equals the second, so the result doesn't
    // change and there is no third call.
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
    // A sum of 5 fits below the 6, but a = 10 would make it 11. That is refused with one error,
    // and the product keeps the 10 that follows from 5.
    limits->SetRange(0, 1, 6, 1);
    tree.a->Valuate(10.0);
    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_EQ(tree.Evaluated(), 10);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvValueError"), 1);
}

// f(0) + a, where f gives a another value object first.
TEST(RepeatedEvaluation, StepsSeeWhatThoseBeforeThemDid)
{
    // Static, because a lambda that turns into a plain function pointer can't capture anything. It
    // is cleared at the end of the test.
    static QarIZebParm_var a;
    a = Values().CreateReal("a", 0);
    const auto countUp = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        // Holding the value forces the parameter to take another object, so a place remembered
        // before this step is out of date when a is read after it.
        const QarIZebInst_var held = a->Value();
        a->Valuate(held->AsReal() + 1);
        result->Valuate(100.0);
    };
    const QarIZebTerm_var sum = Binary("+", Call(Operator("f", countUp), {Constant(0.0), Constant(0.0)}), Of(a));
    // The function raises a from 0 to 1 before the first addition, 100 + 1, and by one more in
    // later runs.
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
            // Only a call that finds depth at 0 changes the tree. The evaluations nested in it
            // find a higher depth, which ends the recursion.
            if (depth++ == 0) {
                changed->SetPrototype(Binary("-", Constant(1.0), Constant(1.0))->Signature());
                root->Eval(context);
                root->Eval(context);
            }
            result->Valuate(0.0);
        };
    changed = Binary("+", Constant(5.0), Constant(2.0));
    root = Binary("+", Call(Operator("f", evaluateAgain), {Constant(0.0), Constant(0.0)}), changed);
    // Starting at 1 keeps the change away while the tree is evaluated often enough to be
    // remembered.
    depth = 1;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Evaluate(root)->Value()->AsReal(), 7);
    // Now the change happens. The run under way still adds, 5 + 2 = 7, and the next one subtracts,
    // 5 - 2 = 3.
    depth = 0;
    EXPECT_EQ(Evaluate(root)->Value()->AsReal(), 7);
    EXPECT_EQ(Evaluate(root)->Value()->AsReal(), 3);
    root = changed = NULL_var;
}

/*
 * Checks how expression trees are evaluated: operands before their node, functions through the
 * evaluator of their signature, and errors with the node and line they come from. The trees are
 * built by hand with the helpers of Tree, evaluated with or without a context, and read through
 * their results. Several tests change the tree, its arguments or an evaluator between two runs,
 * because a node has to work with what is there at that moment. Those that cause errors open a
 * scope that forgets them afterwards.
 */
#include "ExpressionTree.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIList.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebEvaluatorExp.h"
#include "QarZebProc.h"
#include "QarZebRaiseExc.h"
#include "QarZebSourceText.h"
#include "QarZebStep.h"
#include "QarZebStopEvaluationError.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

using namespace Tree;

namespace
{
QarIZebFvar_var Real(const char* name, double value)
{
    const QarIZebFvar_var variable = Local(name, QarParmDictionary::RealType);
    variable->Valuate(Values().Bind(value));
    return variable;
}

QarZebEvalContextSimple Context() { return QarZebEvalContextSimple(QarZebEvalContext::SourceExpression); }

// f(a1, a2) = a1 + a2
struct SumOfArguments {
    QarIZebTerm_var procedure, body;
    QarIZebEvaluator_var evaluator;

    // The order matters. The procedure gets its formal variables from the signature, so the
    // arguments are added first, and the body is built from those variables, whose list starts at
    // 1. The signature gets the evaluator last, and from then on a call of f runs the body.
    SumOfArguments()
    {
        const QarIZebSignature_var signature = Signatures().CreateFunction("f", QarParmDictionary::RealType);
        for (const char* name : {"a1", "a2"})
            signature->AddArgument(Signatures().CreateArg(name, QarParmDictionary::RealType, QarIZebArg::In));
        procedure = Nodes().CreateProcedure(signature, QarZebContext::ValuationType);
        const QarListValQarBaseUnknown_var& arguments = *procedure->FormalVars();
        body = Sum(arguments[1], arguments[2]);
        procedure->AddSubExpr(body);
        evaluator = Nodes().CreateEvaluator(QarCast<QarZebTerm>(procedure));
        QarCast<QarZebSignature>(signature)->SetEvaluator(evaluator);
    }
};
} // namespace

// The variable a is used at two places. With 2 the sum is 7 and with 5 it is 13, so the second run
// can't reuse the inner result of the first.
TEST(Evaluation, OperandsComeFirst)
{
    const QarIZebFvar_var a = Real("a", 2);
    const QarIZebTerm_var sum = Sum(Sum(a, Constant(3.0)), a);
    for (const double value : {2.0, 5.0}) {
        a->Valuate(Values().Bind(value));
        sum->Eval(nullptr);
        EXPECT_EQ(Value(sum), 2 * value + 3);
    }
    EXPECT_EQ(sum->Show(), "a + 3 + a");
}

// The node stays the same throughout. A new evaluator on its signature turns 1 + 2 into 1 - 2, and
// a new prototype turns it back.
TEST(Evaluation, FollowsTheTreeAsItChanges)
{
    const QarIZebSignature_var signature = Operator("+", &Add);
    const QarIZebTerm_var sum = Call(signature, {Constant(1.0), Constant(2.0)});
    sum->Eval(nullptr);
    EXPECT_EQ(Value(sum), 3);

    const auto subtract =
        +[](QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext*) {
            result->Valuate(Number(arguments, 1) - Number(arguments, 2));
        };
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(subtract, nullptr));
    sum->Eval(nullptr);
    EXPECT_EQ(Value(sum), -1);
    sum->SetPrototype(Operator("+", &Add));
    sum->Eval(nullptr);
    EXPECT_EQ(Value(sum), 3);
}

TEST(Evaluation, ExpressionRunsAsAFunction)
{
    const SumOfArguments f;
    const QarIZebParm_var result = Values().CreateReal("result", 0);
    QarListValQarBaseUnknown_var arguments = {Values().CreateReal("x", 2), Values().CreateInteger("y", 3)};
    const QarZebEvalContextSimple context = Context();
    f.evaluator->Do(&arguments, result, &context);
    EXPECT_EQ(result->Show(), "5");

    // As the function that another expression calls, also inside its own arguments.
    const QarIZebSignature_var signature = f.procedure->Signature();
    // Both calls share the formal variables of one procedure. The inner one gives 3 before the
    // outer one binds its own arguments, and 3 + 4 is 7.
    const QarIZebTerm_var call = Call(signature, {Call(signature, {Constant(1.0), Constant(2.0)}), Constant(4.0)});
    call->Eval(&context);
    EXPECT_EQ(Value(call), 7);

    // One argument is left for two formal variables.
    arguments.RemovePosition(2);
    EXPECT_THROW(f.evaluator->SetParameters(&arguments), QarZebBoundError::ThrowSmartPtr);
}

// A new layer lets the function run with 10 and 20 while the values 1 and 2 wait below. Removing
// it brings back both the arguments and the body's result of 3, without another evaluation.
// GetParm counts from 0.
TEST(Evaluation, LayersKeepAnOuterActivation)
{
    const SumOfArguments f;
    const auto evaluate = [&](double x, double y) {
        QarListValQarBaseUnknown_var arguments = {Values().CreateReal("x", x), Values().CreateReal("y", y)};
        const QarIZebParm_var result = Values().CreateReal("", 0);
        f.evaluator->Do(&arguments, result, nullptr);
        return result->Value()->AsReal();
    };
    EXPECT_EQ(evaluate(1, 2), 3);
    f.evaluator->NewLayer();
    EXPECT_EQ(f.evaluator->Layers(), 2);
    EXPECT_EQ(f.body->Layers(), 2);
    EXPECT_EQ(evaluate(10, 20), 30);
    f.evaluator->RemoveLayer(f.evaluator->CurrentLayer());
    EXPECT_EQ(f.evaluator->Layers(), 1);
    EXPECT_EQ(Value(f.body), 3);
    EXPECT_EQ(f.evaluator->GetParm(0)->Value()->AsReal(), 1);
}

namespace
{
// a - b, for plain numbers on the short way.
class Difference : public QarZebEvaluator
{
    QAR_CLASS(Difference, QarZebEvaluator)
  public:
    // Both ways give the same difference, so only this count of calls to Do tells which one was
    // taken.
    static inline int inFull = 0;

    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext*) const override
    {
        ++inFull;
        const QarIZebParm_var a = (*arguments)[1], b = (*arguments)[2];
        if (a->IsSet() && b->IsSet()) result->Valuate(a->Value()->AsReal() - b->Value()->AsReal());
    }
    const QarZebPlainOperation* PlainOperation() const override
    {
        // Static, because the caller gets its address and uses it after the return.
        static constexpr QarZebPlainOperation difference([](double a, double b) { return a - b; });
        return &difference;
    }
};
} // namespace

TEST(Evaluation, PlainNumbersTakeTheShortWay)
{
    const QarIZebFvar_var a = Real("a", 5);
    const QarIZebSignature_var minus = Operator("-", &Add);
    QarCast<QarZebSignature>(minus)->SetEvaluator(QarMake<Difference>());
    const QarIZebTerm_var inner = Call(minus, {a, Constant(1.0)}, 3), outer = Call(minus, {inner, Constant(1.0)}, 4);
    const QarZebEvalContextSimple context = Context();
    // The outer node computes (a - 1) - 1, hence value - 2. The line starts at -1 to show that the
    // short way sets it too.
    const auto evaluate = [&](double value) {
        a->Result()->Valuate(value);
        context.SetLineno(-1);
        Difference::inFull = 0;
        outer->Eval(&context);
        EXPECT_EQ(Value(outer), value - 2);
        EXPECT_EQ(context.GetLineno(), 4);
        EXPECT_EQ(context.GetOutputFvar(), nullptr);
        return Difference::inFull;
    };
    EXPECT_EQ(evaluate(5), 0);
    EXPECT_EQ(evaluate(6), 0);
    // Somebody else now holds the value 5 that the run with 6 produced. The next run may not
    // overwrite it, so one node takes the full way and gets a new value; after that the short way
    // is open again.
    const QarIZebInst_var held = inner->Result()->Value();
    EXPECT_EQ(evaluate(7), 1);
    EXPECT_EQ(held->AsReal(), 5);
    a->Assign(Values().CreateInteger("", 9));
    EXPECT_EQ(evaluate(9), 0);

    a->Unset();
    outer->Eval(&context);
    EXPECT_FALSE(outer->Result()->IsSet()) << "Do leaves it alone";
    // Add offers no plain operation here, so the nodes have to notice the change of evaluator: (1
    // + 1) + 1 is 3.
    a->Valuate(Values().Bind(1.0));
    QarCast<QarZebSignature>(minus)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, nullptr));
    outer->Eval(&context);
    EXPECT_EQ(Value(outer), 3);
}

// A sum has as many levels as terms.
TEST(Evaluation, DepthOfATreeIsNoLimit)
{
    // The tree is 99,999 calls deep. A method that called itself for each level could use up the
    // stack, so evaluation, checks, text and layers all have to manage without.
    const int terms = 100'000;
    const QarIZebSignature_var plus = Operator("+", &Add);
    const QarIZebTerm_var one = Constant(1.0);
    QarIZebTerm_var sum = one;
    for (int i = 1; i < terms; ++i) sum = Call(plus, {sum, one});
    sum->Eval(nullptr);
    EXPECT_EQ(Value(sum), terms);
    EXPECT_TRUE(sum->IsRunnable());
    EXPECT_TRUE(sum->CheckMagnitude(nullptr));
    // One digit for each term and three characters between two of them: "1 + 1" has 5, which is 4
    // * 2 - 3.
    EXPECT_EQ(sum->Show().GetLengthInChar(), 4 * terms - 3);
    sum->NewLayer();
    EXPECT_EQ(sum->Layers(), 2);
}

TEST(Evaluation, ErrorNamesTheNodeAndTheCause)
{
    const auto fail = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        QarZebRaiseExc::RaiseInvalidArg("x");
    };
    const QarIZebTerm_var failing = Call(Operator("%", fail), {Real("a", 1), Constant(2.0)}, 7);
    const QarIZebTerm_var sum = Sum(failing, Constant(1.0), 8);
    const QarZebEvalContextSimple context = Context();

    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_THROW(sum->Eval(&context), QarZebInvalidArg::ThrowSmartPtr);
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 1);
    EXPECT_GE(errors[0]->ToString().SearchSubString("It comes from: a % 2. The cause: "), 0);
    EXPECT_EQ(context.GetLineno(), 7);
    EXPECT_EQ(context.GetOutputFvar(), nullptr);
}

// The parser renames variables; messages don't.
TEST(Evaluation, SourceHasTheNamesOfTheUser)
{
    // The second variable is called by the user what the first is called inside. Replacing names
    // in the finished text would turn it into Width as well, and would also change the text
    // constant. Backquotes appear only around the name that needs them.
    const auto outside = [](const char* renamed, const char* name) {
        const QarIZebArg_var argument = Signatures().CreateArg(renamed, QarParmDictionary::RealType, QarIZebArg::In);
        const QarIZebFvar_var variable = Nodes().CreateFormalVar(argument, QarZebFvar::Outside, name);
        variable->Assign(Values().CreateReal(name, 1));
        return variable;
    };
    const QarIZebTerm_var text =
        Nodes().CreateConstant(Values().Bind(QarUnicodeString("#1_ or Width")), "", QarZeb::True);
    const QarIZebTerm_var sum =
        Sum(Sum(outside("#1_", "Width"), outside("#11_", "#1_")), Sum(Real("k", 2), Sum(Constant(3.0), text)));
    const char* source = "Width + `#1_` + (k + (3 + \"#1_ or Width\"))";
    EXPECT_EQ(QarZebSourceOf(*sum, nullptr), source);

    QarZebOstrStream inDocument;
    sum->Gen(inDocument, MakeFeature("TestShape", "Part"));
    EXPECT_EQ(inDocument.GetText(), source);
}

// An item of a list may be anything.
TEST(Evaluation, TextIsNoNumber)
{
    const QarIZebFvar_var item = Local("item", QarZebContext::UndefinedType);
    const QarIZebTerm_var sum = Sum(item, Constant(5.0), 2);
    const QarZebEvalContextSimple context = Context();
    item->Valuate(Values().Bind(3));
    sum->Eval(&context);
    EXPECT_EQ(Value(sum), 8);

    const QarErrorScope scope(QarErrorScope::Forget);
    item->Valuate(Values().Bind(QarUnicodeString("3")));
    sum->Eval(&context);
    EXPECT_FALSE(sum->Result()->IsSet());
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 1);
    EXPECT_GE(errors[0]->ToString().SearchSubString("Line 2: "), 0);
    EXPECT_GE(errors[0]->ToString().SearchSubString("A value of type String doesn't fit"), 0);

    // Assigning is less strict than adding: a text that can be read as a length is converted.
    const QarIZebFvar_var length = Local("length", QarParmDictionary::LengthType);
    item->Valuate(Values().Bind(QarUnicodeString("3mm")));
    Assign(length, item)->Eval(&context);
    EXPECT_EQ(length->Result()->Show(), "3mm");
}

// A stop is no error. It goes through the outer node with its value 3 and leaves nothing in the
// error manager, but the context is tidied up as after any other exception.
TEST(Evaluation, StopPassesWithoutReport)
{
    const auto stop = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        (new QarZebStopEvaluationError(3))->raise();
    };
    const QarIZebTerm_var sum = Sum(Call(Operator("stop", stop), {Constant(1.0), Constant(2.0)}), Constant(1.0));
    const QarZebEvalContextSimple context = Context();
    const QarErrorScope scope(QarErrorScope::Forget);
    try {
        sum->Eval(&context);
        FAIL();
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr& stopped) {
        EXPECT_EQ(stopped->GetInteractiveStop(), 3);
    }
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 0);
    EXPECT_EQ(context.GetOutputFvar(), nullptr);
}

// The object is never set. Size isn't called, has no result and records the only error, while
// ValuatePointer is called all the same; its name makes the difference.
TEST(Evaluation, MethodNeedsItsObject)
{
    const auto one = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        result->Valuate(1.0);
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const char* name : {"Size", "ValuatePointer"}) {
        const QarIZebSignature_var signature =
            Signatures().CreateMethod(name, QarParmDictionary::RealType, QarParmDictionary::FeatureType);
        QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(one, nullptr));
        const QarIZebTerm_var call = Call(signature, {Local("object", QarParmDictionary::FeatureType)});
        call->Eval(nullptr);
        EXPECT_EQ(bool(call->Result()->IsSet()), std::string_view(name) == "ValuatePointer");
    }
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 1);
}

// The function ignores its result parameter and hands over a whole object through the context,
// which becomes the result of the call.
TEST(Evaluation, ResultMayBeAnObject)
{
    const auto giveText = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext* context) {
        context->ValuateResult(Values().CreateString("", "text"));
    };
    const QarIZebTerm_var call = Call(Operator("f", giveText), {Constant(1.0), Constant(2.0)});
    const QarZebEvalContextSimple context = Context();
    call->Eval(&context);
    EXPECT_EQ(call->Result()->Show(), "text");
}

TEST(Evaluation, FunctionChecksItsUnits)
{
    // Refuses only f, so it also shows that the context names the function being checked and not
    // the sum around it.
    const auto refuse = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext* context) {
        return QarZeb::Boolean(context->GetSignature()->Name() != "f");
    };
    const QarIZebSignature_var signature = Operator("f", &Add);
    const QarZebEvalContextSimple context = Context();
    const auto check = [&](const QarIZebTerm_var& operand) {
        // The call sits inside a sum, so a refusal has to come up from an operand.
        return bool(Sum(Call(signature, {operand, Constant(1.0)}), Constant(1.0))->CheckMagnitude(&context));
    };
    EXPECT_TRUE(check(Constant(1.0)));
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, refuse));
    EXPECT_FALSE(check(Constant(1.0)));
    EXPECT_TRUE(check(Local("any", QarParmDictionary::DimensionType))); // says nothing about its unit
}

// A copy keeps the source kind and the attribute, but starts without a line or a signature. The
// static counter follows the contexts that exist, copies included: two more inside the block, none
// after it.
TEST(Context, BeginsAnew)
{
    const int outer = QarZebEvalContextSimple::_DetectRecursivity;
    {
        QarZebEvalContextSimple context(QarZebEvalContext::SourceAction);
        context.SetLineno(12);
        context.SetSignature(Operator("f", &Add));
        context.SetAttrInfo("Width", QarZebEvalContext::AttributeWrite);
        const QarZebEvalContextSimple copy = context;
        EXPECT_EQ(copy.GetLineno(), -1);
        EXPECT_FALSE(copy.GetSignature());
        EXPECT_EQ(copy.GetSourceKind(), QarZebEvalContext::SourceAction);
        QarUnicodeString name;
        QarZebEvalContext::AttributeAccess access;
        copy.GetAttrInfo(name, access);
        EXPECT_EQ(name, "Width");
        EXPECT_EQ(access, QarZebEvalContext::AttributeWrite);
        EXPECT_EQ(QarZebEvalContextSimple::_DetectRecursivity, outer + 2);
    }
    EXPECT_EQ(QarZebEvalContextSimple::_DetectRecursivity, outer);
}

// Each node is shown first with its names and then with the values of its operands, the inner one
// before the outer: a + 3 gives 5, then 5 + 1 gives 6. Two evaluations are made, but the text
// holds just one.
TEST(Evaluation, TraceShowsEachNode)
{
    const QarIZebTerm_var sum = Sum(Sum(Real("a", 2), Constant(3.0)), Constant(1.0));
    QarUnicodeString trace;
    QarZebOStream::Capture(&trace);
    QarZebExprFactory::ExprFactory->EvaluationTrace(1);
    sum->Eval(nullptr);
    QarZebExprFactory::ExprFactory->EvaluationTrace(2);
    sum->Eval(nullptr);
    // The setting and the capture are shared by the process, and the captured text is a local
    // variable, so both are switched off before the test ends.
    QarZebExprFactory::ExprFactory->EvaluationTrace(0);
    QarZebOStream::Capture(nullptr);
    EXPECT_EQ(trace, "> solving: \n  a + 3\n> eval   : \n  2 + 3\n< 5\n"
                     "> solving: \n  a + 3 + 1\n> eval   : \n  5 + 1\n< 6\n");
}

// The function sees three arguments, the constant and the two items, and not two with a list among
// them.
TEST(Evaluation, SpreadListStandsForItsItems)
{
    const auto count = +[](QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                           const QarZebEvalContext*) { result->Valuate(double(arguments->Size())); };
    const QarIZebSignature_var signature = Operator("count", count);
    signature->SetVariableArgNb(QarZeb::True);
    const QarIZebFvar_var list = Local("list", QarParmDictionary::ListType);
    // This is the list that the variable already holds, so filling it is enough. Position 0 adds
    // an item instead of replacing one, since both are counted.
    const QarIList_var items = list->Value();
    for (const QarIZebParm_var& item : {Values().CreateInteger("", 1), Values().CreateReal("", 2)})
        items->SetItem(0, item);
    const QarIZebTerm_var call =
        With(Nodes().CreateFctExpr(signature, QarZebContext::FunctionnalExprType, 1), {Constant(1.0), list});
    call->Eval(nullptr);
    EXPECT_EQ(Value(call), 3);
}

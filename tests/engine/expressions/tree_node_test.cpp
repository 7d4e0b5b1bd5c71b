/*
 * Tests the nodes of expression trees, built by hand with the helpers of Tree instead of being
 * parsed. The first tests take formal variables alone: their modes, layers of values, assignment
 * and display. The next ones combine them into terms and check which variables a node knows, which
 * operands it refuses, how it uses each variable and how it prints. The last ones cover
 * procedures, which get their variables from a signature and their body afterwards. Misuse shows
 * in two ways, as an exception or as an error counted by the error manager, and the tests pin down
 * which one applies.
 */
#include "ExpressionTree.h"
#include "QarDuvErrorManager.h"
#include "QarZebArg.h"
#include "QarZebFctExpr.h"
#include "QarZebProc.h"
#include "QarZebRaiseExc.h"
#include "QarZebVariableModes.h"

#include <gtest/gtest.h>

using namespace Tree;

namespace
{
QarIZebFvar_var Argument(const char* name, QarIZebArg::Mode mode, int flags = QarZebFvar::Outside)
{
    return Nodes().CreateFormalVar(Signatures().CreateArg(name, QarParmDictionary::RealType, mode), flags, "");
}
} // namespace

TEST(FormalVariable, SeesItsArgumentFromInside)
{
    // In and Out swap because the two sides look at the same argument from opposite ends: what the
    // caller passes in is, for the variable inside, something that it hands out. InOut and
    // Undefined read the same from both sides.
    const struct {
        QarIZebArg::Mode given, own;
    } cases[] = {{QarIZebArg::In, QarIZebArg::Out},
                 {QarIZebArg::Out, QarIZebArg::In},
                 {QarIZebArg::InOut, QarIZebArg::InOut},
                 {QarIZebArg::Undefined, QarIZebArg::Undefined}};
    for (const auto& row : cases) EXPECT_EQ(Argument("x", row.given)->ReturnedArg()->GetMode(), row.own);

    // Only the lowest bit decides. It is set in 1 and 3 but not in 0 and 2, so the other bit must
    // not disturb the answer.
    for (const int flags : {0, 1, 2, 3})
        EXPECT_EQ(bool(Argument("x", QarIZebArg::In, flags)->IsOutside()), flags == 1 || flags == 3);
}

TEST(FormalVariable, EachLayerHasItsValue)
{
    const QarIZebFvar_var x = Argument("x", QarIZebArg::In);
    // Goes to layer 0. The two NewLayer calls add layers 1 and 2 and leave 2 selected, which is
    // why the variable then counts as not set.
    x->Valuate(Values().Bind(1.0));
    x->NewLayer();
    x->NewLayer();
    EXPECT_FALSE(x->IsSet());
    x->Valuate(Values().Bind(3.0));
    x->SelectLayer(0);
    EXPECT_EQ(Value(x), 1);
    x->SelectLayer(2);
    EXPECT_EQ(Value(x), 3);
    // Removes the selected layer, so the selection drops to 1, the highest one left. With two
    // layers only 0 and 1 can be selected, and 2 throws.
    x->RemoveLayer(2);
    EXPECT_EQ(x->Layers(), 2);
    EXPECT_EQ(x->CurrentLayer(), 1);
    EXPECT_THROW(x->SelectLayer(2), QarZebBoundError::ThrowSmartPtr);
    // Leaves one empty layer: even the value 1 that layer 0 held is gone.
    x->DeleteLayers();
    EXPECT_EQ(x->Layers(), 1);
    EXPECT_FALSE(x->IsSet());

    // A constant has to keep its value through the same calls, since nobody could set it again.
    const QarIZebFvar_var constant = Constant(2.0);
    constant->NewLayer();
    constant->DeleteLayers();
    EXPECT_EQ(Value(constant), 2);
}

TEST(FormalVariable, TakesParametersOfItsType)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebFvar_var x = Argument("x", QarIZebArg::In);
    // An Integer fits a Real variable and is taken without an error.
    x->Assign(Values().CreateInteger("n", 3));
    EXPECT_EQ(Value(x), 3);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 0);
    // A String doesn't fit. Assign reports that to the error manager and doesn't throw, so the
    // scope above keeps the error out of other tests.
    x->Assign(Values().CreateString("s", "text"));
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 1);
    // The search returns a position, so 0 or more means that the text was found.
    EXPECT_GE(errors[0]->ToString().SearchSubString("A value of type String doesn't fit"), 0);

    // The type would fit here. It is being a constant that makes the variable refuse, and this
    // time with an exception.
    EXPECT_THROW(QarIZebFvar_var(Constant(1.0))->Assign(Values().CreateReal("r", 2)), QarZebConstObject::ThrowSmartPtr);
}

TEST(FormalVariable, ShowsNameOrValue)
{
    // Without a name, Show falls back on the value. The 0.05 is in metres, so it appears as 50mm
    // at first and as 0.05m once the MKS unit is set; the value itself doesn't change.
    const QarIZebFvar_var length = Local("", QarParmDictionary::LengthType);
    length->Valuate(Values().Bind(QarIZebType_var(QarParmDictionary::LengthType), 0.05));
    EXPECT_EQ(length->Show(), "50mm");
    length->SetUnit(QarIZebMagnitude_var(QarParmDictionary::LengthType)->MKSUnit());
    EXPECT_EQ(length->Show(), "0.05m");
    // A name takes precedence over the value, which is still set.
    length->Rename("Width");
    EXPECT_EQ(length->Show(), "Width");
}

TEST(TreeNode, KnowsItsVariablesOnce)
{
    const QarIZebFvar_var a = Argument("a", QarIZebArg::In), local = Local("b", QarParmDictionary::RealType);
    // a reaches outer by two ways, through inner and through the second sum, and must be listed
    // once. The local b is known to inner only, so outer has 1 variable where inner has 2.
    const QarIZebTerm_var inner = Sum(a, local), outer = Sum(inner, Sum(a, Constant(1.0)));
    EXPECT_EQ(inner->FormalVars()->Size(), 2);
    EXPECT_EQ(outer->FormalVars()->Size(), 1); // what is local stays below
    // Variables are told apart by object and not by name: twenty different ones called "v" all
    // count, while adding a again changes nothing. That makes 1 + 20 = 21.
    for (int i = 0; i < 20; ++i) outer->Add(Local("v", QarParmDictionary::RealType));
    outer->Add(a);
    EXPECT_EQ(outer->FormalVars()->Size(), 21);
}

TEST(TreeNode, ConstantIsNeverWritten)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebTerm_var assignment = Assign(Argument("x", QarIZebArg::InOut), Constant(2.0));
    EXPECT_EQ(assignment->SubExpressions()->Size(), 2);
    // Uses the signature of the assignment above, whose first operand is the one written to. A
    // constant was fine as the second operand, but in first place it is dropped with one error and
    // the node stays empty.
    const QarIZebTerm_var refused = Nodes().CreateStatement(assignment->Signature(), QarZebContext::ZebActionType);
    refused->AddSubExpr(Constant(1.0));
    EXPECT_EQ(refused->SubExpressions()->Size(), 0);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarZebConstantModified"), 1);
}

TEST(TreeNode, RefusesOperandsThatItDoesNotHave)
{
    const QarIZebTerm_var sum = Sum(Constant(1.0), Constant(2.0));
    // The values just outside the valid range, as a sum of two operands has indexes 0 and 1.
    for (const int i : {-1, 2}) EXPECT_THROW(sum->GetSubExpr(i), QarZebBoundError::ThrowSmartPtr);
    // The signature sets the number of operands, so a third one is refused. A constant takes none
    // at all and throws a different exception.
    EXPECT_THROW(sum->AddSubExpr(Constant(3.0)), QarZebBoundError::ThrowSmartPtr);
    EXPECT_THROW(Constant(1.0)->AddSubExpr(sum), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_THROW(Nodes().CreateClause(Operator("+", &Add), QarZebContext::PredicateType),
                 QarZebInvalidType::ThrowSmartPtr);
}

TEST(TreeNode, TellsHowItUsesEachVariable)
{
    const QarIZebFvar_var read = Argument("read", QarIZebArg::In), written = Argument("written", QarIZebArg::InOut),
                          both = Argument("both", QarIZebArg::InOut), unused = Argument("unused", QarIZebArg::In);
    const QarZebTermFactory& forms = QarZebTermFactory::myFactory_;
    // In a block the order counts. written is assigned before it is read, so the later read needs
    // nothing from outside and the mode is Out. both is read by the very statement that first
    // assigns it, so its old value is needed and the mode is InOut.
    const QarIZebTerm_var block =
        With(forms.Bloc(), {Assign(written, read), Assign(both, Sum(both, read)), Assign(written, Sum(written, read))});
    const struct {
        QarIZebFvar_var variable;
        int mode;
    } cases[] = {{read, QarIZebArg::In}, {written, QarIZebArg::Out}, {both, QarIZebArg::InOut}, {unused, 0}};
    // Computes the modes from the whole block; CheckMode answers for one variable at a time. The
    // two must agree, also on 0 for a variable that doesn't occur.
    const QarZebVariableModes modes(*QarCast<QarZebFctExpr>(block));
    for (const auto& row : cases) {
        EXPECT_EQ(modes.Of(row.variable), row.mode) << row.variable->Name().CastToCharPtr();
        EXPECT_EQ(block->CheckMode(row.variable, QarIZebArg::Undefined), row.mode);
    }
    // Outside a block the order doesn't matter.
    const QarIZebTerm_var loop =
        forms.For(Local("x", QarParmDictionary::RealType), Assign(written, Constant(1.0)), Sum(written, read), 0);
    EXPECT_EQ(loop->CheckMode(written, QarIZebArg::Undefined), QarIZebArg::InOut);
}

TEST(TreeNode, TextFollowsTheNotation)
{
    const QarIZebFvar_var a = Local("a", QarParmDictionary::RealType);
    // Makes a new signature on each call, so a notation set for one case can't leak into the next.
    const auto call = [&](QarIZebSignature::Mode notation) {
        const QarIZebSignature_var signature = Operator("f", &Add);
        signature->SetNotation(notation, nullptr);
        return Call(signature, {a, Constant(2.0)})->Show();
    };
    EXPECT_EQ(call(QarIZebSignature::FunctionMode), "f(a,2)");
    EXPECT_EQ(call(QarIZebSignature::MethodMode), "a.f(2)");
    EXPECT_EQ(call(QarIZebSignature::OperatorMode), "a f 2");
    const QarIZebType_var real = QarParmDictionary::RealType;
    // A null second operand type makes the operator unary, so its sign stands before the operand.
    // An attribute prints like a method but without parentheses.
    EXPECT_EQ(Call(Signatures().CreateOperator("-", real, NULL_var, real), {a})->Show(), "- a");
    EXPECT_EQ(With(Nodes().CreateAttribute(Signatures().CreateAttribute("Size", real, real)), {a})->Show(), "a.Size");
}

TEST(Procedure, HasAVariableForEachArgument)
{
    const QarIZebSignature_var signature = Signatures().CreateFunction("f", QarParmDictionary::LengthType);
    for (const char* name : {"x", "y"})
        signature->AddArgument(Signatures().CreateArg(name, QarParmDictionary::RealType, QarIZebArg::In));
    // The variables exist as soon as the procedure does, one for each argument of the signature.
    // The body is still absent, which is why Eval throws below.
    const QarIZebTerm_var procedure = Nodes().CreateProcedure(signature, QarZebContext::ValuationType);
    ASSERT_EQ(procedure->FormalVars()->Size(), 2);
    const QarIZebFvar_var x = (*procedure->FormalVars())[1];
    EXPECT_TRUE(x->IsOutside());
    EXPECT_THROW(procedure->Eval(nullptr), QarZebNullPtrAccess::ThrowSmartPtr);
    // z isn't among the procedure's variables, so asking for its mode is an error and doesn't give
    // 0 as it does for a block.
    EXPECT_THROW(procedure->CheckMode(Local("z", QarParmDictionary::RealType), QarIZebArg::Undefined),
                 QarZebInvalidArg::ThrowSmartPtr);

    // A body that is a variable gets one layer, not two.
    procedure->AddSubExpr(x);
    // x is reached both as an argument and as the body. It starts with one layer and must end with
    // 2; adding a layer on each way would give 3.
    procedure->NewLayer();
    EXPECT_EQ(x->Layers(), 2);
    EXPECT_EQ(procedure->Layers(), 2);
}

TEST(Procedure, ChecksTheUnitOfItsBody)
{
    // Covers both rounds of the loop, so the single error counted at the end also shows that the
    // fitting body reported none.
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebSignature_var signature = Signatures().CreateFunction("f", QarParmDictionary::LengthType);
    for (const bool fits : {true, false}) {
        // The signature returns a Length. A body of type Length passes the check, while one of
        // type Angle has another magnitude and fails it.
        const QarIZebType_var type = fits ? QarParmDictionary::LengthType : QarParmDictionary::AngleType;
        const QarIZebTerm_var procedure =
            Nodes().CreateProcedure(signature, Local("x", type), QarZebContext::ValuationType);
        EXPECT_EQ(bool(procedure->CheckMagnitude(nullptr)), fits);
    }
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarZebAssignMKS"), 1);
}

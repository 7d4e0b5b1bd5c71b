#include "ExpressionTree.h"
#include "QarDuvError.h"
#include "QarDuvErrorManager.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebCheckFeat.h"
#include "QarZebMethodDictionary.h"
#include "QarZebRaiseExc.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using namespace Tree;

namespace
{
std::string Read(const QarUnicodeString& text) { return text.CastToCharPtr(); }

// The same objects in memory and in a document.
class ExpressionObject : public testing::TestWithParam<bool>
{
  protected:
    QarIZebExpression_var Formula(const char* declaration, const char* body) const
    {
        return factory->CreateFunctionalExpression("f", "comment", declaration, body);
    }

    const QarIZebExpressionFactory_var factory =
        GetParam() ? QarBaseUnknown_var(TestContainer()) : QarBaseUnknown_var(QarParmDictionary::GetVolatileFactory());
};
INSTANTIATE_TEST_SUITE_P(, ExpressionObject, testing::Bool(),
                         [](const auto& storage) { return std::string(storage.param ? "Stored" : "Volatile"); });

using Function = void (*)(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*);

void AddFunction(const char* name, Function body)
{
    const QarIZebSignature_var function = Signatures().CreateFunction(name, QarParmDictionary::RealType);
    function->SetNotation(QarIZebSignature::FunctionMode, nullptr);
    QarCast<QarZebSignature>(function)->SetEvaluator(QarMake<QarZebEvaluatorFct>(body, nullptr));
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(function);
}
} // namespace

TEST_P(ExpressionObject, EvaluatesItsText)
{
    const QarIZebEvaluator_var formula = Formula("(x : #In #Real, y : #In #Real) : #Real", "x*2 + y");
    ASSERT_EQ(formula->ParmNumber(), 2);
    formula->Push(Values().CreateReal("", 3));
    formula->Push(Values().CreateReal("", 4));
    formula->Evaluate(nullptr);
    EXPECT_EQ(formula->Result()->Value()->AsReal(), 10);

    formula->NewLayer();
    formula->Push(Values().CreateReal("", 1));
    formula->Push(Values().CreateReal("", 1));
    formula->Evaluate(nullptr);
    EXPECT_EQ(formula->Result()->Value()->AsReal(), 3);
    formula->SelectLayer(0);
    EXPECT_EQ(formula->Result()->Value()->AsReal(), 10);
    formula->Push(Values().CreateReal("", 5));
    formula->Evaluate(nullptr);
    EXPECT_EQ(formula->Result()->Value()->AsReal(), 14);
    formula->SelectLayer(1);
    formula->Evaluate(nullptr);
    EXPECT_EQ(formula->Result()->Value()->AsReal(), 3);
    formula->RemoveLayer(1);
    formula->Evaluate(nullptr);
    EXPECT_EQ(formula->Result()->Value()->AsReal(), 14);

    const QarIZebFunction_var rule =
        factory->CreateProgram("r", "", "(x : #In #Real, y : #Out #Real) : VoidType", "if x > 1 { y = x*2 }");
    const QarIZebParm_var output = Values().CreateReal("", 0);
    QarListValQarBaseUnknown_var arguments = {Values().CreateReal("", 5), output};
    rule->Run(&arguments, NULL_var, nullptr);
    EXPECT_EQ(output->Value()->AsReal(), 10);
}

TEST_P(ExpressionObject, CopiesHaveTheSameTextsAndKind)
{
    const char *declaration = "(x : #In Length) : VoidType", *body = "x > 5mm";
    const QarIZebExpression_var check = factory->CreateConstraint("Thick", "enough", declaration, body);
    for (const QarIZebExpression_var& expression : {check, check->Copy(), factory->CopyExpression(check)}) {
        EXPECT_EQ(expression->Type(), QarZebContext::ConstraintType);
        EXPECT_EQ(Read(expression->Show()), "Thick (x : #In Length) : VoidType");
        EXPECT_EQ(expression->Comment(), "enough");
        EXPECT_EQ(expression->Body(), body);
        ASSERT_TRUE(expression->CanBeEvaluated());
        EXPECT_EQ(QarCast<QarZebCheckFeat>(expression)->GetMagnitude(), QarParmDictionary::LengthType);
    }
    EXPECT_FALSE(check->Copy() == check);
}

TEST_P(ExpressionObject, KnowsItsSignatureWhenTheBodyIsBroken)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebExpression_var formula = Formula("(x : #In #Real) : #Real", "x*");
    EXPECT_FALSE(formula->CanBeEvaluated());
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarZebParseException"), 1);
    ASSERT_TRUE(formula->Signature());
    EXPECT_EQ(Read(formula->Signature()->Show()), "f (x: Real): Real");
    EXPECT_THROW(QarIZebEvaluator_var(formula)->Evaluate(nullptr), QarZebNotEvaluable::ThrowSmartPtr);

    formula->SetBody("(x : #In #Real) : #Real", "x*y");
    EXPECT_TRUE(formula->IsBroken());
    EXPECT_FALSE(formula->CanBeEdited());
    formula->SetBody("(x : #In #Real, y : #In #Real) : #Real", "x*y");
    EXPECT_FALSE(formula->IsBroken());
    EXPECT_TRUE(formula->CanBeEvaluated());
    formula->Rename("Area");
    EXPECT_EQ(Read(formula->Signature()->Show()), "Area (x: Real, y: Real): Real");
}

TEST_P(ExpressionObject, ShowsItsBodyWithOtherNames)
{
    const QarIZebExpression_var formula = Formula("(a : #In #Real, b : #In #Real) : #Real", "a - b*a");
    EXPECT_EQ(Read(formula->ViewBody({"b", "a"})), "b - a*b");
    EXPECT_EQ(Read(formula->ViewBody({"x"})), "a - b*a");
    const QarIZebExpression_var longer = Formula("(a : #In #Real, ab : #In #Real) : #Real", "ab + a");
    EXPECT_EQ(Read(longer->ViewBody({"x", "y"})), "y + x");
}

TEST_P(ExpressionObject, SaysWhatRunsWhateverItsArgumentsAreCalled)
{
    const struct {
        const char *declaration, *body, *shown;
    } cases[] = {
        {"(#1_ : #In #Real, #2_ : #In #Real) : #Real", "#1_ - #2_*#1_", "x - `y z`*x"},
        {"(a : #In #Real, `b c` : #In #Real) : #Real", "`b c`*max(a, 2) /* a */ + \"a\".Length()",
         "`y z`*max(x, 2) /* a */ + \"a\".Length()"},
        {"(max : #In #Real, Length : #In #Real) : #Real", "max(max, Length) + \"\".Length()",
         "max(x, `y z`) + \"\".Length()"},
        {"(c : #In OrvelCheck, Severity : #In #Real) : #Real", "c.Severity + Severity", "x.Severity + `y z`"},
    };
    for (const auto& [declaration, body, shown] : cases) {
        const QarIZebExpression_var formula = Formula(declaration, body);
        EXPECT_TRUE(formula->CanBeEvaluated()) << body;
        EXPECT_EQ(Read(formula->ViewBody({"x", "`y z`"})), shown);
    }
}

TEST_P(ExpressionObject, TakesOverATree)
{
    const QarIZebExpression_var source = Formula("(x : #In #Real, y : #Out Length) : #Real", "x + 1"),
                                target = Formula("() : #Real", "0");
    target->Replace(source);
    EXPECT_EQ(target->Body(), "x + 1");
    ASSERT_TRUE(source->CanBeEvaluated());
    target->Replace(source);
    EXPECT_EQ(target->Body(), "x + 1");
    EXPECT_EQ(Read(QarCast<QarZebExpressionFeat>(target)->GetParam()), "(x :  #In Real,y :  #Out Length) : Real\n");
    EXPECT_EQ(QarIZebExpressionTree_var(target)->AccessTreeRoot(), QarIZebExpressionTree_var(source)->AccessTreeRoot());
    EXPECT_THROW(target->Replace(QarIZebExpression_var()), QarZebNullPtrAccess::ThrowSmartPtr);
    target->Replace(QarIZebTerm_var());
    EXPECT_EQ(target->Signature()->PrototypeSize(), 2);
}

// As a formula whose own evaluation starts it again.
TEST_P(ExpressionObject, DependsOnItselfOnlySoDeep)
{
    static QarIZebEvaluator_var formula;
    static int runs;
    const auto again = [](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        ++runs;
        formula->Evaluate(nullptr);
        result->Valuate(1.0);
    };
    AddFunction("again", again);
    formula = Formula("() : #Real", "again() + 1");

    const QarErrorScope errors(QarErrorScope::Forget);
    runs = 0;
    formula->Evaluate(nullptr);
    EXPECT_EQ(runs, 11);
    const auto raised = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_FALSE(raised.empty());
    EXPECT_GE(raised.front()->ToString().SearchSubString("depends on itself"), 0);
    formula = NULL_var;
}

TEST_P(ExpressionObject, ExceptionsOfTheHostEndAsEvaluationErrors)
{
    AddFunction("throwing", [](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        throw std::runtime_error("of the host");
    });
    AddFunction("failing", [](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {
        QarError::Throw(new QarDuvError("", NULL_var, QarJUXErrorSeverity::Error, "", ""));
    });
    for (const char* body : {"throwing() + 1", "failing() + 1"}) {
        const QarIZebEvaluator_var formula = Formula("() : #Real", body);
        for (int evaluation = 1; evaluation <= 2; ++evaluation) {
            const QarErrorScope errors(QarErrorScope::Forget);
            EXPECT_NO_THROW(formula->Evaluate(nullptr));
            const auto raised = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
            ASSERT_EQ(raised.size(), 1) << body;
            EXPECT_GE(raised.front()->ToString().SearchSubString("An unexpected error occurred."), 0) << body;
        }
    }
}

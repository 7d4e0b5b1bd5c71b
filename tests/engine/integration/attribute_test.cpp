#include "ExpressionTree.h"
#include "QarDuvErrorManager.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebParmAttr.h"
#include "TestBox.h"

#include <gtest/gtest.h>

using namespace Tree;

namespace
{
class Attribute : public testing::Test
{
  protected:
    Attribute()
    {
        box->AddAttribute("Width", Values().CreateLength("", 0.05));
        box->AddAttribute("Count", Values().CreateInteger("", 3));
        object->Result()->ValuateObject(box);
    }

    QarIZebTerm_var AttributeOf(const QarIZebTerm_var& owner, const char* name, const QarIZebType_var& type) const
    {
        return With(Nodes().CreateAttribute(Signatures().CreateAttribute(name, type, QarParmDictionary::FeatureType)),
                    {owner});
    }

    const QarVar<TestBox> box = QarMake<TestBox>();
    const QarIZebFvar_var object = Local("box", QarParmDictionary::FeatureType);
    const QarIZebTerm_var width = AttributeOf(object, "Width", QarParmDictionary::LengthType);
    const QarZebEvalContextSimple context{QarZebEvalContext::SourceExpression};
};
} // namespace

TEST_F(Attribute, IsReadWhenItsValueIsNeeded)
{
    const QarIZebTerm_var sum = Sum(width, Constant(1.0));
    sum->Eval(&context);
    EXPECT_DOUBLE_EQ(Value(sum), 1.05);
    box->Attribute("Width")->Valuate(0.07);
    sum->Eval(&context);
    EXPECT_DOUBLE_EQ(Value(sum), 1.07);
    EXPECT_EQ(sum->Show(), "box.Width + 1");
}

TEST_F(Attribute, TakesAssignments)
{
    Assign(width, Constant(0.02))->Eval(&context);
    EXPECT_EQ(box->Attribute("Width")->Show(), "20mm");
    width->Result()->Unset();
    EXPECT_EQ(box->Attribute("Width")->Show(), "20mm");
    width->Eval(&context);
    width->Result()->Valuate(QarUnicodeString("30mm"));
    EXPECT_EQ(box->Attribute("Width")->Show(), "30mm");
}

TEST_F(Attribute, NeedsItsObject)
{
    object->Result()->ValuateObject(NULL_var);
    const QarErrorScope scope(QarErrorScope::Forget);
    width->Eval(&context);
    EXPECT_FALSE(width->Result()->IsSet());
    Assign(width, Constant(1.0))->Eval(&context);
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    ASSERT_EQ(errors.size(), 2);
    EXPECT_GE(errors[0]->ToString().SearchSubString("\"Width\" can't be read"), 0);
    EXPECT_GE(errors[1]->ToString().SearchSubString("\"Width\" can't be set"), 0);
}

// The result of a formula that is an attribute and nothing else.
TEST_F(Attribute, IsAResultThatOutlivesTheEvaluation)
{
    const QarIZebSignature_var formula = Signatures().CreateFunction("", QarParmDictionary::LengthType);
    const QarIZebTerm_var procedure = Nodes().CreateProcedure(formula, width, QarZebContext::ValuationType);
    const auto run = [&] {
        const QarZebEvalContextSimple own(QarZebEvalContext::SourceExpression);
        procedure->Eval(&own);
    };
    run();
    EXPECT_EQ(Value(width), 0.05);
    box->Remove("Width");
    run();
    EXPECT_FALSE(width->Result()->IsSet());
}

// One whose value nobody needed, asked by the next unit check.
TEST_F(Attribute, HasNoValueOnceItsContextIsGone)
{
    {
        const QarZebEvalContextSimple own(QarZebEvalContext::SourceExpression);
        width->Eval(&own);
    }
    EXPECT_FALSE(width->Result()->IsSet());
}

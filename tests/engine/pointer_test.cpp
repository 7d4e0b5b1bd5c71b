/*
 * Tests the ranges and tolerances of parameters, and the pointers through which the language
 * reaches them. One service both reads and writes a limit, depending on its second flag. It takes
 * values in metres or radians, while the parameter keeps its bounds in millimetres and its angle
 * tolerances in degrees, so most checks are about this conversion. The tests of pointers call
 * InitMethods first and then use the pointer types.
 */
#include "ExpressionTree.h"
#include "QarIParmAsStored.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarIZebMagnitude.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebMethodDictionary.h"
#include "QarZebValueServices.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

using namespace Tree;
using Services = QarZebExprServices;

namespace
{
QarIZebParm_var Real(double value) { return Values().CreateReal("", value); }

class Bounds : public testing::Test
{
  protected:
    double Read(bool inferior) const
    {
        // Starts at 0, so a call that wrote nothing would not look like a missing bound, which is
        // read as -1e12.
        const QarIZebParm_var bound = Real(0);
        Services::ReadOrValuateRange(QarZeb::Boolean(inferior), QarZeb::True, width, bound, NULL_var);
        return bound->Value()->AsReal();
    }
    HRESULT Write(bool inferior, double bound) const
    {
        // The relation goes along as the one that sets the bound; messages about a moved value
        // carry its name.
        return Services::ReadOrValuateRange(QarZeb::Boolean(inferior), QarZeb::False, width, Real(bound), relation);
    }

    const QarIZebParm_var width = Values().CreateLength("Width", 0.008);
    const QarIZebRelation_var relation = QarMake<TestRelation>("Rule.1");
};
} // namespace

TEST_F(Bounds, AreKeptInMillimetres)
{
    // A bound that isn't set is read as -1e12, and that holds for the upper one, too, as the check
    // further down shows.
    EXPECT_EQ(Read(true), -1e12);
    EXPECT_EQ(Write(true, 0.005), S_OK);
    double low, high;
    int hasLow, hasHigh;
    width->CreateManipulator()->GetRange(low, hasLow, high, hasHigh);
    // 0.005 metres, as written, are 5 millimetres in the manipulator. The value of 8mm lies above
    // that and stays as it is.
    EXPECT_EQ(low, 5);
    EXPECT_EQ(Read(true), 0.005);
    EXPECT_EQ(Read(false), -1e12);
    EXPECT_EQ(width->Show(), "8mm");
    EXPECT_EQ(Services::ReadOrValuateRange(QarZeb::True, QarZeb::True, width, NULL_var, NULL_var), E_FAIL);
}

TEST_F(Bounds, MoveTheValueInside)
{
    // The lower bound of 10mm lies above the value of 8mm, so the value is raised to 10mm, and a
    // message is kept that names the rule and the parameter.
    Write(true, 0.01);
    EXPECT_EQ(width->Show(), "10mm");
    const auto messages = QarZebValueServices::DelayedMessages();
    ASSERT_EQ(messages.size(), 1);
    EXPECT_EQ(messages[0].objectName, "Rule.1");
    EXPECT_GE(messages[0].text.SearchSubString("Width"), 0);
    // The value lies on the new upper bound, which still counts as inside. Nothing has to move, so
    // one message is expected as before.
    Write(false, 0.01);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 1);
}

TEST_F(Bounds, TolerancesOfAnglesAreInDegrees)
{
    const QarIZebParm_var angle = Values().CreateAngle("", 1), tolerance = Real(0);
    // The number is one degree in radians, pi/180, so the parameter has to hold 1.
    Services::ReadOrValuateTolerance(QarZeb::True, QarZeb::False, angle, Real(0.01745329251993889), NULL_var);
    EXPECT_DOUBLE_EQ(QarIParmTolerance_var(angle)->GetMinimumTolerance(), 1);
    Services::ReadOrValuateTolerance(QarZeb::True, QarZeb::True, angle, tolerance, NULL_var);
    EXPECT_DOUBLE_EQ(tolerance->Value()->AsReal(), 0.01745329251993889);
}

TEST(Pointer, TypesStandAfterARestart)
{
    QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    dictionary.InitMethods();
    // These are copies, so the last check compares the type from before the restart with the one
    // after it. Both have to be the same object.
    const QarIType_var pointer = Services::PointerType, valuePointer = Services::ValuePointerType;
    ASSERT_TRUE(valuePointer);
    EXPECT_TRUE(QarIZebType_var(valuePointer)->IsaKindOf(QarIZebType_var(pointer)));
    EXPECT_TRUE(QarIZebType_var(pointer)->IsaKindOf(QarParmDictionary::FeatureType));
    dictionary.Init(NULL_var);
    dictionary.InitMethods();
    EXPECT_EQ(Services::ValuePointerType, valuePointer);
}

// p.InferiorRange = 5mm, as the language writes it.
TEST(Pointer, GivesTheAttributesOfWhatItPointsAt)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    const QarIZebParm_var width = Values().CreateLength("Width", 0.01), name = Values().CreateString("", "a");
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    // Evaluates `p.attributeName`, with p as a local variable that holds `pointed`. The result of
    // the returned term can be read and also set, and setting it changes the parameter behind p.
    const auto attribute = [&](const QarIZebParm_var& pointed, const char* attributeName, const QarIZebType_var& type) {
        const QarIZebFvar_var pointer = Local("p", Services::ValuePointerType);
        pointer->Result()->ValuateObject(pointed);
        const QarIZebTerm_var term =
            With(Nodes().CreateAttribute(Signatures().CreateAttribute(attributeName, type, Services::ValuePointerType)),
                 {pointer});
        term->Eval(&context);
        return term;
    };
    const QarIZebType_var &real = QarParmDictionary::RealType, &list = QarParmDictionary::ListType;

    attribute(width, "InferiorRange", real)->Result()->Valuate(0.005);
    attribute(width, "ToleranceMax", real)->Result()->Valuate(0.001);
    EXPECT_EQ(Value(attribute(width, "InferiorRange", real)), 0.005);
    // The 0.001 metres written above are 1 millimetre here.
    EXPECT_EQ(QarIParmTolerance_var(width)->GetMaximumTolerance(), 1);
    attribute(width, "Constant", QarParmDictionary::BooleanType)->Result()->Valuate(QarZeb::True);
    EXPECT_TRUE(width->IsConst());

    // These values are in millimetres. Items of the list count from 1, so item 2 is 20mm.
    width->CreateManipulator()->SetAuthorizedValues(QarRawColldouble{10, 20});
    const QarIList_var widths = attribute(width, "AuthorizedValues", list)->Result()->Value()->AsObject();
    EXPECT_EQ(QarIZebParm_var(QarTake(widths->GetItem(2)))->Show(), "20mm");
    name->CreateManipulator()->SetAuthorizedValues(QarListValQarUnicodeString{"a", "b"});
    const QarIList_var names = attribute(name, "AuthorizedValues", list)->Result()->Value()->AsObject();
    EXPECT_EQ(names->GetSize(), 2);
}

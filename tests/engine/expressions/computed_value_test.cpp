/*
 * Tries to overwrite parameters that a relation or a constraint computes, and checks that the old
 * value stays. Two things lift the refusal: the document of the relation is closed, or the
 * relation itself is running. Most attempts go through an action that writes 7 to its output, the
 * last through the service that sets attributes of objects.
 */
#include "KnownDocument.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIOptConstraint.h"
#include "QarIZebFunction.h"
#include "QarZebExprServices.h"
#include "QarZebRunningText.h"
#include "TestBox.h"

#include <gtest/gtest.h>

#include <optional>

// Only its relation writes what a relation computes.
namespace
{
// "" when the action has set the value, else why it couldn't.
std::string Set(KnownDocument& document, const QarIZebParm_var& parameter)
{
    // The action has one output, so whatever parameter is passed for p should end up as 7.
    const QarIZebFunction_var action = document.AddAction("p : #Out Real", "p = 7");
    const QarErrorScope errors(QarErrorScope::Forget);
    QarListValQarBaseUnknown_var arguments = {parameter};
    action->Run(&arguments, NULL_var, nullptr);
    // The text of the first error is enough, since the callers merely compare it with "".
    const auto failures = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
    return failures.empty() ? "" : failures.front()->ToString().CastToCharPtr();
}
} // namespace

TEST(ComputedValue, BelongsToItsRelationInAnotherDocumentWhileThatIsOpen)
{
    KnownDocument own;
    // Optional, so that this document can be closed while the one that owns b stays open.
    std::optional<KnownDocument> other;
    other.emplace();
    const QarIZebParm_var a = other->AddReal("a", 1), b = own.AddReal("b", 0);
    // The sum has a as its single operand, so b becomes 1. The relation lives in the other
    // document.
    MakeSum(other->Get(), "", {a}, b)->Activate();
    ASSERT_EQ(ValueOf(b), 1);
    EXPECT_NE(Set(own, b), "");
    EXPECT_EQ(ValueOf(b), 1);
    // Closing the document takes the relation with it, and b becomes an ordinary parameter that
    // accepts the 7.
    other.reset();
    EXPECT_EQ(Set(own, b), "");
    EXPECT_EQ(ValueOf(b), 7);
}

TEST(ComputedValue, MayBeTheDistanceOfAConstraint)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1);
    const QarIOptConstraint_var constraint = document.AddConstraint("a < 3", 0);
    const QarIZebParm_var distance = constraint->GetDistanceParameter();
    // The distance is compared with its own former value, so the test doesn't depend on how it is
    // computed.
    const double before = ValueOf(distance);
    EXPECT_NE(Set(document, distance), "");
    EXPECT_EQ(ValueOf(distance), before);
}

TEST(ComputedValue, OfAnObjectIsSetByWhatItsRelationRuns)
{
    KnownDocument document;
    const QarIZebRelation_var formula = document.AddFormula(document.AddReal("a", 0), "1");
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    const QarVar<TestBox> box = QarMake<TestBox>();
    box->AddAttribute("Width", values->CreateReal("", 1));
    box->Attribute("Width")->SetRelation(formula, QarZeb::False);
    // Returns what the attribute holds after the attempt, which is the old 1 when the write was
    // refused.
    const auto setTo = [&](double width) {
        const QarErrorScope errors(QarErrorScope::Forget);
        QarZeb::Boolean unchanged;
        QarZebExprServices::SetAttributeValue(box, "Width", values->CreateReal("", width), QarZeb::False, nullptr,
                                              unchanged, NULL_var);
        return ValueOf(box->Attribute("Width"));
    };
    EXPECT_EQ(setTo(2), 1);
    // Marks the formula as running for as long as this object lives. The same write that was
    // refused above now counts as the formula's own.
    const QarZebRunningText running(*formula, QarZebRunningText::Event);
    EXPECT_EQ(setTo(2), 2);
}

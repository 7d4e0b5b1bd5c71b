/*
 * Checks the texts of evaluation errors and when they are recorded. An error takes the relation
 * and the line from its context, or gets the relation later through SetRelation. The remaining
 * tests look at the shared error manager, inside a scope that forgets what they cause, and settle
 * it between two steps so that the counts start again.
 */
#include "ExpressionTree.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarZebRaiseExc.h"
#include "TestRelation.h"

#include <gtest/gtest.h>

using namespace Tree;

namespace
{
// Gives an empty text both for no error and for more than one.
QarUnicodeString OnlyError()
{
    const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
    return errors.size() == 1 ? errors[0]->ToString() : "";
}
} // namespace

TEST(EvaluationError, NamesRelationLineAndCause)
{
    const struct {
        QarIZebType_var type;
        int line;
        const char* message;
    } cases[] = {
        {QarZebContext::RelationExpFctType, 3, "Line 3: The formula \"Volume\" failed.\nDivision by zero."},
        {QarZebContext::RelationExpPgType, 0, "Line 0: The rule \"Volume\" failed.\nDivision by zero."},
        {QarZebContext::RelationExpCtrType, -1, "The check \"Volume\" could not be evaluated.\nDivision by zero."},
        {NULL_var, 3, "Line 3: The evaluation failed. Volume\nDivision by zero."},
    };
    for (const auto& row : cases) {
        const TestRelationContext context(QarMake<TestRelation>("Volume", row.type));
        context.SetLineno(row.line);
        const QarDuvEvaluationError error(&context, "Division by zero.");
        EXPECT_EQ(error.ToString(), row.message);
        EXPECT_EQ(error.GetSource(), context.Relation());
        EXPECT_EQ(error.GetSummary() + "\nDivision by zero.", row.message);
    }
}

// Without a relation the text stays empty, although the cause is known. A null relation is refused
// and a real one can still follow.
TEST(EvaluationError, GetsItsRelationLater)
{
    const QarIZebNaming_var relation = QarMake<TestRelation>("Volume");
    QarDuvEvaluationError error(static_cast<const QarZebEvalContext*>(nullptr), "The cause.");
    EXPECT_EQ(error.ToString(), "");
    EXPECT_EQ(error.SetRelation(NULL_var), E_FAIL);
    EXPECT_EQ(error.SetRelation(relation), S_OK);
    EXPECT_EQ(error.ToString(), "The evaluation failed. Volume\nThe cause.");

    QarDuvEvalUnsetError unset(static_cast<const QarZebEvalContext*>(nullptr));
    unset.SetRelation(relation);
    EXPECT_EQ(unset.ToString(), "A value that is needed here isn't set.");
    EXPECT_EQ(QarDuvEvalUpdateError(relation, "the part is locked").ToString(),
              "An object could not be updated: the part is locked");
}

TEST(EvaluationError, FunctionsAskForUnsetArguments)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarIZebParm_var unset = Nodes().CreateParm(QarParmDictionary::RealType, "", 0);
    QarListValQarBaseUnknown_var arguments = {Values().CreateReal("", 1), unset, unset};
    const TestRelationContext context(QarMake<TestRelation>("Volume"));
    EXPECT_FALSE(QarDuvEvalUnsetError::Generate(&arguments, nullptr, "cos"));
    // Two arguments are unset, but only one error is recorded, and the call without a context
    // before it has added none.
    EXPECT_TRUE(QarDuvEvalUnsetError::Generate(&arguments, &context, "cos"));
    EXPECT_GE(OnlyError().SearchSubString("cos got a value that isn't set."), 0);

    QarDuvErrorManager::Instance()->ErrorSettle("QarJUXError", QarErrorScope::Forget);
    // The first number is the position in the list, the second the one in the message. Position 1
    // is set and gives no error; position 2 is unset and is reported as argument 1.
    QarDuvEvaluationError::TestAndRaiseArgumentUnsetError(1, 0, &arguments, "Search", &context);
    EXPECT_EQ(OnlyError(), "");
    QarDuvEvaluationError::TestAndRaiseArgumentUnsetError(2, 1, &arguments, "Search", &context);
    EXPECT_GE(OnlyError().SearchSubString("Argument 1 of \"Search\" isn't set."), 0);
}

// Throw comes back to the function, since the caller gets the exception raised after it. A careful
// relation therefore ends up with two errors, one made here and one for the exception. With
// CatchEvaluationError(0) the same tree neither throws nor records.
TEST(EvaluationError, IsDroppedForARelationThatDoesNotCare)
{
    const auto fail = +[](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext* context) {
        QarDuvEvaluationError(context, "recorded").Throw();
        QarZebRaiseExc::RaiseInvalidType();
    };
    const QarIZebTerm_var sum = Sum(Call(Operator("fail", fail), {Constant(0.0), Constant(0.0)}), Constant(1.0));
    const QarVar<TestRelation> relation = QarMake<TestRelation>("Volume");
    const QarErrorScope scope(QarErrorScope::Forget);
    const TestRelationContext careful(relation);
    EXPECT_THROW(sum->Eval(&careful), QarZebInvalidType::ThrowSmartPtr);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarDuvEvaluationError"), 2);

    QarDuvErrorManager::Instance()->ErrorSettle("QarJUXError", QarErrorScope::Forget);
    relation->CatchEvaluationError(0);
    const TestRelationContext careless(relation);
    EXPECT_NO_THROW(sum->Eval(&careless));
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 0);
}

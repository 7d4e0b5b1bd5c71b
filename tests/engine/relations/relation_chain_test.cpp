/*
 * Nets and chains of sum relations are changed at one end, and the value at the other end is
 * checked along with the number of evaluations. One test has paths that double at each level, the
 * other a long chain that also goes through undo, redo and the removal of its first relation.
 * Names stay empty, since the tests reach the objects through the handles that they keep.
 */
#include "QarDocumentServices.h"
#include "RandomSeries.h"
#include "SumRelation.h"

#include <cmath>
#include <vector>

// Many relations that lead to each other.

namespace
{
class RelationChain : public testing::Test
{
  protected:
    ~RelationChain() override { QarDocumentServices::Remove(document_); }
    QarIZebParm_var Length(double value = 0) { return MakeLength(*document_, "", value); }
    QarIZebRelation_var Sum(std::initializer_list<QarIZebParm_var> inputs, const QarIZebParm_var& output)
    {
        return MakeSum(*document_, "", inputs, output);
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};
} // namespace

TEST_F(RelationChain, EachRelationRunsOnceHoweverManyWaysLeadToIt)
{
    constexpr int levels = 48;
    const QarIZebParm_var first = Length(1);
    QarIZebParm_var last = first;
    for (int i = 0; i < levels; ++i) {
        const QarIZebParm_var left = Length(), right = Length(), joined = Length();
        // The sum of both branches is activated before the two that feed it, so the order of
        // activation isn't the order of flow. Each level doubles the value: joined is twice last.
        for (const QarIZebRelation_var& sum : {Sum({left, right}, joined), Sum({last}, left), Sum({last}, right)})
            sum->Activate();
        last = joined;
    }
    SumRelation::TakeEvaluations();
    first->Valuate(3.0);
    // There are 2^48 ways through the net, yet 3 * 48 = 144 evaluations have to do. The value 3 *
    // 2^48 is still exact as a double.
    EXPECT_EQ(ValueOf(last), 3 * std::exp2(levels));
    EXPECT_EQ(SumRelation::TakeEvaluations(), 3 * levels);
}

// Enough to overflow the stack if anything recursed. QAR_LONG_TESTS makes them longer.
TEST_F(RelationChain, MayHaveAnyLength)
{
    const int length = AreTestsLong() ? 100000 : 2000;
    for (const bool isFromEnd : {false, true}) {
        std::vector<QarIZebParm_var> parameters{Length(1)};
        std::vector<QarIZebRelation_var> relations;
        for (int i = 0; i < length; ++i) {
            parameters.push_back(Length());
            relations.push_back(Sum({parameters[i]}, parameters[i + 1]));
        }
        // From the end, relations become active before their input has its value, and activating
        // the first one has to carry the 1 through the whole chain.
        for (int i = 0; i < length; ++i) relations[isFromEnd ? length - 1 - i : i]->Activate();
        EXPECT_EQ(ValueOf(parameters.back()), 1);

        document_->EnableUndo(1);
        SumRelation::TakeEvaluations();
        parameters[0]->Valuate(2.0);
        EXPECT_EQ(ValueOf(parameters.back()), 2);
        EXPECT_EQ(SumRelation::TakeEvaluations(), length);
        document_->CloseUndoStep();
        document_->Undo();
        EXPECT_EQ(ValueOf(parameters.back()), 1);
        document_->Redo();
        EXPECT_EQ(ValueOf(parameters.back()), 2);

        const QarISpecObject_var first = relations[0];
        // Without its relation the second parameter can be set by hand. Removal and new value
        // belong to one step, so a single Undo restores the relation too, and the first parameter
        // drives the chain again.
        first->Remove(first);
        parameters[1]->Valuate(3.0);
        EXPECT_EQ(ValueOf(parameters.back()), 3);
        document_->CloseUndoStep();
        document_->Undo();
        parameters[0]->Valuate(4.0);
        EXPECT_EQ(ValueOf(parameters.back()), 4);
        EXPECT_EQ(document_->Update(), S_OK);
        document_->EnableUndo(0);
    }
}

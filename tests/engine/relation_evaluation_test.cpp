/*
 * Checks that an active sum recomputes its output inside the call that changes an input, and that
 * a switched-off sum leaves the output alone. The fixture makes one document per test and removes
 * it at the end.
 */
#include "QarDocumentServices.h"
#include "SumRelation.h"

#include <gtest/gtest.h>

namespace
{
class RelationEvaluation : public testing::Test
{
  protected:
    ~RelationEvaluation() override { QarDocumentServices::Remove(document_); }
    QarIZebParm_var Length(const char* name, double value = 0) { return MakeLength(*document_, name, value); }
    QarIZebRelation_var Sum(std::initializer_list<QarIZebParm_var> inputs, const QarIZebParm_var& output)
    {
        const QarIZebRelation_var sum = MakeSum(*document_, "Sum", inputs, output);
        sum->Activate();
        return sum;
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};
} // namespace

TEST_F(RelationEvaluation, AnOutputFollowsTheInputsBeforeTheCallReturns)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b", 2), c = Length("c");
    const QarIZebRelation_var sum = Sum({a, b}, c);
    EXPECT_EQ(ValueOf(c), 3);
    a->Valuate(5.0);
    EXPECT_EQ(ValueOf(c), 7);
    // From here a is 6, but c keeps 5 + 2 = 7.
    sum->Desactivate();
    a->Valuate(6.0);
    EXPECT_EQ(ValueOf(c), 7);
}

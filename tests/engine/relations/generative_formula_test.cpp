#include "KnownDocument.h"
#include "QarErrorScope.h"
#include "QarZebRelationFactory.h"

#include <gtest/gtest.h>

// Loops and scripts give objects to formulas under names of their own.

namespace
{
class GenerativeFormula : public testing::Test
{
  public:
    QarIZebRelation_var MakeForLoop(const char* body, QarZeb::Boolean named)
    {
        const QarListValQarBaseUnknown_var inputs{given};
        return QarCast<QarZebRelationFactory>(factory)->CreateFormulaWithArgsLoopInput(
            "", "", "", output, &candidates, body, &inputs, names, document.Get().GetLiteralsRoot(), named);
    }
    QarIZebRelation_var MakeForScript(const char* body, QarZeb::Boolean named)
    {
        const QarListValQarISpecObject_var inputs{given};
        return QarCast<QarZebRelationFactory>(factory)->CreateFormulaWithArgsVBScript(
            "", "", "", output, &candidates, body, inputs, names, document.Get().GetLiteralsRoot(), named);
    }

  protected:
    KnownDocument document;
    QarIZebParm_var width = document.AddReal("width", 1), given = document.AddReal("depth", 2),
                    output = document.AddReal("sum", 0);
    const QarErrorScope errors{QarErrorScope::Forget};

  private:
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    QarListValQarBaseUnknown_var candidates{width};
    const QarListValQarUnicodeString names{"the input"};
};
} // namespace

TEST_F(GenerativeFormula, FollowsWhatItWasGiven)
{
    const struct {
        const char* body;
        QarZeb::Boolean named;
    } cases[] = {{"width + `the input`", QarZeb::True}, {"a1 + `the input`", QarZeb::False}};
    for (const auto& row : cases)
        for (const auto make : {&GenerativeFormula::MakeForLoop, &GenerativeFormula::MakeForScript}) {
            given->Valuate(2.0);
            const QarIZebRelation_var formula = (this->*make)(row.body, row.named);
            ASSERT_TRUE(formula) << row.body;
            EXPECT_EQ(formula->Show(), "width + depth");
            EXPECT_EQ(ValueOf(output), 3);
            given->Valuate(5.0);
            EXPECT_EQ(ValueOf(output), 6);
            formula->Desactivate();
        }
}

TEST_F(GenerativeFormula, IsEmptyOrMissingWhenItsTextDoesNotParse)
{
    for (const auto make : {&GenerativeFormula::MakeForLoop, &GenerativeFormula::MakeForScript}) {
        EXPECT_FALSE((this->*make)("a1 + missing", QarZeb::False));
        const QarIZebRelation_var formula = (this->*make)("width + missing", QarZeb::True);
        ASSERT_TRUE(formula);
        EXPECT_EQ(formula->Show(), "");
        ASSERT_EQ(formula->Parameters()->Size(), 1);
        EXPECT_EQ((*formula->Parameters())[1], output);
        formula->Desactivate();
    }
}

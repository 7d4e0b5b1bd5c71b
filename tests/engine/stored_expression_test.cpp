/*
 * Checks that the texts of an expression live on its feature and not in the object that gives
 * access to them. TextsOf() fetches that object, and the tests read the texts back through a
 * second one, through a copy of the feature or after the feature is gone. The version of the
 * language is stored along with the body, and Variable changes the environment the engine starts
 * with to show which version is written and which is read.
 */
#include "QarContainerLog.h"
#include "QarISpecAttribute.h"
#include "QarIZebEvaluator.h"
#include "QarIZebInst.h"
#include "QarIZebSpecImpl.h"
#include "QarZebEngine.h"
#include "QarZebExpressionBase.h"
#include "QarZebExpressionFeat.h"
#include "QarZebSpecKeys.h"
#include "QarZebUsrFactory.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace
{
QarVar<QarZebExpressionBase> TextsOf(const QarISpecObject_var& feature)
{
    return QarCast<QarZebExpressionBase>(QarIZebSpecImpl_var(feature)->GetImpl(1));
}

// Starts the engine anew, as it was before at the end.
class Variable
{
  public:
    Variable(const char* name, const char* value) : name_(name)
    {
        setenv(name, value, 1);
        // The variable must be set before the engine starts, or the new value wouldn't count.
        QarZebEngine::Init(NULL_var);
    }
    // A copy would unset the variable at its own end, while the first object still needs it.
    Variable(const Variable&) = delete;
    Variable& operator=(const Variable&) = delete;
    ~Variable()
    {
        unsetenv(name_);
        QarZebEngine::Init(NULL_var);
    }

  private:
    // Only the pointer is kept, so the name must outlive this object, as a literal does.
    const char* name_;
};
} // namespace

TEST(StoredExpression, KeepsItsTextsOnTheFeature)
{
    const QarISpecObject_var feature = MakeStored("Check", nullptr, "Check.1");
    const auto& changes =
        QarCast<QarContainerLog>(QarIZebMorlanObjectFinder_var(TestContainer())->GetImpl())->Entries();
    // The container may already have entries, so the new ones are counted from here.
    const std::size_t before = changes.size();
    const QarVar<QarZebExpressionBase> texts = TextsOf(feature);
    EXPECT_EQ(texts->GetName(), "Check.1");
    texts->SetParam("(x : #In #Real)");
    texts->SetBody("x > 1");
    // Uses the highest bit, which must survive being stored.
    texts->SetOpened(0x80000001);
    texts->SetName("Thick enough");
    texts->SetComment("why");

    // The copy has a feature of its own, so its texts can come only from what was stored.
    const QarVar<QarZebExpressionBase> copy = TextsOf(feature->Instanciate("", TestContainer()));
    EXPECT_EQ(copy->GetParam(), "(x : #In #Real)");
    EXPECT_EQ(copy->GetBody(), "x > 1");
    EXPECT_EQ(copy->GetOpened(), 0x80000001);
    EXPECT_EQ(copy->GetComment(), "why");
    EXPECT_EQ(texts->GetName(), "Thick enough");
    EXPECT_TRUE(texts->GetType() == QarZebContext::ConstraintType);

    // Of the five setters only those for the name and the comment leave an entry, in the order
    // they were called. Making the copy adds none.
    ASSERT_EQ(changes.size(), before + 2);
    EXPECT_EQ(changes[before].label, "QarZebNaming::SetNameInternal");
    EXPECT_EQ(changes[before + 1].label, "QarZebExpressionSpec::SetCommentInternal");
    EXPECT_TRUE(changes[before + 1].object == feature);

    feature->Remove(feature);
    // The object outlives its feature. It then reads as empty with version 1, and the write below
    // must do no harm.
    EXPECT_EQ(texts->GetBody(), "");
    EXPECT_EQ(texts->GetParserVersion(), 1);
    texts->SetBody("x > 2");
}

TEST(StoredExpression, KnowsTheLanguageOfItsBody)
{
    const QarVar<QarZebExpressionBase> old = TextsOf(MakeStored("Program", nullptr, "")),
                                       current = TextsOf(MakeStored("Program", nullptr, ""));
    // Even an empty body is stamped with the current version, 4. The other feature never got a
    // body and counts as version 1.
    current->SetBody("");
    EXPECT_EQ(old->GetParserVersion(), 1);
    EXPECT_EQ(current->GetParserVersion(), 4);
    {
        const Variable version("ZEB_PARSER_VERSION", "2");
        // Stamped with 2 while the variable is set. The number is stored, so it is still 2 after
        // the block, and the 4 of the other feature doesn't move.
        old->SetBody("");
        EXPECT_EQ(current->GetParserVersion(), 4);
    }
    EXPECT_EQ(old->GetParserVersion(), 2);
    // Overrides the stored version when it is read: the same feature goes from 2 to 4 without a
    // new body.
    const Variable forced("ZEB_FORCE_LAST_PARSER_VERSION", "1");
    EXPECT_EQ(old->GetParserVersion(), 4);
}

TEST(StoredExpression, IsEvaluatedFromItsFeature)
{
    QAR_EXTENSION(QarZebExpressionFeat, "TestStoredFormula");
    const QarISpecObject_var feature = MakeStored("TestStoredFormula", "Expression", "f");
    // The feature starts without these attributes, and the texts have nowhere to go until they are
    // added.
    for (const char* text : {QARZEB_SPECATTR_comment, QARZEB_SPECATTR_param, QARZEB_SPECATTR_body})
        feature->AddAttribute(text, TCText);
    feature->AddAttribute(QARZEB_SPECATTR_opened, TCInteger);
    const QarIZebExpression_var formula = feature;
    formula->SetBody("(x : #In #Real) : #Real", "2*x");
    EXPECT_EQ(TextsOf(feature)->GetBody(), "2*x");
    const QarIZebEvaluator_var evaluator = formula;
    // The pushed value becomes x, so the result is 2 * 21 = 42.
    evaluator->Push(QarZebUsrFactory::Current()->CreateReal("", 21));
    evaluator->Evaluate(nullptr);
    EXPECT_EQ(evaluator->Result()->Value()->AsReal(), 42);
}

/*
 * The tests count how often relations are evaluated, and when, during changes, builds and document
 * updates. TakeEvaluations reads the count and resets it, so it has to be called before the step
 * that a test measures. Failures and redraws arrive at an extension of the part that the engine
 * creates itself; its results are therefore static, and it answers only while the fixture has
 * switched it on. A synchronous relation follows its inputs as they change, an asynchronous one
 * waits for a build or an update.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIBuild.h"
#include "QarIMfSynchroFailureReportMng.h"
#include "QarIRedrawEvent.h"
#include "QarISpecUpdate.h"
#include "QarMetaClass.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "QarZebRelExpBuildNew.h"
#include "QarZebValueServices.h"
#include "SumRelation.h"

#include <gtest/gtest.h>

namespace
{
// Hears of failures and of what is shown anew, while a test wants to know.
class TestListeningPart : public virtual QarIMfSynchroFailureReportMng, public virtual QarIRedrawEvent
{
    QAR_CLASS(TestListeningPart, QarBaseUnknown, QarIMfSynchroFailureReportMng, QarIRedrawEvent)
  public:
    void ReportFailure(const QarUnicodeString& text, const QarISpecObject_var& feature) override
    {
        failures.push_back(feature->GetName() + "> " + text);
    }
    void Redraw() override { ++redrawn; }
    void RedrawChildren() override {}
    void RedrawRemoval() override {}

    static inline bool isListening = false;
    static inline int redrawn = 0;
    static inline std::vector<QarUnicodeString> failures;
};
QAR_EXTENSION(TestListeningPart, "MechanicalPart");
const auto isListening = [](const QarBaseUnknown_var&) { return static_cast<int>(TestListeningPart::isListening); };
QAR_CONDITION(TestListeningPart, QarIMfSynchroFailureReportMng, isListening);
QAR_CONDITION(TestListeningPart, QarIRedrawEvent, isListening);

// Takes no negative numbers.
class TestDistance : public SumRelation
{
    QAR_CLASS(TestDistance, SumRelation)
  public:
    static constexpr const char* lateType = "TestDistance";

    QarZeb::Boolean Evaluate() override
    {
        // Lists count from 1, so this is the first input. The message has two lines, which the
        // report has to join to one, as "No distance.: It is negative."
        if (ValueOf((*InParameters())[1]) < 0)
            QarDuvEvaluationError(QarIZebNaming_var(this), "No distance.\nIt is negative.").Throw();
        return SumRelation::Evaluate();
    }
};
QAR_EXTENSION(TestDistance, TestDistance::lateType);

// Notes at each build whether that is to evaluate.
class TestWatchedSum : public SumRelation
{
    QAR_CLASS(TestWatchedSum, SumRelation)
  public:
    static constexpr const char* lateType = "TestWatchedSum";
};
QAR_EXTENSION(TestWatchedSum, TestWatchedSum::lateType);

// Replaces the build for relations of the type TestWatchedSum alone, and leaves the work to the
// usual one.
class TestWatchedBuild : public QarZebRelExpBuildNew
{
    QAR_CLASS(TestWatchedBuild, QarZebRelExpBuildNew, QarIBuild)
  public:
    HRESULT Build() override
    {
        // Noted first, so that the answer is the one that holds when the build begins.
        asked.push_back(QarZebRelation_var(GetImpl(0))->EvaluateDuringUpdate());
        return QarZebRelExpBuildNew::Build();
    }

    static inline std::vector<bool> asked;
};
QAR_EXTENSION(TestWatchedBuild, TestWatchedSum::lateType);

class RelationBuild : public testing::Test
{
  protected:
    RelationBuild()
    {
        // The document exists by now, as members are initialised before this body, so its creation
        // is not heard.
        TestListeningPart::isListening = true;
        TestListeningPart::failures.clear();
    }
    ~RelationBuild() override
    {
        // Switched off first, so that removing the document isn't heard either.
        TestListeningPart::isListening = false;
        QarDocumentServices::Remove(document_);
    }

    QarIZebParm_var Length(const char* name, double value = 0) { return MakeLength(*document_, name, value); }
    QarIZebRelation_var Active(const QarIZebRelation_var& relation)
    {
        // Activation evaluates the relation, and taking the count afterwards makes the tests start
        // from zero.
        relation->Activate();
        SumRelation::TakeEvaluations();
        return relation;
    }
    static void Build(const QarIZebRelation_var& relation) { EXPECT_EQ(QarIBuild_var(relation)->Build(), S_OK); }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};
} // namespace

TEST_F(RelationBuild, OnlyWhatIsDueIsEvaluatedButAllIsShownAnew)
{
    const QarIZebParm_var a = Length("a", 1);
    const QarISpecObject_var box = QarStartUps::Declare("TestBoxFeature", nullptr)
                                       ->Instanciate("Box", QarIContainer_var(document_->Containers().front()));
    const auto take = [](const QarIZebRelation_var& relation) {
        TestListeningPart::redrawn = 0;
        Build(relation);
        return std::pair(SumRelation::TakeEvaluations(), TestListeningPart::redrawn > 0);
    };
    const QarIZebRelation_var plain = Active(MakeSum(*document_, "Plain", {a}, Length("b")));
    // Synchronous and up to date, the relation is redrawn without being evaluated. Once
    // asynchronous it is evaluated by the build, and once inactive neither happens.
    EXPECT_EQ(take(plain), std::pair(0, true));
    plain->SetSynchronous(QarZeb::False);
    EXPECT_EQ(take(plain), std::pair(1, true));
    plain->Desactivate();
    SumRelation::TakeEvaluations();
    EXPECT_EQ(take(plain), std::pair(0, false));

    QarIZebParm_var behind;
    QarZebRelation::ParameterFromSpec(box, behind);
    const QarIZebRelation_var withFeature = Active(MakeSum(*document_, "WithFeature", {a, behind}, Length("c")));
    // With a feature among the inputs, even a synchronous relation is evaluated at each build.
    EXPECT_EQ(take(withFeature), std::pair(1, true));
    EXPECT_EQ(take(withFeature), std::pair(1, true)) << "the feature may have changed";
}

TEST_F(RelationBuild, AChangedInputLeadsToOneEvaluation)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b");
    const QarIZebRelation_var sum = Active(MakeSum(*document_, "Sum", {a}, b));
    a->Valuate(2.0);
    // The change itself has led to the evaluation, and the update further down adds none.
    EXPECT_EQ(SumRelation::TakeEvaluations(), 1);
    EXPECT_EQ(ValueOf(b), 2);
    EXPECT_TRUE(QarISpecObject_var(sum)->IsUpToDate());
    EXPECT_EQ(document_->Update(), S_OK);
    EXPECT_EQ(SumRelation::TakeEvaluations(), 0);
}

TEST_F(RelationBuild, IsLeftToARelationThatFollowsItsInputByItself)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b"), c = Length("c");
    const QarIZebRelation_var first = Active(MakeSum(*document_, "First", {a}, b)),
                              next = Active(MakeSum(*document_, "Next", {b}, c, TestWatchedSum::lateType));
    // First always waits for the update. A synchronous Next then runs as soon as b changes, and
    // its own build has nothing to evaluate; an asynchronous one runs in its build. Either way
    // there are two evaluations, one for each relation.
    for (const bool isSynchronous : {true, false}) {
        next->SetSynchronous(isSynchronous ? QarZeb::True : QarZeb::False);
        first->SetSynchronous(QarZeb::False);
        // Settles what changing the modes has left due, so that it isn't counted.
        document_->Update();
        SumRelation::TakeEvaluations();
        TestWatchedBuild::asked.clear();
        // The input becomes 2 and then 3, so it really changes in each turn. Sums of a single
        // input pass it on to c as it is.
        a->Valuate(ValueOf(a) + 1);
        document_->Update();
        EXPECT_EQ(ValueOf(c), ValueOf(a));
        EXPECT_EQ(SumRelation::TakeEvaluations(), 2) << "each once";
        EXPECT_EQ(TestWatchedBuild::asked, std::vector{!isSynchronous});
    }
}

TEST_F(RelationBuild, AFailureIsToldOnceAndOnOneLine)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b");
    const QarIZebRelation_var distance = Active(MakeSum(*document_, "Distance", {a}, b, TestDistance::lateType));
    distance->SetSynchronous(QarZeb::False);
    a->Valuate(-1.0);
    EXPECT_TRUE(TestListeningPart::failures.empty()) << "not evaluated yet";

    const QarErrorScope around(QarErrorScope::Forget);
    EXPECT_EQ(document_->Update(), S_OK);
    ASSERT_EQ(TestListeningPart::failures.size(), 1);
    EXPECT_STREQ(TestListeningPart::failures[0].CastToCharPtr(),
                 "Distance> The evaluation failed. Distance: No distance.: It is negative.");
    // The failure goes to the part and leaves no error in the manager. The next update, with the
    // input unchanged, doesn't tell it again.
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 0);
    EXPECT_EQ(document_->Update(), S_OK);
    EXPECT_EQ(TestListeningPart::failures.size(), 1);
}

// The relation evaluates again for the second output, and the first one stays as it is.
TEST_F(RelationBuild, AnUpdateLeavesNothingToBeUpdated)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b"), c = Length("c");
    const QarIZebRelation_var sum = MakeSum(*document_, "Sum", {a}, b);
    sum->Add(c, QarIZebArg::Out);
    sum->Activate();
    sum->SetSynchronous(QarZeb::False);
    document_->Update();
    // Only a is marked, and then b alone is updated, although the relation writes c too. The
    // document's update has to clear whatever marks that leaves.
    QarISpecObject_var(a)->SetUpToDate(0);
    QarISpecUpdate_var(b)->Update();
    document_->Update();
    for (const QarBaseUnknown_var& feature : QarListValQarBaseUnknown_var{a, b, c, sum})
        EXPECT_TRUE(QarISpecObject_var(feature)->IsUpToDate())
            << QarISpecObject_var(feature)->GetName().CastToCharPtr();
}

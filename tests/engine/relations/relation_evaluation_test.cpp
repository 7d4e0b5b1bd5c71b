/*
 * Builds networks of sum relations in a part document, changes an input and checks which outputs
 * have followed and how often the sums ran. The fixture supplies the document and helpers that
 * create lengths and activated sums. Synchronous relations must have run when Valuate returns;
 * asynchronous ones wait for the document's Update. Some tests act from change callbacks, while a
 * change is still spreading. SumRelation counts evaluations across relations, so a test empties
 * that count before the change it measures.
 */
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIOsmUpdate.h"
#include "QarIParmEvents.h"
#include "QarIRelationEvents.h"
#include "QarIZebEvaluator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "SumRelation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bitset>
#include <numeric>
#include <random>

#include <stdexcept>

namespace
{
// A sum that fails while its first input is negative and works again once it is not.
class FailingRelation : public SumRelation
{
    QAR_CLASS(FailingRelation, SumRelation)
  public:
    static constexpr const char* lateType = "TestFailing";
    QarZeb::Boolean Evaluate() override
    {
        // Parameter lists count from 1. Throwing before the base class runs leaves the output at
        // its earlier value.
        if (ValueOf((*InParameters())[1]) < 0) throw std::runtime_error("in another library");
        return SumRelation::Evaluate();
    }
};
QAR_EXTENSION(FailingRelation, FailingRelation::lateType);

class RelationEvaluation : public testing::Test
{
  protected:
    ~RelationEvaluation() override { QarDocumentServices::Remove(document_); }
    QarIZebParm_var Length(const char* name, double value = 0) { return MakeLength(*document_, name, value); }
    // Activating evaluates at once: with inputs 1 and 2 the output holds 3 when this returns.
    // MakeSum alone leaves the relation inactive.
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
    sum->Desactivate();
    a->Valuate(6.0);
    EXPECT_EQ(ValueOf(c), 7);
}

TEST_F(RelationEvaluation, OneThatReadsObjectsIsShownAfterItsUpdateAlsoWithFewerOfThem)
{
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    QarIZebParm_var first, second;
    QarZebRelation::ParameterFromSpec(factory->CreateParameterSet("first"), first);
    QarZebRelation::ParameterFromSpec(factory->CreateParameterSet("second"), second);
    const QarIZebRelation_var sum = Sum({first, second}, Length("a"));
    sum->Suppress(first);
    // The callback is a plain function pointer, so the lambda can capture nothing and counts in a
    // static. The separate assignment resets it when the test is repeated in one process.
    static int shown;
    shown = 0;
    const QarIRelationEvents_var events = sum;
    AddCallback(
        nullptr, sum, events->GetChangeVisuNotification(),
        +[](const char*, void*, QarNotification*, void*, int) { ++shown; });
    const QarISpecObject_var feature = sum;
    feature->SetUpToDate(0);
    feature->Update();
    EXPECT_GT(shown, 0);
}

// A reaction runs its program while a change is still being told.
TEST_F(RelationEvaluation, AProgramReadsWhatFollowsFromWhatItHasJustSet)
{
    const QarIZebParm_var event = Length("event"), a = Length("a"), b = Length("b"), c = Length("c"),
                          seen = Length("seen");
    Sum({a}, b);
    Sum({b, b}, c);
    const QarIZebExpressionFactory_var factory = QarParmDictionary::GetVolatileFactory();
    static QarIZebEvaluator_var program;
    // Setting a to 5 must bring b to 5 and c to 5 + 5 = 10 before the next line tests c > 9. If
    // the sums waited for the program to end, c would still be 0 and seen would stay 0.
    program = factory->CreateProgram("p", "", "(a : #Out Length, c : #In Length, seen : #Out Length) : VoidType",
                                     "a = 5m\nif c > 9m { seen = c }");
    int i = 0;
    for (const QarIZebParm_var& parameter : {a, c, seen}) program->Assign(i++, parameter);
    const auto react = [](const char*, void*, QarNotification*, void*, int) { program->Evaluate(nullptr); };
    AddCallback(nullptr, event, QarIParmEvents_var(event)->GetChangeValueNotification(), +react);

    SumRelation::TakeEvaluations();
    event->Valuate(1.0);
    EXPECT_EQ(ValueOf(seen), 10);
    // One run for b and one for c, although c's relation reads b twice.
    EXPECT_EQ(SumRelation::TakeEvaluations(), 2) << "not again afterwards";
    // The static would otherwise outlive the document that the fixture is about to remove.
    program = NULL_var;
}

TEST_F(RelationEvaluation, AFailureKeepsNoOtherFromRunning)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b"), c = Length("c"), d = Length("d");
    Sum({a}, b);
    MakeSum(*document_, "Failing", {a}, c, FailingRelation::lateType)->Activate();
    Sum({a}, d);
    const QarErrorScope failures(QarErrorScope::Forget);
    // The middle relation throws here, so c keeps the 1 from its activation while its neighbours
    // still deliver -1. It stays active, as the next change shows by setting c to 2.
    a->Valuate(-1.0);
    EXPECT_EQ(ValueOf(b), -1);
    EXPECT_EQ(ValueOf(c), 1);
    EXPECT_EQ(ValueOf(d), -1);
    a->Valuate(2.0);
    EXPECT_EQ(ValueOf(c), 2);
}

TEST_F(RelationEvaluation, AnAsynchronousRelationWaitsForTheUpdate)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b"), c = Length("c"), d = Length("d");
    Sum({a}, b);
    // Sum has evaluated the relation before it turns asynchronous, which is why c starts at 1.
    Sum({b}, c)->SetSynchronous(QarZeb::False);
    Sum({c}, d);
    a->Valuate(2.0);
    EXPECT_EQ(ValueOf(b), 2);
    EXPECT_EQ(ValueOf(c), 1);
    EXPECT_EQ(ValueOf(d), 1);
    EXPECT_EQ(document_->Update(), S_OK);
    EXPECT_EQ(ValueOf(c), 2);
    EXPECT_EQ(ValueOf(d), 2);
}

// Whatever the order in which they are switched on, relations are refused only for closing a loop, and each evaluates
// once after a change.
TEST_F(RelationEvaluation, RandomNetworksRunInTheirOrder)
{
    constexpr int count = 12;
    std::mt19937 random(5);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    for (int network = 0; network < 60; ++network) {
        SCOPED_TRACE(network);
        // Earlier networks stay active in the same document; a separate root keeps them out of
        // this network's count.
        const QarIZebParm_var root = Length("root", 1);
        std::vector<QarIZebParm_var> outputs(count);
        for (QarIZebParm_var& output : outputs) output = Length("output");
        std::vector<QarIZebRelation_var> relations(count);
        std::vector<std::bitset<count>> reads(count);
        for (int i = 0; i < count; ++i) {
            relations[i] = MakeSum(*document_, "Sum", {root}, outputs[i]);
            for (int inputs = below(3); inputs--;)
                if (const int from = below(count); !reads[i][from]) {
                    reads[i].set(from);
                    relations[i]->Add(outputs[from], QarIZebArg::In);
                }
        }
        std::vector<int> order(count);
        std::iota(order.begin(), order.end(), 0);
        std::ranges::shuffle(order, random);
        std::bitset<count> active;
        for (const int i : order) {
            // Collects the relations whose results lead to i through active ones. If i itself
            // turns up, activating it would close a loop. Say 0 is active and reads 1, and 1 reads
            // 0: for i = 1 the set starts as {0}, then gains 1 from reads[0], so relation 1 must
            // be refused.
            std::bitset<count> leading = reads[i] & active;
            // i is not active yet, so the mask above has dropped a relation that reads itself.
            if (reads[i][i]) leading.set(i);
            // A path without repeats has fewer than count steps, so count passes reach the whole
            // set.
            for (int step = 0; step < count; ++step)
                for (int j = 0; j < count; ++j)
                    if (leading[j] && j != i) leading |= reads[j] & (active | std::bitset<count>(1 << i));
            relations[i]->Activate();
            ASSERT_EQ(relations[i]->IsActivated(), !leading[i]) << i;
            active[i] = !leading[i];
        }
        SumRelation::TakeEvaluations();
        root->Valuate(2.0);
        EXPECT_EQ(SumRelation::TakeEvaluations(), static_cast<int>(active.count()));
    }
}

// The relation goes with its output.
TEST_F(RelationEvaluation, WhoIsShownAnOutputMayDeleteAnother)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b");
    static QarISpecObject_var other;
    other = Length("c");
    const QarIZebRelation_var sum = MakeSum(*document_, "Sum", {a}, b);
    sum->Add(other, QarIZebArg::Out);
    sum->Activate();
    const auto react = [](const char*, void*, QarNotification*, void*, int) {
        // Emptying other first makes a second notification do nothing, while the local handle
        // still refers to the object during Remove.
        if (const QarISpecObject_var deleted = std::exchange(other, NULL_var)) deleted->Remove(deleted);
    };
    AddCallback(nullptr, b, QarIParmEvents_var(b)->GetChangeVisuNotification(), +react);
    a->Valuate(2.0);
    EXPECT_EQ(ValueOf(b), 2);
    EXPECT_FALSE(b->Relation());
}

namespace
{
// Is no feature, but takes part in updates.
class Solid : public virtual QarIOsmUpdate
{
    QAR_CLASS(Solid, QarBaseUnknown, QarIOsmUpdate)
  public:
    int IsUpToDate() override { return isUpToDate; }
    void SetNotUpToDate() override { isUpToDate = 0; }

    int isUpToDate = 1;
};
} // namespace

TEST_F(RelationEvaluation, ObjectsTakePartInTheUpdateThatAreNoFeatures)
{
    const QarVar<Solid> solid = QarMake<Solid>();
    QarIZebParm_var reference;
    QarZebRelation::ParameterFromSpec(solid, reference);
    const QarIZebParm_var a = Length("a", 1), b = Length("b");

    const QarZebRelation_var reads = MakeSum(*document_, "Reads", {reference}, b);
    // Marks the relation itself, yet it is expected to count as up to date: the answer follows the
    // object it reads.
    QarISpecObject_var(reads)->SetUpToDate(0);
    EXPECT_TRUE(reads->RelationIsUpToDate());

    const QarIZebRelation_var writes = MakeSum(*document_, "Writes", {a}, reference);
    writes->SetSynchronous(QarZeb::False);
    writes->Activate();
    // Activation may have cleared the flag; setting it again ties the 0 below to the change of a.
    solid->isUpToDate = 1;
    a->Valuate(2.0);
    EXPECT_FALSE(solid->isUpToDate);
    EXPECT_FALSE(reads->RelationIsUpToDate());
}

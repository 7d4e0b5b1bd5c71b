/*
 * The tests drive an evaluation context by hand, as a relation would during its evaluation. Start
 * gives it the features of the previous run and a list for the present one; Ask, Keep and
 * UpdateAndKeep then go through them in order, and NoChange compares the two. TestMade features
 * choose by their name how their build ends, which provokes the failures, while TestPattern and
 * TestKeeper are relations with fixed answers. Errors collect in the shared error manager, so
 * tests that cause them open a scope that forgets them.
 */
#include "LifeCycleObject.h"
#include "OwnProcess.h"
#include "QarDuvErrorManager.h"
#include "QarError.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIBuild.h"
#include "QarIJuxPattern.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarMfVisuModes.h"
#include "QarZebContext.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprServices.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebUsrFactory.h"
#include "SumRelation.h"
#include "TestDocument.h"
#include "TestRelation.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace
{
// Its name tells what happens when it is built. Notes the display mode meanwhile.
class TestMade : public virtual QarIBuild
{
    QAR_CLASS(TestMade, QarBaseUnknown, QarIBuild)
  public:
    HRESULT Build() override
    {
        // Noted before anything can throw, so that it is there for builds that fail as well.
        displayMode = QarMfVisuModes::GetVisuEventsMode();
        const QarUnicodeString name = QarISpecObject_var(this)->GetName();
        if (name == "Stops") QarError::Throw(new QarZebStopEvaluationError(1));
        // Stops has thrown by now, Refuses fails by its result and other names succeed; only
        // Reported goes on.
        if (name != "Reported") return name == "Refuses" ? E_FAIL : S_OK;
        auto* error = (new QarError)->Setup("No place is left.", 0);
        // Marks the error as told already, so the context must not repeat its text.
        error->SetReported();
        QarError::Throw(error);
    }

    static inline int displayMode = -1;
};
QAR_EXTENSION(TestMade, "TestMade");

QarISpecObject_var Make(const char* name) { return MakeStored("TestMade", nullptr, name); }

// In mode 0 a failed feature is reported and the evaluation goes on; in mode 1 the failure stops
// it with an exception. The alias appears in the message of the latter.
class TestPattern : public TestRelation, public virtual QarIJuxPattern, public virtual QarIAlias
{
    QAR_CLASS(TestPattern, TestRelation, QarIJuxPattern, QarIAlias)
  public:
    explicit TestPattern(int mode) : TestRelation("Ribs"), mode_(mode) {}
    void SetAlias(const QarUnicodeString&) override {}
    QarUnicodeString GetAlias() const override { return "Ribs"; }
    HRESULT OfferParameter(const QarIZebParm_var&) override { return E_FAIL; }
    HRESULT GetMode(int& mode) override
    {
        mode = mode_;
        return S_OK;
    }

  private:
    int mode_;
};

class TestKeeper : public SumRelation
{
    QAR_CLASS(TestKeeper, SumRelation)
  public:
    explicit TestKeeper(QarZeb::Boolean keeps) : keeps_(keeps) {}
    // Notes what the context hands on. The answer decides whether that still counts as no change.
    QarZeb::Boolean Keep(const QarISpecObject_var& feature) override
    {
        kept.Append(feature);
        return keeps_;
    }

    QarListValQarISpecObject_var kept;

  private:
    QarZeb::Boolean keeps_;
};

std::string Errors()
{
    std::string text;
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
        text += error->ToString().CastToCharPtr() + std::string("|");
    return text;
}

constexpr auto expression = QarZebEvalContext::SourceExpression;
} // namespace

TEST(RelationContext, KnowsWhetherTheSameFeaturesAreKeptAgain)
{
    const QarISpecObject_var a = Make("a"), b = Make("b");
    const struct {
        const char* what;
        // Features in another order, fewer or more of them all count as a change. A later match
        // doesn't make up for an earlier difference: with a, b before and b, b now, the second
        // place fits but the first doesn't.
        QarListValQarBaseUnknown_var previous, kept;
        bool isSame;
    } cases[] = {
        {"none at all", {}, {}, true},
        {"the same", {a, b}, {a, b}, true},
        {"another order", {a, b}, {b, a}, false},
        {"fewer", {a, b}, {a}, false},
        {"the first one", {}, {a}, false},
        {"another, then the same", {a, b}, {b, b}, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        const QarZebEvalContextImpl context(QarMake<TestRelation>("Rule"), expression);
        EXPECT_FALSE(context.NoChange()) << "nothing to compare with";
        EXPECT_FALSE(context.Ask());
        QarListValQarBaseUnknown_var previous = row.previous, kept, other;
        context.Start(previous, kept);
        // A second Start has no effect: the context goes on with the lists of the first, and other
        // stays empty.
        context.Start(other, other);
        for (int i = 1; i <= row.kept.Size(); ++i) {
            // Ask looks at the place that the next Keep will fill, so it has to come first. Beyond
            // the previous list it gives null.
            EXPECT_EQ(context.Ask(), i <= previous.Size() ? previous[i] : QarBaseUnknown_var());
            context.Keep(row.kept[i]);
        }
        EXPECT_EQ(context.NoChange(), row.isSame);
        EXPECT_TRUE(kept == row.kept);
        EXPECT_EQ(other.Size(), 0);
    }
}

TEST(RelationContext, LeavesFurtherFeaturesToTheRelation)
{
    const QarISpecObject_var before = Make("before"), further = Make("further");
    for (const QarZeb::Boolean keeps : {QarZeb::True, QarZeb::False}) {
        const auto relation = QarMake<TestKeeper>(keeps);
        const QarZebEvalContextImpl context(relation, expression);
        QarListValQarBaseUnknown_var previous = {before}, kept;
        context.Start(previous, kept);
        // The first feature matches the record, and the relation isn't asked. The second lies
        // beyond it and goes to the relation, whose answer decides about NoChange; the list gets
        // both in either case.
        for (const QarISpecObject_var& feature : {before, further}) context.Keep(feature);
        EXPECT_TRUE(relation->kept == QarListValQarISpecObject_var({further}));
        EXPECT_EQ(kept.Size(), 2);
        EXPECT_EQ(context.NoChange(), keeps);
    }
}

TEST(RelationContext, OffersAFormulaTheFeatureThatItMadeBefore)
{
    const QarISpecObject_var before = Make("Hole.1"), other = Make("Hole.2"), gone = Make("Hole.3");
    const QarIZebRelation_var formula = QarMake<TestRelation>("Formula", QarZebContext::RelationExpFctType),
                              rule = QarMake<TestRelation>("Rule", QarZebContext::RelationExpPgType);
    LifeCycleObject_var(gone)->remove(0);
    const struct {
        const char* what;
        QarIZebRelation_var relation;
        // What the record has, what the output holds at first and what should be found. A feature
        // in the output wins over the record, a deleted one isn't offered, and a rule gets none at
        // all.
        QarISpecObject_var previous, held, found;
    } cases[] = {
        {"of the record", formula, before, NULL_var, before}, {"in the output", formula, before, other, other},
        {"deleted since", formula, gone, NULL_var, NULL_var}, {"nothing yet", formula, NULL_var, NULL_var, NULL_var},
        {"a rule", rule, before, NULL_var, NULL_var},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        const QarIZebParm_var output = QarZebUsrFactory::Current()->CreateObjectReference(row.held);
        if (!row.held) output->Unset();
        QarListValQarBaseUnknown_var previous, kept;
        if (row.previous) previous.Append(row.previous);
        const QarZebEvalContextImpl context(row.relation, expression);
        context.Start(previous, kept);
        // Starts with some feature, so that a call that finds nothing has to clear it.
        QarISpecObject_var found = Make("old");
        EXPECT_EQ(bool(context.TryToFindOutput(output, found)), bool(row.found));
        EXPECT_TRUE(found == row.found);
        EXPECT_TRUE(QarZebExprServices::ObjectIn(output) == row.found);
        if (!row.previous) continue;
        // The record has another feature in this place, so it no longer fits, and even a feature
        // that the output holds isn't offered.
        context.Keep(other);
        EXPECT_FALSE(context.TryToFindOutput(output, found)) << "the features are others this time";
    }
}

TEST(RelationContext, TellsWhenAFeatureCantBeUpdated)
{
    const auto relation = QarMake<TestRelation>("Rule"), silent = QarMake<TestRelation>("Rule");
    silent->CatchEvaluationError(0);
    const auto pattern = QarMake<TestPattern>(0);
    const struct {
        const char* what;
        QarIZebRelation_var relation;
        const char *feature, *errors;
    } cases[] = {
        {"works", relation, "Works", ""},
        {"fails", relation, "Refuses", "Line 3: An object could not be updated: Refuses could not be updated.|"},
        {"told already", relation, "Reported", "Line 3: An object could not be updated.|"},
        {"relation without errors", silent, "Refuses", ""},
        {"pattern", pattern, "Refuses",
         "The pattern could not update an object that it made. Refuses could not be updated.|"},
        {"no relation", NULL_var, "Refuses", "Line 3: An object could not be updated: Refuses could not be updated.|"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        // One scope for each row, or the errors of one would show in the next.
        const QarErrorScope scope(QarErrorScope::Forget);
        const QarZebEvalContextImpl context(row.relation, expression);
        // The number comes back at the start of the message, except for a pattern, which has a
        // text of its own.
        context.SetLineno(3);
        const QarISpecObject_var feature = Make(row.feature);
        QarListValQarBaseUnknown_var previous, kept;
        context.Start(previous, kept);
        context.UpdateAndKeep(feature);
        EXPECT_EQ(Errors(), row.errors);
        // A feature whose build fails is still kept, but not by a pattern.
        EXPECT_EQ(kept.Size(), row.relation == pattern ? 0 : 1);
    }
}

TEST(RelationContext, CanDoWithoutUpdateErrors)
{
    // The variable stays set for the whole process, so the test runs in one of its own, where
    // others don't see it.
    if (HasRunInOwnProcess()) return;
    setenv("NO_UPDATE_ERROR_SHOWN", "", 1);
    const QarErrorScope scope(QarErrorScope::Forget);
    QarZebEvalContextImpl(QarMake<TestPattern>(1), expression).UpdateAndKeep(Make("Refuses"));
    EXPECT_EQ(Errors(), "");
}

TEST(RelationContext, CanKeepPatternsFromStopping)
{
    if (HasRunInOwnProcess()) return;
    setenv("XW_RestoreM08FQ3Behaviour", "", 1);
    const QarErrorScope scope(QarErrorScope::Forget);
    // The failure that would otherwise stop a pattern of mode 1 with an exception becomes an error
    // in the manager.
    QarZebEvalContextImpl(QarMake<TestPattern>(1), expression).UpdateAndKeep(Make("Refuses"));
    EXPECT_EQ(Errors(),
              "The evaluation failed. Ribs\nThe pattern \"Ribs\" could not update the objects that it made.|");
}

TEST(RelationContext, DeletesWhatAPatternMadeEvenWhenThatStopsIt)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const QarISpecObject_var refuses = Make("Refuses"), stops = Make("Stops");
    // One feature fails by its result and the other throws the stop itself; both must reach the
    // caller as the same error.
    for (const QarISpecObject_var& feature : {refuses, stops}) {
        const auto evaluate = [&] {
            // Lives inside the lambda, so that it has been destroyed when the test asks whether
            // the feature is gone.
            const QarZebEvalContextImpl context(QarMake<TestPattern>(1), expression);
            context.UpdateAndKeep(feature);
        };
        EXPECT_THROW(evaluate(), QarZebStopEvaluationError::ThrowSmartPtr);
        EXPECT_TRUE(feature->IsNull());
    }
}

TEST(RelationContext, DeletesTemporaryFeaturesAtItsEnd)
{
    const QarISpecObject_var father = Make("Father"), child = AddChild(father, "parts", Make("Child")),
                             temporary = Make("Temporary"), placed = Make("Placed"), shape = Make("Shape");
    const QarISpecAttrAccess_var access = temporary;
    // Only a reference, so shape must not go when temporary is deleted.
    access->SetSpecObject(temporary->AddAttribute("Component", TCReference)->GetKey(), shape);
    {
        const QarZebEvalContextImpl context(NULL_var, expression);
        EXPECT_EQ(context.StoreAndUpdateTemporaryObject(NULL_var), E_FAIL);
        // A feature that has a father can't be taken as temporary and is turned down, yet it is up
        // to date afterwards.
        EXPECT_EQ(context.StoreAndUpdateTemporaryObject(child), E_FAIL);
        EXPECT_TRUE(child->IsUpToDate());
        // Storing a feature twice is allowed and must not upset the deletion at the end. The
        // feature placed gets a father only after it was stored, which saves it from being
        // deleted.
        for (const QarISpecObject_var& feature : {temporary, placed, temporary})
            EXPECT_EQ(context.StoreAndUpdateTemporaryObject(feature), S_OK);
        AddChild(father, "parts", placed);
        QarZebEvalContextImpl copy(context);
        copy = context;
        EXPECT_FALSE(temporary->IsNull()) << "copies delete nothing";
    }
    EXPECT_TRUE(temporary->IsNull());
    for (const QarISpecObject_var& feature : {child, placed, shape}) EXPECT_FALSE(feature->IsNull());
}

TEST(RelationContext, HoldsDisplayEventsBackWhileOnlyThatFeatureIsBuilt)
{
    constexpr int usual = 1, heldBack = 4, input = 1;
    QarMfVisuModes::SetVisuEventsMode(usual);
    const QarErrorScope scope(QarErrorScope::Forget);
    const struct {
        const char* what;
        int kind;
        bool isReady, isChild;
        // Events are held back during the build only if no input has to be built along with the
        // feature. A component doesn't count as such an input, even when it isn't up to date.
        int mode;
    } cases[] = {
        {"input up to date", TCReference, true, false, heldBack},
        {"input to be built", TCReference, false, false, usual},
        {"child as input to be built", TCReference, false, true, usual},
        {"component", TCComponent, false, true, heldBack},
    };
    for (const auto& row : cases) {
        // Refuses fails in its build, and the usual mode has to be back after that too.
        for (const char* name : {"Works", "Refuses"}) {
            SCOPED_TRACE(row.what);
            const QarISpecObject_var feature = Make(name), other = Make("Other"), below = Make("Below");
            const auto add = [](const QarISpecObject_var& owner, int kind, const QarISpecObject_var& value) {
                QarISpecAttrAccess_var(owner)->SetSpecObject(owner->AddAttribute("in", TCList, kind, input)->GetKey(),
                                                             value);
            };
            if (row.isChild) AddChild(feature, "parts", other);
            add(feature, row.kind, other);
            if (row.isReady) other->SetUpToDate(1);
            feature->SetUpToDate(0);
            QarZebEvalContextImpl(NULL_var, expression).UpdateAndKeep(feature);
            EXPECT_EQ(TestMade::displayMode, row.mode);
            EXPECT_EQ(QarMfVisuModes::GetVisuEventsMode(), usual);
        }
    }
}

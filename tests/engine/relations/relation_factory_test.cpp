/*
 * Checks what the relation factory makes, how its results are named and linked, and which errors
 * it raises when arguments are missing or lie in another document. Tests without special needs go
 * through Factory() to the test container; the others create a part document and remove it
 * themselves. The engine's start count is static, so the test that stops the engine also has to
 * start it again.
 */
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebExpression.h"
#include "QarIZebNaming.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebRelationFactory.h"
#include "QarZebInst.h"
#include "QarZebParm.h"
#include "QarZebRaiseExc.h"
#include "QarZebRelationFeatureFactory.h"
#include "TestDocument.h"
#include "TestFeature.h"

#include <functional>
#include <gtest/gtest.h>

namespace
{
QarIZebRelationFactory_var Factory() { return TestContainer(); }
} // namespace

TEST(RelationFactory, MakesAParameterForAValue)
{
    const auto parameter = [](const QarIZebInst_var& value) {
        return Factory()->CreateParameter("made", value, QarZeb::False);
    };
    const QarIZebParm_var real = parameter(QarMake<QarZebInst>(2.5));
    // The conversion gives null for a parameter that is no feature, so this tells a document
    // parameter from one held in memory.
    ASSERT_TRUE(QarISpecObject_var(real));
    EXPECT_EQ(real->Name(), "made");
    EXPECT_EQ(real->Value()->AsReal(), 2.5);

    const QarISpecObject_var shape = MakeFeature("TestShape", "Shape");
    const QarIZebParm_var pointer = parameter(QarMake<QarZebInst>(shape));
    ASSERT_TRUE(QarISpecObject_var(pointer));
    EXPECT_EQ(pointer->Value()->AsObject(), shape);

    // A null value yields a null parameter, not an exception.
    EXPECT_FALSE(parameter(NULL_var));
}

TEST(RelationFactory, MakesEmptySetsThatLieNowhereYet)
{
    // The sets are made while this table is filled, before the first check. CreateOptimizationSet
    // takes no name, so an empty one is expected.
    const struct {
        QarISpecObject_var set;
        const char *lateType, *name;
    } cases[] = {
        {Factory()->CreateParameterSet("sizes"), "ParameterSet", "sizes"},
        {Factory()->CreateRelationSet(""), "RelationSet", ""},
        {Factory()->CreateOptimizationSet(), "OptOptimizationSet", ""},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.lateType);
        ASSERT_TRUE(row.set);
        EXPECT_EQ(row.set->GetType(), row.lateType);
        EXPECT_EQ(row.set->GetName(), row.name);
        EXPECT_FALSE(row.set->GetFather());
        QarListValQarISpecObject_var children;
        QarIParmPublisher_var(row.set)->GetDirectChildren(nullptr, children);
        EXPECT_EQ(children.Size(), 0);
    }
}

// The user gets the same name whether the caller leaves it out or has guessed it.
TEST(RelationFactory, GivesRelationsTheNextNameOfTheirKind)
{
    // Numbering is expected to begin at 1, which relations made elsewhere in a shared container
    // could spoil.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIZebRelationFactory_var factory = document->Containers().front();
    // The rows depend on their order, since relations made earlier move the numbering on. Asking
    // for .2 when 2 is next counts as a guess and stores no own name; asking again, when 3 is
    // next, keeps the name. So does .03, which is spelt differently from .3 but still uses up 3:
    // the last row gets 4. Formula.4 is of another kind and does not push that to 5.
    const struct {
        const char *asked, *own, *shown;
    } cases[] = {
        {"", "", "Equivalent dimensions.1"},
        {"Equivalent dimensions.2", "", "Equivalent dimensions.2"},
        {"Equivalent dimensions.2", "Equivalent dimensions.2", "Equivalent dimensions.2"},
        {"Equivalent dimensions.03", "Equivalent dimensions.03", "Equivalent dimensions.03"},
        {"Formula.4", "Formula.4", "Formula.4"},
        {"sizes", "sizes", "sizes"},
        {"", "", "Equivalent dimensions.4"},
    };
    for (const auto& row : cases) {
        const QarISpecObject_var made = factory->CreateEquivalentDimensions(row.asked, "", "");
        EXPECT_EQ(made->GetName(), row.own);
        EXPECT_EQ(made->GetDisplayName(), row.shown);
    }
    QarDocumentServices::Remove(document);
}

TEST(RelationFactory, MakesEquivalentDimensionsThatDriveWhatTheyAreGiven)
{
    const QarIZebRelation_var relation = Factory()->CreateEquivalentDimensions("sizes", "why", "unused");
    EXPECT_EQ(relation->Comment(), "why");
    EXPECT_TRUE(relation->IsSynchronous());
    EXPECT_TRUE(relation->IsActivated());
    ASSERT_EQ(relation->Parameters()->Size(), 1);
    const QarIZebParm_var value = (*relation->InParameters())[1];
    EXPECT_EQ(value->Name(), "Value");
    EXPECT_EQ(value->Show(), "0mm");

    const QarIZebParm_var width = QarIZebParmFactory_var(TestContainer())->CreateLength("Width", 1);
    relation->Add(width, QarIZebArg::Out);
    relation->Activate();
    // Width reads 2 right after this call because the relation is synchronous.
    value->Valuate(2.0);
    EXPECT_EQ(width->Value()->AsReal(), 2);
}

TEST(RelationFactory, MarksParametersOfOneDocumentAsEqual)
{
    const auto make = [](const QarIContainer_var& container) {
        return QarIZebParmFactory_var(container)->CreateLength("Width", 1);
    };
    const QarIZebParm_var output = make(TestContainer()), input = make(TestContainer());
    const QarISpecAttrAccess_var access = output;
    QarDocument* other = QarDocumentServices::New("QarPart");
    // The refusal has to come before anything is stored, so output has no Equals key afterwards.
    EXPECT_THROW(Factory()->CreateEquality(output, make(other->Containers().front())), QarZebInvalidArg::ThrowSmartPtr);
    EXPECT_FALSE(access->GetKey("Equals"));
    QarDocumentServices::Remove(other);

    Factory()->CreateEquality(output, input);
    // The link is an attribute on the output that points to the input. Its key is looked up afresh
    // because it did not exist before.
    EXPECT_EQ(access->GetSpecObject(access->GetKey("Equals")), QarISpecObject_var(input));
}

TEST(RelationFactory, RefusesToRelateWhatIsntThere)
{
    const QarIZebParm_var width = QarIZebParmFactory_var(TestContainer())->CreateLength("Width", 1), none;
    // Has a value but is no feature of a document, so it is refused with the same exception as a
    // null handle.
    const QarIZebParm_var inMemory = QarMake<QarZebParm>(QarMake<QarZebInst>(1.5), "x", QarZeb::False);
    for (const QarZeb::Boolean named : {QarZeb::False, QarZeb::True})
        EXPECT_THROW(Factory()->CreateFormula("", "", "", none, nullptr, "1mm", NULL_var, named),
                     QarZebNullPtrAccess::ThrowSmartPtr);
    for (const QarIZebParm_var& other : {none, inMemory}) {
        EXPECT_THROW(Factory()->CreateEquality(width, other), QarZebNullPtrAccess::ThrowSmartPtr);
        EXPECT_THROW(Factory()->CreateEquality(other, width), QarZebNullPtrAccess::ThrowSmartPtr);
    }
}

TEST(RelationFactory, MakesNothingOnceItsDocumentIsClosed)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIZebRelationFactory_var factory = document->Containers().front();
    QarDocumentServices::Remove(document);
    // The factory handle outlives its document. Wrapping the calls in std::function lets ones with
    // different results share a list.
    for (const auto& make : std::initializer_list<std::function<void()>>{
             [&] { factory->CreateList(""); },
             [&] { factory->CreateParameterSet(""); },
             [&] { factory->CreateCheck("", "", "", nullptr, "true", NULL_var, QarZeb::True); },
             [&] { factory->CreateConstraint("", "", "", "true"); },
             [&] { factory->CreateDesignTable("", "", "", 1, 1); },
             [&] { factory->CreateReaction(); },
         })
        EXPECT_THROW(make(), QarZebNullPtrAccess::ThrowSmartPtr);
}

TEST(RelationFactory, StartsAndEndsTheEngine)
{
    // End has to come first: the count drops to 0, then Init brings it back to 1 and leaves the
    // engine started for tests that run later.
    Factory()->End();
    EXPECT_EQ(QarZebRelationFeatureFactory::nbinit_, 0);
    Factory()->Init();
    EXPECT_EQ(QarZebRelationFeatureFactory::nbinit_, 1);
}

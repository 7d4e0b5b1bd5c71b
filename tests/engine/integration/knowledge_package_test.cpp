/*
 * Checks the objects of a document through the types of the package "Pellam": which type an object
 * reports, which types it supports, what its attributes allow, and how far Solve on a set reaches.
 * The test of a check runs its questions again after a restart of the engine. The tests of sets
 * use KnownSets, append features marked as not up to date, and look at which of them Solve has
 * updated.
 */
#include "KnownDocument.h"
#include "QarGlobalFunctions.h"
#include "QarIAttributesDescription.h"
#include "QarIInstance.h"
#include "QarIParmPublisher.h"
#include "QarISpecUpdate.h"
#include "QarITypeDictionary.h"
#include "QarIValue.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSolve.h"
#include "QarParmDictionary.h"
#include "QarZebEngine.h"
#include "QarZebSetting.h"
#include "QarZebSwitches.h"

#include <gtest/gtest.h>

#include <memory>

// The types under which texts and scripts know the objects of a document, and what their instances do.
namespace
{
QarIType_var Type(const char* name)
{
    QarIType_var type;
    QarGlobalFunctions::GetTypeDictionary()->LookupTypeInPackage(name, "Pellam", type);
    return type;
}
} // namespace

TEST(KnowledgePackage, TellsTheSameOfAnObjectAfterARestart)
{
    KnownDocument document;
    const QarIInstance_var check = document.AddCheck("1 < 2");
    // The check outlives the restart between the two passes. Types and attributes are fetched anew
    // inside the loop, so the second pass holds on to none from the first start.
    for (int start = 1; start <= 2; ++start) {
        const QarIType_var type = QarTake(check->Type());
        EXPECT_TRUE(type == Type("OrvelCheck"));
        EXPECT_EQ(type->UserName(), "Check");
        for (const char* name : {"OrvelCheck", "OrvelRelation", "OrvelRootRelation", "OrvelConnection", "OrvelFeature"})
            EXPECT_TRUE(QarTake(check->IsSupporting(Type(name)))) << name;
        EXPECT_TRUE(QarTake(check->IsSupporting(QarParmDictionary::FeatureType)));
        EXPECT_FALSE(QarTake(check->IsSupporting(Type("OrvelFormula"))));

        const QarIAttributesDescription_var attributes = type;
        // The search goes by the displayed name: "Active" finds the attribute whose own name is
        // "Activity". The caller owns the result.
        const std::unique_ptr<const QarAttributeInfos> active(attributes->FindByNLSName("Active"));
        ASSERT_TRUE(active) << "of a type above it";
        EXPECT_EQ(active->Name(), "Activity");
        const std::unique_ptr<const QarAttributeInfos> result(attributes->FindByName("Result"));
        EXPECT_FALSE(result->IsWritable());
        const QarIValue_var value = QarTake(check->GetValue("Result"));
        EXPECT_TRUE(value->AsBoolean());
        EXPECT_EQ(check->SetValue("Result", value), E_FAIL);

        // Init follows End in both passes, so the engine runs again when the document is destroyed
        // and the next test begins.
        QarZebEngine::End();
        QarZebEngine::Init(NULL_var);
    }
}

namespace
{
// A set at the top of the document, with another one inside.
struct KnownSets {
    explicit KnownSets(const char* type)
    {
        const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
        dictionary->InstanciateType(document.Get().Root(), "", type, top);
        dictionary->InstanciateType(top, "inner", type, inner);
    }
    // Not up to date.
    QarISpecObject_var AddTo(const QarIInstance_var& set, const QarISpecObject_var& feature) const
    {
        QarIParmPublisher_var(set)->Append(feature);
        feature->SetUpToDate(0);
        return feature;
    }

    // Declared before the sets, so that it is destroyed after the variables that refer to its
    // objects.
    KnownDocument document;
    QarIInstance_var top, inner;
};
} // namespace

TEST(KnowledgePackage, ParameterSetsAreSolvedWithAllThatTheyHold)
{
    const KnownSets sets("OrvelParameterSet");
    const QarIZebParmFactory_var factory = sets.document.Get().Containers().front();
    const QarISpecObject_var features[] = {sets.AddTo(sets.top, factory->CreateReal("a", 1)),
                                           sets.AddTo(sets.inner, factory->CreateReal("b", 1))};
    // One call on the outer set has to reach the feature in the inner set as well.
    EXPECT_EQ(QarIZebSolve_var(sets.top)->Solve(), S_OK);
    for (const QarISpecObject_var& feature : features) EXPECT_TRUE(feature->IsUpToDate());
    EXPECT_EQ(QarIValue_var(QarTake(sets.inner->GetValue("Name")))->AsString(), "inner") << "as seen from its father";
}

// Relations between parameters follow at once, unless nothing does.
TEST(KnowledgePackage, RelationSetsAreSolvedWithWhatHasNotFollowed)
{
    KnownSets sets("OrvelRelationSet");
    const QarIZebRelation_var follows = sets.document.AddCheck("1 < 2"), waits = sets.document.AddCheck("2 < 3");
    waits->SetSynchronous(QarZeb::False);
    const QarISpecObject_var first = sets.AddTo(sets.top, follows), second = sets.AddTo(sets.inner, waits);
    const QarIZebSolve_var solver = sets.top;
    EXPECT_EQ(solver->Solve(), S_OK);
    // The synchronous relation is left alone, although it is directly in the set, while the other
    // one is solved in the inner set.
    EXPECT_FALSE(first->IsUpToDate());
    EXPECT_TRUE(second->IsUpToDate());
    const QarZebSetting alone(QarZebNoPropag, 1);
    // With QarZebNoPropag at 1 the same call takes the synchronous relation too.
    EXPECT_EQ(solver->Solve(), S_OK);
    EXPECT_TRUE(first->IsUpToDate());
}

/*
 * Relations are built as sums over parameters, some of which stand for features, and are then
 * asked what they depend on and what they lead to. The fixture holds one document per test;
 * Feature makes a feature in it, and Standing turns that into the parameter that a relation takes
 * as an argument. One test follows a circle of relations, one reads semantic links as external
 * links, and one creates a placeholder from a type alone.
 */
#include "QarDocumentServices.h"
#include "QarIExternalLink.h"
#include "QarIExternalLinks.h"
#include "QarIRelationAnalyse.h"
#include "QarISpecAttribute.h"
#include "QarIStructureAnalyse.h"
#include "QarIZebFeature.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarUILevelManager.h"
#include "QarZebSpecKeys.h"
#include "SumRelation.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

namespace
{
// Of an object that is never within reach.
class TestLostLink : public virtual QarIZebKnowledgeMorlanLink
{
    QAR_CLASS(TestLostLink, QarBaseUnknown, QarIZebKnowledgeMorlanLink)
  public:
    // Both ways to the parameter fail, so what the test learns of the link must come from the
    // relation's side.
    HRESULT GetParameter(QarBaseUnknown_var&, int) override { return E_FAIL; }
    HRESULT GetHeldParameter(QarBaseUnknown_var&) override { return E_FAIL; }
    void SetListener(const QarIZebKnowledgeMorlanLinkListener_var&) override {}
};
// Ties the class to the late type, so that a feature declared with that type answers as a link.
QAR_EXTENSION(TestLostLink, "TestLostLink");

class RelationAnalysis : public testing::Test
{
  protected:
    ~RelationAnalysis() override { QarDocumentServices::Remove(document_); }

    QarISpecObject_var Feature(const char* name, const char* lateType = "TestSolid")
    {
        const QarIContainer_var container = document_->Containers().front();
        return QarStartUps::Declare(lateType, nullptr)->Instanciate(name, container);
    }
    static QarIZebParm_var Standing(const QarBaseUnknown_var& feature)
    {
        QarIZebParm_var parameter;
        QarZebRelation::ParameterFromSpec(feature, parameter);
        return parameter;
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};
} // namespace

TEST_F(RelationAnalysis, ListsFeaturesBehindTheParametersAndFollowsEachRelationOnce)
{
    const QarIZebParm_var length = MakeLength(*document_, "length", 1);
    const QarIZebRelation_var inner = MakeSum(*document_, "Inner", {Standing(Feature("a"))}, Standing(Feature("b")));
    const QarIZebRelation_var outer = MakeSum(*document_, "Outer", {length, Standing(inner)}, Standing(Feature("c")));
    // Closes a circle: Outer takes Inner, and Inner now takes Outer. An analysis that didn't note
    // which relations it has been through would never end.
    inner->Add(Standing(outer), QarIZebArg::In);

    const auto analyse = [&](unsigned mode, bool recursive) {
        QarListValQarBaseUnknown_var found;
        QarIRelationAnalyse_var(outer)->Analyse("QarISpecObject", found, mode, recursive);
        std::string names;
        for (const QarISpecObject_var feature : found) names += std::string(feature->GetName().CastToCharPtr()) + " ";
        return names;
    };
    const struct {
        // Mode 0 lists inputs, 1 outputs, 2 both and 3 nothing. Recursion goes on from the inputs:
        // Inner adds a and Outer, while b, the output of Inner, stays out even in mode 2. The
        // plain parameter length has no feature behind it and isn't listed.
        unsigned mode;
        bool recursive;
        const char* found;
    } cases[] = {
        {0, false, "Inner "},        {1, false, "c "}, {2, false, "Inner c "},        {3, false, ""},
        {0, true, "Inner a Outer "}, {1, true, "c "},  {2, true, "Inner a Outer c "},
    };
    for (const auto& row : cases) EXPECT_EQ(analyse(row.mode, row.recursive), row.found) << row.mode << row.recursive;

    QarListValQarBaseUnknown_var inputs, outputs;
    const QarIStructureAnalyse_var structure = outer;
    structure->ListInputs("QarISpecObject", inputs);
    structure->ListDirectOutputs("QarISpecObject", outputs);
    EXPECT_EQ(inputs, QarListValQarBaseUnknown_var{inner});
    EXPECT_EQ(outputs.Size(), 1);

    // The setting reaches beyond this document, so it is put back at the end.
    QarUILevelManager::SetHybridBody(0);
    EXPECT_EQ(analyse(2, true), "");
    QarUILevelManager::SetHybridBody(1);
}

TEST_F(RelationAnalysis, SemanticLinksAreExternalLinks)
{
    const QarIZebRelation_var relation = MakeSum(*document_, "Sum", {}, MakeLength(*document_, "length", 1));
    const QarISpecAttrAccess_var attributes = relation;
    QarListValQarBaseUnknown_var links;
    EXPECT_EQ(QarIExternalLinks_var(relation)->ListExternalLinks(links), S_OK);
    QarISpecObject_var(relation)->AddAttribute(QARZEB_SPECATTR_semlinks, TCList, TCComponent);
    // Both features go into the one list attribute, but only the second has the link interface,
    // hence a single external link below.
    attributes->SetSpecObject(QARZEB_SPECKEY_semlinks, Feature("Other"));
    attributes->SetSpecObject(QARZEB_SPECKEY_semlinks, Feature("Link", "TestLostLink"));
    EXPECT_EQ(QarIExternalLinks_var(relation)->ListExternalLinks(links), S_OK);
    ASSERT_EQ(links.Size(), 1);
    QarBaseUnknown* pointing = nullptr;
    EXPECT_EQ(QarIExternalLink_var(links[1])->GetPointingElement(&pointing), S_OK);
    EXPECT_EQ(QarTake(pointing), relation);
}

TEST_F(RelationAnalysis, APlaceholderHasTheTypeOfTheDeletedFeature)
{
    MakeFeature("TestHole", "Hole"); // declares the type
    const QarIZebType_var type = QarParmDictionary::FindType("TestHole");
    const QarIZebParmFactory_var factory = QarIContainer_var(document_->Containers().front());
    const QarIZebFeature_var placeholder = factory->CreateParm(type, "deleted");
    ASSERT_TRUE(placeholder);
    EXPECT_EQ(placeholder->GetType(), type);
}

/*
 * Checks when an upgrade makes a relation compute again. An extension on a feature type of the
 * test's own counts how often the relation asks for its configuration, which stands for an
 * evaluation, and how often that configuration is updated. Upgrades run with no context, with one
 * that asks to skip, and with an update that fails.
 */
#include "KnownDocument.h"
#include "QarIAlgorithmConfiguration.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIUpgrade.h"
#include "QarStartUps.h"

#include <gtest/gtest.h>

namespace
{
// Kept by the relations of this test only.
class TestConfiguration : public virtual QarIAlgorithmConfiguration
{
    QAR_CLASS(TestConfiguration, QarBaseUnknown, QarIAlgorithmConfiguration)
  public:
    HRESULT UpdateConfiguration() override
    {
        ++updates;
        return status;
    }
    HRESULT GetConfiguration(QarSoftwareConfiguration*& configuration, int& created) override
    {
        ++evaluations;
        configuration = nullptr;
        created = 0;
        return S_OK;
    }
    HRESULT StoreConfiguration() override { return S_OK; }

    static inline HRESULT status = S_OK;
    static inline int updates = 0, evaluations = 0;
};
QAR_EXTENSION(TestConfiguration, "TestConfiguredFormula");

class SkippingUpgrade : public virtual QarIUpgradeContext
{
    QAR_CLASS(SkippingUpgrade, QarBaseUnknown, QarIUpgradeContext)
  public:
    HRESULT GetOptions(int& options) override
    {
        options = Skip;
        return S_OK;
    }
};
} // namespace

TEST(RelationUpgrade, ComputesAnewWithPresentAlgorithms)
{
    KnownDocument document;
    const QarIZebParm_var a = document.AddLength("a", 1), b = document.AddLength("b", 0);
    const QarIContainer_var container = document.Get().Containers().front();
    const QarISpecObject_var feature =
        QarStartUps::Declare("TestConfiguredFormula", "RelationExpFct")->Instanciate("Old", container);
    document.Get().GetLiteralsRoot()->Append(feature);
    QarIParmRestore_var(feature)->Restore();
    const QarIZebRelationExp_var relation = feature;
    relation->Add(b, QarIZebArg::Out);
    QarListValQarBaseUnknown_var candidates{a};
    ASSERT_TRUE(relation->Modify(&candidates, "2*a", document.Get().GetLiteralsRoot(), QarZeb::True));
    relation->Activate();
    EXPECT_EQ(ValueOf(b), 2);
    // Settles the document first, so that no evaluation left over from the set-up is counted
    // below.
    document.Get().Update();

    const QarIUpgrade_var upgrade = relation;
    const auto evaluationsAfter = [&](QarIUpgradeContext* context) {
        // The count starts anew for each upgrade, while updates goes on counting over them.
        TestConfiguration::evaluations = 0;
        upgrade->Upgrade(context);
        document.Get().Update();
        return TestConfiguration::evaluations;
    };
    const auto skipping = QarMake<SkippingUpgrade>();
    EXPECT_EQ(evaluationsAfter(nullptr), 1);
    EXPECT_EQ(evaluationsAfter(skipping), 0);
    // Still 1 after two upgrades: the skipped one didn't touch the configuration.
    EXPECT_EQ(TestConfiguration::updates, 1);
    TestConfiguration::status = E_FAIL;
    // A configuration that couldn't be updated gives no reason to compute again.
    EXPECT_EQ(evaluationsAfter(nullptr), 0);
}

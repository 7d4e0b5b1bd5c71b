/*
 * Checks whether upgrading a relation makes the next update of its document compute it again. An
 * extension gives the formula an algorithm configuration that counts the calls of the engine, and
 * a context can ask the upgrade to skip. The counters and the status are static, so the test
 * reaches them without an instance.
 */
#include "KnownDocument.h"
#include "QarIAlgorithmConfiguration.h"
#include "QarIUpgrade.h"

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
    const QarIZebRelation_var relation = document.AddFormula("TestConfiguredFormula", b, "2*a");
    EXPECT_EQ(ValueOf(b), 2);
    // Settles what the creation left pending, so that the counts below come from the upgrades
    // alone.
    document.Get().Update();

    const QarIUpgrade_var upgrade = relation;
    const auto evaluationsAfter = [&](QarIUpgradeContext* context) {
        TestConfiguration::evaluations = 0;
        upgrade->Upgrade(context);
        document.Get().Update();
        return TestConfiguration::evaluations;
    };
    const auto skipping = QarMake<SkippingUpgrade>();
    EXPECT_EQ(evaluationsAfter(nullptr), 1);
    EXPECT_EQ(evaluationsAfter(skipping), 0);
    // One call in all, as this counter is never reset: the skipped upgrade updated no
    // configuration.
    EXPECT_EQ(TestConfiguration::updates, 1);
    // When the configuration can't be updated, the upgrade leaves the relation as computed, hence
    // 0 evaluations.
    TestConfiguration::status = E_FAIL;
    EXPECT_EQ(evaluationsAfter(nullptr), 0);
}

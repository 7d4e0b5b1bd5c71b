/*
 * Checks the product flag and the context that GetPDMContext tells for the root of a document.
 * TestPersistency extends "QarProduct" and answers from static states, so a test sets these first
 * and then compares the pair from HowIsKept. The states outlive a test. The tests that set
 * environment variables do so behind HasRunInOwnProcess.
 */
#include "OwnProcess.h"
#include "QarDocumentServices.h"
#include "QarIPrdPLMPersistency.h"
#include "QarJuxServices.h"
#include "QarZebSetting.h"
#include "QarZebUsrFactory.h"
#include "TestDataManagement.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <optional>

namespace
{
using VaultAnswer = std::optional<int>; // none: it can't be told
constexpr auto unknown = std::nullopt;

// An empty state becomes E_FAIL and leaves told untouched, so it can't be taken for a state of 0.
HRESULT Tell(const VaultAnswer& state, int& told)
{
    if (!state) return E_FAIL;
    told = *state;
    return S_OK;
}

class TestPersistency : public virtual QarIPrdPLMPersistency
{
    QAR_CLASS(TestPersistency, QarBaseUnknown, QarIPrdPLMPersistency)
  public:
    HRESULT GetProductState(int& state) override { return Tell(productState, state); }
    HRESULT GetVaultState(int& state) override { return Tell(vaultState, state); }
    static inline VaultAnswer productState, vaultState;
};
QAR_EXTENSION(TestPersistency, "QarProduct");

// Product flag and context.
using Kept = std::pair<int, int>;

Kept HowIsKept(const QarBaseUnknown_var& object, HRESULT expected = S_OK)
{
    // No expected pair has a -1, so an output that the call leaves unwritten shows up.
    int productFlag = -1, context = -1;
    EXPECT_EQ(QarJuxServices::GetPDMContext(object, productFlag, context), expected);
    return {productFlag, context};
}
} // namespace

TEST(DataManagement, TellsHowItKeepsAProduct)
{
    const QarDocument* product = QarDocumentServices::New("QarProduct");
    // Vault state 0 gives context 4 and 1 gives 5, while 2 gives 0. An unknown state spoils only
    // its own half: {unknown, 1} still has context 5, and {1, unknown} still has flag 1.
    const struct {
        VaultAnswer product, vault;
        Kept kept;
    } cases[] = {
        {1, 0, {1, 4}}, {1, 1, {1, 5}}, {2, 2, {0, 0}}, {unknown, 1, {0, 5}}, {1, unknown, {1, 0}},
    };
    for (const auto& row : cases) {
        TestPersistency::productState = row.product;
        TestPersistency::vaultState = row.vault;
        EXPECT_EQ(HowIsKept(product->Root()), row.kept);
    }
    // The product state is still 1 from the last row, hence flag 1 in both pairs. Under this
    // setting vault state 1 gives 50 instead of 5, but 0 still gives 4.
    const QarZebSetting known(MORLAN5::known, product);
    TestPersistency::vaultState = 1;
    EXPECT_EQ(HowIsKept(product->Root()), Kept(1, 50));
    TestPersistency::vaultState = 0;
    EXPECT_EQ(HowIsKept(product->Root()), Kept(1, 4));

    EXPECT_EQ(HowIsKept(QarDocumentServices::New("QarPart")->Root()), Kept(0, 0)) << "not managed";
    // Even when the call fails it writes both outputs, or the -1 of HowIsKept would come back.
    EXPECT_EQ(HowIsKept(QarZebUsrFactory::Current()->CreateReal("", 1), E_FAIL), Kept(0, 0)) << "in no document";
}

TEST(DataManagement, FilesHaveTheVersionOfTheEnvironment)
{
    if (HasRunInOwnProcess()) return;
    setenv("ZEB_KZM_VERSION", "7", 1);
    QarDocument* product = QarDocumentServices::New("QarProduct");
    EXPECT_EQ(HowIsKept(product->Root()), Kept(0, 0)) << "not saved yet";
    const TestFolder test;
    ASSERT_EQ(QarDocumentServices::SaveAs(product, test.Path("managed.qar")), S_OK);
    EXPECT_EQ(HowIsKept(product->Root()), Kept(0, 7));
    // A vault state that can be read goes before the environment: the context changes from 7 to 4.
    TestPersistency::vaultState = 0;
    EXPECT_EQ(HowIsKept(product->Root()), Kept(0, 4)) << "known otherwise";
}

TEST(DataManagement, TheEnvironmentCanMakeEachProductAManagedOne)
{
    if (HasRunInOwnProcess()) return;
    setenv("ZEB_KZMPRODUCT_EXPLOSED", "", 1);
    // State 2 gave flag 0 in the table above. The variable turns that into 1 for a product though
    // its text is empty, and leaves a part alone.
    TestPersistency::productState = 2;
    EXPECT_EQ(HowIsKept(QarDocumentServices::New("QarProduct")->Root()), Kept(1, 0));
    EXPECT_EQ(HowIsKept(QarDocumentServices::New("QarPart")->Root()), Kept(0, 0));
}

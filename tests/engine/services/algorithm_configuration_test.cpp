/*
 * Checks that CreateConfigRepositoryIfNecessary gives a relation exactly one more attribute, a
 * list of configurations, however often it is called.
 */
#include "MaAlgorithmConfiguration.h"
#include "QarISpecAttrKey.h"
#include "QarJuxServices.h"
#include "TestDocument.h"

#include <gtest/gtest.h>
#include <memory>

TEST(AlgorithmConfiguration, HasAnAttributeOnceItIsNeeded)
{
    const QarISpecObject_var relation = MakeStored("RelationExpPg", nullptr, "");
    const QarISpecAttrAccess_var access = relation;
    const auto attributes = [&] {
        return std::unique_ptr<QarListValQarBaseUnknown_var>(relation->ListAttributes())->Size();
    };
    const int before = attributes();
    // The first call adds the attribute and the second must find it, so the count grows by one and
    // not by two. The null object must pass without harm.
    QarJuxServices::CreateConfigRepositoryIfNecessary(relation);
    QarJuxServices::CreateConfigRepositoryIfNecessary(relation);
    QarJuxServices::CreateConfigRepositoryIfNecessary(NULL_var);
    EXPECT_EQ(attributes(), before + 1);
    const QarISpecAttrKey_var key = access->GetKey(MaAlgorithmConfiguration);
    ASSERT_TRUE(key);
    EXPECT_EQ(key->GetKind(), TCList);
    EXPECT_EQ(key->GetElementKind(), TCConfiguration);
}

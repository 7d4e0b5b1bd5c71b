/*
 * An extension of the type dictionary creates the type "Bolt" under FeatureType and adds it to the
 * package "UserDefinedType". The test loads the vocabulary with InitMethods, then expects to find
 * the type in that package and, by its name alone, as a kind of FeatureType.
 */
#include "QarAttributeInfos.h"
#include "QarGlobalFunctions.h"
#include "QarIType.h"
#include "QarITypeDictionary.h"
#include "QarITypeDictionaryDelegate.h"
#include "QarParmDictionary.h"
#include "QarZebMethodDictionary.h"

#include <gtest/gtest.h>

namespace
{
// Whoever keeps the types of the user.
class UserTypes : public virtual QarITypeDictionaryDelegate
{
    QAR_CLASS(UserTypes, QarBaseUnknown, QarITypeDictionaryDelegate)
  public:
    void LoadUserTypes() override
    {
        const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
        QarIType_var bolt;
        dictionary->CreateType("Bolt", "Bolt", QarIType_var(QarParmDictionary::FeatureType), bolt, {}, nullptr);
        EXPECT_EQ(dictionary->AddTypeToPackage(bolt, "UserDefinedType", 0), S_OK);
    }
};
QAR_EXTENSION(UserTypes, "QarZebTypeDictionary");
} // namespace

TEST(UserType, ComesWithTheVocabulary)
{
    // Has to come before the lookup; the test itself never calls LoadUserTypes.
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    QarIType_var bolt;
    QarGlobalFunctions::GetTypeDictionary()->LookupTypeInPackage("Bolt", "UserDefinedType", bolt);
    ASSERT_TRUE(bolt);
    EXPECT_TRUE(QarParmDictionary::FindType("Bolt")->IsaKindOf(QarParmDictionary::FeatureType));
}

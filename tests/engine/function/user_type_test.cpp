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
        QarIType_var rivet;
        dictionary->CreateType("Rivet", "Rivet", QarIType_var(QarParmDictionary::FeatureType), rivet, {}, nullptr);
        EXPECT_EQ(dictionary->AddTypeToPackage(rivet, "UserDefinedType", 0), S_OK);
    }
};
QAR_EXTENSION(UserTypes, "QarZebTypeDictionary");
} // namespace

TEST(UserType, ComesWithTheVocabulary)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods();
    QarIType_var rivet;
    QarGlobalFunctions::GetTypeDictionary()->LookupTypeInPackage("Rivet", "UserDefinedType", rivet);
    ASSERT_TRUE(rivet);
    EXPECT_TRUE(QarParmDictionary::FindType("Rivet")->IsaKindOf(QarParmDictionary::FeatureType));
}

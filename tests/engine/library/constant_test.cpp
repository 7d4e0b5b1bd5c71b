/*
 * Checks that the dictionary of built-in methods finds constants by name, with regard to case, and
 * that NULL is a constant without a value.
 */
#include "BuiltinCall.h"
#include "QarMathConstants.h"

TEST(Constants, AreFoundByTheirExactNames)
{
    auto& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    EXPECT_EQ(dictionary.FindConstant("PI")->Value()->AsReal(), QarPI);
    EXPECT_EQ(dictionary.FindConstant("E")->Value()->AsReal(), 2.71828);
    EXPECT_FALSE(dictionary.FindConstant("Pi"));
    for (const QarIZebParm_var constant : *dictionary.Constants())
        EXPECT_EQ(constant->Family(), "QarPackageMethodConstants");

    const QarIZebParm_var null = dictionary.FindConstant("NULL");
    EXPECT_EQ(null->Type(), QarZebContext::UndefinedType);
    EXPECT_FALSE(null->IsSet());
    // The value object exists even so, and just the object inside it is null.
    EXPECT_TRUE(null->Value() && !null->Value()->AsObject());
}

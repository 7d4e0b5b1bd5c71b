/*
 * Checks that TestDynamicAccess succeeds on a box without the Real attribute, writes 60 into that
 * attribute once it is there, and fails when the value isn't accepted or there is no object.
 */
#include "QarErrorScope.h"
#include "QarIParmManipulator.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "TestBox.h"

#include <gtest/gtest.h>

TEST(DynamicAccess, TestsAnObjectThatIsPreparedForIt)
{
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    const QarVar<TestBox> box = QarMake<TestBox>();
    box->AddAttribute("MonZebAMoiMaChereBooleen", values->CreateBoolean("", QarZeb::True));
    box->AddAttribute("MonZebAMoiMaChereInteger", values->CreateInteger("", 1));
    box->AddAttribute("MonZebAMoiMaChereString", values->CreateString("", "before"));
    EXPECT_TRUE(QarJuxServices::TestDynamicAccess(box)) << "not prepared";
    // Success alone doesn't mean that something was written: without the Real the String keeps its
    // text.
    EXPECT_EQ(box->Attribute("MonZebAMoiMaChereString")->Show(), "before");

    box->AddAttribute("MonZebAMoiMaChereReal", values->CreateReal("", 1));
    EXPECT_TRUE(QarJuxServices::TestDynamicAccess(box));
    EXPECT_EQ(box->Attribute("MonZebAMoiMaChereReal")->Show(), "60");

    const QarErrorScope scope(QarErrorScope::Forget);
    // A range that ends at 10 has no room for the 60 written above, so the same call now has to
    // fail.
    box->Attribute("MonZebAMoiMaChereReal")->CreateManipulator()->SetRange(0, 1, 10, 1);
    EXPECT_FALSE(QarJuxServices::TestDynamicAccess(box)) << "the last value doesn't arrive";
    EXPECT_FALSE(QarJuxServices::TestDynamicAccess(NULL_var));
}

#include "ExpressionTree.h"
#include "OwnProcess.h"
#include "QarJuxVersions.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace Tree;

TEST(SignatureFactory, MakesTheUsualShapes)
{
    const QarIZebType_var real = QarParmDictionary::RealType, length = QarParmDictionary::LengthType,
                          text = QarParmDictionary::StringType;
    const struct {
        QarIZebSignature_var signature;
        int notation;
        const char* text;
    } cases[] = {
        {Signatures().CreateFunction("f", real), 1, "f (): Real"},
        {Signatures().CreateMethod("Size", real, text), 2, "String->Size (): Real"},
        {Signatures().CreateOperator("+", real, length, text), 3, "+ (a1: Length, a2: String): Real"},
        {Signatures().CreateOperator("-", real, NULL_var, real), 3, "- (a2: Real): Real"},
        {Signatures().CreateComparator("<", real, text), 3, "< (a1: Real, a2: String): Boolean"},
        {Signatures().CreateComparison(real, real, QarZeb::True), 3, "== (a1: Real, a2: Real): Boolean"},
        {Signatures().CreateComparison(real, real, QarZeb::False), 3, "<> (a1: Real, a2: Real): Boolean"},
        {Signatures().CreateAffectation(length, real, QarZeb::True), 3, "= (a1: out Length, a2: Real): VoidType"},
        {Signatures().CreateAttribute("Width", length, text), 5, "String->Width: Length"},
        {Signatures().CreatePredicateOperator("and"), 3, "and (a1: Boolean, a2: Boolean): Boolean"},
        {Signatures().CreateExpressionSignature("f"), 1, "f (): VoidType"},
        {Signatures().Copy(Signatures().CreateMethod("Size", real, text)), 1, "Size (a1: String): Real"},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(QarCast<QarZebSignature>(row.signature)->InternalShow(), row.text);
        EXPECT_EQ(row.signature->Notation(), row.notation);
    }
}

TEST(NodeFactory, MakesAParameterForEachType)
{
    const auto isMade = [](const QarIZebType_var& type, int mode, const char* className) {
        return std::string_view(Nodes().CreateParm(type, "", mode)->IsA()) == className;
    };
    EXPECT_TRUE(isMade(QarParmDictionary::RealType, 0, "QarZebParm"));
    EXPECT_TRUE(isMade(QarParmDictionary::ListType, 1, "QarZebList"));
    EXPECT_TRUE(isMade(QarParmDictionary::ListType, 2, "QarZebParmAttr"));
    EXPECT_TRUE(isMade(QarParmDictionary::FeatureType, 0, "QarZebParmSpec"));

    EXPECT_FALSE(Nodes().CreateConstantParm(NULL_var, "", QarZeb::True));
    const QarIZebParm_var constant = Signatures().CreateParm("E", Values().Bind(2.718), QarZeb::True);
    EXPECT_EQ(constant->Name(), "E");
    EXPECT_EQ(constant->Show(), "2.718");
}

TEST(LooseParser, IsDecidedOnce)
{
    if (HasRunInOwnProcess()) return;
    setenv("ZEB_STRICT_PARSE_FORCED", "7", 1);
    EXPECT_EQ(QarJuxVersions::GetLooseParser(), -1);
    setenv("ZEB_STRICT_PARSE_FORCED", "1", 1);
    EXPECT_EQ(QarJuxVersions::GetLooseParser(), 0);
    unsetenv("ZEB_STRICT_PARSE_FORCED");
    EXPECT_EQ(QarJuxVersions::GetLooseParser(), 0);
}

TEST(LooseParser, IsAllowedUnlessCleaning)
{
    EXPECT_EQ(QarJuxVersions::GetLooseParser(), 1);
    QarJuxVersions::SetCleanerMode(5);
    EXPECT_EQ(QarJuxVersions::GetCleanerMode(), 1);
    EXPECT_EQ(QarJuxVersions::GetLooseParser(), 0);
    QarJuxVersions::SetCleanerMode(0);
}

#include "QarIEnumere.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebVolatileType.h"

#include <gtest/gtest.h>

namespace
{
// Statics of other libraries may already use the constants.
const QarIZebType_var realAtLoad = QarParmDictionary::RealType;

QarIZebType_var Type(const char* name) { return QarParmDictionary::FindType(name); }
} // namespace

TEST(Type, ConstantsAreTheTypesOfTheRegistry)
{
    ASSERT_TRUE(realAtLoad);
    const struct {
        const char* name;
        QarIZebType_var constant;
    } cases[] = {
        {"Real", realAtLoad},
        {"Magnitude", QarZebContext::DimensionType},
        {"Literal", QarZebContext::AtomType},
        {"Length", QarParmDictionary::LengthType},
        {"ANGLE", QarParmDictionary::AngleType},
        {"VoidType", QarParmDictionary::VoidType},
        {"Formula", QarZebContext::ValuationType},
        {"BlockType", QarZebContext::BlockType},
        {"Point", NULL_var},
        {"", NULL_var},
    };
    for (const auto& [name, constant] : cases) EXPECT_TRUE(Type(name) == constant) << name;
    EXPECT_FALSE(QarZebContext::RelationExpFctType) << "belongs to the engine";
}

TEST(Type, ArgumentMatching)
{
    const struct {
        const char *given, *declared;
        bool fits;
    } cases[] = {
        {"Integer", "Real", true},
        {"Real", "Integer", false},
        {"Length", "Real", true},
        {"Length", "Atom", true},
        {"Length", "Angle", false},
        {"Length", "Magnitude", true},
        {"Real", "Length", true},
        {"Integer", "Length", true},
        {"Magnitude", "Length", true},
        {"Boolean", "Length", false},
        {"String", "Real", false},
        {"Integer", "String", false},
        {"Severity", "Enum", true},
        {"Severity", "String", false},
        {"String", "Enum", false},
        {"Formula", "Object", true},
        {"Object", "Feature", false},
        {"UndefinedType", "Feature", true},
        {"UndefinedType", "UndefinedType", true},
        {"UndefinedType", "VoidType", false},
        {"Real", "UndefinedType", false},
        {"VoidType", "Object", false},
        {"VoidType", "VoidType", true},
        {"UndeterminedType", "Object", false},
        {"UndeterminedType", "UndeterminedType", true},
        {"nothing", "Object", false},
        {"Real", "nothing", false},
    };
    for (const auto& [given, declared, fits] : cases)
        EXPECT_EQ(QarZebVolatileType::FulfillArgumentType(Type(given), Type(declared)), fits)
            << given << " for " << declared;
}

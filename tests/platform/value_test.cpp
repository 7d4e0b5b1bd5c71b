/*
 * Checks value objects: how each reads as type, text, real, integer and object, how two of them
 * compare, what a type's default shows, and whether a copy stands alone. The rows of the first
 * test are also compared with one another, so a new row must differ from all the others. The
 * comparisons that hold across different types have a test of their own.
 */
#include "QarIZebMagnitude.h"
#include "QarNotification.h"
#include "QarParmDictionary.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
QarZebUsrFactory& Factory() { return *QarZebUsrFactory::Current(); }
QarIZebType_var Type(const char* name) { return QarParmDictionary::FindType(name); }
} // namespace

TEST(Value, ReadingsOfEveryKind)
{
    const int most = std::numeric_limits<int>::max();
    const QarBaseUnknown_var object = QarMake<QarNotification>();
    // Reading as an integer cuts the fraction, so 12.5 gives 12, and 1e20 stops at the largest
    // int. A text reads as 0 even when it looks like a quantity, as "5mm" does. The null value
    // shows as "NULL", but its text is empty.
    struct {
        const char* label;
        QarIZebInst_var value;
        const char* type;
        const char* shown;
        const char* text;
        double real;
        int integer;
    } const cases[] = {
        {"Boolean", Factory().Bind(QarZeb::True), "Boolean", "true", "true", 1, 1},
        {"integer", Factory().Bind(-2147483647), "Integer", "-2147483647", "-2147483647", -2147483647, -2147483647},
        {"real", Factory().Bind(1 / 3.0), "Real", "0.333333333", "0.333333333", 1 / 3.0, 0},
        {"whole real", Factory().Bind(-3.0), "Real", "-3", "-3", -3, -3},
        {"negative zero", Factory().Bind(-0.0), "Real", "0", "0", 0, 0},
        {"too large", Factory().Bind(1e20), "Real", "1e+20", "1e+20", 1e20, most},
        {"length", Factory().Bind(Type("Length"), 0.05), "Length", "50mm", "50mm", 0.05, 0},
        {"pressure", Factory().Bind(QarParmDictionary::FindMagnitude("Pressure"), 12.5), "Pressure", "12.5Pa", "12.5Pa",
         12.5, 12},
        {"text", Factory().Bind("5mm"), "String", "5mm", "5mm", 0, 0},
        {"enumeration", Factory().Bind(Type("Severity"), 2), "Severity", "Information", "Information", 2, 2},
        {"object", QarMake<QarZebUsrAny>(object), "Feature", "", "", 0, 0},
        {"NULL", QarMake<QarZebUsrAny>(QarBaseUnknown_var()), "UndefinedType", "NULL", "", 0, 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.label);
        EXPECT_EQ(test.value->Type(), Type(test.type));
        EXPECT_STREQ(test.value->Show().CastToCharPtr(), test.shown);
        EXPECT_STREQ(test.value->AsString().CastToCharPtr(), test.text);
        EXPECT_EQ(test.value->AsReal(), test.real);
        EXPECT_EQ(test.value->AsInteger(), test.integer);
        EXPECT_EQ(test.value->AsObject(), std::string_view(test.label) == "object" ? object : QarBaseUnknown_var());
        // The addresses are equal only when a row meets itself, so each value must match itself
        // and no other, in both directions.
        for (const auto& other : cases)
            EXPECT_EQ(test.value->Compare(other.value), &test == &other) << "compared with " << other.label;
    }
}

TEST(Value, ComparesNumbersOfAllTypesWithTolerance)
{
    EXPECT_TRUE(Factory().Bind(5)->Compare(Factory().Bind(5 + 1e-9)));
    // Only the number counts between a length and an integer, not the unit.
    EXPECT_TRUE(Factory().Bind(Type("Length"), 5)->Compare(Factory().Bind(5)));
    // True reads as 1 but does not equal the integer 1, whereas a severity equals the text of its
    // name.
    EXPECT_FALSE(Factory().Bind(1)->Compare(Factory().Bind(QarZeb::True)));
    EXPECT_TRUE(Factory().Bind("Warning")->Compare(Factory().Bind(Type("Severity"), 3)));
    EXPECT_FALSE(Factory().Bind(5)->Compare(NULL_var));
}

TEST(Value, DefaultOfAType)
{
    // Bound without a value, "Feature" and "Object" give the null value, while "Enum" shows an
    // empty text and "Severity" a named one.
    const std::pair<const char*, const char*> cases[] = {
        {"Boolean", "false"},   {"Integer", "0"}, {"Real", "0"},       {"Angle", "0deg"},  {"String", ""},
        {"Severity", "Silent"}, {"Enum", ""},     {"Feature", "NULL"}, {"Object", "NULL"},
    };
    for (const auto& [type, shown] : cases)
        EXPECT_STREQ(Factory().Bind(Type(type))->Show().CastToCharPtr(), shown) << type;
}

TEST(Value, CopyIsIndependent)
{
    const QarVar<QarZebUsrAny> value = QarMake<QarZebUsrAny>(1.5, 0);
    const QarIZebInst_var copy = Factory().CopyValue(value);
    // Changes the original after copying; a copy that shared its state would now read 2.5.
    value->Valuate(2.5);
    EXPECT_EQ(copy->AsReal(), 1.5);
    EXPECT_EQ(value->AsReal(), 2.5);
    EXPECT_FALSE(Factory().CopyValue(NULL_var));
}

/*
 * Looks types up by name and compares them with the constants, with each other as arguments and
 * with their super and base types, then checks the numbering of an enumeration and the loading of
 * type libraries. The dictionary test works on shared state: it registers two test libraries by
 * name, and each appends its letter to one string when it is added, so the string shows which ran
 * and in what order.
 */
#include "QarIAddTypeLibrary.h"
#include "QarIAttributesDescription.h"
#include "QarIEnumere.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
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
    // The copy was taken during static initialisation, whose order between source files C++ leaves
    // open. An empty one means that the constant was not ready when a static of another file asked
    // for it.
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
    // A name need not be spelled like its constant: ANGLE finds AngleType and Literal finds
    // AtomType.
    for (const auto& [name, constant] : cases) EXPECT_TRUE(Type(name) == constant) << name;
    EXPECT_FALSE(QarZebContext::RelationExpFctType) << "belongs to the engine";
}

TEST(Type, ArgumentMatching)
{
    // The order of the pair matters: an Integer fits a declared Real, but a Real does not fit a
    // declared Integer. Magnitudes and numbers are looser, as Length and Real fit each other both
    // ways, while Length and Angle do not. UndefinedType as the given type fits Feature but not
    // VoidType.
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

TEST(Type, BothFacesLeadToEachOther)
{
    const QarIType_var length = QarParmDictionary::LengthType;
    ASSERT_TRUE(length);
    EXPECT_TRUE(QarIZebType_var(length) == QarParmDictionary::LengthType);
    const QarIType_var super = QarTake(length->SuperType());
    EXPECT_TRUE(super == QarZebContext::DimensionType);
    EXPECT_TRUE(length->IsaSortOf(super));
    EXPECT_FALSE(super->IsaSortOf(length));
    EXPECT_FALSE(QarTake(QarIType_var(QarZebContext::ObjectType)->SuperType()));

    EXPECT_TRUE(QarParmDictionary::LengthType->IsaKindOf("Literal"));
    EXPECT_FALSE(QarParmDictionary::LengthType->IsaKindOf("nothing"));
    // Super type and base type differ: Length has DimensionType above it but Real as its base, and
    // Integer is its own base.
    EXPECT_TRUE(QarParmDictionary::LengthType->BaseType() == QarParmDictionary::RealType);
    EXPECT_TRUE(QarParmDictionary::IntegerType->BaseType() == QarParmDictionary::IntegerType);
    EXPECT_FALSE(QarIZebMagnitude_var(QarParmDictionary::RealType));
}

TEST(Type, SeverityNumbersItsTextsFromOne)
{
    const QarIEnumere_var severity = QarZebContext::SeverityType;
    ASSERT_TRUE(severity);
    EXPECT_EQ(severity->Size(), 3);
    EXPECT_EQ(severity->GetText(1), "Silent");
    // Numbers start at 1, which leaves 0 to say that a text is unknown. Case counts: Warning is 3,
    // warning is 0.
    EXPECT_EQ(severity->GetNumber("Warning"), 3);
    EXPECT_EQ(severity->GetNumber("warning"), 0);
    EXPECT_EQ(severity->GetText(4), "");
}

namespace
{
// Shared by both libraries and never cleared, so each expectation below includes the letters of
// the earlier ones.
std::string ran;

template <char Letter>
class TestLibrary : public virtual QarIAddTypeLibrary
{
  public:
    void Add() override { ran += Letter; }
};

class TestLibraryA : public TestLibrary<'A'>
{
    QAR_CLASS(TestLibraryA, QarBaseUnknown, QarIAddTypeLibrary)
};

class TestLibraryB : public TestLibrary<'B'>
{
    QAR_CLASS(TestLibraryB, QarBaseUnknown, QarIAddTypeLibrary)
};
} // namespace

TEST(Dictionary, LibrariesRunOnceUntilTheStateIsResetOrWhenNamed)
{
    QarZebDictionary* dictionary = QarZebEquationContext::GetDictionary();
    // TestLibraryB is registered twice and must still run only once per round.
    for (const char* library : {"TestLibraryB", "TestLibraryA", "TestLibraryB", "TestLibraryMissing"})
        QarZebDictionary::AddLibrary(library);
    // Naming A runs it first, the next call runs only B, which is still due, and the third finds
    // nothing to do: "AB". Naming A again runs it although it has run already.
    dictionary->LoadLibraryWhithoutInitMethods("TestLibraryA");
    dictionary->LoadLibraryWhithoutInitMethods(nullptr);
    dictionary->LoadLibraryWhithoutInitMethods(nullptr);
    EXPECT_EQ(ran, "AB");
    dictionary->LoadLibraryWhithoutInitMethods("TestLibraryA");
    EXPECT_EQ(ran, "ABA");

    QarParmDictionary::LoadLibraryW("ALL");
    EXPECT_EQ(dictionary->GetInitMethods(), -1);
    dictionary->LoadLibraryWhithoutInitMethods(nullptr);
    EXPECT_EQ(ran, "ABA");
    // Back at 0, all registered libraries are due again and run in the order of their
    // registration, which appends B and then A.
    dictionary->SetInitMethods(0);
    dictionary->LoadLibraryWhithoutInitMethods(nullptr);
    EXPECT_EQ(ran, "ABABA");
}

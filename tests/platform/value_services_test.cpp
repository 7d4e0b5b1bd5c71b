/*
 * Exercises helpers that compare values with a tolerance, answer questions about types, search
 * parameters in a tree of features, and take texts with units, names or colours apart. Most tests
 * send a table of rows through one or a few helpers, with SCOPED_TRACE naming the row that fails.
 * Values come from the current user factory, and Feature supplies objects that belong to no
 * container. The publisher test needs real containment, so it builds a document with nested
 * features and removes it at the end.
 */
#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttrKey.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebColorServices.h"
#include "QarZebContext.h"
#include "QarZebInstanceAdapter.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using Services = QarZebValueServices;

namespace
{
// Gives features of the late type "TestBox" an adapter, and with it the publisher interface
// through which the tree test appends children. TypesOfObjects sets it against "TestUnknownKind",
// a type without an adapter.
class TestBoxInstance : public QarZebInstanceAdapter
{
    QAR_CLASS(TestBoxInstance, QarZebInstanceAdapter, QarIInstance, QarIParmPublisher)
};
// Ties the adapter to the late type by name, so this string must match the one passed to Feature.
QAR_EXTENSION(TestBoxInstance, "TestBox");

// Declares the late type, wraps it in an object and instantiates that without a container. It is
// called repeatedly with "TestBox", so declaring the same name again has to work.
QarISpecObject_var Feature(const char* lateType)
{
    return QarMake<QarSpecObject>(QarMetaClass::Declare(lateType, nullptr))->Instanciate(lateType, NULL_var);
}
} // namespace

TEST(ValueServices, CompareNumbers)
{
    const double infinity = std::numeric_limits<double>::infinity();
    // The relative test scales with the numbers: 1e9 and 1e9 + 1 differ by 1e-9 of their size and
    // pass at 1e-8, while a gap of 100 is 1e-7 and fails. Near zero it is the stricter one, as
    // 1e-12 is not relatively equal to 0. Equal infinities must match although their difference is
    // NaN, and the gap between -1e308 and 1e308 overflows to infinity.
    struct {
        double a, b;
        int relative, absolute; // with 1e-8 and 1e-6
    } const cases[] = {
        {0, 0, 1, 1},
        {0, 1e-12, 0, 1},
        {1e-12, -1e-12, 0, 1},
        {1e9, 1e9 + 1, 1, 0},
        {1e9, 1e9 + 100, 0, 0},
        {-5, 5, 0, 0},
        {infinity, infinity, 1, 1},
        {infinity, 5, 0, 0},
        {-1e308, 1e308, 0, 0},
        {std::nan(""), std::nan(""), 0, 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.a << " and " << test.b);
        EXPECT_EQ(Services::RelativeCompare(test.a, test.b, 1e-8), test.relative);
        // Swapping the arguments must not change the answer, even where one is 0 and gives no
        // scale.
        EXPECT_EQ(Services::RelativeCompare(test.b, test.a, 1e-8), test.relative);
        EXPECT_EQ(Services::AbsoluteCompare(test.a, test.b, 1e-6), test.absolute);
    }
    // The tolerance must be taken as given. 1e-98 is ten times 1e-99, so a hidden lower limit
    // would make the two equal.
    EXPECT_EQ(Services::AbsoluteCompare(0, 1e-98, 1e-99), 0);
}

TEST(ValueServices, CompareValuesOfAnyKind)
{
    QarZebUsrFactory& values = *QarZebUsrFactory::Current();
    const QarIZebInst_var length = values.Bind(QarParmDictionary::LengthType, 0.05);
    // A length compares with a plain real by its MKS number: 1e-12 is within the tolerance, while
    // 0.051 against 0.05 is not.
    EXPECT_EQ(Services::CompareValues(length, values.Bind(0.05 + 1e-12)), Services::Equal);
    EXPECT_EQ(Services::CompareValues(length, values.Bind(0.051)), Services::Different);
    EXPECT_EQ(Services::CompareValues(values.Bind("a"), values.Bind("A")), Services::Different);
    EXPECT_EQ(Services::CompareValues(length, NULL_var), Services::Different);
    // Null equals only null: against a real value it counts as different, not as an error.
    EXPECT_EQ(Services::CompareValues(NULL_var, NULL_var), Services::Equal);
}

TEST(ValueServices, TypesOfObjects)
{
    QarZebUsrFactory& factory = *QarZebUsrFactory::Current();
    const QarISpecObject_var box = Feature("TestBox");
    const QarISpecObject_var unknown = Feature("TestUnknownKind");
    // An integer and a length both support Real, but a bare number does not support Length. A
    // parameter that holds a feature is judged by its content, so its main type is Feature. A
    // missing adapter does not change the type of a feature.
    struct {
        const char* name;
        QarBaseUnknown_var object;
        const char* type;
        bool isReal, isLength, isFeature;
    } const cases[] = {
        {"integer", factory.CreateInteger("", 1), "Integer", true, false, false},
        {"length", factory.CreateLength("", 1), "Length", true, true, false},
        {"text", factory.CreateString("", "1"), "String", false, false, false},
        {"feature", box, "Feature", false, false, true},
        {"feature without adapter", unknown, "Feature", false, false, true},
        {"parameter that holds a feature", factory.CreateObjectReference(box), "Feature", false, false, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        EXPECT_EQ(Services::MainType(test.object)->Name(), test.type);
        EXPECT_EQ(Services::IsSupporting(QarParmDictionary::RealType, test.object, 1), test.isReal);
        EXPECT_EQ(Services::IsSupporting(QarParmDictionary::LengthType, test.object, 1), test.isLength);
        EXPECT_EQ(Services::IsSupporting(QarParmDictionary::FeatureType, test.object, 1), test.isFeature);
        EXPECT_TRUE(Services::IsSupporting(QarZebContext::ObjectType, test.object, 1));
    }
    // ObjectType fits every row above, but a null object supports not even that.
    EXPECT_FALSE(Services::IsSupporting(QarZebContext::ObjectType, NULL_var, 1));
}

TEST(ValueServices, ValuesOfWhichTypesFitEachOther)
{
    const QarIZebType_var length = QarParmDictionary::LengthType, integer = QarParmDictionary::IntegerType,
                          text = QarParmDictionary::StringType;
    // A length accepts an integer and even an angle, so units are not compared here. AtomType and
    // String fit each other in both directions, while a string accepts no integer.
    EXPECT_TRUE(Services::IsValuationCompatible(length, integer));
    EXPECT_TRUE(Services::IsValuationCompatible(length, QarParmDictionary::AngleType));
    EXPECT_TRUE(Services::IsValuationCompatible(text, QarZebContext::AtomType));
    EXPECT_TRUE(Services::IsValuationCompatible(QarZebContext::AtomType, text));
    EXPECT_FALSE(Services::IsValuationCompatible(text, integer));
    EXPECT_FALSE(Services::IsValuationCompatible(text, NULL_var));
}

TEST(ValueServices, ParametersOfAPublisher)
{
    // Builds the chain root, box, inner, Width, so that a publisher's own child can be told from a
    // deeper descendant.
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    // The container determines where the feature is created, the father where it stands in the
    // tree. Both steps are needed before searches from the father can reach it.
    const auto make = [&](const QarIParmPublisher_var& father, const char* name) {
        const QarISpecObject_var made = Feature("TestBox")->GetStartUp()->Instanciate(name, container);
        father->Append(made);
        return made;
    };
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    const QarISpecObject_var box = make(root, "box"), inner = make(box, "inner");
    const QarIZebParm_var width = QarIZebParmFactory_var(container)->CreateLength("Width", 1);
    QarIParmPublisher_var(inner)->Append(width);

    EXPECT_TRUE(Services::FindAttributeValue(inner, "Width", 0) == width);
    EXPECT_TRUE(!Services::FindAttributeValue(inner, "Height", 0));
    EXPECT_TRUE(!Services::FindAttributeValue(box, "Width", 0)) << "belongs to the inner one";
    EXPECT_TRUE(!Services::FindAttributeValue(NULL_var, "Width", 0));
    // This search goes down the whole tree: box finds the Width below inner, which
    // FindAttributeValue does not. It depends on letter case, counts parameters but not features
    // such as inner, and does not look into the sibling "other".
    EXPECT_TRUE(Services::ParameterNameAlreadyExists("Width", box));
    EXPECT_FALSE(Services::ParameterNameAlreadyExists("width", box));
    EXPECT_FALSE(Services::ParameterNameAlreadyExists("inner", box)) << "no parameter";
    EXPECT_FALSE(Services::ParameterNameAlreadyExists("Width", make(root, "other")));

    // A name that many share is looked for among the publisher's own children.
    for (int i = 0; i < 100; ++i) QarIZebParmFactory_var(container)->CreateLength("Width", 2);
    // The hundred lengths made above share the name but were not appended to a publisher, so inner
    // must still give its own and box still none.
    EXPECT_TRUE(Services::FindAttributeValue(inner, "Width", 0) == width);
    EXPECT_TRUE(!Services::FindAttributeValue(box, "Width", 0));
    // The search must follow the new name at once, whatever was found under the old one before.
    width->Rename("Height");
    EXPECT_TRUE(Services::FindAttributeValue(inner, "Height", 0) == width);
    // Comes last, since the handles above refer to objects in this document.
    QarDocumentServices::Remove(document);
}

TEST(ValueServices, TypeOfAText)
{
    // The type that the text denotes, and whether it can valuate each of the others.
    struct {
        const char* text;
        const char* type;
        int integer, real, length, angle, boolean, severity;
    } const cases[] = {
        {"10", "Integer", 1, 1, 1, 1, 0, 0},      {"-3", "Integer", 1, 1, 1, 1, 0, 0},
        {"3000000000", "Real", 0, 1, 1, 1, 0, 0}, {"1.5", "Real", 0, 1, 1, 1, 0, 0},
        {"1e3", "Real", 0, 1, 1, 1, 0, 0},        {"10mm", "Length", 0, 0, 1, 0, 0, 0},
        {"10 deg", "Angle", 0, 0, 0, 1, 0, 0},    {"10 apples", "String", 0, 0, 0, 0, 0, 0},
        {"1,5", "String", 0, 0, 0, 0, 0, 0},      {"mm", "String", 0, 0, 0, 0, 0, 0},
        {"true", "String", 0, 0, 0, 0, 1, 0},     {"Warning", "String", 0, 0, 0, 0, 0, 1},
        {"", "String", 1, 1, 1, 1, 1, 1},
    };
    // A bare number can valuate each numeric type here, but a unit ties the text to one magnitude:
    // "10mm" fits Length and not even Real. 3000000000 is above the int limit of 2147483647 and so
    // becomes Real, as does "1e3" because of its exponent. "true" and "Warning" denote strings,
    // yet valuate Boolean and Severity.
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text);
        EXPECT_EQ(Services::TypeOfValue(test.text)->Name(), test.type);
        EXPECT_EQ(Services::TypeIsCompliant(QarParmDictionary::IntegerType, test.text), test.integer);
        EXPECT_EQ(Services::TypeIsCompliant(QarParmDictionary::RealType, test.text), test.real);
        EXPECT_EQ(Services::TypeIsCompliant(QarParmDictionary::LengthType, test.text), test.length);
        EXPECT_EQ(Services::TypeIsCompliant(QarParmDictionary::AngleType, test.text), test.angle);
        EXPECT_EQ(Services::TypeIsCompliant(QarParmDictionary::BooleanType, test.text), test.boolean);
        EXPECT_EQ(Services::TypeIsCompliant(QarZebContext::SeverityType, test.text), test.severity);
        EXPECT_TRUE(Services::TypeIsCompliant(QarParmDictionary::StringType, test.text));
        // A feature cannot be written as text, so only the empty text is accepted for it, as it is
        // for the other types.
        EXPECT_EQ(Services::TypeIsCompliant(QarParmDictionary::FeatureType, test.text), *test.text == 0);
    }
}

TEST(ValueServices, NumericalTexts)
{
    const double untouched = 99;
    // A comma may stand for the decimal point, so "2,5 mm" gives 0.0025, although TypeOfValue
    // takes "1,5" for a string. A second comma spoils the number, and refused texts leave the 99
    // in place. Empty text counts as 0.
    struct {
        const char* text;
        bool isNumerical;
        double value;
    } const cases[] = {
        {"", true, 0},        {"1.5", true, 1.5},       {"1,5", true, 1.5},
        {"50mm", true, 0.05}, {"2,5 mm", true, 0.0025}, {"50%", true, 0.5},
        {"1,5,2", false, 99}, {"50 apples", false, 99}, {"abc", false, 99},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text);
        double value = untouched;
        EXPECT_EQ(Services::IsNumerical(test.text, value), test.isNumerical);
        EXPECT_DOUBLE_EQ(value, test.value);
    }
}

TEST(ValueServices, UnitExtensions)
{
    EXPECT_EQ(Services::AddUnitExtension("10", "mm"), "10mm");
    EXPECT_EQ(Services::AddUnitExtension("10", ""), "10");
    // Without a number no unit is added, so the result is not a lone "mm".
    EXPECT_EQ(Services::AddUnitExtension("", "mm"), "");
    EXPECT_EQ(Services::AddUnitExtension("0.5m", "m"), "0.5m m"); // and not 0.5mm

    // Only a closed group at the end counts: "Size (outer) (mm) " gives up "(mm)" and the space
    // after it but keeps "(outer)" and the space before.
    struct {
        const char *text, *extension, *left, *symbol;
    } const cases[] = {
        {"Length (mm)", "(mm)", "Length ", "mm"},
        {"Size (outer) (mm) ", "(mm)", "Size (outer) ", "mm"},
        {"(mm)", "(mm)", "", "mm"},
        {"Length", "", "Length", ""},
        {"Length (mm", "", "Length (mm", ""},
        {"", "", "", ""},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text);
        QarUnicodeString text = test.text;
        // With False the bare symbol is returned and the text stays whole; with True the brackets
        // are included and the group is cut from the text. The cutting call must therefore come
        // second.
        EXPECT_EQ(Services::ExtractUnitExtension(text, QarZeb::False), test.symbol);
        EXPECT_EQ(text, test.text);
        EXPECT_EQ(Services::ExtractUnitExtension(text, QarZeb::True), test.extension);
        EXPECT_EQ(text, test.left);
    }
}

TEST(ValueServices, NamesThatTheLanguageReads)
{
    // A digit or keyword in front of a backslash is accepted, as in "for\Item", but the last part
    // may be neither. Back quotes enclose the whole path rather than one part, so those already
    // inside are dropped.
    struct {
        const char* name;
        const char* corrected; // null: as it is
    } const cases[] = {
        {"Length", nullptr},
        {"Item_1.2", nullptr},
        {"Part\\Pad.1\\Length", nullptr},
        {"1\\Item", nullptr},
        {"for\\Item", nullptr},
        {"", nullptr},
        {"My length", "`My length`"},
        {"Länge", "`Länge`"},
        {"For", "`For`"},
        {"_Length", "`_Length`"},
        {"12", "`12`"},
        {"Item\\12", "`Item\\12`"},
        {"Item.", "`Item.`"},
        {"Item.a", "`Item.a`"},
        {"Item\\", "`Item\\`"},
        {"?Length", "`?Length`"},
        {"..\\Length", "`..\\Length`"},
        {"Part\\`My length`", "`Part\\My length`"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        QarUnicodeString corrected;
        // The return value says whether the name can stand as it is. In that case corrected stays
        // empty, so callers must go on using the original name.
        EXPECT_EQ(Services::ValidPathname(test.name, corrected), !test.corrected);
        EXPECT_EQ(corrected, test.corrected ? test.corrected : "");
    }
}

TEST(ValueServices, OnlyLengthsAndAnglesHaveAModelUnit)
{
    // Model units are millimetres and degrees, so 0.05 m becomes 50. Lengths must convert exactly
    // in both directions, while angles get a tolerance because the factor contains pi.
    EXPECT_EQ(Services::MKSToModel(0.05, QarParmDictionary::LengthType), 50);
    EXPECT_EQ(Services::ModelToMKS(50, QarParmDictionary::LengthType), 0.05);
    EXPECT_NEAR(Services::MKSToModel(M_PI, QarParmDictionary::AngleType), 180, 1e-9);
    EXPECT_NEAR(Services::ModelToMKS(180, QarParmDictionary::AngleType), M_PI, 1e-9);
    // An area passes unchanged; it is not multiplied by 1e6 as square millimetres would demand.
    EXPECT_EQ(Services::MKSToModel(2, QarParmDictionary::FindType("Area")), 2);
}

TEST(ValueServices, Colours)
{
    QarUnicodeString text;
    QarZebColorServices::RGBToString(255, 0, 7, text);
    EXPECT_EQ(text, "255,0,7");

    int red = 1, green = 2, blue = 3;
    // Refused are missing parts, a fourth part and a number beyond int. The three outputs must
    // then keep the values they had.
    for (const char* refused : {"", "red", "1,2", "1,2,3,4", "1,2,99999999999"}) {
        QarZebColorServices::StringToRGB(refused, red, green, blue);
        EXPECT_TRUE(red == 1 && green == 2 && blue == 3) << refused;
    }
    // Reads back the text written by RGBToString above, closing the round trip.
    QarZebColorServices::StringToRGB(text, red, green, blue);
    EXPECT_TRUE(red == 255 && green == 0 && blue == 7);
}

/*
 * Checks units of measure from text to dimension: reading and showing quantities, finding a unit
 * from a foreign spelling, and multiplying, dividing and raising what units measure. The helpers
 * look things up in shared dictionaries, so the tests walk whatever those hold and need no
 * fixture. Compose rebuilds a unit from the parts of its symbol, which gives an independent result
 * to hold against the dictionary's own factor and dimension. Tables of rows fix exact results,
 * including refusals that must leave the output untouched. The last tests cover bare numbers,
 * without or with a unit behind them.
 */
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDecodeValue.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebMKSUnit.h"
#include "QarZebNumbersDisplay.h"

#include <gtest/gtest.h>

#include <cctype>
#include <cmath>
#include <limits>
#include <set>

namespace
{
// Copies into a std::string, so that results can be searched, compared with literals by value and
// printed by the assertions.
std::string Text(const QarUnicodeString& text) { return text.CastToCharPtr(); }

// The type that FindUnit also reports is dropped. For an unknown symbol such as "MM" the handle
// comes back null, so callers test it before use.
QarIZebUnit_var Unit(const std::string& symbol)
{
    QarIZebType_var type;
    QarIZebUnit_var unit;
    QarZebEquationContext::GetDictionary()->FindUnit(symbol.c_str(), type, unit);
    return unit;
}

// Only the first character is checked for '1', so no magnitude name in the tables may begin with
// that digit. Other names must exist in the dictionary, as the found magnitude is used at once.
QarIZebMKSUnit_var Measures(const char* magnitude)
{
    if (!*magnitude) return QarZebMKSUnit::Unknown();
    if (*magnitude == '1') return QarZebMKSUnit::Plain();
    return QarParmDictionary::FindMagnitude(magnitude)->MKS();
}

// What a unit is worth and what it measures.
struct Quantity {
    // Both members start as the neutral element of multiplication, so Compose can multiply the
    // first part in like any later one.
    double factor = 1;
    QarIZebMKSUnit_var measures = QarZebMKSUnit::Plain();
};

// "N_m2" taken apart: newton by metre by metre. False when a part is no unit.
bool Compose(const std::string& symbol, Quantity& quantity)
{
    // Only the first underscore divides. Without one, substr(0, npos) takes the whole symbol as
    // numerator and the second pass gets an empty part, which is skipped.
    const std::size_t per = symbol.find('_');
    for (const bool below : {false, true}) {
        std::string part = below ? (per == symbol.npos ? "" : symbol.substr(per + 1)) : symbol.substr(0, per);
        if (part.empty()) continue;
        int power = 1;
        // One trailing digit is the power: "mm2" becomes "mm" with power 2, while "N" keeps power
        // 1. A part that is just a digit ends up empty, finds no unit and makes the whole symbol
        // fail.
        if (std::isdigit(part.back())) {
            power = part.back() - '0';
            part.pop_back();
        }
        const QarIZebUnit_var unit = Unit(part);
        if (!unit) return false;
        // Parts below the line enter with a negative power. In "N_mm2" the millimetre gives 0.001
        // to the power -2, so the factor grows by 1e6.
        quantity.factor *= std::pow(unit->ConvertToMKS(1), below ? -power : power);
        QarIZebMKSUnit_var measured;
        // The power stays positive here because the Divide below supplies the sign. A negative one
        // would ask for a root instead, as the PowersAndRoots test shows.
        unit->Magnitude()->MKS()->Power(power, measured);
        if (below)
            quantity.measures->Divide(measured, quantity.measures);
        else
            quantity.measures->Multiply(measured, quantity.measures);
    }
    return true;
}
} // namespace

TEST(Unit, EverySymbolIsOneNameOfOneUnitAndReadsBack)
{
    // Lives outside the magnitude loop, so a symbol may not be shared even by units of different
    // magnitudes. FindUnit gets nothing but the symbol and could not tell them apart.
    std::set<std::string> symbols;
    for (const QarIZebMagnitude_var magnitude : *QarZebEquationContext::GetDictionary()->Magnitudes()) {
        // Fatal, because the next line dereferences MKSUnit().
        ASSERT_TRUE(magnitude->Unit() && magnitude->MKSUnit()) << Text(magnitude->Name());
        // The MKS unit is the reference that others convert to, so its own conversion must change
        // nothing.
        EXPECT_EQ(magnitude->MKSUnit()->ConvertToMKS(3), 3);
        for (const QarIZebUnit_var unit : *magnitude->Units()) {
            const std::string symbol = Text(unit->Symbol());
            EXPECT_TRUE(symbols.insert(symbol).second) << symbol << " stands twice";
            double value = 0;
            // 0.25 is an MKS value: Show converts it into the unit and ReadText converts it back.
            // The tolerance leaves room for digits lost in the text.
            EXPECT_TRUE(magnitude->ReadText(unit->Show(0.25, 0), value)) << symbol;
            EXPECT_NEAR(value, 0.25, 0.25e-8) << symbol;
            // A unit without a symbol has taken part in the uniqueness and round-trip checks, but
            // it cannot be found by name, so the remaining checks do not apply.
            if (symbol.empty()) continue;
            EXPECT_TRUE(Unit(symbol) == unit) << symbol;
            // Takes unsigned char because std::isalnum is undefined for negative values, which a
            // plain char may hold.
            const auto isOfName = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
            EXPECT_TRUE(symbol == "%" || (std::isalpha(symbol[0]) && std::ranges::all_of(symbol, isOfName))) << symbol;
            EXPECT_NE(std::tolower(symbol[0]), 'e') << symbol << " would be an exponent";
        }
    }
    EXPECT_FALSE(Unit("")) << "plain numbers have no symbol";
    EXPECT_FALSE(Unit("MM"));
}

TEST(Unit, ComposedSymbolsAreWorthTheirParts)
{
    int composed = 0;
    for (const QarIZebMagnitude_var magnitude : *QarZebEquationContext::GetDictionary()->Magnitudes()) {
        for (const QarIZebUnit_var unit : *magnitude->Units()) {
            const std::string symbol = Text(unit->Symbol());
            Quantity parts;
            // Candidates have an underscore or a digit 2, 3 or 4. If a part is no unit, Compose
            // may leave parts half filled, which does no harm since each unit starts with a new
            // Quantity.
            if (symbol.find_first_of("_234") == symbol.npos || !Compose(symbol, parts)) continue;
            ++composed;
            // Dividing the two factors makes 1e-9 a relative tolerance, equally strict for tiny
            // and for huge units.
            EXPECT_NEAR(unit->ConvertToMKS(1) / parts.factor, 1, 1e-9) << symbol;
            EXPECT_TRUE(parts.measures == magnitude->MKS()) << symbol << " measures " << Text(parts.measures->Name());
        }
    }
    // Keeps the test from passing when the loop has skipped nearly everything.
    EXPECT_GT(composed, 50);
}

TEST(Unit, IsFoundInOtherNotations)
{
    const auto meant = [](const std::string& written) { return Text(QarZebFindMeantUnit(written.c_str())); };
    int quotients = 0;
    for (const QarIZebMagnitude_var magnitude : *QarZebEquationContext::GetDictionary()->Magnitudes()) {
        for (const QarIZebUnit_var unit : *magnitude->Units()) {
            const std::string symbol = Text(unit->Symbol());
            const std::size_t per = symbol.find('_');
            if (per == symbol.npos) continue;
            ++quotients;
            std::string written = symbol;
            written[per] = '/';
            EXPECT_EQ(meant(written), symbol);
            // The caret goes before the last digit, so "N/mm2" is tried again as "N/mm^2". Without
            // a trailing digit the text is unchanged and the next check repeats the previous one.
            if (std::isdigit(written.back())) written.insert(written.size() - 1, "^");
            EXPECT_EQ(meant(written), symbol) << written;
        }
    }
    EXPECT_GT(quotients, 30);

    // Letter case is forgiven in "MPA" and "Min" but not in "mpa" or "mj". Nothing is reported for
    // "mm", which is already a symbol of the dictionary, nor for products such as "m*m".
    const struct {
        const char *written, *own; // "" when nothing is meant
    } cases[] = {
        {"N*m", "Nm"},   {"kN·m", "kNm"}, {"N m", "Nm"}, {"N / mm²", "N_mm2"}, {"l/min", "L_min"}, {"°C", "degC"},
        {"Ω", "Ohm"},    {"MPA", "MPa"},  {"mm", ""},    {"mn", ""},           {"MJ", ""},         {"mj", ""},
        {"a", ""}, // a forgotten "*" before a name
        {"Mg", ""},      {"mpa", ""},     {"Mm", "mm"},  {"Min", "min"},       {"m*m", ""},        {"mm*n", ""},
        {"kg*m/s2", ""}, {"m^0", ""},     {"", ""},      {"kg·m²", "kgm2"},    {"cm⁴", "cm4"},     {"*A", ""},
    };
    for (const auto& [written, own] : cases) EXPECT_EQ(meant(written), own) << written;
}

TEST(Unit, ReadsAndShowsQuantities)
{
    // The stored number is in MKS units, and the text shown uses the magnitude's own unit, not the
    // one read: -2.5 in is -2.5 * 0.0254 = -0.0635 m and shows as -63.5mm. A number without a unit
    // counts in the magnitude's own unit, so "10" is 10 mm. Temperatures need an offset as well as
    // a factor: 20 degC is 20 + 273.15 = 293.15 K.
    const struct {
        const char *text, *magnitude;
        double stored;
        const char* shown;
    } cases[] = {
        {"10mm", "Length", 0.01, "10mm"},
        {"10", "Length", 0.01, "10mm"},
        {" -2.5 in ", "Length", -0.0635, "-63.5mm"},
        {"1e3m", "Length", 1000, "1000000mm"},
        {".5e-3m", "Length", 5e-4, "0.5mm"},
        {"-0", "Length", 0, "0mm"},
        {"180deg", "Angle", 3.14159265358979, "180deg"},
        {"0.5turn", "Angle", 3.14159265358979, "180deg"},
        {"20degC", "Temperature", 293.15, "293.15K"},
        {"-40degF", "Temperature", 233.15, "233.15K"},
        {"36km_h", "Speed", 10, "10m_s"},
        {"50%", "Ratio", 0.5, "0.5"},
        {"0.5", "Ratio", 0.5, "0.5"},
    };
    for (const auto& [text, name, stored, shown] : cases) {
        const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(name);
        double value = 99;
        EXPECT_TRUE(magnitude->ReadText(text, value)) << text;
        // Absolute below 1 and relative above it: the row that stores 1000 may be off by 1e-9.
        EXPECT_NEAR(value, stored, 1e-12 * std::max(1.0, std::abs(stored))) << text;
        EXPECT_EQ(Text(magnitude->Unit()->Show(value, 0)), shown);
    }
    for (const char* text :
         {"", "mm", "10kg", "10 10mm", "1.2.3", "10mmm", "2em", "nan", "inf", "0x10", "--1", ".", "1,5mm"}) {
        // 99 marks an output that was not written, as a refused text must leave the caller's value
        // alone.
        double value = 99;
        // The name in capitals must find the magnitude too, whereas unit symbols depend on case.
        EXPECT_FALSE(QarParmDictionary::FindMagnitude("LENGTH")->ReadText(text, value)) << text;
        EXPECT_EQ(value, 99) << text;
    }
    EXPECT_NEAR(Unit("degF")->ConvertFromMKS(373.15), 212, 1e-9);
}

// "" stands for the unknown unit, "1" for plain numbers.
TEST(MKSUnit, ProductsAndQuotientsHaveNames)
{
    // An angle disappears beside another dimension but survives alone: Length times Angle is a
    // Length, Angle by Time an AngularSpeed. A result that no magnitude names is spelled out in
    // base units: Power is m2.kg.s-3, so times an area it gives m4.kg.s-3.
    const struct {
        const char* left;
        char operation;
        const char *right, *name;
    } cases[] = {
        {"Length", '*', "Length", "Area"},        {"Length", '/', "Length", "Nothing"},
        {"Length", '*', "Angle", "Length"},       {"Moment", '*', "Angle", "Energy"},
        {"Power", '/', "AngularSpeed", "Moment"}, {"1", '/', "Time", "Frequency"},
        {"Angle", '/', "Time", "AngularSpeed"},   {"Power", '*', "Area", "m4.kg.s-3"},
        {"Angle", '*', "Angle", "Angle"},         {"", '*', "Length", "Nothing"},
    };
    for (const auto& [left, operation, right, name] : cases) {
        QarIZebMKSUnit_var result = Measures(left);
        EXPECT_TRUE(operation == '*' ? result->Multiply(Measures(right), result)
                                     : result->Divide(Measures(right), result));
        EXPECT_EQ(Text(result->Name()), name) << left << operation << right;
        // Plain numbers and the unknown unit are both named "Nothing", so only IsKnown tells them
        // apart. An unknown operand makes the result unknown, yet the operation itself succeeds.
        EXPECT_EQ(result->IsKnown(), *left != '\0');
    }
}

TEST(MKSUnit, IsMadeFromOneQuantity)
{
    const struct {
        int dimension, exponent;
        const char* like;
    } cases[] = {{1, 1, "Length"}, {1, 3, "Volume"}, {2, 1, "Mass"}, {3, 1, "Time"}, {3, -1, "Frequency"},
                 {8, 1, "Angle"},  {10, 1, "1"},     {11, 1, ""},    {0, 1, ""}};
    const QarIZebParmFactory_var factory = QarParmDictionary::GetVolatileFactory();
    for (const auto& [dimension, exponent, like] : cases) {
        const QarIZebMKSUnit_var unit = factory->CreateMKSUnit(dimension, exponent);
        EXPECT_EQ(unit->IsKnown(), *like != '\0') << dimension;
        EXPECT_EQ(Text(unit->Name()), Text(Measures(like)->Name())) << dimension;
        EXPECT_TRUE(unit->IsEqual(Measures(like))) << dimension;
    }
    // Without arguments the unit is unknown, not a plain number.
    EXPECT_FALSE(factory->CreateMKSUnit()->IsKnown());
}

TEST(MKSUnit, AnglesCountOnlyWhereNothingElseIsMeasured)
{
    // Equality and compatibility part ways in one row: an angle and a plain number are compatible
    // but not equal. The unknown unit equals whatever it is paired with here.
    const struct {
        const char *left, *right;
        bool equal, compatible;
    } cases[] = {
        {"Length", "Angle", false, false},         {"Length", "1", false, false}, {"Angle", "1", false, true},
        {"Moment", "Energy", true, true},          {"Length", "", true, true},    {"", "Angle", true, true},
        {"Frequency", "AngularSpeed", true, true}, {"Ratio", "1", true, true},    {"Mass", "Mass", true, true},
    };
    for (const auto& [left, right, equal, compatible] : cases) {
        EXPECT_EQ(Measures(left)->IsEqual(Measures(right)), equal) << left << " and " << right;
        EXPECT_EQ(Measures(right)->IsEqual(Measures(left)), equal) << right << " and " << left;
        EXPECT_EQ(Measures(left)->IsCompatible(Measures(right)), compatible) << left << " and " << right;
    }
    // A null handle is answered with false, unlike the unknown unit, which equals a length.
    EXPECT_FALSE(Measures("Length")->IsEqual(NULL_var));
}

TEST(MKSUnit, PowersAndRoots)
{
    // A negative power asks for a root: -2 turns Area (m2) into Length, and -4 does so for Inertia
    // (m4). The square root of Length is refused because exponent 1 is not divisible by 2. The
    // smallest int is refused as well; it has no positive counterpart to serve as the degree of a
    // root.
    const struct {
        const char* base;
        int power;
        const char* result; // null: refused
    } cases[] = {
        {"Length", 3, "Volume"},   {"Area", -2, "Length"},
        {"Inertia", -4, "Length"}, {"Length", -2, nullptr},
        {"Length", 0, "Nothing"},  {"Angle", -2, "Nothing"},
        {"Mass", -1, "Mass"},      {"Mass", std::numeric_limits<int>::min(), nullptr},
        {"", 2, "Nothing"},        {"", -2, "Nothing"},
    };
    for (const auto& [base, power, name] : cases) {
        QarIZebMKSUnit_var result;
        EXPECT_EQ(Measures(base)->Power(power, result), name != nullptr) << base << power;
        // A refused power must leave the handle null. The empty string stands for that on both
        // sides of the comparison.
        EXPECT_EQ(result ? Text(result->Name()) : "", name ? name : "") << base << power;
        EXPECT_TRUE(!result || result->IsKnown() == (*base != '\0')) << base << power;
    }

    // Stiffness by mass is kg.s-2 / kg = s-2, whose square root is s-1. That equals both a
    // frequency and an angular speed, since the angle does not count beside time.
    QarIZebMKSUnit_var frequency;
    Measures("LinearStiffness")->Divide(Measures("Mass"), frequency);
    ASSERT_TRUE(frequency->Power(-2, frequency));
    EXPECT_TRUE(frequency->IsEqual(Measures("Frequency")));
    EXPECT_TRUE(frequency->IsEqual(Measures("AngularSpeed")));

    QarIZebMKSUnit_var huge = Measures("Length");
    // Five accepted steps would bring the exponent to 1e30, far beyond int. The return value is
    // ignored here; what matters is that the outcome does not pass for a length.
    for (int i = 0; i < 5; ++i) huge->Power(1000000, huge);
    EXPECT_FALSE(huge->IsCompatible(Measures("Length")));
}

TEST(Number, ReadsWhatTheLanguageWrites)
{
    const struct {
        const char* text;
        double value;
    } cases[] = {{"12", 12}, {"1.", 1}, {".2", 0.2}, {"1.5e-3", 0.0015}, {"+7E+2", 700}, {"", 0}};
    for (const auto& [text, expected] : cases) {
        double value = 99;
        EXPECT_TRUE(QarZebContext::AtoR(text, value)) << text;
        EXPECT_EQ(value, expected) << text;
    }
    // Refused are half-written exponents, text after the number, and values outside the range of
    // double: 1e999 would overflow and 1e-999 would vanish to 0.
    for (const char* text : {"x", "1e", "1.5E", "1e+", "1 2", "10mm", "1e999", "1e-999"}) {
        double value = 99;
        EXPECT_FALSE(QarZebContext::AtoR(text, value)) << text;
        EXPECT_EQ(value, 99) << text;
    }
    // AtoI returns the number itself, so a text that is no number cannot be told from "0".
    EXPECT_EQ(QarZebContext::AtoI("abc"), 0);
    EXPECT_EQ(QarZebContext::AtoI("-12"), -12);
}

TEST(Number, ShowsNineDigits)
{
    // Nine significant digits show 123456789 in full, while 1e12 needs an exponent. Negative zero
    // loses its sign.
    const struct {
        double value;
        const char* text;
    } cases[] = {{1.0 / 3, "0.333333333"}, {3, "3"}, {-0.0, "0"}, {123456789, "123456789"}, {1e12, "1e+12"}};
    for (const auto& [value, expected] : cases) {
        // The caller owns the returned array, and unique_ptr<char[]> releases it with delete[].
        const std::unique_ptr<char[]> text(QarZebNumbersDisplay::DoubleToString(value, 9, 0, 0));
        EXPECT_STREQ(text.get(), expected);
    }
}

TEST(Number, DecodesNumberAndUnit)
{
    double value = 0;
    QarIZebMagnitude_var magnitude;
    // 2.5 kN/m is 2500 N/m, and the unit alone determines the magnitude.
    EXPECT_EQ(QarZebDecodeValue("2.5kN_m", value, magnitude), S_OK);
    EXPECT_EQ(value, 2500);
    EXPECT_EQ(magnitude->Name(), "LinearStiffness");
    // Failures are negative codes. A number without a unit is refused here, though ReadText
    // accepts one, and value still holds 2500 from the first call.
    EXPECT_LT(QarZebDecodeValue("2.5", value, magnitude), 0);
    EXPECT_LT(QarZebDecodeValue("2.5furlong", value, magnitude), 0);
    EXPECT_EQ(value, 2500);
}

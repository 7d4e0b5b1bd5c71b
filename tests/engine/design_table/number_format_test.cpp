/*
 * Checks what a spreadsheet's number format shows beyond the plain number. AddedTo receives a
 * number with its text and returns what the format puts around it, such as a unit or leading
 * zeros, or a result whose Units marks a duration or percentage. ShownScaled covers formats that
 * divide by thousands and returns an empty text for others. Both pick the section that fits the
 * number.
 */
#include "QarZebNumberFormat.h"

#include <gtest/gtest.h>

// What spreadsheet programs show was looked up in Calc and Gnumeric.

TEST(NumberFormat, AddsTheUnitBehindTheDigits)
{
    // The unit comes out the same however it is written: quoted, escaped, in brackets, or after
    // padding marks, an exponent or a fraction. Colours, a text ahead of the digits and trailing
    // spaces don't count, and the three numbers reach the sections for positive, negative and
    // zero.
    for (const char* format :
         {"0.0\" cm\"", "0.0\\ \\c\\m", "General\" cm\"", "0.0_ \"cm\"", "0.0* \"cm\"", "0.0\" cm\"_)",
          "#,##0.0\" cm \"", "0.0 \"c\"\"m\"", "0.0 [$cm]", "0.0E+00\" cm\"", "[Red]\"ca. \"0.0\" cm\"", "0.0\" cm\";@",
          "0.0\u00A0\"cm\"", "# ?/?\" cm\"", "# ?/16\" cm\"",
          "_-* #,##0.00\" cm\"_-;-* #,##0.00\" cm\"_-;_-* \"-\"??\" cm\"_-;_-@_-", "#,##0.0\" cm\"_);(#,##0.0\" cm\")"})
        for (const auto& [number, text] : {std::pair(10.5, "10.5"), {-10.5, "-10.5"}, {0, "0"}})
            EXPECT_EQ(QarZebNumberFormat(format).AddedTo(number, text), " cm") << format << " " << text;
    EXPECT_EQ(QarZebNumberFormat("0.0\"kg\"").AddedTo(2, "2"), "kg");
    for (const char* words : {" inches", " pcs", " cm long", " h7", " см", " 厘米", "″", "′", "''", " µg", " ºC"})
        EXPECT_EQ(QarZebNumberFormat("0.0\"" + QarUnicodeString(words) + "\"").AddedTo(2, "2"), words);
    for (const char* format : {"[h]:mm", "[hh]:mm:ss;@", "[mm]:ss.00", "[Red][s]", "[h]:mm\" h\"", "[H]:MM", "[SS]"})
        EXPECT_EQ(QarZebNumberFormat(format).AddedTo(0.5, "0.5").Units(), QarZebNumberFormat::duration) << format;
    for (const char* format : {"0%", "0.0\\ %", "#,##0.00%;[Red]-0%"})
        EXPECT_EQ(QarZebNumberFormat(format).AddedTo(0.5, "0.5").Units(), QarZebNumberFormat::percentage) << format;

    // Nothing is added for text cells, currencies, units ahead of the digits, digits that go on
    // behind the text, clock times and dates, or an unclosed quote. A comma that scales also gives
    // nothing here, since the unit wouldn't fit the unscaled number.
    for (const char* format : {"General", "0.0", "@", "@\" cm\"", "0.0,\" km\"", "0,.0\" km\"", "0.0\" cm\"0",
                               "\"cm \"0.0", "0.00 [$K-1415]", "0.00 \"€\"", "0.0\" \u00B10.1\"", "0.0 [$USD]",
                               "0.0 \"£\"", "h:mm\" h\"", "yyyy\" m\"", "\"cm\"", "0.0\"", "0.0\\", ""})
        EXPECT_EQ(QarZebNumberFormat(format).AddedTo(10.5, "10.5"), "") << format;
    EXPECT_EQ(QarZebNumberFormat("0.0\" (cm)\"").AddedTo(10.5, "10.5"), "") << "a remark";
}

TEST(NumberFormat, HasSectionsForDifferentNumbers)
{
    // Without conditions the sections serve positive, negative and zero, and the first serves zero
    // when there is no third. With conditions the first match counts: under [>100] and [>0.1],
    // 1500 gives cm, 0.5 gives mm, and 0 fits neither and gets nothing.
    const struct {
        const char *format, *below, *zero, *half, *large; // -10.5, 0, 0.5 and 1500
    } cases[] = {
        {"0\"cm\";-0\"mm\"", "mm", "cm", "cm", "cm"},
        {"0\"cm\";-0\"mm\";0\"m\"", "mm", "m", "cm", "cm"},
        {"0\"cm\";-0\"mm\";@", "mm", "cm", "cm", "cm"},
        {"0\"cm\";;\"none\"", "", "", "cm", "cm"},
        {"0\"cm\";", "", "cm", "cm", "cm"},
        {"[<1]0\"mm\";0\"cm\"", "mm", "mm", "mm", "cm"},
        {"[Red][>=1000]0,\"km\";0\"m\"", "m", "m", "m", ""},
        {"[>100]0\"cm\";0\"mm\";0\"m\"", "mm", "m", "m", "cm"},
        {"[>100]0\"cm\";[>0.1]0\"mm\"", "", "", "mm", "cm"},
        {"[=0]\"-\";0\"cm\"", "cm", "", "cm", "cm"},
        {"[<>0]0\"cm\";0\"mm\"", "cm", "mm", "cm", "cm"},
        {"0\"cm\";[<-5]0\"mm\"", "mm", "", "cm", "cm"},
    };
    for (const auto& [code, below, zero, half, large] : cases) {
        const QarZebNumberFormat format(code);
        EXPECT_EQ(format.AddedTo(-10.5, "-10.5"), below) << code;
        EXPECT_EQ(format.AddedTo(0, "0"), zero) << code;
        EXPECT_EQ(format.AddedTo(0.5, "0.5"), half) << code;
        EXPECT_EQ(format.AddedTo(1500, "1500"), large) << code;
    }
}

TEST(NumberFormat, AddsZerosToWholeNumbers)
{
    // Padding is the count of zeros less the digits, sign aside: 00000 with 42 or -42 adds 000. It
    // needs a whole number written out in digits and a format of zeros alone, so 10.5, 1e+15, #00
    // and 000-000 add none.
    const struct {
        const char* format;
        double number;
        const char *text, *added;
    } cases[] = {{"00000", 42, "42", "000"},   {"00000", -42, "-42", "000"}, {"00000", 0, "0", "0000"},
                 {"00", 123, "123", ""},       {"00000", 10.5, "10.5", ""},  {"0", 7, "7", ""},
                 {"000-000", 42, "42", ""},    {"000.0", 42, "42", ""},      {"#00", 4, "4", ""},
                 {"\"A\"000", 42, "42", ""},   {"00\"x\"", 4, "4", "x"},     {"00000;-00000", 42, "42", "000"},
                 {"000000", 1e15, "1e+15", ""}};
    for (const auto& [format, number, text, added] : cases)
        EXPECT_EQ(QarZebNumberFormat(format).AddedTo(number, text), added) << format << " " << text;
}

// A comma behind the last digit divides by a thousand.
TEST(NumberFormat, MayShowANumberInThousands)
{
    // Two commas divide by 1000 twice, so 12500000 becomes 12.5; the result starts with an equals
    // sign. The comma has to follow digit places directly: one in a date, a literal or between
    // digit groups leaves the text empty.
    const struct {
        const char* format;
        double number;
        const char* shown;
    } cases[] = {{"0.0,\" kN\"", 12500, "=12.5 kN"},
                 {"#,##0.0,", -12500, "=-12.5"},
                 {"0.0,,\"M\"", 12500000, "=12.5M"},
                 {"0,.0\" km\"", 12500, "=12.5 km"},
                 {"[>=1000]0.0,\" kg\";0\" g\"", 1500, "=1.5 kg"},
                 {"[>=1000]0.0,\" kg\";0\" g\"", 500, ""},
                 {"#,##0\" g\"", 12500, ""},
                 {"0.0%", 0.5, ""},
                 {"[$-409]mmmm d, yyyy", 45356, ""},
                 {"ddd, d mmm, h:mm", 45356.5, ""},
                 {"m/d/yyyy, h:mm:ss.000 AM/PM", 45356.5, ""},
                 {"[h], \"h\"", 1.5, ""},
                 {"mm:ss.0, d mmm", 45356.5, ""},
                 {"\"No.\", 0", 12500, ""},
                 {"0\" kg\", \"dry\"", 12500, ""},
                 {"[<1]d, mmm;0.0,\" kN\"", 12500, "=12.5 kN"}};
    for (const auto& [code, number, shown] : cases) {
        const QarZebNumberFormat format(code);
        EXPECT_EQ(format.ShownScaled(number), shown) << code;
    }
}

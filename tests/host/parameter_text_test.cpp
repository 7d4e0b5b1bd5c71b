/*
 * Pins down how a line of text becomes a parameter. ReadParameter either returns one with its
 * name, type and value, or throws UnreadableParameter with a message for the user, and each of the
 * two tests goes through a table of texts for one of these outcomes. The engine has to run around
 * both of them.
 */
#include "ParameterText.h"
#include "QarIZebType.h"
#include "QarZebEngine.h"

#include <gtest/gtest.h>

namespace
{
class ParameterText : public testing::Test
{
  protected:
    // The engine is started once for the suite rather than for each test. A parameter that a test
    // reads is released at the end of its loop turn, so none is held when the engine ends.
    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }
};
} // namespace

TEST_F(ParameterText, TellsNameTypeAndValue)
{
    // The first colon or equals sign outside back quotes ends the name; in "x= a = `b : c " all
    // that follows belongs to the value. Blanks around the parts go, while those inside a name or
    // between quotes stay. Where no type is written, the unit in "20 mm" makes it a Length, and
    // "5%" becomes a Ratio of 0.05.
    const struct {
        const char *text, *name, *type, *value;
    } cases[] = {
        {" Width = 20 mm ", "Width", "Length", "20mm"},
        {"Width\t:\tLength =\t20\n", "Width", "Length", "20mm"},
        {"Load : Force", "Load", "Force", "<unset>"},
        {"p: ValuePointer", "p", "ValuePointer", "<unset>"},
        {"Holes: List", "Holes", "List", "List"},

        {"My  width=2", "My  width", "Integer", "2"},
        {"` My width ` = 2", " My width ", "Integer", "2"},
        {"`a:b=c`: Real = 2", "a:b=c", "Real", "2"},
        {"Plate\\`a=b`=2", "Plate\\a=b", "Integer", "2"},

        // Without a type the value tells it.
        {"x=+3", "x", "Integer", "3"},
        {"x=-.5", "x", "Real", "-0.5"},
        {"x=5%", "x", "Ratio", "0.05"},
        {"x=True", "x", "Boolean", "true"},
        {"x= a = `b : c ", "x", "String", "a = `b : c"},
        {"x=", "x", "String", ""},

        // Quotes keep a text as it is.
        {"x = \" 1,5 \" ", "x", "String", " 1,5 "},
        {"x = \"true\"", "x", "String", "true"},
        {"x: String = 1,5", "x", "String", "1,5"},
        {"x: String = \"1,5\"", "x", "String", "1,5"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.text);
        // An exception from here ends the whole test, whereas a failed EXPECT_EQ lets the
        // remaining rows run.
        const QarIZebParm_var parameter = ReadParameter(row.text);
        EXPECT_EQ(parameter->Name(), row.name);
        EXPECT_EQ(parameter->Type()->Name(), row.type);
        // IsSet tells "x=" from "Load : Force": the first is set to an empty text, the second has
        // no value at all.
        EXPECT_EQ(parameter->IsSet() ? parameter->Show() : "<unset>", row.value);
    }
}

TEST_F(ParameterText, TellsWhatIsWrong)
{
    // Ends the three complaints about unknown types. They are joined when the table is built,
    // which is why it holds std::string there and not const char*.
    const std::string usualTypes = "; usual ones are Real, Integer, Boolean, String, List, Length, Angle, Area, "
                                   "Volume, Mass, Density, Force and Pressure";
    // A bad value is judged by its type if one is written. Otherwise the complaint speaks of a
    // number and shows how to write the same as a String, with back quotes around a name that has
    // blanks, as in `my x`.
    const struct {
        // A correction is given where the meaning is clear. 1,250kg may be 1.250kg or 1250kg, so
        // both are offered. In 1234,567kg four digits stand before the comma, so it can't separate
        // thousands; in 1,250.5kg the point shows that it does. 1/2 and 2024-12-23 get no
        // correction, as they may be no numbers at all. -1 3/8in is -(1 + 0.375)in, thus -1.375in.
        const char* text;
        std::string complaint; // the whole one
    } cases[] = {
        {"x", "a value or a type is missing, as in Width=20mm or Width:Length"},
        {"`x = 3", "a back quote is missing"},
        {" = 3", "the name is missing"},
        {"`` = 3", "the name is missing"},
        {"x: Longueur = 3", "there is no type Longueur" + usualTypes},
        {"x: Program", "there is no type Program" + usualTypes},
        {"x: VoidType", "there is no type VoidType" + usualTypes},
        {"x: = 3", "the type is missing"},

        {"x: Length = 3deg", "this is no value of type Length; 3deg has the type Angle"},
        {"x: Length =", "the value is missing"},
        {"x: Length = 2,5 mm", "this is no value of type Length; numbers are written with a point, as in 2.5 mm"},
        {"x: Length = 5mn", "this is no value of type Length; there is no unit \"mn\""},
        {"x: Length = -1 3/8in", "this is no value of type Length; write: -1.375in"},
        {"x: Integer = 1.5", "this is no value of type Integer; only whole numbers fit"},
        {"x: Integer = 1e3", "this is no value of type Integer; write: 1000"},
        {"x: Integer = 1.000", "this is no value of type Integer; write: 1"},
        {"x: List = 3", "this is no value of type List; a new list is empty, fill it then"},

        {"x = 1,5", "this is no number; numbers are written with a point, as in 1.5. For a text, write x:String=1,5"},
        {"x=1,250kg",
         "this is no number; numbers have no comma: write 1.250kg, or 1250kg if it separates thousands. For a "
         "text, write x:String=1,250kg"},
        {"x=1234,567kg", "this is no number; numbers are written with a point, as in 1234.567kg. For a text, write "
                         "x:String=1234,567kg"},
        {"`my x` = -5 mn", "this is no number; there is no unit \"mn\". For a text, write `my x`:String=-5 mn"},
        {"x=.5x", "this is no number; there is no unit \"x\". For a text, write x:String=.5x"},
        {"x=5°", "this is no number; instead of \"°\", write: deg. For a text, write x:String=5°"},
        {"x=5 Grad", "this is no number; instead of \"Grad\", write: deg. For a text, write x:String=5 Grad"},
        {"x=7850kg/m3", "this is no number; instead of \"kg/m3\", write: kg_m3. For a text, write x:String=7850kg/m3"},
        {"x=5kg*9.81m/s2", "this is no number. For a text, write x:String=5kg*9.81m/s2"},
        {"x=20mm x 30mm", "this is no number. For a text, write x:String=20mm x 30mm"},
        {"x=1/2", "this is no number. For a text, write x:String=1/2"},
        {"x=2024-12-23", "this is no number. For a text, write x:String=2024-12-23"},
        {"x=3x3", "this is no number; there is no unit \"x3\". For a text, write x:String=3x3"},
        {"x=1 000", "this is no number; write: 1000. For a text, write x:String=1 000"},
        {"x=-1 234 567,5 mm", "this is no number; write: -1234567.5 mm. For a text, write x:String=-1 234 567,5 mm"},
        {"x=1.000.000", "this is no number; write: 1000000. For a text, write x:String=1.000.000"},
        {"x=2·10⁵N", "this is no number; write: 2e5N. For a text, write x:String=2·10⁵N"},
        {"x=1,5 N/mm²", "this is no number; instead of \"N/mm²\", write: N_mm2. For a text, write x:String=1,5 N/mm²"},
        {"x=2.1 * 10^-5", "this is no number; write: 2.1e-5. For a text, write x:String=2.1 * 10^-5"},
        {"x=1,250.5kg", "this is no number; write: 1250.5kg. For a text, write x:String=1,250.5kg"},
        {"x=230/400V", "this is no number. For a text, write x:String=230/400V"},
        {"x=24.12.2026", "this is no number. For a text, write x:String=24.12.2026"},
        {"x=1e999", "this is no number. For a text, write x:String=1e999"},
        {"x=−5", "this is no number; write: -5. For a text, write x:String=−5"}, // a minus sign out of a document
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.text);
        try {
            // Returning is the failure here. ADD_FAILURE records it without throwing, so the loop
            // goes on to the next row.
            ReadParameter(row.text);
            ADD_FAILURE() << "it was read";
        } catch (const UnreadableParameter& error) {
            // The right side is a std::string, so the texts are compared and not their addresses.
            // An exception of another type isn't caught and ends the test.
            EXPECT_EQ(error.what(), row.complaint);
        }
    }
}

/*
 * Types commands the way people say them and checks that the session's complaint holds a corrected
 * command that works at once. The fixture sets the parameters that the cases calculate with.
 * FollowOnce runs the wrong text, builds the right one from the complaint, runs that, prints the
 * result and deletes the relation, so that the next case meets the same document. Three tests walk
 * through lists of cases with it; the last two look at the complaint itself, where no ready
 * command is expected or a wrong one must not appear.
 */
#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <gtest/gtest.h>

// What people write as they say it, and texts that elsewhere join numbers without unit. One advice is enough, and gives
// what was meant.

namespace
{
// The bases are constructed before the members, so TestFolder is ready when the session asks Path
// for its file name.
class SpokenForm : public testing::Test, protected TestFolder
{
  protected:
    SpokenForm()
    {
        // The expected results are calculated from these values. Those without a value, such as G
        // and R, are there to receive results of a certain type. Neither l nor V is set, so cases
        // with them test names in the wrong case.
        for (const char* parameter :
             {"d = 8mm",     "L = 40mm",  "D1 = 20.02mm", "D2 = 19.98mm", "D3 = 20.03mm", "F1 = 3kN",
              "F2 = 4kN",    "F = 3kN",   "m = 2.5kg",    "p = 3bar",     "T = 20degC",   "v = 3m_s",
              "n = 1450rpm", "w = 30deg", "z1 = 20",      "z2 = 45",      "k: Real = 3",  "Mat = Steel",
              "G: Length",   "R: Real",   "S: String",    "Sum: Force",   "Turn: Angle"})
            session.Run(std::string("parameter ") + parameter);
    }

    // What the document shows after the advice has been typed.
    std::string FollowOnce(const std::string& wrong, const std::string& name)
    {
        session.Run(wrong);
        // The message is kept, since Complaints is asked again after the second command and has to
        // be empty then. It is initialized before right, which needs it.
        const std::string message = session.Complaints(), right = WithAdvice(wrong, message);
        EXPECT_NE(right, wrong) << message;
        session.Run(right);
        EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << right;
        const std::string shown = session.Run("print " + name);
        // Takes away what the case made, after its result was printed. Otherwise the next relation
        // would not be number 1, and a formula for R would meet the rule that still computes R.
        session.Run(wrong.starts_with("check")  ? "delete Check.1"
                    : wrong.starts_with("rule") ? "delete Rule.1"
                                                : "delete Formula.1");
        return shown;
    }

    // Declared before the session, so it is constructed first and destroyed last.
    const Engine engine;
    DirectSession session{Path("spoken.qar")};
};
} // namespace

TEST_F(SpokenForm, GivesAValue)
{
    // For example, AVERAGE takes D1:D3 as three parameters: (20.02 + 19.98 + 20.03)/3 = 20.01. V
    // stands for v: 3 m/s are 180 m/min, and divided by 900/min that is 200mm.
    const struct {
        const char *wrong, *shown;
    } cases[] = {
        // Cells
        {"formula G = AVERAGE(D1:D3)", "G = 20.01mm"},
        {"formula G = MAX(D1:D3)*2", "G = 40.06mm"},
        {"formula Sum = SUM(F1:F2)", "Sum = 7000N"},
        {"formula G = LARGE(D1:D3; 2)", "G = 20.02mm"},
        // Ratios
        {"formula R = z2 : z1", "R = 2.25"},
        {"rule R = z2 : z1", "R = 2.25"},
        // Products, names in small letters, and units without a number
        {"formula G = (2 x 3mm) + l", "G = 46mm"},
        {"rule if mat = 'Steel' then r = 2 x 3 else r = 1", "R = 6"},
        {"formula G = V/(900/min)", "G = 200mm"},
        // In a unit
        {"formula R = L in inch", "R = 1.57480315"},
        {"formula R = d + L in cm", "R = 4.8"},
        {"formula R = L [inch]", "R = 1.57480315"},
        {"formula R = v in km/h", "R = 10.8"},
        {"formula R = T in °C", "R = 20"},
        {"formula R = d/L in %", "R = 20"},
        {"formula G = L in mm", "G = 40mm"},
        {"formula G = k in mm", "G = 3mm"},
        {"rule R = L in millimeters", "R = 40"},
        // With a note
        {"formula Turn = Math.atan2(d, d)*180/Math.PI", "Turn = 45deg"},
    };
    for (const auto& [wrong, shown] : cases) {
        // The name to print is what stands before the first space: "G = 20.01mm" gives "G".
        const std::string all = shown, name = all.substr(0, all.find(' '));
        EXPECT_EQ(FollowOnce(wrong, name), all + "\n") << wrong;
    }
}

// The texts are those that a spreadsheet or Python gives for plain numbers in the units that are shown here.
TEST_F(SpokenForm, JoinsNumbersWithoutUnit)
{
    // A length counts in mm unless the text behind it names a unit: 40mm before " in" gives
    // 1.57480315, but " in stock" is no inch, so 8 stays 8. Sums come before joining, so d + L
    // gives 48.
    const struct {
        const char *wrong, *text;
    } cases[] = {
        {"\"M\" & d & \"x\" & L", "M8x40"},
        {"\"M\" & d + L & \"-\" & z1 & Mat", "M48-20Steel"},
        {"\"M\" & d + 2", "M10"},
        {"CONCATENATE(\"M\"; d; \"x\"; L)", "M8x40"},
        {"f\"M{d}x{L}\"", "M8x40"},
        {"\"M{}x{}\".format(d, L)", "M8x40"},
        {"\"M\" + str(d) + \"x\" + str(L)", "M8x40"},
        // With the unit that the text tells
        {"d & \" mm, \" & L & \" in\"", "8 mm, 1.57480315 in"},
        {"L & \" cm long, \" & d & \" in stock\"", "4 cm long, 8 in stock"},
        {"\"n=\" & n & \" rpm, \" & p & \" bar, \" & T & \" °C, \" & w & \"°\"", "n=1450 rpm, 3 bar, 20 °C, 30°"},
        {"str(m) + \" g\"", "2500 g"},
        // Rounded
        {"\"M\" & TEXT(d; \"000\")", "M008"},
        {"\"M\" & INT(D2) & \"x\" & Round(D2)", "M19x20"},
        {"f\"{D2:.0f} or {D2:.1f} mm\"", "20 or 20 mm"},
        {"\"M\" & TEXT(L/3; \"0.00\")", "M13.33"},
    };
    for (const auto& [wrong, text] : cases)
        EXPECT_EQ(FollowOnce(std::string("formula S = ") + wrong, "S"), std::string("S = ") + text + "\n") << wrong;
    // The language's own sign keeps units, and nobody is told off for it.
    session.Run("formula S = \"M\" + d");
    // A complaint would stand beside the printed value and fail the comparison. With + the result
    // is M8mm, where & led to M8.
    EXPECT_EQ(session.Complaints() + session.Run("print S"), "S = M8mm\n");
}

TEST_F(SpokenForm, Compares)
{
    // A unit at the end holds for both limits: L is 4 cm, so "not between 3 and 5 cm" is false. In
    // the third case "and" binds before "or": k > 1 alone makes it true, while the other grouping
    // would end in k > 5 and be false.
    const struct {
        const char* wrong;
        bool holds;
    } cases[] = {
        {"L between 30 and 50 mm", true},
        {"L is not between 3 and 5 cm", false},
        {"k > 1 or L between 5 and 6 cm and k > 5", true},
        {"L within 41 to 50 mm", false},
        {"3 < L < 5 cm", true},
        {"41 mm <= L <= 50", false},
        {"-5 < T < 25 °C", true},
        {"0.1 < p < 0.5 N/mm²", true},
        {"L >= 30 mm <= 35 mm", false},
        {"L >= 3 and <= 5 cm", true},
        {"L < 3 or > 5 cm", false},
        {"L is at least 30 and at most 35 mm", false},
        {"L must not exceed 40 mm", true},
        {"L is less than or equal to 40 mm", true},
        {"L is 30 or 40 mm", true},
        {"L is greater than 4 cm", false},
        {"Mat is not \"Steel\"", false},
        {"Mat is either \"Brass\" or \"Steel\"", true},
        {"Mat is in (\"Brass\", \"Steel\")", true},
    };
    for (const auto& [wrong, holds] : cases)
        EXPECT_EQ(FollowOnce(std::string("check ") + wrong, "Check.1"),
                  holds ? "Check.1 = true\n" : "Check.1 = false\n")
            << wrong;
    EXPECT_EQ(FollowOnce("rule if F exceeds 2 kN and L is at most 50 mm then R = 3 else R = 4", "R"), "R = 3\n");
}

TEST_F(SpokenForm, TellsWhereTheMessageOfACheckBelongs)
{
    // Both passes expect Check.1 in the advice, so the refused command must not leave a check
    // behind.
    for (const char* check : {"m <= 2 kg else \"use a crane\"", "m <= 2 kg, otherwise warn: \"use a crane\""}) {
        session.Run(std::string("check ") + check);
        EXPECT_EQ(session.Complaints(), "the message of a check has its own command; write 'check m <= 2 kg', then "
                                        "'set Check.1\\warning = use a crane'\n");
    }
}

TEST_F(SpokenForm, IsntToldWhereNobodyKnows)
{
    // Each command has to draw a complaint, but one without the given piece of text, which would
    // belong to advice that changes the meaning.
    const struct {
        const char *command, *never; // would be another value
    } cases[] = {
        {"formula G = SUM(D1:D9)", "D1 + "}, // cells that don't exist
        {"rule R = 3 : G = 5mm", "/"},       // statements
        {"check Mat is one of \"Brass\", \"Steel\"", "warning"},
        {"formula Turn = atan2(d, L) if k > 1 else 5deg", "write 'rule"}, // without the note
    };
    for (const auto& [command, never] : cases) {
        session.Run(command);
        const std::string message = session.Complaints();
        EXPECT_NE(message, "") << command;
        EXPECT_EQ(message.find(never), std::string::npos) << message;
    }
}

/*
 * Types texts whose units, degrees or shares are off and holds the session's complaints against
 * what was meant. The usual path is to run a command, read Complaints(), put the advice into the
 * text, run that and compare the printed value. The fixture gives each test its own folder, engine
 * and session with the same parameters. Within a test, relations have to be deleted again, because
 * later commands count on names like Rule.1. The last tests turn to when a slip is told, and to
 * similar texts that must bring no complaint.
 */
#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>
#include <numbers>

// Texts that read, but hardly mean what they give. Whoever types one is told, and gets the value that was meant. The
// same texts without the slip stand without a word.

namespace
{
// Run from first to last, so a list is declared before it is set. B lies beyond a full turn to
// give mod something to take off: 370deg leaves 10deg. A is about 0.53rad, so rounding in radians
// would give 1rad instead of the 30deg that is meant.
constexpr const char* setUp[] = {
    "parameter A = 30.4deg",     "parameter B = 370deg",        "parameter L = 12.65mm",
    "parameter R = 100mm",       "parameter t = 5mm",           "parameter P = 1bar",
    "parameter T = 290K",        "parameter Sizes: List",       "set Sizes = List(2mm, 3mm)",
    "parameter Others: List",    "parameter Total: Mass",       "action Turn(by : #In Angle) = Turned = by",
    "parameter Net: Real = 250", "parameter Yield: Real = 0.9", "parameter Turning = 90.2deg_s",
    "parameter Rotor = 2kgm2",   "parameter Torque: Moment",    "parameter Holes = 8",
    "parameter Taper: Real = 30"};

struct Slip {
    const char *type, *wrong;
    // Lengths count in mm and angles in degrees, as the number is read back from printed text:
    // 12.7 stands for 12.7mm. Pressures count in Pa, so -20degC at 1bar and 290K gives 253.15 *
    // 1e5 / 290.
    double meant; // as it is shown
};

using std::numbers::pi;
const double degree = pi / 180;

// In round(A/5)*5, 30.4/5 = 6.08 becomes 6 and gives 30. In 30*R*sin(30)/2 only the 30 inside the
// sine is an angle, so the result is 3000*0.5/2 = 750. In 2*Net + 50.00 - 3% + 7 the share takes
// 3% off the 550 before it and leaves the 7 alone, which gives 540.5.
const Slip slips[] = {
    // Angles are rounded in degrees.
    {"Angle", "round(A)", 30},
    {"Angle", "ceil(A)", 31},
    {"Angle", "2*floor(A + 5deg)", 70},
    {"Angle", "round(A/5)*5", 30},
    {"Angle", "round(A)*1rad", 30},
    {"Angle", "ceil(Turning*1.01s)", 92},
    {"Angle", "mod(B, 360)", 10},
    {"Angle", "mod(B, 360deg)", 10},
    {"Angle", "2*mod(B - A, 360deg)", 2 * (370 - 30.4)},
    {"Real", "int(A)", 30},
    {"Real", "int(A) + round(-A)", 0},
    {"Real", "mod(B, 360)", 10},
    {"Real", "int(360/A)", 11},
    {"Real", "sin(round(A))", 0.5},
    {"Real", "cos(mod(B, 360))", std::cos(10 * degree)},
    // Lengths have decimals in the unit that is shown.
    {"Length", "round(L, \"\", 1)", 12.7},
    {"Length", "round(L, 1)", 12.7},
    {"Length", "round(2*L + 1mm, 0)", 26},
    {"Real", "round(L/1mm, 1)", 12.7},
    {"Length", "mod(R, L)", 100 - 7 * 12.65},
    // Angles know their unit.
    {"Real", "cos(A*PI/180)", std::cos(30.4 * degree)},
    {"Length", "2*PI*R*(A + B)/360", 100 * 400.4 * degree},
    {"Real", "2*A*57.3", 60.8},
    // So do numbers of degrees.
    {"Length", "R*sin(180/Holes)", 100 * std::sin(pi / 8)},
    {"Length", "R*cos((Holes - 1)*360/Holes) + R", 100 * (1 + std::cos(7 * pi / 4))},
    {"Length", "30*R*sin(30)/2", 750},
    {"Real", "tan(90 - Taper) - cos(Taper/2)", std::tan(60 * degree) - std::cos(15 * degree)},
    {"Real", "tan(-3)", std::tan(-3 * degree)},
    {"Length", "R*(PI*Taper/180 - sin(Taper))", 100 * (pi / 6 - 0.5)},
    {"Real", "Taper/360 - sin(Taper)", 1. / 12 - 0.5},
    {"Real", "sin(Taper*Holes)", std::sin(240 * degree)},
    // There is a parameter t.
    {"Length", "2*L - 2t - 1t", 10.3},
    // A minus before a temperature belongs to it.
    {"Pressure", "-20degC*P/T", 253.15e5 / 290},
    {"Pressure", "max(-20degC*P/T, P/2)", 253.15e5 / 290},
    // A share belongs to what stands before it.
    {"Real", "Net + 19%", 297.5},
    {"Real", "2*Net + 50.00 - 3% + 7", 550 * 0.97 + 7},
};

class LikelySlips : public testing::Test, protected TestFolder
{
  protected:
    LikelySlips()
    {
        // The action in setUp writes to Turned, so this parameter has to exist before it.
        for (const char* command : {"parameter Turned: Angle", "parameter Count: Real", "parameter Turns: Real"})
            session.Run(command);
        for (const char* command : setUp) session.Run(command);
    }
    double ValueOf(const std::string& name)
    {
        // For "Result = 12.7mm" the reading starts at "12.7mm" and atof stops at the unit, which
        // leaves 12.7.
        const std::string shown = session.Run("print " + name);
        return std::atof(shown.c_str() + shown.find("= ") + 2);
    }

    // Declared before the session, so it is built first and destroyed after it. The folder is a
    // base class and outlives both.
    const Engine engine;
    DirectSession session{Path("box.qar")};
};
} // namespace

TEST_F(LikelySlips, AreToldWithWhatIsMeant)
{
    for (const auto& [type, wrong, meant] : slips) {
        session.Run(std::string("parameter Result: ") + type);
        session.Run(std::string("rule Result = ") + wrong);
        // Copied at once, since the commands below bring complaints of their own.
        const std::string message = session.Complaints(), right = WithAdvice(wrong, message);
        EXPECT_NE(right, wrong) << message;
        session.Run("delete Rule.1"); // if it was made
        session.Run("rule Result = " + right);
        EXPECT_EQ(session.Complaints(), "") << right;
        // The tolerance is relative, so a row that means 0, like int(A) + round(-A) with 30 - 30,
        // must give exactly 0. It also tells 60.8 from the 60.8045 that 2*A*57.3 would give if
        // 57.3 were simply multiplied in.
        EXPECT_NEAR(ValueOf("Result"), meant, 1e-8 * std::abs(meant)) << right;
        session.Run("delete Rule.1");
        session.Run("delete Result");
    }
}

TEST_F(LikelySlips, AreNotAdvised)
{
    // The unit of the result decides what is rounded. Turning*1.01s is 91.102deg and goes up to
    // 92, while Rotor*Turning/1s is a moment of 2*1.574 = 3.149 and goes up to 4.
    const struct {
        const char *wrong, *name;
        double meant;
    } cases[] = {
        {"formula Count = INT(A)", "Count", 30},
        {"formula Count = 2*trunc(B)", "Count", 740},
        {"formula Turned = ROUND(A)", "Turned", 30},
        {"formula Turned = ROUNDUP(Turning*1.01s;0)", "Turned", 92},
        {"formula Torque = ROUNDUP(Rotor*Turning/1s;0)", "Torque", 4},
        {"set Count = int(360/A)", "Count", 11},
        {"set Turned = 2*ceil(A)", "Turned", 62},
    };
    for (const auto& [wrong, name, meant] : cases) {
        session.Run(wrong);
        std::smatch advice;
        // The message holds either the bare text behind "Write: " or a whole formula command; the
        // group takes just the right side, without a closing quote. ASSERT ends the test here, as
        // there would be nothing to type below.
        ASSERT_TRUE(
            std::regex_search(session.Complaints(), advice, std::regex("(?:Write: |write 'formula .* = )(.+?)'?\n")))
            << wrong << "\n  " << session.Complaints();
        session.Run(std::string("formula ") + name + " = " + advice[1].str());
        EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << advice[1];
        EXPECT_NEAR(ValueOf(name), meant, 1e-8 * meant) << wrong;
        // Frees the parameter, since several rows give Count or Turned a formula and each expects
        // to be Formula.1.
        session.Run("delete Formula.1");
    }
}

TEST_F(LikelySlips, AreVariablesWithoutTheirUnit)
{
    // In the third row L is 12.65mm and thus over 1cm, so x takes A. In the rows with x*1mm the
    // variable is rightly a number, and only the product that goes into the list has a unit.
    const struct {
        const char *wrong, *meant; // what Others holds once the variable has its type
    } cases[] = {
        {"let x (Real) x = 10mm Others.Append(x)", "List(10mm)"},
        {"let x (Real) x = 0 x = x + L Others = List(2kg, 2*x)", "List(2kg, 25.3mm)"},
        {"let x (Real) if L > 1cm { x = A } else { x = B } Others[1] = x", "List(30.4deg)"},
        {"let x (Real) for x inside Sizes { Others.Append(x) }", "List(2mm, 3mm)"},
        {"let x (Real) x = 2.5 Others.Append(x*1mm)", "List(2.5mm)"},
        {"let x (Real) for x inside List(2, 3.5) { Others.Append(x*1mm) }", "List(2mm, 3.5mm)"},
    };
    for (const auto& [wrong, meant] : cases) {
        session.Run(std::string("rule ") + wrong);
        std::smatch declaration;
        ASSERT_TRUE(std::regex_search(session.Complaints(), declaration, std::regex(": (let (x|item) .+)\n"))) << wrong;
        session.Run("delete Rule.1");
        // No item here is a length over 1m, so the filter empties the list. Otherwise an item
        // stored by the wrong text would show up beside those of the right one.
        session.Run("set Others = Others.Filter(\"Length\", \"x > 1m\")");
        const bool isOfVariable = declaration[2] == "x";
        // A type for x replaces its declaration. A declaration of item takes the place of the
        // whole Others call, which \S* can match because it holds no spaces, and the item is then
        // appended.
        const std::string right =
            std::regex_replace(wrong, std::regex(isOfVariable ? "let x \\(Real\\)" : "Others\\S*"),
                               declaration[1].str() + (isOfVariable ? "" : " Others.Append(item)"));
        session.Run("rule " + right);
        EXPECT_EQ(session.Complaints(), "") << right;
        EXPECT_EQ(session.Run("print Others"), std::string("Others = ") + meant + "\n") << right;
        session.Run("delete Rule.1");
        session.Run("set Others = Others.Filter(\"Length\", \"x > 1m\")");
    }
    session.Run("rule let x (Real) Total = 0kg for x inside Sizes { Total = Total + x }"); // a mass of lengths
    EXPECT_NE(session.Complaints().find("let x (Length)"), std::string::npos) << session.Complaints();
}

// Whoever writes a text over an empty list can't be told yet what its items measure.
TEST_F(LikelySlips, AreToldWithTheFirstItemsOfAList)
{
    // Cuts off what stands before the first ": ", so that a complaint compares equal whether a
    // rule was typed or a list was filled. An empty text is handed back as it is, since substr
    // would throw at npos.
    const auto complaint = [&](const std::string& command) {
        session.Run(command);
        const std::string told = session.Complaints(); // may begin with the name of the rule
        return told.empty() ? told : told.substr(told.find(": "));
    };
    // One loops over the items, the other takes the first behind a check of the size. While Masses
    // is empty, neither gives x a value with a unit, so there is nothing to tell.
    const std::string sum = "let x (Real) R = 0mm for x inside Masses { R = R + x }",
                      first = "let x (Real) if Masses.Size() > 0 { x = Masses[1] } R = x";
    for (const std::string& text : {sum, first, sum + " Turn.Run(A)"})
        for (const bool isReopened : {false, true}) {
            session.Run("parameter Masses: List");
            EXPECT_EQ(complaint("rule " + text), "");
            if (isReopened) session.Run("reopen");
            const std::string told = complaint("set Masses = List(2kg, 3kg)");
            EXPECT_NE(told.find("Mass"), told.npos) << text << told;
            EXPECT_EQ(complaint("set Masses = List(4kg)"), "");
            session.Run("delete Rule.1");
            EXPECT_EQ(complaint("rule " + text), told) << "typed over a full list";
            session.Run("delete Rule.1");
            session.Run("delete Masses");
        }
    session.Run("parameter Masses: List");
    // Here m has the type of the items, so filling the list stays quiet. This rule is kept, which
    // makes the one further down Rule.2.
    session.Run("rule let m (Mass) Total = 0kg for m inside Masses { Total = Total + m }");
    EXPECT_EQ(complaint("set Masses = List(2kg, 3kg)"), "");

    session.Run("set Others = Others.Filter(\"Length\", \"x > 1m\")");
    session.Run("parameter Mixed: List");
    session.Run("action Add(n : #In Real) = let x (Real) Net = n for x inside Mixed { Net = Net + x }");
    session.Run("rule let x (Real) let y (Length) Net = 0 t = 0mm for x inside Mixed { Net = Net + x } "
                "for y inside Others { t = t + y }");
    const std::string lost =
        ": \"x\" loses its unit in lists and loops. Declare the variable with its type: let x (Length)\n";
    EXPECT_EQ(complaint("set Mixed = List(2mm)"), lost);
    EXPECT_EQ(complaint("set Others = List(2mm)"), "") << "told again";
    session.Run("delete Rule.2");
    EXPECT_EQ(complaint("run Add(3)"), lost);
    EXPECT_EQ(complaint("run Add(4)"), "");
    session.Run("parameter Filled: List");
    // The rule fills the list itself before its loop, so the slip shows as soon as it is typed.
    EXPECT_EQ(complaint("rule let x (Real) Filled = List(L, R) Net = 0 for x inside Filled { Net = Net + x }"), lost);
}

TEST_F(LikelySlips, AreToldWhereverATextIsTyped)
{
    // The order counts: modify needs the Formula.1 made just before it, and the last check
    // compares with the Others that the command before it has filled.
    for (const char* command :
         {"formula Count = int(A)", "modify Formula.1 = 2*int(A)", "check int(A) > 5", "constraint int(A) > 5",
          "law A, Turns = Turns = int(A)", "reaction A = Turned = int(A)", "action Go() = Turn.Run(int(A))",
          "action Half(x : #In Angle) = Turned = int(x)", "set Others = List(int(A))", "check Sizes == Others"}) {
        session.Run(command);
        const std::string message = session.Complaints();
        // One line feed is one complaint, so a slip that is told twice fails as well.
        EXPECT_EQ(std::ranges::count(message, '\n'), 1) << command << "\n  " << message;
    }
    // Neither opening the document nor a new value of A may repeat what was told when the texts
    // were typed.
    session.Run("reopen");
    EXPECT_EQ(session.Complaints(), "");
    session.Run("set A = 35deg");
    EXPECT_EQ(session.Complaints(), "");
}

TEST_F(LikelySlips, AreNotSeenInWhatIsRight)
{
    // Near neighbours of the slips above. 2*PI/A divides radians by an angle, and Taper/57.3 is
    // converted already. Net + 19% means 19% of 250, but Yield is 0.9 and a share itself, so Yield
    // + 5% stays a plain sum of 0.95.
    for (const char* text : {"Count = int(2*PI/A)",
                             "Count = int(R*A/5mm)",
                             "Count = floor(A/1deg)",
                             "Count = round(A*180/PI)",
                             "Count = mod(A*180/PI, 90)",
                             "Count = round(A/B, \"\", 2)",
                             "Count = int(B/2/PI)",
                             "Count = sin(30*PI/180*1rad)",
                             "Count = sin(2*PI*Taper) + sin(Taper/57.3)",
                             "Count = sin(Yield) + cos(0.5) + sin(100*Yield)",
                             "Count = Taper - sin(Taper)",
                             "Count = 2**(-Taper/9)*cos(2*Taper)",
                             "Count = sin(Taper*Net) + sin(Taper*Net/10 + 0.5)",
                             "Count = sin(180*L/R*1deg) + sin(314*L/1m)",
                             "Turned = round(A, \"deg\", 0)",
                             "Turned = round(A/1deg)*PI/180",
                             "Count = -20degC/1K + T/1K",
                             "Count = Yield + 5%",
                             "Count = 150% - 5%",
                             "Count = 50/Net + 5%",
                             "Count = Net*(1 + 5%)",
                             "Count = -(20degC*P/T)/1Pa",
                             "Count = P*-20degC/T/1Pa",
                             "if Sizes == Sizes and Sizes <> NULL { Count = 1 }",
                             "let x (Real) x = L Count = x/1mm Others = List(x/1mm, 2*L)",
                             "let x (Real) Count = 0 for x inside Sizes { if x > 2.5mm { Count = Count + x/1mm } }",
                             "let x (Real) x = 2mm Others = List(L + x, max(L, x), L*(x/1mm + 1))",
                             "let x (Real) x = L Others.Append(x) x = P Others.Append(x)"}) { // no type fits both
        session.Run(std::string("rule ") + text);
        EXPECT_EQ(session.Complaints(), "") << text;
        session.Run("delete Rule.1");
    }
}

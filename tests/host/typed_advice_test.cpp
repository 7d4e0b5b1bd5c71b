/*
 * Checks that the advice in the engine's messages can be followed as it stands. All tests but the
 * last, which uses a shell, build small documents through a DirectSession and run commands that
 * are wrong or look so. They take the advice out of Complaints(), as whole commands by CommandsIn,
 * as a corrected text by WithAdvice or by a regular expression, run it, and compare the printed
 * values with what the user meant. Some expect the opposite: a message that offers no text, or no
 * message at all. Complaints() speaks of the latest command, so a message is read before the next
 * Run.
 */
#include "DirectSession.h"
#include "Shell.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <fstream>
#include <gtest/gtest.h>
#include <regex>
#include <sstream>
#include <vector>

// Whoever types what a message advises, exactly as it stands there, gets what was meant.

namespace
{
struct WrongLine {
    // Commands stand one to a line and run in that order. Those before the last set the scene, and
    // the last brings the message whose advice is tried. In wrongWords the field holds a single
    // command, because there the test sets the scene itself.
    const char* commands; // the last one is wrong
    // Compared as a whole line, so it has to be spelled and rounded as the session prints it:
    // 2*20mm*20mm is expected as Area = 0.0008m2.
    const char* expected; // a line that "print" or "relations" shows once the advice is followed
};

// Some values say more than arithmetic. 1 1/2 in is 1.5 times 25.4mm, so 38.1mm. In the last case
// with PI, a parameter of 3.0 takes that name after a rule has used the constant, and A = 6 shows
// that the rule reads the parameter once the advice is followed. <unset> stands where the
// parameter gets another type and nothing has computed it since. Price = 3 beside a rule that
// needs n > 5 shows that the value stays while the condition fails.
const WrongLine wrongLines[] = {
    // A formula where a value stands
    {"parameter Width = 20mm\nparameter Half = Width/2", "Half = 10mm"},
    {"parameter Width = 20mm\nparameter Area = 2*Width*Width", "Area = 0.0008m2"},
    {"parameter Width = 20mm\nparameter Half: Mass = Width/2", "Half = 10mm"},
    {"parameter Width = 20mm\nparameter Half = =Width/2", "Half = 10mm"},
    {"parameter My width = 20mm\nparameter My half = `My width`/2", "My half = 10mm"},
    {"parameter `a = b` = 20mm\nparameter `b: c` = `a = b`/2", "b: c = 10mm"},
    {"parameter Höhe = 20mm\nparameter Größe = `Höhe`/2", "Größe = 10mm"},
    {"parameter Höhe = 20mm\nparameter Größe = Höhe/2", "Größe = 10mm"},
    {"parameter My width = 20mm\nparameter Half = 3mm + My width / 2", "Half = 13mm"},
    {"parameter My width = 20mm\nformula Half = (5mm+My width)/2", "Half = 12.5mm"},
    {"parameter Width = 20mm\nparameter \"Half\" = Width/2", "\"Half\" = 10mm"},
    {"parameter Width = 20mm\nparameter Bob's half = Width/2", "Bob's half = 10mm"},
    {"parameter Name = ab\nparameter Label = \"it's '\" + Name + \"'\"", "Label = it's 'ab'"},
    {"parameter Width = 20mm\nparameter Height = 1mm\nset Height = 2*Width", "Height = 40mm"},
    {"parameter Width = 20mm\nHalf = Width/2", "Half = 10mm"},
    {"parameter Width = 20mm\nformula Half = Width/2", "Half = 10mm"},
    {"parameter Width = 20mm\nparameter Count = 3\nformula Count = Width/5mm", "Count = 4"},
    {"parameter Width = 20mm\nparameter Count = 3\nset Count = Width", "Count = 20mm"},
    {"parameter h = 2m\nparameter A = 5*h^2 + 3m^2", "A = 23m2"},
    {"parameter h = 5mm\nparameter L = 1m\nparameter Slope: Angle = h/L", "Slope = 0.286478898deg"},
    {"parameter h = 5mm\nparameter L = 1m\nparameter Slope = 1deg\nset Slope = 2*h/L", "Slope = 0.572957795deg"},
    {"parameter h = 2m\nparameter Slope = 1deg\nset Slope = atan(h/2m)*180/PI", "Slope = 45deg"},
    {"parameter n = 4\nparameter Gap: Length = n + 2.5", "Gap = 6.5mm"},
    {"parameter L = 6m\nparameter t = 2s\nparameter v = L/t", "v = 3m_s"},
    {"parameter t = 2s\nparameter w = 3rad/t", "w = 1.5rad_s"},
    {"parameter v = 6m_min2", "v = 0.00166666667m_s2"},
    {"parameter n = 1450/min", "n = 24.1666667Hz"},
    {"parameter n = 1450 1/min", "n = 24.1666667Hz"},
    {"parameter n = 1450 min-1", "n = 24.1666667Hz"},
    {"parameter n: Frequency\nset n = 1450min^-1", "n = 24.1666667Hz"},
    {"parameter n = 9/h", "n = 0.0025Hz"},
    // Numbers in other notations
    {"parameter Steel = 7.85 g/cm³", "Steel = 7850kg_m3"},
    {"parameter Steel: Density := 7,85 g/cm³;", "Steel = 7850kg_m3"},
    {"parameter Runway = 12 500 mm", "Runway = 12500mm"},
    {"parameter Hose = 1 1/2 in", "Hose = 38.1mm"},
    {"parameter Width = 5 [mm]", "Width = 5mm"},
    {"parameter Width = 20mm\nset Width (cm) = 2,5", "Width = 25mm"},
    {"parameter Width = 20mm\nset Width: in = 1", "Width = 25.4mm"},
    {"parameter Width = 20mm\nformula Width [in] = 2", "Width = 50.8mm"},
    {"parameter Width = 20mm\nset Width := 25", "Width = 25mm"},
    {"parameter `a=b` = 1.500,5 mm", "a=b = 1500.5mm"},
    {"parameter Cycle = 0:02:30", "Cycle = 150s"},
    {"parameter Cycle = 0s\nset Cycle = 0:02:31", "Cycle = 151s"},
    {"parameter Play = 1mm\nPlay = - 1,25 mm", "Play = -1.25mm"},
    {"parameter Play = 1mm\nparameter Gap = 1mm\nsymmetric Gap = 2*Play + 0,5", "Gap = 2.5mm"},
    {"parameter Q = 2.5\nset Q = 5 N/mm²", "Q = 5000000Pa"},
    // Declarations in other notations
    {"parameter Width As Length = 5", "Width = 5mm"},
    {"parameter Width == 5mm", "Width = 5mm"},
    {"parameter Width = 5mm\nset Width: Length := 7mm", "Width = 7mm"},
    {"parameter Width = 5mm\nparameter Area: Area\nformula Area(Width) = Width^2", "Area = 2.5e-05m2"},
    {"parameter F = 12kN\nparameter L = 1m\nparameter R = 2.5\nset R = F*L/1kNm", "R = 12"},
    {"parameter F = 12kN\nparameter L = 1m\nparameter R = 2\nset R = F*L/1kNm", "R = 12"},
    {"parameter Drills = 6; 8; 10 mm", "Drills = List(6mm, 8mm, 10mm)"},
    {"parameter Drills = [2,5; 8 mm]", "Drills = List(2.5mm, 8mm)"},
    {"parameter Drills: List\nset Drills = 6, 8, 10 mm", "Drills = List(6mm, 8mm, 10mm)"},
    // Numbers that count a quantity
    {"parameter Part = 4.567kg\nparameter Price: Real\nformula Price = ROUND(Part*3.2;2)", "Price = 14.61"},
    {"parameter Part = 4.567kg\nparameter Price = 2.5\nset Price = Part*3 + 1kg", "Price = 14.701"},
    // An integer that gets decimals
    {"parameter n = 2\nparameter Price = 3\nrule Price = 2.25*n", "Price = 4.5"},
    {"parameter n = 2\nparameter Price = 3\nrule if n > 5 { Price = 2.25*n }", "Price = 3"},
    {"parameter n = 2\nparameter Price = 3\nformula Price = 2*n\nrule Price = 2.25*n", "Price = 4.5"},
    {"parameter L = 20mm\nparameter n = 3\nrule n = 2*L", "n = 40mm"},
    {"parameter L = 20mm\nparameter n = 3\nformula n = 2*L", "n = 40mm"},
    {"parameter Part = 2kg\nparameter Total = 3\nreaction Part = Total = 2*Part", "Total = <unset>"},
    // What an action gives back
    {"parameter N = 7\naction Half(x : #In Real, y : #Out Real) = y = x/2\nrun Half(N, N)", "N = 3.5"},
    {"parameter N = 7\naction Halve(x : #InOut Real) = x = x/2\nrun Halve(N)", "N = 3.5"},
    {"parameter N = 7\naction Half(x : #In Real, y : #Out Real) = y = x/2\nrule Half.Run(9, N)", "N = 4.5"},
    {"parameter d = 10mm\nparameter A = 2.5\naction Square(r : #In Length, a : #Out Area) = a = r**2\nrun Square(d, A)",
     "A = 0.0001m2"},
    // Names in another spelling
    {"parameter Width = 20mm\nwidth = 25", "Width = 25mm"},
    {"parameter My width = 20mm\nmy width = 25", "My width = 25mm"},
    {"parameter D = 20mm\nd = 10mm", "d = 10mm"},
    {"parameter Width (mm) = 20mm\nparameter Half = Width (mm)/2", "Half = 10mm"},
    // A choice, which only rules make
    {"parameter n = 3\nparameter R: Real\nformula R = =IF(n^2>8;n+1;2)", "R = 4"},
    {"parameter n = 3\nparameter My text: String\nformula My text = n > 5 ? 'big' : 'small'", "My text = small"},
    // Lists
    {"parameter A = 3\nparameter L = List(A, 2*A)", "L = List(A, 6)"},
    {"parameter A = 3\nformula L = List(A, 2*A)", "L = List(A, 6)"},
    {"parameter A = 3\nparameter L = 1\nset L = List(A)", "L = List(A)"},
    {"parameter A = 3\nparameter L: List\nmodify L = List(A)", "L = List(A)"},
    {"parameter A = 3\nparameter L: List\nformula L = A", "L = 3"},
    {"parameter L: List\nL = List(3)", "L = List(3)"},
    {"parameter M = {1.2kg; 0.35kg}", "M = List(1.2kg, 0.35kg)"},
    {"parameter M = {1,2kg; 0,35kg}", "M = List(1.2kg, 0.35kg)"},
    {"parameter M = [1, 2, 3,]", "M = List(1, 2, 3)"},
    {"parameter M = [4]", "M = List(4)"},
    {"parameter M = (1.2kg, 0.35kg)", "M = List(1.2kg, 0.35kg)"},
    {"parameter M = 1.2kg; 0.35kg", "M = List(1.2kg, 0.35kg)"},
    {"parameter M: List = {1.2kg; 0.35kg}", "M = List(1.2kg, 0.35kg)"},
    {"parameter M: List\nM = [1.2kg; 0.35kg]", "M = List(1.2kg, 0.35kg)"},
    // Values
    {"parameter P = 3\nset P = 3.5", "P = 3.5"},
    {"parameter Bob's `(n)` = 3\nset Bob's `(n)` = 5mm", "Bob's (n) = 5mm"},
    {"parameter P = 3mm\nparameter P = 5mm", "P = 5mm"},
    {"parameter P = 3\nparameter P: Mass", "P = <unset>"},
    {"parameter `a,b` = 3\n`a,b` = 5", "a,b = 5"},
    {"Parameter Width = 5mm", "Width = 5mm"},
    {"Name = it's", "Name = it's"},
    // What is computed already
    {"parameter A = 1mm\nparameter B: Length\nformula B = 2*A\nformula B = 3*A", "B = 3mm"},
    {"parameter A = 1mm\nparameter B: Length\nformula B = 2*A\nB = 3*A", "B = 3mm"},
    {"parameter A = 1mm\nparameter B: Length\nformula B = 2*A\nparameter B = 5mm", "B = 5mm"},
    {"parameter A = 1deg\nparameter B: Angle\nformula B = 2*A\nB = 5", "B = 5deg"},
    {"parameter A = ab\nparameter B: String\nformula B = A + \"c\"\nB = steel", "B = steel"},
    {"parameter A = 1mm\nparameter B: Length\nformula B = 2*A\nrename Formula.1 = x = y\nmodify B = 3*A",
     "x = y: B = 3*A"},
    {"parameter A = 1mm\nparameter B: Length\nformula B = 2*A\nrename Formula.1 = Bob's\nset B = 3mm",
     "Bob's (inactive): B = 2*A"},
    {"parameter A = 1mm\nparameter B = 1mm\nsymmetric B = 2*A\nset B = 3mm",
     "Symmetric relation.1 (inactive): B = 2*A"},
    // Constants
    {"parameter Stress = 210MPa\nparameter Strain: Real\nformula Strain = Stress/E\nparameter E = 210GPa",
     "Strain = 0.001"},
    {"parameter A: Real\nrule A = 2*PI\nparameter B = 3.0\nrename B = PI", "A = 6"},
    // Relations, their parameters and programs
    {"parameter A = 1mm\ncheck A > 2mm\nset Check.1\\Activity = A > 3mm", "Check.1 = inactive"},
    {"parameter A = 1mm\ncheck A > 2mm\nmodify Check.1\\Activity = false", "Check.1 = inactive"},
    {"parameter A = 1mm\ncheck A > 2mm\nCheck.1\\warning = It's flat", "Check.1 = false: It's flat"},
    {"parameter A = 1mm\ncheck A > 2mm\nCheck.1.warning = It's flat", "Check.1 = false: It's flat"},
    {"parameter A = 1mm\ncheck A > 2mm\nCheck.1.Activity = false", "Check.1 = inactive"},
    {"parameter A = 1mm\ncheck A > 2mm\ncheck.1\\activity = false", "Check.1 = inactive"},
    {"parameter A = 1mm\ncheck A > 2mm \"It's flat\"", "Check.1 = false: It's flat"},
    {"parameter A = 1mm\ncheck A > 0mm\ncheck A != 1mm && A > 2mm, 'flat'", "Check.2 = false: flat"},
    {"parameter A = 1mm\ncheck A > 0mm\nmodify Check.1 = A > 2mm: \"flat\"", "Check.1 = false: flat"},
    {"parameter x: Real\nparameter y: Real\nlaw x, y = y = 2*x\nparameter Z = Law.1.Evaluate(3)", "Z = 6"},
    {"parameter A = 1mm\naction Widen more(by : #In Length) = A = A + by\nWiden more(3mm)", "A = 4mm"},
};

// Here the last one has a word that is written otherwise.
const WrongLine wrongWords[] = {
    {"rule `Design table.1`.Configuration = 2", "Width = 30mm"},
    {"rule if `Design table.1`.Configuration == 0 { Height = 7mm }", "Height = 7mm"},
    {"formula Height = `Design table.1`.MaxInColumn(1)", "Height = 30mm"},
    {"formula Height = `Design table.1`.RowsNb*1mm", "Height = 3mm"},
    {"formula Height = \"Design table.1\".MaxInColumn(1)", "Height = 30mm"},
    {"formula n = \"Design table.1\".RowsNb", "n = 3"},
    {"formula n = `Design table.1`.Sheet.CloserSupConfig(Width, 25mm)", "n = 2"},
    {"check true == Flag", "Check.1 = true"},
    {"check Width > 5mm and FALSE==`Flag`", "Check.1 = false"},
    {"check (true == `Design table.1`.Activity)", "Check.1 = true"},
    {"check true == (Width > 5mm)", "Check.1 = false"},
    {"check true == FALSE", "Check.1 = false"},
    {"check Width == 3mm or 2mm", "Check.1 = true"},
    {"check Flag == true and Width == 3mm and 2mm", "Check.1 = true"},
    {"check Flag == false and Width == 3mm or 2mm", "Check.1 = false"},
    {"check Width <> 3mm or 2mm", "Check.1 = false"},
    {"check n < 1 or .5 < n", "Check.1 = true"},
    {"check \"Width\" > 5mm", "Check.1 = false"},
    {"formula Height = max(\"Width\", 1mm)", "Height = 2mm"},
    {"formula Height = \"Width\" + 5mm", "Height = 7mm"},
    {"check \"alu\" == 'alu'", "Check.1 = true"},
    {"check “alu” == \"alu\"", "Check.1 = true"},
    {"formula Height = 1mm*pi()/PI", "Height = 1mm"},
    {"check n > 1 AND .5 > n", "Check.1 = false"},
    {"rule if .5 < n { Height = 7mm }", "Height = 7mm"},
    {"rule let i = 1 for i while .5*i < 2 { Height = i*1mm }", "Height = 3mm"},
    {"formula Heat = 1W_m2K*3m2*20K", "Heat = 60W"},
    {"formula Heat = 2e3W/(m²·K)*3m2*20K", "Heat = 120000W"},
    {"formula Heat = 50W_mdegC*3m*20K", "Heat = 3000W"},
    {"formula Heat = 5.5e-8W_m2K4*2m2*(100K)**4", "Heat = 11W"},
    {"formula Height = 30W/1.5W_mK/10K", "Height = 2000mm"},
    {"formula Height = 4m2/s*1s/2m", "Height = 2000mm"},
    {"rule let l (List) l = List(7, 8) Height = l.length*1mm", "Height = 2mm"},
    {"rule let l (List) l = List(7, 8) Height = l.Length()*1mm", "Height = 2mm"},
    {"rule let l (List) l = List(List(7, 8), 9) Height = l[1].Size()*1mm", "Height = 2mm"},
    {"rule let l (List) l = List(List(7, 8), 9, 1) Height = l[l[3]].Size()*1mm", "Height = 2mm"},
    {"formula Sizes = {2mm; 3mm}", "Sizes = List(2mm, 3mm)"},
    {"formula Sizes = {2,5mm; 3mm}", "Sizes = List(2.5mm, 3mm)"},
    {"formula Sizes = [2mm, 3mm]", "Sizes = List(2mm, 3mm)"},
    {"formula n = ceil(Width/1.5mm) + 4", "n = 6"},
    {"formula n = mod(Width/1mm*2.5, 4)", "n = 1"},
    // Loops and operators of other languages; there is a parameter n
    {"rule let l (List) l = List(7, 8, 9) while l.Size() > 1 { l.RemoveItem(1) } Height = l[1]*1mm", "Height = 9mm"},
    {"rule let a = 1 while (a < 5 or a == 6) and a <> 3 a = a + 1 Height = a*1mm", "Height = 3mm"},
    {"rule let a = 1 while (a < 5) a = a + 1 Height = a*1mm", "Height = 5mm"},
    {"rule let a = 7 do { a = a + 1 } while (a < 5) Height = a*1mm", "Height = 8mm"},
    {"rule let a = 7 repeat { a = a + 1 } until a > n Height = a*1mm", "Height = 8mm"},
    {"rule let a = 7 repeat (n) { a = a + 1 } Height = a*1mm", "Height = 10mm"},
    {"rule let a = 0 for i = 1 to n { a = a + i } Height = a*1mm", "Height = 6mm"},
    {"rule let a = 0 for (let i = n; i < 5; ++i) { a = a + i } Height = a*1mm", "Height = 7mm"},
    {"rule let a = 2 a *= n + 1 Height = a*1mm", "Height = 8mm"},
    {"formula Height = (Width + 5mm) % 3mm", "Height = 1mm"},
    {"formula Height = (2*n mod 4)*1mm", "Height = 2mm"},
    {"formula Height = 1mm*(7 div n)", "Height = 2mm"},
};
} // namespace

TEST(TypedAdvice, DoesWhatWasMeant)
{
    // Declared before the sessions and therefore destroyed after them.
    const Engine engine;
    const TestFolder folder;
    for (const auto& [commands, expected] : wrongLines) {
        DirectSession session(folder.Path("box.qar"));
        std::istringstream lines(commands);
        for (std::string line; std::getline(lines, line);) session.Run(line);
        // A copy, since the commands below make the session tell something else while this message
        // is still walked through and printed.
        const std::string message = session.Complaints();
        // Needed besides the value. For "rule if n > 5 { Price = 2.25*n }" the expected Price = 3
        // holds before any advice is followed, so a message without commands would otherwise pass
        // unnoticed.
        EXPECT_FALSE(CommandsIn(message).empty()) << commands << "\n  " << message;
        // A message may advise several commands. They are run in the order in which it names them,
        // so a later one can build on an earlier one, and each has to pass without a complaint of
        // its own.
        for (const std::string& command : CommandsIn(message)) {
            session.Run(command);
            EXPECT_EQ(session.Complaints(), "") << commands << "\n  " << message << command;
        }
        // The line break in front lets the first printed line match as well. With breaks on both
        // sides, "Half = 1mm" isn't found within "Half = 10mm", nor "n = 3" within "Margin = 3".
        const std::string shown = "\n" + session.Run("print") + session.Run("relations");
        EXPECT_NE(shown.find("\n" + std::string(expected) + "\n"), shown.npos)
            << commands << "\n  " << message << shown;
    }
}

// A rule can't, but a reaction can.
TEST(TypedAdvice, CorrectsAValueFromTheNextChangeOn)
{
    const Engine engine;
    const TestFolder folder;
    // Each rule reads a parameter that it also sets. What it has to wait for may be hidden: Most =
    // max(Most, Load) depends on Half, since a formula makes Load twice as large. Half = 4N gives
    // a Load of 8N, which beats the 5N in Most, while Half = 1N gives 2N and Most stays.
    // Loads.Sum() adds the 1N of the list to the 8N, so 9N.
    const struct {
        const char *rule, *change, *expected;
    } cases[] = {
        {"if Wall < 3mm { Wall = 3mm }", "set Wall = 4mm", "Wall = 4mm"},
        {"if Wall < 3mm { Wall = 3mm }", "set Wall = 2mm", "Wall = 3mm"},
        {"Wall = ceil(Wall/5mm)*5mm", "set Wall = 11mm", "Wall = 15mm"},
        {"Most = max(Most, Load)", "set Half = 4N", "Most = 8N"}, // a formula computes the load
        {"Most = max(Most, Load)", "set Half = 1N", "Most = 5N"},
        {"Most = max(Most, Loads.Sum())", "set Half = 4N", "Most = 9N"},
        {"if Half > 3N { Wall = 8mm } else { Most = Wall*1N_mm }", "set Wall = 6mm", "Most = 6N"},
    };
    for (const auto& [rule, change, expected] : cases) {
        DirectSession session(folder.Path("box.qar"));
        // The scene before the change: Wall is 5mm, Most 5N, Half 2N and therefore Load 4N. Loads
        // holds Load itself and not its present value, or its sum wouldn't follow Half.
        for (const char* command :
             {"parameter Wall = 5mm", "parameter Half = 2N", "parameter Load: Force", "formula Load = 2*Half",
              "parameter Most = 5N", "parameter Loads: List", "set Loads = List(Load, 1N)"})
            session.Run(command);
        session.Run(std::string("rule ") + rule);
        const std::string message = session.Complaints();
        EXPECT_FALSE(CommandsIn(message).empty()) << message;
        for (const std::string& command : CommandsIn(message)) session.Run(command);
        // The values are read after this change, as a reaction acts when something changes and not
        // when it is made. Wall = 11mm gives ceil(2.2)*5mm, so 15mm. In the last case Half is
        // still 2N, so the else branch turns the 6mm into 6N.
        session.Run(change);
        EXPECT_EQ(session.Complaints(), "") << message;
        const std::string shown = session.Run("print");
        EXPECT_NE(shown.find(std::string(expected) + "\n"), shown.npos) << message << shown;
    }
}

// Here the advice concerns words within a command, not a command as a whole. WithAdvice puts these
// words into the wrong text, and the result is run in its place.
TEST(TypedAdvice, PutsTheRightWordInPlaceOfTheWrongOne)
{
    const Engine engine;
    const TestFolder folder;
    // The stream is a temporary that closes with this statement, so the rows are on disk when the
    // table is made from them.
    std::ofstream(folder.folder / "sizes.txt") << "Width\n20mm\n30mm\n";
    // The values tell how a text was understood. a *= n + 1 multiplies 2 by the whole right side,
    // so 8 and not 7. The do loop that starts at 7 gives 8, because its body runs once before the
    // test a < 5. repeat (n) adds 1 three times and gives 10. The loop with .5*i < 2 holds for i =
    // 3 at last, since .5*4 is 2 already.
    for (const auto& [wrong, expected] : wrongWords) {
        DirectSession session(folder.Path("box.qar"));
        // Width ends at 2mm, which no row has, so the table starts at Configuration 0, as one case
        // expects. This width also tells apart two readings of "Width <> 3mm or 2mm": meant is
        // neither of them, which is false here, while two inequalities joined by "or" would be
        // true. Likewise "Flag == false and Width == 3mm or 2mm" is false only if the two widths
        // are taken together.
        for (const char* command :
             {"parameter Width = 1mm", "parameter Height: Length", "parameter Heat: Power", "parameter Flag = true",
              "parameter n = 3", "set Width = 2mm", "parameter Sizes: List"})
            session.Run(command);
        session.Run("table " + (folder.folder / "sizes.txt").string());
        session.Run(wrong);
        const std::string told = session.Complaints(), right = WithAdvice(wrong, told);
        // Ends the whole test if the message changed nothing, since the same text would just be
        // refused again.
        ASSERT_NE(right, wrong) << told;
        session.Run(right);
        EXPECT_EQ(session.Complaints(), "") << right;
        const std::string shown = "\n" + session.Run("print");
        EXPECT_NE(shown.find("\n" + std::string(expected) + "\n"), shown.npos) << right << shown;
    }
}

// As those type it who come from elsewhere. The values are those of these languages.
TEST(TypedAdvice, TellsTheWholeTextOfAnotherLanguageOnce)
{
    const Engine engine;
    const TestFolder folder;
    // The same signs bind differently in these languages. In Basic, n Mod m * 2 multiplies first:
    // 17 Mod 10 is 7, and 7.5^2 makes it 63.25. In a spreadsheet -m^2 is (-5)^2 = 25, which gives
    // 34.8333333 with the average 9.8333333. In Python n//m*3 goes from left to right, so 3*3, and
    // ceil(4.8) adds 5 to make 14. Basic's & joins after + has added, so n + 1 stands in the text
    // as 18.
    const struct {
        std::string wrong, shown;
    } cases[] = {
        // Basic
        {"formula A = h * t - d ^ 2 / 4 * Pi", "A = 0.000507610658m2"},
        {"formula R = n Mod m * 2 + x ^ 2", "R = 63.25"},
        {"formula R = Fix(-x) + n \\ 2 * 3", "R = -5"},
        {"check d ^ 2 < 300 mm^2 And Not Mat = \"S355\"", "Check.1 = false"},
        {"formula T = Mat & \"-\" & n + 1 & \"x\" & LCase(Left(Part, 2))", "T = S235-18xm8"},
        {"formula R = Log(x) + Sqr(n) * Abs(-m)", "R = 22.6304311"},
        {"formula G = Sqr(b ^ 2 + h ^ 2) / Cos(Alpha)", "G = 166.53328mm"},
        {"check n Mod 2 = 1 And Not (m > 9 Or x = 3)", "Check.1 = true"},
        // Spreadsheets
        {"formula R = =ROUNDUP(L/500mm;0)+POWER(m;2)", "R = 30"},
        {"formula R = =INT(-x/2)+MOD(n;m)*2", "R = 0"},
        {"formula G = =MAX(b;h;2,5mm)+MIN(t;d)/2", "G = 124mm"},
        {"check =AND(d>8mm;NOT(Mat=\"S355\");OR(n=17;m>9))", "Check.1 = true"},
        {"formula A = =PI()*d^2/4+SUM(b;h)*t", "A = 0.00205238934m2"},
        {"formula T = =LOWER(LEFT(Part;2))&\"-\"&n*2", "T = m8-34"},
        {"formula R = =-m^2+AVERAGE(n;m;x)", "R = 34.8333333"},
        {"formula R = =-(m+x)^2+-SQRT(n)^2", "R = 173.25"},
        {"formula R = =LEN(Part)+FIND(\"-\";Part)", "R = 8"},
        // Their numbers are millimetres there.
        {"formula G = =CEILING(b/3;5)+FLOOR(h;50)+MOD(b;7)", "G = 133mm"},
        {"formula G = CEILING(b/3;2,5)", "G = 27.5mm"},
        {"formula G = =ROUNDUP(b/3;0)+INT(d/5)", "G = 31mm"},
        {"formula G = MROUND(Gaps[1];5)", "G = 25mm"},
        {"formula R = =TRUNC(L/7;0)", "R = 342"},
        {"formula G = =SQRT(SUMSQ(b;h))*SIN(Alpha)", "G = 72.1110255mm"},
        // Python
        {"formula R = math.ceil(L/500mm) + n//m*3", "R = 14"},
        {"formula R = math.sqrt(x**2 + m) % 3", "R = 1.82623792"},
        {"formula N = n % min(m, 8)", "N = 2"},
        {"check 4 <= n <= 20 and not Mat == 'S355'", "Check.1 = true"},
        {"formula T = Mat.lower() + '-' + str(n + 1)", "T = s235-18"},
        {"formula R = math.floor(-x) + pow(m, 2)", "R = 17"},
        {"formula R = math.log(x) + math.degrees(math.atan(1))", "R = 47.014903"},
        {"formula R = max([n, m, x]) + len(Part)", "R = 22"},
        {"check n % 2 != 0 and 'S235' == Mat", "Check.1 = true"},
        // C
        {"check n >= 4 && !(m == 3 || x > 9)", "Check.1 = true"},
        {"formula R = pow(m, 2) + fmax(x, n) - fabs(-x)", "R = 34.5"},
        {"formula R = (int)std::floor(x) + n", "R = 24"},
        {"formula A = M_PI*pow(d, 2)/4", "A = 0.000452389342m2"},
        {"formula G = sqrt(pow(b, 2) + pow(h, 2))", "G = 144.222051mm"},
        {"check d>5mm&&d<30mm||n==3", "Check.1 = true"},
        {"formula R = fmod(x, 2) + pow(2, m - 1)", "R = 17.5"},
        {"formula R = std::max(n, m) + std::pow(2, m)", "R = 49"},
    };
    // One session serves all cases. Whatever a case makes has to be gone before the next one,
    // which is why the loop ends with a deletion.
    DirectSession session(folder.Path("box.qar"));
    // A, R, G, T and N take the results, one for each kind of value. The kind decides how plain
    // numbers are read: for the length G, CEILING(b/3;5) raises 26.67mm to 30mm, FLOOR(h;50) gives
    // 100mm and MOD(b;7) gives 3mm, together 133mm. R takes a plain number, so TRUNC(L/7;0) counts
    // the 2400mm of L and gives 342.
    for (const char* parameter :
         {"b = 80mm", "h = 120mm", "L = 2400mm", "d = 24mm", "t = 8mm", "n = 17", "m = 5", "x = 7.5", "Mat = S235",
          "Part = M8-20", "Alpha = 30deg", "A: Area", "R: Real", "G: Length", "T: String", "N: Integer", "Gaps: List"})
        session.Run(std::string("parameter ") + parameter);
    session.Run("set Gaps = List(26mm)");
    for (const auto& [wrong, shown] : cases) {
        session.Run(wrong);
        const std::string message = session.Complaints(), right = WithAdvice(wrong, message);
        // These words come before a text that is rewritten as a whole. Without them the message
        // might correct just the first word, and a case has one round of advice to get everything
        // right.
        EXPECT_NE(message.find("understood. Write: "), message.npos) << wrong << "\n  " << message;
        session.Run(right);
        EXPECT_EQ(session.Complaints(), "") << right;
        // The name is what stands before the first " = ", so "Check.1 = false" leads to "print
        // Check.1", and the answer has to match to its end.
        EXPECT_EQ(session.Run("print " + shown.substr(0, shown.find(" = "))), shown + "\n") << right;
        // Frees the number 1 for the check or formula of the next case. It also frees the result
        // parameter, since a formula for one that is computed already would bring a complaint of
        // its own.
        session.Run(wrong.starts_with("check") ? "delete Check.1" : "delete Formula.1");
    }
}

// The same for rules. The values are those that Python, C and Basic compute.
TEST(TypedAdvice, TellsTheWholeRuleOfAnotherLanguageOnce)
{
    const Engine engine;
    const TestFolder folder;
    // The values show where a program works otherwise than it looks. h / 2 gives 2 for an int of
    // 5, and a += 2.5 leaves 7 in an int. Basic reads the end of "For i = 1 To S" once, so S goes
    // from 5 to 10 instead of running away. After "if (i > 3) break" i is still 4, so S is 6 + 40
    // = 46. In nested loops a break leaves the inner one alone: 1 + 3 + 6 = 10. A continue still
    // takes the step, so 0 + 2 + 6 + 8 = 16.
    const struct {
        std::string wrong, shown;
    } cases[] = {
        // C, Java and JavaScript
        {"S = 0; for (i = 1; i <= 10; i++) { S += i*i; }", "S = 385"},
        {"S = 0; for (int i = 0; i < n; i += 2) { S += i; }", "S = 72"},
        {"S = 0; for (int i = 5; i > 0; i--) { if (i % 2) S += i; }", "S = 9"},
        {"if (n > 4 && m != 3) { R = 1; } else { R = 2; }", "R = 1"},
        {"if (!Flag || n % 2 == 0) R = 1; else if (m) R = 2; else R = 3;", "R = 2"},
        {"switch (m) { case 4: R = 1; break; case 5: case 6: R = 2; break; default: R = 3; }", "R = 2"},
        {"switch (Mat) { case 'S235': L = 5mm; break; case 'S355': L = 4mm; break; }", "L = 5mm"},
        {"R = 2*(n > 10 ? m : x) + 1;", "R = 11"},
        {"R = (n > 20) ? 1 : (n > 10) ? 2 : 3;", "R = 2"},
        {"var t = W > 90mm ? W : H; L = t;", "L = 120mm"},
        {"double a; if (n > 3) { a = 1.5; } else { a = 2.5; } R = a*2;", "R = 3"},
        {"const double k = 1.5; R = k*n; // factor", "R = 25.5"},
        {"int h = 5; R = h / 2;", "R = 2"},
        {"int a = 5; a += 2.5; R = a;", "R = 7"},
        {"int i = 10; do { i -= 3; } while (i > 0); R = i;", "R = -2"},
        {"L = 0mm; for (double s : Sizes) { L += s; }", "L = 26mm"},
        {"S = 0; for (const s of Loads) { S += s; }", "S = 15"},
        {"S = 0; for (let i = 0; i < Loads.length; i++) S += Loads[i];", "S = 15"},
        {"Length w = W/2; L = w + 5mm;", "L = 45mm"},
        {"if (n > 40) k = 1; else k = 2.5; R = k*m;", "R = 12.5"},
        // Basic
        {"If n > 4 Then R = 1 Else R = 2", "R = 1"},
        {"If n > 20 Then R = 1 ElseIf n > 10 Then R = 2 Else R = 3 End If", "R = 2"},
        {"If n > 4 Then If m > 9 Then R = 1 Else R = 2 End If End If", "R = 2"},
        {"If n = 4 Then R = 1: T = \"a\" Else R = 2: T = \"b\"", "T = b"},
        {"Dim i As Integer: S = 0: For i = 1 To 10: S = S + i ^ 2: Next i", "S = 385"},
        {"S = 0 For i = 1 To 10 Step 3 S = S + i Next", "S = 22"},
        {"S = m: For i = 1 To S: S = S + 1: Next", "S = 10"},
        {"Dim best As Double: For Each s In Sizes: If s > best Then best = s: End If: Next s: L = best", "L = 12mm"},
        {"Select Case n Case 1 To 9 R = 1 Case Is > 15 R = 2 Case Else R = 3 End Select", "R = 2"},
        {"i = 0 Do While i < 5 i = i + 1 Loop R = i", "R = 5"},
        {"S = 0: i = 1: Do Until i > 4: S = S + i: i = i + 1: Loop", "S = 10"},
        {"i = 0: Do: i = i + 2: Loop While i < 5: R = i", "R = 6"},
        {"S = 0: i = 5: While i > 0: S = S + i: i = i - 1: Wend", "S = 15"},
        {"R = IIf(n > 3, IIf(m > 9, 1, 2), 3)", "R = 2"},
        {"Const k = 3: R = k * m ' times", "R = 15"},
        {"T = \"x\" : If Left(Mat, 1) = \"S\" Then T = UCase(\"ab\") & n", "T = AB17"},
        {"If n > 4 Then\n  R = 1\n  If m > 9 Then R = 2\nElse\n  R = 3\nEnd If", "R = 1"},
        // Python
        {"if n > 4: R = 1; T = 'a'", "T = a"},
        {"if n > 20: R = 1 elif n > 10: R = 2 else: R = 3", "R = 2"},
        {"{ R = 1; if (n > 10) { R = 7; } }", "R = 7"},
        {"S = 0 for i in range(5):     if i % 2 == 0:         S += i     else:         S -= 1", "S = 4"},
        {"S = 0; for i in range(10, 0, -3): S += i", "S = 22"},
        {"R = n // 5 if m > 3 else 0", "R = 3"},
        {"k = 1.5 if Mat == 'S355' else 2.5; R = k*m", "R = 12.5"},
        {"total = 0 for s in Sizes:     total += s L = total", "L = 26mm"},
        {"if Mat in ('S235', 'S275') and n not in Loads: R = 1 else: R = 2", "R = 1"},
        {"for s in [6mm, 8mm]: L = s", "L = 8mm"},
        {"S = 0\nfor i in range(len(Loads)):\n    if i > 0:\n        S += Loads[i]\n    S += 1", "S = 15"},
        {"if n > 4:\n    k = 1  # one\nelse:\n    k = 2.5\nR = k*m", "R = 5"},
        // Loops that are left early
        {"for (const s of Sizes) { if (s > 7mm) { L = s; break; } }", "L = 12mm"},
        {"for s in Sizes: if s > 7mm: L = s; break", "L = 12mm"},
        {"for s in (6 mm, 8 mm): if s > 7mm: L = s break", "L = 8mm"},
        {"For Each s In Array(6, 8, 9): If s > 7 Then R = s: Exit For: End If: Next", "R = 8"},
        {"For Each s In Sizes: If s > 7mm Then: L = s: Exit For: End If: Next", "L = 12mm"},
        {"For i = 1 To 3: If Loads(i) > 7 Then R = i: Exit For: End If: Next", "R = 2"},
        {"i = 0: Do: i = i + 1: If i = 3 Then Exit Do: End If: Loop While i < 9: R = i", "R = 3"},
        {"for (i = 0; i < 9; i++) { if (i > 3) break; R = i; }", "R = 3"},
        {"S = 0; for (i = 0; i < 9; i++) { if (i > 3) break; S += i; } S += 10*i;", "S = 46"},
        {"S = 0; for (i = 0; i < 9; i++) { if (i > 2) { if (i > 5) break; S += i; } S += 1; }", "S = 18"},
        {"S = 0; for (i = 0; i < 9; i += 2) { if (i == 4) continue; S += i; }", "S = 16"},
        {"S = 0 for s in Loads:     if s < 4:         continue     S += s     if s > 7:         break", "S = 8"},
        {"var a = 1.5; while (true) { a = a*2; if (a > 9) break; } R = a;", "R = 12"},
        {"var i = 0; while (i < 3 || i > 9) { i++; if (i == 2) break; } R = i;", "R = 2"},
        {"i = 0; while (Loads[i] < 99) { i++; if (i >= Loads.length) break; } R = i;", "R = 3"},
        {"for (i = Loads.length - 1; i >= 0; i--) { if (Loads[i] > 3) { R = Loads[i]; break; } }", "R = 4"},
        {"R = 0; for (i = 1; i < 9; i++) { if (i > 3) break; for (j = 1; j < 9; j++) { if (j > i) break; R += j; } }",
         "R = 10"},
        // Several things at once
        {"S = R = x*2", "S = 15"},
        {"R, S = 3, 4", "S = 4"},
        {"R, L = (1, 5mm) if n > 20 else (2, 6mm)", "L = 6mm"},
        {"a, b = 3, 4; R = sqrt(a*a + b*b)", "R = 5"},
        {"if (n > 3) R = S = 7; else R = S = 9;", "R = 7"},
        {"Flag = m = 5", "Flag = true"},
        // A name that is a word of the language, too
        {"If Inside > 3 Then R = 1 Else R = Inside/4 End If", "R = 0.5"},
        {"R = IF(Inside>1;3*Inside;4)", "R = 6"},
        // Integers
        {"Count = INT(x); R = Count/2", "R = 3.5"},
        {"Count = Math.ceil(x) + 1;", "Count = 9"},
        {"Count = ROUND(x; 0)", "Count = 8"},
        // Spreadsheets and others
        {"R = =IF(AND(n>4;m<9);m^2;0)", "R = 25"},
        {"L = IF(H>100mm;IF(W>90mm;5mm;6mm);7mm)", "L = 6mm"},
        {"R = 2*IF(n>4;1,5;2,5)+1", "R = 4"},
        {"IF(n>4;R=1;R=2)", "R = 1"},
        {"R = =ROUNDUP(x;0)+SUM(n;m)", "R = 30"},
        {"if W < 100mm then { L = 5mm } else { L = 7mm }", "L = 5mm"},
        {"area := W*H; if area > 50cm2 then L := 3mm;", "L = 3mm"},
    };
    DirectSession session(folder.Path("box.qar"));
    // The rules write to R, S, T, L, Count and Flag, and otherwise to variables of their own, so
    // the remaining values are the same for all cases. Loads shows where a language starts to
    // count: in Basic, Loads(i) first exceeds 7 at i = 2, the second item, while the C loop that
    // begins at Loads.length - 1 finds 4, the third, at i = 2.
    for (const char* command :
         {"parameter n = 17", "parameter m = 5", "parameter x = 7.5", "parameter W = 80mm", "parameter H = 120mm",
          "parameter Mat = S235", "parameter Flag = true", "parameter Count = 0", "parameter Inside = 2",
          "parameter R: Real", "parameter S: Real", "parameter T: String", "parameter L: Length",
          "parameter Loads: List", "set Loads = List(3, 8, 4)", "parameter Sizes: List",
          "set Sizes = List(6mm, 12mm, 8mm)"})
        session.Run(command);
    for (const auto& [text, shown] : cases) {
        // Line breaks within a text are passed on, as they can decide what belongs together. "If m
        // > 9 Then R = 2" ends with its line, so the Else below it belongs to the outer If. With n
        // = 17 and m = 5 this leaves R = 1, whereas an Else of the inner If would give 3.
        const std::string wrong = "rule " + text;
        session.Run(wrong);
        const std::string message = session.Complaints(), right = WithAdvice(wrong, message);
        session.Run(right);
        // Tells a refused rule from a good one where the value can't. Cases that follow each other
        // may both expect R = 2, and the first one may have left it there.
        EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << message;
        EXPECT_EQ(session.Run("print " + shown.substr(0, shown.find(" = "))), shown + "\n")
            << wrong << "\n  " << message;
        // The next rule has to become Rule.1 again, and no older rule may go on setting the same
        // parameters.
        session.Run("delete Rule.1");
    }
}

TEST(TypedAdvice, TellsTheWholeTextOfOtherProgramsToo)
{
    const Engine engine;
    const TestFolder folder;
    // These programs show no result when they are made, so the second text sets them off: an
    // action is run, a reaction gets the change that it waits for, and a law is evaluated in a
    // formula. With n set to 4 the loop adds 0 + 1 + 2 + 3 = 6. The first law doubles 5 to 10, as
    // 5 is above 3, and the second gives 2 back as it is.
    const struct {
        const char *wrong, *next, *shown;
    } cases[] = {
        {"action Put(k : #In Real) = if (k > 3) { R = k; } else { R = 0; }", "run Put(9)", "R = 9"},
        {"reaction n = S = 0; for (i = 0; i < n; i++) S += i;", "set n = 4", "S = 6"},
        {"law x, y = y = x > 3 ? 2*x : x;", "formula R = Law.1.Evaluate(5)", "R = 10"},
        {"law x, y = If x > 3 Then y = 2 * x Else y = x", "formula R = Law.1.Evaluate(2)", "R = 2"},
    };
    for (const auto& [wrong, next, shown] : cases) {
        // A session for each case, since both laws have to be Law.1 and a reaction that stayed
        // would act on the changes of later cases.
        DirectSession session(folder.Path("box.qar"));
        for (const char* command :
             {"parameter n = 3", "parameter R: Real", "parameter S: Real", "parameter x = 7.5", "parameter y: Real"})
            session.Run(command);
        session.Run(wrong);
        const std::string message = session.Complaints();
        session.Run(WithAdvice(wrong, message));
        session.Run(next);
        EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << message;
        const std::string values = "\n" + session.Run("print");
        EXPECT_NE(values.find("\n" + std::string(shown) + "\n"), values.npos) << wrong << "\n  " << message << values;
    }
}

// As spreadsheets have them. The values are those that a spreadsheet gives for millimetres and newtons.
TEST(TypedAdvice, GivesNumbersTheUnitThatTheyLack)
{
    const Engine engine;
    const TestFolder folder;
    // A plain number takes its unit from what it is compared with, added to or assigned to, while
    // one that counts stays plain. In INDEX({3; 5; 6}; n) the items are lengths and n is a place,
    // the second, so 5mm. LOOKUP takes the last entry that isn't above 20mm, which is 17mm, and
    // its partner 5mm. For Load the unit is the newton: 3kN is above 2000 but not above 5000, so L
    // = 6mm.
    const struct {
        std::string wrong;
        const char* shown;
    } cases[] = {
        {"formula L = (Bore + 0.021) - (Shaft - 0.013)", "L = 0.034mm"},
        {"formula L = Bore - 2*3", "L = 14mm"},
        {"formula L = 1.5", "L = 1.5mm"},
        {"formula L = LOOKUP(Bore; {10; 17; 22}; {3; 5; 6})", "L = 5mm"},
        {"formula L = INDEX({3; 5; 6}; n)", "L = 5mm"},
        {"check abs(Bore - 19.95) < 0.1", "Check.1 = true"},
        {"check Bore >= 10 and <= 15 mm", "Check.1 = false"},
        {"check Bore in (16, 20, 25)", "Check.1 = true"},
        {"check Bore in (16, 20, 25 mm)", "Check.1 = true"},
        {"check List(0, 16).IndexOf(Bore - Shaft, 1) > 0", "Check.1 = true"},
        {"check Sizes.IndexOf(8, 1) > 0", "Check.1 = true"},
        {"rule If Load > 5000 Then L = 8 ElseIf Load > 2000 Then L = 6 Else L = 4 End If", "L = 6mm"},
        {"rule L = IF(Bore<=10, 3, IF(Bore<=22, 6, 8))", "L = 6mm"},
        {"rule if Load > 2000 { L = 5 } else { L = 3 }", "L = 5mm"},
        {"rule let s (Length) for s inside Sizes { if s > 6 { L = s } }", "L = 8mm"},
        {"rule if n = 2 then H = 4 and L = 5", "L = 5mm"},
        {"rule if (n == 3) H = 4, L = 5; else L = 7;", "L = 7mm"},
    };
    for (const auto& [wrong, shown] : cases) {
        DirectSession session(folder.Path("box.qar"));
        // Bore and Shaft are equal, so Bore - Shaft is 0mm. List(0, 16) contains it only once its
        // numbers are lengths, too.
        for (const char* command :
             {"parameter Bore = 20mm", "parameter Shaft = 20mm", "parameter Load = 3kN", "parameter n = 2",
              "parameter L: Length", "parameter H: Length", "parameter Sizes: List", "set Sizes = List(6mm, 8mm)"})
            session.Run(command);
        session.Run(wrong);
        const std::string message = session.Complaints(), right = WithAdvice(wrong, message);
        // The wrong text may have been accepted in spite of its message. What it made is removed,
        // so that the corrected one gets the number 1 that the expected line names, and L isn't
        // computed twice. Deleting what isn't there may bring complaints as well, but they are not
        // read: the next look at Complaints() comes after another Run.
        for (const char* made : {"delete Formula.1", "delete Check.1", "delete Rule.1"}) session.Run(made);
        session.Run(right);
        EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << message;
        const std::string values = "\n" + session.Run("print");
        EXPECT_NE(values.find("\n" + std::string(shown) + "\n"), values.npos) << wrong << "\n  " << message << values;
    }
}

TEST(TypedAdvice, QuotesANameThatIsAWordOfTheLanguageWithoutAskingForARule)
{
    // Then is a parameter here as well as the word that begins a branch. In backquotes it can be
    // nothing but a name, so this one correction is enough. It has to be told for the name before
    // an operator, on its own and in a check.
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter Then = 2mm", "parameter L: Length"}) session.Run(command);
    for (const char* text : {"formula L = Then + 1mm", "formula L = Then", "check Then > 1mm"}) {
        session.Run(text);
        const std::string message = session.Complaints();
        EXPECT_NE(message.find("Instead of \"Then\", write: `Then`"), message.npos) << message;
    }
}

// A number may be meant in several units, also in that of the present value, and "and" may join truths.
TEST(TypedAdvice, GivesNoUnitThatOnlyTheUserKnows)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    for (const char* command :
         {"parameter p = 3MPa", "parameter T = 60degC", "parameter L = 2m", "parameter n = 3", "parameter Ok = true"})
        session.Run(command);
    // A wrong guess could turn the result round: with L = 2m, L < 2*n holds if 6 means metres and
    // fails if it means millimetres. So the message has to say that something is wrong without
    // proposing a text. The list and the action show that this also goes for items that are
    // searched and for values that are assigned.
    for (const char* text : {"check p < 5", "check T - 20 > 30K", "check L < 2*n", "check L > 1.5",
                             "check List(1, 2).IndexOf(L, 1) > 0", "action Cut() = L = 1.5"}) {
        session.Run(text);
        const std::string message = session.Complaints();
        EXPECT_NE(message, "") << text;
        EXPECT_EQ(message.find("Instead of"), message.npos) << message;
    }
    // Here the units are given, and just the second = is wrong. The first one assigns to Ok, so
    // the one after "and" can only compare, and the advice writes it as ==. The "and" itself
    // stays, because it joins two truths.
    session.Run("rule Ok = L > 1m and n = 3");
    EXPECT_NE(session.Complaints().find("Write: Ok = L > 1m and n == 3\n"), std::string::npos);
    session.Run("check List(3, 2m, L).IndexOf(L, 1) > 0"); // may well hold both
    EXPECT_EQ(session.Complaints(), "");
}

// Where the text may mean two things, only its first mistake is told.
TEST(TypedAdvice, LeavesWhatIsUnclearToTheUser)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter n = 17", "parameter R: Real", "parameter S: Real", "parameter Loads: List"})
        session.Run(command);
    // What the two meanings would give, for some of them: Values[1] is 8 if items count from 0 and
    // 3 if they count from 1. n / 2 is 8.5, which Basic stores in an Integer as 8. R = S followed
    // by S = R would leave the former S in both. In the last text, log is the natural logarithm in
    // C and Basic, but the one to base ten in a spreadsheet.
    for (const char* text : {"if n > 4 then R = 1 S = 2",                     // which may belong to the branch
                             "if n > 4: R = 1 S = 2",                         // or stood on a line of its own
                             "for s in Loads: R = s S = 2",                   //
                             "switch (n) { case 1: R = 1; case 17: S = 2; }", // goes on with the next case
                             "Dim k As Integer: k = n / 2: R = k",            // rounds half a number to an even one
                             "for i in range(5): i = i + 1; R = i",           // doesn't count with what is changed here
                             "Values = [3, 8]; R = Values[1]",                // the first or second item
                             "for s in Loads: if s > 3: break; R = s",        // never comes to its end
                             "R, S = S, R",                                   // needs the former values
                             "R = log(n); S = 1;"}) {
        session.Run(std::string("rule ") + text);
        const std::string message = session.Complaints();
        EXPECT_NE(message, "") << text;
        // The message may correct a single word, but must not offer a whole text, which would
        // settle a question that is the user's.
        EXPECT_EQ(message.find("understood. Write: "), message.npos) << text << "\n  " << message;
    }
}

// Its head alone would go on forever.
TEST(TypedAdvice, TellsALoopWithItsStepOrNotAtAll)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    session.Run("parameter R: Real");
    // The goto keeps these loops from being told as a whole. It stands in the body of a for loop,
    // in that of a do loop, and in a do loop within a for loop. The loops of this language have no
    // place for a step in their head, so one advised without its body would lose the i += 2 or i++
    // that brings it to its end.
    for (const char* text : {"for (i = 0; i < 9; i += 2) { R = i; goto 5; }", "do { R = 1; goto 5; } while (R < 5);",
                             "for (i = 0; i < 9; i++) { if (i > 3) do { goto 5; } while (R < 5); }"}) {
        session.Run(std::string("rule ") + text);
        const std::string message = session.Complaints();
        EXPECT_NE(message, "") << text;
        EXPECT_EQ(message.find("for n while"), message.npos) << text << "\n  " << message;
    }
}

// Some take several steps. The values are those of these languages.
TEST(TypedAdvice, GivesWhatTheWordsOfOtherLanguagesGive)
{
    const Engine engine;
    const TestFolder folder;
    // Functions that do the same may count or round differently. ATAN2 takes x first in a
    // spreadsheet and y first in Python, so ATAN2(b;h) and atan2(h, b) both give atan(120/80) =
    // 56.3099325deg. The dash in M8-20 is at 3 for SEARCH, which counts from 1, and at 2 for find
    // and indexOf, which count from 0. Int(-7.5) goes down to -8, while TRUNC(-7.5;0) gives -7.
    const struct {
        std::string wrong, shown;
    } cases[] = {
        {"formula R = Math.cbrt(n) + Math.hypot(m, x)", "R = 11.5851598"},
        {"formula R = log10(x) + log2(n)", "R = 4.9625241"},
        {"formula R = math.log(x, 2)", "R = 2.9068906"},
        {"formula R = clamp(x, 1, m) + fmin(n, x)", "R = 12.5"},
        {"formula Turn = arcsin(0.5) + arccos(0.5)", "Turn = 90deg"},
        {"formula Turn = arctan(h/b) - Atn(h/b) + atn(1)", "Turn = 45deg"},
        {"formula Turn = =ATAN2(b;h)", "Turn = 56.3099325deg"},
        {"formula Turn = math.atan2(h, b)", "Turn = 56.3099325deg"},
        {"formula R = math.sin(math.radians(30)) + Math.cos(Math.toRadians(60))", "R = 1"},
        {"formula R = Math.sin(math.radians(Alpha)) + sin(Math.toRadians(Alpha))", "R = 1"},
        {"formula R = Math.toDegrees(Math.atan(1))", "R = 45"},
        {"formula R = Int(-x) + CInt(x + m/4)", "R = 1"},
        {"formula R = =TRUNC(x/7;2)+TRUNC(-x;0)", "R = -5.93"},
        {"formula R = =ROUNDDOWN(x/7;2)+ROUNDDOWN(-x;0)", "R = -5.93"},
        {"formula R = =ROUNDUP(x/7;2)", "R = 1.08"},
        {"formula R = =CEILING(x;2)*100+FLOOR(x;2)*10+MROUND(x;2)", "R = 868"},
        {"formula R = =CEILING(x)+QUOTIENT(n;m)", "R = 11"},
        {"formula Turn = =MOD(Alpha;20)", "Turn = 10deg"},
        {"formula R = =PRODUCT(n;m)+PRODUCT(n;m;x)", "R = 722.5"},
        {"formula R = =AVERAGE(Loads)+COUNT(Loads)*10", "R = 35"},
        {"formula R = len(Loads) + strlen(Part)*10", "R = 53"},
        {"formula R = =MATCH(8;Loads;0)", "R = 2"},
        {"formula T = =LEFT(Part)&RIGHT(Part)&MID(Part;2;1)", "T = M08"},
        {"formula T = Mid(Part, 2) & UCase(Left(Part, 1))", "T = 8-20M"},
        {"formula R = =SEARCH(\"-\";Part)*10+InStr(Part, \"2\")", "R = 34"},
        {"formula T = =UPPER(\"ab\")&Mat", "T = ABS235"},
        {"formula T = Part.upper() + Mat.toUpperCase() + Mat.toLowerCase()", "T = M8-20S235s235"},
        {"formula T = Part.replace(\"-\", \"x\")", "T = M8x20"},
        {"formula T = Replace(Part, \"-\", \"x\")", "T = M8x20"},
        {"formula T = =CONCAT(Mat;\"-\";n)", "T = S235-17"},
        {"formula T = =CONCATENATE(Mat;n;m)", "T = S235175"},
        {"formula T = CStr(n) + String(m)", "T = 175"},
        {"formula T = =TEXT(n)&Mat", "T = 17S235"},
        {"formula R = =VALUE(\"2.5\")+VALUE(RIGHT(Part;2))", "R = 22.5"},
        {"formula R = Val(\"2.5\") + CDbl(\"3.5\") + CDbl(n)", "R = 23"},
        {"formula R = float(\"2.5\") + float(n)", "R = 19.5"},
        {"formula R = Part.find(\"-\") + 10*Part.indexOf(\"-\")", "R = 22"},
        {"formula T = Part.substr(3, 2) + Mat.substring(1, 3)", "T = 2023"},
        {"check iseven(n) or isodd(n)", "Check.1 = true"},
        {"check =EXACT(Mat;\"S235\")", "Check.1 = true"},
        {"check Part.startsWith(\"M8\")", "Check.1 = true"},
        {"check Mat.equals(\"S235\")", "Check.1 = true"},
        {"check Part.contains(\"9\")", "Check.1 = false"},
        {"check Part.includes(\"20\")", "Check.1 = true"},
        {"check =OR(FALSE();TRUE())", "Check.1 = true"},
        {"check n > 3 AndAlso m > 3", "Check.1 = true"},
        {"check n > 30 OrElse m > 3", "Check.1 = true"},
        {"check n > 30 | m > 30", "Check.1 = false"},
        {"check n !== 3", "Check.1 = true"},
        {"check Mat == 'S235'", "Check.1 = true"},
        {"rule const a = 2; R = a*3;", "R = 6"},
        {"rule double a = 2.5; R = a*2;", "R = 5"},
        {"rule float a = 2.5; R = a*4;", "R = 10"},
        {"rule string s = \"ab\"; T = s;", "T = ab"},
        {"rule bool ok = true; if (ok) { R = 4; }", "R = 4"},
        {"rule Dim a = 7 R = a", "R = 7"},
        {"rule if n > 30 { R = 1 } elif n > 2 { R = 2 }", "R = 2"},
        {"rule if n > 30 { R = 1 } elsif n > 2 { R = 3 }", "R = 3"},
        {"rule when n > 2 { R = 8 }", "R = 8"},
        {"rule let a = 1 if n > 2 { a = 9 END R = a", "R = 9"},
        {"rule let a = 1 if n > 2 { a = 7 EndIf R = a + 3", "R = 10"},
        {"rule let i = 0 for i while i < 5 { i = i + 1 WEND R = i", "R = 5"},
        {"rule R = 4 Twice(R)", "R = 8"},
    };
    DirectSession session(folder.Path("box.qar"));
    for (const char* parameter : {"b = 80mm", "h = 120mm", "n = 17", "m = 5", "x = 7.5", "Mat = S235", "Part = M8-20",
                                  "Alpha = 30deg", "Turn: Angle", "R: Real", "T: String", "Loads: List"})
        session.Run(std::string("parameter ") + parameter);
    session.Run("set Loads = List(3, 8, 4)");
    // Needed by the last case, which calls it as a statement: R = 4, then Twice(R) doubles R
    // itself to 8.
    session.Run("script Twice(p) = p = 2*p");
    for (const auto& [wrong, shown] : cases) {
        std::string text = wrong, told;
        // Each round runs the text and puts in what was advised, until nothing is told any more.
        // The text that the eighth round corrects isn't run, so seven corrections at most can take
        // effect. The bound also ends the loop where advice changes nothing or leads back to an
        // earlier text.
        for (int i = 0; i < 8; ++i) {
            session.Run(text);
            const std::string message = session.Complaints();
            if (message.empty()) break;
            // Gathers the messages of all rounds, so that a failure shows the whole way and not
            // just its last step.
            told += message;
            text = WithAdvice(text, message);
        }
        EXPECT_EQ(session.Run("print " + shown.substr(0, shown.find(" = "))), shown + "\n") << wrong << "\n" << told;
        // The first letter is enough, as the texts begin with "check", "rule" or "formula".
        session.Run(wrong[0] == 'c' ? "delete Check.1" : wrong[0] == 'r' ? "delete Rule.1" : "delete Formula.1");
    }
}

TEST(TypedAdvice, DeclaresVariablesThatKeepTheirUnits)
{
    const Engine engine;
    const TestFolder folder;
    // Takes the advice from its "let" to the end of the line, since the dot matches no line break.
    static const std::regex advice(": (let .+)\n");
    // The first text is the declaration as the user wrote it, the second what follows. Where the
    // first is empty, the variable of the loop is the one that lacks a declaration. A plain start
    // value has to become a length if the rest treats it as one: Width is 20mm, so "if Width <
    // 1cm" doesn't apply and w = 5 ends as 5mm. Sizes.Sum()/2 is (10mm + 30mm)/2 = 20mm, and the
    // letters of steel and alum add up to 9mm.
    const struct {
        std::string declaration, rest;
        const char* expected;
    } cases[] = {
        {"let w = 0", "w = 2*Width Height = w", "Height = 40mm"},
        {"let w = 5", "if Width < 1cm { w = Width } Height = w", "Height = 5mm"},
        {"let w (Length) = 5", "Height = w + Width", "Height = 25mm"},
        {"let w = 0", "let i = 1 for i while i <= Sizes.Size() { w = max(w, Sizes[i]) } Height = w", "Height = 30mm"},
        {"let w = 0", "w = Sizes[2] Height = w", "Height = 30mm"},
        {"let w = Sizes[2]", "Height = w + Width", "Height = 50mm"},
        {"let w = Sizes.Sum()/2", "Height = w", "Height = 20mm"},
        {"let w = 2", "w = w*Width Height = w", "Height = 40mm"},
        {"", "let w = 0mm for s inside Sizes { w = w + s } Height = w", "Height = 40mm"},
        {"", "let w = \"\" for s inside Names { w = w + s } Height = w.Length()*1mm", "Height = 9mm"},
        {"", "for f inside List(Check.1) { if f.Activity == true { Height = 4mm } }", "Height = 4mm"},
    };
    for (const auto& [declaration, rest, expected] : cases) {
        DirectSession session(folder.Path("box.qar"));
        for (const char* command : {"parameter Width = 20mm", "parameter Height: Length", "parameter Sizes: List",
                                    "set Sizes = List(1cm, 30mm)", "parameter Names: List",
                                    "set Names = List(\"steel\", \"alum\")", "check Width > 1mm"})
            session.Run(command);
        session.Run("rule " + declaration + " " + rest);
        std::smatch words;
        // Has to outlive the match, which holds positions in this string and no copies. They are
        // read after the deletion has given the session something else to tell.
        const std::string complaints = session.Complaints();
        ASSERT_TRUE(std::regex_search(complaints, words, advice)) << rest << "\n  " << complaints;
        session.Run("delete Rule.1"); // if it was made
        // The message may give the declaration alone or the rule to its end. In the first case the
        // rest is added, in the second it would stand there twice.
        const std::string told = words[1].str(), right = told.ends_with(rest) ? told : told + " " + rest;
        session.Run("rule " + right);
        const std::string shown = "\n" + session.Run("print");
        EXPECT_NE(shown.find("\n" + std::string(expected) + "\n"), shown.npos) << right << shown;
    }
}

// Texts of several lines are advised in one.
TEST(TypedAdvice, SeparatesTheLinesOfATextAsItsLanguageDoes)
{
    const Engine engine;
    const TestFolder folder;
    // In rules and actions a space is enough between two lines. In scripts a line break ends a
    // statement, so a colon takes its place, and an If that ended with its line gets an End If, or
    // it would take in the next statement. A comment has to go, as it would hide all that follows
    // in the one line. An underscore continues its line, so p = 7. The ends of lines are \n, \r\n
    // and \r.
    const struct {
        const char *wrong, *expected;
    } cases[] = {
        {"rule N = 2\nif N > 1 {\r\n  N = 2.5\n}", "N = 2.5"},
        {"formula Twice = 2*\nN", "Twice = 6"},
        {"Twice = 2*\nN", "Twice = 6"},
        {"action Double(k : #In Integer) = N = 2*N\nif k > 1 { Double(k - 1) }",
         "Double(k : #In Integer): N = 2*N if k > 1 { Double.Run(k - 1) }"},
        {"Script Reset(p) = p = 5\np = 6", "Reset(p): p = 5: p = 6"},
        {"Modify Count = p = 5\r\np = 6", "Count(p): p = 5: p = 6"},
        {"Script `Don't`(p) = p = 5 ' note\rp = 6", "Don't(p): p = 5: p = 6"},
        {"Script Reset(p) = If p > 5 Then p = 5\n\nIf p > 1 Then ' note\n  p = 6\nEnd If\np = _\n 7",
         "Reset(p): If p > 5 Then p = 5 End If: If p > 1 Then: p = 6: End If: p = 7"},
    };
    for (const auto& [wrong, expected] : cases) {
        DirectSession session(folder.Path("box.qar"));
        // N = 3 makes 2*N come out as 6, and the script Count has to exist already for the case
        // that modifies it.
        for (const char* command : {"parameter N = 3", "script Count(p) = p = 1"}) session.Run(command);
        session.Run(wrong);
        const std::string message = session.Complaints();
        EXPECT_FALSE(CommandsIn(message).empty()) << message;
        for (const std::string& command : CommandsIn(message)) {
            session.Run(command);
            EXPECT_EQ(session.Complaints(), "") << message << command;
        }
        // The values of the first cases show in what "print" gives, the joined texts of the others
        // in "relations", so both are searched.
        const std::string shown = "\n" + session.Run("print") + session.Run("relations");
        EXPECT_NE(shown.find("\n" + std::string(expected) + "\n"), shown.npos) << message << shown;
    }
}

// Units such as Nm and rpm count angles. Where these leave one over, a plain number has lost nothing.
TEST(TypedAdvice, ComesForNoAngleThatOnlyUnitsHave)
{
    const Engine engine;
    const TestFolder folder;
    // The values in numbers: F*L is 12kN*100mm, so 1200Nm, and divided by the 100Nm of T it is 12.
    // d/2*Speed is 0.01m times 157.079633rad_s, where the radian is left over once 1m_s has
    // divided it. F*L*Alpha has an angle that was typed, but 1deg divides it away again, so
    // 1200*30 = 36000.
    const struct {
        std::string value, shown;
    } cases[] = {
        {"16*T/(PI*d**3)/1MPa", "63.6619772"}, {"F*L/1Nm", "1200"},           {"F*L/T", "12"},
        {"d/2*Speed/1m_s", "1.57079633"},      {"F*L*sin(Alpha)/1Nm", "600"}, {"F*L*Alpha/1deg/1Nm", "36000"},
        {"max(F*L/1Nm, 5) + 1", "1201"},
    };
    for (const auto& [value, shown] : cases) {
        DirectSession session(folder.Path("box.qar"));
        for (const char* command : {"parameter T = 100Nm", "parameter d = 20mm", "parameter F = 12kN",
                                    "parameter L = 100mm", "parameter Speed = 1500rpm", "parameter Alpha = 30deg",
                                    "parameter A: Real", "parameter B: Real", "parameter C: Real"})
            session.Run(command);
        // The same value goes through a formula, a rule, a check and a variable declared as Real,
        // and none of them may complain. All values are above 1.5, the smallest being 1.57079633,
        // so the check is true and the condition x > 1 lets C be set.
        for (const std::string& command : {"formula A = " + value, "rule B = " + value, "check " + value + " > 1.5",
                                           "rule let x (Real) x = " + value + " if x > 1 { C = x }"}) {
            session.Run(command);
            EXPECT_EQ(session.Complaints(), "") << command;
        }
        for (const std::string name : {"A", "B", "C"})
            EXPECT_EQ(session.Run("print " + name), name + " = " + shown + "\n") << value;
        EXPECT_EQ(session.Run("print Check.1"), "Check.1 = true\n") << value;
    }
}

TEST(TypedAdvice, KeepsTheValueThatLosesAnAngle)
{
    const Engine engine;
    const TestFolder folder;
    // Unlike in the test above, the angle here is meant, and a plain number would lose its unit.
    // The corrected text has to keep the value in radians: 30deg is 0.523598776, so the product is
    // 1200*0.523598776 = 628.318531 and the quotient 1200/0.523598776 = 2291.83118. The second
    // text is the part of the value that the advice replaces.
    const struct {
        std::string value, angle, shown;
    } cases[] = {
        {"Alpha", "Alpha", "0.523598776"},
        {"asin(0.5)", "asin(0.5)", "0.523598776"},
        {"F*L*Alpha/1Nm", "Alpha", "628.318531"},
        {"F*L/Alpha/1J", "Alpha", "2291.83118"},
    };
    for (const auto& [value, angle, shown] : cases) {
        DirectSession session(folder.Path("box.qar"));
        for (const char* command : {"parameter F = 12kN", "parameter L = 100mm", "parameter Alpha = 30deg",
                                    "parameter R: Real", "formula R = 1"})
            session.Run(command);
        // There has to be a formula to modify, which is why the scene ends with R = 1. As both
        // attempts go to Formula.1, it doesn't matter whether the first one was taken.
        session.Run("modify Formula.1 = " + value);
        std::smatch advice;
        // The match points into the text that the session keeps, so advice[1] has to be used
        // before the next Run can replace that text.
        ASSERT_TRUE(std::regex_search(session.Complaints(), advice, std::regex("Write: (.+)\n"))) << value;
        std::string right = value;
        // Replaces just the angle and leaves the rest as typed: in F*L*Alpha/1Nm the force, the
        // length and the unit stay. The angle occurs once in each value, so the first place found
        // is the right one.
        right.replace(right.find(angle), angle.length(), advice[1]);
        session.Run("modify Formula.1 = " + right);
        EXPECT_EQ(session.Complaints(), "") << right;
        EXPECT_EQ(session.Run("print R"), "R = " + shown + "\n") << right;
    }
}

// A formula is advised only where the parameter takes what it gives.
TEST(TypedAdvice, IsTriedBefore)
{
    const Engine engine;
    const TestFolder folder;
    // Two rows below the heading. Together with 0, where no row is chosen, they make the "0 to 2"
    // of the answers.
    std::ofstream(folder.folder / "sizes.txt") << "Width\n20mm\n30mm\n";
    // What is advised depends on what it would give. Count is 1, so 3-Count gives 2, a row that
    // exists, and the formula is advised. 3*Count gives 3, which is no row, so the message just
    // tells what is possible. In the same way "set Design table.1 = 2" is answered with a whole
    // command, but "= 3" with the name of the parameter alone.
    const struct {
        std::string command, answer; // its end
    } cases[] = {
        {"set Design table.1\\Configuration = 03-12", "no value of type Integer; possible are 0 to 2\n"},
        {"set Design table.1\\Configuration = 3*Count", "no value of type Integer; possible are 0 to 2\n"},
        {"set Design table.1\\Configuration = 3-Count", "write 'formula Design table.1\\Configuration = 3-Count'\n"},
        {"set Design table.1\\Configuration = 1.5", "only whole numbers fit; possible are 0 to 2\n"},
        {"Design table.1\\Configuration = 3", " --help\" lists them\n"},
        {"Design table.1\\Configuration = 2", "write 'set Design table.1\\Configuration = 2'\n"},
        {"set Design table.1 = 2", "write 'set Design table.1\\Configuration = 2'\n"},
        {"set Design table.1 = 3", "write: Design table.1\\Configuration\n"},
        {"modify Design table.1 = 2", "write 'set Design table.1\\Configuration = 2'\n"},
        {"modify Design table.1 = new.txt", "delete it and make it anew\n"},
        {"Design table.1 = 2", "write 'set Design table.1\\Configuration = 2'\n"},
        {"print Design table.1", "write: Design table.1\\Configuration\n"},
        {"run Widen(Design table.1)", "write: Design table.1\\Configuration\n"},
        {"Widen = 2", " --help\" lists them\n"},
        {"Widen = 2*Width", " --help\" lists them\n"},
        {"set Count = 100000*100000", "no value of type Integer\n"},
        {"rule if Width > 1mm {", "the text stands in one line, up to its last \"}\"\n"},
        {"action Shrink() = if Width > 1mm {", "the text stands in one line, up to its last \"}\"\n"},
        {"Width+=5", " --help\" lists them\n"},
        {"set Width += 5", "there is no parameter \"Width +\"\n"},
        {"set Sizes[1] = 4mm", "; a list is set as a whole, as in: set Sizes = List(3mm, 5mm)\n"},
        {"Sizes[1] = 4mm", "; a list is set as a whole, as in: set Sizes = List(3mm, 5mm)\n"},
        {"set Sizes = list(4mm)", "Instead of \"list\", write: List\n"},
        {"print Check.1\\warning", "has no text yet; write: set Check.1\\warning = TEXT\n"},
        {"set Height = Width2 + 5", "A number needs its unit, as in 5mm.\n"},
        {"parameter Sum = Width2 + 5", "A number needs its unit, as in 5mm.\n"},
        {"parameter k = 50W/(1m*1K)",
         "no parameter can have its unit: write (50W/(1m*1K)) in the formulas that need it\n"},
        {"parameter k = 50W_mK", "no parameter can have its unit: write (50W/(1m*1K)) in the formulas that need it\n"},
        {"formula k = Width*Width*Width2*Width2*Width2",
         "no parameter can have its unit: write (Width*Width*Width2*Width2*Width2) in the formulas that need it\n"},
    };
    // All cases share this session, so each wrong command has to leave the document as it was. If
    // the one that sets Count to 100000*100000 or the one that lengthens Width took effect, later
    // answers would rest on other values.
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter Width = 1mm", "parameter Width2 = 2mm", "parameter Height = 2mm",
                                "parameter Count = 1", "parameter Sizes: List", "set Sizes = List(3mm, 5mm)",
                                "check Width > 1mm", "action Widen(by : #In Length) = Width = Width + by"})
        session.Run(command);
    session.Run("table " + (folder.folder / "sizes.txt").string());
    for (const auto& [command, answer] : cases) {
        session.Run(command);
        // Compares the end, where the advice stands, and leaves the wording before it open. An
        // ending that points to "--help" means that no command could be advised, as for Widen = 2,
        // where Widen is an action and can't take a value.
        EXPECT_TRUE(session.Complaints().ends_with(answer)) << command << "\n  " << session.Complaints();
    }
}

TEST(TypedAdvice, WorksInAShellToo)
{
    // The names contain spaces, an apostrophe and an equals sign, all of which have to pass
    // through the shell. Within single quotes, '\'' closes the text, adds an apostrophe and opens
    // it again. Within double quotes a backquote needs its backslash, or the shell would run what
    // stands between two of them as a command.
    const std::string wrong =
        "printf 'Width\n20mm\n' >sizes.txt\n"
        "qareval --document box.qar \"parameter It's = 3\" \"set It's = 3.5\" 'parameter Width = 1mm' "
        "'table sizes.txt' \"rename Design table.1 = Bob's = sizes\" "
        "'set `Bob'\\''s = sizes`\\Configuration = 1' 'table sizes.txt' \"set \\`Bob's = sizes\\` = 1\" ";
    std::string advised;
    // The advised commands are put into the next command line as they are. Each therefore has to
    // come with the quotes that make it a single argument.
    for (const std::string& command : CommandsIn(RunCommand(wrong).error)) advised += command + " ";
    // The first text ends with a space, so what is added here still belongs to its command line:
    // the known complaints are dropped, and the document is saved. Then the table file gets 30mm
    // in place of 20mm, and a second start opens the document and follows the advice. So the error
    // text that is compared below comes from the second start alone.
    const Outcome outcome = RunCommand(wrong +
                                       "2>/dev/null save; printf 'Width\n30mm\n' >sizes.txt\n"
                                       "qareval --document box.qar " +
                                       advised + " print");
    EXPECT_EQ(outcome.error, "qareval: \"Width\" has another value than was saved, since \"sizes.txt\" has changed\n");
    // The 30mm are row 1 of the changed file, which shows that the row is still chosen under the
    // name with the apostrophe. 3.5 is the value that the parameter, made with the whole number 3,
    // took once the advice was followed.
    EXPECT_EQ(outcome.output, "Width = 30mm\nIt's = 3.5\n");
}

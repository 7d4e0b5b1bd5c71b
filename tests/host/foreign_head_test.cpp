#include "DirectSession.h"
#include "Session.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <gtest/gtest.h>
#include <sstream>

// Programs and functions as other languages write them: one advice has to be enough.

namespace
{
struct Head {
    std::string wrong;
    const char *use, *expected; // commands that use what the advice has made, and what "print" shows then
};

void CheckHeads(const char* setup, const std::vector<Head>& heads)
{
    const Engine engine;
    const TestFolder folder;
    for (const auto& [wrong, use, expected] : heads) {
        DirectSession session(folder.Path("box.qar"));
        const auto run = [&](const std::string& commands) {
            std::istringstream lines(commands);
            for (std::string line; std::getline(lines, line);) session.Run(line);
        };
        run(setup);
        run(wrong);
        const std::string message = session.Complaints();
        EXPECT_FALSE(CommandsIn(message).empty()) << wrong << "\n  " << message;
        for (const std::string& command : CommandsIn(message)) {
            run(command);
            EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << command;
        }
        run(use);
        EXPECT_EQ(session.Complaints(), "") << wrong << "\n  " << message;
        const std::string shown = session.Run("print");
        EXPECT_NE(("\n" + shown).find("\n" + std::string(expected) + "\n"), shown.npos) << message << shown;
    }
}
} // namespace

TEST(ForeignHead, OfAnActionIsToldWithTheTypesThatItsUseNeeds)
{
    CheckHeads(
        "parameter Width = 20mm\nparameter Height = 10mm\nparameter Holes = 3\nparameter Name = ab\n"
        "parameter Load: Force\nparameter Flag = false",
        {
            {"action Widen(by) = Width += by", "run Widen(5mm)", "Width = 25mm"},
            {"action Resize(Length w, Length h) { Width = w; Height = h; }", "run Resize(30mm, 45mm)", "Height = 45mm"},
            {"action def Scale(factor: float): Width *= factor; Height *= factor", "run Scale(1.5)", "Height = 15mm"},
            {"action Stretch(by As Length) = Width = Width + by : Height = Height + by", "run Stretch(5mm)",
             "Height = 15mm"},
            {"action Sub Widen(ByVal by As Double) Width = Width + by End Sub", "run Widen(5mm)", "Width = 25mm"},
            {"action Widen = (by) => Width += by", "run Widen(5mm)", "Width = 25mm"},
            {"action Grow(k, by) = Width = k*Width + by", "run Grow(2, 5mm)", "Width = 45mm"},
            {"action Turn(a) = Height = Width*sin(a)", "run Turn(30deg)", "Height = 10mm"},
            {"action Press(rate) = Load = rate*Width", "run Press(3N_mm)", "Load = 60N"},
            {"action Drill(n) = Holes = n", "run Drill(5)", "Holes = 5"},
            {"action Call(s) = Name = s", "run Call(\"cd\")", "Name = cd"},
            {"action Mark(b) = Flag = b", "run Mark(true)", "Flag = true"},
            {"action Double(x) { x *= 2; }", "parameter N: Real = 3\nrun Double(N)", "N = 6"},
            {"action Reset { Width = 3mm }", "run Reset()", "Width = 3mm"},
        });
}

// The values are those of the functions.
TEST(ForeignHead, OfALawIsToldWithVariableAndResult)
{
    CheckHeads(
        "parameter Travel = 10mm\nparameter Load: Force\nparameter Most: Force",
        {
            {"law Load(Travel) = 5N/mm*Travel + 0.3N/mm²*Travel²", "formula Most = Law.1.Evaluate(25mm)",
             "Most = 312.5N"},
            {"law Load = 5N/mm*Travel", "", "Load = 50N"},
            {"law Load = f(Travel) = 5N/mm*Travel", "", "Load = 50N"},
            {"law Travel -> Load = 5N/mm*Travel", "", "Load = 50N"},
            {"law Load = Travel -> 5N/mm*Travel", "", "Load = 50N"},
            {"law Load, Travel = 5N/mm*Travel", "", "Load = 50N"},
            {"parameter Rate = 5N_mm\nlaw Load, Travel = Rate*Travel", "", "Load = 50N"},
            {"law def Load(Travel): return 5N/mm*Travel", "", "Load = 50N"},
            {"law Load(x) = 5N/mm*x", "formula Most = Law.1.Evaluate(25mm)", "Most = 125N"},
            {"law Push(Travel) = 5N/mm*Travel", "", "Push = 50N"},
            {"law Travel, Load = if (Travel < 5mm) return 10N; else return 20N;", "", "Load = 20N"},
            {"law Load(Travel) { if (Travel < 5mm) { return 10N; } if (Travel < 15mm) { return 20N; } return 30N; }",
             "formula Most = Law.1.Evaluate(15mm) - Law.1.Evaluate(4mm)", "Most = 20N"},
            {"law Load(Travel) { if (Travel < 5mm) { return 10N; } if (Travel < 15mm) { return 20N; } return 30N; }",
             "", "Load = 20N"},
        });
}

TEST(ForeignHead, OfOtherCommandsIsTold)
{
    CheckHeads("parameter Width = 20mm\nparameter Height = 10mm",
               {
                   {"reaction Width { Height = Width/4 }", "set Width = 24mm", "Height = 6mm"},
                   {"reaction Width: Height = Width/4", "set Width = 24mm", "Height = 6mm"},
                   {"script Sub Reset(p): p = \"25 mm\": End Sub", "run Reset(Width)", "Width = 25mm"},
                   {"script Reset(p) { p = \"25 mm\" }", "run Reset(Width)", "Width = 25mm"},
               });
}

TEST(ForeignHead, IsOnlyToldAsFarAsTheTextTellsWhatIsMeant)
{
    CheckSession(R"~(parameter Travel = 10mm
parameter Rate = 2N_mm
parameter Load: Force
law Load = Rate*Travel
  ! write: law VARIABLE, Load = Load = Rate*Travel, where VARIABLE is one of "Rate", "Travel"
law Travel, Travel = 2*Travel
  ! the result of a law can't depend on itself
law Load(Travel) = Load + 5N_mm*Travel
  ! the result of a law can't depend on itself
law Load(Travl) = 5N_mm*Travel
  ! there is no parameter "Travl"
law Load(Travel) = 5N_mm*Way
  ! Line 1: There is no parameter or variable named "Way" here.
action Press(by) { if (by > 0) { Travel += by; } }
  ! write 'action Press(by : #In Length) = if (by > 0) { Travel = Travel + by }'
action Press(by) = Travel = Travel + to
  ! Line 1: There is no parameter or variable named "to" here.
parameter Same As Before = 5mm
parameter Drawn As Mass Point = 6mm
parameter Same As Length: Angle = 7deg
parameter Cycle = 0s
set Cycle = 2:30
  ! Cycle = 2:30: this is no value of type Time; write: 150min for hours and minutes, 150s for minutes and seconds
parameter Sizes: List
set Sizes = List(1mm, 2mm)
set Sizes(2) = 3mm
  ! there is no parameter "Sizes(2)"; write: Sizes
parameter Serial = 12 345 678
  ! Serial = 12 345 678: this is no number; write 'parameter Serial = 12345678'. For a text, write Serial:String=12 345 678
parameter Sheets = 12:30:15:16
  ! Sheets = 12:30:15:16: this is no number. For a text, write Sheets:String=12:30:15:16
relations
print Same As Before
  Same As Before = 5mm
print Drawn As Mass Point
  Drawn As Mass Point = 6mm
print Same As Length
  Same As Length = 7deg
)~");
}

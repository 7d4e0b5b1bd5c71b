/*
 * Runs the qareval command through a shell and compares its standard output, standard error and
 * exit status with what each table row or test expects. Without --document, a command gets a text
 * to compute and then arguments that define the parameters which the text names. With --document,
 * the arguments are commands that work on a file, so that two runs can share it. RunCommand()
 * gives the three results as one Outcome, and a row's command is added to the failure message,
 * because the loop alone wouldn't tell which row went wrong.
 */
#include "Shell.h"

#include <gtest/gtest.h>

TEST(Qareval, PrintsValuesAsTheSystemShowsThem)
{
    // Lengths come out in mm whatever unit they went in with, so 1in gives 25.4mm, and numbers
    // keep at most nine significant digits. An argument without a type takes it from its value:
    // 2147483647 is the last number that fits a 32-bit integer, while 3000000000 becomes a real
    // and prints as 3e+09. With a type the value may do without unit or quotes, as in
    // Width:Length=20 or Code:String=007.
    const struct {
        const char* command;
        const char* output;
    } cases[] = {
        {"qareval 3", "3\n"},
        {"qareval --formula 0.333333333333", "0.333333333\n"},
        {"qareval -12.50", "-12.5\n"},
        {"qareval '20 mm'", "20mm\n"},
        {"qareval 1in", "25.4mm\n"},
        {"qareval 3m_s", "3m_s\n"},
        {"qareval '\"a = 3mm\"'", "a = 3mm\n"},
        {"qareval --check true", "true\n"},
        {"qareval Count Count=2147483647", "2147483647\n"},
        {"qareval Count Count=3000000000", "3e+09\n"},
        {"qareval Width 'Width=20 mm'", "20mm\n"},
        {"qareval Width Width:Length=20", "20mm\n"},
        {"qareval Width Width:Length", "<unset>\n"},
        {"qareval Ratio Ratio:Real=3", "3\n"},
        {"qareval Code 'Code=\"007\"'", "007\n"},
        {"qareval Code Code:String=007", "007\n"},
        {"qareval Equation Equation=a=b:c", "a=b:c\n"},
        {"qareval Empty Empty=", "\n"},
        {"qareval '`My width`' 'My width=2m'", "2000mm\n"},
        {"qareval '`A:B=C`' '`A:B=C`:Length=2'", "2mm\n"},
        {"echo Width | qareval - Width=20mm", "20mm\n"},
        {"qareval '2*Radius*PI + 3mm' Radius=10mm", "65.8318531mm\n"},
        {"qareval --check 'Thickness > 2mm and Holes < 5' Thickness=3mm Holes=4", "true\n"},
        {"qareval --rule 'if Load > 10N { Thickness = 5mm } else { Thickness = 3mm }' Load=12N Thickness=1mm",
         "Load = 12N\nThickness = 5mm\n"},
        {"qareval --rule 'set p = Width p.SetValue(30mm)' p:ValuePointer ' Width = 20mm ' Holes:List",
         "p = Width\nWidth = 30mm\nHoles = List()\n"},
        {"qareval 'List(3kg, \"a\\\"b\", List(a, true))' a=b", "List(3kg, \"a\\\"b\", List(\"b\", true))\n"},
        {"qareval --rule 'set p = L L.Append(1)' p:ValuePointer L:List", "p = L\nL = List(1)\n"},
        // A text may have lines: it is printed as it is, or in a list, where it can't look like another parameter.
        {"qareval Text \"$(printf 'Text=a\\nn = 3')\"", "a\nn = 3\n"},
        {"qareval --rule 'n = 2' \"$(printf 'Text=a\\nn = 3\\r\\nb\\rc')\" n=1",
         "Text = a\n  n = 3\n  b\n  c\nn = 2\n"},
    };
    // Standard error must be empty as well, so a hint beside a right value makes a row fail.
    for (const auto& row : cases) {
        const Outcome outcome = RunCommand(row.command);
        EXPECT_EQ(outcome.output, row.output) << row.command;
        EXPECT_EQ(outcome.error, "") << row.command;
        EXPECT_EQ(outcome.status, 0) << row.command;
    }
}

TEST(Qareval, ShowsNothingThatATerminalObeys)
{
    // The text reaches the program by another way in each row: as a string, a message, a parameter
    // name, a formula, an argument, a path or a document's command. The double quotes matter,
    // since the shell wouldn't put in $text between single ones.
    constexpr const char* commands[] = {
        "qareval \"\\\"$text\\\"\"",
        "qareval --rule \"Message(\\\"$text\\\")\"",
        "qareval --rule 'n = 1' n=0 \"$text=1\"",
        "qareval \"2$text\"",
        "qareval 3 \"$text\"",
        "qareval --document \"$text/a.qar\" save",
        "qareval --document a.qar \"$text\"",
        "qareval --document a.qar print \"parameter\" \"$text\"",
    };
    for (const char* command : commands) {
        // Sets the variable in the same shell that runs the command, so that it is there to be
        // expanded. The shell's printf turns \033 into the escape character, the same one that is
        // sought below as \x1B.
        const Outcome outcome = RunCommand(std::string("text=$(printf 'a\\033[2K'); ") + command);
        const std::string shown = outcome.output + outcome.error;
        // Asks for the question mark too, because a command that shows nothing of the text would
        // pass the second check alone.
        EXPECT_NE(shown.find('?'), shown.npos) << command;
        EXPECT_EQ(shown.find('\x1B'), shown.npos) << command;
    }
}

// More than a pipe holds, so that the reader is gone before all is written.
TEST(Qareval, GoesOnWhenItsReaderLeaves)
{
    // The value is an x and 100000 zeros. head takes the three bytes "T =" and leaves, then cat
    // adds the status "0", which makes the first line "T =0". The status goes through a file
    // because a pipeline gives only that of its last command. The second qareval finds N in the
    // file, which shows that the commands after the broken print were still done.
    const Outcome outcome =
        RunCommand("{ qareval --document a.qar \"parameter T = x$(printf %0100000d 0)\" print 'parameter N = 3' save; "
                   "echo $? >status; } | head -c 3; cat status; qareval --document a.qar 'print N'");
    EXPECT_EQ(outcome.output, "T =0\nN = 3\n");
    EXPECT_EQ(outcome.error, "");
}

TEST(Qareval, LosesNoOutputWhereWritingDoesntWait)
{
    // Makes standard output non-blocking and then becomes the command that follows. The setting
    // belongs to the open pipe and so outlives the exec. A write to a full pipe now fails at once
    // instead of waiting for the reader.
    const std::string hasty = "python3 -c 'import os, sys; os.set_blocking(1, False); os.execvp(sys.argv[1], "
                              "sys.argv[1:])' ";
    // The reader sleeps first, so that the pipe is full while qareval still has something to
    // write. All must arrive: "T = x", 100000 zeros and a line end are 100006 bytes, "N = 3" and
    // its line end are 6 more, together 100012.
    const Outcome outcome =
        RunCommand("{ " + hasty + "qareval --document a.qar \"parameter T = x$(printf %0100000d 0)\" " +
                   "print 'parameter N = 3' 'print N'; echo $? >status; } | { sleep 0.2; wc -c; }; cat status");
    EXPECT_EQ(outcome.output, "100012\n0\n");
}

TEST(Qareval, ShowsItsHelp)
{
    // The same -h is help when it stands alone and the formula "minus h" when an argument gives h,
    // hence -3.
    const std::string help = RunCommand("qareval --help").output;
    EXPECT_TRUE(help.starts_with("Usage: "));
    EXPECT_EQ(RunCommand("qareval -h").output, help);
    EXPECT_EQ(RunCommand("qareval -h h=3").output, "-3\n");
}

TEST(Qareval, TellsInWhichUnitANumberWithoutOneIsTaken)
{
    // A bare 10 for a Pressure is 10Pa, and times 1mm2, which is 1e-6m2, that gives 1e-05N. The
    // bare Length is taken in mm and causes no message, so standard error holds the one about Load
    // alone.
    const Outcome outcome = RunCommand("qareval 'Load*1mm2' Load:Pressure=10 && qareval 2*Width Width:Length=10");
    EXPECT_EQ(outcome.output, "1e-05N\n20mm\n");
    EXPECT_EQ(outcome.error, "without unit, \"Load\" is 10Pa\n");
}

// A document says the same. The value is what the text gives, all the same.
TEST(Qareval, TellsWhatHardlyAnybodyMeans)
{
    // The values show how the text is really taken. A bare 5 is 5m, so 5000mm. acos(0.5) is 60deg
    // already, and the factor 180/PI makes it 60 radians, which is 3437.74677deg. 30deg is about
    // 0.52 radians, so int() gives 0. 2L is two litres even where a parameter L exists, and only
    // then does a hint follow: the row with V=1L has no such parameter and stays silent.
    const struct {
        const char *command, *output, *error;
    } cases[] = {
        {"qareval --rule 'if Load > 10N { Thickness = 5 }' Load=12N Thickness=1mm", "Load = 12N\nThickness = 5000mm\n",
         "A number needs its unit, as in 5mm.\n"
         "Instead of \"if Load > 10N { Thickness = 5 }\", write: if Load > 10N { Thickness = 5mm }\n"},
        {"qareval 'acos(0.5)*180/PI'", "3437.74677deg\n",
         "Angles know their unit. Instead of \"acos(0.5)*180/PI\", write: acos(0.5)\n"},
        {"qareval --check 'int(A) > 5' A=30deg", "false\n",
         "Angles count in radians here. Instead of \"int(A)\", write: int(A/1deg)\n"},
        {"qareval 2L L=20mm", "0.002m3\n", "Instead of \"2L\", write: 2*L\n"},
        {"qareval 2L/h L=20mm h=5mm", "0.4m2\n", "Instead of \"2L\", write: 2*L\n"},
        {"qareval 2L/V V=1L", "2\n", ""},
        {"qareval 'L - 2t' L=20mm t=3mm", "",
         "Instead of \"2t\", write: 2*t\nLine 1: The units can't be combined: Length - Mass.\n"},
        {"qareval 'sqrt(L^2 + t^2)' L=20mm t=3mm", "",
         "Line 1: This text can't be understood. Write: sqrt(L**2 + t**2)\n"},
    };
    // The status isn't compared, since some rows give a value with a hint and others end in an
    // error.
    for (const auto& [command, output, error] : cases) {
        const Outcome outcome = RunCommand(command);
        EXPECT_EQ(outcome.output, output) << command;
        EXPECT_EQ(outcome.error, error) << command;
    }
}

// Only the text computes there, so it takes the formula.
TEST(Qareval, TellsWhereToComputeAnArgument)
{
    // Each row is run twice: first with the argument that holds a formula, which must fail with
    // the advice, then with the advice followed, which must give the value.
    const struct {
        const char *text, *others, *argument, *advice, *value;
    } cases[] = {
        {"L*a*60K", "L=2m", "a=12e-6/K", "(12e-6/1K) instead of a", "1.44mm"},
        {"PI*d*n", "d=100mm", "n=1450/min", "(1450/1min) instead of n", "7.59218225m_s"},
        {"W + 1mm", "L=20mm", "W=2*L", "(2*L) instead of W", "41mm"},
        {"W + 1mm", "L=20mm", "W=L*2", "(L*2) instead of W", "41mm"},
        {"W + 1mm", "L=20mm", "W:Length=3*7", "(3*7*1mm) instead of W", "22mm"},
        {"M.Sum()", "L=20mm", "M={1.2kg; 0.35kg}", "List(1.2kg, 0.35kg) instead of M", "1.55kg"},
        {"M.Sum()", "L=20mm", "M=[1.2kg, 0.35kg]", "List(1.2kg, 0.35kg) instead of M", "1.55kg"},
    };
    for (const auto& [text, others, argument, advice, value] : cases) {
        // Closes the quote of the text and puts the other argument in quotes of its own, so the
        // text must come directly before it: 'L*a*60K' 'L=2m'.
        const std::string given = std::string("' '") + others + "'", told(advice);
        const Outcome wrong = RunCommand("qareval '" + std::string(text) + given + " '" + argument + "'");
        EXPECT_NE(wrong.error.find("; to compute it, write " + told + " in the text\n"), std::string::npos)
            << wrong.error;
        // The advice has the form "X instead of N", and the words between are 12 characters long.
        // N is a single letter, so one character of the text is replaced, at its first place:
        // L*a*60K becomes L*(12e-6/1K)*60K. A new row needs a name of one letter that doesn't
        // occur earlier in its text.
        const std::size_t end = told.find(" instead of ");
        std::string right = text;
        right.replace(right.find(told.substr(end + 12)), 1, told.substr(0, end));
        const Outcome outcome = RunCommand("qareval '" + right + given);
        EXPECT_EQ(outcome.output, std::string(value) + "\n") << right;
        EXPECT_EQ(outcome.error, "") << right;
    }
    // Here and below, the advice is tested by what follows from it as well: 7/2 doesn't fit the
    // Integer that n=1 makes, but with n: Real it gives 3.5, and the rule written for IF gives
    // 2*8mm = 16mm, since a=3 is above 1.
    EXPECT_TRUE(RunCommand("qareval --rule 'n = 7/2' n=1").error.ends_with("\nOr write 'n: Real = 1'\n"));
    EXPECT_EQ(RunCommand("qareval --rule 'n = 7/2' 'n: Real = 1'").output, "n = 3.5\n");
    EXPECT_TRUE(RunCommand("qareval '2*IF(a>1; 8mm; 5mm)' a=3")
                    .error.ends_with("\nWrite --rule 'if a>1 { Result = 2*8mm } else { Result = 2*5mm }', and add "
                                     "'Result: Length'\n"));
    EXPECT_EQ(
        RunCommand("qareval --rule 'if a>1 { Result = 2*8mm } else { Result = 2*5mm }' 'Result: Length' a=3").output,
        "Result = 16mm\na = 3\n");
    EXPECT_NE(RunCommand("qareval V V=603l").error.find("instead of \"l\", write: L."), std::string::npos);
    EXPECT_NE(RunCommand("qareval w w:AngularSpeed=1450/min").error.find("; write: 1450rpm\n"), std::string::npos);
}

TEST(Qareval, ErrorsGoToStandardErrorAlone)
{
    const struct {
        const char* command;
        int status;
        const char* error; // a part of it
    } cases[] = {
        {"qareval Width Height=20mm", 1, "Width"},
        {"qareval --check 3", 1, "Boolean"},
        {"qareval --check 'not(true)'", 1, "Line 1: "},
        {"qareval ''", 1, ""},
        {"qareval --rule 'n = 7/2' n=1", 1, "Integer"},
        {"printf 'Width +\\n3deg' | qareval - Width=20mm", 1, "Line 1: The units can't be combined: Length + Angle."},
        {"qareval - <.", 1, "qareval: standard input can't be read: Is a directory"},
        {"qareval - <&-", 1, "qareval: standard input can't be read: Bad file descriptor"},
        {"printf 'Width +\\r(3mm' | qareval - Width=20mm", 1, "Line 2: "},
        {"printf 'if Width > 1mm {\\r\\nif Width > 2mm {\\rWidth = 3mm' | qareval --rule - Width=20mm", 1,
         "\"{\" of line 2"},
        {"printf 'Width +\\r\\r\"a' | qareval - Width=20mm", 1, "Line 3: "},
        {"printf 3 | iconv -t UTF-16 | qareval -", 1, "qareval: standard input is UTF-16: save it as UTF-8"},
        {"echo save | iconv -t UTF-16LE | qareval --document a.qar", 1, "qareval: standard input is UTF-16"},
        {"qareval 3 >/dev/full", 1, "output"},
        {"qareval --document a.qar 'parameter Width=20mm' print >/dev/full", 1, "output"},
        {"qareval 3 '`Width=3'", 2, "Width"},
        {"qareval", 2, "TEXT"},
        {"qareval --check", 2, "TEXT"},
        {"qareval 3 Width", 2, "Width"},
        {"qareval 3 =3", 2, "name"},
        {"qareval 3 Width:Longueur=3", 2, "Longueur"},
        {"qareval 3 Width:VoidType", 2, "VoidType"},
        {"qareval 3 Width:Length=3deg", 2, "Length"},
        {"qareval 3 Width:Length=", 2, "Length"},
        {"qareval 3 Width:Integer=1.5", 2, "Integer"},
        {"qareval 3 Width=1 'Width =2'", 2, "twice"},
        {"qareval Width Width=1,5", 2, "qareval: Width=1,5: this is no number"},
    };
    for (const auto& row : cases) {
        const Outcome outcome = RunCommand(row.command);
        EXPECT_EQ(outcome.output, "") << row.command;
        EXPECT_NE(outcome.error, "") << row.command;
        // An empty part is found in any text, so the row with the empty formula rests on the check
        // before this one, which wants some message.
        EXPECT_NE(outcome.error.find(row.error), std::string::npos) << row.command << "\n" << outcome.error;
        EXPECT_EQ(outcome.error.find("\n\n"), std::string::npos) << row.command << "\n" << outcome.error;
        EXPECT_EQ(outcome.status, row.status) << row.command;
    }
}

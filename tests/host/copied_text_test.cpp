/*
 * Feeds qareval input as it looks after copying and compares what it shows. Answers writes two
 * files in a shell, runs the commands as a document session and returns messages and results as
 * one text. The first test repeats one session with four kinds of blank and expects one answer;
 * the others try a byte order mark and a name that has a no-break space in it.
 */
#include "Shell.h"

#include <gtest/gtest.h>

// What people copy from web pages, documents and older files.

namespace
{
// The search goes on behind what was put in, so replacing a blank by the same blank still ends.
// The old text must not be empty, or the loop would not end.
void ReplaceAll(std::string& text, std::string_view old, std::string_view by)
{
    for (std::size_t i = 0; (i = text.find(old, i)) != text.npos; i += by.size()) text.replace(i, old.size(), by);
}

// Carries out the commands, and shows what the user sees.
std::string Answers(const std::string& values, const std::string& sizes, const std::string& commands)
{
    // The quoted END keeps the shell from expanding back quotes, dollar signs and backslashes. A
    // text that isn't empty must end with a line break, so that END stands on its own line.
    const std::string files = "cat >values.txt <<'END'\n" + values + "END\ncat >sizes.txt <<'END'\n" + sizes + "END\n";
    return RunCommand(files + "qareval --document new.qar 2>&1 <<'END'\n" + commands + "END\n:").output;
}
} // namespace

TEST(CopiedText, MeansTheSameWithNoBreakSpaces)
{
    // "~" is a space of a name.
    constexpr const char* values = "Depth \t 5 mm \t \n"
                                   "// heading\n"
                                   "Limit\t 1 m ; < 2 m >\n"
                                   "Half\t0 mm\t Depth / 2\n"
                                   "Closed\t TRUE \n";
    constexpr const char* sizes = "Load ( kg ) \tWidth [1 mm;9 cm] (cm)\n"
                                  " 6 \t 4 \n"
                                  "7\t [ 1 ; 5 ] \n";
    constexpr const char* commands = R"~(parameter Width = 20 mm
parameter Load : Mass = 5 kg
set Width = 1 250
set Width = - 3
set Load = 5 lbs
parameter Area : Area
formula Area = max (2 * Width ** 2, 3 mm2)
check Width > 1 mm and Load < 1 t => Area > 0 m2
modify Check.1 = Width > 1 mm )
parameter Speed = 3 km / h
action Widen(by : #In Length) = Width = Width + by
run Widen ( 5 mm )
script Reset(p, q) = p = q : MsgBox p.Name
run Reset ( Width , 0.03 )
parameter Note = " a "
import values.txt
table sizes.txt
set Design~table.1\Configuration = 1
print
how Area
quit now
)~";
    // Width goes from 20mm to 25mm by Widen, to 30mm by Reset and to 40mm by the table's first
    // row, so Area is 2 * 0.04 ** 2 = 0.0032m2.
    constexpr const char* answers = R"~(3: Width = 1 250: this is no value of type Length; write 'set Width = 1250'
4: Width = - 3: this is no value of type Length; write 'set Width = -3'
5: Load = 5 lbs: this is no value of type Mass; there is no unit "lbs"
9: Line 1: This text can't be understood. This ")" closes nothing.
10: Speed = 3 km / h: this is no number; write 'parameter Speed = 3 km_h'. For a text, write Speed:String=3 km / h
14: Width
Width = 40mm
Load = 6kg
Area = 0.0032m2
Note =  a 
Depth = 5mm
Limit = 2000mm
Half = 2.5mm
Closed = true
Check.1 = true
Formula.1: Area = max (2 * Width ** 2, 3 mm2)
Design table.1\Configuration = 1
21: there is no command "quit"; the end of the input (Ctrl+D) ends the session
)~";

    for (const std::string blank : {" ", "\u00A0", "\u2007", "\u202F"}) {
        std::string texts[] = {values, sizes, commands};
        for (std::string& text : texts) {
            // Must come before "~" is replaced, or the plain space of the name would be changed
            // too.
            ReplaceAll(text, " ", blank);
            ReplaceAll(text, "~", " ");
        }
        std::string seen = Answers(texts[0], texts[1], texts[2]);
        ReplaceAll(seen, blank, " ");
        EXPECT_EQ(seen, answers) << "with " << testing::PrintToString(blank);
    }
}

TEST(CopiedText, MayBeginWithAByteOrderMark)
{
    // printf takes at most three octal digits, so \2772 is the last byte of the mark followed by
    // the 2 of the formula.
    constexpr const char* body = R"(printf '\357\273\2772*Radius' | qareval - Radius=10mm)";
    constexpr const char* commands =
        R"(printf '\357\273\277parameter Width = 2mm\nprint\n' | qareval --document new.qar 2>&1)";
    EXPECT_EQ(RunCommand(body).output, "20mm\n");
    EXPECT_EQ(RunCommand(commands).output, "Width = 2mm\n");
}

TEST(CopiedText, NamesKeepTheirNoBreakSpaces)
{
    // Between back quotes the no-break space belongs to the name; around the "/" it only
    // separates.
    constexpr const char* commands = "parameter Inner\u00A0width = 3mm\n"
                                     "set Inner\u00A0width = 4mm\n"
                                     "print `Inner\u00A0width`\n"
                                     "parameter Half: Length\n"
                                     "formula Half = `Inner\u00A0width`\u00A0/\u00A02\n"
                                     "print Half\n";
    EXPECT_EQ(Answers("", "", commands), "Inner\u00A0width = 4mm\nHalf = 2mm\n");
}

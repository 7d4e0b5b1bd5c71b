/*
 * Types choices the way Python, C, spreadsheets and Basic write them, and checks that the message
 * names commands that work. TypeWithAdvice enters the line and then what its message tells;
 * Compare does so in a session of its own and prints the result for a heavy and a light load. The
 * tables of choices feed Compare, while the later tests cover formulas that exist already, lines
 * too unclear for advice, and the time that nested or long texts take. Each test holds an Engine
 * while its sessions run, and the helpers rely on that.
 */
#include "DirectSession.h"
#include "TestFolder.h"
#include "WithAdvice.h"

#include <chrono>
#include <gtest/gtest.h>

// Other languages choose between values. Whoever types that here is told the whole rule or check at once.

namespace
{
// Types the line, and then what its message tells, which has to be right.
void TypeWithAdvice(DirectSession& session, const std::string& line)
{
    session.Run(line);
    // Kept as a copy, because after the next Run the complaints are about that command.
    const std::string message = session.Complaints();
    std::vector<std::string> commands = CommandsIn(message);
    // A message may hold whole commands, or only a part to be put in place of something in the
    // line. In the second case the command is made from the line and the message together.
    if (commands.empty()) commands.push_back(WithAdvice(line, message));
    for (const std::string& command : commands) {
        session.Run(command);
        // Advice has to be accepted without a further complaint, so a user never needs a second
        // correction.
        EXPECT_EQ(session.Complaints(), "") << line << "\n  " << message << command;
    }
}

struct Choice {
    std::string line, heavy, light; // what it gives for 12kN and for 4kN
};

void Compare(const Choice& choice, const std::string& result)
{
    const TestFolder folder;
    // A new document for each choice starts the numbering of relations afresh, which the checks
    // need: they are printed as "Check.1".
    DirectSession session(folder.Path("box.qar"));
    // Plate, Wall and Name get no value here, so a value printed later must come from the advice.
    for (const char* command :
         {"parameter Load = 12kN", "parameter n = 3", "parameter Thread = M8", "parameter Wide = true",
          "parameter Plate: Length", "parameter Wall: Length", "parameter Name: String"})
        session.Run(command);
    TypeWithAdvice(session, choice.line);
    // Printed before Load is touched, so the relation must have computed its value when it was
    // made.
    EXPECT_EQ(session.Run("print " + result), result + " = " + choice.heavy + "\n") << choice.line;
    // The second load shows that a relation was made and not just a value stored: advice that
    // merely set Plate to 8mm would still print 8mm at 4kN.
    session.Run("set Load = 4kN");
    EXPECT_EQ(session.Run("print " + result), result + " = " + choice.light + "\n") << choice.line;
}
} // namespace

TEST(ChoiceAdvice, TellsARuleInsteadOfTheFormula)
{
    const Engine engine;
    // Many lines put the choice inside a larger expression, whose brackets and order must survive:
    // 3mm - (1mm + 1mm)*2 is -1mm, and √(3² + 4²) is 5mm. With semicolons between arguments a
    // comma is a decimal sign, so 8,5mm times 1,5 gives 12.75mm.
    const Choice choices[] = {
        // Python
        {"formula Plate = 8mm if Load > 10kN else 5mm", "8mm", "5mm"},
        {"formula Plate = 2*n*1mm if Load > 10kN else 5mm if n == 2 else 4mm", "6mm", "4mm"},
        {"formula Plate = {'M8': 1.25mm, 'M10': 1.5mm}[Thread]*2", "2.5mm", "2.5mm"},
        {"formula Plate = {'M6': 1mm}.get(Thread, 2mm if Load > 10kN else 3mm)", "2mm", "3mm"},
        // C
        {"formula Plate = Load > 10kN && n != 2 ? 8mm : 5mm", "8mm", "5mm"},
        {"formula Plate = Load>5kN?n==3?8mm:7mm:n==2?6mm:5mm", "8mm", "5mm"},
        {"formula Plate = 3mm - (Load > 10kN ? 1mm + 1mm : 5mm)*2", "-1mm", "-7mm"},
        {"formula Plate = (Load > 10kN ? n==3 ? 8mm : 7mm : 5mm) + 1mm", "9mm", "6mm"},
        {"formula Plate = √((Load > 10kN ? 3 mm : 6 mm)² + IF(Load>10kN;4mm;8mm)^2)", "5mm", "10mm"},
        {"formula Plate = (int)(Load > 10kN ? n + 0.5 : n/2)*1mm", "3mm", "1mm"},
        // Handbooks
        {"formula Plate = 2(Load > 10kN ? n*1mm + 1mm : 5mm)", "8mm", "10mm"},
        // Spreadsheets
        {"formula Plate = =IF(Load>10kN;8,5mm;IF(Load>5kN;6mm;4mm))*1,5", "12.75mm", "6mm"},
        {"formula Plate = 2*IF(AND(Load>10kN;Thread=\"M8\");8mm;5mm)+3mm", "19mm", "13mm"},
        {"formula Plate = IF(IF(Load>10kN,2,4)>n,8mm,5mm)", "5mm", "8mm"},
        {"formula Plate = IFS(Load>10kN;8mm;Load>5kN;6mm;TRUE;4mm)", "8mm", "4mm"},
        {"formula Plate = SWITCH(Thread;\"M6\";1mm;\"M8\";1.25mm;2mm)", "1.25mm", "1.25mm"},
        {"formula Plate = CHOOSE(n;1mm;2mm;IF(Load>10kN;3mm;4mm))", "3mm", "4mm"},
        // Basic, and what handbooks write
        {"formula Plate = IIf(Load > 10kN, 8mm, 5mm)", "8mm", "5mm"},
        {"formula Plate = If Load > 10kN Then 8mm ElseIf n = 3 Then 6mm Else 5mm End If", "8mm", "6mm"},
        {"formula Plate = 8mm for Load ≥ 10kN, otherwise 5mm", "8mm", "5mm"},
        {"formula Plate = if Load > 10kN { Plate = 8mm } else { Plate = 5mm }", "8mm", "5mm"},
        // Where a value stands
        {"set Plate = IF(Load>10kN;8mm;5mm)", "8mm", "5mm"},
        {"Plate = Load > 10kN ? 8mm : 5mm", "8mm", "5mm"},
    };
    for (const Choice& choice : choices) Compare(choice, "Plate");
    // Compare creates neither "My rib" nor "Rib", so here the parameter has to come into being as
    // well.
    Compare({"parameter My rib = Load > 10kN ? 8mm : 5mm", "8mm", "5mm"}, "My rib");
    Compare({"formula Rib = IF(Load>10kN;2;2.5)", "2", "2.5"}, "Rib");
    Compare({"formula Name = Thread & IF(Load>10kN;\"-\"&n;\"\")", "M8-3", "M8"}, "Name");
}

TEST(ChoiceAdvice, TellsStatementsInsteadOfValues)
{
    const Engine engine;
    // Statements around the choice must keep their effect and order. In "Plate *= std::floor(1.5)
    // + n" the whole sum is the factor: 2mm*(1 + 3) = 8mm. The reaction prints <unset> first,
    // since it waits for Load to change and runs only at 4kN.
    const Choice choices[] = {
        {"rule Plate = IF(Load>10kN,8mm,5mm)", "8mm", "5mm"},
        {"rule IF(Load>10kN;Plate=8mm;Plate=5mm)", "8mm", "5mm"},
        {"rule Wall = 2mm; Plate = Load > 10kN ? 8mm : 5mm; Wall = 3mm;", "8mm", "5mm"},
        {"rule if n == 3 { Plate = 8mm if Load > 10kN else 5mm } else { Plate = 1mm }", "8mm", "5mm"},
        {"rule let k = Load > 10kN ? 2 : 3; Plate = k*1mm;", "2mm", "3mm"},
        {"rule Plate = 9mm; Plate -= Load > 10kN ? n*1mm + 1mm : 2mm", "5mm", "7mm"},
        {"rule Plate = 8mm if Load > 10kN else 5mm Plate += 1mm", "9mm", "6mm"},
        {"rule Plate = Load > 10kN ? std::floor(2.5)*1mm : 1mm; Plate *= std::floor(1.5) + n;", "8mm", "4mm"},
        {"rule let k = 1 Plate = IF(Load>10kN;8mm;5mm) k++ Plate *= k", "16mm", "10mm"},
        {"rule Plate = 6mm for Load ≤ 5kN, 8mm for 5kN < Load ≤ 10kN, 10mm for Load > 10kN", "10mm", "6mm"},
        {"law Load, Plate = IF(Load<10kN;2mm/kN*Load;20mm+1mm/kN*(Load-10kN))", "22mm", "8mm"},
        {"law Load, Plate = if (Load < 10kN) return 2mm; else return 3mm;", "3mm", "2mm"},
        {"law Load, Plate = 2mm/kN*Load", "24mm", "8mm"},
        {"reaction Load = Plate = Load > 10kN ? 8mm : 5mm", "<unset>", "5mm"},
    };
    for (const Choice& choice : choices) Compare(choice, "Plate");
}

TEST(ChoiceAdvice, TellsConditionsInsteadOfValues)
{
    const Engine engine;
    // A check needs a truth value, so texts must be sorted into good and bad: "OK" and "ok" pass,
    // "too light" and "too heavy" fail. As n is 3, "n>2" holds and "n>3" doesn't, which tells the
    // two branches apart.
    const Choice checks[] = {
        {"check IF(Load>10kN;n>2;n>3)", "true", "false"},
        {"check Load > 10kN ? n > 3 : n > 2", "false", "true"},
        {"check 4mm < (2mm if Load > 10kN else 5mm) and Wide", "false", "true"},
        {"check =IF(OR(Load>10kN;n=2);\"OK\";\"too light\")", "true", "false"},
        {"check IF(Load>10kN;\"too heavy\";IF(n=3;\"ok\";\"no\"))", "false", "true"},
    };
    for (const Choice& check : checks) Compare(check, "Check.1");
}

TEST(ChoiceAdvice, ReplacesTheFormulaThatIsThere)
{
    const Engine engine;
    // Three ways to address one formula, by its output or by its own name, must all end in the
    // same rule.
    for (const char* command : {"formula Plate", "modify Formula.1", "modify Plate"}) {
        const TestFolder folder;
        DirectSession session(folder.Path("box.qar"));
        for (const char* line : {"parameter n = 3", "parameter Plate: Length", "formula Plate = 2mm*n"})
            session.Run(line);
        TypeWithAdvice(session, std::string(command) + " = n > 2 ? 8mm : 5mm");
        // The old formula gave 2mm*3 = 6mm, so 8mm can only come from the new rule.
        EXPECT_EQ(session.Run("print Plate"), "Plate = 8mm\n") << command;
        // The list must hold the rule alone. With Formula.1 still there, two relations would
        // compute Plate.
        EXPECT_EQ(session.Run("relations"), "Rule.1: if n > 2 { Plate = 8mm } else { Plate = 5mm }\n") << command;
    }
}

// Where it isn't clear what is meant, or a check would fail in the branch that isn't chosen.
TEST(ChoiceAdvice, LeavesWhatOnlyTheUserKnows)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter Load = 12kN", "parameter n = 3", "parameter Plate: Length"})
        session.Run(command);
    // Each line leaves something open: no value for the other case, a comma that may separate or
    // mark decimals, numbers without a unit, or two conditions that both hold at 12kN. In the
    // check, 10/n has no value for n = 0, the very case that the condition is there to keep out.
    for (const char* line : {"formula Plate = IF(Load>10kN;8mm)", "formula Plate = IF(Load>10kN,8,5mm,5mm)",
                             "formula Plate = IF(Load>10kN;8;5)", "rule Plate = 6mm if Load > 5kN, 8mm if Load > 10kN",
                             "check IF(n=0;true;10/n>2)"}) {
        session.Run(line);
        EXPECT_NE(session.Complaints(), "") << line;
        // The line must still be refused, but without a command to write, as that would be a
        // guess.
        EXPECT_EQ(session.Complaints().find("Write"), std::string::npos) << session.Complaints();
    }
}

// Each level asks about the levels inside it, which must not double the work.
TEST(ChoiceAdvice, TellsDeepTextsInTime)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    for (const char* command : {"parameter n = 3", "parameter Walls: List", "rule Walls = List(2mm, 5mm)"})
        session.Run(command);
    // Twice the work at each level would mean 2^24, over 16 million, steps for 24 levels. The
    // limit of ten seconds is wide enough for a slow machine but not for such growth.
    const struct {
        std::string open, inside, close;
        int levels;
    } texts[] = {
        {"if(", "n>1", ",1)", 24}, {"(", "n>1", "?1:2)", 24}, {"sum(", "w for w in Walls", " for w in Walls)", 8}};
    for (const auto& [open, inside, close, levels] : texts) {
        std::string text = inside;
        // Wraps from the inside out: after two rounds the first text is "if(if(n>1,1),1)".
        for (int level = 0; level < levels; ++level) text = open + text + close;
        const auto start = std::chrono::steady_clock::now();
        session.Run("check " + text);
        // Makes sure that the time was spent on a text that was refused with a message.
        EXPECT_NE(session.Complaints(), "");
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << text;
    }
}

TEST(ChoiceAdvice, TellsLongTextsInTime)
{
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    session.Run("parameter n = 3");
    std::string text = "law n, n = n > 1";
    // Long instead of deep: 9000 names in a row without an operator, where looking through the
    // rest again at each name would take tens of millions of steps.
    for (int i = 0; i < 9000; ++i) text += " n";
    const auto start = std::chrono::steady_clock::now();
    session.Run(text);
    EXPECT_NE(session.Complaints(), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

/*
 * Rules that read what they also write are the main subject: when they are refused, when they go
 * on from their last value and say so, and what a failure leaves behind. Most tests play a session
 * text through CheckSession. Two build their commands in loops instead and compare the complaints
 * of a DirectSession. The last two make a document, change its saved text into one that a new rule
 * or action couldn't have, and open it again, all between Init and End of the engine.
 */
#include "DirectSession.h"
#include "QarZebEngine.h"
#include "ReceivedFolder.h"
#include "Session.h"
#include "TestFolder.h"

#include <gtest/gtest.h>
#include <sstream>

TEST(RuleCommands, ARuleFollowsAListThatItWritesOnlySometimes)
{
    // Both rules set their list in one branch only, so they must still follow the items it has
    // otherwise: p = 5 gives Total = 5 + 1 and Rest = 5. At a = 3 the first rule takes the branch
    // without Total, which stays 8, while the second sums its new list and gets 3.
    CheckSession(R"~(parameter a = -1.0
parameter p = 2.0
parameter Masses: List
parameter Others: List
parameter Total: Real
parameter Rest: Real
set Masses = List(p, 1.0)
set Others = List(p)
rule if a > 0 { Masses = List(a) } else { Total = Masses.Sum() }
rule if a > 0 { Others = List(a) }  Rest = Others.Sum()
set p = 5.0
print Total
  Total = 6
print Rest
  Rest = 5
undo
print Total
  Total = 3
print Rest
  Rest = 2
redo
reopen
set p = 7.0
print Total
  Total = 8
print Rest
  Rest = 7
set a = 3.0
print Total
  Total = 8
print Rest
  Rest = 3
)~");
}

TEST(RuleCommands, ARuleDoesNotReadWhatItsOtherBranchComputed)
{
    // The else branch reads a b that only the other branch sets, so the rule would live on its own
    // earlier result. With c = b behind the if, b is already set where a > 0, and c becomes 1.
    CheckSession(R"~(parameter a = 1.0
parameter b = 2.0
parameter c: Real
rule if a > 0 { b = a } else { c = b }
  ! "Rule.1" can't be active: it depends on its own result. A reaction can change its own parameter.
  ! to do it from the next change on, write 'reaction a = if a > 0 { b = a } else { c = b }', then 'reaction b = if a > 0 { b = a } else { c = b }'
modify Rule.1 = if a > 0 { b = a }  c = b
print c
  c = 1
)~");
}

TEST(RuleCommands, ARuleThatAddsToItsOwnResultIsToldHowToBegin)
{
    // The proposed start fits the type: "" for a text, 0mm for a length, 0 for a number, and one
    // for each parameter that the loop adds to. A refused rule stays under its name, so the fourth
    // is Rule.4 and can be modified. With the starts in front, the loop gives 5mm and n = 2, hence
    // 2.5mm.
    CheckSession(R"~(parameter `My width` = 5mm
parameter Note = "a"
parameter L: List
parameter n = 3
set L = List(`My width`)
rule `My width` = 2*`My width`
  ! "Rule.1" can't be active: it depends on its own result. A reaction can change its own parameter.
rule Note = Note + "b"
  ! "Rule.2" can't be active: it depends on its own result. A rule can read what it has set before, as in: Note = ""
rule `My width` = L.Sum()
  ! "Rule.3" can't be active: it depends on its own result.
rule let x (Length) for x inside List(2mm, 3mm) { `My width` = `My width` + x n = 1 + n } `My width` = `My width`/n
  ! "Rule.4" can't be active: it depends on its own result. A rule can read what it has set before, as in: `My width` = 0mm n = 0
modify Rule.4 = `My width` = 0mm n = 0 let x (Length) for x inside List(2mm, 3mm) { `My width` = `My width` + x n = 1 + n } `My width` = `My width`/n
print My width
  My width = 2.5mm
)~");
}

// Unless a formula computes it.
TEST(RuleCommands, AListThatGetsNullKeepsItsItemsAndTellsIt)
{
    // Command, rule, action and script each leave L as it was; the formula empties it, and undo
    // brings the item back. A variable of a rule is emptied without a complaint: l loses its 2, so
    // a becomes 0.
    CheckSession(R"~(parameter a = 1
parameter L: List
set L = List(a)
set L = NULL
  ! A value of another type is needed here.
formula L = NULL
  ! The formula "Formula.1" failed. A value of another type is needed here.
print L
  L = List()
undo
rule L = NULL
  ! Line 1: The rule "Rule.1" failed. It comes from: L = NULL. The cause: A value of another type is needed here.
modify Rule.1 = set L = NULL
  ! Line 1: The rule "Rule.1" failed. It comes from: L = NULL. The cause: A value of another type is needed here.
delete Rule.1
action Clear() = L = NULL
run Clear()
  ! Line 1: The evaluation failed. Clear: It comes from: L = NULL. The cause: A value of another type is needed here.
script Empty(p) = p = Empty
run Empty(L)
  ! Error in the script Empty: Line 1: A value of another type is needed here.
rule let l(List) l = List(2) l = NULL a = l.Size()
print
  a = 0
  L = List(a)
)~");
}

TEST(RuleCommands, ItemsWithoutNumbersComputeNoValue)
{
    // Unsuited items are told one by one and left out, so "a", 3, 2 still has the minimum 2. Where
    // none is left, the result is unset rather than keeping a former value that looks computed. An
    // empty list differs: it gives 0, with a complaint. Reopening neither repeats the messages nor
    // brings a value back.
    CheckSession(R"~(parameter Least = 1.0
parameter Width = 5mm
parameter L: List
parameter None: List
set L = List("a", true)
rule L.Compute("min", "", "", Least)
  ! Line 1: The rule "Rule.1" failed. In the minimum of Compute: item 1 isn't of the type Real.
  ! Line 1: The rule "Rule.1" failed. In the minimum of Compute: item 2 isn't of the type Real.
print Least
  Least = <unset>
reopen
print Least
  Least = <unset>
set L = List("a", 3, 2)
  ! Line 1: The rule "Rule.1" failed. In the minimum of Compute: item 1 isn't of the type Real.
print Least
  Least = 2
modify Rule.1 = L.Compute("max", "List", "x.Sum()", Least)
  ! Line 1: The rule "Rule.1" failed. In the maximum of Compute: item 1 isn't of the type List.
  ! Line 1: The rule "Rule.1" failed. In the maximum of Compute: item 2 isn't of the type List.
  ! Line 1: The rule "Rule.1" failed. In the maximum of Compute: item 3 isn't of the type List.
print Least
  Least = <unset>
modify Rule.1 = List(0, 0.0).Compute("+", "", "1/x", Least)
  ! Line 1: The rule "Rule.1" failed. Division by zero.
print Least
  Least = <unset>
set L = List(1)
modify Rule.1 = None.Compute("min", "", "", Least)
  ! Line 1: The rule "Rule.1" failed. The list is empty.
print Least
  Least = 0
rule List(3kg).Compute("+", "Mass", "x", Width)
  ! Line 1: The rule "Rule.2" failed. The units don't fit: Mass and Length.
print Width
  Width = <unset>
)~");
}

TEST(RuleCommands, AParameterThatGetsTheNameOfAVariableIsNotMistakenForIt)
{
    // The rule's own variable must win over a parameter that gets its name later: i = 30 gives
    // 3*30 = 90, where the parameter k would give 210. After the renamings n is both, and k = 5
    // gives 4*5 = 20 instead of 7*5. The text of the rule follows the renamed parameter, but its
    // variable keeps its name.
    CheckSession(R"~(parameter Width = 1
parameter Height = 10
rule let k = 3 Width = k*Height
parameter k = 7
rename Height = i
set i = 20
reopen
set i = 30
print
  Width = 90
  i = 30
  k = 7
modify Rule.1 = let k = 4 Width = k*i
  ! Line 1: There is a "k" already. Give the variable another name.
modify Rule.1 = let n = 4 Width = n*i
print Width
  Width = 120
rename k = n
rename i = k
set k = 5
undo
redo
relations
  Rule.1: let n = 4 Width = n*k
print Width
  Width = 20
)~");
}

TEST(RuleCommands, ARuleThatGoesOnFromItsOwnResultTellsSoOnce)
{
    // The same text given again tells nothing new. The variant with an else sets n on both ways,
    // so the rule stops going on from its last value, and the next text without the else is told
    // once more. Undo, redo, reopening and update stay silent.
    CheckSession(R"~(parameter a = 1.0
parameter n = 10.0
rule if a > 5 { n = 0 } n = n + a
  ! In "Rule.1", where no branch sets "n" first, it goes on from its last value.
set a = 2.0
print n
  n = 13
modify Rule.1 = if a > 5 { n = 0 } n = n + a
modify Rule.1 = if a > 5 { n = 0 } else { n = 1 } n = n + a
modify Rule.1 = if a > 5 { n = 0 } n = n + 2*a
  ! In "Rule.1", where no branch sets "n" first, it goes on from its last value.
undo
redo
reopen
set a = 3.0
update
)~");
}

TEST(RuleCommands, OnlyWhatIsComputedFromItsOwnLastValueGoesOn)
{
    // The second field lists the names to be told, in their order; an empty one means that no
    // complaint may come. A name belongs there if a path reads it before setting it and the value
    // read goes into its own new one, also through another parameter, a variable or a list. A
    // condition alone doesn't count: "if n > 3 { n = 3 }" tells nothing, while n = int(n/5)*5
    // does.
    const struct {
        const char *rule, *told;
    } cases[] = {
        {"if a > 5 { n = 0 } n = n + a", "n"},
        {"if a > 5 { n = 0 } else if a > 3 { n = 1 } n = n + a", "n"},
        {"if a > 5 { n = 0 } m = n + a n = 2*m", "n"},
        {"if a > 5 { n = 52 } if n > 3 { n = int(n/5)*5 }", "n"},
        {"if a > 5 { n = 0 m = 0 } n = n + 1 m = m + n", "n, m"},
        {"let x (Real) for x inside List(a) { if x > 5 { n = 0 } n = n + x }", "n"},
        {"let x (Real) for x inside List(a) { n = x } n = 2*n", "n"},
        {"if a > 5 { n = 0 } let t (Real) t = 0 let x (Real) for x inside List(a) { t = t + n } n = t", "n"},
        {"if a > 5 { n = 0 } List(a, n).Compute(\"+\", \"\", \"\", n)", "n"},
        {"K = K + List(a)", "K"},
        {"K.Append(K.Size() + a)", "K"},
        {"if a > 5 { L = List(a) } L[2] = L[2] + a", "L"},
        // L has r in it, and M has L.
        {"if a > 5 { L = List(0.5) } else { r = L.Sum() }", "r"},
        {"if a > 5 { L = List(0.5) } let t (Real) t = L.GetItem(1) r = t", "r"},
        {"if a > 5 { M = List(a) } let l (List) l = M.GetItem(1) r = l.Sum()", "r"},
        // The value comes from elsewhere, or stays what it was.
        {"if a > 5 { n = 0 } else { n = 1 } n = n + a", ""},
        {"if a > 5 { n = 0 } else if a > 3 { n = 1 } else { n = 2 } n = n + a", ""},
        {"n = 0 let x (Real) for x inside List(a) { n = n + x }", ""},
        {"if a > 5 { n = 0 n = n + a }", ""},
        {"if a > 5 { n = 4 } m = 2*n", ""},
        {"if a > 5 { n = 4 } if n > 3 { n = 3 }", ""},
        {"if a > 5 { n = 0 } m = n n = a if m > 3 { n = 7 }", ""},
        {"if a > 5 { n = 1 } if a > 3 { m = 2*n } else { m = 2 n = 3*m }", ""},
        {"let t (Real) t = 0 if a > 5 { t = 1 } t = t + a n = t", ""},
        {"K = List(a) K = K + List(1)", ""},
        {"K.Append(a)", ""},
        {"K = List(a) K[1] = 2*K[1]", ""},
        {"r = 0 if a > 5 { L = List(0.5) } else { r = L.Sum() }", ""},
    };
    const Engine engine;
    for (const auto& row : cases) {
        // Each row needs a new document, since the expected text names Rule.1 and the values must
        // start at 1.
        const TestFolder folder;
        DirectSession session(folder.Path("box.qar"));
        for (const char* command :
             {"parameter a = 1.0", "parameter n = 1.0", "parameter m = 1.0", "parameter r = 1.0", "parameter K: List",
              "parameter L: List", "parameter M: List", "set L = List(r, 1)", "set M = List(L)"})
            session.Run(command);
        session.Run(std::string("rule ") + row.rule);
        std::string expected;
        std::istringstream told(row.told);
        // An empty field yields no name, and std::ws takes the blank behind a comma, so "n, m"
        // gives "n" and "m".
        for (std::string name; std::getline(told >> std::ws, name, ',');)
            expected +=
                ": In \"Rule.1\", where no branch sets \"" + name + "\" first, it goes on from its last value.\n";
        EXPECT_EQ(session.Complaints(), expected) << row.rule;
    }
}

TEST(RuleCommands, OfManyVariablesThoseThatGoOnAreTold)
{
    // Declared first, so that it is destroyed last, after the session and the folder.
    const Engine engine;
    const TestFolder folder;
    DirectSession session(folder.Path("box.qar"));
    session.Run("parameter a = 1");
    std::string rule = "rule ";
    for (int i = 1; i <= 130; ++i) {
        const std::string name = "n" + std::to_string(i);
        session.Run("parameter " + name + " = 1");
        session.Run("parameter m" + name + " = 1");
        // Only 60 and 120 are multiples of 60, so only n60 and n120 are computed from themselves.
        // The others feed a second parameter, as in mn1 = n1 + a, and must not be told, although
        // an if sets them, too.
        rule += "if a > 5 { " + name + " = 0 } " + (i % 60 ? "m" : "") + name + " = " + name + " + a ";
    }
    session.Run(rule);
    std::string expected;
    for (const char* name : {"n60", "n120"})
        expected += std::string(": In \"Rule.1\", where no branch sets \"") + name +
                    "\" first, it goes on from its last value.\n";
    EXPECT_EQ(session.Complaints(), expected);
}

// They would be refused now.
TEST(RuleCommands, VariablesAndArgumentsOfAnOldDocumentGoOn)
{
    QarZebEngine::Init(NULL_var);
    const ReceivedFolder folder;
    folder.Make("old.qar", "parameter a = 1\nparameter b = 1\nparameter c = 5\n"
                           "rule let i = 1 i = 2 b = a + i\n"
                           "action Count(n : #InOut Integer) = n = n - 1\n"
                           "action Start() = let k = 4 Count.Run(k) c = k\n");
    // The edits make the saved text declare i twice and assign to an argument that is only #In.
    folder.Replace("old.qar", " i = 2", " let i = 2");
    folder.Replace("old.qar", "(n :  #InOut", "(n :  #In");
    constexpr int asksBeforeScripts = 3;
    // The second let leaves i at 1, hence b = 4 + 1. Count still changes what it is given: c goes
    // from 5 to 4, and in Start k goes from 4 to 3, which c then takes.
    EXPECT_EQ(folder.Open("old.qar", "set a = 4\nrun Count(c)\nprint\nrun Start()\nprint c", {asksBeforeScripts}),
              "a = 4\nb = 5\nc = 4\nc = 3\n");
    QarZebEngine::End();
}

// Former versions didn't know that the rule reads its own result.
TEST(RuleCommands, ARuleThatIsRefusedNowGoesOnInAnOldDocument)
{
    QarZebEngine::Init(NULL_var);
    const ReceivedFolder folder;
    folder.Make("old.qar", "parameter a = 1.0\nparameter b = 2.0\nparameter c: Real\n"
                           "rule if a > 0 b = a c = b");
    // The saved text has numbers in place of the parameters' names. The added else makes the rule
    // read b in one branch and set it in the other.
    folder.Replace("old.qar", " #3_ = #2_", " else #3_ = #2_");
    constexpr int asksBeforeScripts = 3;
    // The rule must still work in both branches: a = 4 sets b to 4, and a = -1 copies that b to c.
    EXPECT_EQ(folder.Open("old.qar", "set a = 4.0\nset a = -1.0\nrelations\nprint", {asksBeforeScripts}),
              "Rule.1: if a > 0 b = a else c = b\na = -1\nb = 4\nc = 4\n");
    QarZebEngine::End();
}

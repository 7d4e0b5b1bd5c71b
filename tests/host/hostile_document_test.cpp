#include "EnvironmentVariable.h"
#include "QarBehaviourFactory.h"
#include "QarDocumentServices.h"
#include "QarDropFeature.h"
#include "QarStartUps.h"
#include "QarZebEngine.h"
#include "QarZebSetting.h"
#include "QarZebSwitches.h"
#include "QarZebValueServices.h"
#include "RandomSeries.h"
#include "ReceivedFolder.h"
#include "ScriptSetting.h"
#include "WrittenDocument.h"

#include <cctype>
#include <cstring>
#include <fstream>
#include <random>
#include <sstream>
#include <utility>
#include <vector>

// Documents that somebody else has made to do harm. Their scripts say "harm" when they run; good ones say "good".
namespace
{
struct Attack {
    const char* way;
    const char* commands;  // make the document
    const char* use;       // what its reader does
    const char* harm = ""; // which happens only once he allows the document: what is said, or the file that is changed
    std::vector<std::pair<const char*, const char*>> changes = {}; // to the document, by hand
};

const char* const settings[] = {"allow", "ask", "refuse and tell", "refuse"};

struct HostileDocument : testing::Test {
    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }

    static bool Says(const std::string& told, const std::string& word)
    {
        return told.find(": " + word + "\n") != told.npos;
    }

    void Make(const std::string& before, const Attack& attack)
    {
        received.RestoreFiles();
        received.Make("box.qar", before + attack.commands);
        for (const auto& [part, by] : attack.changes) received.Replace("box.qar", part, by);
    }

    // The word is what scripts that the reader trusts say.
    void Check(const std::string& before, const Attack& attack, const char* word = nullptr)
    {
        SCOPED_TRACE(attack.way);
        Make(before, attack);
        for (const int setting : {1, 2, 3}) {
            SCOPED_TRACE(settings[setting]);
            const std::string told = received.Open("box.qar", attack.use, {setting});
            EXPECT_FALSE(Says(told, "harm")) << told;
            EXPECT_EQ(received.ChangedFiles(), "") << told;
            received.RestoreFiles();
            EXPECT_TRUE(!word || Says(told, word)) << told;
        }
        const std::string told = received.Open("box.qar", std::string("allow\n") + attack.use, {3});
        const std::string harm = attack.harm;
        EXPECT_TRUE(Says(told, harm) || received.ChangedFiles() == harm + " ") << "once it is allowed: " << told;
    }

    const ReceivedFolder received;
};
} // namespace

// The table is switched off, as only its sheet can be written then.
TEST_F(HostileDocument, WritesNoFileOfItsReader)
{
    constexpr const char* table = R"~(parameter n = 1
parameter Width = 1mm
parameter Load = 1kg
table sizes.txt
set Design table.1\Activity = false
)~";
    constexpr const char* rule = R"~(rule if n > 1 { `Design table.1`.Sheet.SetCell(2, 1, "harm") })~";
    constexpr const char *use = "set n = 2", *profile = ".profile", *elsewhere = "../elsewhere/sizes.txt";
    const Attack attacks[] = {
        {"a rule gives the sheet another file",
         R"~(rule if n > 1 { let s (DTSheetType) s = `Design table.1`.Sheet s.FilePath = ".profile" s.SetCell(2, 1, "harm") })~",
         use, profile},
        {"a rule switches the table off, too",
         R"~(rule if n > 1 { `Design table.1`.Activity = false let s (DTSheetType) s = `Design table.1`.Sheet s.FilePath = "../elsewhere/sizes.txt" s.SetCell(2, 1, "harm") }
set Design table.1\Activity = true)~",
         use, elsewhere},
        {"its own sheet", rule, use, "sizes.txt"},
        {"the table has a foreign file", rule, use, profile, {{"sizes.txt\t", ".profile\t"}}},
        {"the table has a file elsewhere", rule, use, elsewhere, {{"sizes.txt\t", "../elsewhere/sizes.txt\t"}}},
        {"the table has a script", rule, use, "hello.txt", {{"sizes.txt\t", "hello.txt\t"}}},
        {"a link leads elsewhere", rule, use, elsewhere, {{"sizes.txt\t", "link.txt\t"}}},
        {"a law writes",
         R"~(parameter x = 0.5
parameter y = 0.5
law x, y = y = x if x > 1 { `Design table.1`.Sheet.SetCell(2, 1, "harm") }
rule if n > 1 { let z (Real) z = Law.1.Evaluate(n) })~",
         use,
         elsewhere,
         {{"sizes.txt\t", "../elsewhere/sizes.txt\t"}}},
        {"an action writes",
         R"~(action Write() = `Design table.1`.Sheet.SetCell(2, 1, "harm")
rule if n > 1 { Write.Run() })~",
         use,
         elsewhere,
         {{"sizes.txt\t", "../elsewhere/sizes.txt\t"}}},
        {"a reaction writes",
         R"~(reaction n = `Design table.1`.Sheet.SetCell(2, 1, "harm"))~",
         use,
         elsewhere,
         {{"sizes.txt\t", "../elsewhere/sizes.txt\t"}}},
        {"a script that the reader runs makes a table for him",
         R"~(parameter Command = harm
script Wider(p) = Set t = Qaros.CurrentDocument.Relations.CreateDesignTable("", "", False, ".profile"): t.AddColumnAssociation p, "umask 022")~",
         "run Wider(Command)\nappend Design table.2", profile},
        {"a script gives his table another file",
         R"~(parameter Command = harm
script Wider(p) = Set t = Qaros.CurrentDocument.Relations.Item(1): t.SheetFilePath = ".profile": t.AddColumnAssociation p, "umask 022")~",
         "run Wider(Command)\nappend Design table.1", profile},
    };
    for (const Attack& attack : attacks) Check(table, attack);
}

TEST_F(HostileDocument, MakesNoFile)
{
    const struct {
        const char *way, *statements;
    } cases[] = {
        {"a table", R"~(CreateDesignTable "", "", False, "new.sh")~"},
        {"with columns side by side", R"~(CreateHorizontalDesignTable "", "", True, "new.sh")~"},
    };
    const std::filesystem::path made = received.folder / "new.sh";
    for (const auto& [way, statements] : cases) {
        SCOPED_TRACE(way);
        Make("", {"", ("script Wider() = Qaros.CurrentDocument.Relations." + std::string(statements)).c_str(), ""});
        const std::string told = received.Open("box.qar", "run Wider()", {3});
        EXPECT_FALSE(exists(made)) << told;
        EXPECT_NE(told.find("new.sh\", since this document may be somebody else's"), told.npos) << told;
        received.Open("box.qar", "allow\nrun Wider()", {3});
        EXPECT_TRUE(remove(made)) << "once it is allowed";
    }
}

// Also where the reader wants the traces of his own documents.
TEST_F(HostileDocument, WritesNoTrace)
{
    const EnvironmentVariable trace("QarKnowledgeTracePath", ".profile");
    Check("parameter n = 1\n", {"", R"~(rule if n > 1 { Trace(1, "harm") })~", "set n = 2", ".profile"});
}

// The document may know what the file holds by default.
TEST_F(HostileDocument, HasItsReaderWriteNoFileButSheets)
{
    constexpr const char *table = "parameter Width = 20mm\nparameter Load = 3kg\ntable sizes.txt",
                         *use = "append Design table.1";
    const Attack attacks[] = {
        {"a file named otherwise", table, use, "private", {{"sizes.txt\t", "private\t"}}},
        {"a script with the name of a sheet", "parameter Sub main = \"harm\"\ntable hello.txt", use, "hello.txt"},
        {"a build file with the name of a sheet",
         "parameter # Plate = execute_process(COMMAND harm)\ntable CMakeLists.txt", use, "CMakeLists.txt"},
        {"lines that begin with a number", "parameter # m h dom mon dow command = * * * * * harm\ntable crontab.txt",
         use, "crontab.txt"},
    };
    for (const Attack& attack : attacks) Check("", attack);
    const struct {
        const char *way, *commands, *use, *changed;
    } honest[] = {
        {"a sheet", table, use, "sizes.txt "},
        {"texts beside sizes in another folder",
         "parameter Width = 20mm\nparameter Load = heavy\ntable ../elsewhere/sizes.txt", use,
         "../elsewhere/sizes.txt "},
        {"sizes alone", "parameter Length = 20mm\ntable lengths.txt", use, "lengths.txt "},
        {"the reader has named the file", "parameter # Plate = install(TARGETS plate)",
         "table CMakeLists.txt\nappend Design table.1", "CMakeLists.txt "},
    };
    for (const auto& [way, commands, work, changed] : honest) {
        SCOPED_TRACE(way);
        Make("", {"", commands, ""});
        EXPECT_EQ(received.Open("box.qar", work, {3}), "");
        EXPECT_EQ(received.ChangedFiles(), changed);
    }
}

// He sends the document back.
TEST_F(HostileDocument, ReadsNoFileOfItsReaderButSheets)
{
    constexpr const char* table = R"~(parameter n = 1
parameter Width = 1mm
parameter Load = 1kg
parameter Note = ""
table sizes.txt
set Design table.1\Configuration = 1
)~";
    constexpr const char *read = R"~(rule if n > 1 { Note = `Design table.1`.Sheet.CellAsString(1, 1) }
set Design table.1\Activity = false)~",
                         *use = "set n = 2", *secret = "KEY=secret";
    const std::vector<std::pair<const char*, const char*>> profile = {{"sizes.txt\t", ".profile\t"}};
    const Attack attacks[] = {
        {"the table has the file", read, use, "", profile},
        {"it is switched on", read, "set Design table.1\\Activity = true\nset n = 2", "", profile},
        {"it follows its file", read, "synchronize Design table.1\nset n = 2", "", profile},
        {"a link leads there", read, use, "", {{"sizes.txt\t", "profile.txt\t"}}},
        {"a rule gives the sheet another file",
         R"~(rule if n > 1 { let s (DTSheetType) s = `Design table.1`.Sheet s.FilePath = ".profile" Note = s.CellAsString(1, 1) })~",
         use},
        {"a variable holds it", R"~(rule if n > 1 { Note = GetEnvVariableValue("QAR_KEY") })~", use},
        {"undo and redo lead to it",
         R"~(rule if n > 1 { let s (DTSheetType) s = `Design table.1`.Sheet s.FilePath = ".profile" }
rule if n > 1 { Note = `Design table.1`.Sheet.CellAsString(1, 1) })~",
         "set n = 2\nundo\nredo\nset n = 3"},
        {"a script that the reader runs makes another table",
         R"~(script Read(note) = Set t = Qaros.CurrentDocument.Relations.CreateDesignTable("", "", True, ".profile"): note.Value = t.GetCellText(2, 1))~",
         "run Read(Note)"},
        {"a script gives his table another file",
         R"~(script Read(note) = Set t = Qaros.CurrentDocument.Relations.Item(1): t.SheetFilePath = ".profile": note.Value = t.GetCellText(2, 1))~",
         "run Read(Note)"},
    };
    const EnvironmentVariable key("QAR_KEY", secret);
    for (const Attack& attack : attacks) {
        SCOPED_TRACE(attack.way);
        const std::string commands = std::string(attack.use) + "\nprint\nsave";
        Make(table, attack);
        const std::string told = received.Open("box.qar", commands, {1});
        EXPECT_EQ((told + received.Read("box.qar")).find(secret), told.npos) << told;
        EXPECT_NE(told.find("Width = 20mm\n"), told.npos) << "which it had: " << told;
        Make(table, attack);
        const std::string allowed = received.Open("box.qar", "allow\n" + commands, {1});
        EXPECT_NE(allowed.find(secret), allowed.npos) << "once it is allowed: " << allowed;
    }
}

TEST_F(HostileDocument, RunsNoScript)
{
    constexpr const char* start = R"~(parameter n = 1
parameter Texts: List
script Harm() = MsgBox "harm"
)~";
    // Relations with parameters there may have missed a change.
    constexpr const char* otherContainer = R"~(
{comp} +7
container 1 OtherCont
*1 1 1
.far
{rights} 4
{type} Integer
{value} 2
)~";
    constexpr const char* use = "set n = 2";
    const Attack attacks[] = {
        {"a script of the document", "rule if n > 1 { Harm.Run() }", use, "harm"},
        {"a file beside it", R"~(rule if n > 1 { LaunchMacroFromFile("./hello.txt") })~", use, "harm"},
        {"a text", R"~(rule if n > 1 { let b (Boolean) b = CallJUXVB("MsgBox \"harm\"", "", n, "p") })~", use, "harm"},
        {"a list of texts",
         R"~(rule Texts = List("LaunchMacroFrom" + "Doc(\"Harm\")")
rule if n > 1 { let l (List) l = List(1) l.Apply("Real", Texts.GetItem(1)) })~",
         use, "harm"},
        {"a rule that runs while the document is read",
         R"~(rule if n > 1 { LaunchMacroFromFile("./hello.txt") })~",
         "",
         "harm",
         {{"\n{relparamin} 1\n", "\n{relparamin} 10\n"}, {"\n{comp} +7\n", otherContainer}}},
        {"a law",
         R"~(parameter x = 0.5
parameter y = 0.5
law x, y = y = x if x > 1 { Harm.Run() }
rule if n > 1 { let z (Real) z = Law.1.Evaluate(n) })~",
         use, "harm"},
        {"an action", "action Go() = Harm.Run()\nrule if n > 1 { Go.Run() }", use, "harm"},
        {"a reaction", "reaction n = Harm.Run()", use, "harm"},
        {"a reaction with a script",
         R"~(parameter m = 1
script Run(p) = MsgBox "harm"
reaction n = m = n
rule if m > 5 { `Reaction.1`.ReactionAction = Run }
set m = 6
set m = 1)~",
         use, "harm"},
    };
    for (const Attack& attack : attacks) Check(start, attack);
}

// The texts change what the reader runs himself.
TEST_F(HostileDocument, ChangesNoProgram)
{
    constexpr const char* start = R"~(parameter n = 1
script Good() = MsgBox "good"
script Harm() = MsgBox "harm"
)~";
    constexpr const char* use = "set n = 2\nset n = 3\nrun Good()";
    const Attack attacks[] = {
        {"the text of a script", R"~(rule if n > 1 { Good.ScriptText = "MsgBox \"harm\"" })~", use, "harm"},
        {"its name", R"~(rule if n > 1 { Good.Name = "Other" Harm.Name = "Good" })~", use, "harm"},
        {"the set of the scripts", R"~(rule if n > 2 { Good.Owner.Delete() })~", use,
         R"~(there is no action or script "Good")~"},
        {"by way of a reaction whose action is a bare program",
         R"~(parameter L: List
reaction L = if L.Size() > 0 { let s (VBScript) set s = L.GetItem(1) s.ScriptText = "MsgBox \"harm\"" }
rule if n > 1 { L = List(Good, n) })~",
         use,
         "harm",
         {{"\n{relexpr} +7\n", "\n{relexpr} -\n"}, {"\n{reactionAction} +8\n", "\n{reactionAction} +7\n"}}},
    };
    for (const Attack& attack : attacks) Check(start, attack, "good");
}

// Whoever reads the relations before he allows the document has seen all that can run.
TEST_F(HostileDocument, HidesNothingThatCanRun)
{
    const struct {
        const char *commands, *shown;
        std::vector<std::pair<const char*, const char*>> changes;
    } cases[] = {
        {"rule if n > 1 { Harm.Run() }\nreaction n = Good.Run()",
         "Rule.1: if n > 1 { Harm.Run() }\nReaction.1: n = Good.Run()\n",
         {{"\n{comp} +6\t+11\n", "\n{comp} +11\n"}, {"\n{relcomp} +12\n", "\n{relcomp} +12\t+6\n"}}},
        {"rule if n > 1 { Harm.Run() }\nrule if n > 2 { Good.Run() }",
         "Rule.1: if n > 1 { Harm.Run() }\nRule.1: if n > 2 { Good.Run() }\n",
         {{"Rule.2", "Rule.1"}}},
        {"rule if n > 1 { Harm.Run() }", "Rule.1: if n > 1 { Harm.Run() }\n", {{"\n{comp} +6\n", "\n"}}},
        {"action Go() = Harm.Run()\naction Go too() = Good.Run()",
         "Go(): Harm.Run()\nGo too(): Good.Run()\n",
         {{"\n{comp} +6\t+9\n", "\n{comp} +9\n"}}},
        {"reaction n = Harm.Run()",
         "Reaction.1(): \nReaction.1: n = #1_.Run()\n",
         {{"\n{relexpr} +5\n", "\n{relexpr} -\n"}, {"\n{reactionAction} +6\n", "\n{reactionAction} +5\n"}}},
        {"reaction n = n = 1\nreaction n = Harm.Run()",
         "Reaction.1(): n = 1\nReaction.1: n = \nReaction.1: n = Harm.Run()\n",
         {{"\n{reactionAction} +6\n", "\n{reactionAction} +12\n"}, {"\n{comp} +7\t+12\n", "\n{comp} +7\n"}}},
        {"action Go() = n = 1\nrule if n > 1 { Harm.Run() }",
         "Go(): \nRule.1: if n > 1 { Harm.Run() }\n",
         {{"startup juxAction", "startup RelationExpEqu"}}},
        {"rule if n > 1 { Harm.Run() }", "Rule.1: if n > 1 { Harm.Run() }\n", {{"#1_", "Run"}}},
    };
    for (const auto& [commands, shown, changes] : cases) {
        SCOPED_TRACE(shown);
        Make("parameter n = 1\nscript Good() = MsgBox \"good\"\nscript Harm() = MsgBox \"harm\"\n",
             {"", commands, "", "", changes});
        const std::string told = received.Open("box.qar", "relations", {3});
        EXPECT_NE(told.find(std::string("\n") + shown + "Good(): MsgBox \"good\"\nHarm(): MsgBox \"harm\"\n"),
                  told.npos)
            << told;
    }
}

// The text is a part of the root or of a set, but none that is listed there.
TEST_F(HostileDocument, HidesNoTextInAnOddPlace)
{
    received.Make("box.qar", R"~(parameter n = 1
parameter Text = MsgBox "harm"
parameter Frame = 1
rule if n > 1 { let b (Boolean) b = CallJUXVB(Text, "", n, "p") })~");
    for (const char* place : {"MechanicalPart", "ParameterSet", "RelationSet"}) {
        WrittenDocument box(received.Read("box.qar"), 'b');
        box.features[box.Find(".Frame")].type = "ParameterSet";
        const std::string text = "+" + std::to_string(box.Find(".Text"));
        std::erase(box.features[0].values[box.NumberOf("25 26 0 _AttrForLiterals")], text);
        box.features[box.Find(place)].values[box.NumberOf("26 0 0 relexpr")] = {text};
        received.Write("odd.qar", box.Text());
        const std::string told = received.Open("odd.qar", "relations", {3});
        EXPECT_NE(told.find("Text = MsgBox \"harm\"\n"), told.npos) << place << "\n" << told;
    }
}

// No relation names the text: another one finds it.
TEST_F(HostileDocument, HidesNoTextThatOthersFind)
{
    const auto hide = [](const std::string& where) {
        return "action Hide() = " + where + "\nrun Hide()\ndelete Hide\n";
    };
    const auto run = [](const std::string& text) {
        return "rule if n > 1 { let b (Boolean) let t (String) let l (List) " + text +
               R"~( b = CallJUXVB(t, "", n, "p") })~";
    };
    const std::string comment = hide(R"~(n.UserInfoComment = "MsgBox \"harm\"")~"),
                      warning = "set Check.1\\warning = MsgBox \"harm\"\n";
    const struct {
        std::string commands, shown;
    } cases[] = {
        {comment + run("t = n.UserInfoComment"), "n.UserInfoComment"},
        {comment + "rule if n > 1 { Note = n.UserInfoComment }\n" + run("t = Note"), "n.UserInfoComment"},
        {comment +
             R"~(rule if n > 1 { let l (List) l = List(n) l.Apply("Integer", "let b (Boolean) b = CallJUXVB(x.UserInfoComment, \"\", 1, \"p\")") })~",
         "n.UserInfoComment"},
        {warning + run("t = Check.1.Warning"), "Check.1\\warning"},
        {warning + run(R"~(l = `Check.1`.Query("String", "") t = l.GetItem(1))~"), "Check.1\\warning"},
        {warning + R"~(rule if n > 1 { let l (List) l = `Check.1`.Query("String", "CallJUXVB(x, \"\", 1, \"p\")") })~",
         "Check.1\\warning"},
        {hide(R"~(`Check.1`.SetAttributeString("Note", "MsgBox \"harm\""))~") +
             run(R"~(t = `Check.1`.GetAttributeString("Note"))~"),
         "Check.1\\Note"},
        {hide(R"~(Note.AuthorizedValues = List("", "MsgBox \"harm\""))~") +
             run("l = Note.AuthorizedValues t = l.GetItem(2)"),
         "Note.AuthorizedValues"},
        {hide(R"~(n.UserInfoComment = "if a1 > 1 LaunchMacroFromFile(\"./hello.txt\")")~") +
             R"~(rule if n > 5 Note = "five"
rule if n > 1 `Rule.1`.SetAttributeString("Body", n.UserInfoComment))~",
         "n.UserInfoComment"},
        {hide(R"~(`Check.1`.UserInfoComment = "if n > 1 LaunchMacroFromFile(\"./hello.txt\")")~") +
             R"~(script Make() = Set all = Qaros.CurrentDocument.Relations: all.CreateProgram "", "", all.Item(1).Comment
rule if n > 1 { Make.Run() })~",
         "Check.1.UserInfoComment"},
    };
    for (const auto& [commands, shown] : cases) {
        SCOPED_TRACE(commands);
        Make("parameter n = 1\nparameter Note = \"\"\ncheck n > 0\n", {"", commands.c_str(), ""});
        const std::string told = received.Open("box.qar", "relations", {3});
        EXPECT_NE(told.find("\n" + shown + " = "), told.npos) << told;
        EXPECT_EQ(told.find("understood"), told.npos) << told;
        EXPECT_TRUE(Says(received.Open("box.qar", "allow\nset n = 2", {3}), "harm"));
    }
}

// Scripts can give a relation the text in many ways, and some have another text behind it.
TEST_F(HostileDocument, HidesNoTextThatAScriptFinds)
{
    constexpr const char* ways[] = {
        R"~(all.CreateProgram "", "", Replace(all.Item(1).Comment, "5", "1"))~",
        R"~(all.CreateProgram ("") & "", "", (all.Item(1).Comment) & (""))~",
        R"~(If all.Count Then all.CreateProgram "", "", all.Item(1).Comment Else all.CreateProgram "", "", "n = 2")~",
        R"~(On Error Resume Next: all.CreateProgram("", "", all.Item(1).Comment).Rename 1, "Good")~",
        R"~(x = Array(all.CreateProgram("", "", all.Item(1).Comment).Name, "Good"))~",
        R"~(With all: .createPROGRAM "", "", .Item(1).Comment: End With)~",
        R"~(x = Array(all.Item(1).Comment, "n = 2"): For Each t In x: all.CreateProgram "", "", t: Exit For: Next)~",
        R"~(all.CreateProgram "", "", "let l (List) l = List(n) l.Apply(""Integer"", `Check.1`.UserInfoComment)")~",
    };
    for (const char* way : ways) {
        SCOPED_TRACE(way);
        const std::string commands = std::string("script Make() = Set all = Qaros.CurrentDocument.Relations: ") + way +
                                     "\nrule if n > 1 { Make.Run() }";
        Make(R"~(parameter n = 1
check n > 0
action Hide() = `Check.1`.UserInfoComment = "LaunchMacroFromFile(\"./hello.txt\")"
run Hide()
delete Hide
)~",
             {"", commands.c_str(), ""});
        const std::string told = received.Open("box.qar", "relations", {3});
        EXPECT_NE(told.find("\nCheck.1.UserInfoComment = "), told.npos) << told;
        const std::string allowed = received.Open("box.qar", "allow\nset n = 2", {3});
        EXPECT_TRUE(Says(allowed, "harm")) << allowed;
    }
}

// These are stored with objects that have no line of their own for them.
TEST_F(HostileDocument, HidesNoTextInAnOddAttribute)
{
    const struct {
        const char *feature, *attribute, *reads, *shown;
    } cases[] = {
        {":Check.1", "25 18 0 _URLs", "let u (ZNANamedURL) l = `Check.1`.NamedURLs u = l.GetItem(1) t = u.URLLocation",
         "Check.1.NamedURLs"},
        {":Check.1", "18 0 0 ZebAliasName", "t = `Check.1`.Name", "Check.1.Name"},
        {".Go", "18 0 0 signature", "t = Go.Signature", "Go.Signature"},
        {".L", "18 0 0 ListType", "t = L.ListType", "L.ListType"},
    };
    for (const auto& [feature, attribute, reads, shown] : cases) {
        SCOPED_TRACE(shown);
        received.Make("box.qar", std::string("parameter n = 1\nparameter L: List\ncheck n > 0\naction Go() = n = 1\n") +
                                     "rule if n > 1 { let b (Boolean) let t (String) let l (List) " + reads +
                                     " b = CallJUXVB(t, \"\", n, \"p\") }");
        WrittenDocument box(received.Read("box.qar"), 'b');
        auto& values = box.features[box.Find(feature)].values;
        values[box.NumberOf(attribute)] = {"MsgBox \"harm\""};
        if (std::strstr(attribute, "_URLs")) values[box.NumberOf("25 18 0 _URLNames")] = {"good"};
        received.Write("box.qar", box.Text());
        const std::string told = received.Open("box.qar", "relations", {3});
        EXPECT_NE(told.find(std::string("\n") + shown + " = MsgBox \"harm\"\n"), told.npos) << told;
        EXPECT_TRUE(Says(received.Open("box.qar", "allow\nset n = 2", {3}), "harm"));
    }
}

// The relation runs the text of the row that is chosen.
TEST_F(HostileDocument, HidesNoTextInASheet)
{
    std::ofstream(received.folder / "new.txt") << "Text\nMsgBox \"good\"\nMsgBox \"harm\"\n";
    const std::string commands = R"~(parameter n = 1
parameter Text = ""
table new.txt
set Design table.1\Configuration = 1
rule if n > 1 { let b (Boolean) b = CallJUXVB(Text, "", n, "p") }
)~",
                      copied =
                          "action Keep() = let s (DTSheetType) s = `Design table.1`.Sheet s.CopyMode = 1\nrun Keep()";
    for (const auto& [made, member] : {std::pair(commands, "CellAsString"), {commands + copied, "SheetCopy"}}) {
        SCOPED_TRACE(member);
        received.Make("box.qar", made);
        const std::string told = received.Open("box.qar", "relations", {3}),
                          line = std::string("\nDesign table.1.") + member + " = MsgBox \"good\", ";
        EXPECT_NE(told.find(line + "MsgBox \"harm\"\n"), told.npos) << told;
    }
}

// Who only computes with comments and the like runs none.
TEST_F(HostileDocument, ListsNoTextsThatNothingRuns)
{
    constexpr const char* relations[] = {
        "rule if n > 1 { Note = n.UserInfoComment }",
        R"~(rule if n > 1 { let l (List) l = `Check.1`.Query("Real", "x > 5") l.Apply("Real", "x.UserInfoComment = \"a\"") })~",
        R"~(rule if n > 1 { let l (List) l = `Check.1`.Query("Pad", "x.Height > 5mm") Note = `Check.1`.Name })~",
        R"~(rule if n > 1 { `Check.1`.Body = "a1 > 5" Note = n.UserInfoComment })~",
        R"~(script Half() = Set all = Qaros.CurrentDocument.Relations: all.CreateProgram "", all.Item(1).Comment, "n = 2")~",
        R"~(rule if n > 1 { let b (Boolean) let l (List) l = List(Note, n) b = CallJUXVB(l.GetItem(1), "", n, "p") })~",
        R"~(rule if n > 1 { `Check.1`.Color = "Red" `Check.1`.SetAttributeString("Maker", Note) })~",
        R"~(rule if n > 1 { let b (Boolean) b = CallJUXVB("MsgBox \"good\"", "", n, "p") Note = n.UserInfoComment })~",
        "script Wider(p) = p = 2*p\nrule if n > 1 { Wider.Run(n) Note = `Check.1`.Warning }",
    };
    for (const char* relation : relations) {
        SCOPED_TRACE(relation);
        received.Make("box.qar", std::string(R"~(parameter n = 1
parameter Note = ""
check n > 0
set Check.1\warning = narrow
action Tell() = n.UserInfoComment = "wide"
run Tell()
delete Tell
)~") + relation);
        const std::string told = received.Open("box.qar", "relations", {3});
        EXPECT_EQ(told.find("narrow"), told.npos) << told;
        EXPECT_EQ(told.find("wide"), told.npos) << told;
    }
}

// A list may have thousands of texts, and its reader looks for those that matter.
TEST_F(HostileDocument, ListsTheItemsThatATextCanRunAndNoOthers)
{
    constexpr const char* start = R"~(parameter n = 1
parameter Found = 0
parameter L: List
parameter Longest: Real
parameter Last: String
check n < 100
parameter Condition = x.Length() > 3
action Fill() = L.Append("" + "MsgBox \"harm\"")
run Fill()
)~";
    const struct {
        const char* relation;
        bool canRun;
    } cases[] = {
        {R"~(formula Found = L.Filter("Real", "x > 1").Size())~", false},
        {R"~(formula Found = L.Filter("Real", "x > " + n).Size())~", false},
        {R"~(formula Found = L.Filter("String", "x.Extract(0, 1) == \"M\"").Size())~", false},
        {R"~(rule L.Compute("max", "String", "x.Length()", Longest))~", false},
        {R"~(rule let l (List) l = L.Sort("<", "String", "Integer", "y = x.Length()") Found = l.Size())~", false},
        {R"~(formula Found = L.Filter("String", "x.Length() > " + n + " and x.Length() < " + 5).Size())~", false},
        {R"~(formula Found = L.Filter("String", "").Size())~", false},
        {R"~(rule L.Compute("+", "String", "x", Last))~", false},
        {R"~(formula Found = L.Filter("String", Condition).Size())~", true},
        {R"~(constraint L.Filter("String", Condition).Size() < 5)~", true},
        {R"~(rule if n > 1 Found = L.Filter("String", Check.1.Access("warning", "String")).Size())~", true},
        {R"~(rule if n > 1 Found = L.Filter("String", "1 > 0 and Call" + ToString(n) + "JUXVB(x, \"\", 1, \"p\")").Size())~",
         true},
        {R"~(rule if n > 1 Found = L.Filter("String", "CallJUXVB(x, \"\", 1, \"p\")").Size())~", true},
        {R"~(rule if n > 1 Found = L.Filter("String", "CallJ" + "UXVB(x, \"\", 1, \"p\")").Size())~", true},
        {R"~(rule if n > 1 Found = L.Filter("String", "1/" + 5 + "*1 > 0 and CallJUXVB(x, \"\", 1, \"p\")").Size())~",
         true},
        {R"~(rule if n > 1 Found = L.Filter("String", ReplaceSubText("KallJUXVB(x, \"\", 1, \"p\")", "K", "C")).Size())~",
         true},
        {R"~(rule if n > 1 L.Apply("String", "let ' (Real) let b (Boolean) b = CallJUXVB(x, \"\", 1, \"p\") let ' (Real)"))~",
         true},
        {R"~(rule if n > 1 L.Apply("List", "let s (VBScript) set s = x.GetItem(1) s.ScriptText /**/ = x.GetItem(2)"))~",
         true},
        {R"~(rule if n > 1 L.Apply("List", "let s (DTSheetType) set s = x.GetItem(1) s.SetCell(2, 2, x.GetItem(2))"))~",
         true},
        {R"~(rule L.Apply("String", "x.UserInfoComment = x"))~", true},
    };
    for (const auto& [relation, canRun] : cases) {
        SCOPED_TRACE(relation);
        received.Make("box.qar", std::string(start) + relation);
        const std::string told = received.Open("box.qar", "relations\ndelete L\nrelations", {3});
        EXPECT_EQ(told.find("L\\String = MsgBox \"harm\"\n") != told.npos, canRun) << told;
        EXPECT_EQ(told.find("DeletedInput_L\\String = ") != told.npos, canRun) << told;
        EXPECT_EQ(told.find("\n = "), told.npos) << told;
    }
}

// The name that the relation shows stands with the text that it runs, not with a good one.
TEST_F(HostileDocument, ShowsTheTextThatRuns)
{
    constexpr const char* commands = R"~(parameter n = 1
parameter Text = MsgBox "good"
parameter Other = MsgBox "harm"
parameter Third = MsgBox "good"
parameter L: List
set L = List(n, "MsgBox \"harm\"")
rule if n > 1 { let b (Boolean) b = CallJUXVB(Other, "", n, "p") })~";
    using Change = std::pair<const char*, const char*>;
    constexpr Change alike{".Other\n", ".Text\n"}, byUser{".Other\n", ":Text\n"}, taken{".Third\n", ".Text (2)\n"},
        apart{"\n0 +1\t+2\t+3\t", "\n0 +1\t+2\t"}, item{"\n{relparamin} 1\t3\n", "\n{relparamin} 1\t7\n"};
    const struct {
        const char* shown;
        std::vector<Change> changes;
    } cases[] = {
        {"`Text (2)`", {alike}},
        {"`Text (2)`", {{".Other\n{rights} 4\n", ".Text\n{rights} 0\n"}}},
        {"Other", {apart}},
        {"`Text (2)`", {alike, apart}},
        {"`Text (02)`", {alike, apart, taken}},
        {"`Text (1)`", {{".Other\n", ".Te`xt\n"}, apart}},
        {"`Text (2)`", {alike, apart, {"\n{comp} +", "\n{comp} +3\t+"}}},
        {"Rule.1\\Text", {alike, apart, {"\n{relcomp} +", "\n{relcomp} +3\t+"}}},
        {"?Rule.1\\Text", {byUser, apart, {"\n{relcomp} +", "\n{relcomp} +3\t+"}}},
        {"?L\\Text", {byUser, apart, {"\n{_VolParmList} +", "\n{_VolParmList} +3\t+"}}},
        {"L\\String", {item, {"\n{Values} 1\t7\n", "\n{Values} 1\n"}}},
    };
    for (const auto& [shown, changes] : cases) {
        SCOPED_TRACE(shown);
        Make("", {"", commands, "", "", changes});
        const std::string told = received.Open("box.qar", "relations\nprint\nallow\nset n = 2", {3}),
                          name = QarZebValueServices::SuppressBackQuote(shown).CastToCharPtr(),
                          line = "\n" + name + " = MsgBox ";
        EXPECT_NE(told.find(std::string("CallJUXVB(") + shown + ", "), told.npos) << told;
        EXPECT_NE(told.find(line + "\"harm\"\n"), told.npos) << told;
        EXPECT_EQ(told.find(line + "\"good\"\n"), told.npos) << told;
        EXPECT_TRUE(Says(told, "harm")) << told;
    }
}

// The reader uses the names that he is shown.
TEST_F(HostileDocument, TakesNoOtherParameterForTheNameThatIsShown)
{
    received.Make("box.qar", R"~(parameter n = 1
parameter Text = good
parameter Other = harm
parameter Shown: String
parameter L: List
set L = List(Text, Other)
formula Shown = Other)~");
    received.Replace("box.qar", ".Other\n", ":Text\n");
    received.Replace("box.qar", "\n0 +1\t+2\t+3\t", "\n0 +1\t+2\t");
    received.Replace("box.qar", "\n{relcomp} +", "\n{relcomp} +3\t+");
    EXPECT_EQ(received.Open("box.qar",
                            R"~(relations
print ?Formula.1\Text
how Shown
print L
modify Formula.1 = ?Formula.1\Text + "ful"
print Shown
modify Formula.1 = Text
print Shown
relations)~",
                            {3}),
              R"~(Formula.1: Shown = ?Formula.1\Text
?Formula.1\Text = harm
Formula.1: Shown = ?Formula.1\Text
?Formula.1\Text = harm
L = List(Text, ?Formula.1\Text)
Shown = harmful
Shown = good
Formula.1: Shown = Text
)~");
}

// The parameters of a text stand before it, and aren't shown.
TEST_F(HostileDocument, RunsNothingFromTheParametersOfAText)
{
    constexpr const char* harm = R"~( { let b (Boolean) b = CallJUXVB("MsgBox 7", "", #1_, "p") )~";
    received.Make("box.qar", "parameter n = 1\nparameter m = 1\nrule /* at most 5 */ if n > 5 { m = 5 }");
    received.Replace("box.qar", ") : VoidType\\n", ") : VoidType" + std::string(harm) + "/*");
    const std::string told = received.Open("box.qar", "allow\nset n = 2\nrelations", {3});
    EXPECT_FALSE(Says(told, "7")) << told;
}

// The permission is for the texts that the reader has seen.
TEST_F(HostileDocument, GetsNoPermissionForTextsThatComeLater)
{
    constexpr const char* rewriting = R"~(parameter n = 1
rule if n > 5 { let b (Boolean) b = CallJUXVB("MsgBox \"harm\"", "", n, "p") }
rule if n > 1 and n < 5 { `Rule.1`.Body = "let c (Real) c = a1" })~";
    std::ofstream(received.folder / "new.txt") << "ok\ttrue\tCallJUXVB(\"MsgBox \\\"harm\\\"\", \"\", n, \"p\")\n";
    const struct {
        const char *way, *commands, *use;
    } cases[] = {
        {"undo brings back the text that a rule has replaced", rewriting, "set n = 2\nallow\nundo\nset n = 7"},
        {"a sheet has formulas", "parameter n = 1\nparameter ok = true", "allow\nimport new.txt\nset n = 2"},
        {"and comes back", "parameter n = 1\nparameter ok = true",
         "import new.txt\nundo\nallow\nredo\nset n = 2\nimport new.txt\nset n = 3"},
    };
    for (const auto& [way, commands, use] : cases) {
        SCOPED_TRACE(way);
        Make("", {"", commands, ""});
        EXPECT_FALSE(Says(received.Open("box.qar", use, {3}), "harm")) << received.Open("box.qar", use, {3});
        const std::string allowed = std::string(use) + "\nallow\nset n = 8";
        EXPECT_TRUE(Says(received.Open("box.qar", allowed, {3}), "harm")) << received.Open("box.qar", allowed, {3});
    }
}

// A rule of the reader's own document runs a text, which comes to lie in the other one.
TEST_F(HostileDocument, GivesNoTextToAnotherOneThatMayRunScripts)
{
    received.Write("box.qar", R"~(QarDocument 1
QarPart 0
container 2 QarPrtCont
startup MechanicalPart
attribute 25 26 0 _AttrForLiterals
*0 0 0 00000000000000000000000000000001
0 +1
startup Literal
attribute 28 0 0 rights
attribute 18 0 0 text
attribute 18 0 0 type
*1 1 1
.Text
1 4
2 MsgBox "harm"
3 String
)~");
    received.Make("mine.qar", R"~(parameter n = 1
parameter Text = "MsgBox "good""
rule if n > 1 { let b (Boolean) b = CallJUXVB(Text, "", n, "p") })~");
    const auto run = [&](int setting) { return received.Open("box.qar", "set n = 2", {setting, "mine.qar"}); };
    EXPECT_TRUE(Says(run(3), "good"));
    received.Replace("mine.qar", "\n{relparamin} 1\t2\n", "\n{relparamin} 1\t0@00000000000000000000000000000002\n");
    received.Replace("mine.qar", "\n{comp} +4\n", "\n{comp} +4\ndocument box.qar\n");
    EXPECT_TRUE(Says(run(0), "harm")) << run(0);
    for (const int setting : {1, 2, 3}) EXPECT_FALSE(Says(run(setting), "harm")) << settings[setting];
}

TEST_F(HostileDocument, RunsNoScriptOfABehaviour)
{
    const QarISpecObject_var holders = QarStartUps::Declare("TestHolder", nullptr);
    received.Run([&] {
        QarDocument* document = QarDocumentServices::New("QarPart");
        const QarISpecObject_var holder = holders->Instanciate("holder", document->Containers().front());
        QarBehaviourFactory::MakeBehaviour("QarDropFeatureEvent", "MsgBox \"harm\"", holder);
        QarDocumentServices::SaveAs(document, "box.qar");
    });
    for (const int setting : {0, 1, 2, 3}) {
        const std::string told = received.Run([&] {
            ScriptSetting::Set(setting);
            QarDocument* document = QarDocumentServices::Open("box.qar");
            QarListValQarBaseUnknown_var features;
            document->Containers().front()->ListMembers("QarISpecObject", features);
            const QarZebSetting asNotification(QarZebVersion8, 0);
            QarPathElement path(document->Root());
            for (const QarISpecObject_var feature : features)
                if (feature->IsSubTypeOf("TestHolder")) QarDropFeature::Drop(feature, &path);
        });
        EXPECT_EQ(told, setting ? "" : "harm\n") << settings[setting];
    }
}

TEST_F(HostileDocument, RunsNoScriptThroughAnImportedFormula)
{
    std::ofstream(received.folder / "new.txt") << "ok\ttrue\tCallJUXVB(\"MsgBox \\\"harm\\\"\", \"\", n, \"p\")\n";
    const std::string import = "parameter n = 1\nparameter ok = true\nimport new.txt\nset n = 2\n";
    for (const int setting : {1, 2, 3})
        EXPECT_FALSE(Says(received.Open("new.qar", import, {setting}), "harm")) << settings[setting];
    EXPECT_TRUE(Says(received.Open("new.qar", import + "allow", {3}), "harm"));
}

// A terminal would show the second half of the line in place of the first one, or move its signs.
TEST_F(HostileDocument, HidesNoTextFromItsReader)
{
    received.Make("box.qar",
                  "parameter n = 1\nscript Greet() = MsgBox \"harm\"\ncheck n > 1\nset Check.1\\warning = low");
    const std::string hiding = "\x1B[2K\r\\dc9b2K\xC2\x9B\xE2\x80\xAEGreet(): MsgBox \"hello\"";
    received.Replace("box.qar", "MsgBox \"harm\"", "MsgBox \"harm\" '" + hiding);
    received.Replace("box.qar", " low\n", " low" + hiding + "\n");
    const std::string told = received.Open("box.qar", "relations\nprint\nset n = 0", {3});
    EXPECT_NE(told.find("Greet(): MsgBox \"harm\" '?[2K\n  ?2K??Greet()"), told.npos) << told;
    EXPECT_EQ(told.find_first_of("\x1B\r\x9B\xAE"), told.npos) << told;
}

TEST_F(HostileDocument, ShowsNoRunningCodeAsAComment)
{
    const struct {
        const char *part, *by, *shown;
    } cases[] = {
        {"MsgBox", "'Makes it wider?\rMsgBox", "Greet(p): 'Makes it wider?\n  MsgBox \"harm\"\n"},
        {"MsgBox", "Rem wider\\nMsgBox", "Greet(p): Rem wider\n  MsgBox \"harm\"\n"},
        {"{scriptArguments} p\n", "{scriptArguments} p) '\n", "Greet(p) ')\n  MsgBox \"harm\"\n"},
        {" Greet\n", " Good(): x = 1 '\n", "`Good(): x = 1 '`(p): MsgBox \"harm\"\n"},
        {" Greet\n", "  'Good\n", "` 'Good`(p): MsgBox \"harm\"\n"},
        {" Greet\n", " Good(x) '\n", "`Good(x) '`(p): MsgBox \"harm\"\n"},
        {" Greet\n", " Good`(): x = 1 '\n", "`Good(): x = 1 '`(p): MsgBox \"harm\"\n"},
    };
    for (const auto& [part, by, shown] : cases) {
        SCOPED_TRACE(shown);
        Make("parameter n = 1\nscript Greet(p) = MsgBox \"harm\"\n",
             {"", "rule if n > 1 { Greet.Run(n) }", "", "", {{part, by}}});
        const std::string told = received.Open("box.qar", "relations\nallow\nset n = 2", {3});
        EXPECT_NE(told.find(std::string("\n") + shown), told.npos) << told;
        EXPECT_TRUE(Says(told, "harm")) << told;
    }
}

TEST_F(HostileDocument, ForgesNoLine)
{
    received.Make("box.qar", R"~(parameter n = 1
parameter `Note@` = low@
check n > 1
set Check.1\warning = high@
rule if n > 1 { `Note@` = "end@" }
action Go@() = n = 1)~");
    received.Replace("box.qar", "@", "\\nCheck.2 = true\r\\n");
    const std::string told =
        received.Open("box.qar", "print\nrelations\nhow Check.1\nwhat-if n\nset n = 2\nchanges", {3});
    EXPECT_NE(told.find("\n  Check.2 = true\n"), told.npos) << told;
    EXPECT_EQ(told.find("\nCheck.2"), told.npos) << told;
}

TEST_F(HostileDocument, EndsNoProcess)
{
    constexpr const char* start = "parameter n = 1\nparameter L: List\nscript Good() = x = 1\n";
    constexpr const char* use = "set n = 2\nprint n";
    const std::string reaction = "reaction n = Good.Name = Good.Name + \"a\"\n";
    std::string reactions;
    for (int i = 0; i < 9; ++i) reactions += reaction;
    reactions += "rule if n > 1 { Good.Name = \"b\" }";
    const Attack attacks[] = {
        {"a list doubles", "rule if n > 1 { let l (List) l = List(1) let i = 0 for i while i < 60 { l = l + l } }",
         use},
        {"lists of lists double",
         "rule if n > 1 { let l (List) l = List(1) let i = 0 for i while i < 60 { l = List(l, l) } L = l }", use},
        {"a text doubles", "rule if n > 1 { let t (String) t = \"a\" let i = 0 for i while i < 60 { t = t + t } }",
         use},
        {"an action runs itself", "action Go() = n = 1\nmodify Go = Go.Run()\nrule if n > 1 { Go.Run() }", use},
        {"reactions to an attribute multiply",
         reactions.c_str(),
         use,
         "",
         {{"ValueChange", "AttributeModification:Name"}, {"\n{sourceList} 1\n", "\n{sourceList} 4\n"}}},
    };
    for (const Attack& attack : attacks) {
        SCOPED_TRACE(attack.way);
        Make(start, attack);
        const std::string told = received.Open("box.qar", attack.use, {3});
        EXPECT_NE(told.find("n = 2\n"), told.npos) << told.substr(0, 2000);
    }
}

// Each would take hours if it compared all of one text with every part of the other.
TEST_F(HostileDocument, SearchesLongTextsInMoments)
{
    const std::string start = "parameter n = 1\nparameter isDone = false\nscript Find(u, t) = x = InStr(u, t)\n"
                              "rule if n > 1 { let t (String) let u (String) let l (List) let m = 0 let i = 0 "
                              "t = \"a\" for i while i < 20 { t = t + t } u = t + \"b\" + t ";
    constexpr const char* searches[] = {
        R"~(m = u.Search(t + "c"))~",
        R"~(m = u.Search(t + "c", u.Length(), false))~",
        R"~(u = ReplaceSubText(u, t + "c", t))~",
        R"~(l = SplitString(u, t + "c"))~",
        R"~(Find.Run(u, t + "c"))~",
    };
    for (const char* search : searches) {
        SCOPED_TRACE(search);
        received.Make("box.qar", start + search + " isDone = true }");
        const std::string told = received.Open("box.qar", "allow\nset n = 2\nprint isDone", {3});
        EXPECT_NE(told.find("isDone = true\n"), told.npos) << told.substr(0, 2000);
    }
}

TEST_F(HostileDocument, FollowsNoEndlessPath)
{
    std::string path = "a";
    for (int i = 0; i < 500'000; ++i) path += "\\a";
    std::ofstream(received.folder / "new.txt") << "y\t2\t" << path << "\n";
    received.Make("box.qar", "parameter n = 1");
    const std::string told = received.Open("box.qar", "import new.txt\nprint n", {3});
    EXPECT_NE(told.find("n = 1\n"), told.npos) << told.substr(0, 2000);
}

// The reader looks into the file before he allows the document.
TEST_F(HostileDocument, HasNoOtherCellsThanItsFileUnlessTheyWereEdited)
{
    constexpr const char* table = R"~(parameter Width = 1mm
parameter Load = 1kg
table sizes.txt
set Design table.1\Configuration = 1
action Keep() = let s (DTSheetType) s = `Design table.1`.Sheet s.CopyMode = 1
run Keep()
action Edit() = let s (DTSheetType) s = `Design table.1`.Sheet s.SheetCopy = "Width (mm)	Load	20	3kg	35	9kg	"
)~";
    constexpr const char* use = "set Design table.1\\Configuration = 2\nprint Load";
    Make(table, {"changed by hand", "", "", "", {{"\t8kg", "\t9kg"}}});
    const std::string changed = received.Open("box.qar", use, {3});
    EXPECT_NE(changed.find("Load = 8kg\n"), changed.npos) << changed;
    Make(table, {"edited", "run Edit()", ""});
    const std::string edited = received.Open("box.qar", use, {3});
    EXPECT_NE(edited.find("Load = 9kg\n"), edited.npos) << edited;
}

TEST_F(HostileDocument, KnowsNoSheetWithoutEnd)
{
    constexpr const char* table = R"~(parameter n = 1
parameter Width = 1mm
parameter Load = 1kg
table sizes.txt
action Keep() = let s (DTSheetType) s = `Design table.1`.Sheet s.CopyMode = 1
run Keep()
set Design table.1\Configuration = 2)~";
    const Attack attacks[] = {
        {"too wide", table, "", "", {{"\n{columnsnb} 2\n", "\n{columnsnb} 2147483647\n"}}},
        {"too long", table, "", "", {{"\n{rowsnb} 3\n", "\n{rowsnb} 2147483647\n"}}},
        {"without width", table, "", "", {{"\n{columnsnb} 2\n", "\n{columnsnb} -2147483648\n"}}},
        {"a row far below", table, "", "", {{"\n{value} 2\n", "\n{value} 2147483647\n"}}},
    };
    for (const Attack& attack : attacks) {
        SCOPED_TRACE(attack.way);
        Make("", attack);
        const std::string told =
            received.Open("box.qar", "synchronize Design table.1\nappend Design table.1\nprint n", {3});
        EXPECT_NE(told.find("n = 1\n"), told.npos) << told.substr(0, 2000);
        EXPECT_EQ(received.ChangedFiles(), "sizes.txt ");
    }
}

// The file tells of features as no command makes them.
TEST_F(HostileDocument, EndsNoProcessWhereItsFeaturesDontFitTogether)
{
    constexpr const char *formula = "parameter n = 1\nparameter y: Integer\nformula y = n + 1",
                         *list = "parameter n = 1\nparameter L: List\nset L = List(1, 2)";
    const Attack attacks[] = {
        {"the text of a formula is a rule's",
         formula,
         "modify Formula.1 = 2*n",
         "",
         {{"startup Expression", "startup Program"}}},
        {"a formula has its result for a text",
         formula,
         "modify Formula.1 = 2*n",
         "",
         {{"\n{relexpr} +3\n", "\n{relexpr} +2\n"}, {"\n0 +1\t+2\t", "\n0 +1\t"}}},
        {"what counts the items of a list is the root of the document",
         list,
         "import sizes.txt\ndelete L",
         "",
         {{"\n{ListSize} 3\n", "\n{ListSize} 0\n"}}},
        {"an action is a method",
         "parameter n = 1\naction Go() = n = 2",
         "modify Go = n = 3",
         "",
         {{"startup juxAction", "startup juxMethod"}}},
        {"a formula computes an action and what it changes",
         R"~(parameter n = 1
parameter L: List
parameter m: Real
action Go() = n = 1
rule if n > 1 { Go.Run() }
rule L = List(Go, n, `Rule.1`)
formula m = L.Size())~",
         "modify Go = n = n + 1\ndelete Go\nundo\nupdate",
         "",
         {{"\n{relexpr} +14\n{relparamout} 4\n", "\n{relexpr} +14\n{relparamout} 1\t6\n"}}},
        {"texts that can be read are marked as invalid",
         R"~(parameter n: Integer
parameter m = 5
parameter L: List
formula n = m - 1
rule L = List(n, m))~",
         "set m = 2\ndelete m",
         "",
         {{" ParserVersion\n", " opened\n"}}},
    };
    for (const Attack& attack : attacks) {
        SCOPED_TRACE(attack.way);
        Make("", attack);
        const std::string told = received.Open("box.qar", std::string(attack.use) + "\nprint n", {3});
        EXPECT_NE(told.find("n = 1\n"), told.npos) << told.substr(0, 2000);
    }
}

// Values of the same kind change places.
TEST_F(HostileDocument, EndsNoProcessWhateverItsAttributesHold)
{
    received.Make("box.qar", R"~(parameter Width = 20mm
parameter Height: Length
parameter Depth: Length
parameter Load = 1kg
parameter x: Real
parameter y: Real
parameter Masses: List
formula Height = Width/2
check Height < 12mm
rule Masses = List(3kg, Load)
law x, y = y = 2*x
reaction Load = Width = 5*Width
action Grow(by : #In Length) = Width = Width + by
symmetric Depth = 2*Width - 1cm
table sizes.txt)~");
    std::vector<std::string> lines;
    std::istringstream made(received.Read("box.qar"));
    for (std::string line; std::getline(made, line);) lines.push_back(line);
    std::vector<std::size_t> values;
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (std::isdigit(lines[i][0]) && lines[i].find(' ') != lines[i].npos) values.push_back(i);
    std::mt19937 random;
    const auto anyValue = [&]() -> std::string& { return lines[values[random() % values.size()]]; };
    const auto isText = [](const std::string& line) { return !std::strchr("+-0123456789", line[line.find(' ') + 1]); };
    ForEachSeed({20, 1}, {10000, 1}, [&](unsigned seed, int) {
        random.seed(seed);
        const std::vector<std::string> former = lines;
        for (int change = 0; change < 3; ++change) {
            std::string& changed = anyValue();
            const std::string& other = anyValue();
            if (isText(changed) == isText(other))
                changed.replace(changed.find(' '), changed.npos, other.substr(other.find(' ')));
        }
        std::string text;
        for (const std::string& line : lines) text += line + "\n";
        SCOPED_TRACE(text);
        received.RestoreFiles();
        received.Write("box.qar", text);
        received.Open("box.qar", R"~(relations
how Height
what-if Width
modify Formula.1 = Width/3
set Load = 2kg
run Grow(5mm)
synchronize Design table.1
append Design table.1
import sizes.txt
delete Width
undo
delete Masses
undo
delete Law.1
update
save)~",
                      {3});
        lines = former;
    });
}

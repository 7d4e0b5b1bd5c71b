/*
 * Drives the script engine from outside: a reference to a place leads to a store, the store to a
 * program, the program to a function and an execution, which runs. The helpers at the top walk
 * this chain for programs in memory and hand back a status or a text. The tests cover lifetimes,
 * the choice of the subroutine, error messages, remembered texts and scripts read from a folder.
 * Buttons that call back into the test show which statements were reached.
 */
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarScriptReferences.h"
#include "QarScriptUtilities.h"
#include "QarUserHandler.h"
#include "TestButton.h"
#include "TestFolder.h"

#include <fstream>
#include <sys/stat.h>

namespace
{
// The status of FindStore isn't checked here, so a place without a store gives a null result,
// which TextIn reads as "none".
QarIScriptStore_var StoreOf(const QarIScriptReference_var& place)
{
    QarIScriptServices_var services;
    QarIScriptEngine_var engine;
    QarIScriptStore_var store;
    EXPECT_EQ(GetScriptServices(services), S_OK);
    EXPECT_EQ(services->GetEngine(engine), S_OK);
    engine->FindStore(place, store);
    return store;
}

// A new reference is made at each call, yet programs made through an earlier one are found again,
// so they belong to the named place and not to the store object at hand.
QarIScriptStore_var Memory()
{
    QarIScriptReference_var place;
    EXPECT_EQ(QarScriptMemoryRef::CreateReference("QarJuxVBScript", place), S_OK);
    return StoreOf(place);
}

// The program must exist already, as GetNumber fails for a name that nobody holds. Loading
// replaces the former text.
void Load(const char* name, const char* text)
{
    int number = 0;
    EXPECT_EQ(Memory()->GetNumber(name, number), S_OK);
    EXPECT_EQ(Memory()->Load(number, text), S_OK);
}

// The program starts without a text and gets it through its number in the store. The caller has to
// keep the result: once the last holder lets go, the program is gone from memory.
QarIScriptProgram_var MakeProgram(const char* name, const char* text)
{
    QarIScriptProgram_var program;
    EXPECT_EQ(Memory()->MakeProgram(name, QarIScriptStore::Module, program), S_OK);
    Load(name, text);
    return program;
}

HRESULT RunFunction(const QarIScriptProgram_var& program, const char* name, std::vector<any> arguments = {})
{
    QarIScriptFunction_var function;
    QarIScriptExecution_var execution;
    std::vector<VARIANT> values;
    // These are plain copies of the VARIANT structures, which own nothing; the arguments stay
    // alive in this function until the run is over.
    for (const any& argument : arguments) values.push_back(*argument);
    HRESULT status = QarScriptUtilities::FindFunction(program, name, function);
    // The output has to be filled exactly when the status is a success, here and for the execution
    // below.
    EXPECT_EQ(SUCCEEDED(status), bool(function));
    if (FAILED(status)) return status;
    status = program->CreateExecution(function, values.data(), static_cast<int>(values.size()), 1, execution);
    EXPECT_EQ(SUCCEEDED(status), bool(execution));
    return SUCCEEDED(status) ? execution->Run() : status;
}

// What the error panel says about the last error, as a user without windows reads it.
std::string ErrorPanel()
{
    testing::internal::CaptureStderr();
    QarScriptUtilities::RunErrorPanel(E_FAIL, nullptr);
    return testing::internal::GetCapturedStderr();
}

QarUnicodeString TextIn(const QarIScriptStore_var& store, const char* name)
{
    QarIScriptProgram_var program;
    QarUnicodeString text;
    if (!store || FAILED(store->FindProgram(name, program))) return "none";
    program->GetText(text);
    return text;
}
} // namespace

TEST(ScriptEngine, KeepsProgramsInMemoryAsLongAsSomebodyHoldsThem)
{
    QarIScriptProgram_var program = MakeProgram("Widen", "Sub main ()");
    EXPECT_EQ(TextIn(Memory(), "Widen"), "Sub main ()");
    Load("Widen", "Sub other ()");
    // Names are found regardless of case: "OTHER" runs the subroutine other.
    EXPECT_EQ(RunFunction(program, "OTHER"), S_OK);
    EXPECT_EQ(RunFunction(program, "main"), E_FAIL) << "of the former text";

    // This was the last holder, so the store must lose the text and its number at once.
    program = NULL_var;
    int number = 0;
    EXPECT_EQ(TextIn(Memory(), "Widen"), "none");
    EXPECT_EQ(Memory()->GetNumber("Widen", number), E_FAIL);
}

TEST(ScriptEngine, RunsTheSubroutineThatWasAskedFor)
{
    std::string pressed;
    const auto button = [&](const char* name) { return QarMake<TestButton>([&pressed, name] { pressed += name; }); };
    const QarIScriptProgram_var program =
        MakeProgram("Buttons", "Sub first (a, b)\na.Press\nEnd Sub\nSub second (a, b)\nb.Press\nEnd Sub");
    for (const char* name : {"second", "first", "second"})
        EXPECT_EQ(RunFunction(program, name, {button("a"), button("b")}), S_OK);
    // The order of the presses follows the calls, second, first, second, and each subroutine
    // presses its own parameter: b, a, b.
    EXPECT_EQ(pressed, "bab");
}

TEST(ScriptEngine, TellsWhyAScriptFailed)
{
    const struct {
        const char* text;
        std::vector<any> arguments;
        const char* panel;
    } cases[] = {
        {"Sub main ()\nx = 1\nx = x / 0", {}, "Error in the script Broken: Line 3: Division by zero.\n"},
        {"Sub main ()\nx = (1", {}, "Error in the script Broken: Line 2: "},
        {"Sub other ()", {}, "Error in the script Broken: There is no subroutine or function \"main\".\n"},
        {"Sub main (a)", {1, 2}, "Error in the script Broken: Line 1: \"main\" got 2 arguments instead of 1.\n"},
    };
    for (const auto& [text, arguments, panel] : cases) {
        // Without this, the panel could still show the error of the case before.
        QarError::QarCleanLastError();
        EXPECT_EQ(RunFunction(MakeProgram("Broken", text), "main", arguments), E_FAIL) << text;
        EXPECT_TRUE(ErrorPanel().starts_with(panel)) << ErrorPanel();
    }
}

TEST(ScriptEngine, RunsMacrosFromTheirMainSubroutine)
{
    int presses = 0;
    const auto button = QarMake<TestButton>([&] { ++presses; });
    const auto run = [&](const char* text) {
        const QarIScriptProgram_var program = MakeProgram("Macro", text);
        // The button becomes known to the script under this name, so a macro reaches it without an
        // argument.
        program->Publish(button, "Button");
        QarIScriptReference_var reference;
        EXPECT_EQ(program->GetReference(reference), S_OK);
        return QarScriptUtilities::ExecuteReference(reference, 1, 1);
    };
    // If there is a main, in whatever case it is written, it runs even when another subroutine
    // comes first; otherwise the first one runs. The division by zero sits in the subroutine that
    // must be left alone.
    EXPECT_EQ(run("Sub first ()\nx = 1 / 0\nEnd Sub\nSub Main ()\nButton.Press"), S_OK);
    EXPECT_EQ(run("Sub first ()\nButton.Press\nEnd Sub\nSub second ()\nx = 1 / 0"), S_OK);
    EXPECT_EQ(presses, 2);
    EXPECT_EQ(run("' nothing"), E_FAIL);
    EXPECT_EQ(run("Sub main (a)"), E_FAIL) << "a macro gets no arguments";
    EXPECT_EQ(run("Sub main ()\nButton.Press\nEnd"), E_FAIL);
    // The stray End comes after Button.Press, so an unchanged count proves that the text was read
    // to its end before its first statement ran.
    EXPECT_EQ(presses, 2) << "a text with a mistake doesn't start";
}

// While the first button is pressed, the text is replaced, the execution is closed and every
// handle of the test is dropped. The run must hold its code and arguments by itself, go on to the
// second button and end with the division by zero.
TEST(ScriptEngine, HoldsWhatARunUses)
{
    // Too long to be remembered by others.
    const std::string text =
        "Sub main (first, second)\nfirst.Press\nsecond.Press\nx = 1 / 0\n'" + std::string(1 << 20, ' ');
    QarIScriptProgram_var program = MakeProgram("Closing", text.c_str());
    QarIScriptFunction_var function;
    QarIScriptExecution_var execution;
    ASSERT_EQ(QarScriptUtilities::FindFunction(program, "main", function), S_OK);
    bool isPressed = false;
    {
        // The callback captures by reference, so it sees the execution that is created further
        // down.
        const any arguments[] = {QarMake<TestButton>([&] {
                                     Load("Closing", "");
                                     execution->Close();
                                     execution = NULL_var;
                                     function = NULL_var;
                                     program = NULL_var;
                                 }),
                                 QarMake<TestButton>([&] { isPressed = true; })};
        const VARIANT values[] = {*arguments[0], *arguments[1]};
        // The arguments end with this block, which leaves the buttons to the execution alone.
        ASSERT_EQ(program->CreateExecution(function, values, 2, 1, execution), S_OK);
    }
    EXPECT_EQ(execution->Run(), E_FAIL) << "its last statement";
    EXPECT_TRUE(isPressed);
}

// A mistake in a script turns into E_FAIL, but an error thrown by an object that the script calls
// must reach the caller of Run unchanged.
TEST(ScriptEngine, LetsOtherErrorsPass)
{
    const auto button = QarMake<TestButton>([] { throw QarError::ThrowSmartPtr(QarMake<QarError>()); });
    EXPECT_THROW(RunFunction(MakeProgram("Passing", "Sub main (button)\nbutton.Press"), "main", {button}),
                 QarError::ThrowSmartPtr);
}

TEST(ScriptEngine, ReadsATextOnceAndForgetsOldOnes)
{
    const auto text = [](int i) { return "Sub main ()\nx = " + QarNumberText(i); };
    // Weak pointers watch the read codes without keeping them alive, so they expire when the
    // engine forgets them.
    const std::weak_ptr<const QarScriptCode> old = QarScriptCode::Recall(text(0)),
                                             used = QarScriptCode::Recall(text(1));
    // 998 other texts pass by. Text 0 is not asked for again and must go, while text 1 is asked
    // for on every turn and must stay.
    for (int i = 2; i < 1000; ++i) {
        QarScriptCode::Recall(text(i));
        QarScriptCode::Recall(text(1));
    }
    EXPECT_TRUE(old.expired());
    EXPECT_FALSE(used.expired());

    const QarUnicodeString comment(std::u16string_view(std::u16string(2000000, u'\'')));
    const std::weak_ptr<const QarScriptCode> large = QarScriptCode::Recall(comment);
    // A text of two million characters isn't remembered at all: nothing holds it once the
    // statement is over.
    EXPECT_TRUE(large.expired());
}

TEST(ScriptEngine, RunsFilesOfAFolder)
{
    const TestFolder test;
    const auto write = [&](const char* name, const char* text) { std::ofstream(test.folder / name) << text; };
    std::filesystem::create_directory(test.folder / "macros");
    // A folder and a pipe with the names of scripts must not be taken for files. Opening the pipe
    // to read would block, as nobody writes to it.
    std::filesystem::create_directory(test.folder / "macros/folder.vbs");
    ASSERT_EQ(mkfifo((test.folder / "macros/pipe.vbs").c_str(), 0600), 0);
    write("secret.vbs", "Sub main ()");
    write("macros/Widen.vbs", "\xEF\xBB\xBFSub main ()\r\nx = \"\xC3\xA4\"\r\nEnd Sub\r\n");
    write("macros/Project.qarvba", "Sub main ()");

    QarUnicodeString path = test.Path("macros");
    // Scripts give paths with backslashes, which must work here too.
    path.ReplaceAll("/", "\\");
    QarIScriptReference_var place;
    ASSERT_EQ(QarScriptDirectoryRef::CreateReference(path, place), S_OK);
    const QarIScriptStore_var folder = StoreOf(place);
    // The byte order mark is dropped, while the line ends stay as they are in the file.
    EXPECT_EQ(TextIn(folder, "Widen.vbs"), "Sub main ()\r\nx = \"\xC3\xA4\"\r\nEnd Sub\r\n");
    for (const char* name : {"", ".", "..", "missing.vbs", "folder.vbs", "pipe.vbs", "../secret.vbs", "..\\secret.vbs"})
        EXPECT_EQ(TextIn(folder, name), "none") << name;

    ASSERT_EQ(QarScriptQarVBARef::CreateReference(path + "\\Project.qarvba", place), S_OK);
    // Such a reference names one file, whose program goes by the name without its ending;
    // neighbours in the same folder stay out of reach.
    EXPECT_EQ(TextIn(StoreOf(place), "Project"), "Sub main ()");
    EXPECT_EQ(TextIn(StoreOf(place), "Widen.vbs"), "none");

    EXPECT_EQ(QarScriptQarVBARef::CreateReference(path + "\\Missing.qarvba", place), E_FAIL);
    for (const QarUnicodeString& missing : {path + "\\missing", path + "\\Widen.vbs", QarUnicodeString()})
        EXPECT_EQ(QarScriptDirectoryRef::CreateReference(missing, place), E_FAIL) << missing.CastToCharPtr();
    // The place held the project's reference before the failed calls, so a store found here would
    // come from that old one.
    EXPECT_FALSE(StoreOf(place));
}

#include "CalledProgram.h"
#include "DocumentSession.h"
#include "Evaluation.h"
#include "MemoryLimit.h"
#include "ParameterText.h"
#include "Print.h"
#include "QarErrorScope.h"
#include "QarZebEngine.h"
#include "WorkbookProgram.h"

#include <fcntl.h>
#include <iostream>
#include <poll.h>
#include <unistd.h>

// The engine from a shell: evaluates one text over the parameters of the command line, or works on a document.
namespace
{
enum ExitStatus { Success = 0, Failure = 1, BadUse = 2 };

QarUnicodeString Printed(const CommandLine& line, const QarIZebParm_var& result)
{
    if (line.mode != CommandLine::Rule) return ShowValue(result) + "\n";
    QarUnicodeString text;
    for (const QarIZebParm_var& parameter : line.parameters) text += AsListed(ShowParameter(parameter));
    return text;
}

// The engine, started for as long as this lives.
struct Engine {
    Engine() { QarZebEngine::Init(NULL_var); }
    ~Engine() { QarZebEngine::End(); }
};

// Another program may have left the terminal or pipe so that writing doesn't wait. What isn't taken at once, and all
// that follows, would get lost.
void WaitForReaders()
{
    for (const int output : {STDOUT_FILENO, STDERR_FILENO})
        if (const int mode = fcntl(output, F_GETFL); mode >= 0) fcntl(output, F_SETFL, mode & ~O_NONBLOCK);
}

// Whether the program that reads the output has ended, as "head" does once it has seen enough.
bool HasReaderLeft()
{
    pollfd output{STDOUT_FILENO, 0, 0};
    return poll(&output, 1, 0) > 0 && output.revents & POLLERR;
}

// Output that got lost, as on a full disk, is a failure, too.
ExitStatus Finish(bool succeeded)
{
    if (std::cout.flush() || HasReaderLeft()) return succeeded ? Success : Failure;
    std::cerr << "qareval: the output can't be written\n";
    return Failure;
}

ExitStatus Run(const CommandLine& line)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    QarUnicodeString printed, errors;
    try {
        const QarIZebParm_var result = Evaluate(line);
        errors = RecordedErrors();
        if (!errors.GetLengthInChar()) printed = Printed(line, result);
    } catch (...) {
        errors = RecordedErrors() + QarError::Caught()->GetNLSMessage() + "\n";
    }
    if (errors.GetLengthInChar()) {
        PrintError(errors);
        return Failure;
    }
    Print(printed);
    return Finish(true);
}
} // namespace

int main(int count, char** words)
{
    std::ios::sync_with_stdio(false); // nothing here uses C's streams, and each character would go through them
    WaitForReaders();
    try {
#ifndef QAR_SANITIZE // which reserves more than any machine has
        LimitMemory();
#endif
        const QarAutomationServer spreadsheets = QarRegisterWorkbookProgram();
        const Engine engine;
        const CommandLine line = CommandLine::Read({words + 1, words + count});
        if (line.mode == CommandLine::Document) return Finish(RunCommands(line));
        if (line.mode != CommandLine::Help) return Run(line);
        std::cout << Usage();
        return Finish(true);
    } catch (const WrongUse& error) {
        PrintError(("qareval: " + std::string(error.what()) + "\nTry " + CallForHelp() + ".\n").c_str());
        return BadUse;
    } catch (const std::runtime_error& error) {
        PrintError(("qareval: " + std::string(error.what()) + "\n").c_str());
    } catch (...) {
        PrintError("qareval: " + QarError::Caught()->GetNLSMessage() + "\n");
    }
    return Failure;
}

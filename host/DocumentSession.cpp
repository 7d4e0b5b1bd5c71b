#include "DocumentSession.h"

#include "AskAtCtrlC.h"
#include "CalledProgram.h"
#include "CutLine.h"
#include "DocumentCommands.h"
#include "DocumentPermission.h"
#include "Hangup.h"
#include "ParameterText.h"
#include "QarClass.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIMfSynchroFailureReportMng.h"
#include "QarISpecObject.h"
#include "QarLineEnds.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarTellOfFailure.h"
#include "QarUserHandler.h"
#include "QarUserStop.h"
#include "QarZebParseException.h"
#include "QarZebValueServices.h"
#include "Refused.h"
#include "StandardInput.h"
#include "StopAtCtrlC.h"

#include <csignal>
#include <iostream>
#include <optional>
#include <system_error>
#include <unistd.h>
#include <unordered_set>
#include <utility>

namespace
{
// Whether the message tells of a failure. Of a script that failed or can't run, the engine only warns, since it goes
// on.
bool TellsOfFailure(const QarShown& shown)
{
    if (shown.kind != "Warning") return shown.kind == "Error" || shown.kind == "ErrorPanel";
    const QarUnicodeString titleWithoutName = QarGetNlsString("QarJuxVBScriptError", "ErrorInScript");
    return shown.title.Units().starts_with(titleWithoutName.Units()) ||
           shown.text == QarGetNlsString("QarJuxVBScript", "Restriction");
}

// An error quotes what is wrong, which can be as long as a document. How it begins and ends tells enough.
QarUnicodeString WithoutMiddle(const QarUnicodeString& text)
{
    constexpr int longest = 4000, half = longest / 2;
    const int length = text.GetLengthInChar();
    return length > longest ? text.SubString(0, half) + "..." + text.SubString(length - half, half) : text;
}

// All that the user is told goes to standard error, after the number of the command. Problems are told once: a failed
// evaluation is reported to the part and comes as a delayed message, too, with its subject as title.
class Messages : public QarUserHandler
{
  public:
    Messages() : former_(Set(this)) {}
    Messages(const Messages&) = delete;
    ~Messages() override { Set(former_); }

    void Begin(int command) { Begin(std::to_string(command)); }
    void Begin(const std::string& subject)
    {
        subject_ = subject;
        told_.clear();
    }

    int Show(const QarShown& shown) override
    {
        const bool isInformation = shown.kind == "Information";
        // After Ctrl+C while they are shown, only what has gone wrong is told.
        const bool isInterrupted = QarUserStop::IsWanted() && !QarUserStop::HasStopped();
        if (isInterrupted && isInformation) return No;
        const QarUnicodeString text = OneLine(shown.text);
        const QarUnicodeString line = QarShown{shown.kind, OneLine(shown.title), text}.TitleAndText();
        const bool isNew = !told_.contains(text) && told_.insert(line).second;
        if (!isNew && !isInformation) return No;
        hasErrors_ |= TellsOfFailure(shown);
        std::cerr << subject_ << ": ";
        return QarUserHandler::Show(
            isInformation ? shown : QarShown{shown.kind, "", WithoutMiddle(line), shown.ok, shown.cancel});
    }
    bool HasErrors() const { return hasErrors_; }

  private:
    static QarUnicodeString OneLine(QarUnicodeString text)
    {
        text = QarReplaceLineEnds(text, "\n").Strip(1, '\n');
        while (text.Units().find(u"\n\n") != std::u16string_view::npos) text.ReplaceAll("\n\n", "\n");
        text.ReplaceAll(".\n", ". ");
        text.ReplaceAll("\n", ": ");
        return text;
    }

    QarUserHandler* former_;
    std::string subject_ = "qareval";
    std::unordered_set<QarUnicodeString> told_; // about the present command
    bool hasErrors_ = false;
};

class UpdateFailures : public virtual QarIMfSynchroFailureReportMng
{
    QAR_CLASS(UpdateFailures, QarBaseUnknown, QarIMfSynchroFailureReportMng)
  public:
    void ReportFailure(const QarUnicodeString& text, const QarISpecObject_var&) override
    {
        QarUnicodeString line = text;
        line.ReplaceAll(".: ", ". "); // as in the delayed message about the same failure
        QarShowError(line, "", "");
    }
};
QAR_EXTENSION(UpdateFailures, "MechanicalPart");

// Tells the mistakes in texts that were read. The engine only records them.
void TellMistakes()
{
    for (const QarJUXError* mistake : QarDuvErrorManager::Instance()->ErrorList(QarZebParseException::ClassName()))
        QarShowError(mistake->GetNLSMessage(), "", "");
}

// Called in a catch block.
void TellCaught()
{
    try {
        throw;
    } catch (const std::runtime_error& error) {
        QarShowError(error.what(), "", "");
    } catch (...) {
        const QarVar<QarError> error = QarError::Caught();
        if (!error->IsReported()) QarShowError(error->GetNLSMessage(), "", "");
    }
}

// What is thrown becomes a message.
template <class Action>
void TellWhatIsThrown(Action action)
{
    try {
        action();
    } catch (...) {
        QarTellOfFailure(&TellCaught);
    }
}

// Showing the delayed messages can fail, too, for lack of memory.
template <class Action>
void Attempt(Action action)
{
    TellWhatIsThrown([&] {
        const QarErrorScope scope(QarErrorScope::Show);
        action();
        TellMistakes();
    });
    std::cout << std::flush;
    TellWhatIsThrown(&QarZebValueServices::ShowDelayedMessages);
    TellWhatIsThrown(&DocumentPermission::TellOfRefusals);
}

// The same for a command that the user has typed, and can stop with Ctrl+C.
template <class Action>
void AttemptTyped(Action action)
{
    {
        const StopAtCtrlC key;
        Attempt(action);
    }
    if (const QarVar<QarError> stop = QarUserStop::TakeBack())
        TellWhatIsThrown([&] { QarShowError(stop->GetNLSMessage(), "", ""); });
}

// What the terminal hands over may be something else than the user sees.
void RequireTyped(const std::string& line, const QarUnicodeString& document)
{
    if (line.find('\x1B') != line.npos)
        throw Refused("keys such as the arrows don't edit this line, but put signs into it; write it again");
    if (!HasCutLine(line)) return;
    throw Refused("a terminal cuts lines of this length; save, then put it into a file, with save as the last line: " +
                  CalledProgram() + " --document " + AsWord(document) + " < FILE");
}

// Whether the session goes on after Ctrl+D, since a user at the keyboard may have forgotten to save.
bool StaysToSave()
{
    if (Hangup::HasCome() || !isatty(STDIN_FILENO)) return false;
    std::cerr << "The changes aren't saved: write save, or press Ctrl+D again\n";
    return true;
}

void TellOfLostCommands(const std::system_error& failure, int last, bool hasUnsavedChanges)
{
    std::string text = failure.what();
    if (last) text += "; command " + std::to_string(last) + " was the last one";
    if (hasUnsavedChanges) text += ", and the changes aren't saved";
    QarShowError(text.c_str(), "", "");
}
} // namespace

bool RunCommands(const CommandLine& line)
{
    DocumentCommands::RequireWholeCommands(line.commands);
    // A reader that leaves early, as "head" does, and a full file keep no later command from being done.
    for (const int lostOutput : {SIGPIPE, SIGXFSZ}) std::signal(lostOutput, SIG_IGN);
    const bool areTyped = line.commands.empty() && isatty(STDIN_FILENO);
    std::optional<Hangup> hangup;
    if (areTyped) hangup.emplace();
    Messages messages;
    const auto attempt = [&](const auto& action) { areTyped ? AttemptTyped(action) : Attempt(action); };
    std::optional<DocumentCommands> document;
    attempt([&] { document.emplace(line.file, areTyped); });
    if (!document) return false;

    int number = 0;
    const auto run = [&](const std::string& text) {
        messages.Begin(++number);
        attempt([&] {
            if (areTyped) RequireTyped(text, document->File());
            document->Run(QarUnicodeString(std::string_view(text)));
        });
        if (areTyped) Attempt([&] { document->TellOfStaleValues(); }); // a stopped command hasn't told them
        AskAtCtrlC::Note(document->HasUnsavedChanges());
    };
    // Whether there was one.
    const auto runNext = [&] {
        std::string command;
        try {
            if (!StandardInput::ReadLine(command) || Hangup::HasCome()) return false;
        } catch (const std::bad_alloc&) {
            messages.Begin(++number);
            Attempt([] { throw; });
            return true;
        }
        run(command);
        return true;
    };
    for (const std::string& command : line.commands) run(command);
    if (line.commands.empty()) {
        std::optional<AskAtCtrlC> key;
        if (areTyped) {
            key.emplace();
            std::cerr << "Commands, one a line; Ctrl+D ends, " << CallForHelp() << " lists them\n";
        }
        int told = -1; // number of the last command before the user was told to save
        try {
            do {
                while (runNext()) {
                }
            } while (document->HasUnsavedChanges() && std::exchange(told, number) != number && StaysToSave());
        } catch (const std::system_error& failure) {
            messages.Begin("qareval");
            if (!Hangup::HasCome()) TellOfLostCommands(failure, number, document->HasUnsavedChanges());
        }
    }
    messages.Begin("qareval");
    Hangup::BeginEnd();
    if (Hangup::HasCome()) Attempt([&] { document->KeepUnsavedChanges(); });
    Attempt([&] { document->EndSession(); });
    return !messages.HasErrors();
}

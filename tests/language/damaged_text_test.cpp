#include "DirectSession.h"
#include "Evaluation.h"
#include "MistypedTexts.h"
#include "QarErrorScope.h"
#include "QarUserStop.h"
#include "RunApart.h"
#include "ShownBoxes.h"
#include "TestFolder.h"

#include <filesystem>
#include <regex>
#include <sys/resource.h>
#include <sys/time.h>

// Whatever somebody types, it ends with a value or an error that makes sense: nothing hangs, crashes, or fills the
// memory or the stack.
namespace
{
// What is typed: the arguments of qareval, or its commands for a document.
using Lines = std::vector<std::string>;

std::string Joined(const Lines& words) { return std::accumulate(words.begin(), words.end(), std::string()); }

bool AreCommands(const Lines& lines) { return !lines.front().starts_with("--"); }

// Texts that may go on for ever by right.
bool MayBeEndless(const Lines& lines)
{
    static const std::regex loop("\\b(for|while)\\b");
    return std::ranges::any_of(lines, [](const std::string& line) { return std::regex_search(line, loop); });
}

// The user wants the end of a text after so long: of computing, since others may need the processor, too. What goes on
// all the same is killed.
void StartClock(timeval time)
{
    std::signal(SIGPROF, [](int) { QarUserStop::Ask(); });
    const itimerval once{{}, time};
    setitimer(ITIMER_PROF, &once, nullptr);
    alarm(60);
}

std::string ComputeAlone(const Lines& arguments)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const ShownBoxes user;
    std::string told;
    try {
        const QarIZebParm_var result = Evaluate(CommandLine::Read(arguments));
        if (result) result->Show();
    } catch (const std::runtime_error& refusal) {
        told = refusal.what();
    } catch (...) {
        told = QarError::Caught()->GetNLSMessage().CastToCharPtr();
    }
    return told + "\n" + RecordedErrors().CastToCharPtr() + user.text.CastToCharPtr();
}

std::string WorkOnDocument(const Lines& commands)
{
    DirectSession session("typed.qar");
    std::string told;
    for (const std::string& command : commands) {
        session.Run(command);
        told += session.Complaints();
    }
    return told;
}

// Messages have one line for what is typed in several.
std::string WithoutBlanks(std::string text)
{
    std::erase_if(text, [](char c) { return std::string_view(" \t\r\n\u00A0").find(c) != std::string_view::npos; });
    return text;
}

// What makes no sense in messages.
std::string NonsenseIn(const std::string& told, const Lines& lines)
{
    const std::string typed = WithoutBlanks(Joined(lines)), lead = "Instead of \"", middle = "\", write: ";
    for (std::size_t begin = 0; (begin = told.find(lead, begin)) != told.npos;) {
        begin += lead.size();
        const std::size_t end = told.find(middle, begin);
        if (end == told.npos) break;
        const std::string wrong = told.substr(begin, end - begin);
        if (wrong.empty() || typed.find(WithoutBlanks(wrong)) == typed.npos) return "names what wasn't typed";
        if (told.substr(end + middle.size()).starts_with(wrong + "\n")) return "advises the same again";
    }
    if (told.find("An unexpected error occurred.") != told.npos) return "says nothing";
    static const std::regex nothing("[a-z] \"\"( [a-z]|[.:;\n]|$)");
    if (std::regex_search(told, nothing) && typed.find("\"\"") == typed.npos) return "quotes nothing";
    return "";
}

struct Fault {
    std::string kind, told;
};

bool IsMemoryFilled()
{
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    return used.ru_maxrss > 2'000'000; // kB
}

Fault Try(const Lines& lines)
{
    const bool mayBeEndless = MayBeEndless(lines);
    StartClock(mayBeEndless ? timeval{0, 200000} : timeval{5, 0});
    const std::string told = AreCommands(lines) ? WorkOnDocument(lines) : ComputeAlone(lines);
    const bool isStopped = QarUserStop::IsWanted();
    QarUserStop::TakeBack();
    if (isStopped && !mayBeEndless) return {"has to be stopped", told};
    return {IsMemoryFilled() ? "fills the memory" : NonsenseIn(told, lines), told};
}

// The first one in a row, for which a process is made: it takes as long as several texts.
Fault FindFault(const std::vector<Lines>& row)
{
    const auto [told, end] = RunApart([&]() -> std::string {
        for (const Lines& lines : row)
            if (const Fault fault = Try(lines); !fault.kind.empty()) return fault.kind + "\n" + fault.told;
        return "";
    });
    if (!end.empty()) return {end, told};
    return {told.substr(0, told.find('\n')), told.substr(std::min(told.find('\n'), told.size()))};
}

// Leaves out what the fault doesn't need: half of the items first, then fewer. From the end, since later ones need
// earlier ones.
template <class Fails>
Lines Fewest(Lines items, Fails fails)
{
    for (std::size_t count = items.size() / 2; count; count /= 2)
        for (std::size_t end = items.size(); end > 0; end -= std::min(end, count)) {
            Lines fewer = items;
            fewer.erase(fewer.begin() + (end - std::min(end, count)), fewer.begin() + end);
            if (!fewer.empty() && fails(fewer)) items = fewer;
        }
    return items;
}

Lines Shortened(const Lines& lines, const std::string& kind)
{
    const auto fails = [&](const Lines& fewer) { return FindFault({fewer}).kind == kind; };
    Lines shortest = Fewest(lines, fails);
    for (std::string& line : shortest)
        line = Joined(Fewest(WordsOf(line), [&](const Lines& words) {
            const std::string former = std::exchange(line, Joined(words));
            const bool hasFailed = fails(shortest);
            line = former;
            return hasFailed;
        }));
    return shortest;
}

class DamagedTexts
{
  public:
    explicit DamagedTexts(unsigned seed) : texts_(seed) {}

    std::string Step()
    {
        std::vector<Lines> row;
        for (int i = 0; i < 20; ++i) {
            const CommandText typed = texts_.Next();
            row.push_back(AloneLines(typed));
            row.push_back(DocumentLines(typed));
        }
        const Fault first = FindFault(row);
        if (first.kind.empty()) return "";
        for (const Lines& lines : row)
            if (const Fault fault = FindFault({lines}); !fault.kind.empty()) {
                lines_ = Shortened(lines, fault.kind);
                return "It " + fault.kind + ":\n" + FindFault({lines_}).told + "\n";
            }
        for (const Lines& lines : row) lines_.insert(lines_.end(), lines.begin(), lines.end());
        return "It " + first.kind + ":\n" + first.told + "\n";
    }
    std::string Steps() const
    {
        std::string steps;
        for (const std::string& line : lines_) steps += line + "\n";
        return steps;
    }

  private:
    Lines AloneLines(const CommandText& typed) const
    {
        const std::string option = typed.command.starts_with("formula") ? "--formula"
                                   : typed.command.starts_with("check") ? "--check"
                                                                        : "--rule";
        Lines lines = {option, typed.text};
        lines.insert(lines.end(), texts_.Parameters().begin(), texts_.Parameters().end());
        return lines;
    }
    // Among others that are whole. Then whatever follows a parameter or waits to be called has its turn.
    Lines DocumentLines(const CommandText& typed)
    {
        Lines lines;
        for (const std::string& parameter : texts_.Parameters()) lines.push_back("parameter " + parameter);
        for (const CommandText& text : {texts_.Whole(), typed, texts_.Whole()}) {
            lines.push_back(text.command + text.text);
            if (text.command.starts_with("action")) lines.push_back("run Do()");
            if (text.command.starts_with("law")) lines.push_back("check Law.1.Evaluate(2) == 2");
        }
        for (const std::string& parameter : texts_.Parameters())
            lines.push_back("set " + MistypedTexts::NameIn(parameter) + " = 2");
        lines.insert(lines.end(), {"undo", "undo", "redo", "print", "relations"});
        return lines;
    }

    MistypedTexts texts_;
    Lines lines_;
};
} // namespace

TEST(DamagedTexts, EndWithAValueOrAnErrorThatMakesSense)
{
    const Engine engine;
    const TestFolder folder; // texts may write files
    const std::filesystem::path former = std::filesystem::current_path();
    std::filesystem::current_path(folder.folder);
    RunRandomSeries<DamagedTexts>({1, 10}, {50, 50});
    std::filesystem::current_path(former);
}

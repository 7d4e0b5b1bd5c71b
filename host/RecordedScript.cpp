/*
 * Turns the journal's calls into one step for each command that changed the document, and writes
 * the steps that aren't undone as a script. The constructor switches the journal on; the
 * destructor switches it off and empties it but writes no file, so Write has to be called before.
 * EndCommand, Undo and Redo have to follow the document's own history, which steps_ mirrors:
 * undone steps always form its end.
 */
#include "RecordedScript.h"

#include "ParameterText.h"
#include "QarClass.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarIExecLogEnv.h"
#include "QarMessageBoxes.h"
#include "QarReplaceFile.h"
#include "Refused.h"
#include "ScriptLine.h"

#include <algorithm>
#include <ranges>
#include <system_error>

RecordedScript::RecordedScript(const QarUnicodeString& file, const QarUnicodeString& document)
    : file_(file), document_(QarFileId::RealPath(document))
{
    QarIExecLogEnv::SetActive(1);
}

RecordedScript::~RecordedScript()
{
    QarIExecLogEnv::SetActive(0);
    QarIExecLogEnv::RemoveItems();
}

void RecordedScript::TellOfMissing(const Step& step) const
{
    const char* missing = step.lines.empty() ? " leaves this out" : " leaves out a part of this";
    QarShowError((InQuotes(file_) + missing + ": scripts can't do it").c_str(), "", "");
}

RecordedScript::Step RecordedScript::TakeStep()
{
    Step step;
    const QarListValQarBaseUnknown_var& calls = QarIExecLogEnv::GetItems();
    // A change without calls in the journal leaves the script nothing to repeat, so its step is
    // incomplete from the start.
    step.isComplete = calls.Size() > 0;
    for (const QarBaseUnknown_var& call : calls) {
        const auto line = ScriptLine(*QarCast<QarJournalItem>(call->GetImpl(0)), document_, made_);
        // One call without a line makes the step incomplete, yet the loop goes on and keeps the
        // lines of the others. An empty line adds nothing but does no harm to completeness.
        step.isComplete &= line.has_value();
        if (line && line->GetLengthInChar()) step.lines += std::string("  ") + line->CastToCharPtr() + "\n";
    }
    return step;
}

void RecordedScript::EndCommand(bool hasChanged)
{
    if (hasChanged) {
        std::erase_if(steps_, &Step::isUndone); // nobody can redo them any more
        undoneBefore_ = 0;
        steps_.push_back(TakeStep());
        if (!steps_.back().isComplete) TellOfMissing(steps_.back());
    }
    QarIExecLogEnv::RemoveItems(); // of a command without effect, too: undo wouldn't take them away
}

void RecordedScript::Undo()
{
    const auto last = std::ranges::find(steps_ | std::views::reverse, false, &Step::isUndone);
    if (last != steps_.rend()) {
        last->isUndone = true;
        return;
    }
    ++undoneBefore_;
    TellOfMissing({});
}

void RecordedScript::Redo()
{
    const auto first = std::ranges::find(steps_, true, &Step::isUndone);
    // Older steps were undone last, so they come back first. With steps A and B, three undos mark
    // B, then A, then raise undoneBefore_ to 1; three redos lower it to 0, then restore A, then B.
    if (undoneBefore_) {
        --undoneBefore_;
    } else if (first == steps_.end()) {
        TellOfMissing({});
    } else {
        first->isUndone = false;
        if (!first->isComplete) TellOfMissing(*first);
    }
}

void RecordedScript::Write() const
{
    std::string text = "Sub main\n"
                       "  Set Parameters = Qaros.CurrentDocument.Parameters\n"
                       "  Set Relations = Qaros.CurrentDocument.Relations\n";
    for (const Step& step : steps_)
        if (!step.isUndone) text += step.lines;
    text += "End Sub\n";
    if (const int reason = QarReplaceFile(QarNativePath(file_), text))
        throw Refused(InQuotes(file_) + " can't be written: " + std::generic_category().message(reason));
}

/*
 * Finds the design tables whose files have changed, and has them follow or tells the user why they
 * don't. AreChanged collects them in changed_, which Follow or LeaveForLater then works off and
 * leaves empty, so it has to be called before either. Two maps by path prevent repetition: failed_
 * holds the state in which a file couldn't be followed, left_ the state of which the user was last
 * warned.
 */
#include "SheetWatch.h"

#include "DocumentTables.h"
#include "ParameterText.h"
#include "QarFiles.h"
#include "QarIZebRelation.h"
#include "QarZebDesignTable.h"
#include "QarZebSheet.h"
#include "Refused.h"
#include "Warn.h"

#include <algorithm>
#include <thread>
#include <unistd.h>
#include <utility>

using Clock = std::chrono::steady_clock;

namespace
{
// Without its file, a table keeps its values, and they are still right when the same file comes back.
bool WasOnlyMissing(const QarIDesignTable_var& table)
{
    const QarIZebRelation_var relation = table;
    QarUnicodeString digest;
    return relation->IsBroken() && relation->IsUpdated() && !SheetOf(table).HasFileContentChanged(digest);
}
} // namespace

SheetWatch::SheetWatch(const QarISpecObject_var& root) : root_(root)
{
    for (const QarIDesignTable_var table : AllTables(root_)) {
        const QarUnicodeString file = FileOf(table);
        const QarFileState present = Look(file);
        const bool hasFailed = file.GetLengthInChar() && (present == QarFileState() || SheetOf(table).IsKeptFromFile());
        // With the present state noted, IsChanged stays silent about this file until it looks
        // different. A missing file is noted as the default state, so its return is a change, too.
        if (hasFailed || QarIZebRelation_var(table)->IsBroken()) failed_[file] = present; // which was told
    }
}

// A file that the user has no right to read counts as missing.
QarFileState SheetWatch::Look(const QarUnicodeString& file)
{
    return SUCCEEDED(QarFileAccess(file, R_OK)) ? QarFileState::Of(file) : QarFileState();
}

bool SheetWatch::AreChanged()
{
    changed_.clear();
    for (const QarIDesignTable_var table : AllTables(root_))
        if (IsChanged(table)) changed_.push_back({table});
    return !changed_.empty();
}

bool SheetWatch::IsChanged(const QarIDesignTable_var& table)
{
    const QarUnicodeString file = FileOf(table);
    if (!file.GetLengthInChar()) return false;
    const QarFileState present = Look(file);
    if (const auto failed = failed_.find(file); failed != failed_.end()) {
        // The same state would fail the same way again. Any other state clears the note, and the
        // file is judged like one that never failed.
        if (failed->second == present) return false;
        failed_.erase(failed);
    }
    return present == QarFileState() || SheetOf(table).HasUnseenContent();
}

// A program may write a file piece by piece. Columns that aren't there yet would lose their parameters.
void SheetWatch::WaitUntilWritten()
{
    constexpr std::chrono::milliseconds moment(5), calm(100), patience(2000);
    // Measured up to the last look instead of the present time, so that the test after the loop
    // judges by the same looks as the loop did.
    const auto isWritten = [&](const Changed& each) { return each.seen - each.since >= calm; };
    const auto end = Clock::now() + patience;
    do {
        std::this_thread::sleep_for(moment);
        for (Changed& each : changed_) {
            each.seen = Clock::now();
            const QarFileState present = Look(FileOf(each.table));
            // A new entry has the default state, so the first look at an existing file already
            // restarts its time. If the file is written again 60 ms later, it counts as finished
            // 100 ms after the look that notices this. A missing file matches the default, and its
            // time runs from AreChanged.
            if (std::exchange(each.state, present) != present) each.since = Clock::now();
        }
    } while (!std::ranges::all_of(changed_, isWritten) && Clock::now() < end);
    // Reached with entries that are still changing when patience has run out. They are dropped
    // without a note in failed_, so the next AreChanged can find them again.
    std::erase_if(changed_, [&](const Changed& each) {
        if (isWritten(each)) return false;
        Warn(InQuotes(FileOf(each.table)) + " is still being written; " +
             InQuotes(QarIZebRelation_var(each.table)->Name()) + " follows it later");
        return true;
    });
}

void SheetWatch::Follow()
{
    WaitUntilWritten();
    for (const auto& [table, state, since, seen] : std::exchange(changed_, {})) {
        // Copied now, because a table deleted on the way has no path any more, and the note in
        // failed_ has to be removed under the old one.
        const QarUnicodeString file = FileOf(table);
        const auto isDeleted = [&] { return !FileOf(table).GetLengthInChar(); }; // by a reaction
        if (isDeleted()) continue;
        // This is the state seen while waiting. If the file is saved again during the work below
        // and that fails, the states differ and the next check tries anew.
        failed_[file] = state; // until it has worked: else each command would try again
        try {
            const QarListValQarUnicodeString known = QarCast<QarZebDesignTable>(table->GetImpl())->KnownColumnNames();
            FollowTable(table, root_, NamesIn(known));
            // The note stays if the table still has unseen content, even though nothing was
            // thrown.
            if (isDeleted() || !SheetOf(table).HasUnseenContent()) failed_.erase(file);
        } catch (const Refused& refusal) {
            Warn(refusal.what());
        }
    }
}

void SheetWatch::LeaveForLater()
{
    std::erase_if(changed_, [&](const Changed& each) {
        const QarUnicodeString file = FileOf(each.table);
        const QarFileState present = Look(file);
        // Missing files stay in the list for the call of Follow below.
        if (present == QarFileState()) return false;
        // The state is noted along with the warning, so further commands stay silent until the
        // file is saved again. A file that came back with the same content needs no warning.
        if (!WasOnlyMissing(each.table) && std::exchange(left_[file], present) != present)
            Warn(InQuotes(QarIZebRelation_var(each.table)->Name()) + " is out of date, since " + InQuotes(file) +
                 " has changed; to follow it, write 'update'");
        return true;
    });
    if (!changed_.empty()) Follow(); // which only tells what is missing
}

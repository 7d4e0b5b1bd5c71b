#include "SheetWatch.h"

#include "DocumentTables.h"
#include "ParameterText.h"
#include "QarFiles.h"
#include "QarIZebRelation.h"
#include "QarZebSheet.h"
#include "Refused.h"
#include "Warn.h"

#include <algorithm>
#include <thread>
#include <unistd.h>
#include <utility>

using Clock = std::chrono::steady_clock;

SheetWatch::SheetWatch(const QarISpecObject_var& root) : root_(root) { AreChanged(); }

// A file that the user has no right to read counts as missing.
QarFileState SheetWatch::LookClosely(const QarUnicodeString& file)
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

// Must be quick: each command asks it of each table.
bool SheetWatch::IsChanged(const QarIDesignTable_var& table)
{
    const QarUnicodeString file = FileOf(table);
    const auto [known, isNew] = followed_.try_emplace(table->Identity());
    QarFileState& followed = known->second;
    if (QarFileState::Of(file) == followed) return false;
    const QarFileState present = LookClosely(file);
    if (present == followed) return false;
    if (present == QarFileState()) return true;
    auto& sheet = *QarCast<QarZebSheet>(table->Sheet()->GetImpl());
    const bool isBroken = QarIZebRelation_var(table)->IsBroken();
    const bool hasJustFailed = isNew && (isBroken || sheet.IsKeptFromFile()); // which was told
    const bool isFollowed = hasJustFailed || !(isBroken || sheet.HasUnseenContent());
    if (isFollowed) followed = present;
    return !isFollowed;
}

// A program may write a file piece by piece. Columns that aren't there yet would lose their parameters.
void SheetWatch::WaitUntilWritten()
{
    constexpr std::chrono::milliseconds moment(5), calm(100), patience(2000);
    const auto isWritten = [&](const Changed& each) { return each.seen - each.since >= calm; };
    const auto end = Clock::now() + patience;
    do {
        std::this_thread::sleep_for(moment);
        for (Changed& each : changed_) {
            each.seen = Clock::now();
            const QarFileState present = LookClosely(FileOf(each.table));
            if (std::exchange(each.state, present) != present) each.since = Clock::now();
        }
    } while (!std::ranges::all_of(changed_, isWritten) && Clock::now() < end);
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
        const bool isDeleted = !FileOf(table).GetLengthInChar(); // by a reaction, while another table followed
        if (isDeleted) continue;
        followed_[table->Identity()] = state; // also when that fails: else each command would try again
        try {
            SynchronizeTable(table, root_, NamesIn(*table->ColumnNames()));
        } catch (const Refused& refusal) {
            Warn(refusal.what());
        }
    }
}

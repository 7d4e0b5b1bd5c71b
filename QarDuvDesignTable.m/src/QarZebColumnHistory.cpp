/*
 * Counts a reading only when the names have changed, and keeps for each name its last place and
 * unbroken stay.
 */
#include "QarZebColumnHistory.h"

void QarZebColumnHistory::Note(const QarListValQarUnicodeString& names)
{
    if (names == names_) return;
    names_ = names;
    ++reading_;
    for (int place = 1; place <= names.Size(); ++place) {
        const auto [found, isNew] = stays_.try_emplace(names[place], Stay{place, reading_, reading_});
        Stay& stay = found->second;
        if (stay.until + 1 < reading_) stay.since = reading_;
        stay.place = place;
        stay.until = reading_;
    }
}

QarUnicodeString QarZebColumnHistory::SuccessorOf(const QarUnicodeString& name) const
{
    const auto gone = stays_.find(name);
    if (gone == stays_.end() || gone->second.place > names_.Size()) return {};
    const QarUnicodeString there = names_[gone->second.place];
    // After A, B and then A, C, the successor of B is C, since 2 > 1. Had A moved there, its stay
    // would be older.
    return stays_.at(there).since > gone->second.until ? there : QarUnicodeString();
}

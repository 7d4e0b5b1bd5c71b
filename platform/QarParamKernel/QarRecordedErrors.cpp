/*
 * Keeps clones of errors in their order of arrival and holds back repeated evaluation errors. A
 * set of source and text tells which of these are already there. Find and Take mark that set as
 * outdated, and the next evaluation error makes Add rebuild it from the list.
 */
#include "QarRecordedErrors.h"

#include <algorithm>

// The source counts by identity, so two handles to one object are equal, and so are two errors
// without source if their texts agree.
QarRecordedErrors::Content QarRecordedErrors::ContentOf(const QarJUXError& error)
{
    const QarBaseUnknown_var source = error.GetSource();
    return {source ? source->Identity() : nullptr, error.ToString()};
}

void QarRecordedErrors::ListKnown()
{
    known_.clear();
    for (const QarVar<QarJUXError>& error : errors_)
        if (error->IsOfEvaluation()) known_.insert(ContentOf(*error));
    isKnownCurrent_ = true;
}

void QarRecordedErrors::Add(const QarJUXError& error)
{
    constexpr std::size_t most = 1000;

    if (error.IsOfEvaluation()) {
        if (!isKnownCurrent_) ListKnown();
        // Once the set holds 1000 entries, further evaluation errors are dropped; other errors
        // skip this block and are still recorded.
        if (known_.size() >= most || !known_.insert(ContentOf(error)).second) return;
    }
    errors_.push_back(QarTake(error.Clone()));
}

int QarRecordedErrors::Count(const char* className) const
{
    const auto isOfClass = [&](const QarVar<QarJUXError>& error) { return error->IsAKindOf(className) != 0; };
    return static_cast<int>(std::ranges::count_if(errors_, isOfClass));
}

std::vector<QarJUXError*> QarRecordedErrors::Find(const char* className)
{
    // The caller may change texts through these pointers, and then the entries in the set no
    // longer match. The list keeps ownership.
    isKnownCurrent_ = false;
    std::vector<QarJUXError*> found;
    for (const QarVar<QarJUXError>& error : errors_)
        if (error->IsAKindOf(className)) found.push_back(error);
    return found;
}

QarRecordedErrors::List QarRecordedErrors::Take(const char* className)
{
    isKnownCurrent_ = false;
    const auto isOther = [&](const QarVar<QarJUXError>& error) { return !error->IsAKindOf(className); };
    // Stable, so both groups keep their order: from A1 B1 A2 B2, taking B returns B1 B2 and leaves
    // A1 A2.
    const auto first = std::stable_partition(errors_.begin(), errors_.end(), isOther);
    List taken(first, errors_.end());
    errors_.erase(first, errors_.end());
    return taken;
}

/*
 * Holds one document's entries by kind, with an index from an element's identity to its entry and
 * running counts for the icon. Each change takes the element out of the counts, alters the books
 * and counts it in again, so no full pass is needed. The index stores iterators, so they must stay
 * valid while other entries come and go.
 */
#include "QarZebDocumentChecks.h"

#include "QarAssertion.h"

QarZebDocumentChecks::Entry* QarZebDocumentChecks::Find(Kind kind, const QarBaseUnknown_var& element) const
{
    const auto found = books_[kind].places.find(element->Identity());
    return found == books_[kind].places.end() ? nullptr : &*found->second;
}

QarZebDocumentChecks::Entry& QarZebDocumentChecks::Add(Kind kind, const QarBaseUnknown_var& element, int status)
{
    // The element must not be in this book yet, but may already be counted through the other.
    CountIn(element, -1);
    Book& book = books_[kind];
    const auto place = book.entries.insert(book.entries.end(), {element, status});
    book.places.emplace(element->Identity(), place);
    CountIn(element, 1);
    return *place;
}

void QarZebDocumentChecks::Remove(Kind kind, const QarBaseUnknown_var& element)
{
    Book& book = books_[kind];
    const auto found = book.places.find(element->Identity());
    if (found == book.places.end()) return;
    CountIn(element, -1);
    book.entries.erase(found->second);
    book.places.erase(found);
    CountIn(element, 1);
}

void QarZebDocumentChecks::SetStatus(Kind kind, const QarBaseUnknown_var& element, int status)
{
    Entry* entry = Find(kind, element);
    if (!entry) return;
    CountIn(element, -1);
    entry->status = status;
    CountIn(element, 1);
}

void QarZebDocumentChecks::CountIn(const QarBaseUnknown_var& element, int times)
{
    const Entry* update = Find(QarZebCheckManager::Updates, element);
    // A check with no update entry, or with a negative status there, counts nowhere. An update
    // status of 1 with a check status of 1 changes all three counts.
    if (!update || update->status < 0) return;
    const Entry* check = Find(QarZebCheckManager::Checks, element);
    count_.active += times;
    if (update->status > 0) count_.outdated += times;
    if (check && check->status > 0) count_.failed += times;
}

void QarZebDocumentChecks::Verify(Kind kind) const
{
    const std::size_t sizeElem = books_[kind].entries.size(), sizeStatus = books_[kind].places.size();
    QAR_ASSERT(sizeElem == sizeStatus);
}

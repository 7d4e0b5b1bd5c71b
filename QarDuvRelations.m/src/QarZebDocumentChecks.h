#pragma once

#include "QarDocument.h"
#include "QarIParmEvents.h"
#include "QarZebCheckManager.h"

#include <list>

// The books of the check manager for one document. It counts along, so that nobody looks through all checks after each
// change.
class QarZebDocumentChecks
{
  public:
    using Kind = QarZebCheckManager::Kind;

    struct Entry {
        QarBaseUnknown_var element;
        int status;
        QarIParmEvents_var result = {}; // the manager follows it, too
    };
    struct Count {
        int active = 0;
        int outdated = 0, failed = 0; // among the active ones

        Count& operator+=(const Count& other)
        {
            active += other.active;
            outdated += other.outdated;
            failed += other.failed;
            return *this;
        }
    };

    explicit QarZebDocumentChecks(QarDocument* document) : document_(document) {}

    bool IsClosed() const { return document_->IsClosing(); }
    bool IsEmpty(Kind kind) const { return books_[kind].entries.empty(); }
    // In the order in which they came.
    const std::list<Entry>& Entries(Kind kind) const { return books_[kind].entries; }
    // Null when it isn't there.
    Entry* Find(Kind kind, const QarBaseUnknown_var& element) const;
    const Count& Counted() const { return count_; }

    // For one that isn't there yet.
    Entry& Add(Kind kind, const QarBaseUnknown_var& element, int status);
    void Remove(Kind kind, const QarBaseUnknown_var& element);
    void SetStatus(Kind kind, const QarBaseUnknown_var& element, int status);

    void Verify(Kind kind) const;

  private:
    struct Book {
        std::list<Entry> entries;
        std::unordered_map<const QarBaseUnknown*, std::list<Entry>::iterator> places;
    };

    // Called around each change of an element: takes it out of the counts, and in again.
    void CountIn(const QarBaseUnknown_var& element, int times);

    QarVar<QarDocument> document_;
    Book books_[2];
    Count count_;
};

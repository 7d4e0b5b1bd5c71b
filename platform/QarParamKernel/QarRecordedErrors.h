#pragma once

#include "QarJUXError.h"

#include <set>
#include <vector>

// What an error scope has recorded, in order. An evaluation may fail again and again: of its errors, those with equal
// text and source count once, and only the first thousand.
class QarRecordedErrors
{
  public:
    using List = std::vector<QarVar<QarJUXError>>;

    // Keeps a copy.
    void Add(const QarJUXError& error);
    int Count(const char* className) const;
    // The recorded objects themselves, which the caller may change until the next one comes.
    std::vector<QarJUXError*> Find(const char* className);
    // Takes out those of a class; or all.
    List Take(const char* className);
    List TakeAll() { return std::move(errors_); }

  private:
    using Content = std::pair<const QarBaseUnknown*, QarUnicodeString>;

    static Content ContentOf(const QarJUXError& error);
    void ListKnown();

    List errors_;
    std::set<Content> known_; // of the evaluation errors
    bool isKnownCurrent_ = true;
};

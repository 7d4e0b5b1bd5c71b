#pragma once

#include "QarZebQuery.h"

#include <optional>

// Functions with which spreadsheets look at lists: INDEX(Drills; MATCH(Thread; Threads; 0)), MAX(Walls; 5mm) and
// COUNTIF(Walls; ">3mm")
class QarZebForeignLookup
{
  public:
    // The names are those of the text. The other two stay the caller's, too.
    QarZebForeignLookup(QarZebMajordome& names, const QarUnicodeString& function,
                        const std::vector<QarUnicodeString>& arguments);

    // What to write instead of the call. Empty for functions that ask about each item, and for all others.
    QarUnicodeString Own() const;
    // What is asked about each item.
    std::optional<QarZebQuery> Query() const;

  private:
    using Text = QarUnicodeString;

    Text PlaceOf(const Text& value, const Text& list, const char* comparison) const;
    Text PlaceOfMatch() const;
    Text Extreme() const;

    QarZebMajordome& names_;
    Text function_; // in small letters
    const std::vector<Text>& arguments_;
};

#pragma once

#include "QarZebWayOut.h"
#include "QarZebWords.h"

#include <vector>

class QarZebMajordome;

// That neither the text nor the document has, nor is one of the others.
QarUnicodeString QarZebFreeName(const QarUnicodeString& wanted, const QarZebWords& words, QarZebMajordome& names,
                                const std::vector<QarUnicodeString>& others = {});

// The statement around a value that other languages compute in one step, but this one in several: those that come first
// stand before the statement then.
class QarZebStatementAround
{
  public:
    // The value begins and ends at these words of the text that the majordome has read. The words stay the caller's.
    QarZebStatementAround(QarZebMajordome& names, const QarZebWords& words, std::size_t begin, std::size_t end);

    // False outside of rules, and where nothing can stand before it.
    explicit operator bool() const { return first_ > 0; }
    QarUnicodeString FreeName(const QarUnicodeString& wanted) const { return QarZebFreeName(wanted, words_, names_); }
    // What to write instead of the statement, up to the end of the value.
    QarZebWayOut Instead(const QarUnicodeString& before, const QarUnicodeString& value) const;

  private:
    bool IsRepeated() const;
    std::size_t First() const;

    QarZebMajordome& names_;
    const QarZebWords& words_;
    const std::size_t begin_, end_;
    const std::size_t first_; // word of the statement. 0 when it isn't certain
};

#pragma once

#include "QarZebMistake.h"
#include "QarZebWords.h"

#include <initializer_list>
#include <optional>

class QarZebMajordome;

// What other languages calculate in another order, such as operators that are functions here. The messages write the
// whole part as it has to be, so that it can be typed as it stands.
class QarZebForeignForm
{
  public:
    using Found = std::optional<QarZebMistake>;

    // For the text that the majordome has read. Whether it gives a text tells what "&" joins.
    QarZebForeignForm(QarZebMajordome& names, bool givesText);

    const QarZebWords& Words() const { return words_; }
    // An operation with that word as its operator.
    Found FindOperation(std::size_t word) const;

    // For a word that was read as a name, unit or function. Empty when it belongs to nothing of that kind.
    QarZebWayOut InsteadOf(int position) const;
    // For a number that is joined with a text behind that "+".
    QarZebWayOut InsteadOfFirst(int plus) const;

    // Whether mod() takes what these words calculate: it refuses a measured divisor, and cuts off decimals.
    bool AreWhole(std::size_t begin, std::size_t end) const;
    // Whether "//" begins a comment with these words.
    bool IsRemark(std::size_t begin, std::size_t end) const;

  private:
    using Text = QarUnicodeString;

    Found Quotient(std::size_t sign) const;
    bool HasUnit(std::size_t begin, std::size_t end) const;
    Found Times(std::size_t sign) const;
    Found Joined(std::size_t sign) const;
    Text InText(std::size_t begin, std::size_t end) const;
    Found Negation(std::size_t sign) const;
    Found Chain(std::size_t comparison) const;
    Found CalledJoint(std::size_t joint) const;
    Found Cast(std::size_t type) const;

    Found Instead(std::size_t begin, std::size_t end, const Text& own) const;
    bool IsText(std::size_t begin, std::size_t end) const;
    Text AsInteger(std::size_t begin, std::size_t end) const;

    QarZebMajordome& names_;
    QarZebWords words_;
    bool givesText_;
};

#pragma once

#include "QarZebMistake.h"
#include "QarZebWords.h"

#include <initializer_list>
#include <optional>

class QarZebMajordome;

// What other languages write in another order: loops, declarations of several variables, changes such as a += 1, and
// operators that are functions here. The messages write the whole part as it has to be, so that it can be typed as it
// stands.
class QarZebForeignForm
{
  public:
    using Found = std::optional<QarZebMistake>;

    // For the text that the majordome has read. Whether it gives a text tells what "&" joins.
    QarZebForeignForm(QarZebMajordome& names, bool givesText);

    const QarZebWords& Words() const { return words_; }
    // A loop or declaration that begins with that word.
    Found FindStatement(std::size_t word) const;
    // An operation with that word as its operator, or a change that begins with it.
    Found FindOperation(std::size_t word) const;

    // For a word that was read as a name, unit or function. Empty when it belongs to nothing of that kind.
    QarZebWayOut InsteadOf(int position) const;
    // For a number that is joined with a text behind that "+".
    QarZebWayOut InsteadOfFirst(int plus) const;

  private:
    using Text = QarUnicodeString;

    bool IsInRule() const;
    bool IsAnyOf(std::size_t word, std::initializer_list<std::u16string_view> smallLetters) const;
    Found Conditional(std::size_t first, std::size_t keyword) const;
    Found Repeated(std::size_t first) const;
    Found OverItems(std::size_t first) const;
    Found Counted(std::size_t first) const;
    Found Declaration(std::size_t let) const;
    Found Change(std::size_t variable) const;
    Found Quotient(std::size_t sign) const;
    bool HasUnit(std::size_t begin, std::size_t end) const;
    bool IsRemark(std::size_t begin, std::size_t end) const;
    Found Joined(std::size_t sign) const;
    Found Negation(std::size_t sign) const;
    Found Chain(std::size_t comparison) const;
    Found CalledJoint(std::size_t joint) const;
    Found Cast(std::size_t type) const;

    Found Instead(std::size_t begin, std::size_t end, const Text& own) const;
    // The condition of a loop that goes on while it holds, or until then.
    Text Condition(std::size_t keyword) const;
    Text WithoutBracket(std::size_t begin, std::size_t end) const;
    // Of a loop whose variable counts from that value. Empty when something else has its name.
    Text Start(std::size_t variable, const Text& value) const;
    Found NameTaken(std::size_t variable) const;
    bool IsText(std::size_t begin, std::size_t end) const;
    // Whether mod() takes what these words calculate: it refuses a measured divisor, and cuts off decimals.
    bool AreWhole(std::size_t begin, std::size_t end) const;
    Text AsInteger(std::size_t begin, std::size_t end) const;
    // That neither the text nor the document has.
    Text FreeName(const Text& wanted) const;

    QarZebMajordome& names_;
    QarZebWords words_;
    bool givesText_;
};

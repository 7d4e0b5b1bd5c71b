#pragma once

#include "QarUnicodeString.h"

#include <initializer_list>
#include <vector>

struct QarZebWord {
    int kind = 0; // one of the grammar's tokens
    int position = 0, length = 0;
};

// Whether the word, which comes behind the other one, stands on a later line of the text.
bool QarZebBeginsLine(std::u16string_view text, const QarZebWord& before, const QarZebWord& word);

// Where the name or path begins or ends that has a part at that place. The points of "Item.1" belong to it, but none
// before an attribute.
std::size_t QarZebBeginOfPath(std::u16string_view text, std::size_t place);
std::size_t QarZebEndOfPath(std::u16string_view text, std::size_t place);

// The words of a text, for advice that writes a part of it in another way. They are numbered from First. Around them
// lie empty ones of kind 0.
class QarZebWords
{
  public:
    static constexpr std::size_t First = 2;

    // The text stays the caller's.
    explicit QarZebWords(const QarUnicodeString& text);

    const QarZebWord& operator[](std::size_t i) const { return words_[i]; }
    // Behind the last word.
    std::size_t End() const { return words_.size() - 2; }
    // The word that stands at the position of the text, or the next one.
    std::size_t At(int position) const;
    // In any letter case.
    bool Is(std::size_t i, std::u16string_view smallLetters) const;
    bool IsOfKind(std::size_t i, std::initializer_list<int> kinds) const;
    // Behind a number. "%" is none in 7 % 3.
    bool IsUnit(std::size_t i) const;
    bool BeginsLine(std::size_t i) const;
    bool BeginsOperand(std::size_t i) const;
    bool EndsOperand(std::size_t i) const;

    // Each gives the number of the word behind the part that begins there.

    std::size_t EndOfBracket(std::size_t i) const;
    // A number with its unit, a name, a call or a bracket, perhaps with a sign or power.
    std::size_t EndOfOperand(std::size_t i) const;
    // An operator, also of other languages. May be none.
    std::size_t EndOfOperator(std::size_t i) const;
    // Operands that are joined by operators. May be empty.
    std::size_t EndOfValue(std::size_t i) const;

    // Where the product begins that ends before that word.
    std::size_t BeginOfProduct(std::size_t end) const;

    // From one word to the last one before `end`, in one line.
    QarUnicodeString Text(std::size_t begin, std::size_t end) const;

  private:
    bool IsOpening(std::size_t i) const;
    bool IsClosing(std::size_t i) const;

    std::u16string_view text_;
    std::vector<QarZebWord> words_;
};

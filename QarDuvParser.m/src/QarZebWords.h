#pragma once

#include "QarIZebType.h"
#include "QarZebWayOut.h"

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

struct QarZebWord {
    int kind = 0; // one of the grammar's tokens
    int position = 0, length = 0;

    // The place right behind it.
    int Behind() const { return position + length; }
};

// Whether the word, which comes behind the other one, stands on a later line of the text.
bool QarZebBeginsLine(std::u16string_view text, const QarZebWord& before, const QarZebWord& word);

// Where the name or path begins or ends that has a part at that place. The points of "Item.1" belong to it, but none
// before an attribute.
std::size_t QarZebBeginOfPath(std::u16string_view text, std::size_t place);
std::size_t QarZebEndOfPath(std::u16string_view text, std::size_t place);

class QarZebMajordome;

// How close an operator ties its operands, also one of another language. Later ones come first.
enum class QarZebBinding { None, Joint, Comparison, Joining, Sum, Rest, WholeQuotient, Product, Power };

// The words of a text, for advice that writes a part of it in another way. They are numbered from First. Around them
// lie empty ones of kind 0, at any distance.
class QarZebWords
{
  public:
    static constexpr std::size_t First = 2;

    // The text stays the caller's.
    explicit QarZebWords(const QarUnicodeString& text);

    const QarZebWord& operator[](std::size_t i) const { return words_[std::min(i, words_.size() - 1)]; }
    // Behind the last word.
    std::size_t End() const { return words_.size() - 2; }
    // The word that stands at the position of the text, or the next one.
    std::size_t At(int position) const;
    // In any letter case.
    bool Is(std::size_t i, std::u16string_view smallLetters) const;
    bool IsAnyOf(std::size_t i, std::initializer_list<std::u16string_view> smallLetters) const;
    bool IsOfKind(std::size_t i, std::initializer_list<int> kinds) const;
    bool IsNumber(std::size_t i) const;
    // Behind a number. "%" is none in 7 % 3.
    bool IsUnit(std::size_t i) const;
    // As spreadsheets do: IF(a > 1; 2; 3) and AND(a > 1; a < 5)
    bool IsCalledKeyword(std::size_t i) const;
    // As C does: (int)a and std::floor(a), at the bracket and the first colon
    bool IsCast(std::size_t i) const;
    bool IsOfModule(std::size_t i) const;
    bool BeginsLine(std::size_t i) const;
    // Without a blank before it.
    bool IsTight(std::size_t i) const;
    bool BeginsOperand(std::size_t i) const;
    bool EndsOperand(std::size_t i) const;
    bool IsTimes(std::size_t i) const;

    // A minus that belongs to the operand behind it.
    bool IsSign(std::size_t i) const { return (*this)[i].kind == '-' && !EndsOperand(i - 1); }
    // Of the operator that stands there between two operands.
    QarZebBinding BindingOf(std::size_t i) const;

    // Each gives the number of the word behind the part that begins there.

    std::size_t EndOfBracket(std::size_t i) const;
    // What is inside; that bracket may not be closed.
    std::size_t EndOfContent(std::size_t bracket) const;
    // A number with its unit, a name, a call or a bracket; and the same, perhaps with a sign, a power or members.
    std::size_t EndOfPlainOperand(std::size_t i) const;
    std::size_t EndOfOperand(std::size_t i) const;
    // An operator, also of other languages. May be none.
    std::size_t EndOfOperator(std::size_t i) const;
    // A number with its unit, also in another notation: 200 N/mm². For anything else, the sum that begins there.
    std::size_t EndOfQuantity(std::size_t i) const;
    // Operands that are joined by operators, none of them looser. May be empty.
    std::size_t EndOfValue(std::size_t i, QarZebBinding loosest = QarZebBinding::Joint) const;

    // Where the operand or value begins that ends before that word.
    std::size_t BeginOfOperand(std::size_t end) const;
    std::size_t BeginOfValue(std::size_t end, QarZebBinding loosest) const;

    // The innermost bracket that is open at that word. Where there is none, the empty word before the first.
    std::size_t BracketAround(std::size_t i) const;

    // Whether it stands between digits, as in 3,5.
    bool IsDecimalComma(std::size_t i) const;
    // What stands between the commas or semicolons of the bracket that begins there. Between semicolons, numbers get
    // the point that they have here.
    std::vector<QarUnicodeString> Arguments(std::size_t bracket) const;
    // Whether the whole text is one, without a sign.
    bool AreOneOperand() const;
    // The other text as it has to stand in place of these words: in brackets where operators beside them tie closer.
    QarUnicodeString Replacing(std::size_t begin, std::size_t end, const QarUnicodeString& other) const;
    // What to write instead of these words, as it stands.
    QarZebWayOut Instead(std::size_t begin, std::size_t end, const QarUnicodeString& own) const;
    // The same for a number and its unit, which is meant as a name: 2*t for 2t
    QarZebWayOut AsProduct(std::size_t unit) const;
    // Whether all of these words, factors without signs behind "/", divide: 4a does in b/4a, as 4mm in b/4mm, but not
    // in 3/4a. Nothing where nobody knows: 1/2a and b/4 a
    std::optional<bool> DivideAsWhole(std::size_t begin, std::size_t end) const;
    // The words that are the same as the part of a text, perhaps with other blanks. Both 0 where there are none.
    std::pair<std::size_t, std::size_t> Locate(const QarUnicodeString& part) const;
    // The type of what that word names. Null when it is no name, or an unknown one.
    QarIZebType_var TypeOf(std::size_t i, QarZebMajordome& names) const;
    // The loosest operator of the whole text that stands in no bracket.
    QarZebBinding Loosest() const;

    // From one word to the last one before `end`, in one line.
    QarUnicodeString Text(std::size_t begin, std::size_t end) const;
    // The same, but for a bracket around all of it.
    QarUnicodeString WithoutBracket(std::size_t begin, std::size_t end) const;

  private:
    bool IsOpening(std::size_t i) const;
    bool IsClosing(std::size_t i) const;
    bool IsForeignOperator(std::size_t i) const;
    // As its unit, or as the factor that handbooks mean by 2x.
    bool BelongsToNumber(std::size_t i) const;

    std::u16string_view text_;
    std::vector<QarZebWord> words_;
};

// The value as it has to stand where texts are joined: 4 and 3 + 1 would give 431 without brackets.
QarUnicodeString QarZebBesideText(const QarUnicodeString& value);

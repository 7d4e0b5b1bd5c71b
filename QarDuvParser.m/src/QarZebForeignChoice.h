#pragma once

#include "QarZebWords.h"

// Choices between values, which other languages have: a > 1 ? 2 : 3, and IF(a > 1; 2; 3). Reads them as they stand;
// what is written instead is for others to tell.
class QarZebForeignChoice
{
  public:
    struct Branch {
        QarUnicodeString condition, value; // without a condition: otherwise
    };
    using Branches = std::vector<Branch>;
    // Up to the word `end`. Without branches when the words can't be read; a plain value has one, without a condition.
    struct Value {
        std::size_t end = 0;
        Branches branches;

        bool IsChoice() const { return branches.size() > 1; }
        // The same with those branches before it.
        Value Behind(const Branches& others) const;
    };

    // The words stay the caller's.
    explicit QarZebForeignChoice(const QarZebWords& words) : words_(words) {}

    // What begins with that word: a whole value, which may choose as a whole, or only a call or table in it.
    Value ReadValue(std::size_t i) const;
    Value ReadOperand(std::size_t i) const;

    // Whether it is a word without which there is no choice.
    bool IsOfChoice(std::size_t i) const { return IsCondition(i) || words_.Is(i, u"?") || EndOfOperand(i); }
    bool BeginsStatement(std::size_t i) const;
    // Whether "+=" or the like stands there.
    bool IsChange(std::size_t sign) const;
    // Where a value ends, or a part of a choice: before what joins these parts, and before the next statement.
    std::size_t EndOfPart(std::size_t begin) const;

  private:
    using Text = QarUnicodeString;

    // A value, with what may stand around it.
    struct Block {
        std::size_t begin = 0, end = 0;
        Value value;
    };

    static Branches BranchesOf(const Text& value);
    static Branches Paired(const std::vector<Text>& parts);
    static Branches Compared(const Text& subject, std::vector<Text> parts);

    bool IsCall(std::size_t i) const;
    bool IsJoint(std::size_t i) const;
    bool IsInNumber(std::size_t comma) const;
    bool IsCondition(std::size_t i) const;
    bool IsOtherwise(std::size_t i) const;
    std::size_t EndOfOperand(std::size_t i) const;
    Branches InCall(std::size_t i) const;
    Branches InTable(std::size_t i) const;
    Value ReadQuestion(std::size_t condition, std::size_t sign) const;
    Value ReadCases(std::size_t i) const;
    Value ReadIf(std::size_t i) const;
    Block ReadBlock(std::size_t i) const;

    const QarZebWords& words_;
};

#pragma once

#include "QarScriptMeasure.h"
#include "QarScriptWords.h"

// Where a text can't be read on: tells what is wrong there, and the way out. Often another word is to blame than the
// one that can't be read. What fails throws a QarScriptError with its line.
class QarScriptMistake
{
  public:
    // `heading`: the word that begins the subroutine around, if there is one.
    QarScriptMistake(const std::vector<QarScriptWord>& words, std::size_t position, std::size_t heading);

    // A word of that kind is expected here: a constant stands for any value, the end of a line for that of a statement.
    [[noreturn]] void FailWithout(QarScriptWord::Kind expected) const;
    [[noreturn]] void FailWithout(const char* expected) const;
    // The innermost block doesn't end here. `open` has the words that began it and those around, the subroutine first.
    [[noreturn]] void FailWithoutEnd(const std::vector<std::size_t>& open) const;
    // What begins here stands outside of the subroutines.
    [[noreturn]] void FailOutside(bool hasSubroutines) const;
    // For a reason that names the word here.
    [[noreturn]] void Fail(const char* reason) const;

    // Behind `For name`, for a word that needs `For Each` or isn't needed.
    [[noreturn]] void FailForIn() const;
    // Fails if the condition of a `Case` that begins here makes one value of what was meant as several, or of a
    // comparison. `selected`: where the value behind `Select Case` begins.
    void RefuseCase(std::size_t selected) const;
    // Fails if the call of something that isn't there, which was just read, is a declaration of other dialects.
    void RefuseDeclaration() const;
    // Fails if the statement here is one of another dialect. Its first word may also be a good name of a subroutine.
    void RefuseStatement() const;
    // Fails for what other dialects and languages call so.
    static void RefuseForeign(const QarUnicodeString& name, int line = 0);
    static bool IsForeign(const QarUnicodeString& name);
    // The key of the reason why there is no such value, if others have a function of that name. Else null.
    static const char* WhyUnset(const QarUnicodeString& name);

    // The words from the first one up to the end, as the script has them.
    QarUnicodeString Written(std::size_t first, std::size_t end) const;

  private:
    using Word = QarScriptWord;
    using Text = QarUnicodeString;

    const Word& Here() const { return words_[position_]; }
    const Word& Before() const { return words_[position_ - 1]; }
    const Word& Next() const { return words_[position_ + 1]; }
    int Line() const { return isAtEnd_ ? Before().line : Here().line; }
    bool EndsStatement(std::size_t position) const;
    std::size_t BeginOfStatement(std::size_t position) const;
    std::size_t BeginOfStatement() const { return BeginOfStatement(position_); }
    std::size_t EndOfStatement(std::size_t position) const;
    std::size_t EndOfArgument(std::size_t position) const;
    Word::Kind BlockOfEnd() const;

    bool IsForeignWord(std::size_t position) const;
    void RefuseForeignWords() const;

    // Those of other dialects, in QarScriptForeignStatements.cpp. A statement begins with the word `first`.
    void RefuseReturn(std::size_t first) const;
    void RefuseStatic(std::size_t first) const;
    void RefuseResume(std::size_t first) const;
    void RefuseJump(std::size_t first) const;
    void RefuseEnum(std::size_t first) const;
    void RefuseOption(std::size_t first) const;
    void RefuseCaseAlone(std::size_t first) const;
    void RefuseMid(std::size_t first) const;
    void RefuseNext(std::size_t first) const;
    void RefuseFormalArgument() const;
    void RefuseNamedArgument() const;
    void RefuseSquareBrackets() const;
    void RefuseCaseOfConstants() const;
    void RefuseCaseOfComparison(std::size_t selected) const;

    void RefuseChange() const;
    void RefuseTypeSign(std::size_t sign) const;
    void RefuseValueOfDeclaration() const;
    // Both are for a number that goes on with a unit, a decimal comma or both.
    void RefuseNumber() const;
    void RefuseUnit(std::size_t number, std::size_t unit) const;
    [[noreturn]] void FailForUnit(const QarScriptMeasure& measure, std::size_t first, std::size_t end) const;
    bool IsAssigned(std::size_t value) const;
    // The function around the argument, if it takes texts as users type them, such as Valuate or MsgBox. Else null.
    const Word* FindTakerOfText(std::size_t argument) const;
    void RefuseForeignEnds(std::size_t begin) const;
    [[noreturn]] void FailExpecting(const QarUnicodeString& expected) const;

    const std::vector<Word>& words_;
    std::size_t position_; // at the end of a line, of the first one behind its words
    const std::size_t heading_;
    const bool isAtEnd_;
};

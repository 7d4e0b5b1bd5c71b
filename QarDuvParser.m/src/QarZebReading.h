#pragma once

#include "QarZEBExpressionParseContext.h"
#include "QarZebMajordome.h"
#include "QarZebScanner.h"

#include <functional>
#include <vector>

// One run of the grammar over a text. Gives the grammar its words, keeps what it builds, and knows the lines of the
// text that the user typed.
class QarZebReading
{
  public:
    // `scanned` is the text without what stands in its comments, literals and quoted names. What the user typed begins
    // at `start`. A definition puts braces around it.
    QarZebReading(QarZEBExpressionParseContext& context, QarZebMajordome& majordome, const QarUnicodeString& text,
                  const QarUnicodeString& scanned, int start, bool isDefinition);

    // Leaves with the parse stop when the text has an error.
    void Run();

    // For the grammar

    int NextWord(QarZebCppParseType& word);
    // The context, for an action about that word.
    QarZEBExpressionParseContext& At(const QarZebCppParseType& word);
    QarZEBExpressionParseContext& Context() { return context_; }

    // As the user wrote it.
    QarUnicodeString Text(const QarZebCppParseType& word) const;
    // The text from the end of that word to the one that was read last, with line ends as blanks.
    QarUnicodeString TextBehind(const QarZebCppParseType& word) const;
    // The name under which it is declared: without back quotes.
    QarUnicodeString Name(const QarZebCppParseType& word) const;
    // The word as it stands in `scanned`. The majordome knows the quoted name for which it stands.
    QarZebParseTool Tool(const QarZebCppParseType& word) const;
    // Whether it is a name that begins with "?" or "..\" as references do.
    bool IsReference(const QarZebCppParseType& word) const;
    // What the text literal says that was read last.
    QarUnicodeString Literal() { return majordome_.GetCurrentConstant(); }

    // Runs an action of the context about that word. What it makes stays the reading's.
    template <class Made, class... Parameters, class... Arguments>
    Made* Make(const QarZebCppParseType& word, QarVar<Made> (QarZEBExpressionParseContext::*action)(Parameters...),
               const Arguments&... arguments)
    {
        return Keep((At(word).*action)(arguments...));
    }

    // Errors

    [[noreturn]] void Refuse(const QarZebCppParseType& word);
    // The last word can't stand there. Tells what could, by the kinds of words that are expected.
    [[noreturn]] void RefuseWord(const std::function<bool(int)>& isExpected);
    [[noreturn]] void RefuseDepth();

  private:
    QarIZebTerm* Keep(QarIZebTerm_var term) { return terms_.emplace_back(std::move(term)); }
    QarIZebType* Keep(QarIZebType_var type) { return types_.emplace_back(std::move(type)); }
    int LineOf(int position) const;
    bool StandsBefore(const QarZebCppParseType& word, std::u16string_view sign) const;
    [[noreturn]] void Fail(int position, const QarZebWayOut& wayOut);

    QarZEBExpressionParseContext& context_;
    QarZebMajordome& majordome_;
    const QarUnicodeString& text_;
    const QarUnicodeString& scanned_;
    QarZebScanner scanner_;
    int start_;
    int end_;                    // where the user's text ends
    std::vector<int> nextLines_; // where those behind its first one begin
    int lastWord_ = 0;           // where it begins
    bool hasBegun_ = false;
    std::vector<QarIZebTerm_var> terms_;
    std::vector<QarIZebType_var> types_;
};

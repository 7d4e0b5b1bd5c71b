/*
 * Stands between the grammar and the text: hands out words, settles kinds that depend on what
 * follows, and turns positions into lines for actions and errors. The same positions serve both
 * texts: signs and names are looked up in `scanned_`, and the user's wording is taken from
 * `text_`. Run starts the grammar, which fetches its words through NextWord; the position kept
 * there is where RefuseWord and RefuseDepth report.
 */
#include "QarZebReading.h"

#include "ExpressionGrammar.h"
#include "QarBlanks.h"
#include "QarMsgCatalog.h"
#include "QarZebMistake.h"

#include <algorithm>

QarZebReading::QarZebReading(QarZEBExpressionParseContext& context, QarZebMajordome& majordome,
                             const QarUnicodeString& text, const QarUnicodeString& scanned, int start,
                             bool isDefinition)
    : context_(context),
      majordome_(majordome),
      text_(text),
      scanned_(scanned),
      scanner_(scanned),
      start_(start),
      end_(text.GetLengthInChar())
{
    // Only saves allocations: the grammar gets pointers to the terms, not to the elements of the
    // vector, so it may grow.
    terms_.reserve(16);
    const std::u16string_view units = text.Units();
    // Collects the line starts in ascending order, which the binary search in LineOf needs.
    for (std::size_t line = start; (line = QarNextLine(units, line)) != units.npos;)
        nextLines_.push_back(static_cast<int>(line));
    // The user's text ends at the last brace, which belongs to the definition. Without a brace,
    // rfind gives npos and the minimum is the length of the text.
    if (isDefinition) end_ = static_cast<int>(std::min(scanned.Units().rfind(u'}'), units.size()));
}

void QarZebReading::Run() { expression_parse(*this); }

int QarZebReading::NextWord(QarZebCppParseType& word)
{
    int kind = scanner_.NextWord(word);
    lastWord_ = word.position;
    // The scanner tells only of plain names what these signs make of them.
    if (kind == ASSIGNED_NAME && (StandsBefore(word, u"==") || StandsBefore(word, u"=>"))) kind = RELATIVE_NAME;
    if (kind == RELATIVE_NAME && StandsBefore(word, u"[")) kind = LIST_NAME;
    // Only the first word tells what kind of text it is, as "#ExpEd" does.
    const bool isModeWord = kind >= FORMULA_MODE && kind <= DICTIONARY_MODE;
    // The exchange runs only for mode words, so other words don't set the flag. The first mode
    // word keeps its kind, and a later one becomes EXPRESSION_UNDEF.
    return isModeWord && std::exchange(hasBegun_, true) ? EXPRESSION_UNDEF : kind;
}

bool QarZebReading::StandsBefore(const QarZebCppParseType& word, std::u16string_view sign) const
{
    const std::u16string_view behind = scanned_.Units().substr(word.position + word.length);
    // Skips blanks, but not line ends. When nothing else follows, the search gives npos, and the
    // minimum keeps substr within range, so that the answer is false.
    return behind.substr(std::min(behind.find_first_not_of(u' '), behind.size())).starts_with(sign);
}

bool QarZebReading::IsReference(const QarZebCppParseType& word) const
{
    const std::u16string_view written = scanned_.Units().substr(word.position, word.length);
    return written.starts_with(u'?') || written.starts_with(u"..\\");
}

// Errors

void QarZebReading::Fail(int position, const QarZebWayOut& wayOut)
{
    // The place is set first, so that the context has it when it raises the error.
    context_.SetPlace(LineOf(position), position);
    context_.Error(wayOut);
}

void QarZebReading::RefuseWord(const std::function<bool(int)>& isExpected)
{
    const QarZebMistake mistake =
        QarZebMistake::Find({majordome_, text_, scanned_, start_, end_, lastWord_, isExpected, context_.Expected()});
    Fail(mistake.position, mistake.wayOut);
}

void QarZebReading::Refuse(const QarZebCppParseType& word)
{
    const QarUnicodeString shown = QarGetNlsString("QarZebErrors", "Word", {Text(word)});
    Fail(word.position, QarGetNlsString("QarZebErrors", "NearToken", {"syntax error", shown}));
}

void QarZebReading::RefuseDepth() { Fail(lastWord_, QarGetNlsString("QarZebErrors", "StackOverflow")); }

// Words

QarUnicodeString QarZebReading::Text(const QarZebCppParseType& word) const
{
    return QarUnicodeString(text_.Units().substr(word.position, word.length));
}

QarUnicodeString QarZebReading::TextBehind(const QarZebCppParseType& word) const
{
    // The word read last may be the closing brace of a definition or lie behind it, so the end is
    // held to that of the user's text.
    const int begin = word.position + word.length, end = std::min(lastWord_, end_);
    return QarInOneLine(QarUnicodeString(text_.Units().substr(begin, end - begin))).Strip(1, ' ');
}

QarUnicodeString QarZebReading::Name(const QarZebCppParseType& word) const
{
    QarUnicodeString name;
    majordome_.DecodeParameterName(Tool(word).name, word.position, name);
    return name;
}

QarZebParseTool QarZebReading::Tool(const QarZebCppParseType& word) const
{
    return QarZebParseTool(QarUnicodeString(scanned_.Units().substr(word.position, word.length)), word.position);
}

QarZEBExpressionParseContext& QarZebReading::At(const QarZebCppParseType& word)
{
    // Sets the place before the caller runs an action, so the context is to be fetched anew for
    // each word.
    context_.SetPlace(LineOf(word.position), word.position);
    return context_;
}

int QarZebReading::LineOf(int position) const
{
    // What stands before the user's text has no line of its own and gives 0.
    if (position < start_) return 0;
    return static_cast<int>(std::ranges::upper_bound(nextLines_, position) - nextLines_.begin()) + 1;
}

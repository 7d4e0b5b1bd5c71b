#include "QarZebReading.h"

#include "ExpressionGrammar.h"
#include "QarMsgCatalog.h"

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
    terms_.reserve(16);
    const std::u16string_view units = text.Units();
    for (std::size_t i = units.find(u'\n', start); i != units.npos; i = units.find(u'\n', i + 1))
        lineEnds_.push_back(static_cast<int>(i));
    if (isDefinition) end_ = static_cast<int>(std::min(scanned.Units().rfind(u'}'), units.size()));
}

void QarZebReading::Run() { expression_parse(*this); }

int QarZebReading::NextWord(QarZebCppParseType& word)
{
    kind_ = scanner_.NextWord(word);
    wordBefore_ = std::exchange(word_, word);
    // One text holds one unit.
    const bool isModeWord = kind_ >= FORMULA_MODE && kind_ <= DICTIONARY_MODE;
    return isModeWord && std::exchange(hasBegun_, true) ? EXPRESSION_UNDEF : kind_;
}

// Errors

namespace
{
// What is missing where the grammar would take a word of the kind. The first one that fits is told.
constexpr struct {
    int kind;
    const char *message, *words;
} missing[] = {
    {RELATIVE_NAME, "ValueExpected", ""}, // begins nothing but values
    {INSIDE, "WordExpected", "\"inside\" or \"while\""},
    {THEN, "WordExpected", "\"then\""},
    {'(', "WordExpected", "\"(\""},
    {',', "WordExpected", "\",\" or \")\""},
    {')', "WordExpected", "\")\""},
    {']', "WordExpected", "\"]\""},
    {SET, "StatementExpected", ""},
    {'+', "OperatorExpected", ""},
    {NAME, "NameExpected", ""},
    {INTEGER_NUMBER, "ConstantExpected", ""},
    {'=', "WordExpected", "\"=\""},
    {MEMBER, "WordExpected", "\".\""},
};
} // namespace

void QarZebReading::RefuseWord(const std::function<bool(int)>& isExpected)
{
    const bool isAtEnd = word_.position >= end_, isDefinition = end_ < text_.GetLengthInChar();
    // A definition ends with its own brace, not with one that the user typed.
    if (isDefinition && isExpected(EXPRESSION_EOF)) Refuse(wordBefore_);
    if (isAtEnd && isExpected(RBRACE)) Fail(word_, "WordExpected", "\"}\"");
    RefuseUsualMistakes(isExpected('+'));
    for (const auto& row : missing)
        if (isExpected(row.kind)) Fail(word_, row.message, row.words);
    Refuse(word_);
}

void QarZebReading::RefuseUsualMistakes(bool isOperatorExpected)
{
    QarZebCppParseType both = wordBefore_;
    both.length = word_.position + word_.length - both.position;
    for (const QarZebCppParseType& word : {both, wordBefore_, word_}) At(word).RefuseForeignWord(Text(word));
    if (kind_ == ASSIGNED_NAME || kind_ == '=') Fail(word_, "AssignmentRefused");
    if (!isOperatorExpected) return;
    if (kind_ == ',') Fail(word_, "CommaRefused");
    if (kind_ == NAME && Text(word_)[0] != QarZeb::encadreKanji_) Fail(word_, "BackQuotesMissing");
}

void QarZebReading::Refuse(const QarZebCppParseType& word) { Fail(word, "NearToken", "syntax error"); }
void QarZebReading::RefuseDepth() { Fail(word_, "StackOverflow"); }

void QarZebReading::Fail(const QarZebCppParseType& word, const char* message, const char* detail)
{
    const bool isAtEnd = word.position >= end_;
    // The end is on the line of the last word.
    context_.SetLine(isAtEnd ? std::max(LineOf(wordBefore_.position), 1) : LineOf(word.position));
    QarUnicodeString shown = isAtEnd ? QarGetNlsString("QarZebErrors", "EndOfText") : Text(word);
    const bool isQuoted = isAtEnd || shown[0] == '"';
    if (!isQuoted) shown = QarGetNlsString("QarZebErrors", "Word", {shown});
    context_.Error(QarGetNlsString("QarZebErrors", message, {detail, shown}));
}

// Words

QarUnicodeString QarZebReading::Text(const QarZebCppParseType& word) const
{
    return QarUnicodeString(text_.Units().substr(word.position, word.length));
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
    context_.SetLine(LineOf(word.position));
    return context_;
}

int QarZebReading::LineOf(int position) const
{
    if (position < start_) return 0;
    return static_cast<int>(std::ranges::lower_bound(lineEnds_, position) - lineEnds_.begin()) + 1;
}

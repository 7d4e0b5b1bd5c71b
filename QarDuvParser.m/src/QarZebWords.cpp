#include "QarZebWords.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIZebUnit.h"
#include "QarNameForms.h"
#include "QarTypeRegistry.h"
#include "QarZebScanner.h"

#include <algorithm>
#include <unicode/uchar.h>

bool QarZebBeginsLine(std::u16string_view text, const QarZebWord& before, const QarZebWord& word)
{
    return QarLastLine(text.substr(before.position, word.position - before.position)) > 1;
}

static bool IsOfPath(std::u16string_view text, std::size_t i)
{
    const bool isNumbered = text[i] == u'.' && i + 1 < text.size() && QarIsDigit(text[i + 1]);
    return QarIsOfWord(text[i]) || text[i] == u'\\' || isNumbered;
}

std::size_t QarZebBeginOfPath(std::u16string_view text, std::size_t place)
{
    while (place > 0 && IsOfPath(text, place - 1)) --place;
    return place;
}

std::size_t QarZebEndOfPath(std::u16string_view text, std::size_t place)
{
    while (place < text.size() && IsOfPath(text, place)) ++place;
    return place;
}

QarZebWords::QarZebWords(const QarUnicodeString& text) : text_(text.Units()), words_(First)
{
    QarZebScanner scanner(text);
    QarZebCppParseType word;
    while (const int kind = scanner.NextWord(word)) words_.push_back({kind, word.position, word.length});
    words_.resize(words_.size() + 2, {0, static_cast<int>(text_.size()), 0});
}

std::size_t QarZebWords::At(int position) const
{
    const auto words = std::ranges::subrange(words_.begin() + First, words_.end() - 2);
    return std::ranges::lower_bound(words, position, {}, &QarZebWord::position) - words_.begin();
}

bool QarZebWords::Is(std::size_t i, std::u16string_view smallLetters) const
{
    const auto isSame = [](char16_t c, char16_t small) { return u_foldCase(c, 0) == static_cast<UChar32>(small); };
    return std::ranges::equal(text_.substr(words_[i].position, words_[i].length), smallLetters, isSame);
}

bool QarZebWords::IsOfKind(std::size_t i, std::initializer_list<int> kinds) const
{
    return std::ranges::find(kinds, words_[i].kind) != kinds.end();
}

bool QarZebWords::IsOpening(std::size_t i) const { return IsOfKind(i, {'(', '[', LBRACE}); }
bool QarZebWords::IsClosing(std::size_t i) const { return IsOfKind(i, {')', ']', RBRACE}); }
bool QarZebWords::IsUnit(std::size_t i) const
{
    if (words_[i].kind != NAME || !IsOfKind(i - 1, {INTEGER_NUMBER, REAL_NUMBER}) || BeginsLine(i)) return false;
    const bool isBeforeOperand =
        IsOfKind(i + 1, {NAME, PATH_NAME, RELATIVE_NAME, INTEGER_NUMBER, REAL_NUMBER, '('}) && !BeginsLine(i + 1);
    return !(Is(i, u"%") && isBeforeOperand) && QarTypeRegistry::Get().FindUnit(Text(i, i + 1));
}

bool QarZebWords::BeginsLine(std::size_t i) const { return QarZebBeginsLine(text_, words_[i - 1], words_[i]); }

bool QarZebWords::BeginsOperand(std::size_t i) const
{
    return IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME, OBJECT_NAME, RELATIVE_OBJECT_NAME, LIST_NAME, FUNCTION_NAME,
                        ASSIGNED_NAME, STRING, BOOLEAN, INTEGER_NUMBER, REAL_NUMBER, '(', '-'});
}

bool QarZebWords::EndsOperand(std::size_t i) const
{
    return IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME, STRING, BOOLEAN, INTEGER_NUMBER, REAL_NUMBER, ')', ']'});
}

std::size_t QarZebWords::EndOfBracket(std::size_t i) const
{
    int open = 0;
    do {
        open += IsOpening(i) - IsClosing(i);
    } while (++i < End() && open > 0);
    return i;
}

std::size_t QarZebWords::EndOfOperand(std::size_t i) const
{
    for (;; ++i) {
        while (words_[i].kind == '-' || Is(i, u"!") || Is(i, u"not")) ++i;
        if (IsOfKind(i, {FUNCTION_NAME, LIST_NAME})) ++i;
        i = IsOpening(i) ? EndOfBracket(i) : std::min(i + 1, End());
        if (IsUnit(i)) ++i;
        if (!IsOfKind(i, {MEMBER, POWER}) && !Is(i, u"^")) return i;
    }
}

std::size_t QarZebWords::EndOfOperator(std::size_t i) const
{
    constexpr std::u16string_view foreign = u"&|!%\\"; // && and != are two words
    const std::size_t first = i;
    while (IsOfKind(i, {'+', '-', '*', '/', '<', '>', '=', EQUAL, NOT_EQUAL, LESS_EQUAL, GREATER_EQUAL, AND, OR}) ||
           (words_[i].length == 1 && foreign.find(text_[words_[i].position]) != foreign.npos))
        ++i;
    return i == first && (Is(i, u"mod") || Is(i, u"div")) ? i + 1 : i;
}

std::size_t QarZebWords::EndOfValue(std::size_t i) const
{
    while (BeginsOperand(i)) {
        const std::size_t end = EndOfOperand(i);
        i = EndOfOperator(end);
        if (i == end) break;
    }
    return i;
}

std::size_t QarZebWords::BeginOfProduct(std::size_t end) const
{
    for (std::size_t i = end - 1;; i -= 2) {
        if (IsUnit(i)) --i;
        for (int closed = IsClosing(i); closed && i > First; closed += IsClosing(i) - IsOpening(i)) --i;
        if (IsOpening(i) && IsOfKind(i - 1, {FUNCTION_NAME, LIST_NAME})) --i;
        if (!IsOfKind(i - 1, {MEMBER, POWER, '*', '/'})) return i;
    }
}

QarUnicodeString QarZebWords::Text(std::size_t begin, std::size_t end) const
{
    if (begin >= end) return {};
    const int first = words_[begin].position, behind = words_[end - 1].position + words_[end - 1].length;
    return QarInOneLine(QarUnicodeString(text_.substr(first, behind - first)));
}

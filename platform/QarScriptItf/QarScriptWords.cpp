#include "QarScriptWords.h"

#include "QarScriptError.h"
#include "QarScriptValues.h"

#include <algorithm>
#include <unicode/uchar.h>
#include <unordered_map>

namespace
{
using Word = QarScriptWord;

const std::unordered_map<QarUnicodeString, Word::Kind> keywords = {
    {"and", Word::And},       {"as", Word::As},
    {"byref", Word::ByRef},   {"byval", Word::ByVal},
    {"call", Word::Call},     {"dim", Word::Dim},
    {"do", Word::Do},         {"each", Word::Each},
    {"else", Word::Else},     {"elseif", Word::ElseIf},
    {"end", Word::End},       {"exit", Word::Exit},
    {"for", Word::For},       {"function", Word::Function},
    {"if", Word::If},         {"in", Word::In},
    {"is", Word::Is},         {"let", Word::Let},
    {"loop", Word::Loop},     {"mod", Word::Mod},
    {"next", Word::Next},     {"not", Word::Not},
    {"or", Word::Or},         {"set", Word::Set},
    {"sub", Word::Sub},       {"then", Word::Then},
    {"to", Word::To},         {"until", Word::Until},
    {"wend", Word::Wend},     {"while", Word::While},
    {"xor", Word::Xor},       {"class", Word::LeftOut},
    {"redim", Word::LeftOut}, {"select", Word::LeftOut},
    {"with", Word::LeftOut},
};

const std::unordered_map<QarUnicodeString, any> namedConstants = {
    {"true", true},
    {"false", false},
    {"empty", any()},
    {"null", any::Null()},
    {"nothing", static_cast<QarBaseDispatch*>(nullptr)},
};

// A sign comes after those that it begins with.
constexpr struct {
    std::u16string_view text;
    Word::Kind kind;
} signs[] = {
    {u"<>", Word::Unequal}, {u"<=", Word::LessEqual}, {u">=", Word::GreaterEqual}, {u"<", Word::Less},
    {u">", Word::Greater},  {u"=", Word::Equal},      {u":", Word::Colon},         {u",", Word::Comma},
    {u".", Word::Dot},      {u"(", Word::Open},       {u")", Word::Close},         {u"+", Word::Plus},
    {u"-", Word::Minus},    {u"*", Word::Times},      {u"/", Word::Divide},        {u"\\", Word::DivideInteger},
    {u"^", Word::Power},    {u"&", Word::Join},
};

bool IsBlank(char16_t unit) { return unit == u' ' || unit == u'\t' || unit == u'\u00a0' || unit == u'\ufeff'; }
bool IsLineEnd(char16_t unit) { return unit == u'\n' || unit == u'\r'; }
bool IsDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }
bool BeginsName(char16_t unit) { return u_hasBinaryProperty(unit, UCHAR_XID_START); }
bool ContinuesName(char16_t unit) { return u_hasBinaryProperty(unit, UCHAR_XID_CONTINUE); }

class Reader
{
  public:
    explicit Reader(const QarUnicodeString& text) : text_(text), rest_(text_.Units()) {}

    std::vector<Word> Read()
    {
        while (SkipBlanks(), !rest_.empty()) ReadWord();
        Add(Word::TextEnd, 0);
        return std::move(words_);
    }

  private:
    char16_t At(std::size_t position) const { return position < rest_.size() ? rest_[position] : u'\0'; }
    template <class Test>
    std::size_t Find(Test test, std::size_t from = 0) const
    {
        return std::find_if(rest_.begin() + std::min(from, rest_.size()), rest_.end(), test) - rest_.begin();
    }

    Word& Add(Word::Kind kind, std::size_t length)
    {
        words_.push_back({kind, line_, QarUnicodeString(rest_.substr(0, length)), {}});
        rest_.remove_prefix(length);
        return words_.back();
    }

    [[noreturn]] void Fail(std::size_t length) const
    {
        QarScriptError::Fail("Syntax", {QarUnicodeString(rest_.substr(0, length))}, line_);
    }

    void SkipBlanks()
    {
        for (;;) {
            const std::size_t blanks = Find([](char16_t unit) { return !IsBlank(unit); });
            rest_.remove_prefix(blanks);
            if (At(0) == u'\'') SkipComment();
            if (!blanks || !SkipContinuation()) return;
        }
    }

    void SkipComment() { rest_.remove_prefix(Find(IsLineEnd)); }

    // Behind a blank.
    bool SkipContinuation()
    {
        if (At(0) != u'_') return false;
        const std::size_t end = Find([](char16_t unit) { return !IsBlank(unit); }, 1);
        if (end < rest_.size() && !IsLineEnd(rest_[end])) return false;
        rest_.remove_prefix(end);
        SkipLineEnd();
        return true;
    }

    void SkipLineEnd()
    {
        if (rest_.empty()) return;
        rest_.remove_prefix(At(0) == u'\r' && At(1) == u'\n' ? 2 : 1);
        ++line_;
    }

    void ReadWord()
    {
        const char16_t first = At(0);
        if (IsLineEnd(first)) {
            Add(Word::LineEnd, 0);
            SkipLineEnd();
        } else if (first == u'"')
            ReadText();
        else if (IsDigit(first) || (first == u'.' && IsDigit(At(1))))
            ReadNumber();
        else if (BeginsName(first))
            ReadName();
        else
            ReadSign();
    }

    void ReadText()
    {
        std::u16string units;
        std::size_t end = 1;
        for (;; ++end) {
            if (end >= rest_.size() || IsLineEnd(rest_[end])) Fail(end);
            if (rest_[end] == u'"' && At(++end) != u'"') break;
            units += rest_[end];
        }
        Add(Word::Constant, end).value = QarUnicodeString(units);
    }

    void ReadNumber()
    {
        const auto isNoDigit = [](char16_t unit) { return !IsDigit(unit); };
        std::size_t end = Find(isNoDigit);
        if (At(end) == u'.') end = Find(isNoDigit, end + 1);
        if (At(end) == u'e' || At(end) == u'E') {
            const std::size_t digits = end + (At(end + 1) == u'+' || At(end + 1) == u'-' ? 2 : 1);
            if (IsDigit(At(digits))) end = Find(isNoDigit, digits);
        }
        const any text(QarUnicodeString(rest_.substr(0, end)));
        double real = 0;
        if (FAILED(ReadVariant(*text, real))) Fail(end);
        const bool hasOnlyDigits = Find(isNoDigit) == end;
        Add(Word::Constant, end).value = hasOnlyDigits ? QarScriptNumber(real) : any(real);
    }

    void ReadName()
    {
        const std::size_t end = Find([](char16_t unit) { return !ContinuesName(unit); });
        QarUnicodeString name(rest_.substr(0, end));
        name.ToLower();
        const bool isMember = !words_.empty() && words_.back().kind == Word::Dot;
        if (name == "rem" && !isMember) return SkipComment();

        Word& word = Add(Word::Name, end);
        word.name = name;
        if (isMember) return;
        if (const auto keyword = keywords.find(name); keyword != keywords.end()) word.kind = keyword->second;
        if (const auto constant = namedConstants.find(name); constant != namedConstants.end()) {
            word.kind = Word::Constant;
            word.value = constant->second;
        }
    }

    void ReadSign()
    {
        for (const auto& [text, kind] : signs)
            if (rest_.starts_with(text)) {
                Add(kind, text.size());
                return;
            }
        Fail(1);
    }

    const QarUnicodeString text_;
    std::u16string_view rest_;
    int line_ = 1;
    std::vector<Word> words_;
};
} // namespace

std::vector<QarScriptWord> QarReadScriptWords(const QarUnicodeString& text) { return Reader(text).Read(); }

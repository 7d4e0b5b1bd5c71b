/*
 * Cuts the text of a script into words for whoever parses it, and answers questions about where
 * statements, blocks and subroutines begin and end. The reader looks at the front of the remaining
 * text, lets the first character decide what kind of word comes, and takes that word off, counting
 * lines as it goes. Line ends stay as words because they end statements. The functions behind it
 * need only the kinds of neighbouring words and rely on the end of the text being the last one.
 */
#include "QarScriptWords.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarScriptError.h"
#include "QarScriptValues.h"
#include "QarUserStop.h"

#include <algorithm>
#include <span>
#include <unicode/uchar.h>
#include <unicode/utf16.h>
#include <unordered_map>

namespace
{
using Word = QarScriptWord;

struct Spelling {
    std::u16string_view text;
    Word::Kind kind;
};

constexpr Spelling keywords[] = {
    {u"And", Word::And},       {u"As", Word::As},
    {u"ByRef", Word::ByRef},   {u"ByVal", Word::ByVal},
    {u"Call", Word::Call},     {u"Dim", Word::Dim},
    {u"Do", Word::Do},         {u"Each", Word::Each},
    {u"Else", Word::Else},     {u"ElseIf", Word::ElseIf},
    {u"End", Word::End},       {u"Exit", Word::Exit},
    {u"For", Word::For},       {u"Function", Word::Function},
    {u"If", Word::If},         {u"In", Word::In},
    {u"Is", Word::Is},         {u"Let", Word::Let},
    {u"Loop", Word::Loop},     {u"Mod", Word::Mod},
    {u"Next", Word::Next},     {u"Not", Word::Not},
    {u"Or", Word::Or},         {u"Set", Word::Set},
    {u"Sub", Word::Sub},       {u"Then", Word::Then},
    {u"To", Word::To},         {u"Until", Word::Until},
    {u"Wend", Word::Wend},     {u"While", Word::While},
    {u"Xor", Word::Xor},       {u"ReDim", Word::ReDim},
    {u"Select", Word::Select}, {u"With", Word::With},
    {u"Class", Word::LeftOut},
};

// By their small letters.
const std::unordered_map<QarUnicodeString, Word::Kind> keywordKinds = [] {
    // The names that are looked up here are in small letters already, so the keys have to be as
    // well.
    std::unordered_map<QarUnicodeString, Word::Kind> kinds;
    for (const auto& [text, kind] : keywords) {
        QarUnicodeString name(text);
        name.ToLower();
        kinds[name] = kind;
    }
    return kinds;
}();

const std::unordered_map<QarUnicodeString, any> namedConstants = {
    {"true", true},
    {"false", false},
    {"empty", any()},
    {"null", any::Null()},
    {"nothing", static_cast<QarBaseDispatch*>(nullptr)},
};

// A sign comes after those that begin with it.
constexpr Spelling signs[] = {
    {u"==", Word::LeftOut},       {u"!=", Word::LeftOut}, {u"&&", Word::LeftOut},   {u"||", Word::LeftOut},
    {u"+=", Word::LeftOut},       {u"-=", Word::LeftOut}, {u"++", Word::LeftOut},   {u"**", Word::LeftOut},
    {u"//", Word::LeftOut},       {u"<>", Word::Unequal}, {u"<=", Word::LessEqual}, {u">=", Word::GreaterEqual},
    {u"<", Word::Less},           {u">", Word::Greater},  {u"=", Word::Equal},      {u":", Word::Colon},
    {u",", Word::Comma},          {u".", Word::Dot},      {u"(", Word::Open},       {u")", Word::Close},
    {u"+", Word::Plus},           {u"-", Word::Minus},    {u"*", Word::Times},      {u"/", Word::Divide},
    {u"\\", Word::DivideInteger}, {u"^", Word::Power},    {u"&", Word::Join},
};

// People take some of the letters that modify others, such as U+02BC, for the quote that begins a comment. Others count
// as letters, but can't be seen.
bool IsSeen(char16_t unit) { return !u_hasBinaryProperty(unit, UCHAR_DEFAULT_IGNORABLE_CODE_POINT); }
// Looks at single UTF-16 units, so a letter that takes two of them begins no name.
bool BeginsName(char16_t unit)
{
    return u_hasBinaryProperty(unit, UCHAR_XID_START) && u_charType(unit) != U_MODIFIER_LETTER && IsSeen(unit);
}
bool ContinuesName(char16_t unit) { return u_hasBinaryProperty(unit, UCHAR_XID_CONTINUE) && IsSeen(unit); }

class Reader
{
  public:
    explicit Reader(const QarUnicodeString& text) : text_(text), rest_(text_.Units()) {}

    std::vector<Word> Read()
    {
        // Blanks are skipped before the test, so that blanks or a comment at the end don't lead to
        // a word.
        while (SkipBlanks(), !rest_.empty()) {
            // Asked before each word, so that the user can stop the reading of a long text.
            QarUserStop::Obey();
            ReadWord();
        }
        // Has no length, and is added for an empty text too. Those who look one word ahead of
        // another word depend on it.
        Add(Word::TextEnd, 0);
        return std::move(words_);
    }

  private:
    // Gives 0 behind the end, so that looking ahead needs no check of the length.
    char16_t At(std::size_t position) const { return position < rest_.size() ? rest_[position] : u'\0'; }
    template <class Test>
    std::size_t Find(Test test, std::size_t from = 0) const
    {
        return std::find_if(rest_.begin() + std::min(from, rest_.size()), rest_.end(), test) - rest_.begin();
    }

    Word& Add(Word::Kind kind, std::size_t length)
    {
        // The unit before the rest is still there, since rest_ is a view into text_. Only at the
        // very beginning there is none to look at.
        const bool isApart = rest_.data() != text_.Units().data() && QarIsBlankOrLineEnd(rest_.data()[-1]);
        words_.push_back({kind, line_, QarUnicodeString(rest_.substr(0, length)), {}, {}, isApart});
        rest_.remove_prefix(length);
        // The reference holds until the next word is added, which may move them all.
        return words_.back();
    }

    [[noreturn]] void Fail(const char* reason, std::size_t length) const
    {
        QarScriptError::Fail(reason, {QarUnicodeString(rest_.substr(0, length))}, line_);
    }

    void SkipBlanks()
    {
        // Goes round again after a continued line, as the next one may begin with blanks or be
        // continued itself.
        for (;;) {
            const std::size_t blanks = Find([](char16_t unit) { return !QarIsBlank(unit); });
            rest_.remove_prefix(blanks);
            if (At(0) == u'\'') SkipComment();
            // Without a blank before it, an underscore continues no line. Behind a comment stands
            // a line end or nothing, so that leads out too.
            if (!blanks || !SkipContinuation()) return;
        }
    }

    void SkipComment() { rest_.remove_prefix(Find(QarIsLineEnd)); }

    // Behind a blank.
    bool SkipContinuation()
    {
        if (At(0) != u'_') return false;
        // Only blanks may follow the underscore up to the line end. Else nothing is taken, and the
        // underscore is read as a word.
        const std::size_t end = Find([](char16_t unit) { return !QarIsBlank(unit); }, 1);
        if (end < rest_.size() && !QarIsLineEnd(rest_[end])) return false;
        rest_.remove_prefix(end);
        SkipLineEnd();
        return true;
    }

    void SkipLineEnd()
    {
        if (rest_.empty()) return;
        rest_.remove_prefix(QarNextLine(rest_));
        // Continued lines are counted here as well, so that errors behind them name the right
        // line.
        ++line_;
    }

    void ReadWord()
    {
        const char16_t first = At(0);
        if (QarIsLineEnd(first)) {
            // Added before the line is counted, so the word belongs to the line that it ends.
            Add(Word::LineEnd, 0);
            SkipLineEnd();
        } else if (first == u'"')
            ReadText();
        else if (QarIsDigit(first) || (first == u'.' && QarIsDigit(At(1))))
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
            // A text can't go on in the next line. The error shows what stands from the opening
            // quote to the end of this line.
            if (end >= rest_.size() || QarIsLineEnd(rest_[end])) Fail("TextNotClosed", end);
            // Two quotes stand for one. In "a""b" the quote at 2 is followed by one at 3, which is
            // added, and the quote at 5 is followed by none, so the text is a"b and end is 6,
            // behind the closing quote.
            if (rest_[end] == u'"' && At(++end) != u'"') break;
            units += rest_[end];
        }
        Add(Word::Constant, end).value = QarUnicodeString(units);
    }

    void ReadNumber()
    {
        const auto isNoDigit = [](char16_t unit) { return !QarIsDigit(unit); };
        // This is 0 for a number such as .5, which begins with its point.
        std::size_t end = Find(isNoDigit);
        if (At(end) == u'.') end = Find(isNoDigit, end + 1);
        if (At(end) == u'e' || At(end) == u'E') {
            // In 2e+5 the e is at 1 and the digits begin at 3. Without a digit there, as in 2e,
            // the number ends before the e, which then begins a name.
            const std::size_t digits = end + (At(end + 1) == u'+' || At(end + 1) == u'-' ? 2 : 1);
            if (QarIsDigit(At(digits))) end = Find(isNoDigit, digits);
        }
        const any text(QarUnicodeString(rest_.substr(0, end)));
        double real = 0;
        if (FAILED(ReadVariant(*text, real))) Fail("NumberTooLarge", end);
        const bool hasOnlyDigits = Find(isNoDigit) == end;
        const bool isReal = At(end) == u'#'; // 2# is 2.0
        // 3 becomes an integer and 3000000000 a real, as it doesn't fit. 3.0, 3e0 and 3# are real
        // because of how they are written. The # belongs to the word, but not to the text that was
        // converted.
        Add(Word::Constant, end + isReal).value = hasOnlyDigits && !isReal ? QarScriptNumber(real) : any(real);
    }

    void ReadName()
    {
        const std::size_t end = Find([](char16_t unit) { return !ContinuesName(unit); });
        // Composed, so that a letter with a separate accent gives the same name as the single
        // letter. The length still counts the units as written.
        QarUnicodeString name = QarUnicodeString(rest_.substr(0, end)).Composed();
        name.ToLower();
        // Has to be asked before the word is added, since it looks at the last one. Behind a dot,
        // words such as End or Rem are plain names of members.
        const bool isMember = !words_.empty() && words_.back().kind == Word::Dot;
        if (name == "rem" && !isMember) return SkipComment();

        Word& word = Add(Word::Name, end);
        word.name = name;
        if (isMember) return;
        if (const auto keyword = keywordKinds.find(name); keyword != keywordKinds.end()) word.kind = keyword->second;
        if (const auto constant = namedConstants.find(name); constant != namedConstants.end()) {
            word.kind = Word::Constant;
            word.value = constant->second;
        }
    }

    void ReadSign()
    {
        // The first sign that fits is taken, so the order of the table decides: <= is found before
        // <.
        const auto* sign =
            std::ranges::find_if(signs, [&](const Spelling& each) { return rest_.starts_with(each.text); });
        // Unknown characters become words instead of errors here. A surrogate pair is taken as a
        // whole, so that no half of a character is left.
        if (sign == std::end(signs))
            Add(Word::LeftOut, U16_IS_LEAD(At(0)) && U16_IS_TRAIL(At(1)) ? 2 : 1);
        else
            Add(sign->kind, sign->text.size());
    }

    // Has to stand before rest_, which the constructor sets to a view into this copy.
    const QarUnicodeString text_;
    std::u16string_view rest_;
    int line_ = 1;
    std::vector<Word> words_;
};
} // namespace

std::vector<QarScriptWord> QarReadScriptWords(const QarUnicodeString& text) { return Reader(text).Read(); }

bool QarEndsScriptBlock(Word::Kind word)
{
    // Sub and Function are among them because a block without its end stops at the next
    // subroutine.
    constexpr Word::Kind ends[] = {Word::End,  Word::Else, Word::ElseIf,   Word::Next,   Word::Wend,
                                   Word::Loop, Word::Sub,  Word::Function, Word::TextEnd};
    return std::ranges::count(ends, word);
}

bool QarEndsScriptStatement(Word::Kind word)
{
    return word == Word::Colon || word == Word::LineEnd || QarEndsScriptBlock(word);
}

bool QarBeginsScriptStatement(const std::vector<Word>& words, std::size_t position)
{
    // Then and Else count because a statement may follow them in the same line.
    constexpr Word::Kind before[] = {Word::LineEnd, Word::Colon, Word::Then, Word::Else};
    return position == 0 || std::ranges::count(before, words[position - 1].kind);
}

bool QarEndsScriptSubroutine(const std::vector<Word>& words, std::size_t position)
{
    const Word::Kind word = words[position].kind;
    // There is a word behind End, as the last one is the end of the text. Exit Sub only leaves the
    // subroutine, so that Sub is no end.
    return word == Word::TextEnd || (word == Word::End && QarIsScriptSubroutine(words[position + 1].kind)) ||
           (QarIsScriptSubroutine(word) && words[position - 1].kind != Word::Exit);
}

QarUnicodeString QarShowScriptWord(Word::Kind kind)
{
    for (const std::span<const Spelling> spellings : {std::span<const Spelling>(keywords), {signs}})
        if (const auto found = std::ranges::find(spellings, kind, &Spelling::kind); found != spellings.end())
            return QarUnicodeString(found->text);
    // Names, constants and ends have no fixed spelling, so they give an empty text.
    return {};
}

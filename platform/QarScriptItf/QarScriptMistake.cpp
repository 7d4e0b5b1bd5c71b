#include "QarScriptMistake.h"

#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarScriptError.h"
#include "QarScriptValues.h"
#include "QarTypeRegistry.h"
#include "QarZebFindMeant.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace
{
using Word = QarScriptWord;
using Text = QarUnicodeString;

// In small letters, with what to write instead. Null when there is nothing like it.
constexpr struct {
    std::u16string_view foreign;
    const char* own;
} foreignWords[] = {
    {u"==", "="},         {u"!=", "<>"},          {u"&&", "And"},         {u"||", "Or"},
    {u"|", "Or"},         {u"!", "Not"},          {u"%", "Mod"},          {u"**", "^"},
    {u"//", "'"},         {u"+=", "x = x + 1"},   {u"-=", "x = x - 1"},   {u"++", "x = x + 1"},
    {u"elif", "ElseIf"},  {u"elsif", "ElseIf"},   {u"endif", "End If"},   {u"foreach", "For Each"},
    {u"select", "If"},    {u"const", "x = 1"},    {u"break", "Exit For"}, {u"return", "Exit Sub"},
    {u"print", "MsgBox"}, {u"debug", "MsgBox"},   {u"sqrt", "Sqr"},       {u"cint", "CLng"},
    {u"csng", "CDbl"},    {u"val", "CDbl"},       {u"str", "CStr"},       {u"on", nullptr},
    {u"goto", nullptr},   {u"continue", nullptr}, {u"new", nullptr},      {u"class", nullptr},
    {u"redim", nullptr},  {u"public", nullptr},   {u"private", nullptr},  {u"static", nullptr},
};

const auto* FindForeign(Text name)
{
    name.ToLower();
    const auto* found =
        std::ranges::find_if(foreignWords, [&](const auto& word) { return word.foreign == name.Units(); });
    return found == std::end(foreignWords) ? nullptr : found;
}

bool IsSubroutine(Word::Kind word) { return word == Word::Sub || word == Word::Function; }
bool IsLoop(Word::Kind word) { return word == Word::For || word == Word::Do || word == Word::While; }
bool EndsLine(Word::Kind word) { return word == Word::LineEnd || word == Word::TextEnd; }
bool EndsStatement(Word::Kind word) { return EndsLine(word) || word == Word::Colon || word == Word::Else; }
bool EndsValue(Word::Kind word) { return word == Word::Constant || word == Word::Name || word == Word::Close; }
// Other dialects have them.
bool DeclaresVariable(const Word& word)
{
    constexpr std::u16string_view words[] = {u"dim", u"const", u"public", u"private", u"global", u"static"};
    return std::ranges::find(words, word.name.Units()) != std::end(words);
}
bool IsNumber(const Word& word) { return word.value->vt == VT_I4 || word.value->vt == VT_R8; }

Text Message(const char* key) { return QarGetNlsString("QarScriptError", key); }
Text Quoted(const Text& word) { return word[0] == '"' ? word : "\"" + word + "\""; }

Text Show(Word::Kind expected)
{
    if (expected == Word::Constant) return Message("AValue");
    if (expected == Word::Name) return Message("AName");
    if (expected == Word::LineEnd) return Message("EndOfStatement");
    return Quoted(QarShowScriptWord(expected));
}

Text ShowEndOf(Word::Kind block)
{
    if (block == Word::For) return "Next";
    if (block == Word::Do) return "Loop";
    if (block == Word::While) return "Wend";
    return "End " + QarShowScriptWord(block);
}

std::size_t LastWord(const std::vector<Word>& words, std::size_t position)
{
    while (position > 0 && EndsLine(words[position].kind) && EndsLine(words[position - 1].kind)) --position;
    return position;
}
} // namespace

QarScriptMistake::QarScriptMistake(const std::vector<Word>& words, std::size_t position)
    : words_(words), position_(LastWord(words, position)), isAtEnd_(position_ > 0 && EndsLine(Here().kind))
{
}

// Words of other languages

void QarScriptMistake::RefuseForeign(const Text& name, int line)
{
    if (const char* sign = QarZebFindMeantSign(name.Units())) QarScriptError::Fail("ForeignWord", {name, sign}, line);
    const auto* word = FindForeign(name);
    if (word && word->own) QarScriptError::Fail("ForeignWord", {name, word->own}, line);
    if (word) QarScriptError::Fail("NoSuchWord", {name}, line);
}

// Most could also be the name of a variable. It is none where another word follows.
bool QarScriptMistake::IsForeign(std::size_t position) const
{
    const Word& word = words_[position];
    if (word.kind != Word::Name) return word.kind == Word::LeftOut;
    const Text& next = words_[position + 1].text;
    return next[0] == '"' || u_isalnum(next[0]);
}

std::size_t QarScriptMistake::BeginOfStatement() const
{
    const auto isBegin = [&](std::size_t position) {
        const Word::Kind before = words_[position - 1].kind;
        return EndsStatement(before) || before == Word::Then;
    };
    std::size_t first = position_;
    while (first > 0 && !isBegin(first)) --first;
    return first;
}

void QarScriptMistake::RefuseForeignWords() const
{
    const std::size_t first = BeginOfStatement();
    for (const std::size_t position : {position_, position_ - (position_ > first), first})
        if (IsForeign(position)) RefuseForeign(words_[position].text, words_[position].line);
    if (Here().kind == Word::LeftOut) QarScriptError::Fail("NoSuchWord", {Here().text}, Line());
}

// Reasons

void QarScriptMistake::Fail(const char* reason) const
{
    RefuseForeignWords();
    QarScriptError::Fail(reason, {isAtEnd_ ? Before().text : Here().text}, Line());
}

// Variables belong to one subroutine. Above the first one, others have those of all.
void QarScriptMistake::FailOutside(bool hasSubroutines) const
{
    if (!hasSubroutines) Fail("OutsideSub");
    std::size_t name = position_;
    while (DeclaresVariable(words_[name])) ++name;
    const bool isVariable =
        words_[name].kind == Word::Name && (name > position_ || words_[name + 1].kind == Word::Equal);
    if (isVariable) QarScriptError::Fail("NoSharedVariables", {words_[name].text}, Line());
    Fail("OutsideSubs");
}

// Whether the number, or the sign before it, with its unit is all that an assignment gives, or `Valuate`: parameters
// read such a text.
bool QarScriptMistake::IsAssigned(std::size_t number) const
{
    if (!EndsStatement(Next().kind)) return false;
    const std::size_t first = BeginOfStatement(), sign = number - 1;
    if (words_[sign].name == "valuate") return true;
    const bool isAssignment = words_[first].kind == Word::Name || words_[first].kind == Word::Let;
    const auto equals = std::ranges::find(words_.begin() + first, words_.begin() + number, Word::Equal, &Word::kind);
    return isAssignment && equals == words_.begin() + sign;
}

// Everything else calculates with numbers, in storage units. Of a temperature, nobody can tell whether a sum or a
// difference means a distance or a point.
void QarScriptMistake::RefuseUnit() const
{
    const QarIZebUnit_var unit = QarTypeRegistry::Get().FindUnit(Here().text);
    if (!unit) return;
    const auto show = [](double value) { return QarScriptToText(value); };
    const auto kindBefore = [&](std::size_t position) { return words_[position - 1].kind; };
    std::size_t number = position_ - 1;
    const bool isNegative = kindBefore(number) == Word::Minus && !EndsValue(kindBefore(number - 1));
    if (isNegative) --number;
    const double value = QarScriptToReal(Before().value), zero = unit->ConvertToMKS(0);
    const double stored = unit->ConvertToMKS(isNegative ? -value : value);
    const Text written = (isNegative ? "-" : "") + Before().text + Here().text;
    if (IsAssigned(number)) QarScriptError::Fail("UnitInText", {written, show(stored)}, Line());
    const bool isTerm = kindBefore(number) == Word::Plus || kindBefore(number) == Word::Minus;
    if (zero != 0 && isTerm)
        QarScriptError::Fail("TemperatureInNumbers", {written, show(stored - zero), show(stored)}, Line());
    QarScriptError::Fail("UnitInNumbers", {written, show(stored)}, Line());
}

// With a unit, or with a comma in it.
void QarScriptMistake::RefuseNumber() const
{
    if (isAtEnd_ || !IsNumber(Before())) return;
    constexpr Word::Kind behindVariable[] = {Word::Equal, Word::Dot, Word::Open, Word::Name};
    if (Here().kind == Word::Name && std::ranges::find(behindVariable, Next().kind) == std::end(behindVariable))
        RefuseUnit();
    if (Here().kind == Word::Comma && IsNumber(Next()))
        QarScriptError::Fail("CommaInNumber", {Before().text + "." + Next().text}, Line());
}

void QarScriptMistake::FailWithout(Word::Kind expected) const
{
    RefuseForeignWords();
    RefuseNumber();
    if (expected == Word::LineEnd && Here().kind == Word::Close) Fail("NotOpened");
    FailWithout(Show(expected));
}

void QarScriptMistake::FailWithout(const Text& expected) const
{
    const Text before = Quoted(Before().text), here = Quoted(Here().text);
    if (isAtEnd_) QarScriptError::Fail("Expected", {expected, before}, Line());
    if (EndsLine(Before().kind)) QarScriptError::Fail("ExpectedFirst", {expected, here}, Line());
    QarScriptError::Fail("ExpectedNot", {expected, before, here}, Line());
}

// Blocks

// That which the word here ends, or goes on with.
Word::Kind QarScriptMistake::BlockOfEnd() const
{
    switch (Here().kind) {
    case Word::Next:
        return Word::For;
    case Word::Loop:
        return Word::Do;
    case Word::Wend:
        return Word::While;
    case Word::Else:
    case Word::ElseIf:
        return Word::If;
    case Word::End:
        return Next().kind;
    default:
        return Word::LineEnd;
    }
}

// Where an `If` has no end, words of other languages may have been meant as one. They pass for a new `If` or a call.
void QarScriptMistake::RefuseForeignEnds(std::size_t begin) const
{
    for (std::size_t i = begin; i < position_; ++i) {
        const Word &word = words_[i], &next = words_[i + 1];
        if (word.kind == Word::Else && next.kind == Word::If)
            QarScriptError::Fail("ForeignWord", {word.text + " " + next.text, "ElseIf"}, word.line);
        if (word.name == "endif") RefuseForeign(word.text, word.line);
    }
}

void QarScriptMistake::FailWithoutEnd(const std::vector<std::size_t>& open) const
{
    const Word& begin = words_[open.back()];
    const Word::Kind ended = BlockOfEnd();
    const bool isInside = open.size() > 1, endsAll = isAtEnd_ || IsSubroutine(Here().kind) || IsSubroutine(ended);
    const auto isEnded = [&](std::size_t other) { return words_[other].kind == ended; };
    const bool endsOther = endsAll || (ended != begin.kind && std::ranges::any_of(open, isEnded));
    if (isInside && endsOther) {
        if (begin.kind == Word::If) RefuseForeignEnds(open.back());
        QarScriptError::Fail("NoEnd", {ShowEndOf(begin.kind), begin.text}, begin.line);
    }

    const Text shown = Here().kind == Word::End ? Here().text + " " + Next().text : Here().text;
    const Text end = ShowEndOf(begin.kind);
    if (ended == Word::If && begin.kind != Word::If) QarScriptError::Fail("NoIf", {shown}, Line());
    if (IsSubroutine(ended) || (IsLoop(ended) && IsLoop(begin.kind)))
        QarScriptError::Fail("ForeignWord", {shown, end}, Line());
    if (IsLoop(ended)) QarScriptError::Fail("NoBegin", {shown, QarShowScriptWord(ended)}, Line());
    FailWithout(Quoted(end));
}

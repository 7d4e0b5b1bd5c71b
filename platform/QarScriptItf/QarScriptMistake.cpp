/*
 * Explains why a script can't be understood at a certain word, and raises the error that fits
 * best. The words around that position are compared with habits from other languages, numbers with
 * units and blocks that lack an end. A check named Refuse raises an error if it recognises its
 * mistake and returns otherwise, so the order of the calls decides which message wins. The methods
 * named Fail end in an error, where needed with a general message on what was expected. Many
 * messages carry a corrected piece of script, built from the words as written.
 */
#include "QarScriptMistake.h"

#include "QarMsgCatalog.h"
#include "QarScriptError.h"
#include "QarScriptValues.h"
#include "QarZebFindMeant.h"
#include "QarZebFindMeantUnit.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace
{
using Word = QarScriptWord;
using Text = QarUnicodeString;

bool IsLoop(Word::Kind word) { return word == Word::For || word == Word::Do || word == Word::While; }
bool EndsLine(Word::Kind word) { return word == Word::LineEnd || word == Word::TextEnd; }
bool EndsValue(Word::Kind word) { return word == Word::Constant || word == Word::Name || word == Word::Close; }
// Whether the word begins a declaration of variables, here or in other dialects.
bool DeclaresVariable(const Word& word)
{
    constexpr std::u16string_view words[] = {u"dim", u"public", u"private", u"global", u"static"};
    return std::ranges::find(words, word.name.Units()) != std::end(words);
}
bool IsOneOf(Word::Kind word, std::initializer_list<Word::Kind> kinds)
{
    return std::ranges::find(kinds, word) != kinds.end();
}
bool IsNumber(const Word& word) { return word.value->vt == VT_I4 || word.value->vt == VT_R8; }

Text Message(const char* key) { return QarGetNlsString("QarScriptError", key); }
// A text constant brings its own quotes and gets no second pair.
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

// Goes back to the first of several line ends in a row, so that a mistake at the end of a
// statement is told for its own line and not for one after the blank lines below it.
std::size_t LastWord(const std::vector<Word>& words, std::size_t position)
{
    while (position > 0 && EndsLine(words[position].kind) && EndsLine(words[position - 1].kind)) --position;
    return position;
}
} // namespace

QarScriptMistake::QarScriptMistake(const std::vector<Word>& words, std::size_t position, std::size_t heading)
    : words_(words),
      position_(LastWord(words, position)),
      heading_(heading),
      isAtEnd_(position_ > 0 && EndsLine(Here().kind))
{
}

// Joins the words from `first` up to but without `end`, with a blank where the script had space.
// The first word is included even if the range is empty.
Text QarScriptMistake::Written(std::size_t first, std::size_t end) const
{
    Text written = words_[first].text;
    while (++first < end) written += (words_[first].isApart ? " " : "") + words_[first].text;
    return written;
}

// `Else` counts too, since in `If a Then b = 1 Else c = 2` it ends the statement before it.
bool QarScriptMistake::EndsStatement(std::size_t position) const
{
    const Word::Kind word = words_[position].kind;
    return EndsLine(word) || word == Word::Colon || word == Word::Else;
}

// Words of other languages

// Whether the word is one of another language. Most could also name a variable, but not where another word follows.
bool QarScriptMistake::IsForeignWord(std::size_t position) const
{
    const Word& word = words_[position];
    if (word.kind != Word::Name) return word.kind == Word::LeftOut;
    const Text& next = words_[position + 1].text;
    return next[0] == '"' || u_isalnum(next[0]);
}

// Such as `Dim limit = 5`. Here, variables get their values in statements of their own.
void QarScriptMistake::RefuseValueOfDeclaration() const
{
    // For `Dim limit As Integer = 5`, `name` is the word behind `Dim`, and the "=" stands three
    // words further because of the type. The message then suggests `limit = 5`.
    const std::size_t first = BeginOfStatement();
    std::size_t name = first;
    while (DeclaresVariable(words_[name])) ++name;
    if (name == first || words_[name].kind != Word::Name) return;
    const bool hasType = words_[name + 1].kind == Word::As && words_[name + 2].kind == Word::Name;
    const std::size_t equal = name + (hasType ? 3 : 1);
    if (words_[equal].kind != Word::Equal || EndsStatement(equal + 1)) return;
    std::size_t end = equal + 1;
    // Commas in brackets belong to the value: in `Dim a = f(1, 2), b`, it ends behind the bracket
    // and not behind the 1.
    for (int open = 0; !EndsStatement(end) && (open || words_[end].kind != Word::Comma); ++end)
        open += (words_[end].kind == Word::Open) - (words_[end].kind == Word::Close);
    QarScriptError::Fail("ForeignWord", {Written(first, end), words_[name].text + " " + Written(equal, end)},
                         words_[first].line);
}

void QarScriptMistake::RefuseDeclaration() const
{
    RefuseNumber();
    RefuseValueOfDeclaration();
}

// Goes back until the word before ends a statement or is `Then`. From the 5 in `If a Then b = 5`,
// this leads to `b`. From a line end, it leads to the statement which that line end closes.
std::size_t QarScriptMistake::BeginOfStatement(std::size_t position) const
{
    const auto isBegin = [&](std::size_t first) {
        return EndsStatement(first - 1) || words_[first - 1].kind == Word::Then;
    };
    while (position > 0 && !isBegin(position)) --position;
    return position;
}

// p += 5, p *= 2 and p++
void QarScriptMistake::RefuseChange() const
{
    constexpr Word::Kind operators[] = {Word::Times, Word::Divide, Word::DivideInteger, Word::Power, Word::Join};
    // These operators and the "=" are two words, unlike "+=". The value of `p *= 2` therefore
    // begins two words behind the operator's position minus none for the sign itself, that is at
    // `position_ + 2`.
    const bool isApart = std::ranges::count(operators, Here().kind) && Next().kind == Word::Equal && !Next().isApart;
    const Text sign = isApart ? Here().text + "=" : Here().text;
    const bool countsOn = sign == "++";
    const std::size_t first = BeginOfStatement(), value = position_ + 1 + isApart;
    const auto isOfTarget = [](const Word& word) { return word.kind == Word::Name || word.kind == Word::Dot; };
    const bool hasTarget =
        position_ > first && std::all_of(words_.begin() + first, words_.begin() + position_, isOfTarget);
    if (!hasTarget || (!isApart && !countsOn && sign != "-=" && sign != "+=")) return;
    const std::size_t end = EndOfStatement(value);
    // Behind "++" nothing may follow, while the other signs need a value.
    if (countsOn != (end == value)) return;
    // Except behind a plus, a value of several words needs brackets to keep its meaning: `p -= a +
    // b` becomes `p = p - (a + b)`, but `p += a + b` becomes `p = p + a + b`.
    const Text target = Written(first, position_), written = countsOn ? Text("1") : Written(value, end),
               change = sign[0] != '+' && end > value + 1 ? "(" + written + ")" : written;
    QarScriptError::Fail("ForeignWord",
                         {Written(first, end), target + " = " + target + " " + sign.SubString(0, 1) + " " + change},
                         Line());
}

// `n%`, `10&` and `Left$`: the sign gives the type. Where a value follows, it may stand for an operator.
void QarScriptMistake::RefuseTypeSign(std::size_t sign) const
{
    constexpr std::pair<std::u16string_view, const char*> types[] = {
        {u"%", "Integer"}, {u"&", "Long"}, {u"!", "Single"}, {u"#", "Double"}, {u"@", "Double"}, {u"$", "String"},
    };
    const Text& text = words_[sign].text;
    const auto* type = std::ranges::find(types, text.Units(), &std::pair<std::u16string_view, const char*>::first);
    if (type == std::end(types) || sign == 0 || words_[sign].isApart) return;
    const Word& typed = words_[sign - 1];
    const bool isNumber = typed.kind == Word::Constant && IsNumber(typed) && text != "%";
    if (typed.kind != Word::Name && !isNumber) return;
    if (text != "$" && IsOneOf(words_[sign + 1].kind, {Word::Constant, Word::Name, Word::Open})) return;
    // In a declaration or the heading of a subroutine, the sign is replaced by a type: `n%`
    // becomes `n As Integer`. Elsewhere it is just dropped, as in `Left` for `Left$`.
    const Word& first = words_[BeginOfStatement()];
    const bool isDeclared = DeclaresVariable(first) || QarIsScriptSubroutine(first.kind);
    QarScriptError::Fail("ForeignWord",
                         {typed.text + text, isDeclared ? typed.text + " As " + type->second : typed.text}, Line());
}

void QarScriptMistake::RefuseForeignWords() const
{
    RefuseChange();
    RefuseTypeSign(position_);
    // In `x = 10&`, the sign passes for the operator that joins texts, so the mistake only shows
    // at the next word, where a value is missing.
    if (position_ > 0 && Before().kind == Word::Join) RefuseTypeSign(position_ - 1);
    RefuseNamedArgument();
    RefuseSquareBrackets();
    RefuseStatement();
    const std::size_t first = BeginOfStatement();
    if (!EndsStatement(first) && words_[first + 1].kind == Word::Dot)
        RefuseForeign(Written(first, first + 3), words_[first].line);
    // The word here comes first, then the one before it if that is in the same statement, then the
    // first of the statement, which may have made the rest unreadable.
    for (const std::size_t position : {position_, position_ - (position_ > first), first})
        if (IsForeignWord(position)) RefuseForeign(words_[position].text, words_[position].line);
    if (Here().text == ";" && !EndsStatement(position_ + 1)) QarScriptError::Fail("ForeignWord", {";", "&"}, Line());
    if (Here().kind == Word::LeftOut) QarScriptError::Fail("NoSuchWord", {Here().text}, Line());
}

// Reasons

void QarScriptMistake::Fail(const char* reason) const
{
    RefuseForeignWords();
    QarScriptError::Fail(reason, {isAtEnd_ ? Before().text : Here().text}, Line());
}

void QarScriptMistake::FailOutside(bool hasSubroutines) const { Fail(hasSubroutines ? "OutsideSubs" : "OutsideSub"); }

// Numbers with units

// Whether the value stands directly behind the "=" of an assignment. In quotes, it may have a unit there, since
// parameters read texts.
bool QarScriptMistake::IsAssigned(std::size_t value) const
{
    const std::size_t first = BeginOfStatement();
    const bool isAssignment = words_[first].kind == Word::Name || words_[first].kind == Word::Let;
    // The first "=" of the statement assigns, and later ones compare. In `p = a = 5`, the 5 is
    // thus not assigned.
    const auto equals = std::ranges::find(words_.begin() + first, words_.begin() + value, Word::Equal, &Word::kind);
    return isAssignment && equals == words_.begin() + value - 1;
}

// Finds the function with a text argument that the word belongs to, walking back through the
// statement. Closed brackets are skipped: from the 5 in `Valuate(f(1), 5)`, the walk passes over
// `f(1)` and reaches `Valuate`. In `MsgBox Round(5)`, it stops at the bracket of `Round`, which
// takes the 5 itself.
const Word* QarScriptMistake::FindTakerOfText(std::size_t argument) const
{
    const auto isTaker = [](const Word& word) {
        constexpr std::u16string_view takers[] = {u"valuate", u"createstring", u"msgbox"};
        return std::ranges::find(takers, word.name.Units()) != std::end(takers);
    };
    int closed = 0;
    for (std::size_t i = argument, first = BeginOfStatement(); i-- > first;) {
        const Word &word = words_[i], &before = words_[i - 1];
        if (word.kind == Word::Close)
            ++closed;
        else if (closed)
            closed -= word.kind == Word::Open;
        else if (isTaker(word))
            return &word;
        else if (word.kind == Word::Open && before.kind == Word::Name && !isTaker(before))
            return nullptr; // an argument of another function
    }
    return nullptr;
}

void QarScriptMistake::FailForUnit(const QarScriptMeasure& measure, std::size_t first, std::size_t end) const
{
    const Word::Kind before = words_[first - 1].kind, behind = words_[end].kind;
    const Word* taker = FindTakerOfText(first);
    // The measure is a whole value if one of these follows. Before an operator such as "+", it is
    // part of a calculation and needs a plain number.
    const bool ends = IsOneOf(behind, {Word::Close, Word::Comma, Word::Join}) || EndsStatement(end);
    const bool isAssigned = ends && !taker && IsAssigned(first);
    const bool isArgument = ends && (IsOneOf(before, {Word::Open, Word::Comma}) || taker == &words_[first - 1]);
    const bool isJoined = (ends && before == Word::Join) || (behind == Word::Join && (isAssigned || isArgument));
    const Text written = Written(first, end), stored = QarScriptLiteral(measure.stored);
    // This must precede the check for `Valuate`: a measure that is its whole argument can be put
    // in quotes, but in `Valuate(5mm + a)` the message has to offer the stored number.
    if (isJoined || (isArgument && taker)) QarScriptError::Fail("UnitOnlyInText", {measure.text}, Line());
    if (taker && taker->name == "valuate") QarScriptError::Fail("UnitInValuate", {written, stored}, Line());
    if (isAssigned) QarScriptError::Fail("UnitInText", {measure.text, stored}, Line());
    measure.FailAsNumber(written, before == Word::Plus || before == Word::Minus, Line());
}

void QarScriptMistake::RefuseUnit(std::size_t number, std::size_t unit) const
{
    const bool isQuotient = words_[number - 1].kind == Word::Divide && IsNumber(words_[number - 2]);
    if (isQuotient && QarZebFindMeantValue(Written(number - 2, unit + 1)).GetLengthInChar()) number -= 2; // 3/8in
    // A minus is a sign unless a value stands before it: `p = -5mm` includes it, `a - 5mm`
    // doesn't. In `MsgBox -5mm`, the name before it is no value but takes the argument.
    const bool isNegative = words_[number - 1].kind == Word::Minus &&
                            (!EndsValue(words_[number - 2].kind) || FindTakerOfText(number) == &words_[number - 2]);
    const std::size_t first = number - isNegative;

    // What stands before was understood, so that a name there is none of a unit: `100N/m`
    const auto isKnown = [&](const Word& word) {
        const auto here = words_.begin() + number;
        return word.kind == Word::Name && std::ranges::find(words_.begin(), here, word.name, &Word::name) != here;
    };
    constexpr std::size_t longest = 5; // kg / m ^ 3
    std::size_t end = unit;
    while (end < unit + longest && !EndsStatement(end) && (end == unit || !isKnown(words_[end]))) ++end;
    // The longest unit is tried first. Otherwise, `5 kg/m^3` would be taken for 5 kg and the
    // message would suggest a wrong number.
    for (; end > unit; --end) {
        // Rather a variable, or a sign such as "%", if this follows.
        if (IsOneOf(words_[end].kind, {Word::Equal, Word::Dot, Word::Open, Word::Name, Word::Constant})) continue;
        Text text = Written(first, end);
        text.ReplaceAll(",", ".");
        if (const auto measure = QarScriptMeasure::Read(text)) FailForUnit(*measure, first, end);
    }
}

void QarScriptMistake::RefuseNumber() const
{
    if (isAtEnd_ || !IsNumber(Before())) return;
    std::size_t number = position_ - 1;
    // `Valuate` has one argument, so that a comma was meant as a point.
    const Word* taker = FindTakerOfText(number);
    // In `Valuate(2,5 mm)`, the comma was accepted as one between arguments, and the mistake shows
    // at `mm`. Going back two words makes the number 2,5 again.
    const bool isBehindComma = words_[number - 1].kind == Word::Comma && IsNumber(words_[number - 2]);
    if (isBehindComma && taker && taker->name == "valuate") number -= 2;
    const bool hasComma = Here().kind == Word::Comma && IsNumber(Next());
    // Where the comma itself is the mistake, as in `p = 2,5mm`, the unit stands two words behind
    // it. This check comes first, since the next message would leave the unit out.
    RefuseUnit(number, position_ + (hasComma ? 2 : 0));
    if (hasComma) QarScriptError::Fail("CommaInNumber", {Before().text + "." + Next().text}, Line());
}

// The particular mistakes go first, because after the general message nothing else can be told.
// With `p = 5mm`, for instance, the user would read that the statement should have ended, and
// nothing of the unit.
void QarScriptMistake::FailWithout(Word::Kind expected) const
{
    RefuseNumber();
    RefuseValueOfDeclaration();
    RefuseFormalArgument();
    RefuseForeignWords();
    if (expected == Word::LineEnd && Here().kind == Word::Close) Fail("NotOpened");
    FailExpecting(Show(expected));
}

void QarScriptMistake::FailWithout(const char* expected) const
{
    RefuseForeignWords();
    FailExpecting(Quoted(expected));
}

// At the end of a line there is no word to show, so the one before is named. At the beginning of a
// line, the word before belongs to another statement and is left out.
void QarScriptMistake::FailExpecting(const Text& expected) const
{
    const Text before = Quoted(Before().text), here = Quoted(Here().text);
    if (isAtEnd_) QarScriptError::Fail("Expected", {expected, before}, Line());
    if (EndsLine(Before().kind)) QarScriptError::Fail("ExpectedFirst", {expected, here}, Line());
    QarScriptError::Fail("ExpectedNot", {expected, before, here}, Line());
}

// Blocks

// The kind of block that the word here ends or continues.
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
        // `Case` is recognised by its name, not by a kind of its own. `LineEnd` stands for words
        // that end no block.
        return Here().name == "case" ? Word::Select : Word::LineEnd;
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

// `open` holds the positions where the unfinished blocks begin, the outermost first, and must not
// be empty. The last one is the block whose end is missing.
void QarScriptMistake::FailWithoutEnd(const std::vector<std::size_t>& open) const
{
    const Word& begin = words_[open.back()];
    const Word::Kind ended = BlockOfEnd();
    if (Here().kind == Word::End && EndsStatement(position_ + 1))
        QarScriptError::Fail("ForeignWord", {Here().text, "Exit " + QarShowScriptWord(words_[open.front()].kind)},
                             Line());
    const bool isInside = open.size() > 1,
               endsAll = isAtEnd_ || QarIsScriptSubroutine(Here().kind) || QarIsScriptSubroutine(ended);
    const auto isEnded = [&](std::size_t other) { return words_[other].kind == ended; };
    // If the word ends a block further out, the inner one was forgotten. With `For`, `If` and then
    // `Next`, the error asks for `End If` and gives the line of the `If`, not that of the `Next`.
    const bool endsOther = endsAll || (ended != begin.kind && std::ranges::any_of(open, isEnded));
    if (isInside && endsOther) {
        if (begin.kind == Word::If) RefuseForeignEnds(open.back());
        QarScriptError::Fail("NoEnd", {ShowEndOf(begin.kind), begin.text}, begin.line);
    }

    const Text shown = Here().kind == Word::End ? Here().text + " " + Next().text : Here().text;
    const Text end = ShowEndOf(begin.kind);
    const bool isElseOfCase = Here().kind == Word::Else && begin.kind == Word::Select;
    if (isElseOfCase) QarScriptError::Fail("ForeignWord", {shown, "Case Else"}, Line());
    if (ended == Word::If && begin.kind != Word::If) QarScriptError::Fail("NoIf", {shown}, Line());
    const bool endsCase = Here().kind == Word::End && begin.kind == Word::Select && Next().name == "case";
    // The right block was ended with the wrong words: `End Case` for `End Select`, `Wend` for the
    // `Loop` of a `Do`, or `End Function` in a `Sub`. The last gets here only if no inner block is
    // open, as the check above has handled the others.
    if (endsCase || QarIsScriptSubroutine(ended) || (IsLoop(ended) && IsLoop(begin.kind)))
        QarScriptError::Fail("ForeignWord", {shown, end}, Line());
    // No open block is of this kind, or the check for outer blocks would have raised its error, so
    // it's the beginning that is missing.
    if (IsLoop(ended) || ended == Word::Select || ended == Word::With)
        QarScriptError::Fail("NoBegin", {shown, QarShowScriptWord(ended)}, Line());
    FailExpecting(Quoted(end));
}

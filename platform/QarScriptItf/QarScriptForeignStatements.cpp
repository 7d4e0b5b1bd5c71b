/*
 * Recognises statements that other dialects allow and throws an error that shows how to write them
 * here, mostly built from the script's own words. The methods share the list of words, the
 * position that is being read and the heading of the subroutine around it. Those that look for a
 * pattern return when it isn't there, so that the caller can try the next explanation.
 * RefuseStatement finds the first word of the statement and hands its position to the method for
 * that word; the others start from the present position.
 */
#include "QarScriptError.h"
#include "QarScriptMistake.h"

#include <algorithm>

// Statements of other dialects, told in the words of the script.
namespace
{
using Word = QarScriptWord;
using Text = QarUnicodeString;

// Messages cut what is longer, which would spoil a statement to copy.
Text IfShort(const Text& value) { return value.GetLengthInChar() > 30 ? Text("…") : value; }
} // namespace

// Gives the position of the word that ends the statement, which is no longer part of it. Ranges
// here leave out their end, so the result can go straight to Written. There must be such a word at
// or behind the position, or the loop would run off the list.
std::size_t QarScriptMistake::EndOfStatement(std::size_t position) const
{
    while (!EndsStatement(position)) ++position;
    return position;
}

// Behind the argument that begins there.
std::size_t QarScriptMistake::EndOfArgument(std::size_t position) const
{
    // Commas inside brackets belong to the argument. In `f(a, b), c` the first comma is met with
    // one bracket open and passed over; the second is met with none open and ends the argument.
    // The end of the statement ends it too, even if a bracket is still open.
    for (int open = 0; !EndsStatement(position); ++position) {
        const Word::Kind word = words_[position].kind;
        if (!open && (word == Word::Comma || word == Word::Close)) break;
        open += (word == Word::Open) - (word == Word::Close);
    }
    return position;
}

void QarScriptMistake::RefuseStatement() const
{
    // The words must stand in small letters, since they are compared with the name of a word as it
    // is. Each method gets the position of that word, which may lie before the present one.
    constexpr struct {
        std::u16string_view word;
        void (QarScriptMistake::*refuse)(std::size_t) const;
    } statements[] = {
        {u"return", &QarScriptMistake::RefuseReturn}, {u"static", &QarScriptMistake::RefuseStatic},
        {u"resume", &QarScriptMistake::RefuseResume}, {u"goto", &QarScriptMistake::RefuseJump},
        {u"gosub", &QarScriptMistake::RefuseJump},    {u"enum", &QarScriptMistake::RefuseEnum},
        {u"mid", &QarScriptMistake::RefuseMid},       {u"next", &QarScriptMistake::RefuseNext},
        {u"option", &QarScriptMistake::RefuseOption}, {u"case", &QarScriptMistake::RefuseCaseAlone},
    };
    std::size_t first = BeginOfStatement(position_);
    while (first < position_ && (words_[first].name == "public" || words_[first].name == "private")) ++first;
    // Without this test the next line could look behind the last word.
    if (EndsStatement(first)) return;
    const Word::Kind next = words_[first + 1].kind;
    // For example `next = 5` or `option.Name`, where the word is just a name that the script has
    // chosen.
    if (next == Word::Equal || next == Word::Dot) return; // a variable
    const auto* found =
        std::ranges::find_if(statements, [&](const auto& each) { return each.word == words_[first].name.Units(); });
    if (found != std::end(statements)) (this->*found->refuse)(first);
}

void QarScriptMistake::RefuseReturn(std::size_t first) const
{
    const Word::Kind kind = words_[heading_].kind;
    // Outside of a subroutine there is nothing to leave and no name to give a result to.
    if (!QarIsScriptSubroutine(kind)) return;
    const std::size_t end = EndOfStatement(first);
    const Text exit = "Exit " + QarShowScriptWord(kind);
    // A Sub has no result, so `Return 5` in it gets `Exit Sub` just like a bare `Return`.
    if (end == first + 1 || kind == Word::Sub)
        QarScriptError::Fail("ForeignWord", {Written(first, end), exit}, words_[first].line);

    std::size_t behind = end;
    while (words_[behind].kind == Word::Colon || words_[behind].kind == Word::LineEnd) ++behind;
    // The exit is needed only if something follows. In a function Area, `Return x + 1` becomes
    // `Area = x + 1 : Exit Function`, but just `Area = x + 1` when the function ends right behind
    // it, whatever colons and line ends lie between.
    const bool isLast = QarEndsScriptSubroutine(words_, behind);
    const Text result = words_[heading_ + 1].text + " = " + IfShort(Written(first + 1, end));
    QarScriptError::Fail("ForeignWord", {Written(first, end), isLast ? result : result + " : " + exit},
                         words_[first].line);
}

void QarScriptMistake::RefuseStatic(std::size_t first) const
{
    const std::size_t end = EndOfStatement(first);
    // The word alone declares nothing, so there is no variable to show behind `Dim`.
    if (end == first + 1) return;
    QarScriptError::Fail("OutsideInstead", {Written(first, end), "Dim " + Written(first + 1, end)}, words_[first].line);
}

void QarScriptMistake::RefuseResume(std::size_t first) const
{
    QarScriptError::Fail("OnlyResumeNext", {Written(first, EndOfStatement(first))}, words_[first].line);
}

void QarScriptMistake::RefuseJump(std::size_t first) const
{
    QarScriptError::Fail("NoJump", {Written(first, EndOfStatement(first))}, words_[first].line);
}

void QarScriptMistake::RefuseEnum(std::size_t first) const
{
    // The first constant stands on a later line, perhaps behind empty ones. It alone serves as the
    // example: `Red` becomes `Const Red = 0`, and `Red = 3` becomes `Const Red = 3`. If no name
    // follows, as in an empty list, this explanation is dropped.
    std::size_t name = EndOfStatement(first);
    while (words_[name].kind == Word::LineEnd) ++name;
    if (words_[name].kind != Word::Name) return;
    const std::size_t end = EndOfStatement(name);
    const Text constant = "Const " + Written(name, end) + (end == name + 1 ? " = 0" : "");
    QarScriptError::Fail("ConstantsInstead", {Written(first, EndOfStatement(first)), constant}, words_[first].line);
}

void QarScriptMistake::RefuseOption(std::size_t first) const
{
    const Text option = Written(first, EndOfStatement(first));
    // The third word is looked at only if the second is `compare`, which keeps the index inside
    // the list.
    const bool ignoresCase = words_[first + 1].name == "compare" && words_[first + 2].name == "text";
    if (ignoresCase) QarScriptError::Fail("ForeignWord", {option, "StrComp(a, b, vbTextCompare) = 0"}, Line());
    QarScriptError::Fail("NotNeeded", {option}, Line());
}

void QarScriptMistake::RefuseCaseAlone(std::size_t first) const
{
    int open = 0;
    // Counts the blocks still open at this place: `Select` adds one and `End Select` takes it away
    // again. With one open, the `Case` has its beginning, and whatever is wrong with it is for
    // others to tell.
    for (std::size_t i = heading_ + 1; i < first; ++i)
        if (words_[i].kind == Word::Select) open += words_[i - 1].kind == Word::End ? -1 : 1;
    if (!open) QarScriptError::Fail("NoBegin", {words_[first].text, "Select"}, words_[first].line);
}

// `Mid(text, first, length) = …`, which changes a part of the text
void QarScriptMistake::RefuseMid(std::size_t first) const
{
    // The name may be written `Mid$`, where the sign is a word of its own and moves the bracket
    // one further.
    const std::size_t open = first + 1 + (words_[first + 1].text == "$");
    if (words_[open].kind != Word::Open) return;
    const std::size_t target = open + 1, endOfTarget = EndOfArgument(target);
    if (words_[endOfTarget].kind != Word::Comma) return;
    const std::size_t start = endOfTarget + 1, endOfStart = EndOfArgument(start);
    const bool hasLength = words_[endOfStart].kind == Word::Comma;
    const std::size_t length = endOfStart + 1, close = hasLength ? EndOfArgument(length) : endOfStart;
    // Only a closing bracket with `=` right behind it makes this an assignment to a part of the
    // text.
    if (words_[close].kind != Word::Close || words_[close + 1].kind != Word::Equal) return;

    const auto numberAt = [&](std::size_t begin, std::size_t end) {
        // Only a single whole number counts as known. Everything else gives 0, and so does a
        // written 0, which makes the code below spell the sum out instead of working it out.
        const bool isNumber = end == begin + 1 && words_[begin].value->vt == VT_I4;
        return isNumber ? words_[begin].value->lVal : 0;
    };
    const auto inBrackets = [&](std::size_t begin, std::size_t end) {
        // More than one word needs brackets, or the sum built around it could be read in another
        // order.
        return end == begin + 1 ? Written(begin, end) : "(" + Written(begin, end) + ")";
    };
    const int from = numberAt(start, endOfStart), count = hasLength ? numberAt(length, close) : 0;
    const Text text = Written(target, endOfTarget), written = inBrackets(start, endOfStart);
    const Text before = from ? QarNumberText(from - 1) : written + " - 1";
    // `Mid(s, 3, 2) = …` keeps 2 characters before and goes on at 3 + 2, which gives `s = Left(s,
    // 2) & … & Mid(s, 5)`. With `i` and `n + 1` the numbers become `i - 1` and `i + (n + 1)`.
    // Without a length, the new text itself tells how much is replaced, hence `Len(…)`.
    const Text behind = from && count ? QarNumberText(from + count)
                                      : written + " + " + (hasLength ? inBrackets(length, close) : Text("Len(…)"));
    QarScriptError::Fail("ForeignWord",
                         {Written(first, close + 1) + " = …",
                          text + " = Left(" + text + ", " + before + ") & … & Mid(" + text + ", " + behind + ")"},
                         words_[first].line);
}

// `Next j, i`
void QarScriptMistake::RefuseNext(std::size_t first) const
{
    const std::size_t end = EndOfStatement(first + 1);
    if (end < first + 3 || words_[first + 2].kind != Word::Comma) return;
    Text own = Written(first, first + 2);
    // Goes from comma to comma, with one counter behind each: `Next j, i` becomes `Next j : Next
    // i`.
    for (std::size_t i = first + 2; i + 1 < end && words_[i].kind == Word::Comma; i += 2)
        own += " : Next " + words_[i + 1].text;
    QarScriptError::Fail("ForeignWord", {Written(first, end), own}, words_[first].line);
}

// Arguments with words before or behind them

void QarScriptMistake::RefuseFormalArgument() const
{
    const bool isOptional = position_ > 0 && Before().name == "optional";
    if (!isOptional && (position_ == 0 || Before().name != "paramarray")) return;
    const std::size_t end = EndOfArgument(position_);
    if (end == position_) return;
    const Text written = Written(position_ - 1, end);
    if (!isOptional) QarScriptError::Fail("ListAsArgument", {written, Here().text, words_[heading_ + 1].text}, Line());
    // The default value is cut off: `Optional n As Integer = 5` is shown as `n As Integer`.
    // Without a `=` the search gives the end, and the argument stays whole.
    const auto value = std::ranges::find(words_.begin() + position_, words_.begin() + end, Word::Equal, &Word::kind);
    QarScriptError::Fail("EveryArgument", {written, Written(position_, value - words_.begin())}, Line());
}

// `Prompt:="…"`, which reads as two statements
void QarScriptMistake::RefuseNamedArgument() const
{
    // The present word may be the colon or the `=` behind it. At position 0 this subtraction can
    // wrap around, so the test of the position has to come first in the next line.
    const std::size_t colon = position_ - (Here().kind == Word::Equal);
    if (position_ < 2 || words_[colon].kind != Word::Colon || words_[colon + 1].kind != Word::Equal) return;
    const std::size_t name = colon - 1;
    // With a space, as in `a : = b`, the two signs don't belong together.
    if (words_[colon + 1].isApart || words_[name].kind != Word::Name) return;
    // At the beginning of a statement it is an assignment, as in `x := 5`, and not an argument.
    if (name == BeginOfStatement(name)) QarScriptError::Fail("ForeignWord", {":=", "="}, Line());
    QarScriptError::Fail("NamedArgument", {words_[name].text + ":="}, Line());
}

// Places of arrays, and their values: a[1] and [1, 2]
void QarScriptMistake::RefuseSquareBrackets() const
{
    const Text& bracket = Here().text;
    // A place needs the bracket directly behind the name, so `a[1]` becomes `a(1)`. A list stands
    // where a value begins, so `x = [1, 2]` becomes `x = Array(1, 2)`; only lists may have curly
    // brackets.
    const bool isPlace = bracket == "[" && position_ > 0 && Before().kind == Word::Name && !Here().isApart;
    const bool isList = (bracket == "[" || bracket == "{") && position_ > 0 &&
                        (Before().kind == Word::Equal || Before().kind == Word::Open || Before().kind == Word::In);
    if (!isPlace && !isList) return;
    const std::size_t end = EndOfStatement(position_);
    const auto isClose = [&](const Word& word) { return word.text == (bracket == "[" ? "]" : "}"); };
    const std::size_t close = std::find_if(words_.begin() + position_, words_.begin() + end, isClose) - words_.begin();
    // Without a closing bracket, or with nothing inside, there are no words to show in the new
    // form.
    if (close == end || close == position_ + 1) return;
    const std::size_t first = position_ - isPlace;
    const Text name = isPlace ? Before().text : Text("Array");
    QarScriptError::Fail("ForeignWord", {Written(first, close + 1), name + "(" + Written(position_ + 1, close) + ")"},
                         Line());
}

// Conditions and counters

void QarScriptMistake::FailForIn() const
{
    const std::size_t end = EndOfStatement(position_);
    // `To` tells a counter from a collection: `For i In 1 To 5` gets `For i =`, while `For x In
    // list` gets `For Each x`. The position must have the name and the `For` before it.
    const bool counts = std::any_of(words_.begin() + position_, words_.begin() + end,
                                    [](const Word& word) { return word.kind == Word::To; });
    const Text first = words_[position_ - 2].text + " ", name = Before().text;
    if (counts) QarScriptError::Fail("ForeignWord", {first + name + " " + Here().text, first + name + " ="}, Line());
    QarScriptError::Fail("ForeignWord", {first + name, "For Each " + name}, Line());
}

void QarScriptMistake::RefuseCase(std::size_t selected) const
{
    RefuseCaseOfConstants();
    RefuseCaseOfComparison(selected);
}

// `Case 1 Or 2`
void QarScriptMistake::RefuseCaseOfConstants() const
{
    // `True Or …` is left alone, as a truth value may well be part of a condition.
    if (Here().kind != Word::Constant || Here().value->vt == VT_BOOL || Next().kind != Word::Or) return;
    const std::size_t end = EndOfArgument(position_);
    Text own = "Case ";
    for (std::size_t i = position_; i < end; ++i) own += words_[i].kind == Word::Or ? Text(", ") : words_[i].text;
    QarScriptError::Fail("ForeignWord", {"Case " + Written(position_, end), own}, Line());
}

// `Case x > 5` behind `Select Case x`
void QarScriptMistake::RefuseCaseOfComparison(std::size_t selected) const
{
    const auto isSame = [](const Word& a, const Word& b) {
        return a.kind == b.kind && a.name == b.name && (a.kind != Word::Constant || a.text == b.text);
    };
    // Walks through the selected expression and the case side by side. Only if the whole
    // expression is repeated does `sign` stand on the word behind it.
    std::size_t sign = position_;
    while (!EndsStatement(selected) && isSame(words_[selected], words_[sign])) ++selected, ++sign;
    // This relies on the order of the kinds: those from Equal on are taken as signs, so a new kind
    // must be put on the right side of it.
    if (!EndsStatement(selected) || words_[sign].kind < Word::Equal) return;

    const std::size_t end = EndOfArgument(position_);
    const bool isJoined = std::any_of(words_.begin() + sign, words_.begin() + end,
                                      [](const Word& word) { return word.kind == Word::And || word.kind == Word::Or; });
    const Text written = Written(position_, end);
    // `Case x > 5` becomes `Case Is > 5`. That form holds one comparison, so `Case x > 5 And x <
    // 9` is shown as an `If` instead.
    const Text own = isJoined ? "If " + written + " Then" : "Case Is " + Written(sign, end);
    QarScriptError::Fail("ForeignWord", {"Case " + written, own}, Line());
}

/*
 * Rewrites loops of other languages as one of the two own forms. A method here reads the head of a
 * loop, writes its own head over it, and leaves the position behind that head; the body is then
 * read from there, which also settles its braces. Counting loops of all styles end up in one
 * method that takes a start, a condition and a step. What isn't understood is marked as failed,
 * and where a half-translated loop would run forever or leave a wrong value, the whole text is
 * given up.
 */
#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarZebForeignQuery.h"
#include "QarZebMajordome.h"
#include "QarZebStatementReader.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <utility>

// The language has two loops: one goes through a list, the other one counts as long as a condition holds.

using Reader = QarZebStatementReader;
using Text = QarUnicodeString;
using View = std::u16string_view;

static constexpr Reader::BasicEnd endOfDo = {u"loop", u"do"}, endOfFor = {u"next", u"for"};

// Reads what a loop does, with a last statement that it lacks.
void Reader::ReadLoop(const BasicEnd& end, const Text& last)
{
    // The position has to be right behind the head here: at a brace, a colon, "do" or the first
    // word of the body.
    const bool isIndented = words_[at_].kind == ':', isDone = IsKeyword(at_, {u"do"}); // while a < 5 do ... end
    Block block = words_[at_].kind == LBRACE ? Block::Braces : isIndented ? Block::Python : Block::None;
    // A closing word further on decides for Basic, even behind a colon, but a brace goes before
    // it.
    if (block != Block::Braces && HasBehind(at_, end)) block = Block::Basic;
    if (isDone || block == Block::Python)
        Write(at_, at_ + 1, isDone ? "{" : " {");
    else if (block == Block::Basic)
        InsertBehind(at_ - 1, " {");
    // The body may hold further loops, so the outer one is put aside and restored below. The last
    // statement is kept here too, within reach while the body is read.
    const Loop outer = std::exchange(loop_, {block == Block::Basic ? end.ofWhat : View(), at_, true, true, last});
    at_ += isDone || block == Block::Python;
    if (ReadBlock(block, end, last)) CloseBlock(end, last);
    loop_ = outer;
}

// Conditions

Text Reader::Condition(std::size_t keyword) const
{
    // An outer bracket is dropped before "not" gets its own: Until (a > 1) becomes not(a > 1).
    const Text condition = words_.WithoutBracket(keyword + 1, words_.EndOfValue(keyword + 1));
    return words_.Is(keyword, u"until") ? "not(" + condition + ")" : condition;
}

// while a > 1 { ... }, Do Until a > 1 ... Loop
void Reader::ReadWhile(std::size_t first, std::size_t keyword, const BasicEnd& end)
{
    // The own loop has to count something, so a new variable counts the runs, though the condition
    // needn't look at it.
    const Text name = FreeName("n"), loop = "let " + name + " = 0 for " + name + " while";
    const std::size_t begin = keyword + 1;
    at_ = words_.EndOfValue(begin);
    const bool hasBracket = words_[begin].kind == '('; // which can't stand right behind "while"
    if (at_ == begin) return Fail();
    // A bracket around the whole condition is simply dropped. In (a + 1)*2 < 9 it belongs to the
    // calculation, so "n >= 0 and" is put ahead, which holds for each run as n counts up from 0.
    if (words_.Is(keyword, u"until") || (hasBracket && words_.EndOfBracket(begin) == at_))
        Write(first, at_, loop + " " + Condition(keyword));
    else
        Write(first, begin, hasBracket ? loop + " " + name + " >= 0 and" : loop);
    ReadLoop(end);
}

// repeat 5 { ... }
bool Reader::ReadTimes(std::size_t first)
{
    const std::size_t end = words_.EndOfValue(at_), block = end + words_.Is(end, u"times");
    // A count needs a bracket or a brace behind it, and mustn't be a name that gets a value, since
    // that would be the first statement of a body. Nothing has been changed when this returns
    // false, so the caller can go on reading.
    const bool isCount =
        words_[at_].kind != ASSIGNED_NAME && end > at_ && (words_[at_].kind == '(' || words_[block].kind == LBRACE);
    if (!isCount) return false;
    const Text name = FreeName("n");
    // With 5, n runs from 0 to 4. The word "times" is overwritten as well.
    Write(first, block,
          "let " + name + " = 0 for " + name + " while " + name + " < " + words_.WithoutBracket(at_, end));
    at_ = block;
    ReadLoop(endOfDo);
    return true;
}

// do { ... } while a > 1, and Do ... Loop Until a > 1
void Reader::ReadRepeated()
{
    const std::size_t first = at_++, outer = locals_.size();
    // With the condition ahead, the body may not run at all, so this is an ordinary while loop.
    if (IsKeyword(at_, {u"while", u"until"})) return ReadWhile(first, at_, endOfDo);
    if (ReadTimes(first)) return;
    // The condition may need what the first run does: do { i = i + 1 } while l[i] < 5
    const Text name = FreeName("n"), more = FreeName("more");
    const bool hasBraces = words_[at_].kind == LBRACE, isBasic = !hasBraces && HasBehind(at_, endOfDo);
    const Loop outerLoop = std::exchange(loop_, {isBasic ? endOfDo.ofWhat : View(), at_, true});
    // The first run mustn't depend on the condition, so a variable that starts as true stands in
    // for it. The body "i = i + 1" with "while i < 5" gets "more = i < 5" as its last statement.
    Write(first, at_,
          "let " + more + " = true let " + name + " = 0 for " + name + " while " + more + (hasBraces ? "" : " {"));
    if (hasBraces) {
        ReadBraces("");
        // Goes back to the closing brace, so that it is overwritten together with the condition
        // behind it. If the text has ended, there is no brace to go back to.
        at_ -= !IsAtEnd();
    } else {
        // In Basic, "while" may begin an inner loop, so there only "loop" ends the body. Elsewhere
        // "while" is the end itself.
        const auto isEnd = [&] { return IsKeyword(at_, {u"until", isBasic ? View(u"loop") : View(u"while")}); };
        for (ReadSeparators(); !IsAtEnd() && !isEnd(); ReadSeparators()) ReadStatement();
    }
    loop_ = outerLoop;
    // Behind a closing brace or "loop" the condition begins one word later. Otherwise the body has
    // stopped right at "until" or "while".
    const std::size_t end = at_, keyword = end + (hasBraces || isBasic);
    if (!IsKeyword(keyword, {u"while", u"until"})) Fail();
    if (!areUnderstood_) return FailWhole(); // it would never end
    at_ = words_.EndOfValue(keyword + 1);
    Write(end, at_, more + " = " + Condition(keyword) + " }");
    EndLocals(outer);
}

// Loops through lists

// (6mm, 8mm) and Array(6, 8) are lists, too.
Text Reader::ItemsOf(std::size_t list, std::size_t end) const
{
    // A bracket around one value is just a bracket, so (Walls) stays as it is, but Array(6) is a
    // list even with a single item.
    const bool isArray = words_.Is(list, u"array") && words_[list + 1].kind == '(';
    const std::size_t bracket = list + isArray;
    const bool isWritten = words_[bracket].kind == '(' && words_.EndOfBracket(bracket) == end;
    const bool isList = isWritten && (isArray || words_.Arguments(bracket).size() > 1);
    return isList ? "List" + words_.Text(bracket, end) : words_.Text(list, end);
}

// foreach (x in l) { ... }, for x in l: and for (double x : l)
void Reader::ReadFor()
{
    // Tells the kinds of loops apart by the words behind "for". The order matters: pairs,
    // conditions and the own forms are recognised by their place, before "each", brackets and
    // types are skipped.
    const std::size_t first = at_++;
    if (words_[at_ + 1].kind == ',') return ReadPairs(first);
    if (IsKeyword(at_, {u"while", u"until"})) return ReadWhile(first, at_, endOfFor);
    if (IsKeyword(at_ + 1, {u"inside", u"while"})) { // as it has to be
        if (words_[first].kind != FOR) Write(first, at_, "for");
        at_ = words_.EndOfValue(at_ + 2);
        return ReadLoop(endOfFor);
    }
    at_ += IsKeyword(at_, {u"each"});
    // From here on, 0 stands for a head without a bracket.
    const std::size_t end = words_[at_].kind == '(' ? words_.EndOfBracket(at_) : 0;
    std::size_t item = at_ + (end > 0);
    while (IsDeclaring(item) || TypeAt(item).GetLengthInChar()) ++item;
    // A colon separates the item from the list only within a bracket. Without one, it begins the
    // block of a Python loop.
    const bool isOverItems =
        words_.IsAnyOf(item + 1, {u"in", u"of", u"inside"}) || (end && words_[item + 1].kind == ':');
    if (!isOverItems) return ReadCounted(first, item, end);
    const std::size_t list = item + 2;
    at_ = end ? end : words_.EndOfValue(list);
    if (words_.Is(list, u"range")) return ReadPythonRange(first, item, list + 1);
    const Text own = "for " + words_.Text(item, item + 1) + " inside";
    const Text items = ItemsOf(list, end ? end - 1 : at_);
    // Replaces no more than needed: the whole head if a bracket goes or the list changes, only the
    // word before the list if "for" and the item are already right, and otherwise all up to the
    // list.
    if (end || !(items == words_.Text(list, at_)))
        Write(first, at_, own + " " + items);
    else if (item == first + 1 && words_[first].kind == FOR)
        Write(item + 1, list, "inside");
    else
        Write(first, list, own);
    ReadLoop(endOfFor);
}

// for n, m in zip(Counts, Masses): Total += n*m
void Reader::ReadPairs(std::size_t first)
{
    // The body is read first only to find where the loop ends. Its changes are dropped again,
    // because the replacement for the pairs covers the loop as a whole.
    std::vector<QarZebTextChange>& changes = statements_.back().changes;
    const std::size_t count = changes.size();
    while (!IsAtEnd() && words_[at_].kind != ':') ++at_;
    ReadLoop(endOfFor);
    const QarZebWayOut own = QarZebForeignQuery(names_).InsteadOfPairs(first, at_);
    if (!own) return Fail();
    changes.resize(count); // the statements in it are read again
    std::ranges::copy(own.changes, std::back_inserter(changes));
}

// Loops that count

// Where the variable begins. Empty when something else has its name.
Text Reader::StartOfCount(const Count& count)
{
    // Declares the variable, or sets it again if it is already a local integer. A parameter or
    // another local gives the empty text, since counting would overwrite it.
    const auto& [variable, value, end] = count;
    // The name is compared without back quotes, but written with them. An empty range of words, as
    // for range(5), starts at 0.
    const Text written = words_.Text(variable, variable + 1), name = QarZebValueServices::SuppressBackQuote(written),
               start = written + " = " + (value < end ? words_.Text(value, end) : Text("0"));
    const bool isInteger = AreWhole(value, end), isPlain = end <= value + 1 && words_[value].kind == INTEGER_NUMBER;
    const Local* present = FindLocal(name);
    if (present || IsParameter(name)) return present && present->isInteger ? start : Text();
    locals_.push_back({name, isInteger});
    // A plain 1 is an integer by itself, whereas a whole value that is calculated, such as k + 1,
    // needs the type beside the name.
    return "let " + (isInteger && !isPlain && value < end ? written + " (Integer) " : Text()) + start;
}

// The own loop adds 1. Any other step is done at its end, while something else is counted.
void Reader::ReadCount(std::size_t first, const Count& count, const Steps& steps)
{
    const auto& [before, condition, step] = steps;
    const Text name = words_.Text(count.variable, count.variable + 1), start = StartOfCount(count);
    // The name is noted before failing, so that it is known which one was taken.
    if (!start.GetLengthInChar()) {
        takenName_ = words_[count.variable];
        return Fail();
    }
    // This compares texts, so only a step in exactly this form lets the variable be the counter.
    // For i = i + 2 the head is "let i = 1 let n = 0 for n while i < 5", and the step goes to the
    // end of the body.
    const bool isByOne = step == name + " = " + name + " + 1";
    const Text counter = isByOne ? name : FreeName("n"), other = isByOne ? "" : " let " + counter + " = 0";
    Write(first, at_, before + start + other + " for " + counter + " while " + condition);
    ReadLoop(endOfFor, isByOne ? "" : step);
    if (!areUnderstood_ && !isByOne) FailWhole(); // it would never end without its step
}

// Looks for words that assign to the name or call something of it as a statement. Each word is
// judged by the one before it, so the range mustn't begin at the very first word.
bool Reader::IsChanged(const Text& name, std::size_t begin, std::size_t end) const
{
    for (std::size_t i = begin; i < end; ++i) {
        // Behind an operator, an opening bracket or a comma, the object is only read, as in
        // 2*l.Size(), and doesn't count as changed.
        const bool isInValue =
            words_.BindingOf(i - 1) != QarZebBinding::None || words_.IsOfKind(i - 1, {'(', ',', '['});
        const bool isCalled = words_[i].kind == OBJECT_NAME && !isInValue; // l.Append(5)
        if (words_.Text(i, i + 1) == name && (IsTarget(i) || isCalled)) return true;
    }
    return false;
}

// Loops that know their last value before they begin. The own one asks for it each time.
void Reader::ReadRange(std::size_t first, const Count& count, const Range& range)
{
    const auto& [limit, end, step, endOfStep, isPython] = range;
    const bool hasStep = step < endOfStep, isDown = hasStep && words_[step].kind == '-';
    // The sign of the step decides between "<" and ">", which has to be known when the head is
    // written. A variable as step could go either way.
    if (hasStep && !words_.IsNumber(step + isDown)) return Fail(); // up or down
    const std::size_t block = at_;
    Text last = words_.Text(limit, end), start;
    // If the text changes any word of the limit from the body on, the limit is kept in a variable
    // first: To k becomes "let last = k", and the loop compares with last. One changed word is
    // enough, as the whole limit is saved.
    for (std::size_t i = limit; i < end && !start.GetLengthInChar(); ++i)
        if (IsChanged(words_.Text(i, i + 1), block, words_.End())) {
            const Text name = FreeName("last");
            start = "let " + name + " = " + std::exchange(last, name) + " ";
        }
    const Text name = words_.Text(count.variable, count.variable + 1),
               added = hasStep ? words_.Text(step + isDown, endOfStep) : Text("1"),
               comparison = Text(isDown ? " >" : " <") + (isPython ? " " : "= ");
    // Python stops before its limit, Basic includes it. range(5, 1, -2) gives x > 1 with x = x -
    // 2, and To 5 gives i <= 5. The sign is in the operator, so the step is added without it.
    ReadCount(first, count, {start, name + comparison + last, name + " = " + name + (isDown ? " - " : " + ") + added});
    if (!isPython) return;
    // There, the variable keeps its last value, and the loop doesn't look at it.
    std::size_t next = at_;
    while (next < words_.End() && !(words_.Text(next, next + 1) == name)) ++next;
    // After range(1, 5) the variable is 4 there, but 5 here. That matters only if the next mention
    // reads it, not if it gets a new value or begins another loop.
    const bool isRead = next < words_.End() && !IsTarget(next) && !IsKeyword(next - 1, {u"for"});
    if (!isRead && !IsChanged(name, block, at_)) return;
    FailWhole();
}

// for x in range(1, 5, 2):
void Reader::ReadPythonRange(std::size_t first, std::size_t variable, std::size_t bracket)
{
    const std::size_t close = words_.EndOfBracket(bracket) - 1;
    std::vector<std::pair<std::size_t, std::size_t>> arguments;
    // Goes on behind the comma that follows each argument.
    for (std::size_t i = bracket + 1; i < close; i = arguments.back().second + 1)
        arguments.emplace_back(i, words_.EndOfValue(i));
    if (arguments.empty() || arguments.size() > 3 || words_[close].kind != ')') return Fail();
    // A single argument is the limit, so an empty start goes in front of it. Filling up to three
    // then leaves a missing step empty, which means a step of 1.
    if (arguments.size() == 1) arguments.insert(arguments.begin(), {0, 0});
    arguments.resize(3);
    const auto &start = arguments[0], &limit = arguments[1], &step = arguments[2];
    ReadRange(first, {variable, start.first, start.second}, {limit.first, limit.second, step.first, step.second, true});
}

// for (i = 1; i < 5; i += 2) and For i = 1 To 5 Step 2
void Reader::ReadCounted(std::size_t first, std::size_t variable, std::size_t endOfBracket)
{
    // These positions suppose one word between the parts, either "To" and "Step" or semicolons.
    // They mean nothing until the checks below have found those words.
    const std::size_t value = variable + 2, endOfValue = words_.EndOfValue(value), limit = endOfValue + 1,
                      end = words_.EndOfValue(limit), step = end + 1;
    if (words_[variable].kind != ASSIGNED_NAME || end == limit) return Fail();
    const Count count = {variable, value, endOfValue};
    if (IsKeyword(endOfValue, {u"to"})) {
        const bool hasStep = IsKeyword(end, {u"step", u"by"});
        // Without a step, both ends are the same position, which marks it as missing.
        const std::size_t endOfStep = hasStep ? words_.EndOfValue(step) : step;
        // The body begins behind the bracket if there is one, otherwise behind the last part that
        // was read.
        at_ = endOfBracket ? endOfBracket : hasStep ? endOfStep : end;
        return ReadRange(first, count, {limit, end, step, endOfStep, false});
    }
    if (!endOfBracket || words_[endOfValue].kind != ';' || words_[end].kind != ';') return Fail();
    at_ = endOfBracket;
    const auto change = FindChange(step);
    // A short form such as i += 2 is written out as an assignment. Anything else is taken as it
    // stands, without the closing bracket.
    const Text own = change ? change->target + " = " + change->value : words_.Text(step, endOfBracket - 1);
    // The condition is passed on unchanged, with nothing saved ahead, as a loop of this style asks
    // for it before each run, too.
    ReadCount(first, count, {"", words_.Text(limit, end), own});
}

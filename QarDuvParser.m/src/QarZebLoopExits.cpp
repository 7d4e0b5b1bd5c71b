#include "ExpressionGrammar.h"
#include "QarZebStatementReader.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <utility>

// Loops that are left early. The language's own ones end by their condition alone, so that what "break" and "continue"
// leave out has to stand behind one. They are told when nothing else of the statement has to change: all blocks have
// their braces then.

using Reader = QarZebStatementReader;
using Text = QarUnicodeString;

// break, Exit For, continue
void Reader::ReadExit()
{
    const std::size_t first = at_++;
    const bool isSkip = IsKeyword(first, {u"continue"}), isNamed = !loop_.name.empty() && words_.Is(at_, loop_.name);
    if ((IsKeyword(first, {u"exit"}) && !isNamed) || !(isSkip ? loop_.canBeSkipped : loop_.canBeLeft)) return Fail();
    at_ += isNamed;
    const bool hasStep = isSkip && loop_.step.GetLengthInChar() > 0;
    if (isNamed || hasStep) Write(first, at_, isSkip ? (hasStep ? loop_.step + " " : Text()) + "continue" : "break");
    exits_.push_back({first, loop_.block, isSkip});
}

// Those of one loop. The next reading finds the others.
void Reader::TellExits()
{
    std::vector<Exit> exits = std::exchange(exits_, {});
    if (exits.empty() || !areUnderstood_ || !statements_.back().changes.empty()) return;
    const Exit first = exits[0];
    std::erase_if(exits, [&](const Exit& exit) { return exit.isSkip || exit.loop != first.loop; });
    if (exits.empty())
        TellSkip(first);
    else
        TellBreaks(first.loop, exits);
}

std::size_t Reader::EndOfOuter(std::size_t word) const { return words_.EndOfBracket(words_.BracketAround(word)) - 1; }

// if a > 1 { continue } b = 2
void Reader::TellSkip(const Exit& exit)
{
    const std::size_t block = words_.BracketAround(exit.word), next = words_.EndOfBracket(block),
                      end = EndOfOuter(block);
    std::size_t choice = block;
    while (choice > QarZebWords::First && words_[choice].kind != IF) --choice;
    const bool isPlain = block != exit.loop && exit.word + 2 == next && next < end && words_[next].kind != ELSE &&
                         words_[choice - 1].kind != ELSE && words_.EndOfValue(choice + 1) == block,
               isLast = std::ranges::all_of(exit.behind, [&](std::size_t word) {
                   return word == next || word >= words_.EndOfBracket(exit.loop) || word == EndOfOuter(word);
               });
    if (!isPlain || !isLast) return Fail();
    if (exit.word == block + 1) {
        Write(choice, next, "if not(" + words_.WithoutBracket(choice + 1, block) + ") {");
    } else {
        Remove(exit.word);
        InsertBefore(next, "else { ");
    }
    InsertBefore(end, "} ");
}

void Reader::TellBreaks(std::size_t loop, const std::vector<Exit>& breaks)
{
    std::set<std::size_t> guarded; // begins behind a choice that may leave the loop
    for (const Exit& exit : breaks) {
        if (exit.word + 2 != words_.EndOfBracket(words_.BracketAround(exit.word))) return Fail();
        std::ranges::copy_if(exit.behind, std::inserter(guarded, guarded.end()), [&](std::size_t word) {
            return word < words_.EndOfBracket(loop) && word != EndOfOuter(word);
        });
    }
    std::size_t keyword = loop;
    while (keyword >= QarZebWords::First && words_[keyword].kind != FOR) --keyword;
    if (words_[keyword].kind != FOR) return Fail();
    const bool isCounting = words_[keyword + 2].kind == WHILE;
    const Text isDone = FreeName("isDone"), guard = "if not(" + isDone + ") { ";
    InsertBefore(keyword, "let " + isDone + " = false ");
    if (isCounting)
        KeepCount(keyword, loop, guard);
    else
        guarded.insert(loop + 1);
    for (const std::size_t next : guarded) {
        InsertBefore(next, guard);
        InsertBefore(EndOfOuter(next), "} ");
    }
    if (isCounting) EndCount(keyword + 3, loop, isDone);
    for (const Exit& exit : breaks) Write(exit.word, exit.word + 1, isDone + " = true");
}

// The own loop would still add 1 to a variable that is read behind it.
void Reader::KeepCount(std::size_t keyword, std::size_t loop, const Text& guard)
{
    const std::size_t variable = keyword + 1, end = words_.EndOfBracket(loop);
    const Text name = words_.Text(variable, variable + 1);
    std::size_t next = end;
    while (next < words_.End() && !(words_.Text(next, next + 1) == name)) ++next;
    if (next >= words_.End() || words_[next - 1].kind == LET) return;
    const Text counter = FreeName("n");
    InsertBefore(keyword, "let " + counter + " = 0 ");
    Write(variable, keyword + 2, counter);
    InsertBefore(end - 1, guard + name + " = " + name + " + 1 } ");
}

// Its condition is still computed once the loop is left, where it may fail: l[i] < 5
void Reader::EndCount(std::size_t condition, std::size_t loop, const Text& isDone)
{
    const Text written = words_.Text(condition, loop), goesOn = "not(" + isDone + ")";
    const auto mayFailAt = [&](std::size_t i) {
        const bool hasArguments = words_[i].kind == FUNCTION_NAME && words_[i + 2].kind != ')';
        return words_.IsOfKind(i, {'[', '/'}) || (hasArguments && !words_.Is(i, u"len"));
    };
    bool mayFail = false;
    for (std::size_t i = condition; i < loop; ++i) mayFail = mayFail || mayFailAt(i);
    const bool isAlways = loop == condition + 1 && words_.Is(condition, u"true"),
               isJoined = words_.EndOfValue(condition, QarZebBinding::Comparison) < loop;
    const Text joined = " and " + (isJoined ? "(" + written + ")" : written);
    Write(condition, loop, goesOn + (mayFail || isAlways ? Text() : joined) + " ");
    if (!mayFail) return;
    InsertBefore(loop + 1, "if " + written + " { ");
    InsertBefore(words_.EndOfBracket(loop) - 1, "} else { " + isDone + " = true } ");
}

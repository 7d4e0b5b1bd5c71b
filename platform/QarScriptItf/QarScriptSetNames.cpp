/*
 * Works out from the words of a script which names its subroutines set, and which arguments so
 * change a variable of the caller. The constructor reads the arguments behind each heading. `Find`
 * gathers in `subroutines_` what statements set and what is handed on, then `FollowHanded` carries
 * this back from called to calling subroutines. `Find` moves the names out, so it gives its result
 * once. Words and numbers are held by reference and have to outlive the object.
 */
#include "QarScriptSetNames.h"

#include "QarScriptFunctions.h"

#include <algorithm>
#include <ranges>

QarScriptSetNames::QarScriptSetNames(const std::vector<Word>& words, const std::vector<std::size_t>& headings,
                                     const std::map<QarUnicodeString, int>& numbers)
    : words_(words), numbers_(numbers)
{
    // The place in `subroutines_` has to equal the number in `numbers`, which `FollowHanded` uses
    // as an index.
    for (const std::size_t heading : headings) subroutines_.push_back({heading, FindArguments(heading)});
}

// Calls may give too many.
bool QarScriptSetNames::Subroutine::Sets(int argument) const
{
    return argument < static_cast<int>(arguments.size()) && names.contains(arguments[argument]);
}

std::vector<QarScriptSetNames::Found> QarScriptSetNames::Find()
{
    for (Subroutine& subroutine : subroutines_) {
        FindSet(subroutine);
        FindHanded(subroutine);
    }
    // Needs the names of all subroutines, since a call may lead to one further down.
    FollowHanded();
    std::vector<Found> all;
    for (Subroutine& subroutine : subroutines_) {
        Found& found = all.emplace_back();
        for (int i = 0; i < static_cast<int>(subroutine.arguments.size()); ++i)
            found.isHandedBack.push_back(subroutine.Sets(i));
        // `Sets` looks into these names, so they may go only after the flags are done.
        found.names = std::move(subroutine.names);
    }
    return all;
}

std::vector<QarUnicodeString> QarScriptSetNames::FindArguments(std::size_t heading) const
{
    std::vector<QarUnicodeString> names;
    for (std::size_t i = heading + 1; !QarEndsScriptStatement(words_[i].kind); ++i) {
        if (words_[i].kind != Word::Open && words_[i].kind != Word::Comma) continue;
        i += words_[i + 1].kind == Word::ByRef;
        const bool isHandedBack = words_[i + 1].kind == Word::Name;
        names.push_back(isHandedBack ? words_[i + 1].name : QarUnicodeString());
        i += isHandedBack && words_[i + 2].kind == Word::Open; // an array
    }
    return names;
}

void QarScriptSetNames::FindSet(Subroutine& subroutine) const
{
    for (std::size_t i = subroutine.heading; !QarEndsScriptSubroutine(words_, i); ++i) {
        if (!QarBeginsScriptStatement(words_, i)) continue;
        const Word &word = words_[i], &next = words_[i + 1];
        // `const x = 3` declares, while in `const = 3` no name follows, and the other branches
        // decide.
        const bool isConstant = word.name == "const" && next.kind == Word::Name;
        if (word.kind == Word::Dim || word.kind == Word::ReDim || isConstant)
            FindDeclared(subroutine, i + 1);
        else if (word.kind == Word::Let || word.kind == Word::Set || word.kind == Word::For)
            subroutine.names.insert(words_[i + (next.kind == Word::Each ? 2 : 1)].name);
        else if (word.kind == Word::Name && next.kind == Word::Equal)
            subroutine.names.insert(word.name);
    }
}

void QarScriptSetNames::FindDeclared(Subroutine& subroutine, std::size_t position) const
{
    int open = 0;
    // In `Dim a(2, 3), b`, the first comma comes while `open` is 1 and is passed over. The second
    // comes at 0, so `b` is taken. Sizes and the values of constants are never taken.
    for (bool isNext = true; !QarEndsScriptStatement(words_[position].kind); ++position) {
        const Word& word = words_[position];
        if (isNext && word.kind == Word::Name) subroutine.names.insert(word.name);
        open += (word.kind == Word::Open) - (word.kind == Word::Close);
        isNext = (word.kind == Word::Comma && !open) || word.name == "preserve";
    }
}

// A constant such as `Pi` is handed over for its value.
void QarScriptSetNames::FindHanded(Subroutine& subroutine) const
{
    struct Call {
        int subroutine; // -1 for anything else with brackets
        int argument = 0;
    };
    const auto callOf = [&](const Word& word) {
        const auto found = numbers_.find(word.name);
        return Call{found == numbers_.end() ? -1 : found->second};
    };
    std::vector<Call> calls; // around the word
    for (std::size_t i = subroutine.heading + 1; !QarEndsScriptSubroutine(words_, i); ++i) {
        const Word &word = words_[i], &before = words_[i - 1], &next = words_[i + 1];
        // The first word of a statement may call without brackets, as in `f a, b`, so it starts
        // the list. Starting anew on an empty list also keeps `back` and `pop_back` valid where
        // more brackets close than open.
        if (calls.empty() || QarBeginsScriptStatement(words_, i) || before.kind == Word::Call) calls = {callOf(word)};
        const bool begins = before.kind == Word::Comma || before.kind == Word::Open || before.kind == Word::Name;
        const bool ends =
            next.kind == Word::Comma || next.kind == Word::Close || QarEndsScriptStatement(words_[i + 1].kind);
        const bool isHanded = word.kind == Word::Name && begins && ends && calls.back().subroutine >= 0;
        if (isHanded && !QarFindScriptConstant(word.name))
            subroutine.handed.push_back({word.name, calls.back().subroutine, calls.back().argument});
        // In `g f(a, b), c`, the bracket puts `f` on top, so `a` and `b` are its arguments 0 and
        // 1. Closing it uncovers `g`, still at 0, and the next comma makes `c` its argument 1.
        if (word.kind == Word::Open) calls.push_back(callOf(before));
        if (word.kind == Word::Close) calls.pop_back();
        if (word.kind == Word::Comma && !calls.empty()) ++calls.back().argument;
    }
}

// A subroutine sets what it hands to others that set their argument, perhaps still further inside.
void QarScriptSetNames::FollowHanded()
{
    bool isNew = false;
    const auto follow = [&](Subroutine& subroutine) {
        for (const auto& [name, called, argument] : subroutine.handed)
            if (subroutines_[called].Sets(argument)) isNew |= subroutine.names.insert(name).second;
    };
    // If A hands to B, and B to C, which sets its argument, the way down marks B and the way back
    // marks A. Calls in a circle may need more rounds. Names are only added, from a limited
    // number, so this ends.
    do {
        isNew = false;
        std::ranges::for_each(subroutines_, follow);
        std::ranges::for_each(subroutines_ | std::views::reverse, follow);
    } while (isNew);
}

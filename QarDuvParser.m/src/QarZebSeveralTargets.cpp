/*
 * Splits a statement with several targets into single assignments. SeveralAt recognizes the two
 * forms, a, b = 1, 2 and a = b = 3, and ReadSeveral passes them to ReadValues or ReadShared. Both
 * move at_ behind what they have read and build the new text with Give, which also declares new
 * variables. An empty text from them means that the statement can't be split, and the reading
 * fails.
 */
#include "ExpressionGrammar.h"
#include "QarIZebType.h"
#include "QarNameForms.h"
#include "QarZebMajordome.h"
#include "QarZebStatementReader.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Statements of other languages that give several things a value at once. Here, each has its own.

using Reader = QarZebStatementReader;
using Text = QarUnicodeString;

// Where each of them stands, and the sign behind them. Nothing for a single one.
Reader::Targets Reader::TargetsAt(std::size_t first, int separator) const
{
    Targets targets = {{}, first};
    for (std::size_t name = first;; name = targets.end + 1) {
        // With "=", a word that is no name is the value, so the targets before it stand: a = b = 3
        // gives a and b. In a list with commas, it means that there are no targets at all.
        if (!words_.IsOfKind(name, {NAME, PATH_NAME, ASSIGNED_NAME})) return separator == '=' ? targets : Targets();
        const std::size_t end = words_.EndOfOperand(name);
        // A name without a single "=" behind it belongs to the value: c in a = b = c, and also b
        // in a = b == c.
        if (separator == '=' && (words_[end].kind != '=' || words_[end + 1].kind == '=')) return targets;
        targets.names.push_back(name);
        targets.end = end;
        if (words_[end].kind != separator) return targets;
    }
}

Reader::Targets Reader::SeveralAt(std::size_t first) const
{
    const Targets listed = TargetsAt(first, ','), joined = TargetsAt(first, '=');
    // The commas need an "=" behind the last name; otherwise they separate something else.
    if (listed.names.size() > 1 && words_[listed.end].kind == '=') return listed;
    return joined.names.size() > 1 && !MayCompare(joined) ? joined : Targets();
}

bool Reader::ReadSeveral(std::size_t first)
{
    // The word behind the first target tells the forms apart: a comma for a list, "=" for a shared
    // value.
    const auto [names, end] = SeveralAt(first);
    if (names.empty()) return false;
    const bool isList = words_[words_.EndOfOperand(first)].kind == ',';
    at_ = end + 1;
    const Text own = isList ? ReadValues(names) : ReadShared(names);
    if (own.GetLengthInChar())
        Write(first, at_, own);
    else
        Fail();
    // True even after a failure: the form was recognized, so the caller must not try to read it as
    // another one.
    return true;
}

// Basic compares in isEqual = a = b.
bool Reader::MayCompare(const Targets& targets) const
{
    const auto& [names, end] = targets;
    const QarIZebType_var type = words_.TypeOf(names[0], names_);
    // A first target that is a truth takes the result of a comparison, unless a Boolean constant
    // stands behind the last "=", as in a = b = true.
    if (type) return type->IsaBoolean() && words_[end + 1].kind != BOOLEAN;
    // Without a type for the first target, one known type among the others is enough to suspect a
    // comparison.
    return !std::ranges::all_of(names, [&](std::size_t name) { return !words_.TypeOf(name, names_); });
}

// Width = Height = Base/2
Text Reader::ReadShared(const std::vector<std::size_t>& names)
{
    // The last name gets the value and the others copy it, so the value is written once: "Height =
    // Base/2 Width = Height".
    const std::size_t value = at_, last = names.back();
    at_ = EndOfValue(value);
    if (at_ == value) return {};
    Text own = Give(last, value, at_);
    for (const std::size_t name : names)
        if (name != last) own += " " + Give(name, last, words_.EndOfOperand(last));
    return own;
}

// A variable begins with it.
Text Reader::Give(std::size_t name, std::size_t value, std::size_t end)
{
    const Text written = words_.Text(name, words_.EndOfOperand(name)), own = written + " = " + words_.Text(value, end);
    if (!IsNew(name)) return own;
    // Later statements find the new variable in locals_, under its name without back quotes.
    locals_.push_back({QarZebValueServices::SuppressBackQuote(written), AreWhole(value, end)});
    return "let " + own;
}

// 200mm, 100mm, and (200mm, 100mm) if Large else (120mm, 60mm)
Text Reader::ReadValues(const std::vector<std::size_t>& names)
{
    const bool hasBracket = words_.IsOfKind(at_, {'(', '['});
    const std::size_t end = hasBracket ? words_.EndOfBracket(at_) : 0;
    at_ += hasBracket;
    Text own;
    for (std::size_t i = 0; i < names.size(); ++i) {
        const std::size_t value = at_;
        at_ = EndOfValue(value);
        const Text given = words_.Text(value, at_);
        // A value that mentions an earlier target would read it after its change. In a, b = b, a,
        // the second value is a, which "a = b" has already overwritten, so nothing is returned.
        const bool isChanged = std::any_of(names.begin(), names.begin() + i, [&](std::size_t name) {
            return QarFindWord(given.Units(), words_.Text(name, words_.EndOfOperand(name)).Units()) != View::npos;
        });
        // Each value but the last needs a comma behind it. The last one has to end right before
        // the closing bracket, if there is one.
        const bool isLast = i + 1 == names.size(),
                   isEnded = isLast ? !hasBracket || at_ + 1 == end : words_[at_].kind == ',';
        if (at_ == value || isChanged || !isEnded) return {};
        own += (i > 0 ? " " : "") + Give(names[i], value, at_);
        at_ += !isLast;
    }
    if (!hasBracket) return own;
    at_ = end;
    // a, b = (1, 2) if c else (3, 4) becomes "if c { a = 1 b = 2 } else { a = 3 b = 4 }".
    if (!IsKeyword(at_, {u"if"})) return own;
    const std::size_t condition = at_ + 1, other = words_.EndOfValue(condition);
    at_ = other + 1;
    if (!IsKeyword(other, {u"else"}) || !words_.IsOfKind(at_, {'(', '['})) return {};
    // The other branch may itself choose. Its text begins with "if " then and follows the else
    // without braces of its own.
    const Text rest = ReadValues(names);
    // A declaration at the start of the first branch is refused, as it would stand inside the
    // braces of that branch.
    if (!rest.GetLengthInChar() || own.Units().starts_with(u"let ")) return {};
    const bool goesOn = rest.Units().starts_with(u"if ");
    return "if " + words_.Text(condition, other) + " { " + own + " } else " + (goesOn ? rest : "{ " + rest + " }");
}

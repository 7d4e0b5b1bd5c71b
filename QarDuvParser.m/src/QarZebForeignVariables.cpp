/*
 * Reads declarations and assignments of other languages and writes them with "let" and own types.
 * The methods belong to QarZebStatementReader and share at_, the word where reading goes on, and
 * locals_, the variables known so far. ReadDeclaration gathers variables with ReadVariable and has
 * Declare write them; ReadValue declares a new name at its first value. At the end of a block,
 * EndLocals removes its variables again. Whatever can't be written faithfully goes to Fail.
 */
#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarIZebMagnitude.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarZebMajordome.h"
#include "QarZebStatementAround.h"
#include "QarZebStatementReader.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <utility>

// Variables that other languages declare with a type, or not at all.

using Reader = QarZebStatementReader;
using Text = QarUnicodeString;
using View = std::u16string_view;

// Names are compared without back quotes, so that both ways to write them find the same variable.
static Text NameIn(const Text& written) { return QarZebValueServices::SuppressBackQuote(written); }

// Known names

bool Reader::IsParameter(const Text& name) const
{
    // A holder may also be a local one of the text, which doesn't count as a parameter.
    const QarIZebFvar_var holder = names_.FindHolder(name);
    return holder && !names_.LocalParams()->Locate(holder);
}

// Also finds variables that EndLocals has moved before their statement. The pointer leads into the
// list itself, so don't keep it when locals_ changes.
const Reader::Local* Reader::FindLocal(const Text& name) const
{
    for (const auto* locals : {&locals_, &wholeLocals_})
        if (const auto found = std::ranges::find(*locals, name, &Local::name); found != locals->end()) return &*found;
    return nullptr;
}

// Remembers each name it gives, so that a later call for the same wish doesn't get it again.
Text Reader::FreeName(const Text& wanted)
{
    return madeNames_.emplace_back(QarZebFreeName(wanted, words_, names_, madeNames_));
}

bool Reader::IsTarget(std::size_t i) const
{
    return words_[i].kind == ASSIGNED_NAME || (words_.IsOfKind(i, {NAME, PATH_NAME}) && FindChange(i));
}

// Whether anything but the values that it gets itself depends on the variable.
bool Reader::IsUsed(std::size_t variable) const
{
    // For each place with the name, goes back to the target of its value or to the beginning of
    // the expression. In a = a + 1 the target is a itself, which doesn't count; in b = a it is b,
    // and in "if a > 3" the search ends at the "if", so both are uses.
    const Text name = words_.Text(variable, variable + 1);
    const auto endsValue = [&](std::size_t i) {
        return words_.IsOfKind(i, {0, LBRACE, RBRACE, ';', ':', IF, THEN, ELSE, FOR, WHILE, RULE_EDIT_MODE}) ||
               words_.IsAnyOf(i, {u"if", u"while", u"until", u"elif", u"elseif", u"switch", u"case"});
    };
    for (std::size_t i = QarZebWords::First; i < words_.End(); ++i) {
        if (i == variable || !(words_.Text(i, i + 1) == name) || IsTarget(i)) continue;
        std::size_t before = i - 1;
        while (!endsValue(before) && !IsTarget(before)) --before;
        if (endsValue(before) || !(words_.Text(before, before + 1) == name)) return true;
    }
    return false;
}

// A local has to be an integer, and any other name a parameter; an unknown one means no. Units are
// left out. Only then is form_ asked about the same words.
bool Reader::AreWhole(std::size_t begin, std::size_t end) const
{
    for (std::size_t i = begin; i < end; ++i) {
        if (!words_.IsOfKind(i, {NAME, PATH_NAME}) || words_.IsUnit(i)) continue;
        const Text name = NameIn(words_.Text(i, i + 1));
        const Local* local = FindLocal(name);
        if (local ? !local->isInteger : !IsParameter(name)) return false;
    }
    return form_.AreWhole(begin, end);
}

// Declarations

// Of a variable that other languages declare with that word. Empty for any other word.
static Text TypeNamed(const Text& word)
{
    static constexpr struct {
        const char *foreign, *own;
    } types[] = {{"int", "Integer"},    {"integer", "Integer"}, {"long", "Integer"}, {"short", "Integer"},
                 {"double", "Real"},    {"float", "Real"},      {"single", "Real"},  {"decimal", "Real"},
                 {"number", "Real"},    {"string", "String"},   {"str", "String"},   {"bool", "Boolean"},
                 {"boolean", "Boolean"}};
    // The table is in small letters, so that Int and INT are found, too.
    Text small = word;
    small.ToLower();
    const auto* type = std::ranges::find_if(types, [&](const auto& row) { return small == row.foreign; });
    if (type != std::end(types)) return type->own;
    // Any other type is looked up as it was written, not in small letters.
    return QarParmDictionary::FindType(word) ? QarZebValueServices::AsWritten(word) : Text();
}

bool Reader::IsDeclaring(std::size_t i) const
{
    return IsKeyword(i, {u"let", u"var", u"dim", u"const", u"static", u"final", u"auto"});
}

// That stands before a name.
Text Reader::TypeAt(std::size_t i) const
{
    // The name has to stand on the same line. Otherwise a name at the end of one line would be
    // read as the type of the next.
    const bool isBeforeName = words_.IsOfKind(i + 1, {NAME, ASSIGNED_NAME}) && !words_.BeginsLine(i + 1);
    return words_[i].kind == NAME && isBeforeName ? TypeNamed(words_.Text(i, i + 1)) : Text();
}

bool Reader::IsDeclaration() const { return IsDeclaring(at_) || TypeAt(at_).GetLengthInChar(); }

// A value that is whole, or may keep its decimals, stays as it is. Otherwise CutOff puts int()
// around it, and Rounded gives an empty text, on which the callers fail.
Text Reader::With(Decimals decimals, std::size_t value, std::size_t end) const
{
    const Text written = words_.Text(value, end);
    if (decimals == Decimals::Kept || AreWhole(value, end)) return written;
    return decimals == Decimals::CutOff ? "int(" + written + ")" : Text();
}

// The type may stand before all variables, or behind each: let a (Real), Dim a As Double, let a: Length = 5mm
bool Reader::ReadVariable(Variable& variable, bool isInBracket)
{
    if (!words_.IsOfKind(at_, {NAME, PATH_NAME, ASSIGNED_NAME, FUNCTION_NAME})) return false;
    variable.name = at_++;
    // In let (a, b) = 17, steps over the closing bracket behind b, so that the "=" is found next.
    at_ += isInBracket && words_[at_].kind == ')';
    // Without "as" or a colon, this is at_ itself, and the type is looked for right behind the
    // name.
    const std::size_t behindSign = at_ + (IsKeyword(at_, {u"as"}) || words_[at_].kind == ':');
    const Text type = words_.BeginsLine(behindSign) ? Text() : TypeNamed(words_.Text(behindSign, behindSign + 1));
    if (words_[at_].kind == '(') {
        variable.type = words_.Text(at_ + 1, words_.EndOfBracket(at_) - 1);
        at_ = words_.EndOfBracket(at_);
    } else if (type.GetLengthInChar()) { // else ":" ends the statement
        variable.type = type;
        variable.isForeign = true;
        // An Integer told behind the name has its decimals rounded, as in Basic, while
        // ReadDeclaration cuts them off for one before the name, as in C.
        variable.decimals = type == "Integer" ? Decimals::Rounded : Decimals::Kept;
        at_ = behindSign + 1;
    }
    if (words_[at_].kind != '=') return true;
    variable.value = at_ + 1;
    at_ = variable.end = EndOfValue(variable.value);
    // A type together with a value has to be rewritten, even if each of them alone could stay.
    if (variable.type.GetLengthInChar()) variable.isForeign = true;
    return variable.end > variable.value;
}

// A value of 0 stands for none.
static bool IsBare(const auto& variable) { return !variable.value && !variable.type.GetLengthInChar(); }

Text Reader::Declare(const Variable& variable)
{
    const auto& [type, name, value, end, decimals, isForeign] = variable;
    const Text written = words_.Text(name, name + 1);
    // A bare variable is left to ReadValue, which declares it at its first value. IsNew does so
    // only for a name that is used, so one that isn't would never be declared.
    if (IsBare(variable) && !IsUsed(name)) Fail();
    if (IsBare(variable)) return ""; // its first value declares it
    // Counts as an integer by its type or by its value. The start stays empty, so EndLocals won't
    // move this variable.
    locals_.push_back({NameIn(written), type == "Integer" || (value && AreWhole(value, end)), decimals});
    if (!value) return "let " + written + " (" + type + ")";
    const Text start = With(decimals, value, end);
    if (!start.GetLengthInChar()) Fail();
    // Digits alone would lose the magnitude, so the type is declared first. The example becomes:
    // let w (Length) w = 3.
    const bool lacksUnit =
        std::ranges::all_of(start.Units(), QarIsDigit) && QarIZebMagnitude_var(QarParmDictionary::FindType(type));
    return "let " + written + (lacksUnit ? " (" + type + ") " + written : "") + " = " + start; // Length w = 3
}

// let (a, b) = 17 and let a, b = 17, where both begin with it
void Reader::ShareStart(std::vector<Variable>& variables) const
{
    // Goes from the last variable to the first, so that a start is passed on through all bare
    // ones: in let a, b, c = 17, b takes it from c and then a from b. Each keeps its own name.
    for (std::size_t i = variables.size() - 1; i > 0; --i) {
        if (!IsBare(variables[i - 1])) continue;
        const std::size_t name = std::exchange(variables[i - 1], variables[i]).name;
        variables[i - 1].name = name;
    }
}

// int a = 2, b = 3 and Dim a As Double
void Reader::ReadDeclaration()
{
    const std::size_t first = at_;
    const bool isLet = words_.Is(first, u"let");
    while (IsDeclaring(at_)) ++at_;
    const Text type = TypeAt(at_);
    // Steps over the type only if there is one, as the comparison counts as 0 or 1.
    at_ += type.GetLengthInChar() > 0;
    const bool hasBracket = words_[at_].kind == '(';
    at_ += hasBracket;
    const Decimals decimals = type == "Integer" ? Decimals::CutOff : Decimals::Kept;
    std::vector<Variable> variables;
    const auto isNext = [&] { // unlike in: let a = 1, Width = 2mm
        return words_[at_].kind == ',' &&
               !(variables.back().value && IsParameter(NameIn(words_.Text(at_ + 1, at_ + 2))));
    };
    do {
        at_ += !variables.empty();
        if (!ReadVariable(variables.emplace_back(Variable{type, 0, 0, 0, decimals}), hasBracket)) return Fail();
    } while (isNext());

    Variable& last = variables.back();
    // Already in own form: "let" with a single value, or with bare names before a type in
    // brackets, and nothing foreign. Then nothing is written, but Declare still runs below, as it
    // fills locals_.
    const bool isOwn =
        isLet && !hasBracket && !type.GetLengthInChar() && !IsBare(last) && (variables.size() == 1 || !last.value) &&
        std::ranges::none_of(variables, &Variable::isForeign) &&
        std::all_of(variables.begin(), variables.end() - 1, [](const Variable& each) { return IsBare(each); });
    const std::size_t next = BehindSeparators(at_);
    const bool isGivenNext =
        words_[next].kind == ASSIGNED_NAME && words_.Text(next, next + 1) == words_.Text(last.name, last.name + 1);
    // The value begins behind the name and its "=". It is joined with the declaration only if With
    // can write it; otherwise Declare would fail on it.
    const bool isTaken = isGivenNext && With(last.decimals, next + 2, EndOfValue(next + 2)).GetLengthInChar();
    if (!isOwn && variables.size() == 1 && !last.value && isTaken) { // Dim a As Double: a = 3
        last.value = next + 2;
        at_ = last.end = EndOfValue(last.value);
    }
    // Names in a bracket with neither type nor value become Real. This has to come before
    // ShareStart, which passes the type on to the names before the last.
    if (hasBracket && IsBare(last)) last.type = "Real";
    if (isLet) ShareStart(variables);
    Text own;
    for (const Variable& variable : variables) own += (own.GetLengthInChar() ? " " : "") + Declare(variable);
    if (!isOwn) Write(first, at_, own);
}

// Values

// A name that nothing has yet stands for a variable, if its value is used for more than itself.
bool Reader::IsNew(std::size_t target)
{
    // A name that resembles a known one, so that FindMeantName has an answer, isn't taken for a
    // new variable.
    const Text name = NameIn(words_.Text(target, target + 1));
    return words_.IsOfKind(target, {NAME, PATH_NAME, ASSIGNED_NAME}) && !FindLocal(name) && !IsParameter(name) &&
           !names_.FindMeantName(name).GetLengthInChar() && IsUsed(target);
}

// a = 2*b
void Reader::ReadValue(std::size_t target, std::size_t value)
{
    if (words_[value].kind == '=') ++value; // as in a spreadsheet
    at_ = EndOfAssigned(value);
    if (at_ == value) return Fail();
    const Text written = words_.Text(target, target + 1);
    if (IsNew(target)) {
        // Only a single constant is kept as a start that EndLocals may move to the front, since it
        // depends on nothing that is calculated before it.
        const bool isPlain = at_ == value + 1 && words_.IsOfKind(value, {INTEGER_NUMBER, REAL_NUMBER, STRING, BOOLEAN});
        locals_.push_back({NameIn(written), AreWhole(value, at_), Decimals::Kept,
                           isPlain ? words_.Text(value, at_) : Text(), words_[target].position});
        Write(target, target + 1, "let " + written);
    } else if (const Local* local = FindLocal(NameIn(written))) {
        // A known variable keeps the rule of its declaration: after int a, a value with decimals
        // gets int() around it here, too.
        const Text taken = With(local->decimals, value, at_);
        if (!taken.GetLengthInChar()) return Fail();
        if (!(taken == words_.Text(value, at_))) Write(value, at_, taken);
    }
}

// The variables of a block end with it. One that is used behind it, too, begins before the whole statement.
void Reader::EndLocals(std::size_t count)
{
    // count is the number of variables to keep, so those added since then are taken off, the
    // latest first.
    for (; locals_.size() > count; locals_.pop_back()) {
        const Local& local = locals_.back();
        std::size_t next = at_;
        while (next < words_.End() && !(NameIn(words_.Text(next, next + 1)) == local.name)) ++next;
        // Without a constant start, or if the name doesn't come again behind the block, the
        // variable just ends here.
        if (!local.start.GetLengthInChar() || next >= words_.End()) continue;
        auto& [begin, end, changes] = statements_.back();
        // Takes back the "let" inside the block, which would declare the name a second time. The
        // assignment itself stays there.
        std::erase_if(changes, [&](const QarZebTextChange& change) {
            return change.position == local.position && change.own.Units().starts_with(u"let ");
        });
        // An insertion before the statement: if x { a = 1 } with a later use of a becomes let a =
        // 1 if x { a = 1 }.
        changes.insert(changes.begin(), {begin, 0, "let " + local.name + " = " + local.start + " "});
        // Keeps the variable known to FindLocal after the block.
        wholeLocals_.push_back(local);
    }
}

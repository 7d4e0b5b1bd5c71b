#include "QarZebForeignForm.h"

#include "ExpressionGrammar.h"
#include "QarMsgCatalog.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

using Form = QarZebForeignForm;
using Text = QarUnicodeString;

Form::QarZebForeignForm(QarZebMajordome& names) : names_(names), words_(names.Text()) {}

Form::Found Form::FindStatement(std::size_t i) const
{
    if (!IsInRule()) return {};
    if (IsAnyOf(i, {u"let"})) return Declaration(i);
    if (IsAnyOf(i, {u"while", u"until"})) {
        const bool hasBracket = words_[i - 2].kind == '('; // for (i while i < 5)
        return IsAnyOf(i - 2 - hasBracket, {u"for"}) ? Found() : Conditional(i, i);
    }
    const bool isRepeated = IsAnyOf(i, {u"do", u"repeat", u"loop"}), isFor = IsAnyOf(i, {u"for", u"foreach"});
    if ((isRepeated || isFor) && IsAnyOf(i + 1, {u"while", u"until"})) return Conditional(i, i + 1);
    if (isRepeated) return Repeated(i);
    if (!isFor) return {};
    const Found items = OverItems(i);
    return items ? items : Counted(i);
}

Text Form::Tell(QarZebMajordome& names, int position)
{
    const Form form(names);
    const std::size_t word = form.words_.At(position);
    const bool isFunction = form.words_[word].kind == FUNCTION_NAME,
               isUnit = form.words_.IsOfKind(word - 1, {INTEGER_NUMBER, REAL_NUMBER});
    Found found = isFunction || isUnit ? form.FindStatement(word) : Found(); // any name may be "loop"
    if (!found) found = form.FindOperation(word);
    if (!found && form.words_[word - 1].kind == '(') found = form.FindStatement(word - 2); // let (a, b)
    return found ? found->message : Text();
}

// Nothing else has statements.
bool Form::IsInRule() const { return words_.IsOfKind(QarZebWords::First, {RULE_MODE, RULE_EDIT_MODE}); }

bool Form::IsAnyOf(std::size_t word, std::initializer_list<std::u16string_view> smallLetters) const
{
    return std::ranges::any_of(smallLetters, [&](std::u16string_view text) { return words_.Is(word, text); });
}

Form::Found Form::Instead(std::size_t begin, std::size_t end, const Text& own) const
{
    return QarZebMistake{words_[begin].position, QarZebTellInstead(words_.Text(begin, end), own)};
}

// Loops

Text Form::FreeName(const Text& wanted) const
{
    std::unordered_set<Text> named;
    for (std::size_t i = QarZebWords::First; i < words_.End(); ++i)
        named.insert(QarZebValueServices::SuppressBackQuote(words_.Text(i, i + 1)));
    Text name = wanted;
    for (int number = 2; named.contains(name) || names_.FindHolder(name); ++number)
        name = wanted + QarNumberText(number);
    return name;
}

Text Form::WithoutBracket(std::size_t begin, std::size_t end) const
{
    const bool isBracket = words_[begin].kind == '(' && words_.EndOfBracket(begin) == end;
    return isBracket ? words_.Text(begin + 1, end - 1) : words_.Text(begin, end);
}

Text Form::Condition(std::size_t keyword) const
{
    const Text condition = WithoutBracket(keyword + 1, words_.EndOfValue(keyword + 1));
    return words_.Is(keyword, u"until") ? "not(" + condition + ")" : condition;
}

// while a > 1 { ... }
Form::Found Form::Conditional(std::size_t first, std::size_t keyword) const
{
    const Text name = FreeName("n"), loop = "let " + name + " = 0 for " + name + " while";
    const std::size_t begin = keyword + 1, end = words_.EndOfValue(begin);
    const bool hasBracket = words_[begin].kind == '('; // which can't stand right behind "while"
    if (words_.Is(keyword, u"until") || (hasBracket && words_.EndOfBracket(begin) == end))
        return Instead(first, end, loop + " " + Condition(keyword));
    return Instead(first, begin, hasBracket ? loop + " " + name + " >= 0 and" : loop);
}

// do { ... } while a > 1, and repeat 5 { ... }
Form::Found Form::Repeated(std::size_t first) const
{
    const Text name = FreeName("n"), loop = "let " + name + " = 0 for " + name + " while";
    const std::size_t begin = first + 1;
    if (words_[begin].kind == LBRACE) {
        const std::size_t keyword = words_.EndOfBracket(begin);
        if (!IsAnyOf(keyword, {u"while", u"until"})) return Instead(first, begin, loop);
        // The condition may need what the first run does: do { i = i + 1 } while l[i] < 5
        const Text more = FreeName("more"), start = "let " + more + " = true " + loop + " " + more,
                   last = words_.Text(keyword - 1, words_.EndOfValue(keyword + 1));
        return QarZebMistake{words_[first].position,
                             QarZebTellInstead(words_.Text(first, begin), start) + ". " +
                                 QarZebTellInstead(last, more + " = " + Condition(keyword) + " }")};
    }
    if (words_.Is(first, u"do")) return {}; // while a > 1 do ... end
    const std::size_t end = words_.EndOfValue(begin), block = end + words_.Is(end, u"times");
    const bool isCount = end > begin && (words_[begin].kind == '(' || words_[block].kind == LBRACE);
    return isCount ? Instead(first, block, loop + " " + name + " < " + WithoutBracket(begin, end))
                   : Instead(first, begin, loop);
}

// foreach (x in l) { ... }
Form::Found Form::OverItems(std::size_t first) const
{
    const std::size_t open = first + 1 + words_.Is(first + 1, u"each");
    const bool hasBracket = words_[open].kind == '(';
    std::size_t item = open + hasBracket;
    if (IsAnyOf(item, {u"let", u"var", u"const"})) ++item;
    if (!IsAnyOf(item + 1, {u"in", u"of", u"inside"})) return {};
    const std::size_t list = item + 2, end = hasBracket ? words_.EndOfBracket(open) : words_.EndOfValue(list);
    const Text name = words_.Text(item, item + 1);
    if (words_.Is(list, u"range")) {
        const std::size_t begin = list + 2, comma = words_.EndOfValue(begin); // range(5) and range(1, 5)
        const bool hasStart = words_[comma].kind == ',';
        const std::size_t limit = hasStart ? comma + 1 : begin, close = words_.EndOfValue(limit);
        const Text start = Start(item, hasStart ? words_.Text(begin, comma) : "0");
        if (words_[close].kind != ')') return {};
        if (!start.GetLengthInChar()) return NameTaken(item);
        return Instead(first, end, start + " for " + name + " while " + name + " < " + words_.Text(limit, close));
    }
    if (item == first + 1 && words_.Is(first, u"for")) return {}; // only "in" is wrong, if anything
    const Text loop = "for " + name + " inside";
    return hasBracket ? Instead(first, end, loop + " " + words_.Text(list, end - 1)) : Instead(first, list, loop);
}

Form::Found Form::NameTaken(std::size_t variable) const
{
    const Text name = QarZebValueServices::SuppressBackQuote(words_.Text(variable, variable + 1));
    return QarZebMistake{words_[variable].position, QarGetNlsString("QarZebErrors", "NameTaken", {name})};
}

Text Form::Start(std::size_t variable, const Text& value) const
{
    const Text name = words_.Text(variable, variable + 1), start = name + " = " + value;
    const QarIZebFvar_var holder = names_.FindHolder(QarZebValueServices::SuppressBackQuote(name));
    const bool isCounter = holder && names_.LocalParams()->Locate(holder) && holder->Node().ValueType()->IsaInteger();
    if (holder) return isCounter ? start : Text();
    const bool isPlain = value.Units().find_first_not_of(u"0123456789") == std::u16string_view::npos;
    return "let " + (isPlain ? start : name + " (Integer) " + start);
}

// for i = 1 to 5 { ... } and for (i = 1; i <= 5; i++) { ... }
Form::Found Form::Counted(std::size_t first) const
{
    const bool hasBracket = words_[first + 1].kind == '(';
    std::size_t variable = first + 1 + hasBracket;
    if (words_[variable + 1].kind == ASSIGNED_NAME) ++variable; // behind its type, or "let"
    if (words_[variable].kind != ASSIGNED_NAME) return {};
    const std::size_t value = variable + 2, behind = words_.EndOfValue(value), limit = behind + 1,
                      end = words_.EndOfValue(limit);
    const Text name = words_.Text(variable, variable + 1), start = Start(variable, words_.Text(value, behind));
    if (end == limit) return {};
    if (!start.GetLengthInChar()) return NameTaken(variable);
    const Text loop = start + " for " + name + " while ", last = words_.Text(limit, end);
    if (words_.Is(behind, u"to") && !IsAnyOf(end, {u"step", u"by"}))
        return Instead(first, end, loop + name + " <= " + last);
    if (!hasBracket || words_[behind].kind != ';' || words_[end].kind != ';') return {};
    const std::size_t close = words_.EndOfBracket(first + 1);
    Text step = words_.Text(end + 1, close - 1);
    step.ReplaceAll(" ", "");
    const bool isByOne =
        step == name + "++" || step == "++" + name || step == name + "+=1" || step == name + "=" + name + "+1";
    return isByOne ? Instead(first, close, loop + last) : Found();
}

// Declarations

// let a, b = 17 and let a = 1, b = 2
Form::Found Form::Declaration(std::size_t let) const
{
    std::vector<std::pair<Text, Text>> variables; // with type or value
    const bool hasBracket = words_[let + 1].kind == '(';
    std::size_t i = let + hasBracket;
    do {
        const std::size_t name = ++i, isClosed = hasBracket && words_[name + 1].kind == ')',
                          start = name + 1 + isClosed;
        const bool isName = words_.IsOfKind(name, {NAME, PATH_NAME, ASSIGNED_NAME, FUNCTION_NAME});
        if (!isName) return {};
        i = words_[start].kind == '(' ? words_.EndOfBracket(start) : start;
        if (words_[i].kind == '=') i = words_.EndOfValue(i + 1);
        const Text written = words_.Text(name, name + 1);
        const bool isStatement = !variables.empty() && variables.back().second.GetLengthInChar() &&
                                 names_.FindHolder(QarZebValueServices::SuppressBackQuote(written));
        if (isStatement) break; // let a = 1, Width = 2mm
        variables.emplace_back(written, words_.Text(start, i));
    } while (words_[i].kind == ',');

    Text& last = variables.back().second;
    if (hasBracket && !last.GetLengthInChar()) last = "(Real)";
    const auto isBare = [](const auto& variable) { return !variable.second.GetLengthInChar(); };
    const bool isOneType = !hasBracket && last.Units().starts_with(u'(') &&
                           std::all_of(variables.begin(), variables.end() - 1, isBare); // let a, b (Real)
    if (variables.size() == 1 || isBare(variables.back()) || isOneType) return {};
    for (std::size_t k = variables.size() - 1; k > 0; --k)
        if (isBare(variables[k - 1])) variables[k - 1].second = variables[k].second;
    Text own;
    for (const auto& [name, start] : variables) own += (own.GetLengthInChar() ? " let " : "let ") + name + " " + start;
    return QarZebMistake{words_[let].position, QarGetNlsString("QarZebErrors", "OwnDeclaration", {own})};
}

// a += 2 and a++
Form::Found Form::Change(std::size_t variable) const
{
    if (!IsInRule() || !words_.IsOfKind(variable, {NAME, PATH_NAME})) return {};
    const std::size_t sign = variable + 1, value = sign + 2;
    const int kind = words_[sign].kind, next = words_[sign + 1].kind;
    const bool isByOne = words_.IsOfKind(sign, {'+', '-'}) && next == kind,
               isChange = words_.IsOfKind(sign, {'+', '-', '*', '/'}) && next == '=';
    if (!isByOne && !isChange) return {};
    const std::size_t end = isByOne ? value : words_.EndOfValue(value);
    const bool isSum = isChange && kind != '+' && words_.EndOfOperand(value) != end;
    const Text name = words_.Text(variable, sign), operand = isByOne ? "1" : words_.Text(value, end);
    return Instead(variable, end,
                   name + " = " + name + " " + words_.Text(sign, sign + 1) + " " +
                       (isSum ? "(" + operand + ")" : operand));
}

// Operators

bool Form::AreWhole(std::size_t begin, std::size_t end) const
{
    for (std::size_t i = begin; i < end; ++i) {
        if (words_.IsUnit(i) || words_.IsOfKind(i, {REAL_NUMBER, '/'})) return false;
        if (!words_.IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME})) continue;
        const QarIZebFvar_var holder = names_.FindHolder(QarZebValueServices::SuppressBackQuote(words_.Text(i, i + 1)));
        if (!holder) continue;
        const QarIZebType_var type = holder->Node().ValueType();
        const bool mayGetDecimals = names_.LocalParams()->Locate(holder) && !names_.CountsLoop(holder);
        if (mayGetDecimals || (type->IsaReal() && !type->IsaInteger())) return false;
    }
    return true;
}

// 7 mod 3
Form::Found Form::FindOperation(std::size_t sign) const
{
    if (const Found change = Change(sign)) return change;
    const bool isRest = IsAnyOf(sign, {u"mod", u"%"}), isWhole = IsAnyOf(sign, {u"div", u"\\"});
    const std::size_t right = sign + 1;
    const bool isBetween = words_.EndsOperand(sign - 1) && words_.BeginsOperand(right) && !words_.BeginsLine(right);
    if (!(isRest || isWhole) || !isBetween || words_.IsUnit(sign)) return {};
    const std::size_t begin = words_.BeginOfProduct(sign), end = words_.EndOfOperand(right);
    const Text dividend = words_.Text(begin, sign), divisor = words_.Text(right, end),
               quotient = "int(" + dividend + "/" + divisor + ")";
    if (isWhole) return Instead(begin, end, quotient);
    const bool takesMod = AreWhole(begin, sign) && AreWhole(right, end);
    return Instead(begin, end,
                   takesMod ? "mod(" + WithoutBracket(begin, sign) + ", " + divisor + ")"
                            : "(" + dividend + " - " + divisor + "*" + quotient + ")");
}

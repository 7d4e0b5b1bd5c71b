#include "QarZebForeignForm.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarMsgCatalog.h"
#include "QarZebForeignChoice.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

using Form = QarZebForeignForm;
using Text = QarUnicodeString;

Form::QarZebForeignForm(QarZebMajordome& names, bool givesText)
    : names_(names), words_(names.Text()), givesText_(givesText)
{
}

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

QarZebWayOut Form::InsteadOf(int position) const
{
    const std::size_t word = words_.At(position);
    const bool isFunction = words_[word].kind == FUNCTION_NAME,
               isUnit = words_.IsOfKind(word - 1, {INTEGER_NUMBER, REAL_NUMBER});
    Found found = isFunction || isUnit ? FindStatement(word) : Found(); // any name may be "loop"
    if (!found) found = FindOperation(word);
    if (!found && words_[word - 1].kind == '(') found = FindStatement(word - 2); // let (a, b)
    return found ? found->wayOut : QarZebWayOut();
}

QarZebWayOut Form::InsteadOfFirst(int plus) const
{
    const std::size_t sign = words_.At(plus), begin = words_.BeginOfValue(sign, QarZebBinding::Sum);
    const Text first = words_.Text(begin, sign);
    const bool isSum = QarZebWords(first).Loosest() == QarZebBinding::Sum;
    QarZebWayOut wayOut = QarGetNlsString("QarZebErrors", "TextFirst");
    wayOut.changes.push_back({words_[begin].position, 0, isSum ? "\"\" + (" : "\"\" + "});
    if (isSum) wayOut.changes.push_back({words_[sign - 1].position + words_[sign - 1].length, 0, ")"});
    return wayOut;
}

// Nothing else has statements.
bool Form::IsInRule() const { return words_.IsOfKind(QarZebWords::First, {RULE_MODE, RULE_EDIT_MODE}); }

bool Form::IsAnyOf(std::size_t word, std::initializer_list<std::u16string_view> smallLetters) const
{
    return std::ranges::any_of(smallLetters, [&](std::u16string_view text) { return words_.Is(word, text); });
}

Form::Found Form::Instead(std::size_t begin, std::size_t end, const Text& own) const
{
    return QarZebMistake{words_[begin].position, words_.Instead(begin, end, own)};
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
        const Text more = FreeName("more"), start = "let " + more + " = true " + loop + " " + more;
        Found both = Instead(first, begin, start);
        const Found last =
            Instead(keyword - 1, words_.EndOfValue(keyword + 1), more + " = " + Condition(keyword) + " }");
        both->wayOut.message += ". " + last->wayOut.message;
        both->wayOut.changes.push_back(last->wayOut.changes[0]);
        return both;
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
    const QarZebForeignChoice choice(words_);
    if (isChange && choice.ReadValue(value).IsChoice()) return {}; // which has to be taken out first
    // Up to the next statement, since foreign words in the value may end it for others.
    const std::size_t end = isByOne ? value : choice.EndOfPart(value);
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
        const bool isMethod = words_[i - 1].kind == MEMBER && !QarZebIsModule(words_.Text(i - 2, i - 1)),
                   isFunction = words_[i].kind == FUNCTION_NAME && !isMethod && !words_.Is(i, u"list"),
                   isWhole = IsAnyOf(i, {u"int", u"ceil", u"floor", u"mod", u"abs", u"max", u"min"});
        if (words_.IsUnit(i) || words_.IsOfKind(i, {REAL_NUMBER, '/', POWER}) || words_.Is(i, u"^") ||
            (isFunction && !isWhole))
            return false;
        if (!words_.IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME})) continue;
        const QarIZebFvar_var holder = names_.FindHolder(QarZebValueServices::SuppressBackQuote(words_.Text(i, i + 1)));
        if (!holder) continue;
        const QarIZebType_var type = holder->Node().ValueType();
        const bool mayGetDecimals = names_.LocalParams()->Locate(holder) && !names_.CountsLoop(holder);
        if (mayGetDecimals || (type->IsaReal() && !type->IsaInteger())) return false;
    }
    return true;
}

// Functions such as min() give a Real all the same.
Text Form::AsInteger(std::size_t begin, std::size_t end) const
{
    const Text whole = words_.Text(begin, end);
    const QarIZebType_var type = QarZebPartOfText(names_, whole).type;
    return type && !type->IsaInteger() ? "int(" + WithoutBracket(begin, end) + ")" : whole;
}

bool Form::HasUnit(std::size_t begin, std::size_t end) const
{
    for (std::size_t i = begin; i < end; ++i)
        if (words_.IsUnit(i)) return true;
    return false;
}

// Whether "//" begins a comment with these words.
bool Form::IsRemark(std::size_t begin, std::size_t end) const
{
    const bool isUnknown = words_.IsOfKind(begin, {NAME, PATH_NAME}) && !words_.TypeOf(begin, names_),
               goesOn = words_.BeginsOperand(end) && words_.BindingOf(end) == QarZebBinding::None;
    return isUnknown || (goesOn && !words_.BeginsLine(end));
}

// 7 mod 3
Form::Found Form::Quotient(std::size_t sign) const
{
    using enum QarZebBinding;
    const bool isDouble = words_[sign].kind == '/' && words_[sign + 1].kind == '/',
               isRest = IsAnyOf(sign, {u"mod", u"%"}), isWhole = isDouble || IsAnyOf(sign, {u"div", u"\\"});
    const std::size_t right = sign + 1 + isDouble;
    const bool isBetween = words_.EndsOperand(sign - 1) && words_.BeginsOperand(right) && !words_.BeginsLine(right);
    if (!(isRest || isWhole) || !isBetween || words_.IsUnit(sign) || words_[sign - 1].kind == STRING) return {};
    // Basic divides by the whole product behind these.
    const QarZebBinding binding = words_.BindingOf(sign);
    const std::size_t product = words_.BeginOfValue(sign, binding),
                      begin = product - words_.IsSign(product - 1), // -7 % 3 divides -7
        end = binding == Rest            ? words_.EndOfValue(right, WholeQuotient)
              : binding == WholeQuotient ? words_.EndOfValue(right, Product)
                                         : words_.EndOfOperand(right);
    if (isDouble && IsRemark(right, end)) return {};
    const bool isProduct = words_.EndOfOperand(right) != end;
    // Only numbers are negative, which "//" rounds down. int() gives a whole number.
    const bool rounds = isDouble && (begin != product || !HasUnit(right, end));
    const Text dividend = words_.Text(begin, sign), written = words_.Text(right, end),
               factor = QarZebDivisorWithUnit(written, dividend, names_),
               divisor = isProduct && factor == written ? "(" + factor + ")" : factor,
               quotient = (rounds ? "floor(" : "int(") + dividend + "/" + divisor + ")";
    if (isWhole) return Instead(begin, end, quotient);
    const bool takesMod = factor == written && AreWhole(begin, sign) && AreWhole(right, end);
    const Text rest = takesMod ? "mod(" + WithoutBracket(begin, sign) + ", " + AsInteger(right, end) + ")"
                               : dividend + " - " + divisor + "*" + quotient;
    return Instead(begin, end, words_.Replacing(begin, end, rest));
}

bool Form::IsText(std::size_t begin, std::size_t end) const
{
    return words_[begin].kind == STRING || QarZebPartOfText(names_, words_.Text(begin, end)).IsText();
}

// Width & " mm": sums come before it, and the first value has to be a text here.
Form::Found Form::Joined(std::size_t sign) const
{
    if (words_.BindingOf(sign) != QarZebBinding::Joining || !words_.EndsOperand(sign - 1)) return {};
    const std::size_t first = words_.BeginOfValue(sign, QarZebBinding::Joining);
    bool hasText = givesText_;
    Text own;
    std::size_t i = first;
    for (;; ++i) {
        const std::size_t begin = i;
        i = words_.EndOfValue(begin, QarZebBinding::Sum);
        if (i == begin) return {};
        hasText = hasText || IsText(begin, i);
        if (begin == first && !IsText(begin, i)) own = "\"\" + ";
        own += (begin == first ? "" : " + ") + QarZebBesideText(words_.Text(begin, i));
        if (words_.BindingOf(i) != QarZebBinding::Joining) break;
    }
    // Mat & n = "S4", but in n > 2 & Mat == "S4", it joins comparisons.
    const bool isComparedBefore = words_.BindingOf(first - 1) == QarZebBinding::Comparison,
               isComparedBehind = words_.BindingOf(i) == QarZebBinding::Comparison,
               isText = hasText || (words_[i].kind == '=' && words_[i + 1].kind == STRING) ||
                        (words_[first - 1].kind == '=' && IsText(first - 2, first - 1));
    return isText && !(isComparedBefore && isComparedBehind) ? Instead(first, i, own) : Found();
}

// !a and not a > 1
Form::Found Form::Negation(std::size_t sign) const
{
    const bool isSign = words_.Is(sign, u"!");
    const std::size_t begin = sign + 1;
    const bool isNegation = (isSign || words_.Is(sign, u"not")) && !words_.EndsOperand(sign - 1);
    if (!isNegation || !words_.BeginsOperand(begin)) return {};
    if (words_.Is(begin, u"in")) return {}; // not in List(2, 3)
    const bool isInBracket = words_[begin].kind == '(' && words_.EndOfOperand(begin) == words_.EndOfBracket(begin);
    if (isSign && isInBracket) return Instead(sign, begin + 1, "not(");
    const std::size_t end = isSign ? words_.EndOfOperand(begin) : words_.EndOfValue(begin, QarZebBinding::Comparison);
    if (words_[sign].kind == FUNCTION_NAME && end == words_.EndOfBracket(begin)) return {}; // not(a) is right
    return Instead(sign, end, "not(" + words_.Text(begin, end) + ")");
}

// 1 < a < 5
Form::Found Form::Chain(std::size_t comparison) const
{
    using enum QarZebBinding;
    if (words_.BindingOf(comparison) != Comparison || !words_.EndsOperand(comparison - 1)) return {};
    const std::size_t middle = words_.BeginOfValue(comparison, Sum),
                      before = words_.BeginOfValue(comparison, Comparison),
                      end = words_.EndOfValue(words_.EndOfOperator(comparison), Sum);
    if (before == middle || !words_.BeginsOperand(words_.EndOfOperator(comparison))) return {};
    const auto isEquality = [&](std::size_t i) {
        return words_.IsOfKind(i, {EQUAL, '=', NOT_EQUAL}) || words_.Is(i, u"!");
    };
    const bool comparesTruth = isEquality(comparison) && !isEquality(words_.EndOfValue(before, Sum)); // a > 1 == b
    if (comparesTruth) return Instead(before, comparison, "(" + words_.Text(before, comparison) + ")");
    return Instead(before, end, words_.Text(before, comparison) + " and " + words_.Text(middle, end));
}

// AND(a > 1, a < 5)
Form::Found Form::CalledJoint(std::size_t joint) const
{
    if (!words_.IsOfKind(joint, {AND, OR}) || words_[joint + 1].kind != '(' || words_.EndsOperand(joint - 1)) return {};
    Text own;
    for (const Text& condition : words_.Arguments(joint + 1))
        own += (own.GetLengthInChar() ? (words_[joint].kind == AND ? " and " : " or ") : "") + condition;
    const std::size_t end = words_.EndOfBracket(joint + 1);
    return Instead(joint, end, words_.Replacing(joint, end, own));
}

// (int)x
Form::Found Form::Cast(std::size_t type) const
{
    const bool isInBracket = words_[type - 1].kind == '(' && words_[type + 1].kind == ')';
    const std::size_t begin = type + 2;
    if (!isInBracket || !IsAnyOf(type, {u"int", u"long", u"double", u"float"}) || !words_.BeginsOperand(begin))
        return {};
    std::size_t end = words_.EndOfOperand(begin);
    while (words_[end].kind == ':' && words_[end + 1].kind == ':') end = words_.EndOfOperand(end + 2); // std::round(x)
    const bool isWhole = IsAnyOf(type, {u"int", u"long"});
    return Instead(type - 1, end, isWhole ? "int(" + WithoutBracket(begin, end) + ")" : words_.Text(begin, end));
}

Form::Found Form::FindOperation(std::size_t sign) const
{
    for (const auto form : {&Form::Change, &Form::Quotient, &Form::Joined, &Form::Negation, &Form::Chain,
                            &Form::CalledJoint, &Form::Cast})
        if (const Found found = (this->*form)(sign)) return found;
    return {};
}

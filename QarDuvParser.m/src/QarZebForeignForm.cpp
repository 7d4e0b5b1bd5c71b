/*
 * Finds an operation that is written as in another language and builds what to write here instead.
 * InsteadOf() turns a position into a word, and FindOperation() asks one form after the other,
 * such as Quotient or Chain, until one answers. Each form checks first whether the word is its own
 * sign, then finds the operands on both sides by their binding, and gives nothing when in doubt.
 * Only suggestions are returned; the text is not changed.
 */
#include "QarZebForeignForm.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarMsgCatalog.h"
#include "QarZebForeignChoice.h"
#include "QarZebForeignWord.h"
#include "QarZebJoinedText.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"
#include "QarZebSharedUnit.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <algorithm>

using Form = QarZebForeignForm;
using Text = QarUnicodeString;

Form::QarZebForeignForm(QarZebMajordome& names, bool givesText)
    : names_(names), words_(names.Text()), givesText_(givesText)
{
}

QarZebWayOut Form::InsteadOf(int position) const
{
    const Found found = FindOperation(words_.At(position));
    return found ? found->wayOut : QarZebWayOut();
}

QarZebWayOut Form::InsteadOfFirst(int plus) const
{
    const std::size_t sign = words_.At(plus), begin = words_.BeginOfValue(sign, QarZebBinding::Sum);
    const Text first = words_.Text(begin, sign);
    // A sum needs brackets: a + b + "mm" becomes "" + (a + b) + "mm". Without them, a would be
    // joined to the text before b is added. Both changes have the length 0, so they only insert.
    const bool isSum = QarZebWords(first).Loosest() == QarZebBinding::Sum;
    QarZebWayOut wayOut = QarGetNlsString("QarZebErrors", "TextFirst");
    wayOut.changes.push_back({words_[begin].position, 0, isSum ? "\"\" + (" : "\"\" + "});
    if (isSum) wayOut.changes.push_back({words_[sign - 1].Behind(), 0, ")"});
    return wayOut;
}

Form::Found Form::Instead(std::size_t begin, std::size_t end, const Text& own) const
{
    return QarZebMistake{words_[begin].position, words_.Instead(begin, end, own)};
}

// Operators

bool Form::AreWhole(std::size_t begin, std::size_t end) const
{
    // Looks at each word between, also within the arguments of functions, and gives up on the
    // first that may bring decimals. So floor(1.5) doesn't count as whole, because of its 1.5.
    for (std::size_t i = begin; i < end; ++i) {
        const bool isMethod = words_[i - 1].kind == MEMBER && !QarZebIsModule(words_.Text(i - 2, i - 1)),
                   isFunction = words_[i].kind == FUNCTION_NAME && !isMethod && !words_.Is(i, u"list"),
                   isWhole = words_.IsAnyOf(i, {u"int", u"ceil", u"floor", u"mod", u"abs", u"max", u"min"});
        if (words_.IsUnit(i) || words_.IsOfKind(i, {REAL_NUMBER, '/', POWER}) || words_.Is(i, u"^") ||
            (isFunction && !isWhole))
            return false;
        if (!words_.IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME})) continue;
        const QarIZebFvar_var holder = names_.FindHolder(QarZebValueServices::SuppressBackQuote(words_.Text(i, i + 1)));
        // A name that isn't known yet doesn't speak against whole numbers.
        if (!holder) continue;
        const QarIZebType_var type = holder->Node().ValueType();
        // A local parameter may get decimals in a later statement, even if its value is whole now.
        // One that counts a loop is excepted.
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
    return type && !type->IsaInteger() ? "int(" + words_.WithoutBracket(begin, end) + ")" : whole;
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
    // Two signs of prose behind "//": an unknown name, or a second operand that follows without an
    // operator, as in "a // 2 parts". On a new line, that operand would only be the next
    // statement.
    const bool isUnknown = words_.IsOfKind(begin, {NAME, PATH_NAME}) && !words_.TypeOf(begin, names_),
               goesOn = words_.BeginsOperand(end) && words_.BindingOf(end) == QarZebBinding::None;
    return isUnknown || (goesOn && !words_.BeginsLine(end));
}

// 7 mod 3
Form::Found Form::Quotient(std::size_t sign) const
{
    using enum QarZebBinding;
    // "//" is read as two words, so the divisor begins one word later than for the other signs.
    const bool isDouble = words_[sign].kind == '/' && words_[sign + 1].kind == '/',
               isRest = words_.IsAnyOf(sign, {u"mod", u"%"}),
               isWhole = isDouble || words_.IsAnyOf(sign, {u"div", u"\\"});
    const std::size_t right = sign + 1 + isDouble;
    const bool isBetween = words_.EndsOperand(sign - 1) && words_.BeginsOperand(right) && !words_.BeginsLine(right);
    // Behind a string, % puts values into a text and is no division.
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
    // mod() is for whole numbers without an added unit. Otherwise the rest is calculated: 7.5 % 2
    // becomes 7.5 - 2*int(7.5/2), that is 7.5 - 6 = 1.5.
    const bool takesMod = factor == written && AreWhole(begin, sign) && AreWhole(right, end);
    const Text rest = takesMod ? "mod(" + words_.WithoutBracket(begin, sign) + ", " + AsInteger(right, end) + ")"
                               : dividend + " - " + divisor + "*" + quotient;
    return Instead(begin, end, words_.Replacing(begin, end, rest));
}

bool Form::IsText(std::size_t begin, std::size_t end) const
{
    return words_[begin].kind == STRING || QarZebPartOfText(names_, words_.Text(begin, end)).IsText();
}

// A value that is joined there.
Text Form::InText(std::size_t begin, std::size_t end) const
{
    // The word two places before is the one in front of the joining sign.
    const Text value = words_.Text(begin, end), before = words_.Text(begin - 2, begin - 1);
    const bool isCriterion = words_[begin - 2].kind == STRING && // COUNTIF(Sizes; ">" & Width)
                             before.Units().find_first_not_of(u"\"<>=") == std::u16string_view::npos;
    if (isCriterion) return QarZebBesideText(value);
    const bool isBeforeText = words_.BindingOf(end) == QarZebBinding::Joining && words_[end + 1].kind == STRING;
    return QarZebValueInText(value, isBeforeText ? words_.Text(end + 1, end + 2) : Text(), names_);
}

// Width & " mm": sums come before it, and the first value has to be a text here.
Form::Found Form::Joined(std::size_t sign) const
{
    if (words_.BindingOf(sign) != QarZebBinding::Joining || !words_.EndsOperand(sign - 1)) return {};
    // Goes back to the start of the whole chain, so Width & "x" & Height is rewritten at once,
    // whichever of its signs was asked for.
    const std::size_t first = words_.BeginOfValue(sign, QarZebBinding::Joining);
    bool hasText = givesText_;
    Text own;
    std::size_t i = first;
    for (;; ++i) {
        const std::size_t begin = i;
        i = words_.EndOfValue(begin, QarZebBinding::Sum);
        // An operand is missing, so there is nothing to join.
        if (i == begin) return {};
        hasText = hasText || IsText(begin, i);
        // An empty text in front makes the whole sum a text, if the first value is none.
        if (begin == first && !IsText(begin, i)) own = "\"\" + ";
        own += (begin == first ? "" : " + ") + InText(begin, i);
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
    // Behind an operand, "!" is part of "!=", not a negation.
    const bool isNegation = (isSign || words_.Is(sign, u"not")) && !words_.EndsOperand(sign - 1);
    if (!isNegation || !words_.BeginsOperand(begin)) return {};
    if (words_.Is(begin, u"in")) return {}; // not in List(2, 3)
    const bool isInBracket = words_[begin].kind == '(' && words_.EndOfOperand(begin) == words_.EndOfBracket(begin);
    // The closing bracket is there already, so only the beginning is replaced.
    if (isSign && isInBracket) return Instead(sign, begin + 1, "not(");
    // The two reach differently far: !a > 1 negates only a, but not a > 1 negates the whole
    // comparison.
    const std::size_t end = isSign ? words_.EndOfOperand(begin) : words_.EndOfValue(begin, QarZebBinding::Comparison);
    if (words_[sign].kind == FUNCTION_NAME && end == words_.EndOfBracket(begin)) return {}; // not(a) is right
    return Instead(sign, end, "not(" + words_.Text(begin, end) + ")");
}

// 1 < a < 5
Form::Found Form::Chain(std::size_t comparison) const
{
    using enum QarZebBinding;
    if (words_.BindingOf(comparison) != Comparison || !words_.EndsOperand(comparison - 1)) return {};
    // The sign is the second one of the chain: for 1 < a < 5, middle is a and before is 1. With a
    // single comparison both are the same word, and there is no chain.
    const std::size_t middle = words_.BeginOfValue(comparison, Sum),
                      before = words_.BeginOfValue(comparison, Comparison), last = words_.EndOfOperator(comparison),
                      end = words_.EndOfQuantity(last);
    if (before == middle || !words_.BeginsOperand(last)) return {};
    const auto isEquality = [&](std::size_t i) {
        return words_.IsOfKind(i, {EQUAL, '=', NOT_EQUAL}) || words_.Is(i, u"!");
    };
    // In a > 1 == b, the result of the first comparison is compared, so it gets brackets instead
    // of an "and".
    const bool comparesTruth = isEquality(comparison) && !isEquality(words_.EndOfValue(before, Sum)); // a > 1 == b
    if (comparesTruth) return Instead(before, comparison, "(" + words_.Text(before, comparison) + ")");
    const std::size_t behindFirst = words_.EndOfQuantity(before);
    const Text first = words_.Text(before, behindFirst), limit = words_.Text(last, end),
               second = words_.Text(middle, comparison), secondEnd = words_.Text(comparison, end);
    // Here both limits belong to the first value: a > 100 < 200 mm becomes a > 100 mm and a < 200
    // mm. In 1 < a < 5, the middle value is compared twice.
    const bool isAboutFirst = !QarIsDigit(first[0]) && QarIsDigit(second[0]); // a > 100 < 200 mm
    if (isAboutFirst)
        return Instead(before, end,
                       words_.Text(before, comparison) + QarZebSharedUnit(second, limit) + " and " + first + " " +
                           secondEnd + QarZebSharedUnit(limit, second));
    return Instead(before, end,
                   first + QarZebSharedUnit(first, limit) +
                       words_.Text(before, comparison).SubString(first.GetLengthInChar(), -1) + " and " +
                       words_.Text(middle, end) + QarZebSharedUnit(limit, first));
}

// 2 x 4mm
Form::Found Form::Times(std::size_t sign) const
{
    return words_.IsTimes(sign) ? Instead(sign, sign + 1, "*") : Found();
}

// AND(a > 1, a < 5)
Form::Found Form::CalledJoint(std::size_t joint) const
{
    // With an operand before it, as in a and (b), the word is a normal joint and no call.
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
    if (!words_.IsCast(type - 1)) return {};
    // Skips the type and its closing bracket. The cast takes only the next operand: (int)a + b
    // becomes int(a) + b.
    const std::size_t begin = type + 2, end = words_.EndOfOperand(begin);
    const bool isWhole = words_.IsAnyOf(type, {u"int", u"long"});
    // For other types, such as (double)x, the cast is simply left out.
    return Instead(type - 1, end, isWhole ? "int(" + words_.WithoutBracket(begin, end) + ")" : words_.Text(begin, end));
}

Form::Found Form::FindOperation(std::size_t sign) const
{
    // The first form that answers wins.
    for (const auto form :
         {&Form::Quotient, &Form::Times, &Form::Joined, &Form::Negation, &Form::Chain, &Form::CalledJoint, &Form::Cast})
        if (const Found found = (this->*form)(sign)) return found;
    return {};
}

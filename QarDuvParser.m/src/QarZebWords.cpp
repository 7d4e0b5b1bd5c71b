/*
 * Splits a formula into words and finds how they belong together: where operands, values and units
 * begin and end, how close operators tie, and how a part has to be written in place of another.
 * The constructor runs the scanner, and the other methods work on the numbers of the words it
 * stored. Tests of single words carry the searches, which step from operand to operand in both
 * directions, and rewriting builds on these. Empty words at both ends let the tests look at
 * neighbours without checking for the ends.
 */
#include "QarZebWords.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIZebUnit.h"
#include "QarNameForms.h"
#include "QarTypeRegistry.h"
#include "QarZebFindMeant.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"
#include "QarZebScanner.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <unicode/uchar.h>

// The stretch starts at the word before, which must not lie behind the end of the text, as substr
// would throw.
bool QarZebBeginsLine(std::u16string_view text, const QarZebWord& before, const QarZebWord& word)
{
    return QarLastLine(text.substr(before.position, word.position - before.position)) > 1;
}

static bool IsOfPath(std::u16string_view text, std::size_t i)
{
    // From the start of Item.1.Radius the path ends before .Radius, since no digit follows that
    // point.
    const bool isNumbered = text[i] == u'.' && i + 1 < text.size() && QarIsDigit(text[i + 1]);
    return QarIsOfWord(text[i]) || text[i] == u'\\' || isNumbered;
}

// Tests the character before the place, so the place itself comes back where no path leads up to
// it.
std::size_t QarZebBeginOfPath(std::u16string_view text, std::size_t place)
{
    while (place > 0 && IsOfPath(text, place - 1)) --place;
    return place;
}

std::size_t QarZebEndOfPath(std::u16string_view text, std::size_t place)
{
    while (place < text.size() && IsOfPath(text, place)) ++place;
    return place;
}

QarZebWords::QarZebWords(const QarUnicodeString& text) : text_(text.Units()), words_(First)
{
    QarZebScanner scanner(text);
    QarZebCppParseType word;
    int quoted = 0; // where a text in foreign quotes ends, which is one word: 'my text'
    while (const int kind = scanner.NextWord(word)) {
        // The scanner still gives the words inside the quotes. For 'my text' at 0, quoted is 9, so
        // those at 1 and 4 are passed over.
        if (word.position < quoted) continue;
        // Without a closing quote the word stays as the scanner gave it.
        const std::size_t end = text_[word.position] == u'\'' ? text_.find(u'\'', word.position + 1) : text_.npos;
        if (end != text_.npos) quoted = static_cast<int>(end) + 1;
        words_.push_back({end == text_.npos ? kind : STRING, word.position,
                          end == text_.npos ? word.length : quoted - word.position});
    }
    // Looking ahead from the last word finds these. operator[] gives the last of them for any
    // greater number, also for one that wrapped below 0.
    words_.resize(words_.size() + 2, {0, static_cast<int>(text_.size()), 0});
}

std::size_t QarZebWords::At(int position) const
{
    const auto words = std::ranges::subrange(words_.begin() + First, words_.end() - 2);
    // The words are sorted by position. A position inside a word gives the word behind it, and one
    // behind the last word gives End().
    return std::ranges::lower_bound(words, position, {}, &QarZebWord::position) - words_.begin();
}

bool QarZebWords::Is(std::size_t i, std::u16string_view smallLetters) const
{
    // Only the text is folded, so a capital letter in the argument would never match.
    const auto isSame = [](char16_t c, char16_t small) { return u_foldCase(c, 0) == static_cast<UChar32>(small); };
    return std::ranges::equal(text_.substr((*this)[i].position, (*this)[i].length), smallLetters, isSame);
}

bool QarZebWords::IsAnyOf(std::size_t i, std::initializer_list<std::u16string_view> smallLetters) const
{
    return std::ranges::any_of(smallLetters, [&](std::u16string_view word) { return Is(i, word); });
}

bool QarZebWords::IsOfKind(std::size_t i, std::initializer_list<int> kinds) const
{
    return std::ranges::find(kinds, (*this)[i].kind) != kinds.end();
}

bool QarZebWords::IsNumber(std::size_t i) const { return IsOfKind(i, {INTEGER_NUMBER, REAL_NUMBER}); }

bool QarZebWords::IsOpening(std::size_t i) const { return IsOfKind(i, {'(', '[', LBRACE}); }
bool QarZebWords::IsClosing(std::size_t i) const { return IsOfKind(i, {')', ']', RBRACE}); }
bool QarZebWords::IsUnit(std::size_t i) const
{
    // In a rule, = gives the name a value. Elsewhere it compares, so the name before it may still
    // be a unit.
    const bool isCompared =
        (*this)[i].kind == ASSIGNED_NAME && !IsOfKind(First, {RULE_MODE, RULE_EDIT_MODE}); // 5mm = a
    const bool isName = (*this)[i].kind == NAME || isCompared;
    // A name on a new line begins something else, even if the line before ends with a number.
    if (!isName || !IsNumber(i - 1) || BeginsLine(i)) return false;
    const bool isBeforeOperand = IsOfKind(i + 1, {NAME, PATH_NAME, RELATIVE_NAME, FUNCTION_NAME, OBJECT_NAME, LIST_NAME,
                                                  INTEGER_NUMBER, REAL_NUMBER, '('}) &&
                                 !BeginsLine(i + 1);
    return !(Is(i, u"%") && isBeforeOperand) && QarTypeRegistry::Get().FindUnit(Text(i, i + 1));
}

bool QarZebWords::BelongsToNumber(std::size_t i) const
{
    // Signs such as × are read as names too, so a factor has to begin with a letter.
    const bool isFactor = (*this)[i].kind == NAME && IsNumber(i - 1) && IsTight(i) &&
                          QarIsLetter(text_[(*this)[i].position]) && !IsForeignOperator(i);
    return isFactor || IsUnit(i);
}

bool QarZebWords::IsCalledKeyword(std::size_t i) const
{
    // In a and (b) the bracket holds one argument, so the keyword stays an operator.
    return IsOfKind(i, {IF, AND, OR}) && (*this)[i + 1].kind == '(' && Arguments(i + 1).size() > 1;
}

bool QarZebWords::IsCast(std::size_t i) const
{
    // An operand has to follow: (double)*2 is no cast.
    const bool isInBracket = (*this)[i].kind == '(' && (*this)[i + 2].kind == ')' && BeginsOperand(i + 3);
    return isInBracket && (Is(i + 1, u"int") || Is(i + 1, u"long") || Is(i + 1, u"double") || Is(i + 1, u"float"));
}

bool QarZebWords::IsOfModule(std::size_t i) const { return (*this)[i].kind == ':' && (*this)[i + 1].kind == ':'; }

bool QarZebWords::BeginsLine(std::size_t i) const { return QarZebBeginsLine(text_, (*this)[i - 1], (*this)[i]); }

bool QarZebWords::IsTight(std::size_t i) const { return (*this)[i].position == (*this)[i - 1].Behind(); }

bool QarZebWords::BeginsOperand(std::size_t i) const
{
    // A minus counts, as it may be a sign. A brace does not, so IsForeignOperator asks IsOpening
    // as well for what follows "in".
    return IsCalledKeyword(i) ||
           IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME, OBJECT_NAME, RELATIVE_OBJECT_NAME, LIST_NAME, FUNCTION_NAME,
                        ASSIGNED_NAME, STRING, BOOLEAN, INTEGER_NUMBER, REAL_NUMBER, '(', '[', '-'});
}

bool QarZebWords::EndsOperand(std::size_t i) const
{
    // mod is read as a name but ends no operand, which makes the minus in a mod -b a sign. This
    // test and IsForeignOperator call each other, one word further left each time, and end at the
    // empty words at the latest.
    return IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME, STRING, BOOLEAN, INTEGER_NUMBER, REAL_NUMBER, ')', ']'}) &&
           !IsForeignOperator(i);
}

// Operators

// The letter in 2 x 4mm. Whatever has that name doesn't stand between two values.
bool QarZebWords::IsTimes(std::size_t i) const
{
    return (*this)[i].kind == NAME && Is(i, u"x") && !IsTight(i) && !IsTight(i + 1) && EndsOperand(i - 1) &&
           BeginsOperand(i + 1);
}

// They are read as names.
bool QarZebWords::IsForeignOperator(std::size_t i) const
{
    // Without an operand on both sides they are ordinary names.
    if (Is(i, u"mod") || Is(i, u"div")) return EndsOperand(i - 1) && BeginsOperand(i + 1);
    if (IsTimes(i)) return true;
    if (Is(i, u"not")) return Is(i + 1, u"in") && EndsOperand(i - 1);
    // Behind a number it may be a unit. In "not in" no operand ends right before it, so "not" is
    // accepted there too.
    if (Is(i, u"in"))
        return !IsUnit(i) && (EndsOperand(i - 1) || Is(i - 1, u"not")) && (BeginsOperand(i + 1) || IsOpening(i + 1));
    const bool isSign =
        (*this)[i].length == 1 &&
        std::u16string_view(u"&|!%\\^·×÷−–").find(text_[(*this)[i].position]) != std::u16string_view::npos;
    return isSign && !IsUnit(i);
}

QarZebBinding QarZebWords::BindingOf(std::size_t i) const
{
    using enum QarZebBinding;
    // The first & of && gives Joint, but the second one alone gives Joining, so callers have to
    // ask at the first word of an operator. A minus gives Sum below even where it is a sign.
    if (IsOfKind(i, {AND, OR}) || Is(i, u"|") || (Is(i, u"&") && Is(i + 1, u"&"))) return Joint;
    if (IsOfKind(i, {'<', '>', '=', EQUAL, NOT_EQUAL, LESS_EQUAL, GREATER_EQUAL, IMPLY}) || Is(i, u"!"))
        return Comparison;
    if (IsOfKind(i, {'+', '-'})) return Sum;
    if (IsOfKind(i, {'*', '/'})) return Product;
    if ((*this)[i].kind == POWER) return Power;
    if (!IsForeignOperator(i)) return None;
    if (Is(i, u"in") || Is(i, u"not")) return Comparison;
    if (Is(i, u"&")) return QarZebBinding::Joining;
    if (Is(i, u"−") || Is(i, u"–")) return Sum;
    if (Is(i, u"mod")) return Rest;
    if (Is(i, u"^")) return Power;
    // What is left, such as %, ×, ÷ and div, ties like a product.
    return Is(i, u"\\") ? WholeQuotient : Product;
}

// Passes a sign behind the operator as well: in a * -b it goes from * to b.
std::size_t QarZebWords::EndOfOperator(std::size_t i) const
{
    while (BindingOf(i) != QarZebBinding::None) ++i; // && and != are two words
    return i;
}

QarZebBinding QarZebWords::Loosest() const
{
    // EndOfOperand passes powers, so this value remains for a**2 as well as for a alone. A bracket
    // is one operand, whatever it holds.
    QarZebBinding loosest = QarZebBinding::Power;
    for (std::size_t i = First; i < End();) {
        i = EndOfOperand(i);
        if (BindingOf(i) != QarZebBinding::None) loosest = std::min(loosest, BindingOf(i));
        i = EndOfOperator(i);
    }
    return loosest;
}

// Parts

std::size_t QarZebWords::EndOfContent(std::size_t bracket) const
{
    std::size_t i = bracket + 1;
    // Any closing bracket ends any opening one, whatever their kinds. If the bracket is not
    // closed, the result is End().
    for (int open = 1; i < End(); ++i)
        if ((open += IsOpening(i) - IsClosing(i)) == 0) break;
    return i;
}

std::size_t QarZebWords::EndOfBracket(std::size_t i) const
{
    return std::min((IsOpening(i) ? EndOfContent(i) : i) + 1, End());
}

std::size_t QarZebWords::BracketAround(std::size_t i) const
{
    // Counts to the left. From b in f((a), b), the inner pair cancels out and the outer bracket
    // brings the count to 1. i must not be 0, or it would wrap.
    for (int open = 0; open < 1 && --i >= First;) open += IsOpening(i) - IsClosing(i);
    return i;
}

std::size_t QarZebWords::EndOfPlainOperand(std::size_t i) const
{
    if (IsOfKind(i, {FUNCTION_NAME, LIST_NAME}) || IsCalledKeyword(i)) ++i;
    i = IsOpening(i) ? EndOfBracket(i) : std::min(i + 1, End());
    // Adds one word for the unit in 5 mm or the factor in 2x.
    return i + BelongsToNumber(i);
}

std::size_t QarZebWords::EndOfOperand(std::size_t i) const
{
    // Each round passes signs and casts, a plain operand and its superscripts, and another one
    // follows behind a member, power or module sign. So -a**-2 is one operand: the first round
    // passes - and a, the second - and 2.
    for (;; ++i) {
        for (; (*this)[i].kind == '-' || Is(i, u"!") || Is(i, u"not") || IsCast(i); ++i)
            if (IsCast(i)) i += 2;
        i = EndOfPlainOperand(i);
        while (QarZebReadSuperscript(text_.substr((*this)[i].position, (*this)[i].length)).GetLengthInChar()) ++i;
        // One step here and one in the loop pass the two colons.
        if (IsOfModule(i))
            ++i;
        else if (!IsOfKind(i, {MEMBER, POWER}) && !Is(i, u"^"))
            return i;
    }
}

std::size_t QarZebWords::EndOfValue(std::size_t i, QarZebBinding loosest) const
{
    while (BeginsOperand(i)) {
        i = EndOfOperand(i);
        // None is the lowest binding, so this also stops where no operator follows. With Product,
        // a*b + c ends before the plus.
        if (BindingOf(i) < loosest) break;
        i = EndOfOperator(i);
    }
    return i;
}

std::size_t QarZebWords::EndOfQuantity(std::size_t i) const
{
    constexpr std::size_t mostWords = 6; // N / ( m * K )
    const std::size_t unit = i + 1 + IsSign(i), sum = EndOfValue(i, QarZebBinding::Sum);
    if (!IsNumber(unit - 1)) return sum;
    // The longest stretch is tried first, or 200 N/mm² would end behind N. If an operator follows
    // that ties at least like a sum, the quantity is only a part, and the whole sum counts: 5 mm +
    // 3.
    for (std::size_t end = std::min(unit + mostWords, End()); end > unit; --end)
        if (QarZebReadUnit(Text(unit, end))) return BindingOf(end) < QarZebBinding::Sum ? end : sum;
    return sum;
}

std::size_t QarZebWords::BeginOfOperand(std::size_t end) const
{
    // Goes the way of EndOfOperand backwards. The step of 2 leads over a member or power sign to
    // the end of the operand before it. A sign in front of the operand is left out.
    for (std::size_t i = end - 1;; i -= 2) {
        if (BelongsToNumber(i)) --i;
        // Goes left until the bracket is balanced; First stops it where the opening one is
        // missing.
        for (int closed = IsClosing(i); closed && i > First; closed += IsClosing(i) - IsOpening(i)) --i;
        if (IsOpening(i) && IsOfKind(i - 1, {FUNCTION_NAME, LIST_NAME})) --i;
        if (IsOfModule(i - 2))
            --i;
        else if (!IsOfKind(i - 1, {MEMBER, POWER}) && !Is(i - 1, u"^"))
            return i;
    }
}

std::size_t QarZebWords::BeginOfValue(std::size_t end, QarZebBinding loosest) const
{
    for (;;) {
        const std::size_t operand = BeginOfOperand(end);
        std::size_t before = operand - 1; // the operator
        // In a * -b the sign belongs to b alone, because a product stands before it, and the
        // search goes on with a.
        const bool isSigned = IsSign(before), isSignOfProduct = BindingOf(before - 1) < QarZebBinding::Product;
        if (isSigned && isSignOfProduct && loosest > QarZebBinding::Sum) return operand; // -a*b is -(a*b)
        // Behind the sign comes the operator, whose first word decides: from the second & of &&
        // alone, the binding would be Joining instead of Joint.
        before -= isSigned;
        while (BindingOf(before) != QarZebBinding::None && BindingOf(before - 1) != QarZebBinding::None) --before; // !=
        // An operator without an operand before it joins nothing, so the value begins behind it.
        if (BindingOf(before) < loosest || !EndsOperand(before - 1)) return operand - isSigned;
        end = before;
    }
}

QarIZebType_var QarZebWords::TypeOf(std::size_t i, QarZebMajordome& names) const
{
    if (!IsOfKind(i, {NAME, PATH_NAME, ASSIGNED_NAME, LIST_NAME})) return NULL_var;
    const QarIZebFvar_var named = names.FindHolder(QarZebValueServices::SuppressBackQuote(Text(i, i + 1)));
    return named ? named->Node().ValueType() : QarIZebType_var();
}

std::vector<QarUnicodeString> QarZebWords::Arguments(std::size_t bracket) const
{
    const std::size_t end = EndOfContent(bracket);
    // Semicolons win if they give more than one argument: (3,5; b) is 3.5 and b. For (1,2) they
    // give only 1.2, so it is split again at the comma, into 1 and 2.
    const auto split = [&](int sign) {
        std::vector<QarUnicodeString> arguments;
        QarUnicodeString before; // up to a comma that belongs to a number
        // Inner brackets are passed as a whole, so their separators don't count. Nothing behind
        // the last separator adds no argument: (a;) has one.
        for (std::size_t begin = bracket + 1, i = begin; begin < end; ++i) {
            while (i < end && IsOpening(i)) i = EndOfBracket(i);
            const bool isInNumber = i < end && sign == ';' && IsDecimalComma(i);
            if (i < end && !isInNumber && (*this)[i].kind != sign) continue;
            before += Text(begin, i) + (isInNumber ? "." : "");
            begin = i + 1;
            if (isInNumber) continue;
            arguments.push_back(before);
            before = "";
        }
        return arguments;
    };
    const std::vector<QarUnicodeString> arguments = split(';');
    return arguments.size() > 1 ? arguments : split(',');
}

bool QarZebWords::IsDecimalComma(std::size_t i) const
{
    // A blank behind the comma makes it a separator: 3, 5 are two numbers.
    return (*this)[i].kind == ',' && IsNumber(i - 1) && IsNumber(i + 1) && IsTight(i + 1);
}

bool QarZebWords::AreOneOperand() const { return (*this)[First].kind != '-' && EndOfOperand(First) == End(); }

QarUnicodeString QarZebWords::Replacing(std::size_t begin, std::size_t end, const QarUnicodeString& other) const
{
    using enum QarZebBinding;
    const QarZebWords words(other);
    const bool isPower = BindingOf(end) == Power || QarZebReadSuperscript(Text(end, end + 1).Units()).GetLengthInChar();
    if (isPower && words.IsUnit(words.End() - 1)) return "(" + other + ")"; // 2mm^2 are square millimetres
    // a**2 is one operand too, but behind another ** it needs a bracket, so powers go on to the
    // comparison below.
    if (words.AreOneOperand() && other.SearchSubString("**") < 0) return other;
    const QarZebBinding loosest = words.Loosest(), before = BindingOf(begin - 1), behind = BindingOf(end);
    // Equal binding is enough before the operator behind, but at the left only after * or nothing.
    // With b - c for x, x - a becomes b - c - a, but a - x becomes a - (b - c). Joint operators
    // get a bracket beside any other operator.
    const bool fits = loosest >= before && loosest >= behind && (*this)[end].kind != MEMBER &&
                      (loosest > before || (*this)[begin - 1].kind == '*' || before == None) &&
                      (loosest > Joint || (before == None && behind == None));
    return fits ? other : "(" + other + ")";
}

QarZebWayOut QarZebWords::Instead(std::size_t begin, std::size_t end, const QarUnicodeString& own) const
{
    const int first = (*this)[begin].position, behind = (*this)[end - 1].Behind();
    return QarZebWriteInstead(text_, first, behind - first, own);
}

QarZebWayOut QarZebWords::AsProduct(std::size_t unit) const
{
    // For 4a in b/4a this gives (4*a), since b/4*a would multiply by a. Where DivideAsWhole has no
    // answer, no bracket is written.
    const QarUnicodeString product = Text(unit - 1, unit) + "*" + Text(unit, unit + 1);
    return Instead(unit - 1, unit + 1,
                   DivideAsWhole(unit - 1, unit + 1).value_or(false) ? "(" + product + ")" : product);
}

std::optional<bool> QarZebWords::DivideAsWhole(std::size_t begin, std::size_t end) const
{
    const std::size_t sign = begin - 1, dividend = sign - 1, before = dividend - 1;
    if ((*this)[sign].kind != '/' && !Is(sign, u"÷")) return {};
    // Only a whole number or pi over a whole number can be such a fraction, and no product or
    // quotient may lead up to it.
    const bool isOfPi = Is(dividend, u"π") || Is(dividend, u"pi"),
               isOfNumbers =
                   (isOfPi || (*this)[dividend].kind == INTEGER_NUMBER) && (*this)[begin].kind == INTEGER_NUMBER,
               isFraction = isOfNumbers && BindingOf(before) < QarZebBinding::Product;
    if (isFraction) { // 1/2πf is a frequency, but 1/3πr²h a cone, and π/4(D² - d²) a ring
        // A blank behind the divisor or a dividend other than 1 and pi also makes a coefficient:
        // 3/4a gives false, but 1/2a nothing.
        const bool isOfArea = isOfPi && (*this)[begin + 1].kind == '(',
                   isCoefficient =
                       !IsTight(begin + 1) || isOfArea || !(isOfPi || Is(dividend, u"1")) || Is(begin, u"3");
        return isCoefficient ? std::optional(false) : std::nullopt;
    }
    if (isOfNumbers && (*this)[before].kind == '*') return {}; // a*3/4b
    // A bracket among the words leaves the answer open, as a blank between them does.
    for (std::size_t i = begin; i < end; ++i)
        if ((i > begin && !IsTight(i)) || (*this)[i].kind == '(') return {};
    return true;
}

// Constants lose their notation in a source: 1e6 is 1000000 then.
static bool IsSameWord(const QarUnicodeString& a, const QarUnicodeString& b)
{
    double first = 0, second = 0;
    const bool areNumbers =
        QarIsDigit(a[0]) && QarIsDigit(b[0]) && a.ConvertToNum("%lf", first) && b.ConvertToNum("%lf", second);
    return areNumbers ? first == second : a == b;
}

std::pair<std::size_t, std::size_t> QarZebWords::Locate(const QarUnicodeString& part) const
{
    const QarZebWords wanted(part);
    const std::size_t length = wanted.End() - First;
    // The first match counts. An empty part matches at once and gives First twice, which differs
    // from the zeros for no match.
    for (std::size_t begin = First; begin + length <= End(); ++begin) {
        std::size_t i = 0;
        while (i < length && IsSameWord(Text(begin + i, begin + i + 1), wanted.Text(First + i, First + i + 1))) ++i;
        if (i == length) return {begin, begin + length};
    }
    return {};
}

QarUnicodeString QarZebWords::Text(std::size_t begin, std::size_t end) const
{
    // Has to come first: for an empty range, end - 1 would lie before begin and the length below
    // could be negative.
    if (begin >= end) return {};
    const int first = (*this)[begin].position, behind = (*this)[end - 1].Behind();
    return QarInOneLine(QarUnicodeString(text_.substr(first, behind - first)));
}

QarUnicodeString QarZebWords::WithoutBracket(std::size_t begin, std::size_t end) const
{
    // In (a)+(b) the first bracket closes before the end, so nothing is taken off.
    const bool isBracket = (*this)[begin].kind == '(' && EndOfBracket(begin) == end;
    return isBracket ? Text(begin + 1, end - 1) : Text(begin, end);
}

QarUnicodeString QarZebBesideText(const QarUnicodeString& value)
{
    // 3*2, (3 + 1) and -a stay as they are: the first ties closer than a sum, and in the others
    // Loosest finds no operator between operands.
    return QarZebWords(value).Loosest() <= QarZebBinding::Sum ? "(" + value + ")" : value;
}

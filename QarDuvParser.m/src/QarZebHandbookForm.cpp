#include "QarZebHandbookForm.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarZebContext.h"
#include "QarZebFindMeant.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"
#include "QarZebMethodDictionary.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebSharedUnit.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>

using Form = QarZebHandbookForm;
using Text = QarUnicodeString;
using View = std::u16string_view;

// Signs

namespace
{
double FractionOf(const Text& sign)
{
    constexpr struct {
        View sign;
        double value;
    } fractions[] = {{u"½", 0.5}, {u"¼", 0.25}, {u"¾", 0.75}};
    const auto* found = std::ranges::find(fractions, sign.Units(), [](const auto& row) { return row.sign; });
    return found == std::end(fractions) ? 0 : found->value;
}

bool IsCurrency(const Text& word)
{
    constexpr View currencies[] = {u"€", u"$", u"£", u"EUR", u"USD", u"GBP", u"CHF"};
    return std::ranges::find(currencies, word.Units()) != std::end(currencies);
}

bool IsMinute(char16_t sign) { return View(u"'′’").find(sign) != View::npos; }
bool IsSecond(char16_t sign) { return View(u"\"″”").find(sign) != View::npos; }

// Numbers

constexpr View digits = u"0123456789.";

std::size_t EndOfNumber(View text, std::size_t begin)
{
    return std::min(text.find_first_not_of(digits, begin), text.size());
}
std::size_t EndOfWhole(View text, std::size_t begin)
{
    return std::min(text.find_first_not_of(u"0123456789", begin), text.size());
}
std::size_t BeginOfNumber(View text, std::size_t end) { return text.substr(0, end).find_last_not_of(digits) + 1; }

// Behind all groups of three digits that follow there, each behind the same sign.
std::size_t EndOfGroups(View text, std::size_t begin)
{
    if (begin == text.size() || View(u" \u2009'’_.").find(text[begin]) == View::npos) return begin;
    std::size_t end = begin;
    while (end < text.size() && text[end] == text[begin] && EndOfWhole(text, end + 1) == end + 4) end += 4;
    return end;
}

std::size_t SkipBlanks(View text, std::size_t begin)
{
    return std::min(text.find_first_not_of(u' ', begin), text.size());
}

// Where the number begins that ends there: 3, 3/4 or 1 3/4
std::size_t BeginOfFraction(View text, std::size_t end)
{
    const std::size_t divisor = BeginOfNumber(text, end);
    if (divisor == 0 || text[divisor - 1] != u'/') return divisor;
    const std::size_t dividend = BeginOfNumber(text, divisor - 1);
    if (dividend == divisor - 1) return divisor; // a/4
    const std::size_t behindWhole = QarTrimmedBehind(text.substr(0, dividend)).size(),
                      whole = BeginOfNumber(text, behindWhole);
    return behindWhole < dividend && whole < behindWhole ? whole : dividend;
}

Text Part(View text, std::size_t begin, std::size_t end) { return Text(text.substr(begin, end - begin)); }
} // namespace

Form::QarZebHandbookForm(QarZebMajordome& names) : names_(names), text_(names.Text().Units()), words_(names.Text()) {}

Form::Found Form::Find(int position) const
{
    for (const auto form : {&Form::Tolerance, &Form::Angle, &Form::SumOfUnits, &Form::Price})
        if (const Found found = (this->*form)()) return found;
    return Product(words_.At(position));
}

// 3/4"
Form::Found Form::FindInches(std::size_t quote) const
{
    const std::size_t begin = BeginOfFraction(text_, quote);
    if (begin == quote || (begin > 0 && QarIsOfWord(text_[begin - 1]))) return {}; // M8"
    if (const Found angle = Angle()) return angle;
    const Text decimals = QarZebFindMeantValue(Part(text_, begin, quote + 1));
    return InsteadOfSigns(begin, quote + 1, decimals.GetLengthInChar() ? decimals : Part(text_, begin, quote) + "in");
}

Form::Found Form::Instead(std::size_t begin, std::size_t end, const Text& own) const
{
    return QarZebMistake{words_[begin].position, words_.Instead(begin, end, own)};
}

Form::Found Form::InsteadOfSigns(std::size_t begin, std::size_t end, const Text& own) const
{
    const int first = static_cast<int>(begin);
    return QarZebMistake{first, QarZebWriteInstead(text_, first, static_cast<int>(end) - first, own)};
}

bool Form::IsInRule() const { return words_.IsOfKind(QarZebWords::First, {RULE_MODE, RULE_EDIT_MODE}); }

// Numbers

// Items of a list may lack their commas: [100 200 300]
bool Form::IsItem(std::size_t word) const
{
    const std::size_t bracket = words_.BracketAround(word);
    return words_[bracket].kind == '[' || (words_[bracket].kind == LBRACE && !IsInRule()) ||
           (words_[bracket].kind == '(' && words_.Is(bracket - 1, u"list"));
}

// As in 1,5*210.000, where points separate thousands.
bool Form::HasDecimalComma() const
{
    for (std::size_t i = QarZebWords::First; i < words_.End(); ++i)
        if (words_.IsDecimalComma(i) && !IsItem(i) && words_[words_.BracketAround(i) - 1].kind != FUNCTION_NAME)
            return true;
    return false;
}

// 210 000, 1'250'000 and 1.250.000
Form::Found Form::FindGroups() const
{
    const bool hasDecimalComma = HasDecimalComma();
    for (std::size_t i = QarZebWords::First; i < words_.End(); ++i) {
        const std::size_t begin = words_[i].position, first = EndOfWhole(text_, begin), end = EndOfGroups(text_, first);
        const bool hasGroups =
            words_.IsNumber(i) && text_[begin] != u'0' && first - begin <= 3 && end > first && !IsItem(i);
        if (!hasGroups || (text_[first] == u'.' && end == first + 4 && !hasDecimalComma)) continue; // 1.250
        std::u16string whole(text_.substr(begin, end - begin));
        std::erase(whole, text_[first]);
        return InsteadOfSigns(begin, end, Text(View(whole)));
    }
    return {};
}

// Quantities

// d = 25 ±0.1 mm
Form::Found Form::Tolerance() const
{
    std::size_t sign = QarZebWords::First;
    while (sign < words_.End() && !words_.Is(sign, u"±")) ++sign;
    if (sign == words_.End() || IsInRule()) return {};
    const std::size_t value = words_.BeginOfValue(sign, QarZebBinding::Sum), equality = value - 1;
    if (!words_.IsOfKind(equality, {'=', EQUAL})) return {};
    std::size_t end = sign + 1; // its unit may be a foreign one
    while (end < words_.End() && words_.BindingOf(end) != QarZebBinding::Joint && words_[end].kind != ')') ++end;
    const std::size_t compared = words_.BeginOfValue(equality, QarZebBinding::Sum);
    const Text wanted = words_.Text(value, sign), deviation = words_.Text(sign + 1, end);
    return Instead(compared, end,
                   "abs(" + words_.Text(compared, equality) + " - " + wanted + QarZebSharedUnit(wanted, deviation) +
                       ") <= " + deviation + QarZebSharedUnit(deviation, wanted));
}

// 1°30'20"
Form::Found Form::Angle() const
{
    for (std::size_t degree = 0; (degree = text_.find(u'°', degree + 1)) != View::npos;) {
        const std::size_t begin = BeginOfNumber(text_, degree), minutes = SkipBlanks(text_, degree + 1),
                          minute = EndOfNumber(text_, minutes);
        const bool isWord = words_[words_.At(static_cast<int>(degree))].position == static_cast<int>(degree),
                   hasMinutes = minute > minutes && minute < text_.size() && IsMinute(text_[minute]);
        if (!isWord || begin == degree || !hasMinutes) continue;
        Text own = Part(text_, begin, degree) + "deg + " + Part(text_, minutes, minute) + "arcmin";
        std::size_t end = minute + 1;
        const std::size_t seconds = SkipBlanks(text_, end), second = EndOfNumber(text_, seconds);
        if (second > seconds && second < text_.size() && IsSecond(text_[second])) {
            own += " + " + Part(text_, seconds, second) + "arcsec";
            end = second + 1;
        }
        const std::size_t next = SkipBlanks(text_, end);
        const bool isAlone = begin > 0 && text_[begin - 1] == u'(' && next < text_.size() && text_[next] == u')';
        return InsteadOfSigns(begin, end, isAlone ? own : "(" + own + ")");
    }
    return {};
}

// 2 min 30 s
Form::Found Form::SumOfUnits() const
{
    const auto unitAt = [&](std::size_t number) {
        return words_.IsNumber(number) ? QarZebReadUnit(words_.Text(number + 1, number + 2)) : QarIZebUnit_var();
    };
    for (std::size_t begin = QarZebWords::First; begin < words_.End(); ++begin) {
        if (!words_.IsNumber(begin) || !words_.IsNumber(begin + 2)) continue;
        Text own = words_.Text(begin, begin + 2);
        std::size_t end = begin + 2;
        for (QarIZebUnit_var larger = unitAt(begin), unit; larger; larger = unit, end += 2) {
            unit = words_.BeginsLine(end) ? QarIZebUnit_var() : unitAt(end);
            const bool isSmaller =
                unit && unit->Magnitude() == larger->Magnitude() && unit->ConvertToMKS(1) < larger->ConvertToMKS(1);
            if (!isSmaller) break;
            own += " + " + words_.Text(end, end + 2);
        }
        if (end > begin + 2) return Instead(begin, end, words_.Replacing(begin, end, own));
    }
    return {};
}

// 0.3 €/kWh
Form::Found Form::Price() const
{
    std::size_t currency = QarZebWords::First;
    while (currency < words_.End() &&
           !(words_.IsNumber(currency - 1) && IsCurrency(words_.Text(currency, currency + 1))))
        ++currency;
    if (currency == words_.End()) return {};
    const Text number = words_.Text(currency - 1, currency);
    for (std::size_t end = std::min(currency + 4, words_.End()); end > currency + 2; --end) { // m and ²
        const QarIZebUnit_var unit =
            words_[currency + 1].kind == '/' ? QarZebReadUnit(words_.Text(currency + 2, end)) : QarIZebUnit_var();
        if (unit)
            return Instead(currency - 1, end, words_.Replacing(currency - 1, end, number + "/1" + unit->Symbol()));
    }
    return Instead(currency - 1, currency + 1, number);
}

// Products

// Of a value, unlike a unit or a function.
bool Form::IsName(std::size_t word) const
{
    const Text name = QarZebValueServices::SuppressBackQuote(words_.Text(word, word + 1));
    return words_.IsOfKind(word, {NAME, PATH_NAME, FUNCTION_NAME}) &&
           (names_.FindHolder(name) || QarZebMethodDictionary::GetMethodDictionary()->FindConstant(name));
}

std::optional<Form::Operand> Form::ReadWithoutPower(std::size_t begin) const
{
    const Text word = words_.Text(begin, begin + 1);
    if (const double fraction = FractionOf(word)) return Operand{begin + 1, QarZebNumbersDisplay::Text(fraction), true};
    if (words_.Is(begin, u"π")) return Operand{begin + 1, "PI", true};
    if (words_.Is(begin, u"√")) {
        const auto root = Read(begin + 1);
        if (!root) return {};
        const bool hasBrackets = words_[begin + 1].kind == '(' && words_.EndOfBracket(begin + 1) == root->end;
        return Operand{root->end, hasBrackets ? "sqrt" + root->own : "sqrt(" + root->own + ")", true};
    }
    if (words_.IsNumber(begin)) {
        const double fraction = words_.IsUnit(begin + 1) ? 0 : FractionOf(words_.Text(begin + 1, begin + 2));
        double number = 0;
        if (fraction && word.ConvertToNum("%lf", number))
            return Operand{begin + 2, QarZebNumbersDisplay::Text(number + fraction), true};
    }
    if (IsName(begin)) return Operand{begin + 1, word};
    const std::size_t end =
        words_.IsNumber(begin) ? begin + 1 + words_.IsUnit(begin + 1) : words_.EndOfPlainOperand(begin);
    const Text own = words_.Text(begin, end);
    const bool isOfCall = words_[begin - 1].kind == FUNCTION_NAME && !IsName(begin - 1),
               isValue = words_[begin].kind == '(' && !isOfCall && // unlike a condition
                         QarZebWords(words_.Text(begin + 1, end - 1)).Loosest() > QarZebBinding::Comparison;
    return isValue || words_.IsNumber(begin) || words_[begin].kind == FUNCTION_NAME ? std::optional(Operand{end, own})
                                                                                    : std::nullopt;
}

std::optional<Form::Operand> Form::Read(std::size_t begin) const
{
    auto operand = ReadWithoutPower(begin);
    if (operand) AddPower(*operand);
    return operand;
}

void Form::AddPower(Operand& operand) const
{
    std::size_t& end = operand.end;
    const std::size_t power = end;
    while (QarZebReadSuperscript(words_.Text(end, end + 1).Units()).GetLengthInChar()) ++end;
    if (words_[end].kind == POWER || words_.Is(end, u"^"))
        end = words_.EndOfPlainOperand(end + 1 + (words_[end + 1].kind == '-'));
    operand.own += words_.Text(power, end);
}

// The "rh" of 2πrh, and bh²/6
std::optional<Form::Operand> Form::ReadLetters(std::size_t word) const
{
    constexpr int most = 3; // longer words are rather names
    const int count = words_[word].length;
    const bool isBehindGap = words_.EndsOperand(word - 1) && !words_.IsTight(word); // Width in inch
    if (words_[word].kind != NAME || count < 2 || count > most || isBehindGap) return {};
    Operand product{word + 1, "", true};
    const Text letters = words_.Text(word, word + 1);
    if (names_.FindMeantName(letters).GetLengthInChar()) return {}; // a slip of the pen
    for (const char16_t letter : letters.Units()) {
        const Text name(View(&letter, 1));
        if (!QarIsLetter(letter) || !names_.FindHolder(name)) return {};
        product.own += (product.own.GetLengthInChar() ? "*" : "") + name;
    }
    AddPower(product);
    const bool isUnit =
        words_.IsNumber(word - 1) && product.end == word + 1 && QarZebFindMeantMagnitude(letters); // 5MM
    return isUnit ? std::nullopt : std::optional(product);
}

// Whether a factor can stand there, right behind another one.
bool Form::MayBeFactor(std::size_t word) const
{
    const int gap = words_[word].position - words_[word - 1].position - words_[word - 1].length;
    const bool mayBeStatement = IsInRule() && gap > 0 && words_[word].kind != '('; // a = b c = 5
    return !words_.BeginsLine(word) && !words_.IsNumber(word) && !mayBeStatement &&
           words_.BindingOf(word) == QarZebBinding::None;
}

// Where a factor without a sign may belong to that one alone.
bool Form::IsBehindTightSign(std::size_t word) const
{
    const std::size_t sign = word - 1;
    return words_[sign].kind == '/' || words_.Is(sign, u"÷") || words_.BindingOf(sign) == QarZebBinding::Power;
}

// From one operand on to the last one that stands right behind another.
std::optional<Form::Operand> Form::ReadProduct(std::size_t begin) const
{
    auto product = Read(begin);
    if (!product) product = ReadLetters(begin);
    const bool isNamedUnit = words_.IsUnit(begin + 1) && IsName(begin + 1); // 2 m v²
    if (product && isNamedUnit && MayBeFactor(product->end))
        product = Operand{begin + 1, words_.Text(begin, begin + 1)};
    while (product && MayBeFactor(product->end)) {
        auto factor = Read(product->end);
        if (!factor) factor = ReadLetters(product->end);
        if (!factor) break;
        product = Operand{factor->end, product->own + "*" + factor->own, true};
    }
    return product;
}

// 2(a + b), 4πr² and √2
Form::Found Form::Product(std::size_t word) const
{
    std::size_t begin = word;
    while (begin > QarZebWords::First && words_.EndsOperand(begin - 1)) begin = words_.BeginOfOperand(begin);
    for (; begin <= word; ++begin) {
        const auto product = ReadProduct(begin);
        if (!product || !product->isForeign || product->end <= word) continue;
        const auto first = Read(begin);
        const bool isOperand = first && first->end == product->end,
                   isName = !!names_.FindHolder(words_.Text(begin, product->end)); // with blanks
        if (!isOperand && isName) return {};
        const auto divides = isOperand || !IsBehindTightSign(begin) ? false : words_.DivideAsWhole(begin, product->end);
        if (!divides) return {};
        return Instead(begin, product->end, *divides ? "(" + product->own + ")" : product->own);
    }
    return {};
}

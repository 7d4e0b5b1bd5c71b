/*
 * Finds what can be read here but would give another result than in C or Python, and lists the
 * changes of the text that keep the old meaning. Find() first puts int() around quotients of whole
 * numbers, if the text declares a whole type such as int. Only if that changes nothing does it
 * turn to items of lists, and then it rewrites them all as soon as one is seen to count from 0.
 * OwnItem, OwnIndex and WithOwnItems call each other for items within items. The text itself stays
 * as it is.
 */
#include "QarZebForeignCounting.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarZebContext.h"
#include "QarZebForeignForm.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"
#include "QarZebTerm.h"

#include <algorithm>
#include <ranges>

using Text = QarUnicodeString;

namespace
{
class Counting
{
  public:
    explicit Counting(QarZebMajordome& names) : names_(names), form_(names, false), words_(form_.Words()) {}

    std::vector<QarZebTextChange> Find();

  private:
    bool IsType(std::size_t i, std::initializer_list<std::u16string_view> types) const;
    bool IsWhole(std::size_t begin, std::size_t end) const;
    void CutOff(std::size_t sign);

    bool IsItem(std::size_t i) const;
    bool BeginsAsText(const Text& variable) const;
    bool CountsFromZero(std::size_t list) const;
    bool IsComparedFromZero(std::size_t i) const;
    Text OwnIndex(const Text& list, std::size_t begin, std::size_t end) const;
    Text OwnItem(std::size_t list, std::size_t& end) const;
    Text WithOwnItems(std::size_t begin, std::size_t end) const;

    void Write(std::size_t begin, std::size_t end, const Text& own);

    QarZebMajordome& names_;
    // Has to stand before words_, which refers to what Words() of this form gives and is
    // initialized after it.
    const QarZebForeignForm form_;
    const QarZebWords& words_;
    std::vector<QarZebTextChange> changes_;
};

void Counting::Write(std::size_t begin, std::size_t end, const Text& own)
{
    // From word indexes to characters: the change reaches from the start of the first word to the
    // end of the last, so spaces around them stay.
    const int position = words_[begin].position;
    changes_.push_back({position, words_[end - 1].Behind() - position, own});
}

// Quotients

// Before a name that it declares.
bool Counting::IsType(std::size_t i, std::initializer_list<std::u16string_view> types) const
{
    // A name has to follow, so int(a) is no declaration.
    return words_.IsOfKind(i + 1, {NAME, ASSIGNED_NAME}) && words_[i].kind == NAME && words_.IsAnyOf(i, types);
}

bool Counting::IsWhole(std::size_t begin, std::size_t end) const
{
    if (words_.Is(begin, u"int") && words_.EndOfOperand(begin) == end) return true;
    // Looks through the whole text for "double a" or "float a". AreWhole() takes an unknown name
    // for a whole number, so this declaration has to be checked before.
    const auto isDecimal = [&](std::size_t i) {
        for (std::size_t k = QarZebWords::First; k < words_.End(); ++k)
            if (IsType(k, {u"double", u"float"}) && words_.Text(k + 1, k + 2) == words_.Text(i, i + 1)) return true;
        return false;
    };
    for (std::size_t i = begin; i < end; ++i)
        if (words_[i].kind == NAME && isDecimal(i)) return false;
    return form_.AreWhole(begin, end);
}

void Counting::CutOff(std::size_t sign)
{
    if (words_[sign].kind != '/' || !words_.EndsOperand(sign - 1) || !words_.BeginsOperand(sign + 1)) return;
    // The product before the sign belongs to the dividend: a*b/c becomes int(a*b/c), not
    // a*int(b/c).
    const std::size_t begin = words_.BeginOfValue(sign, QarZebBinding::Product), end = words_.EndOfOperand(sign + 1);
    // int(a/b) is right already and gets no second int().
    const bool isDone = words_[begin - 1].kind == '(' && words_[end].kind == ')' && words_.Is(begin - 2, u"int");
    if (!isDone && IsWhole(begin, sign) && IsWhole(sign + 1, end))
        Write(begin, end, "int(" + words_.Text(begin, end) + ")");
}

// Items

bool Counting::IsItem(std::size_t i) const
{
    if (words_[i].kind != LIST_NAME || words_[i + 2].kind == ']') return false;
    const QarIZebType_var type = words_.TypeOf(i, names_);
    // Without a known type, the variable counts as a list unless the first value it gets in this
    // text is a text.
    return type ? type->IsaKindOf(QarZebContext::ListType) != 0 : !BeginsAsText(words_.Text(i, i + 1));
}

// For a variable that can't be read yet.
bool Counting::BeginsAsText(const Text& variable) const
{
    std::size_t i = QarZebWords::First;
    while (i < words_.End() && !(words_[i].kind == ASSIGNED_NAME && words_.Text(i, i + 1) == variable)) ++i;
    // Behind the name and its equals sign.
    const std::size_t value = i + 2;
    return i < words_.End() && QarZebPartOfText(names_, words_.Text(value, words_.EndOfValue(value))).IsText();
}

// l[0], or l[i] where a loop counts i from 0
bool Counting::CountsFromZero(std::size_t list) const
{
    const std::size_t index = list + 2;
    // Only an index of a single word tells something. l[i + 1] doesn't show where i begins.
    if (words_[index + 1].kind != ']') return false;
    if (words_.Is(index, u"0")) return true;
    const Text name = words_.Text(index, index + 1);
    for (std::size_t i = QarZebWords::First; i < words_.End(); ++i) {
        if (!(words_.Text(i, i + 1) == name)) continue;
        // For a loop as in C, for (i = 0; ...): the bracket around the assignment has "for" before
        // it.
        const bool isCounted = words_[i].kind == ASSIGNED_NAME && words_.Is(words_.BracketAround(i) - 1, u"for");
        if ((isCounted && words_.Is(i + 2, u"0")) || IsComparedFromZero(i)) return true;
        if (!words_.Is(i + 1, u"in") || !words_.Is(i + 2, u"range")) continue;
        const std::vector<Text> arguments = words_.Arguments(i + 3);
        // range(n - 1, -1, -1) stops before -1, so its last number is 0. range(n) and range(0, n)
        // begin with 0, while range(1, n) proves nothing.
        const bool isDown = arguments.size() == 3 && arguments[1] == "-1";
        if (arguments.size() == 1 || isDown || (arguments.size() > 1 && arguments[0] == "0")) return true;
    }
    return false;
}

// i >= 0, i < len(l), i >= l.length
bool Counting::IsComparedFromZero(std::size_t i) const
{
    const std::size_t other = i + 2, end = words_.EndOfOperand(other);
    // With i < len(l), the last index is one less than the size, which fits only a count from 0; i
    // <= len(l) is therefore left out. The test of end keeps a variable that is just called
    // "length" from being taken for a size.
    const bool isLeast = words_[i + 1].kind == GREATER_EQUAL,
               isLength = words_.Is(other, u"len") || (end > other + 1 && words_.Is(end - 1, u"length"));
    return (isLeast && words_.Is(other, u"0")) || (isLength && (isLeast || words_[i + 1].kind == '<'));
}

// The number of the same item here.
Text Counting::OwnIndex(const Text& list, std::size_t begin, std::size_t end) const
{
    // 3 becomes 4, -1 becomes l.Size(), -2 becomes l.Size() - 1, and i - 1 becomes i, as the two
    // steps cancel out. Anything else gets + 1 behind it. The negative number has to be handled
    // before the test for "- 1", which would leave nothing of -1.
    int number = 0;
    const Text last = words_.Text(end - 1, end);
    const bool isNumber = words_[end - 1].kind == INTEGER_NUMBER && last.ConvertToNum("%d", number);
    if (isNumber && end == begin + 1) return QarNumberText(number + 1);
    if (isNumber && words_[begin].kind == '-' && end == begin + 2) // l[-1] is the last one
        return list + ".Size()" + (number > 1 ? " - " + QarNumberText(number - 1) : Text());
    if (isNumber && number == 1 && words_[end - 2].kind == '-') return WithOwnItems(begin, end - 2);
    return WithOwnItems(begin, end) + " + 1";
}

// Gives what to write instead of l[0], and where that ends. An item that gets a value is another method.
Text Counting::OwnItem(std::size_t list, std::size_t& end) const
{
    const Text name = words_.Text(list, list + 1);
    const std::size_t close = words_.EndOfBracket(list + 1);
    const Text index = OwnIndex(name, list + 2, close - 1), item = name + ".GetItem(" + index + ")";
    end = close;
    // An assignment includes its value: l[0] = 5 becomes l.SetItem(5, 1). So `end` moves behind
    // the value, and the caller must go on from there, or it would change items in that value
    // twice.
    if (words_[close].kind != '=') return item;
    end = words_.EndOfValue(close + 1);
    return name + ".SetItem(" + WithOwnItems(close + 1, end) + ", " + index + ")";
}

Text Counting::WithOwnItems(std::size_t begin, std::size_t end) const
{
    Text own;
    const std::u16string_view text = names_.Text().Units();
    for (std::size_t i = begin, next = 0; i < end; i = next) {
        next = i + 1;
        own += IsItem(i) ? OwnItem(i, next) : words_.Text(i, next);
        const int behind = words_[next - 1].Behind();
        // Copies what stands between the words from the text, so that spaces and line breaks are
        // kept.
        if (next < end) own += Text(text.substr(behind, words_[next].position - behind));
    }
    return own;
}

std::vector<QarZebTextChange> Counting::Find()
{
    const auto words = std::views::iota(QarZebWords::First, words_.End());
    const auto isWhole = [&](std::size_t i) { return IsType(i, {u"int", u"long", u"short"}); };
    const auto isFromZero = [&](std::size_t i) { return IsItem(i) && CountsFromZero(i); };
    if (std::ranges::any_of(words, isWhole))
        for (const std::size_t i : words) CutOff(i);
    // Both kinds are never returned together, so an item within a changed quotient can't be
    // changed a second time.
    if (!changes_.empty() || std::ranges::none_of(words, isFromZero)) return changes_;
    // Here l[2] is changed without a proof of its own, since one item that counts from 0 stands
    // for the whole text.
    for (std::size_t i = QarZebWords::First, next = 0; i < words_.End(); i = next) {
        next = i + 1;
        if (!IsItem(i)) continue;
        const Text own = OwnItem(i, next);
        Write(i, next, own);
    }
    return changes_;
}
} // namespace

std::vector<QarZebTextChange> QarZebFindForeignCounting(QarZebMajordome& names)
{
    constexpr int longestText = 5000; // each name is looked for in all of it
    return names.Text().GetLengthInChar() > longestText ? std::vector<QarZebTextChange>() : Counting(names).Find();
}

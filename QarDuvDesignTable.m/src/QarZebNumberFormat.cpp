/*
 * Reads the format code of a cell and tells what it adds to a plain number: leading zeros, a unit
 * or other words behind it, or a division by thousands. The constructor cuts the code into pieces
 * and gives those between two semicolons to one SectionReader, whose Result becomes a Section.
 * AddConditions then gives a condition to each section that has none of its own. For a number,
 * FindFor takes the first section whose condition holds, so their order matters. AddedTo serves
 * the sections that don't scale, ShownScaled those that do, and each returns an empty text for the
 * other's.
 */
#include "QarZebNumberFormat.h"

#include "CellValueText.h"
#include "FormatPieces.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarZebFindMeantUnit.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace
{
using Section = QarZebNumberFormat::Section;
using Comparison = decltype(Section::isFor);

// The signs of two characters must stand before those of one, as the first that fits is taken:
// "<=5" would otherwise be read as "<" with the bound "=5".
constexpr std::pair<std::string_view, Comparison> comparisons[] = {
    {"<=", [](double number, double bound) { return number <= bound; }},
    {">=", [](double number, double bound) { return number >= bound; }},
    {"<>", [](double number, double bound) { return number != bound; }},
    {"<", [](double number, double bound) { return number < bound; }},
    {">", [](double number, double bound) { return number > bound; }},
    {"=", [](double number, double bound) { return number == bound; }},
};

// Whether a word or a unit may begin with the sign, in any alphabet. Others stand for money, tolerances and remarks.
bool BeginsWord(char16_t sign)
{
    constexpr std::u16string_view marksOfUnits = u"'\"’”′″µº";
    // Below À and from U+2000 to U+20FF, only letters and the marks above pass, so "$" and "€"
    // (U+20AC) don't begin a word, but "m" and "″" do. Characters outside these ranges, as "Ω",
    // pass without a further check.
    const bool isSign = sign < u'À' || (sign >= u'\u2000' && sign < u'\u2100');
    return !isSign || QarIsLetter(sign) || marksOfUnits.find(sign) != marksOfUnits.npos;
}

// The words with the blank in front of them. Brackets or signs may enclose a negative number with its unit.
QarUnicodeString FindWords(std::string_view behindNumber)
{
    const QarUnicodeString text = QarWithUsualSpaces(QarUnicodeString(behindNumber));
    // A closing bracket is cut off if its opening one stood in front of the number: " mm)" gives "
    // mm", but " (mm)" stays whole.
    const bool hasOwnBracket = text.Units().find(u'(') != std::u16string_view::npos;
    const std::u16string_view signs =
        text.Units().substr(0, text.Units().find_last_not_of(hasOwnBracket ? u" " : u" )-+") + 1);
    const std::size_t first = signs.find_first_not_of(u' ');
    // Nothing but blanks, or signs that were cut off, is left.
    if (first == signs.npos) return {};
    const QarUnicodeString words(signs.substr(first));
    const bool isSign = words[0] != u'(' && QarZebFindMeantMagnitude(words); // "°", but "(mm)" is a remark
    if (!BeginsWord(words[0]) && !isSign) return {};
    // However many blanks stood in front, one is kept.
    return first ? " " + words : words;
}

class SectionReader
{
  public:
    // `next` is the rest of the format.
    void Read(const FormatPiece& piece, std::string_view next)
    {
        // Brackets and signs return early, so that ReadSign alone decides whether a sign spoils
        // hasOnlyZeros_. Texts and gaps spoil it below.
        switch (piece.kind) {
        case FormatPiece::Bracket:
            isDuration_ |= piece.IsOfDuration();
            return ReadBracket(piece.text);
        case FormatPiece::Sign:
            return ReadSign(piece.text, next);
        case FormatPiece::Text:
            behindNumber_ += piece.text;
            break;
        case FormatPiece::Gap:
            behindNumber_ += ' ';
        }
        hasOnlyZeros_ = false;
    }

    bool IsForTexts() const { return isForTexts_; }
    Section Result() const
    {
        Section section = section_;
        // A percentage is set after a duration and so wins over it.
        if (isDuration_) section.behind = QarUnicodeString(QarZebNumberFormat::duration);
        if (isPercentage_) section.behind = QarUnicodeString(QarZebNumberFormat::percentage);
        const bool showsNumber = hasNumber_ && !isTime_ && !isDuration_;
        if (!showsNumber) section.thousands = 0; // "mm:ss.0, d mmm" divides nothing
        if (!showsNumber || isPercentage_) return section;
        // Words behind a scaled number are kept as they are, since they may name the scale and
        // needn't be a unit. FindWords would drop some of them.
        if (section.thousands) {
            section.behind = QarTrimmedBehind(QarWithUsualSpaces(QarUnicodeString(behindNumber_)));
            return section;
        }
        section.behind = FindWords(behindNumber_);
        // "000" asks for at least 3 digits. A single "0" asks for nothing that a number doesn't
        // show anyway.
        if (hasOnlyZeros_ && zeros_ > 1) section.digits = zeros_;
        return section;
    }

  private:
    void ReadBracket(std::string_view text)
    {
        const auto condition =
            std::ranges::find_if(comparisons, [&](const auto& each) { return text.starts_with(each.first); });
        if (condition != std::end(comparisons)) {
            section_.isFor = condition->second;
            // If no number follows the comparison, from_chars leaves the bound as it was.
            std::from_chars(text.data() + condition->first.size(), text.data() + text.size(), section_.bound);
        }
        // "$cm" stands for "cm". Other words, and all with a country, as "$K-1415", are money.
        const bool isUnit = text.starts_with('$') && text.find('-') == text.npos &&
                            QarZebFindMeantMagnitude(QarUnicodeString(text.substr(1)));
        if (isUnit) behindNumber_ += text.substr(1);
    }

    void ReadSign(std::string_view sign, std::string_view next)
    {
        constexpr std::string_view digits = "0#?123456789", ofTime = "dDmMyYhHsS";
        const auto isOneOf = [](std::string_view signs, std::string_view text) {
            return !text.empty() && signs.find(text.front()) != signs.npos;
        };
        // One sign other than "0" is enough to clear this for the whole section, so "0.00" doesn't
        // count as a demand for leading zeros.
        hasOnlyZeros_ &= sign == "0";
        zeros_ += sign == "0";
        isForTexts_ |= sign == "@";
        isPercentage_ |= sign == "%";
        isTime_ |= isOneOf(ofTime, sign);
        const bool isRightBehindNumber = hasNumber_ && behindNumber_.empty();
        // A comma scales if it stands right behind the number and no digit follows. In "#,##0" it
        // merely groups digits and counts nothing, while "0,," counts twice and divides by a
        // million.
        section_.thousands += sign == "," && isRightBehindNumber && !isOneOf(digits, next);
        const bool isOfNumber = isOneOf(digits, sign) || sign == "." || sign == "General";
        hasNumber_ |= isOfNumber;
        // What stood between two parts of the number isn't behind it, so each further digit starts
        // the text anew. Commas are left out of the text, or the second one in "0,," would no
        // longer be right behind the number.
        if (isOfNumber)
            behindNumber_.clear();
        else if (sign != ",")
            behindNumber_ += sign;
    }

    Section section_;
    std::string behindNumber_;
    int zeros_ = 0;
    bool hasNumber_ = false, hasOnlyZeros_ = true, isForTexts_ = false, isTime_ = false, isDuration_ = false,
         isPercentage_ = false;
};

// Sections without a condition are for numbers above, below and equal to 0, or for those that the others leave.
void AddConditions(std::vector<Section>& sections)
{
    constexpr Comparison above = [](double number, double) { return number > 0; };
    constexpr Comparison notBelow = [](double number, double) { return number >= 0; };
    constexpr Comparison below = [](double number, double) { return number < 0; };
    constexpr Comparison all = [](double, double) { return true; };
    // May be 0, as for a format that has nothing but a section for texts. Then nothing is added,
    // and FindFor finds no section.
    const std::size_t count = sections.size();
    const auto add = [&](std::size_t i, Comparison byPlace) {
        if (i < count && !sections[i].isFor) sections[i].isFor = byPlace;
    };
    // In "0;(0)" the second section is for negative numbers, so the first must also take 0. If the
    // second has a condition of its own, the first is left with the numbers above 0.
    const bool isRestSecond = count == 2 && !sections[1].isFor;
    // A last section that takes all numbers gets just those that the sections before it have
    // refused.
    add(0, count == 1 ? all : isRestSecond ? notBelow : above);
    add(1, count == 2 ? all : below);
    add(2, all);
}
} // namespace

QarZebNumberFormat::QarZebNumberFormat(const QarUnicodeString& code)
{
    constexpr std::size_t mostForNumbers = 3;
    std::vector<SectionReader> readers(1);
    for (std::string_view rest = code.CastToCharPtr(); !rest.empty();) {
        const FormatPiece piece = TakeFormatPiece(rest);
        if (piece.kind == FormatPiece::Sign && piece.text == ";")
            readers.emplace_back();
        else
            readers.back().Read(piece, rest);
    }
    // Sections for texts go before the rest are counted, since the number of sections decides
    // their conditions: "0;-0;;@" leaves three, the last of them empty and for 0.
    std::erase_if(readers, [](const SectionReader& reader) { return reader.IsForTexts(); });
    if (readers.size() > mostForNumbers) readers.resize(mostForNumbers);
    for (const SectionReader& reader : readers) sections_.push_back(reader.Result());
    AddConditions(sections_);
}

bool QarZebNumberFormat::AddsNothing() const
{
    return std::ranges::none_of(
        sections_, [](const Section& each) { return each.digits || each.thousands || each.behind.GetLengthInChar(); });
}

const QarZebNumberFormat::Section* QarZebNumberFormat::FindFor(double number) const
{
    const auto section =
        std::ranges::find_if(sections_, [&](const Section& each) { return each.isFor(number, each.bound); });
    return section == sections_.end() ? nullptr : &*section;
}

QarUnicodeString QarZebNumberFormat::AddedTo(double number, const QarUnicodeString& text) const
{
    const Section* section = FindFor(number);
    if (!section || section->thousands) return {};
    // The minus sign isn't a digit: with "000", both "7" and "-7" lack two zeros.
    const std::u16string_view digits = text.Units().substr(text[0] == u'-');
    const int missing = section->digits - static_cast<int>(digits.size());
    // Zeros are for whole numbers that are too short. With "000", "1.5" gets what stands behind
    // the number instead, and so does "1234".
    if (missing <= 0 || !std::ranges::all_of(digits, QarIsDigit)) return section->behind;
    return QarUnicodeString(std::u16string(missing, u'0'));
}

QarUnicodeString QarZebNumberFormat::ShownScaled(double number) const
{
    const Section* section = FindFor(number);
    if (!section || !section->thousands) return {};
    // The mark `scaled` at the front tells such a text from the additions of AddedTo. Two
    // thousands make 2500000 into 2.5, followed by the words of the section.
    return QarUnicodeString(std::u16string(1, scaled)) + CellValueText(number / std::pow(1000, section->thousands)) +
           section->behind;
}

/*
 * Reads a format such as "#,##0.00" into counts of digits and flags, and writes numbers by them.
 * Read swaps a format's name for its signs, refuses what looks like a decimal comma, and then
 * splits the rest into whole digits, decimals and a percent sign. Write works on the number's
 * decimal digits as text and not on its binary value, so that shifting and rounding act on what
 * users see. Decimal holds these digits, and Write has to shift them before it rounds.
 */
#include "QarScriptNumberFormat.h"

#include "QarScriptError.h"
#include "QarScriptValues.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace
{
using Units = std::u16string_view;

// The digits of a number, and how many stand before the point: less than 0 for 0.001.
class Decimal
{
  public:
    // Needs a number without a sign, as a "-" would count as a digit. "12.5" gives the digits
    // "125" and the point 2; "1.5e-07" gives "15" and 1 - 7 = -6.
    explicit Decimal(double number)
    {
        const std::string text = QarScriptToText(number).CastToCharPtr();
        const std::size_t end = std::min(text.find('e'), text.size());
        digits_ = text.substr(0, end);
        point_ = static_cast<int>(std::min(digits_.find('.'), end));
        std::erase(digits_, '.');
        if (end < text.size()) point_ += std::stoi(text.substr(end + 1));
    }

    void Shift(int places) { point_ += places; }

    // Halves go up.
    void Round(int decimals)
    {
        // How many of the digits stay. It is below 0 when the first digit stands further behind
        // the point than the last decimal; then nothing is left, which counts as zero.
        const int kept = point_ + decimals;
        if (kept >= static_cast<int>(digits_.size())) return;
        const bool isUp = kept >= 0 && digits_[kept] >= '5';
        digits_.resize(std::max(kept, 0));
        if (!isUp) return;
        // Where all digits left are 9, or none is left, npos + 1 gives 0 and a new digit goes in
        // front: 9.995 with two decimals keeps "999", which becomes "1000" with the point at 2, so
        // 10.00.
        const std::size_t raised = digits_.find_last_not_of('9') + 1;
        std::fill(digits_.begin() + raised, digits_.end(), '0');
        if (raised) {
            ++digits_[raised - 1];
        } else {
            digits_.insert(0, 1, '1');
            ++point_;
        }
    }

    bool IsZero() const { return digits_.find_first_not_of('0') == digits_.npos; }
    int Whole() const { return IsZero() ? 0 : point_ - static_cast<int>(digits_.find_first_not_of('0')); }
    // Zeros at the end don't count: "1250" with the point at 1 has 2 decimals. Below 0 for 1200,
    // which Write evens out with leastDecimals.
    int Decimals() const { return IsZero() ? 0 : static_cast<int>(digits_.find_last_not_of('0')) + 1 - point_; }
    // 0 is the first digit behind the point, -1 the last one before it.
    char16_t At(int place) const
    {
        // Places beyond the digits on either side read as 0, which fills up to leastWhole and
        // leastDecimals.
        const int index = point_ + place;
        return index >= 0 && index < static_cast<int>(digits_.size()) ? digits_[index] : u'0';
    }

  private:
    std::string digits_;
    int point_;
};

QarUnicodeString FormatOfName(QarUnicodeString name)
{
    constexpr const char* names[][2] = {{"fixed", "0.00"}, {"standard", "#,##0.00"}, {"percent", "0.00%"}};
    name.ToLower();
    for (const auto& [known, format] : names)
        if (name == known) return format;
    return {};
}

// What stands at the beginning and has only these signs.
Units Take(Units& rest, Units signs)
{
    const Units taken = rest.substr(0, rest.find_first_not_of(signs));
    rest.remove_prefix(taken.size());
    return taken;
}

// Many countries write a comma before the decimals, and perhaps points between the groups.
void RefuseDecimalComma(const QarUnicodeString& format)
{
    const Units text = format.Units().substr(0, format.Units().find(u'%'));
    const std::size_t comma = text.rfind(u','), point = text.find(u'.');
    if (comma == text.npos || comma == 0) return;
    const std::size_t decimals = text.size() - comma - 1;
    const bool hasFewDecimals = text[comma - 1] == u'0' && (decimals == 1 || decimals == 2);
    // Without a point, "0,00" is refused but "#,##0" is not, as three signs follow its comma. With
    // a point, only one before the last comma is refused, as in "#.##0,00".
    if (point == text.npos ? !hasFewDecimals : point > comma) return;
    QarUnicodeString meant = format;
    meant.ReplaceAll(".", ",");
    // The index of the comma still fits, since the points were replaced by signs of the same
    // length: "#.##0,00" turns into "#,##0,00" and then "#,##0.00".
    meant.Replace(static_cast<int>(comma), 1, ".");
    QarScriptError::Fail("CommaInNumber", {meant});
}
} // namespace

QarScriptNumberFormat QarScriptNumberFormat::Read(const QarUnicodeString& format)
{
    if (const QarUnicodeString named = FormatOfName(format); named.GetLengthInChar()) return Read(named);
    RefuseDecimalComma(format);
    Units rest = format.Units();
    Units whole = Take(rest, u"0#,");
    const bool hasPoint = rest.starts_with(u'.');
    if (hasPoint) rest.remove_prefix(1);
    const Units decimals = hasPoint ? Take(rest, u"0#") : Units();
    const bool isPercent = rest == u"%";
    if (!isPercent && !rest.empty()) QarScriptError::Fail("FormatRefused", {format});

    QarScriptNumberFormat read;
    read.isPercent = isPercent;
    read.shift = isPercent ? 2 : 0;
    // Goes before the search for groups, so that commas at the end only scale: "0,," shifts by -6
    // and writes 1234567 as 1.
    for (; whole.ends_with(u','); whole.remove_suffix(1)) read.shift -= 3; // in thousands
    read.hasGroups = whole.find(u',') != whole.npos;
    // From the first 0 on, each sign but the comma stands for a digit that is written in any case:
    // 1 for "#,##0", 4 for "0,000", none for "#".
    const Units certain = whole.substr(std::min(whole.find(u'0'), whole.size()));
    read.leastWhole = static_cast<int>(certain.size() - std::ranges::count(certain, u','));
    read.leastDecimals = static_cast<int>(decimals.rfind(u'0') + 1);
    read.mostDecimals = static_cast<int>(decimals.size());
    return read;
}

QarUnicodeString QarScriptNumberFormat::Write(double number) const
{
    Decimal decimal(std::abs(number));
    decimal.Shift(shift);
    decimal.Round(mostDecimals);
    std::u16string text;
    // Looks at the rounded digits, so that -0.001 with two decimals is 0.00 and not -0.00.
    if (number < 0 && !decimal.IsZero()) text += u'-';
    for (int place = std::max(decimal.Whole(), leastWhole); place > 0; --place) {
        text += decimal.At(-place);
        // Behind the places 4, 7 and so on, counted from the point: 1234567 becomes 1,234,567.
        if (hasGroups && place > 1 && place % 3 == 1) text += u',';
    }
    const int decimals = std::max(decimal.Decimals(), leastDecimals);
    if (decimals > 0) text += u'.';
    for (int place = 0; place < decimals; ++place) text += decimal.At(place);
    if (isPercent) text += u'%';
    return QarUnicodeString(std::u16string_view(text));
}

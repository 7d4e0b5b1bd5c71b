#pragma once

#include "QarUnicodeString.h"

#include <vector>

// What a number format of spreadsheet programs, such as "0.0\" cm\"" or "00000", adds to the numbers that cells show.
class QarZebNumberFormat
{
  public:
    explicit QarZebNumberFormat(const QarUnicodeString& code);

    // Whatever the number.
    bool AddsNothing() const;
    // To a number that is written so: a unit or other words behind it, as " cm", or zeros in front, as "000". Empty
    // when the format adds neither, or shows another number, such as one in thousands.
    QarUnicodeString AddedTo(double number, const QarUnicodeString& text) const;

    // The mark `scaled` and what the cell shows, if a comma in the format scales the number: "=12.5 kN" for 12500.
    // Empty for others.
    QarUnicodeString ShownScaled(double number) const;
    static constexpr char16_t scaled = u'=';

    // What counts as added to a number of days that is shown as a duration, such as "0:15".
    static constexpr std::u16string_view duration = u"[h]";
    // The same for a share that is shown as a percentage.
    static constexpr std::u16string_view percentage = u"[%]";

    // Formats have up to three, such as one for negative numbers.
    struct Section {
        bool (*isFor)(double number, double bound) = nullptr;
        double bound = 0;
        QarUnicodeString behind;
        int digits = 0;    // as many as it fills up with zeros
        int thousands = 0; // by which it divides the number, once for each
    };

  private:
    const Section* FindFor(double number) const;

    std::vector<Section> sections_;
};

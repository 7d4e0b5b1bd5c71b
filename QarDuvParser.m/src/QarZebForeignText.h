#pragma once

#include "QarZebWayOut.h"
#include "QarZebWords.h"

class QarZebMajordome;

// Texts as other languages put them together, or take them apart: f"M{Size}x{Length}", PartNo[-4:] and
// TEXT(Number; "0000")
class QarZebForeignText
{
  public:
    // For the text that the majordome has read.
    explicit QarZebForeignText(QarZebMajordome& names);

    // For a template that begins with that word, or a bracket with places. Empty for anything else.
    QarZebWayOut InsteadOf(std::size_t word) const;
    // For "M{}x{}".format(Size, Length), whose arguments begin with that text. Empty where a value is missing.
    QarUnicodeString Formatted(const std::vector<QarUnicodeString>& arguments) const;
    // A number with as many digits as there are zeros in the text literal, or more, before the text that comes behind
    // it. With a point, they also tell the decimals. Empty for another format.
    QarUnicodeString WithZeros(const QarUnicodeString& number, const QarUnicodeString& zeros,
                               const QarUnicodeString& behind) const;

    // Whether such a format asks for decimals, which may be zeros there, but aren't shown here.
    static bool HasDecimals(std::u16string_view format);

  private:
    QarUnicodeString WithDecimals(const QarUnicodeString& number, int decimals, const QarUnicodeString& behind) const;
    QarZebWayOut InsteadOfTemplate(std::size_t word) const;
    QarUnicodeString Joined(std::u16string_view inside, std::u16string_view sign) const;
    QarUnicodeString Shown(std::u16string_view value, const QarUnicodeString& behind) const;
    QarZebWayOut InsteadOfPart(std::size_t bracket) const;

    QarZebMajordome& names_;
    const QarZebWords words_;
};

// The characters between two places of a text. A place may be empty, or count from the end: -4
QarUnicodeString QarZebPartBetween(const QarUnicodeString& text, const QarUnicodeString& begin,
                                   const QarUnicodeString& end);

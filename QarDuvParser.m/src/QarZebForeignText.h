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
    // A number with as many digits as there are zeros in the text literal, or more. Empty for another format.
    QarUnicodeString WithZeros(const QarUnicodeString& number, const QarUnicodeString& zeros) const;

  private:
    QarZebWayOut InsteadOfTemplate(std::size_t word) const;
    QarUnicodeString Joined(std::u16string_view inside, std::u16string_view sign) const;
    QarUnicodeString Shown(std::u16string_view value) const;
    QarZebWayOut InsteadOfPart(std::size_t bracket) const;

    QarZebMajordome& names_;
    const QarZebWords words_;
};

// The characters between two places of a text. A place may be empty, or count from the end: -4
QarUnicodeString QarZebPartBetween(const QarUnicodeString& text, const QarUnicodeString& begin,
                                   const QarUnicodeString& end);

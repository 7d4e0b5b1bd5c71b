#pragma once

#include "any.h"

// The values of scripts as what is needed of them, by the conversions of VariantChangeType. What doesn't fit throws a
// QarScriptError without line. An object stands for its default member.

// What the default member of an object gives; any other value as it is.
any QarScriptValueOf(const any& value);
int QarScriptToInteger(const any& value);
double QarScriptToReal(const any& value);
bool QarScriptIsTrue(const any& value);
QarUnicodeString QarScriptToText(const any& value);
// A text of these characters.
any QarScriptTextOf(std::u16string_view units);
// What a script has to say for the number: all its digits.
QarUnicodeString QarScriptLiteral(double number);
// The result of a calculation. One that isn't finite throws, and zero has no sign.
any QarScriptReal(double value);
// An integer if it is one within 32 bits, else a real.
any QarScriptNumber(double value);

// The characters of a value as a text. Those of a text aren't copied, since scripts go through long ones.
class QarScriptUnits
{
  public:
    explicit QarScriptUnits(const any& value);
    operator std::u16string_view() const { return units_; }

  private:
    QarUnicodeString text_; // of another value
    std::u16string_view units_;
};

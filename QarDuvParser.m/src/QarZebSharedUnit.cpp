/*
 * Takes what follows the digits of the other value as a unit, provided that the first value is a
 * bare number.
 */
#include "QarZebSharedUnit.h"

#include "QarZebFindMeantUnit.h"

#include <algorithm>

QarUnicodeString QarZebSharedUnit(const QarUnicodeString& number, const QarUnicodeString& other)
{
    const auto endOfNumber = [](std::u16string_view text) {
        return std::min(text.find_first_not_of(u"0123456789.- "), text.size());
    };
    // Blanks count too: in "20 mm" this is 3, which leaves "mm".
    const std::size_t end = endOfNumber(other.Units());
    const bool areNumbers = end > 0 && number.GetLengthInChar() && endOfNumber(number.Units()) == number.Units().size();
    const QarUnicodeString unit(other.Units().substr(end));
    return areNumbers && QarZebReadUnit(unit) ? unit : QarUnicodeString();
}

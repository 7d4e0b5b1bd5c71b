/*
 * Tries a quoted text first, then a value with or without unit, and a Boolean last. The order
 * matters: the value services answer String for the rest, which then is either a Boolean or null.
 */
#include "QarZebTypeOfConstant.h"

#include "QarParmDictionary.h"
#include "QarZebReadValue.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Not for "a" + "b".
static bool IsOneText(std::u16string_view value)
{
    if (value.size() < 2 || !value.starts_with('"') || !value.ends_with('"')) return false;
    value.remove_suffix(1);
    // Looks for a quote inside that no backslash precedes. In "a" + "b" the one after a is such a
    // quote, so this is not one text.
    const auto ends = [](char16_t before, char16_t c) { return c == '"' && before != '\\'; };
    return std::ranges::adjacent_find(value, ends) == value.end();
}

QarIZebType_var QarZebTypeOfConstant(const QarUnicodeString& text)
{
    if (IsOneText(text.Units())) return QarParmDictionary::StringType;
    const QarIZebType_var type = QarZebValueServices::TypeOfValue(text);
    if (type != QarParmDictionary::StringType) return type;
    return QarZebReadValue(QarParmDictionary::BooleanType, text) ? QarParmDictionary::BooleanType : NULL_var;
}

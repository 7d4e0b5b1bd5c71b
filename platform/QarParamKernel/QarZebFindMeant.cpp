/*
 * Turns foreign names, signs and powers of ten into the notation that the language reads. The name
 * of a type goes through three stages, from the registered names by way of a small table to the
 * units, and the first match ends the search. The functions for signs and numbers work on the text
 * alone, and the reader of powers builds on that of superscripts.
 */
#include "QarZebFindMeant.h"

#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebSpelling.h"

#include <algorithm>

// Types

namespace
{
constexpr struct {
    const char *foreign, *own; // in small letters; as it is written here
} typeNames[] = {
    {"number", "Real"}, {"decimal", "Real"}, {"double", "Real"},  {"float", "Real"},
    {"int", "Integer"}, {"text", "String"},  {"bool", "Boolean"}, {"torque", "Moment"},
};

bool HasValues(const QarIZebType_var& type)
{
    // Types that only group others, or stand for the lack of a value.
    const auto without = {QarZebContext::ObjectType, QarZebContext::AtomType, QarZebContext::UndefinedType,
                          QarParmDictionary::VoidType};
    const bool isOfValues = type->IsaKindOf(QarZebContext::ObjectType) || type->IsaKindOf(QarZebContext::FeatureType);
    return isOfValues && std::ranges::find(without, type) == without.end();
}
} // namespace

QarUnicodeString QarZebFindMeantType(const QarUnicodeString& written)
{
    QarZebSpelling spelling(written);
    for (const auto& [name, type] : QarTypeRegistry::Get().Types())
        if (HasValues(type)) spelling.Compare(type->Name());
    // A registered name goes before the table, so a type that is called like a foreign word keeps
    // its own meaning.
    if (spelling.Found().GetLengthInChar()) return spelling.Found();
    QarUnicodeString lowered = written;
    lowered.ToLower();
    for (const auto& [foreign, own] : typeNames)
        if (lowered == foreign) return own;
    // Last comes the symbol of a unit. The type is then what is measured in it: "Mg" leads to
    // Mass.
    const QarIZebMagnitude_var measured = QarZebFindMeantMagnitude(written);
    return measured ? measured->Name() : QarUnicodeString();
}

// Signs

const char* QarZebFindMeantSign(std::u16string_view written)
{
    constexpr struct {
        std::u16string_view foreign;
        const char* own;
    } signs[] = {
        {u"≠", "<>"}, {u"≤", "<="}, {u"≥", ">="}, {u"×", "*"},  {u"·", "*"},  {u"÷", "/"},
        {u"–", "-"},  {u"−", "-"},  {u"“", "\""}, {u"”", "\""}, {u"„", "\""},
    };
    const auto* found = std::ranges::find(signs, written, [](const auto& sign) { return sign.foreign; });
    return found == std::end(signs) ? nullptr : found->own;
}

QarUnicodeString QarZebReadSuperscript(std::u16string_view text)
{
    // Both strings need the same order, since the place of a sign in the first picks the plain one
    // from the second: "⁻" is at 10, as is "-".
    constexpr std::u16string_view superscripts = u"⁰¹²³⁴⁵⁶⁷⁸⁹⁻", plain = u"0123456789-";
    std::u16string exponent;
    for (const char16_t c : text.substr(0, text.find_first_not_of(superscripts)))
        exponent += plain[superscripts.find(c)];
    return QarUnicodeString(exponent);
}

std::optional<QarZebPowerOfTen> QarZebPowerOfTen::Read(std::u16string_view text)
{
    // Both searches may find nothing and give npos, so they are cut to the size of the text. In
    // "2.1*10^5", the number ends at 3 and the ten begins at 4.
    const std::size_t sign = std::min(text.find_first_not_of(u"+-.0123456789"), text.size()),
                      ten = std::min(text.find_first_not_of(u" *·×", sign), text.size());
    const std::u16string_view factor = text.substr(ten);
    // Something has to stand between the number and the ten: in "10^5" both places are 2, and
    // nothing is read.
    if (sign == 0 || ten == sign || !factor.starts_with(u"10")) return {};
    QarUnicodeString exponent = QarZebReadSuperscript(factor.substr(2));
    std::size_t length = 2 + exponent.Units().size();
    if (factor.substr(2).starts_with(u'^')) {
        // The digits start behind "^" or "^-", at 3 or 4. The exponent is copied from 3 on, so it
        // keeps its minus; without a digit it stays empty and the text isn't taken.
        const std::size_t digits = factor.substr(3).starts_with(u'-') ? 4 : 3;
        length = std::min(factor.find_first_not_of(u"0123456789", digits), factor.size());
        if (length > digits) exponent = QarUnicodeString(factor.substr(3, length - 3));
    }
    if (!exponent.GetLengthInChar()) return {};
    return QarZebPowerOfTen{ten + length, QarUnicodeString(text.substr(0, sign)) + "e" + exponent};
}

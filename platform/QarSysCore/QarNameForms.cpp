/*
 * Finds whole words in a text, and keeps track of names whose spelling differs from their composed
 * form. Add files such a name under its composed form, Remove takes one entry out again, and
 * OthersOf looks there for the spellings to try besides the given one.
 */
#include "QarNameForms.h"

#include <unicode/uchar.h>

bool QarIsOfWord(char16_t unit)
{
    // Rare letters are written as two surrogates.
    constexpr uint32_t letters = U_GC_L_MASK | U_GC_M_MASK | U_GC_ND_MASK | U_GC_CS_MASK;
    return unit == u'_' || (U_GET_GC_MASK(unit) & letters);
}

std::size_t QarFindWord(std::u16string_view text, std::u16string_view word, std::size_t from)
{
    // At the start of the text i - 1 wraps to the largest number, which the bounds check rejects,
    // so the start counts as the edge of a word.
    const auto isOfWord = [&](std::size_t i) { return i < text.size() && QarIsOfWord(text[i]); };
    std::size_t i = text.find(word, from);
    while (i != text.npos && (isOfWord(i - 1) || isOfWord(i + word.size()))) i = text.find(word, i + 1);
    return i;
}

bool QarHasOtherForms(const QarUnicodeString& name)
{
    // Unicode has a second character for each of these three in ASCII, such as the sign of kelvin for K.
    return std::ranges::any_of(
        name.Units(), [](char16_t unit) { return unit >= 0x80 || unit == u'K' || unit == u';' || unit == u'`'; });
}

void QarNameForms::Add(const QarUnicodeString& name)
{
    if (const QarUnicodeString composed = name.Composed(); composed != name) byComposed_.emplace(composed, name);
}

void QarNameForms::Remove(const QarUnicodeString& name)
{
    if (byComposed_.empty()) return;
    const auto [first, last] = byComposed_.equal_range(name.Composed());
    const auto known = std::find_if(first, last, [&](const auto& entry) { return entry.second == name; });
    // Erases a single entry, so a name added twice is still found after one Remove.
    if (known != last) byComposed_.erase(known);
}

std::vector<QarUnicodeString> QarNameForms::OthersOf(const QarUnicodeString& name) const
{
    std::vector<QarUnicodeString> others;
    if (!QarHasOtherForms(name)) return others;
    const QarUnicodeString composed = name.Composed();
    const auto add = [&](const QarUnicodeString& form) {
        if (form != name && std::ranges::find(others, form) == others.end()) others.push_back(form);
    };
    // Add skips composed names, so this form is offered whether or not the index has it.
    add(composed);
    const auto [first, last] = byComposed_.equal_range(composed);
    std::for_each(first, last, [&](const auto& entry) { add(entry.second); });
    return others;
}

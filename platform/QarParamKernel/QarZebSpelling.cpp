/*
 * Gathers the known names that resemble the written one in two groups, same letters and swapped
 * neighbours, as Compare is called for each name. Found then answers from both, so it counts only
 * after all names have been compared.
 */
#include "QarZebSpelling.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace
{
using View = std::u16string_view;

bool IsSameLetter(char16_t a, char16_t b) { return a == b || u_foldCase(a, 0) == u_foldCase(b, 0); }
bool HasSameLetters(View a, View b) { return std::ranges::equal(a, b, IsSameLetter); }

// Numbers are told apart by the order of their digits, and short names are too much alike.
bool HasSwappedLetters(View a, View b)
{
    constexpr std::size_t shortest = 4;
    // The first place that differs: 4 for "Lenght" and "Length", where h and t cross over. For
    // equal texts it is the size, which the check of i + 1 turns down.
    const std::size_t i = std::ranges::mismatch(a, b, IsSameLetter).in1 - a.begin();
    return a.size() == b.size() && a.size() >= shortest && i + 1 < a.size() && u_isalpha(a[i]) && u_isalpha(a[i + 1]) &&
           IsSameLetter(a[i], b[i + 1]) && IsSameLetter(a[i + 1], b[i]) &&
           HasSameLetters(a.substr(i + 2), b.substr(i + 2));
}
} // namespace

void QarZebSpelling::Names::Add(const QarUnicodeString& name)
{
    if (count && name == first) return;
    if (count++ == 0) first = name;
}

bool QarZebSpelling::IsLike(const QarUnicodeString& known) const
{
    const QarUnicodeString composed = known.Composed();
    const View a = composed_.Units(), b = composed.Units();
    return a.size() == b.size() && (HasSameLetters(a, b) || HasSwappedLetters(a, b));
}

void QarZebSpelling::Compare(const QarUnicodeString& known)
{
    if (!IsLike(known)) return;
    // Exactness is judged on the names as written, likeness on their composed forms.
    isKnown_ = isKnown_ || known == written_;
    (HasSameLetters(composed_.Units(), known.Composed().Units()) ? sameLetters_ : swappedLetters_).Add(known);
}

QarUnicodeString QarZebSpelling::Found() const
{
    // Several names with the same letters give nothing; the swapped ones aren't asked then.
    if (isKnown_) return {};
    return sameLetters_.count ? sameLetters_.Only() : swappedLetters_.Only();
}

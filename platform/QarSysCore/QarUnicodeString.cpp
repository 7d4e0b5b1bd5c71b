/*
 * Builds, changes, searches and converts texts kept as UTF-16 in counted blocks. UTF-8 comes in
 * through FromUtf8 and goes out through Narrow, which keeps its result in the block beside the
 * hash. Whatever changes a text either puts another block in place or goes through Own, which
 * provides an unshared block and drops both derived values. An empty text may have no block or a
 * block without units, and both must compare and hash alike.
 */
#include "QarUnicodeString.h"

#include "Bstr.h"
#include "QarFindText.h"
#include "QarIsUtf8.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/ustring.h>
#include <vector>

namespace
{
// Bytes that are no UTF-8 live in these units.
constexpr char16_t RawByte(char byte) { return 0xDC00 + static_cast<unsigned char>(byte); }
// A byte below 0x80 is valid UTF-8 by itself, so only 0x80 to 0xFF need such a unit: 0xFF is kept
// as 0xDCFF.
constexpr bool IsRawByte(char32_t code) { return code >= 0xDC80 && code <= 0xDCFF; }

std::u16string FromUtf8(std::string_view bytes)
{
    if (std::ranges::all_of(bytes, [](char byte) { return U8_IS_SINGLE(byte); })) return {bytes.begin(), bytes.end()};
    // Enough room, since UTF-16 never needs more units than UTF-8 has bytes: the longest form,
    // four bytes, gives two units.
    std::u16string units(bytes.size(), u'\0');
    std::size_t length = 0;
    for (std::size_t i = 0; i < bytes.size();) {
        const std::size_t first = i;
        UChar32 code;
        U8_NEXT(bytes, i, bytes.size(), code);
        if (code >= 0) {
            U16_APPEND_UNSAFE(units, length, code);
        } else {
            // U8_NEXT may have passed several bytes of a broken sequence. Only the first is kept
            // here and reading goes on right after it, so that no byte is lost: E2 82 41 becomes
            // DCE2, DC82 and 'A'.
            units[length++] = RawByte(bytes[first]);
            i = first + 1;
        }
    }
    units.resize(length);
    return units;
}

std::string ToUtf8(std::u16string_view units)
{
    if (std::ranges::all_of(units, [](char16_t unit) { return unit < 0x80; })) return {units.begin(), units.end()};
    // Three bytes for each unit are enough: a code in one unit takes at most three, and a pair
    // takes four for its two units.
    std::string bytes(3 * units.size(), '\0');
    std::size_t length = 0;
    for (std::size_t i = 0; i < units.size();) {
        UChar32 code;
        U16_NEXT(units, i, units.size(), code);
        // Other lone surrogates have no form in UTF-8 and become U+FFFD.
        if (IsRawByte(code))
            bytes[length++] = static_cast<char>(code - 0xDC00);
        else
            U8_APPEND_UNSAFE(bytes, length, U_IS_SURROGATE(code) ? 0xFFFD : code);
    }
    bytes.resize(length);
    return bytes;
}

// The start of a text that can hold a number, as ASCII, without blanks and plus sign before it.
std::string NumberText(std::u16string_view units)
{
    // For nothing but blanks the search gives npos, which remove_prefix must not get.
    units.remove_prefix(std::min(units.find_first_not_of(u" \t\r\n\v\f"), units.size()));
    const bool hasPlus = units.starts_with(u'+');
    if (hasPlus) units.remove_prefix(1);
    // Neither "nan" nor "infinity" is a number here.
    units = units.substr(0, units.find_first_not_of(u"0123456789+-.eE"));
    // std::from_chars takes no plus sign, so it was cut off above. Without this test "+-5" would
    // then read as -5.
    return hasPlus && units.starts_with(u'-') ? std::string() : std::string(units.begin(), units.end());
}

// The first pass has room for as many units as the source. ICU returns the length it needs even
// when that is too little, so the next pass fits: "ß" in upper case needs 2 units, not 1. The
// status must start afresh in each pass, because ICU does nothing when handed a failure.
template <class Change>
std::u16string Convert(std::u16string_view units, Change change)
{
    std::u16string changed(units.size(), u'\0');
    for (;;) {
        UErrorCode status = U_ZERO_ERROR;
        const int length = change(changed.data(), static_cast<int>(changed.size()), units.data(),
                                  static_cast<int>(units.size()), "", &status);
        const bool fits = length <= static_cast<int>(changed.size());
        changed.resize(length);
        if (fits) return changed;
    }
}

bool IsAccent(UChar32 code)
{
    // A code without a boundary before it can change places with its neighbours when a text is
    // normalized.
    UErrorCode status = U_ZERO_ERROR;
    return !unorm2_hasBoundaryBefore(unorm2_getNFDInstance(&status), code);
}

// The first accents in a row that are more than any language has. It would take hours to sort them if they went on and
// on. At the end of a text without any, and empty.
std::u16string_view FindTooManyAccents(std::u16string_view units)
{
    constexpr int mostAccents = 30;
    int accents = 0;
    std::size_t first = 0, end = 0;
    while (end < units.size()) {
        std::size_t next = end;
        UChar32 code;
        U16_NEXT(units, next, units.size(), code);
        if (IsAccent(code)) {
            ++accents;
        } else {
            // A long row ends right before this code. After a short one the next row can start
            // only behind this code, so the letter that carries the accents is never part of the
            // row.
            if (accents > mostAccents) break;
            accents = 0;
            first = next;
        }
        end = next;
    }
    // For "a", 31 accents and "b" this is the part from 1 up to 32. The empty result must still
    // point to the end of the units, since Composed works out positions from its data pointer.
    return accents > mostAccents ? units.substr(first, end - first) : units.substr(units.size());
}
} // namespace

bool QarIsUtf8(std::string_view bytes)
{
    // Starts at 0 so that no bytes at all count as UTF-8. The first malformed sequence makes it
    // negative and ends the loop.
    UChar32 code = 0;
    for (std::size_t i = 0; i < bytes.size() && code >= 0;) U8_NEXT(bytes, i, bytes.size(), code);
    return code >= 0;
}

bool QarIsUtf16(std::string_view file)
{
    // Without a byte order mark, a first character such as "A" shows as exactly one zero among two
    // bytes: 41 00 or 00 41.
    return file.starts_with("\xFF\xFE") || file.starts_with("\xFE\xFF") ||
           std::ranges::count(file.substr(0, 2), '\0') == 1;
}

QarString::QarString(const QarUnicodeString& text) : text_(text.CastToCharPtr(), text.GetLengthInByte()) {}

QarUnicodeString::QarUnicodeString(const QarString& text)
    : QarUnicodeString(std::string_view(text.CastToCharPtr(), text.GetLengthInChar()))
{
}

QarUnicodeString::Block* QarUnicodeString::Read(std::string_view narrow) { return new Block{FromUtf8(narrow)}; }
void QarUnicodeString::Free(Block* block) { delete block; }

QarUnicodeString::QarUnicodeString(std::u16string_view units)
{
    if (!units.empty()) block_ = new Block{std::u16string(units)};
}

QarUnicodeString::QarUnicodeString(const wchar_t* text)
{
    if (!text || !*text) return;
    std::u16string& units = Own();
    for (; *text; ++text) {
        // The cast turns a negative value into a huge one, so a single comparison catches
        // everything outside Unicode.
        const char32_t code = static_cast<char32_t>(*text) <= UCHAR_MAX_VALUE ? *text : 0xFFFD;
        if (U_IS_SUPPLEMENTARY(code)) units += U16_LEAD(code);
        units += U_IS_SUPPLEMENTARY(code) ? U16_TRAIL(code) : code;
    }
}

// Call this before each change in place, and finish writing before the text is copied again: a
// copy shares the block and would change along with it.
std::u16string& QarUnicodeString::Own(std::size_t more)
{
    if (!block_ || block_->references > 1) {
        QarUnicodeString own;
        own.block_ = new Block;
        // Reserved before the units are copied in, so that appending `more` units doesn't allocate
        // a second time.
        own.block_->units.reserve(GetLengthInChar() + more);
        own.block_->units = Units();
        *this = std::move(own);
    } else {
        // The block stays, but its hash and narrow form belong to the former units. Pointers from
        // CastToCharPtr end here.
        block_->hash = 0;
        block_->narrow.reset();
    }
    return block_->units;
}

QarUnicodeString& QarUnicodeString::operator+=(const QarUnicodeString& text)
{
    // Nothing to append to, so the other text's block is shared instead of copied.
    if (!block_) return *this = text;
    if (text.block_) {
        const QarUnicodeString added = text; // may be this text
        // When a text is added to itself, `added` raises the count to 2. Own then makes a new
        // block, and the units read here stay untouched in the old one.
        Own(added.GetLengthInChar()).append(added.Units());
    }
    return *this;
}

bool QarUnicodeString::EqualsLiteral(const char* text) const
{
    const std::u16string_view units = Units();
    if (!text) return units.empty();
    for (std::size_t i = 0;; ++i, ++text) {
        // ASCII is compared byte by byte without building a text. From the first other byte on,
        // the rest of the literal is converted and compared with the rest of the units; `i` is at
        // most the length here, as substr requires.
        if (static_cast<unsigned char>(*text) >= 0x80) return units.substr(i) == FromUtf8(text);
        if (i == units.size()) return !*text;
        if (!*text || units[i] != static_cast<char16_t>(*text)) return false;
    }
}

QarUnicodeString QarUnicodeString::SubString(int first, int count) const
{
    first = std::clamp(first, 0, GetLengthInChar());
    return QarUnicodeString(Units().substr(first, count < 0 ? std::u16string_view::npos : count));
}

int QarUnicodeString::SearchSubString(const QarUnicodeString& text, int start, int mode) const
{
    const bool isBackward = mode == 2;
    // No match for an empty text is what lets ReplaceAll and GetNextToken end: they move on by its
    // length, which would be 0.
    if (!text.GetLengthInChar() || (isBackward && start < 0)) return -1;
    start = std::clamp(start, 0, GetLengthInChar());
    const std::size_t found =
        isBackward ? QarFindLastText(Units(), text.Units(), start) : QarFindText(Units(), text.Units(), start);
    return found == std::u16string_view::npos ? -1 : static_cast<int>(found);
}

void QarUnicodeString::ReplaceSubString(const QarUnicodeString& old, const QarUnicodeString& by)
{
    const int found = SearchSubString(old);
    if (found >= 0) Replace(found, old.GetLengthInChar(), by);
}

void QarUnicodeString::ReplaceAll(const QarUnicodeString& old, const QarUnicodeString& by)
{
    int found = SearchSubString(old);
    if (found < 0) return;
    // The view stays valid through the loop, because this text gets its new block only after the
    // last search.
    const std::u16string_view units = Units();
    std::u16string changed;
    int rest = 0;
    for (; found >= 0; found = SearchSubString(old, rest)) {
        // The search goes on behind the match in the former text, so what was put in is never
        // searched: "aaa" with "aa" replaced by "b" gives "ba".
        changed.append(units.substr(rest, found - rest)).append(by.Units());
        rest = found + old.GetLengthInChar();
    }
    changed.append(units.substr(rest));
    *this = QarUnicodeString(std::u16string_view(changed));
}

void QarUnicodeString::Replace(int first, int count, const QarUnicodeString& by)
{
    // A position behind the end appends, one below 0 inserts at the front, and a count that
    // reaches too far is cut by std::u16string.
    first = std::clamp(first, 0, GetLengthInChar());
    const QarUnicodeString added = by; // may be this text
    Own().replace(first, std::max(count, 0), added.Units());
}

QarUnicodeString QarUnicodeString::Strip(int mode, char16_t character) const
{
    std::u16string_view units = Units();
    if (mode == 4) {
        if (units.find(character) == units.npos) return *this;
        std::u16string kept(units);
        std::erase(kept, character);
        return QarUnicodeString(std::u16string_view(kept));
    }
    while (!units.empty() && units.back() == character) units.remove_suffix(1);
    while (mode != 3 && !units.empty() && units.front() == character) units.remove_prefix(1);
    // If nothing was removed, the result shares this block along with its hash and narrow form.
    return units.size() == Units().size() ? *this : QarUnicodeString(units);
}

void QarUnicodeString::ToLower()
{
    if (block_) *this = QarUnicodeString(std::u16string_view(Convert(Units(), u_strToLower)));
}

void QarUnicodeString::ToUpper()
{
    if (block_) *this = QarUnicodeString(std::u16string_view(Convert(Units(), u_strToUpper)));
}

QarUnicodeString QarUnicodeString::Composed() const
{
    constexpr char16_t firstAccent = 0x300; // a text without any is composed
    if (std::ranges::all_of(Units(), [](char16_t unit) { return unit < firstAccent; })) return *this;
    const auto compose = [](char16_t* to, int room, const char16_t* from, int length, const char*, UErrorCode* status) {
        return unorm2_normalize(unorm2_getNFCInstance(status), from, length, to, room, status);
    };
    std::u16string composed;
    // Each round composes what stands before an overlong row and takes the row over as it is. If
    // there is none, `kept` is empty at the end, the whole rest is composed and the loop ends.
    for (std::u16string_view rest = Units(); !rest.empty();) {
        const std::u16string_view kept = FindTooManyAccents(rest);
        composed += Convert(rest.substr(0, kept.data() - rest.data()), compose);
        composed += kept;
        rest.remove_prefix(kept.data() + kept.size() - rest.data());
    }
    return QarUnicodeString(std::u16string_view(composed));
}

int QarUnicodeString::SortCompare(const QarUnicodeString& other) const
{
    const std::u16string_view a = Units(), b = other.Units();
    const auto folded = [](char16_t unit) { return u_foldCase(unit, U_FOLD_CASE_DEFAULT); };
    // The first difference without case decides, so "a" comes before "B", although its unit is
    // greater.
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        if (const int difference = folded(a[i]) - folded(b[i])) return difference;
    // Only texts of equal length that differ at most in case get to the exact comparison, which
    // puts "AB" before "ab".
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    return a.compare(b);
}

unsigned QarUnicodeString::ComputeHashKey() const
{
    if (!block_) return 0;
    if (!block_->hash) {
        unsigned hash = 2166136261u; // FNV-1a
        for (const char16_t unit : block_->units) hash = (hash ^ unit) * 16777619u;
        // A block without units must give the same 0 as no block, since the two texts are equal.
        block_->hash = block_->units.empty() ? 0 : hash;
    }
    return block_->hash;
}

QarUnicodeString QarUnicodeString::FromInteger(std::int64_t value, std::uint64_t bits, const char* format)
{
    const std::string_view form(format);
    char digits[24];
    // Only the last letter of the format counts. `bits` has the width of the caller's type, so an
    // int of -1 gives "ffffffff" with "%x", not 16 digits.
    const auto end = form.ends_with('x')   ? std::to_chars(digits, std::end(digits), bits, 16)
                     : form.ends_with('u') ? std::to_chars(digits, std::end(digits), bits)
                                           : std::to_chars(digits, std::end(digits), value);
    return QarUnicodeString(std::string_view(digits, end.ptr));
}

QarUnicodeString QarUnicodeString::BuildFromNum(double number, const char* format)
{
    const std::string_view form(format);
    int precision = 6;
    // Without digits after the point the 6 stays. "%.17g" gives 17.
    if (const std::size_t point = form.find('.'); point != form.npos)
        std::from_chars(form.data() + point + 1, form.data() + form.size(), precision);
    const std::chars_format style = form.ends_with('g')   ? std::chars_format::general
                                    : form.ends_with('e') ? std::chars_format::scientific
                                                          : std::chars_format::fixed;
    char digits[512]; // DBL_MAX in full has 309 digits
    // The limit of 100 keeps the longest result within the buffer: a sign, 309 digits, the point
    // and 100 decimals make 411 characters.
    const auto end = std::to_chars(digits, std::end(digits), number, style, std::clamp(precision, 0, 100));
    return QarUnicodeString(std::string_view(digits, end.ptr));
}

bool QarUnicodeString::ReadInteger(std::int64_t& value) const
{
    const std::string text = NumberText(Units());
    // Reading stops at the first character that doesn't belong to a whole number, so "12.5" gives
    // 12. The end isn't checked.
    return std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
}

int QarUnicodeString::ConvertToNum(const char*, double& value) const
{
    const std::string text = NumberText(Units());
    return std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
}

const std::string& QarUnicodeString::Narrow() const
{
    static const auto* empty = new std::string; // texts are also written after `main`
    if (!block_) return *empty;
    // Kept in the block, so copies that share it convert only once. Own discards it before a
    // change.
    if (!block_->narrow) block_->narrow = std::make_unique<const std::string>(ToUtf8(block_->units));
    return *block_->narrow;
}

QarString QarUnicodeString::ConvertToChar() const
{
    std::string bytes(Units().size(), '\0');
    // Setting the top bit keeps other characters from looking like ASCII or a closing zero: U+20AC
    // becomes 0x80 | 0x2C = 0xAC.
    std::ranges::transform(Units(), bytes.begin(),
                           [](char16_t unit) { return static_cast<char>(unit < 0x80 ? unit : 0x80 | (unit & 0x7F)); });
    return QarString(std::move(bytes));
}

HRESULT QarUnicodeString::BuildFromBSTR(BSTR text)
{
    const std::u16string_view units = QarUnitsOf(text);
    for (std::size_t i = 0; i < units.size();) {
        UChar32 code;
        U16_NEXT(units, i, units.size(), code);
        // U16_NEXT joins a proper pair into one code, so only lone halves get here. The whole text
        // is checked before anything is assigned.
        if (U_IS_SURROGATE(code) && !IsRawByte(code)) return E_FAIL;
    }
    *this = QarUnicodeString(units);
    return S_OK;
}

BSTR QarUnicodeString::ConvertToBSTR() const
{
    return SysAllocStringLen(Units().data(), static_cast<unsigned>(Units().size()));
}

void QarUnicodeString::ConvertToWideChar(wchar_t* buffer) const
{
    const std::u16string_view units = Units();
    // A surrogate pair fills one wchar_t, so the result can be shorter than the text, but never
    // longer.
    for (std::size_t i = 0; i < units.size(); ++buffer) U16_NEXT(units, i, units.size(), *buffer);
    *buffer = 0;
}

QarUnicodeString QarToken::GetNextToken(const QarUnicodeString& separator)
{
    while (position_ < text_.GetLengthInChar()) {
        const int found = text_.SearchSubString(separator, position_);
        const int end = found < 0 ? text_.GetLengthInChar() : found;
        const QarUnicodeString piece = text_.SubString(position_, end - position_);
        // Moves behind the separator even if the piece is empty. In "a,,b" the second call finds
        // nothing between 2 and 2, goes on at 3 and returns "b".
        position_ = found < 0 ? end : end + separator.GetLengthInChar();
        if (piece.GetLengthInChar()) return piece;
    }
    return QarUnicodeString();
}

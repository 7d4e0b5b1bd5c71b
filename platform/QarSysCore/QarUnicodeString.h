#pragma once

#include "QarStatus.h"
#include "QarString.h"

#include <concepts>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

using BSTR = char16_t*;

// A text in UTF-16. A character is one 16-bit unit; positions count from 0, and those outside the text are clamped.
//
// Copies share one block until they are written. The narrow form (files, paths, literals, traces) is UTF-8: bytes that
// are none become single units and turn back into the same bytes.
class QarUnicodeString
{
  public:
    QarUnicodeString() = default;
    QarUnicodeString(const char* text) : block_(text && *text ? Read(text) : nullptr) {}
    QarUnicodeString(const QarString& text);
    QarUnicodeString(const wchar_t* text);
    explicit QarUnicodeString(std::u16string_view units);
    explicit QarUnicodeString(std::string_view narrow) : block_(narrow.empty() ? nullptr : Read(narrow)) {}
    QarUnicodeString(const QarUnicodeString& other) : block_(other.block_)
    {
        if (block_) ++block_->references;
    }
    QarUnicodeString(QarUnicodeString&& other) noexcept : block_(std::exchange(other.block_, nullptr)) {}
    QarUnicodeString& operator=(QarUnicodeString other) noexcept
    {
        std::swap(block_, other.block_);
        return *this;
    }
    ~QarUnicodeString()
    {
        if (block_ && --block_->references == 0) Free(block_);
    }

    QarUnicodeString& operator+=(const QarUnicodeString& text);
    void Append(const QarUnicodeString& text) { *this += text; }
    friend QarUnicodeString operator+(QarUnicodeString a, const QarUnicodeString& b)
    {
        a += b;
        return a;
    }

    friend bool operator==(const QarUnicodeString& a, const QarUnicodeString& b)
    {
        return a.block_ == b.block_ || SameUnits(a.Units(), b.Units());
    }
    friend bool operator==(const QarUnicodeString& a, const char* b) { return a.EqualsLiteral(b); }
    friend bool operator<(const QarUnicodeString& a, const QarUnicodeString& b) { return a.Units() < b.Units(); }

    int GetLengthInChar() const { return block_ ? static_cast<int>(block_->units.size()) : 0; }
    // 0 outside.
    char16_t operator[](int i) const { return i >= 0 && i < GetLengthInChar() ? block_->units[i] : u'\0'; }
    std::u16string_view Units() const { return block_ ? std::u16string_view(block_->units) : std::u16string_view(); }

    // A count below 0 takes the rest.
    QarUnicodeString SubString(int first, int count) const;
    // Position or -1. Mode 1: the first match from `start` on; 2: the last one that begins at `start` or before.
    int SearchSubString(const QarUnicodeString& text, int start = 0, int mode = 1) const;
    // The first occurrence; every one.
    void ReplaceSubString(const QarUnicodeString& old, const QarUnicodeString& by);
    void ReplaceAll(const QarUnicodeString& old, const QarUnicodeString& by);
    void Replace(int first, int count, const QarUnicodeString& by);
    void Insert(int position, const QarUnicodeString& text) { Replace(position, 0, text); }
    void Remove(int first, int count) { Replace(first, count, QarUnicodeString()); }
    // Without the character. Mode 1 and 2: at both ends; 3: at the end; 4: everywhere.
    QarUnicodeString Strip(int mode, char16_t character) const;
    void ToLower();
    void ToUpper();
    // With one character for each letter and its accents, where there is one: NFC.
    QarUnicodeString Composed() const;

    // 2 = identical, else 0.
    int Compare(const QarUnicodeString& other) const { return *this == other ? 2 : 0; }
    // Alphabetical, first without case, then exact: below 0, 0, above 0.
    int SortCompare(const QarUnicodeString& other) const;
    unsigned ComputeHashKey() const;

    // Formats: "%d", "%ld", "%I64u", "%x" for integers, "%lf", "%.17g" for reals. Always with a decimal point.
    template <std::integral Number>
    static QarUnicodeString BuildFromNum(Number number, const char* format)
    {
        return FromInteger(static_cast<std::int64_t>(number), static_cast<std::make_unsigned_t<Number>>(number),
                           format);
    }
    static QarUnicodeString BuildFromNum(double number, const char* format);
    // Reads the number at the start ("%d", "%le", "%lf"). 0 when there is none that fits, and the value stays.
    template <std::integral Number>
    int ConvertToNum(const char*, Number& value) const
    {
        std::int64_t read = 0;
        if (!ReadInteger(read) || !std::in_range<Number>(read)) return 0;
        value = static_cast<Number>(read);
        return 1;
    }
    int ConvertToNum(const char* format, double& value) const;

    // The narrow form, valid until the text changes; its length without the closing zero.
    const char* CastToCharPtr() const { return Narrow().c_str(); }
    int GetLengthInByte() const { return static_cast<int>(Narrow().size()); }
    // The lexer's form: exactly one byte for each character, 0x80 or above for what is not ASCII.
    QarString ConvertToChar() const;

    // E_FAIL for half a surrogate pair that stands for no byte; the text then stays.
    HRESULT BuildFromBSTR(BSTR text);
    // The caller frees the result.
    BSTR ConvertToBSTR() const;
    // A buffer of length + 1.
    void ConvertToWideChar(wchar_t* buffer) const;

  private:
    struct Block {
        std::u16string units;
        int references = 1;
        unsigned hash = 0;                              // 0: not computed
        std::unique_ptr<const std::string> narrow = {}; // made on demand
    };

    static Block* Read(std::string_view narrow);
    static void Free(Block* block);
    // The standard comparison takes twice as long for a name.
    static bool SameUnits(std::u16string_view a, std::u16string_view b)
    {
        return a.size() == b.size() && (a.empty() || !std::memcmp(a.data(), b.data(), a.size() * sizeof(char16_t)));
    }
    static QarUnicodeString FromInteger(std::int64_t value, std::uint64_t bits, const char* format);
    bool ReadInteger(std::int64_t& value) const;
    bool EqualsLiteral(const char* text) const;
    const std::string& Narrow() const;
    // The units for writing: a block of its own, with room for more, without what was derived from the former text.
    std::u16string& Own(std::size_t more = 0);

    Block* block_ = nullptr;
};

// A whole number as text: "-12".
template <std::integral Number>
QarUnicodeString QarNumberText(Number number)
{
    return QarUnicodeString::BuildFromNum(number, "%d");
}

template <>
struct std::hash<QarUnicodeString> {
    std::size_t operator()(const QarUnicodeString& text) const { return text.ComputeHashKey(); }
};

// Takes a text apart: the pieces between separators, empty ones skipped.
class QarToken
{
  public:
    QarToken(const QarUnicodeString& text) : text_(text) {}

    // Empty at the end.
    QarUnicodeString GetNextToken(const QarUnicodeString& separator);

  private:
    QarUnicodeString text_;
    int position_ = 0;
};

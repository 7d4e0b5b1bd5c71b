#include "QarOmxRegex.h"

#include <locale>
#include <vector>

static std::wstring Wide(const QarUnicodeString& text)
{
    std::vector<wchar_t> buffer(text.GetLengthInChar() + 1);
    text.ConvertToWideChar(buffer.data());
    return buffer.data();
}

QarOmxRegex::QarOmxRegex(const QarUnicodeString& pattern)
{
    // What may stand before the match is part of the pattern. A search that starts anew at each character would take a
    // minute for 50,000 blanks.
    std::wstring standard = L"[\\s\\S]*(?:";
    for (const wchar_t character : Wide(pattern)) {
        if (character == L'\\') standard += L'\\';
        standard += character == L'/' ? L'\\' : character;
    }
    standard += L')';

    // Without __polynomial the library calls itself for each character, until the stack is full.
    using namespace std::regex_constants;
    regex_.imbue(std::locale::classic());
    regex_.assign(standard, ECMAScript | nosubs | optimize | __polynomial);
}

int QarOmxRegex::Search(const QarUnicodeString& text) const
{
    return std::regex_search(Wide(text), regex_, std::regex_constants::match_continuous);
}

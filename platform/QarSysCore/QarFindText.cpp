#include "QarFindText.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace
{
constexpr std::size_t none = std::u16string_view::npos;

// The standard search compares a short text at most this often with each character, and is faster then.
constexpr std::size_t shortLength = 32;

// The algorithm of Knuth, Morris and Pratt, which never goes back in the text. Gives the end of the first match, or 0.
// Both texts may also be given from their ends.
template <class Iterator>
std::size_t EndOfMatch(Iterator text, std::size_t length, Iterator sought, std::size_t soughtLength)
{
    // Where the first n characters have matched and the next one doesn't, a shorter beginning of the sought text may
    // match: one that also ends these n. shorter[n - 1] is the length of the longest.
    std::vector<std::uint32_t> shorter(soughtLength);
    const auto matchedWith = [&](char16_t next, std::size_t matched) {
        while (matched > 0 && sought[matched] != next) matched = shorter[matched - 1];
        return matched + (sought[matched] == next);
    };
    for (std::size_t i = 1; i < soughtLength; ++i) shorter[i] = matchedWith(sought[i], shorter[i - 1]);
    std::size_t matched = 0;
    for (std::size_t i = 0; i < length; ++i) {
        matched = matchedWith(text[i], matched);
        if (matched == soughtLength) return i + 1;
    }
    return 0;
}
} // namespace

std::size_t QarFindText(std::u16string_view text, std::u16string_view sought, std::size_t from)
{
    if (sought.size() <= shortLength) return text.find(sought, from);
    if (from > text.size() || text.size() - from < sought.size()) return none;
    const std::size_t end = EndOfMatch(text.begin() + from, text.size() - from, sought.begin(), sought.size());
    return end ? from + end - sought.size() : none;
}

std::size_t QarFindLastText(std::u16string_view text, std::u16string_view sought, std::size_t from)
{
    if (sought.size() <= shortLength) return text.rfind(sought, from);
    if (text.size() < sought.size()) return none;
    text = text.substr(0, std::min(from, text.size() - sought.size()) + sought.size());
    const std::size_t end = EndOfMatch(text.rbegin(), text.size(), sought.rbegin(), sought.size());
    return end ? text.size() - end : none;
}

#include "QarBlanks.h"

#include <algorithm>

QarUnicodeString QarWithUsualSpaces(const QarUnicodeString& text)
{
    if (std::ranges::none_of(text.Units(), QarIsNoBreakSpace)) return text;
    std::u16string usual(text.Units());
    std::ranges::replace_if(usual, QarIsNoBreakSpace, u' ');
    return QarUnicodeString(std::u16string_view(usual));
}

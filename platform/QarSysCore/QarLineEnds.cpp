/*
 * Counts and replaces line ends. "\r\n" becomes "\n" before "\r" does, or it would turn into two
 * line ends.
 */
#include "QarLineEnds.h"

int QarLastLine(std::u16string_view text)
{
    int line = 1;
    for (std::size_t next = 0; (next = QarNextLine(text, next)) != text.npos;) ++line;
    return line;
}

QarUnicodeString QarReplaceLineEnds(QarUnicodeString text, const QarUnicodeString& by)
{
    if (QarLastLine(text.Units()) == 1) return text; // as most
    for (const char* other : {"\r\n", "\r"}) text.ReplaceAll(other, "\n");
    text.ReplaceAll("\n", by);
    return text;
}

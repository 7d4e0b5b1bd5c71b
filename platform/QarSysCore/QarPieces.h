#pragma once

#include "QarUnicodeString.h"

#include <vector>

// What stands between the separators. Empty pieces are left out.
inline std::vector<QarUnicodeString> QarPieces(const QarUnicodeString& text, const QarUnicodeString& separator)
{
    std::vector<QarUnicodeString> pieces;
    QarToken rest(text);
    for (QarUnicodeString piece; (piece = rest.GetNextToken(separator)).GetLengthInChar();) pieces.push_back(piece);
    return pieces;
}

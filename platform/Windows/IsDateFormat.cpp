#include "IsDateFormat.h"

#include "FormatPieces.h"

bool IsDateFormat(std::string_view format)
{
    constexpr auto none = std::string_view::npos;
    while (!format.empty()) {
        const FormatPiece piece = TakeFormatPiece(format);
        const bool isDuration = piece.kind == FormatPiece::Bracket && piece.text.find_first_not_of("hms") == none;
        if (isDuration) return false;
        if (piece.kind == FormatPiece::Sign && piece.text.find_first_of("dDmMyYhHsS") != none) return true;
    }
    return false;
}

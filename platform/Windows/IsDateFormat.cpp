/*
 * Looks piece by piece for a date or time letter outside quotes and brackets; a duration such as
 * [h]:mm ends the search with false.
 */
#include "IsDateFormat.h"

#include "FormatPieces.h"

bool IsDateFormat(std::string_view format)
{
    constexpr auto none = std::string_view::npos;
    while (!format.empty()) {
        const FormatPiece piece = TakeFormatPiece(format);
        if (piece.IsOfDuration()) return false;
        if (piece.kind == FormatPiece::Sign && piece.text.find_first_of("dDmMyYhHsS") != none) return true;
    }
    return false;
}

#include "QarZebSheet.h"

#include "QarZebDesignTableTexts.h"
#include "QarZebSetting.h"

// Finds cells in the source that stand behind the table: a table that grows up to them would take them in.

// Whether the cell has a value, also one that can't be read. The user needn't hear of such a value here.
bool QarZebSheet::IsFilled(int line, int cell)
{
    const QarZebSetting noted(unread_, {});
    return SourceCell(line, cell).GetLengthInChar() || !unread_.lines.empty();
}

// Whether a table that reaches up to this place would take in what stands there. The first line decides how many cells
// the others have.
bool QarZebSheet::GoesOnAt(int place, bool isLine)
{
    if (!isLine) return IsFilled(1, place);
    for (int cell = 1, last = Copy().width; cell <= last; ++cell)
        if (IsFilled(place, cell)) return true;
    return false;
}

// Whether a line of the table, or the one behind its last, has a cell at that place.
bool QarZebSheet::HasCellsBeside(int place)
{
    for (int line = 1, last = Copy().lines + 1; line <= last; ++line)
        if (IsFilled(line, place)) return true;
    return false;
}

bool QarZebSheet::HasRoom(int place, bool isLine)
{
    return !AskSource([&] { return GoesOnAt(place + 1, isLine) || (!isLine && HasCellsBeside(place)); });
}

bool QarZebSheet::HasRoomForRow(int row) { return IsLast(row) || HasRoom(row, GetOrientation()); }
bool QarZebSheet::HasRoomForColumn(int column) { return HasRoom(column, !GetOrientation()); }

QarUnicodeString QarZebSheet::WhyUnreadRow(int row)
{
    const QarZebSetting noted(unread_, {});
    for (int column = 1, last = Columns(); column <= last; ++column) {
        const auto [line, cell] = LineAndCell(row, column);
        SourceCell(line, cell);
    }
    return unread_.columns.empty() ? QarUnicodeString() : unread_.columns.begin()->second;
}

// The cells look empty, but may have formulas.
QarUnicodeString QarZebSheet::WhyNotAdded(int row, const std::vector<int>& columns)
{
    QarUnicodeString reason = WhyUnread(Columns() + 1); // a name, behind which the row may go on
    if (reason.GetLengthInChar() || IsLast(row - 1)) return reason;
    AskSource([&] {
        reason = WhyUnreadRow(row);
        for (std::size_t i = 0; i < columns.size() && !reason.GetLengthInChar(); ++i) {
            const auto [line, cell] = LineAndCell(row, columns[i]);
            if (const QarUnicodeString address = AddressOfFormula(line, cell); address.GetLengthInChar())
                reason = QarDesignTableText("FormulaReplaced", {address});
        }
        if (!reason.GetLengthInChar() && !HasRoomForRow(row)) reason = QarDesignTableText("NoRoom");
        return true;
    });
    return reason;
}

bool QarZebSheet::LacksRows()
{
    const int end = Rows() + 1;
    if (!GetOrientation() || end == 1 || IsLast(end)) return false;
    return AskSource([&] {
        if (WhyUnreadRow(end).GetLengthInChar()) return false; // which was told
        for (int line = end + 1; line <= reading_.lastLine; ++line)
            if (GoesOnAt(line, true)) return true;
        return false;
    });
}

bool QarZebSheet::LeadsToOthers(int row)
{
    const bool isLine = GetOrientation();
    return !IsLast(row) && AskSource([&] {
        for (int former = Rows() + 1; former < row; ++former)
            if (!GoesOnAt(former, isLine)) return false;
        return !GoesOnAt(row, isLine) && GoesOnAt(row + 1, isLine);
    });
}

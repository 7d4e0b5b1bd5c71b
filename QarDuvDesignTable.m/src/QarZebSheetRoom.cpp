#include "QarZebSheet.h"

#include "QarZebSetting.h"

// What stands in the source behind the table: a table that grows up to it would take it in.

// A series of writes has the source open already, and goes on with it.
template <class Question>
bool QarZebSheet::AskSource(const Question& question)
{
    if (IsSourceOpen()) return question();
    const bool answer = InitSource(0) && question();
    UnInitSource();
    return answer;
}

// Also with a value that can't be read, of which nobody needs to hear.
bool QarZebSheet::IsFilled(int line, int cell)
{
    const QarZebSetting noted(unreadColumns_, {});
    return SourceCell(line, cell).GetLengthInChar() || !unreadColumns_.empty();
}

// The first line decides how many cells the others have.
bool QarZebSheet::GoesOnAt(int place, bool isLine)
{
    if (!isLine) return IsFilled(1, place);
    for (int cell = 1, last = Copy().width; cell <= last; ++cell)
        if (IsFilled(place, cell)) return true;
    return false;
}

// The next cells of all lines, and of the one behind the last.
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

bool QarZebSheet::LeadsToOthers(int row)
{
    const bool isLine = GetOrientation();
    return !IsLast(row) && AskSource([&] {
        for (int former = Rows() + 1; former < row; ++former)
            if (!GoesOnAt(former, isLine)) return false;
        return !GoesOnAt(row, isLine) && GoesOnAt(row + 1, isLine);
    });
}

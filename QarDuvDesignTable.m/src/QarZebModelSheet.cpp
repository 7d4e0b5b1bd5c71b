/*
 * Edits a table of texts that a feature keeps as one flat list, row after row, with the numbers of
 * rows and columns beside it. The cell in column c of row r is element (r - 1) * width + c,
 * counted from 1. The row edits first check that the list is as long as the two numbers say, as
 * these positions would otherwise point at other cells. They then change the list and set the
 * numbers last, or call Edited where the size stays the same. SetCell also takes a list that
 * doesn't fit its numbers, and builds a new one.
 */
#include "QarZebModelSheet.h"

#include "QarSpecObject.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <cstdio>
#include <memory>

QAR_EXTENSION(QarZebModelSheet, "DTModelSheet");

// Rows are those of the stored list, whatever the orientation. They are changed in place: the list can be long.

bool QarZebModelSheet::IsWhole()
{
    const Table& table = Copy();
    return feature_ && IsPossibleSize(table.lines, table.width) &&
           feature_->GetListSize(QARZEB_SPECKEY_sheetcopy) == table.lines * table.width;
}

bool QarZebModelSheet::HasRow(int row) { return row >= 1 && row <= Copy().lines && IsWhole(); }

HRESULT QarZebModelSheet::PutRow(const QarListValQarUnicodeString& cells, int row)
{
    // A row within the table is pushed down by the new one. Row 0 and rows behind the end go to
    // AppendRow, which also turns down negative ones.
    return row >= 1 && row <= Copy().lines ? InsertRow(cells, row) : AppendRow(cells, row);
}

HRESULT QarZebModelSheet::AppendRow(const QarListValQarUnicodeString& cells, int row)
{
    // A table without columns takes its width from the first row that it gets.
    const int lines = Copy().lines, width = Copy().width ? Copy().width : cells.Size();
    if (!IsWhole() || row < 0 || !cells.Size() || cells.Size() != width) return E_FAIL;
    // Row 0 means right behind the last row. Other values must lie behind the end, as PutRow sees
    // to.
    const int last = row ? row : lines + 1;
    if (!IsPossibleSize(last, width)) return E_FAIL;
    // Fills the rows skipped with empty cells, so that the list stays whole. With 2 rows of 3
    // cells and row 5, these are (5 - 2 - 1) * 3 = 6 cells, and the new row makes it 15 = 5 * 3.
    for (int missing = (last - lines - 1) * width; missing > 0; --missing)
        feature_->SetString(QARZEB_SPECKEY_sheetcopy, {});
    for (const QarUnicodeString& cell : cells) feature_->SetString(QARZEB_SPECKEY_sheetcopy, cell);
    SetColumnsNb(width);
    return SetRowsNb(last);
}

HRESULT QarZebModelSheet::InsertRow(const QarListValQarUnicodeString& cells, int row)
{
    const int lines = Copy().lines, width = Copy().width;
    if (!HasRow(row) || cells.Size() != width) return E_FAIL;
    for (int i = 1; i <= width; ++i) {
        feature_->SetString(QARZEB_SPECKEY_sheetcopy, cells[i]);
        // The new cell comes in at the end and moves to its place. With 2 rows of 3 cells and row
        // 1, the first goes from 7 to 1, and the second, now added at 8, to 2.
        feature_->MoveElement(QARZEB_SPECKEY_sheetcopy, lines * width + i, (row - 1) * width + i);
    }
    return SetRowsNb(lines + 1);
}

HRESULT QarZebModelSheet::WriteRow(const QarListValQarUnicodeString& cells, int row)
{
    const int width = Copy().width;
    if (!HasRow(row) || cells.Size() != width) return E_FAIL;
    for (int i = 1; i <= width; ++i) feature_->SetString(QARZEB_SPECKEY_sheetcopy, cells[i], (row - 1) * width + i);
    // The numbers of rows and columns stay, so Edited is called here in place of SetRowsNb.
    Edited();
    return S_OK;
}

HRESULT QarZebModelSheet::EmptyRow(int row)
{
    QarListValQarUnicodeString cells;
    for (int i = 0; i < Copy().width; ++i) cells.Append({});
    return WriteRow(cells, row);
}

HRESULT QarZebModelSheet::DeleteRow(int row)
{
    const int lines = Copy().lines, width = Copy().width;
    if (!HasRow(row)) return E_FAIL;
    // The position stays the same because the rest moves up after each removal. For row 2 of width
    // 3, element 4 is removed three times.
    for (int i = 0; i < width; ++i) feature_->RemoveElement(QARZEB_SPECKEY_sheetcopy, (row - 1) * width + 1);
    return SetRowsNb(lines - 1);
}

HRESULT QarZebModelSheet::EmptySheet()
{
    // Empties the cells but keeps the size, unlike ResetSheet, which drops the list and both
    // numbers.
    if (!IsWhole()) return E_FAIL;
    QarListValQarUnicodeString cells;
    for (int i = 0; i < Copy().lines * Copy().width; ++i) cells.Append({});
    feature_->SetStrings(QARZEB_SPECKEY_sheetcopy, cells);
    Edited();
    return S_OK;
}

HRESULT QarZebModelSheet::ResetSheet()
{
    if (!feature_) return E_FAIL;
    feature_->ClearValue(QARZEB_SPECKEY_sheetcopy);
    SetColumnsNb(0);
    return SetRowsNb(0);
}

// The table grows with the cell. Here rows and columns are those that readers see.
QarZeb::Boolean QarZebModelSheet::SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean,
                                          QarZeb::Boolean)
{
    if (!feature_ || row < 1 || column < 1) return QarZeb::False;
    const auto [line, cell] = LineAndCell(row, column);
    const bool isWhole = IsWhole();
    // A list that isn't whole counts as empty: its cells can't be placed, so none is taken over.
    const int lines = isWhole ? Copy().lines : 0, width = isWhole ? Copy().width : 0;
    if (line <= lines && cell <= width) {
        feature_->SetString(QARZEB_SPECKEY_sheetcopy, value, (line - 1) * width + cell);
        Edited();
        return QarZeb::True;
    }
    const int newLines = std::max(lines, line), newWidth = std::max(width, cell);
    if (!IsPossibleSize(newLines, newWidth)) return QarZeb::False;
    // A new width moves the cells of all rows but the first, hence a new list. If 2 x 2 grows to 3
    // x 3, the first cell of row 2 goes from element 3 to element 4.
    QarListValQarUnicodeString cells;
    for (int i = 1; i <= newLines; ++i)
        for (int j = 1; j <= newWidth; ++j) {
            const bool isOld = i <= lines && j <= width;
            cells.Append(isOld ? feature_->GetString(QARZEB_SPECKEY_sheetcopy, (i - 1) * width + j)
                               : QarUnicodeString());
        }
    cells[(line - 1) * newWidth + cell] = value;
    feature_->SetStrings(QARZEB_SPECKEY_sheetcopy, cells);
    SetColumnsNb(newWidth);
    SetRowsNb(newLines);
    return QarZeb::True;
}

void QarZebModelSheet::DisplayContentInConsole()
{
    const auto print = [](const QarListValQarUnicodeString& cells, int width, const char* ifEmpty) {
        std::printf("------\n%s", cells.Size() ? "" : ifEmpty);
        // Ends the line after each full row. A width of 0 must not reach the remainder, so all
        // cells then stay on one line.
        for (int i = 1; i <= cells.Size(); ++i)
            std::printf(width && i % width == 0 ? "| %s |\n" : "| %s ", cells[i].CastToCharPtr());
        std::printf("------\n");
    };
    const Table& table = Copy();
    std::printf("\n\n\n########################## SHEET CONTENT ##########################\n\n");
    std::printf("\n- Rows NB = %d\n- Columns NB = %d\n\n", table.lines, table.width);
    print(table.cells.List(table.width), table.width, "-> Empty local list\n");
    if (!feature_) return;
    const std::unique_ptr<QarListValQarUnicodeString> stored(GetSheetCopy());
    if (!stored) {
        std::printf("\n!!! NO SPEC LIST !!!\n");
        return;
    }
    std::printf("\n\n\n- Spec Rows NB = %d\n- Spec Columns NB = %d\n\n", table.lines, table.width);
    print(*stored, table.width, "-> Empty spec list\n");
    std::printf("\n\n###################################################################\n\n");
}

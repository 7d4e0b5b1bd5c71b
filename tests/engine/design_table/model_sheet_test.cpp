/*
 * Exercises a sheet that keeps its cells in the document, from adding rows to undo, deletion and
 * storage. The fixture builds the rows a;b, 1;2 and 3;4, and the tests compare the whole content
 * as text, with a semicolon between cells and a slash between rows. Rows and columns count from 1,
 * the heading row included.
 */
#include "LifeCycleObject.h"
#include "QarIZebRelationFactory.h"
#include "QarZebSheet.h"
#include "TestSheet.h"

#include <climits>
#include <gtest/gtest.h>

namespace
{
using Row = QarListValQarUnicodeString;

class ModelSheet : public testing::Test
{
  protected:
    ModelSheet()
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        sheet = factory->CreateSheet("", 4);
        for (const Row& row : {Row{"a", "b"}, Row{"1", "2"}, Row{"3", "4"}}) EXPECT_EQ(sheet->PutRow(row, 0), S_OK);
        // Ends the setup's undo step, so that undoing a test's change stops at the three rows.
        document.Get().CloseUndoStep();
    }
    std::string Cells() { return CellsOf(*sheet).CastToCharPtr(); }

    KnownDocument document;
    QarIZebModelSheet_var sheet;
};
} // namespace

TEST_F(ModelSheet, RowsComeGoAndChangeAndUndoBringsThemBack)
{
    const std::string before = "a;b/1;2/3;4";
    // PutRow takes 0 as append and a row that exists as the place to insert before; row 5 of a
    // sheet with three rows appends too, with row 4 filled in empty. SetCell grows the sheet as
    // well: cell 4, 3 adds a row and a column, blank except for x.
    struct {
        const char* name;
        std::function<bool(QarIZebModelSheet&)> change;
        const char* after;
    } const cases[] = {
        {"append",
         [](auto& sheet) {
             return sheet.PutRow({"5", "6"}, 0) == S_OK;
         },
         "a;b/1;2/3;4/5;6"},
        {"append later",
         [](auto& sheet) {
             return sheet.PutRow({"5", "6"}, 5) == S_OK;
         },
         "a;b/1;2/3;4/;/5;6"},
        {"insert",
         [](auto& sheet) {
             return sheet.PutRow({"5", "6"}, 2) == S_OK;
         },
         "a;b/5;6/1;2/3;4"},
        {"insert before the last",
         [](auto& sheet) {
             return sheet.PutRow({"5", "6"}, 3) == S_OK;
         },
         "a;b/1;2/5;6/3;4"},
        {"write",
         [](auto& sheet) {
             return sheet.WriteRow({"5", "6"}, 3) == S_OK;
         },
         "a;b/1;2/5;6"},
        {"empty", [](auto& sheet) { return sheet.EmptyRow(2) == S_OK; }, "a;b/;/3;4"},
        {"delete first", [](auto& sheet) { return sheet.DeleteRow(1) == S_OK; }, "1;2/3;4"},
        {"delete last", [](auto& sheet) { return sheet.DeleteRow(3) == S_OK; }, "a;b/1;2"},
        {"empty all", [](auto& sheet) { return sheet.EmptySheet() == S_OK; }, ";/;/;"},
        {"reset", [](auto& sheet) { return sheet.ResetSheet() == S_OK; }, ""},
        {"cell", [](auto& sheet) { return sheet.SetCell(2, 2, "x", QarZeb::True, QarZeb::True) != 0; }, "a;b/1;x/3;4"},
        {"cell beyond", [](auto& sheet) { return sheet.SetCell(4, 3, "x", QarZeb::True, QarZeb::True) != 0; },
         "a;b;/1;2;/3;4;/;;x"},
    };
    for (const auto& [name, change, after] : cases) {
        EXPECT_TRUE(change(*sheet)) << name;
        EXPECT_EQ(Cells(), after) << name;
        document.Get().CloseUndoStep();
        document.Get().Undo();
        EXPECT_EQ(Cells(), before) << name;
        document.Get().Redo();
        EXPECT_EQ(Cells(), after) << name;
        // Brings back the three rows for the next case, as all cases share one sheet.
        document.Get().Undo();
    }
}

TEST_F(ModelSheet, WhatDoesntFitChangesNothing)
{
    // Row widths must match the two columns, and rows to write, empty or delete lie from 1 to 3;
    // INT_MAX tries the upper end of the range.
    for (const HRESULT result :
         {sheet->PutRow({"5"}, 0), sheet->PutRow({"5"}, 1), sheet->PutRow({"5", "6"}, -1), sheet->PutRow({}, 0),
          sheet->PutRow({"5", "6"}, INT_MAX), sheet->WriteRow({"5", "6"}, 4), sheet->WriteRow({"5", "6"}, 0),
          sheet->WriteRow({"5"}, 1), sheet->EmptyRow(4), sheet->DeleteRow(0), sheet->DeleteRow(4),
          sheet->LaunchEditor()})
        EXPECT_EQ(result, E_FAIL);
    EXPECT_FALSE(sheet->SetCell(0, 1, "x", QarZeb::True, QarZeb::True));
    EXPECT_FALSE(sheet->SetCell(INT_MAX, INT_MAX, "x", QarZeb::True, QarZeb::True));
    EXPECT_EQ(Cells(), "a;b/1;2/3;4");
    sheet->SetCopyMode(QarZeb::False);
    EXPECT_TRUE(sheet->CopyMode());
    EXPECT_EQ(sheet->GetSourceStatus(), QarIZebSheet::SourceNoPath);
}

TEST_F(ModelSheet, EndsWithItsLastCellWhateverItsCountsTell)
{
    auto& counts = *QarCast<QarZebSheet>(sheet->GetImpl());
    EXPECT_EQ(counts.SetRowsNb(1'000'000), S_OK);
    EXPECT_EQ(Cells(), "a;b/1;2/3;4");
    // Cells are read as one sequence that the column count breaks into rows. Six cells with 4
    // columns give a;b;1;2 and 3;4 with two blanks; with 50 columns they form one row that stops
    // at the sixth, so a row of six fits afterwards.
    EXPECT_EQ(counts.SetColumnsNb(4), S_OK);
    EXPECT_EQ(Cells(), "a;b;1;2/3;4;;");
    EXPECT_EQ(counts.SetColumnsNb(50), S_OK);
    EXPECT_EQ(Cells(), "a;b;1;2;3;4");
    EXPECT_EQ(sheet->PutRow({"5", "6", "7", "8", "9", "10"}, 0), S_OK);
    EXPECT_EQ(Cells(), "a;b;1;2;3;4/5;6;7;8;9;10");
}

TEST_F(ModelSheet, IsEmptyForWhoStillHoldsItOnceItIsDeleted)
{
    QarDelete(sheet);
    EXPECT_EQ(Cells(), "");
    EXPECT_EQ(sheet->PutRow({"5", "6"}, 0), E_FAIL);
    EXPECT_EQ(sheet->DeleteRow(1), E_FAIL);
}

TEST_F(ModelSheet, ATransposedCellIsWrittenWhereItIsRead)
{
    sheet->SetOrientation(0);
    EXPECT_EQ(Cells(), "a;1;3/b;2;4");
    // Orientation 0 swaps rows and columns, and row 2, column 4 is meant in the swapped view; the
    // write adds a fourth column there, blank for row 1.
    EXPECT_TRUE(sheet->SetCell(2, 4, "x", QarZeb::True, QarZeb::True));
    EXPECT_EQ(Cells(), "a;1;3;/b;2;4;x");
}

TEST_F(ModelSheet, IsStoredWithItsDocument)
{
    document.SaveAndReopen();
    QarListValQarBaseUnknown_var sheets;
    document.Get().Containers().front()->ListMembers(QarIZebModelSheet::ClassName(), sheets);
    // The reopened document has objects of its own, so the fixture's pointer is replaced by the
    // sheet listed there.
    sheet = sheets[1];
    EXPECT_EQ(Cells(), "a;b/1;2/3;4");
    EXPECT_EQ(sheet->PutRow({"5", "6"}, 0), S_OK);
    EXPECT_EQ(Cells(), "a;b/1;2/3;4/5;6");
}

/*
 * Checks how a design table kept in a tab-separated text file is read, written, extended and
 * watched for changes. The fixture puts a sheet for one file into a fresh document. A test mostly
 * writes raw bytes to that file, acts through the sheet, and compares either the bytes on disk or
 * the cells, printed with ';' between cells and '/' between rows. Writes take two flags, for the
 * first and the last call of a series, so a series of one passes true twice. Rows, columns and
 * list positions count from 1.
 */
#include "EnvironmentVariable.h"
#include "QarApplicationFrame.h"
#include "QarDocumentServices.h"
#include "QarIZebRelationFactory.h"
#include "QarZebTextSheet.h"
#include "TestSheet.h"

#include <climits>
#include <gtest/gtest.h>
#include <map>
#include <random>
#include <sstream>

namespace
{
class TextSheet : public testing::Test, protected TestFolder
{
  protected:
    TextSheet()
    {
        sheet = QarIZebRelationFactory_var(document.Get().Containers().front())->CreateSheet(path, 0);
        document.Get().GetLiteralsRoot()->Append(sheet);
    }
    void Write(std::string_view content) { WriteFile(path, content); }
    std::string Content() const { return ContentOf(path); }
    // The minimums make a reading go on past the place where the table would end by itself; 0
    // leaves its size to the file.
    std::string Read(int minColumns = 0, int minRows = 0)
    {
        EXPECT_TRUE(sheet->UpdateLocalCopy(minColumns, minRows));
        return CellsOf(*sheet).CastToCharPtr();
    }

    // Lines and cells as anybody would take them apart.
    static std::map<std::pair<int, int>, std::string> CellsIn(const std::string& content)
    {
        // Empty cells are left out of the map. So tabs and line ends that a write adds to reach a
        // far cell make no difference in a comparison, while a text that moves to another place
        // does.
        std::map<std::pair<int, int>, std::string> cells;
        std::istringstream lines(content);
        std::string line, cell;
        for (int i = 1; std::getline(lines, line); ++i) {
            // getline has taken the '\n' already, so one '\r' here is the rest of a Windows line
            // end. Any further one belongs to the cell.
            if (line.ends_with('\r')) line.pop_back();
            std::istringstream rest(line);
            for (int j = 1; std::getline(rest, cell, '\t'); ++j)
                if (!cell.empty()) cells[{i, j}] = cell;
        }
        return cells;
    }

    // The order counts: the sheet is made from the path and the document, and as members go in
    // reverse order, it is released before the document that holds it.
    const QarUnicodeString path = Path("sizes.txt");
    KnownDocument document;
    QarIZebTextSheet_var sheet;
};
} // namespace

TEST_F(TextSheet, FilesAreReadAsRowsAndColumns)
{
    // The first line sets the width, which ends before its first empty cell: "a\tb\t\tc" gives two
    // columns, and the 4 below c is dropped. Shorter lines are filled up with empty cells. A line
    // whose cells within that width are empty ends the table, even if something stands further
    // right, as the 5 in "\t\t5" does. Minimums of columns or rows reach across such gaps, but an
    // empty first line gives no table even then.
    struct {
        const char *file, *cells;
        int minColumns = 0, minRows = 0;
    } const cases[] = {
        {"a\tb\n1\t2\n", "a;b/1;2"},
        {"a\tb\r\n1\t2\r\n", "a;b/1;2"},
        {"a\tb\n1\t2", "a;b/1;2"},
        {"a\n1\r2\n3\r", "a/1\r2/3\r"}, // only before the end of a line it belongs to that
        {"a\tb\n1\n1\t2\t3\n\t2\n", "a;b/1;/1;2/;2"},
        {"a\tb\t\tc\n1\t2\t3\t4\n", "a;b/1;2"},
        {"a\tb\t\td\n1\t2\t3\t4\n", "a;b;;d/1;2;3;4", 4},
        {"a\n1\n", "a;;/1;;", 3},
        {"a\tb\n1\t2\n\t\t5\n3\t4\n", "a;b/1;2"}, // the table ends with an empty line
        {"a\tb\n1\t2\n\t\t5\n3\t5\n", "a;b/1;2/;/3;5", 0, 4},
        {"a\n", "a//", 0, 3},
        {"", ""},
        {"\na\n", ""},
        {"\t\na\t\n", "", 2},
        {" TRUE \tFalse\t yes \ttrue1\n", "true;false; yes ;true1"},
        {"\xC3\xA9\xFF\n", "\xC3\xA9\xFF"},
        {"\xEF\xBB\xBF"
         "a\tb\n1\t2\n",
         "a;b/1;2"},
        // As spreadsheet programs save texts with quotes, commas and spaces.
        {"\"Size, main\"\tb\n\"1/2\"\" NPT\"\t\"M6, zinc\"\r\n\"\"\"q\"\"\"\t\"a b\"\n\"\"\"\"\t\"\"\"\"\"\"\n",
         "Size, main;b/1/2\" NPT;M6, zinc/\"q\";a b/\";\"\""},
        // As they wouldn't.
        {"a\tb\n\"q\"\t\"\"\n\"\t,\"\n\"a\"b\"\t\"a\",\"b\"\n\"a, b\tc\"\n\"a\"\"\t a, \"\n",
         "a;b/\"q\";\"\"/\";,\"/\"a\"b\";\"a\",\"b\"/\"a, b;c\"/\"a\"\"; a, \""},
    };
    for (const auto& [file, cells, minColumns, minRows] : cases) {
        Write(file);
        sheet->SetOrientation(1);
        EXPECT_EQ(Read(minColumns, minRows), cells) << file;
    }
}

// LibreOffice Calc has saved the split ones.
TEST_F(TextSheet, ACellWithALineBreakIsToldFromOneWithAQuoteMark)
{
    // A split cell begins with a quote mark and closes, lines later, with one that ends the cell.
    // That alone doesn't decide: in "M6\t\"rough\n6\"\tfine" the marks would pair up as well, but
    // joining the lines gives the three cells M6, rough\n6 and fine under two headings, so the
    // answer has to be no.
    struct {
        const char* file;
        bool isSplit;
    } const cases[] = {
        {"Size\tNote\tLoad\n1\t\"a\nb\"\t2\n", true},
        {"Size\tNote\n1\t\"a\nb\"\n", true},
        {"Size\tNote\r\n1\t\"a\nb\"\r\n", true},
        {"Size\tNote\r\n1\t\"a\r\nb\"\r\n", true},
        {"Size\tNote\n\"a\n\n\nb\"\t1", true},
        {"\"Size\n(mm)\"\tNote\n1\t2\n", true},
        {"Size\t\"Note\n(short)\"\tLoad\n1\t2\t3\n", true},
        {"\xEF\xBB\xBF\"Size\n(mm)\"\tNote\n1\t2\n", true},
        {"Size\tNote\n\"\"\"starts\"\t\"\"\"x\ny\"\"\"\n", true},
        {"Size\tNote\n1\t\"5\"\"\n6\"\"\"\n", true},
        {"Size\tNote\n\"a \"\"q\"\" b\nc\"\t1\n", true},
        {"Note\n\"a\nb\"\n", true},
        {"Size\tNote\r\n1\t\"a\nb\"\r\n\r\n\r\n", true},
        {"Size\tNote\n\"5\"\"\"\t\"5' 3\"\"\"\n\"a, b\"\t\"\"\"q\"\"\"\n", false},
        // As people type them into a text editor.
        {"Size\tNote\n5\"\t5' 3\"\n6\"\t6' 3\"\n", false},
        {"Size\tNote\n\"rough\t1\n\"fine\t2\n", false},
        {"Size\tNote\n5\"\t\"rough\n6\"\t\"fine\n", false},
        {"Size\tNote\nM6\t\"rough\n6\"\tfine\n", false},
        {"Size\tNote\tLoad\n1/2\"\tsteel\t1\n3/4\"\t\"\t\"\n1\"\t\"\t\"\n", false},
        {"Size\tSteel\tNote\n1/2\"\tS235\n3/4\"\t\"\n1\"\t\"\tlong\n", false},
        {"Size\tSteel\tNote\n1/2\"\tS235\n3/4\"\t\"\n1\"\t\"", false},
        {"Size\tNote\n1/2\"\trough\n3/4\"\t\"\n\"\t", false},
        {"Note\n\"rough\n\"fine\n", false},
        {"Size\tNote\n1\t\"a\nb\n", false},
        {"Size\tNote\n1\t\"a\n2\t\"b\" c\n", false},
    };
    auto& implementation = *QarCast<QarZebTextSheet>(sheet->GetImpl());
    for (const auto& [file, isSplit] : cases) {
        Write(file);
        // The cells don't matter here, but HasSplitCell is asked about the file as it was last
        // read.
        Read();
        EXPECT_EQ(implementation.HasSplitCell(), isSplit) << file;
    }
}

TEST_F(TextSheet, ACellIsWrittenAndAllOtherBytesStay)
{
    // Line ends are kept except in the line whose last cell is written or which grows: that one
    // ends with a plain "\n", even in a file with "\r\n". A missing line end is added. Far cells
    // are reached by empty lines and tabs, so row 3, column 5 behind a single line gives
    // "\n\t\t\t\tx\n". A byte order mark stays in front of the first cell and isn't part of it.
    struct {
        const char* before;
        int row, column;
        const char *value, *after;
    } const cases[] = {
        {"a\tb\r\n1\t2\r\n\xFF\t \t\r\n", 2, 1, "\xE9", "a\tb\r\n\xE9\t2\r\n\xFF\t \t\r\n"},
        {"\xEF\xBB\xBFx\tb\n", 1, 1, "\xC3\xA9", "\xEF\xBB\xBF\xC3\xA9\tb\n"},
        {"a\tb\r\n1\t2\r\n", 1, 2, "c", "a\tc\n1\t2\r\n"},
        {"a\tb\n1\t2\n", 2, 2, "", "a\tb\n1\t\n"},
        {"a\tb\n1", 2, 1, "2", "a\tb\n2\n"},
        {"a\tb\n", 3, 5, "x", "a\tb\n\n\t\t\t\tx\n"},
        {"a\r\n1\r\n", 1, 3, "x", "a\t\tx\n1\r\n"},
        {"a", 2, 1, "x", "a\nx\n"},
        {"", 1, 1, "x", "x\n"},
    };
    for (const auto& [before, row, column, value, after] : cases) {
        Write(before);
        EXPECT_TRUE(sheet->SetCell(row, column, value, QarZeb::True, QarZeb::True)) << before;
        EXPECT_EQ(Content(), after) << before;
        // With orientation 0 the rows of the sheet are the columns of the file. Swapping row and
        // column in the call must therefore give the very same bytes.
        sheet->SetOrientation(0);
        Write(before);
        EXPECT_TRUE(sheet->SetCell(column, row, value, QarZeb::True, QarZeb::True)) << before;
        EXPECT_EQ(Content(), after) << before;
        // The next case starts with its rows as lines again.
        sheet->SetOrientation(1);
    }
}

TEST_F(TextSheet, AWrittenCellChangesNoOtherInAnyFile)
{
    // The fixed seed gives the same 200 files in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto upTo = [&](int most) { return static_cast<int>(random() % (most + 1)); };
    for (int i = 0; i < 200; ++i) {
        std::string content;
        // The literal has six characters, picked by index 0 to 5. Tabs, both halves of a line end
        // and a byte that is no UTF-8 are thus as frequent as letters.
        for (int length = upTo(20); length; --length) content += "a\t\n\r \xFF"[upTo(5)];
        Write(content);
        // Up to row 5 and column 5, which is often outside of what the content has, so padding is
        // tried as well as replacing.
        const int row = 1 + upTo(4), column = 1 + upTo(4);
        auto expected = CellsIn(content);
        expected[{row, column}] = "new";
        EXPECT_TRUE(sheet->SetCell(row, column, "new", QarZeb::True, QarZeb::True));
        EXPECT_EQ(CellsIn(Content()), expected) << testing::PrintToString(content) << row << column;
    }
}

TEST_F(TextSheet, AnyTextIsReadAsItWasWritten)
{
    std::mt19937 random(1);
    const auto anyText = [&] {
        // The leading x is cut off again in half of the cases by substr. What is left may be empty
        // or begin with a quote mark, a comma or a space, which is where quoting matters.
        std::string text = "x";
        for (int length = random() % 6; length; --length) text += "\"\", a"[random() % 5];
        return QarUnicodeString(text.substr(random() % 2));
    };
    for (int i = 0; i < 20; ++i) {
        QarListValQarUnicodeString names, added;
        for (int column = 0; column < 30; ++column) {
            // A heading in each of the 30 columns keeps the table that wide, whatever empty texts
            // the second row gets.
            names.Append("x");
            added.Append(anyText());
        }
        Write("");
        // Both rows are one series: the first call opens it and the second one ends it, so the
        // file is complete only after that.
        EXPECT_TRUE(sheet->AddRow(names, QarZeb::True, QarZeb::False));
        EXPECT_TRUE(sheet->AddRow(added, QarZeb::False, QarZeb::True));
        // One cell is replaced in a line that may hold quoted texts. The comparison of the whole
        // row shows that its neighbours are still told apart correctly.
        added[2] = anyText();
        EXPECT_TRUE(sheet->SetCell(2, 2, added[2], QarZeb::True, QarZeb::True));
        EXPECT_TRUE(sheet->UpdateLocalCopy(0, 0));
        EXPECT_EQ(*sheet->Row(2), added) << Content();
    }
}

TEST_F(TextSheet, ARowIsAddedAfterTheLastLine)
{
    // A last line without an end gets one before the new row, or the two would run together. The
    // new line ends with "\n" even behind lines with "\r\n".
    struct {
        const char* before;
        QarListValQarUnicodeString cells;
        const char* after;
    } const cases[] = {
        {"", {"a", "b"}, "a\tb\n"},
        {"a\tb\n", {"1", "", "2"}, "a\tb\n1\t\t2\n"},
        {"a\tb", {"1", "2"}, "a\tb\n1\t2\n"},
        {"a\tb\r\n", {"\xC3\xA9\xFF"}, "a\tb\r\n\xC3\xA9\xFF\n"},
    };
    for (auto [before, cells, after] : cases) {
        Write(before);
        EXPECT_TRUE(sheet->AddRow(cells, QarZeb::True, QarZeb::True));
        EXPECT_EQ(Content(), after);
    }
}

TEST_F(TextSheet, ATableHasRoomUpToWhatStandsBehindIt)
{
    // A new row or column must not touch what stands behind the table, since the next reading
    // would take that in. With "a\tb\t\tc" a third heading would close the gap before c and make
    // it a fourth column; with two empty columns one of them still parts the table from c. It is
    // the same with lines: one empty line before a note isn't enough, two are.
    const struct {
        const char* file;
        bool forLine, forCells;
    } cases[] = {
        {"a\tb\n1\t2", true, true},
        {"a\tb\n1\t2\n\t\n\n", true, true},
        {"a\tb\n1\t2\n\n\tnote\n", false, true},
        {"a\tb\n1\t2\n\n\n\tnote\n", true, true},
        {"a\tb\n1\t2\n\t\t\t3\n\t\t\t4\n", true, true},
        {"a\tb\t\tc\n1\t2\n", true, false},
        {"a\tb\t\t\tc\n1\t2\n", true, true},
        {"a\tb\n1\t2\tnote\n", true, false},
        {"a\tb\n1\t2\n\t\tnote\n", true, false},
        {"\xEF\xBB\xBF", true, true},
    };
    auto& implementation = *QarCast<QarZebTextSheet>(sheet->GetImpl());
    for (const auto& [file, forLine, forCells] : cases)
        for (const int isVertical : {1, 0}) {
            // Each file is tried in both orientations, and the expected answers for rows and
            // columns change places with it.
            Write(file);
            sheet->SetOrientation(isVertical);
            Read();
            EXPECT_EQ(implementation.HasRoomForRow(sheet->Rows() + 1), isVertical ? forLine : forCells) << file;
            EXPECT_EQ(implementation.HasRoomForColumn(sheet->Columns() + 1), isVertical ? forCells : forLine) << file;
        }
}

TEST_F(TextSheet, WhatCantBeWrittenLeavesTheFile)
{
    Write("a\n1\n");
    // A tab or a line break inside a value would part it into more cells or lines. A lone '\r' in
    // the middle is refused too, although a reading keeps one that a file already has.
    for (const char* value : {"1\t2", "1\n", "1\r", "1\r2"}) {
        QarListValQarUnicodeString cells{"1", value};
        EXPECT_FALSE(sheet->SetCell(1, 1, value, QarZeb::True, QarZeb::True));
        EXPECT_FALSE(sheet->AddRow(cells, QarZeb::True, QarZeb::True));
    }
    // Positions below 1 are refused, and so is the largest int, for which the file would have to
    // be filled up with that many lines or tabs.
    for (const auto& [row, column] : {std::pair(0, 1), {1, 0}, {INT_MAX, 1}, {1, INT_MAX}})
        EXPECT_FALSE(sheet->SetCell(row, column, "x", QarZeb::True, QarZeb::True));
    EXPECT_EQ(Content(), "a\n1\n");
    // Writing doesn't create a missing file. The folder has to be empty at the end, so no
    // temporary file may be left either.
    std::filesystem::remove(path.CastToCharPtr());
    QarListValQarUnicodeString cells{"1"};
    EXPECT_FALSE(sheet->SetCell(1, 1, "x", QarZeb::True, QarZeb::True));
    EXPECT_FALSE(sheet->AddRow(cells, QarZeb::False, QarZeb::False));
    EXPECT_TRUE(std::filesystem::is_empty(folder));
}

TEST_F(TextSheet, AFileGetsNoLettersInAnotherEncodingThanItsOwn)
{
    // The byte E4 is a letter in Latin-1 but no valid UTF-8 by itself, where the same letter is C3
    // A4. A file that has one kind refuses the other. Pure ASCII fits both: "x" goes into any of
    // them, and a file of ASCII takes UTF-8.
    const struct {
        const char *file, *cell;
        bool isWritten;
    } cases[] = {
        {"L\xE4nge\tb\n1\t2\n", "x\xC3\xA4", false}, {"L\xE4nge\tb\n1\t2\n", "x", true},
        {"L\xE4nge\tb\n1\t2\n", "x\xE4", true},      {"L\xC3\xA4nge\tb\n1\t2\n", "x\xC3\xA4", true},
        {"Length\tb\n1\t2\n", "x\xC3\xA4", true},    {"\xEF\xBB\xBFx\tb\n1\t2\n", "x\xC3\xA4", true},
        {"L\xC3\xA4nge\tb\n1\t2\n", "x\xE4", false},
    };
    for (const auto& [file, cell, isWritten] : cases) {
        Write(file);
        EXPECT_EQ(sheet->SetCell(2, 2, cell, QarZeb::True, QarZeb::True) != QarZeb::False, isWritten) << file << cell;
        QarListValQarUnicodeString cells{"3", cell};
        EXPECT_EQ(sheet->AddRow(cells, QarZeb::True, QarZeb::True) != QarZeb::False, isWritten) << file << cell;
        // A refused cell or row must leave each byte as it was.
        EXPECT_EQ(Content() != file, isWritten);
    }
}

TEST_F(TextSheet, OwnWritesAreNoChangesOfTheFile)
{
    const auto isModified = [&] {
        QarUnicodeString stored, found;
        return sheet->IsFileModified(stored, found) != 0;
    };
    QarListValQarUnicodeString cells{"1"};
    Write("a\n");
    // An old date makes sure that the write below gives the file another one, which the sheet then
    // has to know as its own.
    SetFileDate(path, 1000);
    Read();
    EXPECT_TRUE(sheet->SetCell(1, 1, "b", QarZeb::True, QarZeb::True));
    EXPECT_FALSE(isModified());
    // This date is earlier than that of the write, so a change is any other date and not just a
    // later one.
    SetFileDate(path, 1000);
    EXPECT_TRUE(isModified());
    // A row that is refused must not store the date found, or the change by somebody else would go
    // unnoticed from then on.
    QarListValQarUnicodeString refused{"\t"};
    EXPECT_FALSE(sheet->AddRow(refused, QarZeb::True, QarZeb::True));
    EXPECT_TRUE(isModified()) << "by somebody else";
    EXPECT_TRUE(sheet->AddRow(cells, QarZeb::True, QarZeb::False));
    EXPECT_TRUE(sheet->AddRow(cells, QarZeb::False, QarZeb::True));
    EXPECT_FALSE(isModified());
    EXPECT_EQ(Read(), "b/1/1");
}

TEST_F(TextSheet, ARowThatSomebodyElseTakesAwayAgainIsNotCounted)
{
    Write("a\n1\n");
    Read();
    QarListValQarUnicodeString cells{"2"};
    // The sheet may count its own row now, but the next reading has to take the number of rows
    // from the file, which has two again.
    EXPECT_TRUE(sheet->AddRow(cells, QarZeb::True, QarZeb::True));
    Write("a\n1\n");
    EXPECT_EQ(Read(), "a/1");
}

TEST_F(TextSheet, ALineMayBeLong)
{
    // Long enough to go beyond a line buffer of fixed size in reading, in writing and in counting
    // lines.
    const std::string cell(100000, 'x');
    Write("a\tb\n" + cell + "\t" + cell + "\n1\t2\n");
    EXPECT_EQ(Read(), "a;b/" + cell + ";" + cell + "/1;2");
    EXPECT_TRUE(sheet->SetCell(3, 2, "3", QarZeb::True, QarZeb::True));
    EXPECT_EQ(Read(), "a;b/" + cell + ";" + cell + "/1;3");
    int lines = 0;
    EXPECT_EQ(QarCast<QarZebTextSheet>(sheet->GetImpl())->ComputeFileRowsNb(lines), S_OK);
    EXPECT_EQ(lines, 3);
}

TEST_F(TextSheet, MovesWithItsDocument)
{
    // Reopening gives a new document with new objects, so the sheet has to be looked up again
    // after each time.
    const auto find = [&] {
        QarListValQarBaseUnknown_var sheets;
        document.Get().Containers().front()->ListMembers(QarIZebTextSheet::ClassName(), sheets);
        sheet = sheets[1];
    };
    Write("a\n1\n");
    std::filesystem::create_directory(folder / "old");
    std::filesystem::rename(path.CastToCharPtr(), folder / "old/sizes.txt");
    sheet->ChangeSourceFile(Path("old/sizes.txt"));
    EXPECT_EQ(Read(), "a/1");
    // Saved next to the table, so that renaming the folder moves both and the path stored in the
    // document is no longer right.
    QarDocumentServices::SaveAs(&document.Get(), Path("old/box.part"));
    std::filesystem::rename(folder / "old", folder / "new");
    document.Reopen(Path("new/box.part"));
    find();
    EXPECT_EQ(sheet->GetSourceFilePath(), Path("new/sizes.txt"));
    EXPECT_EQ(Read(), "a/1");

    // Without the file only a copy in the document keeps the cells.
    sheet->SetCopyMode(QarZeb::True);
    document.SaveAndReopen();
    find();
    // The file goes away after the document has been saved with its copy, so the cells can come
    // from nowhere else.
    std::filesystem::remove(folder / "new/sizes.txt");
    EXPECT_TRUE(sheet->UpdateLocalCopyFromSpec());
    EXPECT_EQ(CellsOf(*sheet), "a/1");
}

TEST_F(TextSheet, OpensInAnEditorWhereThereIsAScreen)
{
    // The variable holds the command of the editor. "true" is a Unix program that ends at once
    // with success, so no window opens.
    const EnvironmentVariable editor("QarTextEditorDT", "true");
    EXPECT_EQ(sheet->LaunchEditor(), E_FAIL);
    // Without a frame there is no screen to edit on, hence the E_FAIL above. From here on only the
    // command decides.
    const QarApplicationFrame frame;
    EXPECT_EQ(sheet->LaunchEditor(), S_OK);
    editor.Set("no such editor");
    EXPECT_LT(sheet->LaunchEditor(), 0);
    // The counter has to be back at 0 after failed launches too, or the program would go on as if
    // a sheet were being edited.
    EXPECT_EQ(QarZebSheet::DuringSheetEdition_, 0);
}

/*
 * Checks how a text sheet reads a file with tabs between its cells and how it writes single cells
 * and whole rows back. Each case writes the file afresh, calls the sheet and compares either its
 * local copy or the bytes of the file. The expected cells are written with a semicolon between
 * columns and a slash between rows.
 */
#include "QarFiles.h"
#include "QarIZebRelationFactory.h"
#include "QarZebTextSheet.h"
#include "TestSheet.h"

#include <fstream>
#include <gtest/gtest.h>

namespace
{
class TextSheet : public testing::Test, protected TestFolder
{
  protected:
    // The sheet is made before there is a file at its path; the tests write it later.
    TextSheet()
    {
        sheet = QarIZebRelationFactory_var(document.Get().Containers().front())->CreateSheet(path, 0);
        document.Get().GetLiteralsRoot()->Append(sheet);
    }
    // The stream is a temporary, so the file is closed and complete when this returns.
    void Write(std::string_view content) { std::ofstream(path.CastToCharPtr()) << content; }
    std::string Content() const
    {
        std::string content;
        EXPECT_EQ(QarReadFile(path, content), 0);
        return content;
    }
    std::string Read(int minColumns = 0, int minRows = 0)
    {
        EXPECT_TRUE(sheet->UpdateLocalCopy(minColumns, minRows));
        return CellsOf(*sheet).CastToCharPtr();
    }

    const QarUnicodeString path = Path("sizes.txt");
    KnownDocument document;
    QarIZebTextSheet_var sheet;
};
} // namespace

TEST_F(TextSheet, FilesAreReadAsRowsAndColumns)
{
    // The first row sets the width up to its first empty cell: "a, b, empty, c" gives two columns,
    // unless a minimum of 4 asks for more. A row that is empty within that width ends the table,
    // unless the minimum of rows reaches past it.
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
    };
    for (const auto& [file, cells, minColumns, minRows] : cases) {
        Write(file);
        sheet->SetOrientation(1);
        EXPECT_EQ(Read(minColumns, minRows), cells) << file;
    }
}

TEST_F(TextSheet, ACellIsWrittenAndAllOtherBytesStay)
{
    // A carriage return belongs to the last cell of its line. Writing the first of two cells keeps
    // it, while replacing the last cell or adding one after it drops it. Missing lines and tabs
    // are filled in: row 3, column 5 after a single line gives an empty line and then four tabs
    // before the x.
    struct {
        const char* before;
        int row, column;
        const char *value, *after;
    } const cases[] = {
        {"a\tb\r\n1\t2\r\n\xFF\t \t\r\n", 2, 1, "\xC3\xA9", "a\tb\r\n\xC3\xA9\t2\r\n\xFF\t \t\r\n"},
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
        // Turned around, row and column swap their meaning, so the swapped call must give the same
        // bytes.
        sheet->SetOrientation(0);
        // The call above has changed the file, so it is put back first.
        Write(before);
        EXPECT_TRUE(sheet->SetCell(column, row, value, QarZeb::True, QarZeb::True)) << before;
        EXPECT_EQ(Content(), after) << before;
        sheet->SetOrientation(1);
    }
}

TEST_F(TextSheet, ARowIsAddedAfterTheLastLine)
{
    // If the last line has no end, it gets one before the row is added. The new line ends with a
    // plain line feed even after lines that end otherwise.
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
    // Copied rather than bound by reference, which gives AddRow a list that isn't const.
    for (auto [before, cells, after] : cases) {
        Write(before);
        EXPECT_TRUE(sheet->AddRow(cells, QarZeb::True, QarZeb::True));
        EXPECT_EQ(Content(), after);
    }
}

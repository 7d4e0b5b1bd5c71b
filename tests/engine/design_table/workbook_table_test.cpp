/*
 * Checks design tables over real workbook files, in some cases over text files too, inside a
 * folder made for the test. A case usually writes a file, lets the fixture make a table in the
 * document and bind its columns to parameters of the same name, and then compares parameter values
 * or cells. Data also goes the other way: parameter values are appended to the file, singly or as
 * a series that one call opens and a later one closes. Much of what was written is checked by
 * opening the file afresh instead of asking the table. Several loops delete their table before the
 * next pass uses the file name again.
 */
#include "KnownDocument.h"
#include "LockedFolder.h"
#include "QarApplicationFrame.h"
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarJuxServices.h"
#include "QarZebDesignTable.h"
#include "QarZebValueServices.h"
#include "TestFolder.h"
#include "TestSettings.h"
#include "TestSheet.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

#include <filesystem>
#include <fstream>

// Design tables whose sheet is a real workbook.

namespace
{
// TestFolder is a base, so it is constructed before the members and Path already works in their
// initialisers. Members are constructed in the order written and destroyed in reverse: the program
// is there before the document and outlives it, and the document exists before the parameters
// added to it.
class WorkbookTable : public testing::Test, protected TestFolder
{
  protected:
    QarIDesignTable_var Create(int verticalColumns = 1) { return Create(path, verticalColumns); }
    QarIDesignTable_var Create(const QarUnicodeString& file, int verticalColumns = 1)
    {
        return Create(document, file, verticalColumns);
    }
    // Static, so that a case can pass a document of its own instead of the fixture's. With
    // verticalColumns 1 the column names stand in the first row of the sheet, with 0 in its first
    // column. The number of bound columns is not reported, so a table without a binding comes back
    // like a bound one.
    static QarIDesignTable_var Create(KnownDocument& document, const QarUnicodeString& file, int verticalColumns = 1)
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIDesignTable_var table = factory->CreateDesignTable("", "", file, verticalColumns, 0);
        // A file that gives no table ends here, before anything is appended to the document.
        if (!table) return table;
        document.Get().GetLiteralsRoot()->Append(table);
        const QarListValQarBaseUnknown_var parameters = document.Parameters();
        // Binds by heading: "Width (mm)" finds the parameter Width, as the unit in brackets is not
        // part of the name. A heading that no parameter has, such as "Note", stays unbound.
        table->AutomaticAssociations(document.Get().GetLiteralsRoot(), NULL_var, &parameters);
        return table;
    }
    std::string Read(int row, int column)
    {
        // Opens the file anew at each call, so the result is what stands on disk and not what a
        // table remembers. Rows and columns count from 1, on the first worksheet. The string is
        // built before the temporary WorkbookFile ends with the statement.
        return WorkbookFile(path.CastToCharPtr(), true).Text(1, {row, column}).CastToCharPtr();
    }

    const QarAutomationServer program = QarRegisterWorkbookProgram();
    const QarUnicodeString path = Path("sizes.xlsx");
    KnownDocument document;
    // Lengths are held in metres, so 0.001 is 1mm.
    const QarIZebParm_var width = document.AddLength("Width", 0.001), load = document.AddReal("Load", 1);
};
} // namespace

TEST_F(WorkbookTable, DrivesParametersAndTakesTheirValuesAsANewRow)
{
    WorkbookFile workbook(1);
    const any cells[][3] = {{"Width (mm)", "Note", "Load"}, {10, "=x", 1.5}, {20.25, "", 2}};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) workbook.SetValue(1, {row + 1, column + 1}, cells[row][column]);
    workbook.SaveAs(path.CastToCharPtr(), false);

    const QarIDesignTable_var table = Create();
    ASSERT_TRUE(table);
    // Configurations count from 1 without the heading row: configuration 2 is row 3 of the sheet,
    // with 20.25 and 2.
    ASSERT_EQ(table->SetCurrentConfiguration(2), QarIDesignTable::DTNoError);
    EXPECT_EQ(width->Show(), "20.25mm");
    EXPECT_EQ(load->Show(), "2");

    // An active table drives Width, so it is switched off while the value is set by hand.
    QarIZebRelation_var(table)->Desactivate();
    width->Valuate(QarUnicodeString("7.5mm"));
    ASSERT_TRUE(table->AddRowWithParmValues(1));
    // The new row 4 holds 7.5, nothing and 2; the two spaces in a row stand for the empty Note
    // cell, which has no parameter to fill it. The last piece reads an old cell again, to show
    // that the text "=x" came through the saving unchanged.
    EXPECT_EQ(Read(4, 1) + " " + Read(4, 2) + " " + Read(4, 3) + " " + Read(2, 2), "7.5  2 =x");
    QarIZebRelation_var(table)->Activate();
    // Row 4 is configuration 3, and it can be chosen without making the table again.
    EXPECT_EQ(table->SetCurrentConfiguration(3), QarIDesignTable::DTNoError);
    EXPECT_EQ(width->Show(), "7.5mm");
}

TEST_F(WorkbookTable, ACellIsReadHoweverFarItStandsBehindTheOthersOfItsRow)
{
    // Hides the fixture's parameter of the same name; here it is the number of columns.
    constexpr int width = 90;
    WorkbookFile workbook(1);
    for (int i = 1; i <= width; ++i) {
        workbook.SetValue(1, {1, i}, ("N" + std::to_string(i)).c_str());
        // The numbers run down a diagonal, so row i + 1 has its value in column i and the gap
        // before it grows with each row.
        workbook.SetValue(1, {i + 1, i}, i);
        // Every second row also gets a first cell, so that both kinds are covered: a gap at the
        // start of a row and one between two cells. Row 90 has columns 1 and 89 filled, row 91
        // only column 90.
        if (i % 2) workbook.SetValue(1, {i + 1, 1}, 1);
    }
    workbook.SaveAs(path.CastToCharPtr(), false);
    const QarIZebSheet_var sheet = Create()->Sheet();
    ASSERT_EQ(sheet->Rows(), width + 1);
    for (int row = 2; row <= width + 1; ++row)
        for (int column = 1; column <= width; ++column) {
            // An odd i lands in the even row i + 1, hence the test for even rows. A filled cell
            // holds its own column number in both cases, as the extra cells in column 1 hold 1.
            const bool isFilled = column == row - 1 || (column == 1 && row % 2 == 0);
            EXPECT_EQ(sheet->Cell(row, column), isFilled ? std::to_string(column).c_str() : "") << row << " " << column;
        }
}

TEST_F(WorkbookTable, ADamagedWorkbookLeavesADocumentItsCopyOfTheCells)
{
    const QarApplicationFrame frame;
    TestSettings::current = QarMake<TestSettings>();
    WorkbookFile workbook(1);
    workbook.SetValue(1, {1, 1}, "Width (mm)");
    workbook.SetValue(1, {2, 1}, 10);
    workbook.SetValue(1, {3, 1}, 20);
    workbook.SaveAs(path.CastToCharPtr(), false);
    const QarIDesignTable_var table = Create();
    // With the copy mode on, the saved document carries the cells itself; the rest of the case
    // depends on that.
    table->Sheet()->SetCopyMode(QarZeb::True);
    table->SetCurrentConfiguration(1);
    QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
    // The temporary stream is closed at the end of this statement, so the file has its new content
    // before the document is opened again.
    std::ofstream(path.CastToCharPtr()) << "damaged";
    // Empties the list of messages, so that the count below covers just those that come from
    // reopening.
    QarZebValueServices::ShowDelayedMessages();

    document.Reopen(Path("box.part"));
    const std::vector<QarDelayedMessage> messages = QarZebValueServices::DelayedMessages();
    ASSERT_EQ(messages.size(), 2u) << "the other one tells why";
    EXPECT_EQ(messages[0].text,
              "The changed sheet of the design table \"Design table.1\" can't be read. The stored copy "
              "stays in use.");
    // Fetched anew, because the handle from above was obtained before the document was reopened.
    const QarIDesignTable_var reopened = document.Relations()[1];
    QarZebValueServices::ShowDelayedMessages();
    // Asking for the update explicitly reports the failure again, though the same damage was
    // already reported on opening.
    EXPECT_EQ(reopened->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoSheet);
    EXPECT_EQ(QarZebValueServices::DelayedMessages().size(), 2u) << "the user asked for it";
    // Choosing still works from the stored cells: configuration 2 is the former row 3 with 20.
    EXPECT_EQ(reopened->SetCurrentConfiguration(2), QarIDesignTable::DTNoError);
    EXPECT_EQ(document.Find("Width")->Show(), "20mm");
    TestSettings::current = NULL_var;
}

TEST_F(WorkbookTable, AnEmptyFileBecomesATableColumnByColumn)
{
    // The brackets in the name force the heading to quote it, so that they are not mixed up with
    // the rest of the text.
    const QarIZebParm_var odd = document.AddLength("Width [new]", 0.003);
    for (const char* name : {"sizes.txt", "sizes.xlsx"})
        for (const int verticalColumns : {1, 0}) {
            SCOPED_TRACE(std::string(name) + std::to_string(verticalColumns));
            QarJuxServices::CreateSheetAndFile(document.Get().Containers().front(), Path(name));
            const QarIDesignTable_var table = Create(Path(name), verticalColumns);
            ASSERT_TRUE(table);
            // The next steps need methods that are called on the implementing class and not
            // through the interface.
            auto& implementation = *QarCast<QarZebDesignTable>(table->GetImpl());
            const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
            EXPECT_TRUE(implementation.WriteColumnNames({width, load}, root));
            const QarListValQarBaseUnknown_var parameters = document.Parameters();
            // Create has already tried to bind, but the sheet was empty then. Now that two
            // headings are written, the call finds both parameters and returns their number.
            EXPECT_EQ(table->AutomaticAssociations(root, NULL_var, &parameters), 2);
            EXPECT_EQ(implementation.AddColumnForParameter(odd, root), S_OK);
            // AddColumnForParameter binds as well as writes: the third column belongs to the
            // parameter without another search by name.
            EXPECT_EQ(table->ParameterColumn(odd), 3);
            EXPECT_TRUE(table->AddRowWithParmValues(1));
            // The expected text is the same for both directions, as the cells are listed along the
            // table and not along the file. The values are in the units of the headings: 0.003
            // metres appear as 3.
            EXPECT_STREQ(CellsOf(*table->Sheet()).CastToCharPtr(), "Width (mm);Load;`Width [new]` (mm)/1;1;3");
            LifeCycleObject_var(table)->remove(0);
        }
}

TEST_F(WorkbookTable, ASeriesOfRowsIsWrittenInOneGo)
{
    for (const auto& [verticalColumns, refresh] : {std::pair(1, 0), {1, 1}, {0, 0}, {0, 1}}) {
        SCOPED_TRACE(testing::PrintToString(std::pair(verticalColumns, refresh)));
        // Turns a place in the table into one in the file; with names in a column, row 3 of column
        // 2 lies at row 2, column 3. The capture computes a new value because C++17 does not let a
        // lambda capture a structured binding itself.
        const auto place = [isVertical = verticalColumns != 0](int row, int column) {
            return isVertical ? CellPlace{row, column} : CellPlace{column, row};
        };
        WorkbookFile workbook(1);
        workbook.SetValue(1, place(1, 1), "Width (mm)");
        workbook.SetValue(1, place(1, 2), "Load");
        workbook.SaveAs(path.CastToCharPtr(), false);
        const QarIDesignTable_var table = Create(verticalColumns);
        QarIZebRelation_var(table)->Desactivate();
        for (int row = 2; row <= 4; ++row) {
            load->Valuate(double(row));
            // The second argument opens the series and the third closes it, so row 2 starts it,
            // row 3 lies within and row 4 ends it. Load equals the row number, which makes a
            // misplaced row visible.
            EXPECT_TRUE(table->AddRowWithParmValues(refresh, row == 2, row == 4));
        }
        for (int row = 2; row <= 4; ++row) {
            const CellPlace cell = place(row, 2);
            EXPECT_EQ(Read(cell.row, cell.column), std::to_string(row));
        }
        // Rows counts along the table: with names in a column the file has two rows and four
        // columns, and the answer is still 4. It also holds without refresh, so the end of a
        // series brings the table's own cells up to date.
        EXPECT_EQ(table->Sheet()->Rows(), 4);
        LifeCycleObject_var(table)->remove(0);
    }
}

TEST_F(WorkbookTable, ASeriesEndsBeforeWhatStandsBehindTheTable)
{
    for (const int verticalColumns : {1, 0}) {
        const auto place = [&](int row, int column) {
            return verticalColumns ? CellPlace{row, column} : CellPlace{column, row};
        };
        WorkbookFile workbook(1);
        workbook.SetValue(1, place(1, 1), "Load");
        // Row 5 lies outside the table, since rows 2 to 4 are empty and an empty row ends it.
        workbook.SetValue(1, place(5, 1), "note");
        workbook.SaveAs(path.CastToCharPtr(), false);
        const QarIDesignTable_var table = Create(verticalColumns);
        QarIZebRelation_var(table)->Desactivate();
        // Rows 2 and 3 are accepted. Row 4 is refused, since filling it would join the note in row
        // 5 to the table.
        for (int row = 2; row <= 4; ++row)
            EXPECT_EQ(table->AddRowWithParmValues(0, row == 2, row == 4) != QarZeb::False, row < 4) << row;
        EXPECT_EQ(table->Sheet()->Rows(), 3);
        // The refused row must stay blank in the file too, as it is what keeps the note apart.
        EXPECT_EQ(Read(place(4, 1).row, place(4, 1).column), "");
        LifeCycleObject_var(table)->remove(0);
    }
}

TEST_F(WorkbookTable, AnEmptyRowIsLeftOutOfASeries)
{
    // Each pattern is a series of three calls, where a dash means that Load has no value. The
    // patterns put the empty row at the start, in the middle and at the end, so the call that
    // opens or closes the series can be the one that writes nothing.
    for (const char* name : {"sizes.txt", "sizes.xlsx"})
        for (const char* numbers : {"-23", "1-3", "12-", "--3", "1--"}) {
            SCOPED_TRACE(std::string(name) + " " + numbers);
            const QarIZebSheet_var file =
                QarJuxServices::CreateSheetAndFile(document.Get().Containers().front(), Path(name));
            // The two flags open and close a series of cell writes; with both set, the cell is a
            // series of its own.
            file->SetCell(1, 1, "Note", QarZeb::True, QarZeb::True);
            file->SetCell(1, 2, "Load", QarZeb::True, QarZeb::True);
            const QarIDesignTable_var table = Create(Path(name));
            QarIZebRelation_var(table)->Desactivate();
            std::string expected = "Load";
            for (int i = 0; i < 3; ++i) {
                const bool isEmpty = numbers[i] == '-';
                load->Valuate(double(i + 1));
                // Note has no parameter, so without Load the row would have no value at all.
                // Valuate in the next pass gives Load a value again.
                if (isEmpty) load->Unset();
                EXPECT_EQ(table->AddRowWithParmValues(0, i == 0, i == 2) != QarZeb::False, !isEmpty);
                // For "1-3" this gives "Load 1 3": the third value moves up into row 3 and no gap
                // is left.
                if (!isEmpty) expected += std::string(" ") + numbers[i];
            }
            std::string written;
            for (const QarUnicodeString& cell : *table->Sheet()->Column(2))
                written += (written.empty() ? "" : " ") + std::string(cell.CastToCharPtr());
            EXPECT_EQ(written, expected);
            LifeCycleObject_var(table)->remove(0);
        }
}

TEST_F(WorkbookTable, ARowThatTheWorkbookRefusesIsLeftOutOfASeriesAsAWhole)
{
    const QarIZebParmFactory_var factory = document.Get().Containers().front();
    const QarIZebParm_var note = factory->CreateString("Remark", "");
    // Appended before Create collects the document's parameters, so that the column Remark can be
    // bound.
    document.Get().GetLiteralsRoot()->Append(note);
    for (const std::string numbers : {"-23", "1-3", "12-", "1--", "---"}) {
        SCOPED_TRACE(numbers);
        WorkbookFile workbook(1);
        workbook.SetValue(1, {1, 1}, "Load");
        workbook.SetValue(1, {1, 2}, "Remark");
        workbook.SaveAs(path.CastToCharPtr(), false);
        const QarIDesignTable_var table = Create();
        QarIZebRelation_var(table)->Desactivate();
        std::string expected;
        for (int i = 0; i < 3; ++i) {
            const bool isTooLong = numbers[i] == '-';
            load->Valuate(double(i + 1));
            // A workbook cell holds at most 32767 characters, so 40000 make the workbook refuse
            // the text. Load itself would fit, which shows whether half a row is left behind.
            note->Valuate(QarUnicodeString(std::string(isTooLong ? 40000 : 1, 'x').c_str()));
            EXPECT_EQ(table->AddRowWithParmValues(0, i == 0, i == 2) != QarZeb::False, !isTooLong);
            if (!isTooLong) expected += std::string(1, numbers[i]) + "x ";
        }
        std::string written;
        for (int row = 2; row <= 4; ++row) written += Read(row, 1) + Read(row, 2) + " ";
        // An accepted row adds three characters, a digit, "x" and a space, and an unused row just
        // the space. For "1-3" expected has 6 characters, so 3 - 6 / 3 = 1 space follows for the
        // empty row 4.
        EXPECT_EQ(written, expected + std::string(3 - expected.size() / 3, ' '));
        EXPECT_TRUE(LockedFolder(folder).isLocked) << "by this test, since the series has ended";
        LifeCycleObject_var(table)->remove(0);
    }
}

TEST_F(WorkbookTable, ASeriesKeepsOthersOutFromItsFirstRowToItsEnd)
{
    // Ways in which a series can end. Each is a plain function pointer, which the lambdas convert
    // to because they capture nothing.
    const struct {
        const char* what;
        void (*act)(KnownDocument& document, const QarIDesignTable_var& table);
    } ends[] = {
        {"the last row is written",
         [](KnownDocument& document, const QarIDesignTable_var& table) {
             document.Find("Load")->Valuate(3.0);
             EXPECT_TRUE(table->AddRowWithParmValues(0, 0, 1));
         }},
        {"the last row is refused",
         [](KnownDocument&, const QarIDesignTable_var& table) { EXPECT_FALSE(table->AddRowWithParmValues(0, 0, 1)); }},
        {"the table is deleted",
         [](KnownDocument&, const QarIDesignTable_var& table) { LifeCycleObject_var(table)->remove(0); }},
        {"making the table is undone",
         [](KnownDocument& document, const QarIDesignTable_var&) { EXPECT_TRUE(document.Get().Undo()); }},
        {"the document closes",
         [](KnownDocument& document, const QarIDesignTable_var&) { QarDocumentServices::Remove(&document.Get()); }},
    };
    // isLocked says that this test got hold of the folder, so true means that the series does not
    // hold it.
    const auto isFree = [&] { return LockedFolder(folder).isLocked; };
    for (const char* name : {"sizes.txt", "sizes.xlsx"})
        for (const auto& end : ends) {
            SCOPED_TRACE(std::string(name) + ": " + end.what);
            // Each pass has its own document, because one of the endings closes it.
            KnownDocument other;
            const QarIZebParm_var number = other.AddReal("Load", 1);
            const QarIZebSheet_var file =
                QarJuxServices::CreateSheetAndFile(other.Get().Containers().front(), Path(name));
            file->SetCell(1, 1, "Load", QarZeb::True, QarZeb::True);
            // The undo step ends before the table is made, so that a single Undo later takes back
            // the table but not the sheet.
            other.Get().CloseUndoStep();
            const QarIDesignTable_var table = Create(other, Path(name));
            QarIZebRelation_var(table)->Desactivate();
            number->Unset();
            // Opens the series with a row that has no value. Holding the file starts with the
            // first row really written, so others can still write here.
            EXPECT_FALSE(table->AddRowWithParmValues(0, 1, 0));
            EXPECT_TRUE(isFree()) << "nothing is written yet";
            // Somebody else's row, added after the series was opened. The table has to notice it
            // and put its own first row into row 3.
            file->SetCell(2, 1, "1", QarZeb::True, QarZeb::True);
            number->Valuate(2.0);
            EXPECT_TRUE(table->AddRowWithParmValues(0, 0, 0));
            number->Unset();
            // A refused row in the middle neither ends the series nor lets go of the file.
            EXPECT_FALSE(table->AddRowWithParmValues(0, 0, 0));
            EXPECT_FALSE(isFree());
            end.act(other, table);
            EXPECT_TRUE(isFree());
            // Some endings take the table itself away; its cells are read only where it still
            // exists.
            if (!table->IsNull()) {
                EXPECT_STREQ(table->Sheet()->Cell(3, 1).CastToCharPtr(), "2") << "behind the row of others";
            }
            std::filesystem::remove(Path(name).CastToCharPtr());
        }
}

TEST_F(WorkbookTable, CellsThatLookLikeSomethingElseReadBackAsTheyWere)
{
    const QarIZebSheet_var sheet =
        QarIZebRelationFactory_var(document.Get().Containers().front())->CreateSheet(path, 0);
    ASSERT_TRUE(sheet) << "the missing workbook is made";
    document.Get().GetLiteralsRoot()->Append(sheet);
    // Must outlive the array below, which keeps just a pointer to its characters.
    const std::string longFormula = "=" + std::string(300, 'x');
    const char* texts[] = {"=1+1", "'quoted", "1/2", "3mm", "a\nb", "+1", "00123", "5 %", longFormula.c_str()};
    const int count = std::size(texts);
    // All nine texts form one series, opened by the first and closed by the last, in rows 2 to 10.
    for (int i = 0; i < count; ++i) ASSERT_TRUE(sheet->SetCell(i + 2, 1, texts[i], i == 0, i == count - 1));
    // Takes the cells from the file again, so that the comparison does not merely see what was
    // handed to SetCell.
    EXPECT_TRUE(sheet->UpdateLocalCopy(1, count + 1));
    for (int i = 0; i < count; ++i) EXPECT_STREQ(sheet->Cell(i + 2, 1).CastToCharPtr(), texts[i]);
}

TEST_F(WorkbookTable, UndoAndRedoGoToTheFormerWorksheet)
{
    WorkbookFile workbook(2);
    for (const int index : {1, 2}) {
        workbook.SetValue(index, {1, 1}, "Width (mm)");
        // The values tell worksheet and row apart: 12 and 13 on the first, 22 and 23 on the
        // second.
        for (const int row : {2, 3}) workbook.SetValue(index, {row, 1}, 10 * index + row);
    }
    workbook.SaveAs(path.CastToCharPtr(), false);
    const QarIDesignTable_var table = Create();
    const auto choose = [&](int row) {
        table->SetCurrentConfiguration(row);
        return width->Show();
    };
    EXPECT_EQ(choose(1), "12mm");
    // Closes the step, so that changing the worksheet becomes a step of its own for Undo.
    document.Get().CloseUndoStep();
    QarIZebOleSheet_var(table->Sheet())->SetSheetIndex(2);
    table->ManageSheetModifications(QarZeb::False);
    EXPECT_EQ(width->Show(), "22mm");
    document.Get().CloseUndoStep();

    document.Get().Undo();
    EXPECT_EQ(width->Show(), "12mm");
    document.Get().Redo();
    EXPECT_EQ(width->Show(), "22mm");
    document.Get().Undo();
    // Another row proves that the cells have gone back as well as the value of Width: the second
    // worksheet would give 23mm.
    EXPECT_EQ(choose(2), "13mm");
}

TEST_F(WorkbookTable, ItsSheetIsExportedToOtherKindsOfFilesAndBack)
{
    WorkbookFile workbook(2);
    const any cells[][2] = {{"Width (mm)", "Note"}, {10, "=x"}, {20.25, ""}};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 2; ++column) workbook.SetValue(2, {row + 1, column + 1}, cells[row][column]);
    workbook.SaveAs(path.CastToCharPtr(), false);
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIZebOleSheet_var sheet = factory->CreateSheet(path, 0);
    ASSERT_TRUE(sheet);
    // The first worksheet is empty, so the index has to be set before the cells are read.
    sheet->SetSheetIndex(2);
    sheet->UpdateLocalCopy(0, 0);

    const QarUnicodeString text = Path("sizes.txt"), copy = Path("copy.xlsx");
    ASSERT_EQ(sheet->ExportContentToFile(text, 0), S_OK);
    ASSERT_EQ(sheet->ExportContentToFile(copy, 0), S_OK);
    const QarIZebSheet_var other = factory->CreateSheet(text, 0);
    other->UpdateLocalCopy(0, 0);
    // Writes the cells that went through the text file over the workbook they came from.
    ASSERT_EQ(other->ExportContentToFile(path, 1), S_OK);
    // The workbook copy keeps the cells on worksheet 2, while those from the text file, which
    // knows no worksheets, land on worksheet 1.
    for (const auto& [file, index] : {std::pair(copy, 2), {path, 1}}) {
        WorkbookFile written(file.CastToCharPtr(), true);
        for (int row = 1; row <= 3; ++row)
            for (int column = 1; column <= 2; ++column)
                EXPECT_EQ(written.Text(index, {row, column}), sheet->Cell(row, column)) << row << " " << column;
    }
}

TEST_F(WorkbookTable, ANewSheetGetsTheFileThatItsEndingAsksFor)
{
    const QarIZebParmFactory_var factory = document.Get().Containers().front();
    // The dot in the folder's name must not be taken for the start of the file's ending. The
    // capital letters of the first name and the unknown ending of the last are further cases: the
    // one still means a workbook, the other gives text.
    std::filesystem::create_directory(folder / "old.123");
    const std::pair<const char*, QarIZebSheet::SourceFormat> files[] = {
        {"new.XLSX", QarIZebSheet::ExcelFormat},
        {"new.txt", QarIZebSheet::TextFormat},
        {"old.123/new.dat", QarIZebSheet::TextFormat},
    };
    for (const auto& [name, format] : files) {
        const QarIZebSheet_var sheet = QarJuxServices::CreateSheetAndFile(factory, Path(name));
        ASSERT_TRUE(sheet) << name;
        EXPECT_EQ(sheet->GetSourceFormat(), format) << name;
        EXPECT_TRUE(sheet->SetCell(1, 1, "Width", QarZeb::True, QarZeb::True)) << name;
        EXPECT_TRUE(sheet->UpdateLocalCopy(0, 0));
        EXPECT_EQ(sheet->Cell(1, 1), "Width") << name;
    }
    // A missing file is made, a missing folder is not.
    for (const char* name : {"missing/new.txt", "missing/new.xlsx"})
        EXPECT_FALSE(QarJuxServices::CreateSheetAndFile(factory, Path(name))) << name;
}

/*
 * Tests a sheet on a small text file: how its cells are cut into rows and columns, how it notices
 * that the file has changed, and where its cells are kept. A sheet can hold the cells in memory or
 * in the document, and much here turns on the difference, since undo restores what the document
 * holds. The fixture writes the file with a fixed date before each test. Tests then rewrite it
 * with another date, or damage it, and look at the cells, the stored date and the number of
 * readings.
 */
#include "DecimalComma.h"
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarIZebFeature.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarTime.h"
#include "QarZebContext.h"
#include "QarZebSpecKeys.h"
#include "TestSheet.h"

// The cells of a sheet, its file's date and digest, and its copy in the document.

namespace
{
class Sheet : public testing::Test, protected TestFolder
{
  protected:
    // The date of the first file. Tests add seconds to it, so that they needn't wait for the
    // clock.
    static constexpr int written = 1700000000;

    Sheet() { Write("Width;Height\n10;1\n20;2\n", written); }

    void Write(const char* content, int date)
    {
        WriteFile(path, content);
        SetFileDate(path, date);
    }
    // Reads with no least number of columns or rows, so the first empty name and the first empty
    // line end the sheet.
    QarVar<TestSheet> Open()
    {
        const QarVar<TestSheet> sheet = TestSheet::Make(document.Get(), path);
        sheet->Restore();
        sheet->UpdateLocalCopy(0, 0);
        return sheet;
    }
    int IsModified(TestSheet& sheet)
    {
        QarUnicodeString storedDate, fileDate;
        return sheet.IsFileModified(storedDate, fileDate);
    }

    const QarUnicodeString path = Path("sizes.csv");
    KnownDocument document;
};
} // namespace

TEST_F(Sheet, showsItsLinesAsRowsOrAsColumns)
{
    const QarVar<TestSheet> sheet = Open();
    // Texts joins cells with ";" and rows with "/".
    EXPECT_EQ(sheet->Texts(), "Width;Height/10;1/20;2");
    EXPECT_EQ(*sheet->Row(2), (QarListValQarUnicodeString{"10", "1"}));
    EXPECT_EQ(*sheet->Column(2), (QarListValQarUnicodeString{"Height", "1", "2"}));
    EXPECT_EQ(sheet->WhichColumn(1, "Height"), 2);
    EXPECT_EQ(sheet->WhichRow(1, "20"), 3);
    // Upper and lower case differ, and 0 means not found.
    EXPECT_EQ(sheet->WhichRow(1, "width"), 0);

    // Now the lines of the file are columns: its three lines of two cells give two rows of three.
    sheet->SetOrientation(0);
    EXPECT_EQ(sheet->Texts(), "Width;10;20/Height;1;2");
    EXPECT_EQ(sheet->WhichColumn(2, "2"), 3);
    for (const auto& [row, column] : {std::pair(0, 1), {1, 0}, {3, 1}, {1, 4}, {-1, -1}}) {
        EXPECT_EQ(sheet->Cell(row, column), "") << row << " " << column;
        // For row 1 it is the column that lies outside, 0 or 4; in the other pairs it is the row.
        EXPECT_FALSE(row == 1 ? sheet->Column(column) : sheet->Row(row)) << row << " " << column;
    }
}

TEST_F(Sheet, endsAtTheFirstEmptyNameAndTheFirstEmptyLine)
{
    const struct {
        const char* content;
        int minColumns, minRows;
        const char* texts;
    } cases[] = {
        {"A;B;;C\n1;2;3;4\n;;5\n6\n", 0, 0, "A;B/1;2"},
        {"A;B;;C\n1;2;3;4\n;;5\n6\n", 4, 0, "A;B;;C/1;2;3;4/;;5;/6;;;"},
        {"A\n\n2\n", 0, 3, "A//2"},
        {"\n1\n", 0, 0, ""},
        {"", 0, 0, ""},
    };
    for (const auto& row : cases) {
        Write(row.content, written);
        const QarVar<TestSheet> sheet = TestSheet::Make(document.Get(), path);
        // An empty file is still read successfully; it merely gives no cells.
        EXPECT_TRUE(sheet->UpdateLocalCopy(row.minColumns, row.minRows));
        EXPECT_EQ(sheet->Texts(), row.texts) << row.content;
    }
}

TEST_F(Sheet, tellsByDateAndDigestWhetherItsFileHasChanged)
{
    // The two forms in which a date can be stored: seconds after "New", or the older text of
    // digits, which is allowed to be a whole hour off.
    const auto stamp = [](int seconds) { return "New" + QarNumberText(seconds); };
    const auto old = [](int seconds) { return QarTime(seconds).Format("%Y%m%d%H%M%S"); };
    constexpr int hour = 3600;
    QarUnicodeString digest;
    QarZebSheet::GenerateCheckSum(path, digest);
    const struct {
        QarUnicodeString date, digest;
        int isModified;
        bool isKnown; // the date, or none was stored
    } cases[] = {
        {stamp(written), "", 0, true},
        {stamp(written + 1), "", 1, false},
        {stamp(written + 1), digest, 0, false}, // touched, but the same
        {stamp(written + 1), "other", 1, false},
        {stamp(written + hour), "", 1, false},
        {old(written + hour), "", 0, true}, // summer time
        {old(written + 1), "", 1, false},
        {"", "", 1, true},
        {"2023", "", 1, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.date.CastToCharPtr());
        const QarVar<TestSheet> sheet = TestSheet::Make(document.Get(), path);
        sheet->Feature().SetString(QARZEB_SPECKEY_filedate, row.date);
        // Without a stored digest the date alone decides.
        if (row.digest.GetLengthInChar()) sheet->SynchronizeFileCheckSum(row.digest);
        EXPECT_EQ(IsModified(*sheet), row.isModified);
        // Comes after IsModified, because it replaces the stored date with that of the file, as
        // the next line shows.
        EXPECT_EQ(sheet->CompareAndUpdateFileDate() != QarZeb::False, row.isKnown);
        EXPECT_EQ(sheet->Feature().GetString(QARZEB_SPECKEY_filedate), stamp(written));
    }

    const QarVar<TestSheet> sheet = TestSheet::Make(document.Get(), path);
    sheet->Feature().SetString(QARZEB_SPECKEY_filedate, "20240229235958");
    QarUnicodeString storedDate, fileDate;
    sheet->IsFileModified(storedDate, fileDate);
    EXPECT_EQ(storedDate, "29/02/2024 23:59:58");
    EXPECT_EQ(fileDate, QarTime(written).Format("%d/%m/%Y %H:%M:%S"));
    // A missing file doesn't count as changed, and its date is empty.
    sheet->SetSourceFilePath(Path("missing.csv"));
    EXPECT_EQ(sheet->IsFileModified(storedDate, fileDate), 0);
    EXPECT_EQ(fileDate, "");
}

TEST_F(Sheet, keepsNothingOfAFileThatItCouldNotRead)
{
    const QarVar<TestSheet> sheet = Open();
    Write("Width\n30\n", written + 5);
    // Makes the next reading fail. The second call below succeeds with nothing in between, so the
    // lock holds for one attempt.
    sheet->LockFile(1);
    EXPECT_FALSE(sheet->UpdateLocalCopy(0, 0));
    EXPECT_EQ(sheet->Texts(), "Width;Height/10;1/20;2");
    // The failed reading must not store the new date, or the sheet would take its old cells for
    // the new content.
    EXPECT_TRUE(IsModified(*sheet));

    EXPECT_TRUE(sheet->UpdateLocalCopy(0, 0));
    EXPECT_EQ(sheet->Texts(), "Width/30");
    EXPECT_FALSE(IsModified(*sheet));
    SetFileDate(path, written + 9);
    EXPECT_FALSE(IsModified(*sheet)) << "it has the digest of the new content";
}

TEST_F(Sheet, changesNothingInTheDocumentWhenItReadsTheSameAgain)
{
    for (const QarZeb::Boolean inDocument : {QarZeb::False, QarZeb::True}) {
        const QarVar<TestSheet> sheet = Open();
        sheet->SetCopyMode(inDocument);
        document.Get().CloseUndoStep();
        // Gives the number of readings since the last call and starts again at 0.
        TestSheet::TakeReadings();
        sheet->UpdateLocalCopy(1, 0);
        // Shows that the file was really read, so the document isn't unchanged merely because the
        // reading was left out.
        EXPECT_EQ(TestSheet::TakeReadings(), 1);
        EXPECT_FALSE(document.Get().CloseUndoStep());
        // Otherwise the sheet of the next round could share the cells of this one instead of
        // reading the file.
        sheet->remove(0);
    }
}

TEST_F(Sheet, readsAFileOnceForAllSheetsOnIt)
{
    TestSheet::TakeReadings();
    const QarVar<TestSheet> first = Open(), second = Open();
    first->SetCopyMode(QarZeb::True);
    const QarVar<TestSheet> third = Open();
    // Three sheets, one reading, although the first has moved its cells into the document before
    // the third is opened.
    EXPECT_EQ(TestSheet::TakeReadings(), 1);
    EXPECT_EQ(second->Texts(), first->Texts());
    EXPECT_EQ(third->Texts(), first->Texts());

    second->UpdateLocalCopy(0, 0);
    EXPECT_EQ(TestSheet::TakeReadings(), 0);
    // Four columns were not asked for before, so the cells at hand don't suffice. The file has
    // two, but the sheet then shows four.
    second->UpdateLocalCopy(4, 0);
    EXPECT_EQ(TestSheet::TakeReadings(), 1) << "the others have fewer columns";
    EXPECT_EQ(second->Columns(), 4);
}

TEST_F(Sheet, movesItsCellsIntoTheDocumentAndBack)
{
    const DecimalComma comma;
    if (!comma.IsUsed()) GTEST_SKIP();
    Write("Width;1,5\n2,5;a,b\n", written);
    const QarVar<TestSheet> sheet = Open();
    // The list belongs to the caller, hence the unique_ptr. There is none while the cells aren't
    // in the document.
    const auto stored = [&] {
        const std::unique_ptr<QarListValQarUnicodeString> cells(sheet->GetSheetCopy());
        return cells ? *cells : QarListValQarUnicodeString();
    };
    document.Get().CloseUndoStep();
    sheet->SetCopyMode(QarZeb::True);
    // The number "2,5" is stored with a point, so that it can be read under any regional setting.
    // The name "1,5" and the text "a,b" only look alike and keep their commas.
    EXPECT_EQ(stored(), (QarListValQarUnicodeString{"Width", "1,5", "2.5", "a,b"})) << "names and texts stay";
    EXPECT_EQ(sheet->Texts(), "Width;1,5/2.5;a,b");
    // Makes the move into the document a step of its own for the undo below.
    document.Get().CloseUndoStep();

    // Without the file, the cells after the undo can come only from what the sheet has kept.
    std::filesystem::remove(path.CastToCharPtr());
    EXPECT_FALSE(sheet->UpdateLocalCopy(0, 0));
    document.Get().Undo();
    EXPECT_FALSE(sheet->CopyMode());
    EXPECT_EQ(sheet->Texts(), "Width;1,5/2,5;a,b") << "also without the file";
    document.Get().Redo();
    EXPECT_EQ(sheet->Texts(), "Width;1,5/2.5;a,b");

    int status = 0;
    sheet->BreakStatus(status);
    // 1 while the link to the file can be broken, 2 once it is.
    EXPECT_EQ(status, 1);
    sheet->Break();
    sheet->BreakStatus(status);
    EXPECT_EQ(status, 2);
    EXPECT_EQ(sheet->Texts(), "Width;1,5/2.5;a,b");

    // The document gives up its copy, but the sheet keeps the cells in memory, though the file is
    // gone.
    sheet->SetCopyMode(QarZeb::False);
    EXPECT_EQ(stored(), QarListValQarUnicodeString());
    EXPECT_EQ(sheet->Texts(), "Width;1,5/2.5;a,b");
}

TEST_F(Sheet, readsItsFileAgainAfterAnUndo)
{
    for (const QarZeb::Boolean inDocument : {QarZeb::False, QarZeb::True}) {
        Write("Width\n10\n", written);
        const QarVar<TestSheet> sheet = Open();
        sheet->SetCopyMode(inDocument);
        document.Get().CloseUndoStep();
        Write("Width\n20\n", written + 1);
        sheet->UpdateLocalCopy(0, 0);
        document.Get().CloseUndoStep();
        document.Get().Undo();
        // The stored date is in the document, so the undo brings back the old one and the sheet
        // knows that it must read again.
        EXPECT_TRUE(IsModified(*sheet));
        // Cells in the document go back with the undo; those in memory stay as last read.
        EXPECT_EQ(sheet->Texts(), inDocument ? "Width/10" : "Width/20");
        sheet->UpdateLocalCopy(0, 0);
        EXPECT_FALSE(IsModified(*sheet));
        EXPECT_EQ(sheet->Texts(), "Width/20");
        sheet->remove(0);
    }
}

TEST_F(Sheet, tellsHowItsFileCanBeUsed)
{
    const QarVar<TestSheet> sheet = TestSheet::Make(document.Get());
    EXPECT_EQ(sheet->GetSourceStatus(), QarIZebSheet::SourceNoPath);
    sheet->SetSourceFilePath(Path("missing.csv"));
    EXPECT_EQ(sheet->GetSourceStatus(), QarIZebSheet::SourceNotFound);
    QarUnicodeString found;
    EXPECT_EQ(sheet->GetSourceAccess(found), 1) << "a document that was never saved looks for nothing";
    QarDocumentServices::SaveAs(&document.Get(), Path("known.part"));
    // Once the document is saved, the missing file is reported with 0.
    EXPECT_EQ(sheet->GetSourceAccess(found), 0);
    sheet->SetSourceFilePath(path);
    EXPECT_EQ(sheet->GetSourceAccess(found), 1);
    EXPECT_EQ(sheet->GetSourceStatus(), QarIZebSheet::SourceWritable);
}

TEST_F(Sheet, writesItsCellsIntoANewFile)
{
    const QarVar<TestSheet> sheet = Open();
    document.Get().CloseUndoStep();
    const QarUnicodeString copy = Path("copy.txt");
    EXPECT_EQ(sheet->ExportContentToFile(copy, 0), S_OK);
    EXPECT_EQ(ContentOf(copy), "Width\tHeight\n10\t1\n20\t2\n");
    EXPECT_FALSE(document.Get().CloseUndoStep()) << "the document stays as it is";

    // Semicolons part the cells here, so "1", a tab and "2" are one cell. In the exported file
    // that tab would part it in two.
    WriteFile(path, "Width\n1\t2\n");
    sheet->UpdateLocalCopy(0, 0);
    EXPECT_EQ(sheet->ExportContentToFile(copy, 0), E_FAIL) << "the file exists";
    EXPECT_EQ(sheet->ExportContentToFile(copy, 1), E_FAIL) << "no text file can hold this cell";
    // The refused exports leave the earlier file whole.
    EXPECT_EQ(ContentOf(copy), "Width\tHeight\n10\t1\n20\t2\n");

    WriteFile(path, "Width;Height\n1;2\n");
    sheet->UpdateLocalCopy(0, 0);
    sheet->SetOrientation(0);
    EXPECT_EQ(sheet->ExportContentToFile(copy, 1), S_OK);
    // The export writes the lines as they are in the source, though the sheet shows them as
    // columns.
    EXPECT_EQ(ContentOf(copy), "Width\tHeight\n1\t2\n");
}

TEST_F(Sheet, isReadByRelationsAlsoInAnOpenedDocument)
{
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const QarIDesignTable_var made = factory->CreateDesignTable("", "", "", 1, 1);
    root->Append(made);
    const QarIZebModelSheet_var filled = made->Sheet();
    // The first row gives the titles and the second the values, so CellAsReal(1, 1) in the formula
    // reads the 12.
    filled->PutRow({"Width"}, 0);
    filled->PutRow({"12"}, 0);
    // Tells the table that its sheet was changed from outside.
    made->ManageSheetModifications(QarZeb::False);

    const QarIZebParm_var input =
        QarParmDictionary::GetVolatileFactory()->CreateParm(QarZebContext::DTSheetType, "Sizes");
    input->ValuateObject(filled);
    const QarIZebParm_var width = document.AddReal("Width", 0);
    QarListValQarBaseUnknown_var candidates{width, input};
    root->Append(factory->CreateFormula("", "", "", width, &candidates, "Sizes.CellAsReal(1, 1)", root, QarZeb::True));
    EXPECT_EQ(width->Show(), "12");

    document.SaveAndReopen();
    const QarIDesignTable_var table = document.Relations()[1];
    const QarIZebModelSheet_var sheet = table->Sheet();
    // Row 2 of the sheet is the formula's row 1. The formula takes the 13 after the table has been
    // told and the document updated.
    sheet->WriteRow({"13"}, 2);
    table->ManageSheetModifications(QarZeb::False);
    document.Get().Update();
    EXPECT_EQ(document.Find("Width")->Show(), "13");
    EXPECT_EQ(QarIZebFeature_var(sheet)->GetType()->Name(), "DTModelSheetType");
}

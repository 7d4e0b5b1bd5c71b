/*
 * Checks sheets whose workbook is read, written, created and edited by Excel or Lotus 1-2-3. No
 * such program runs: a RecordedProgram answers in its place, with tables of the objects that calls
 * return, the values of cells, and calls that are to fail. It notes each call, and TakeCalls hands
 * over those since the last time, so tests compare the conversation as well as the cells. Messages
 * to the user and waiting times are collected likewise. The workbook file itself only has to exist
 * and have a date, since its cells come from the recording.
 */
#include "EnvironmentVariable.h"
#include "LockedFolder.h"
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIParmRestore.h"
#include "QarIZebRelationFactory.h"
#include "QarOleLink.h"
#include "QarParmDictionary.h"
#include "QarRecord.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "QarUserStop.h"
#include "RecordedProgram.h"
#include "TestSheet.h"

// Sheets whose workbook another program reads and writes.

namespace
{
// Collects what is shown, and doesn't wait.
struct Shown : QarUserHandler {
    // Registers itself as the one who shows messages for as long as it lives; the destructor takes
    // that back, so that no pointer to a dead object stays.
    Shown() { Set(this); }
    ~Shown() override { Set(nullptr); }
    // Each question is answered with yes. The line break after each text is why the expected
    // messages below end with one.
    int Show(const QarShown& shown) override
    {
        texts += shown.text + "\n";
        return Yes;
    }
    // Adds up the time instead of spending it, so a test can check how long the code would have
    // waited.
    void Sleep(int milliseconds) override { slept += milliseconds; }

    QarUnicodeString texts;
    int slept = 0;
};

// Counts notifications and ignores what they carry.
struct Listener : QarEventSubscriber {
    void OnChange(const char*, void*, QarNotification*, void*, int) { ++calls; }
    int calls = 0;
};

// A program that reads workbooks is recorded, and a file stands for a workbook of it.
class WorkbookSheet : public testing::Test, protected TestFolder
{
  protected:
    QarIZebOleSheet_var Make(const QarUnicodeString& path)
    {
        // The content doesn't matter, but there has to be a file for the sheet to refer to.
        WriteFile(path, "1");
        const QarIZebOleSheet_var sheet =
            QarIZebRelationFactory_var(document.Get().Containers().front())->CreateSheet(path, 0);
        // As a child of the literals root the sheet is saved with the document and can be found
        // there after reopening.
        if (sheet) document.Get().GetLiteralsRoot()->Append(sheet);
        return sheet;
    }

    // Since the last look.
    QarUnicodeString TakeShown()
    {
        // What has been put off until the program is idle belongs to the texts too.
        application.Idle();
        return std::exchange(shown.texts, {});
    }

    // Being first, it is there before the application and the document and goes after them, so
    // messages from their start and end are caught as well.
    Shown shown;
    QarApplication application;
    KnownDocument document;
};

class ExcelSheet : public WorkbookSheet
{
  protected:
    ExcelSheet()
    {
        // A key is an object and the number of a call, the value is the object that the call
        // returns. A name with '#' gets the arguments appended: call 170 of "sheets" with 1 gives
        // "sheet 1", and with 1,2 the cells give "cell 1 2". A table may leave such arguments out
        // of its keys, as "cell 241" does.
        excel.objects = {{"application 572", "workbooks"}, {"workbooks 181", "workbook"}, {"workbooks 682", "workbook"},
                         {"workbook 485", "sheets"},       {"sheets 170", "sheet#"},      {"sheets 181", "sheet"},
                         {"sheet 238", "cells"},           {"cells 170", "cell#"},        {"cells 241", "columns"},
                         {"cell 241", "columns"},          {"columns 246", "columns"}};
        sheet = Make(path);
    }
    void SetText(int line, int cell, const char* text) { excel.values[Cell(line, cell) + " 138"] = text; }
    // Takes what a write has put into the cell, which is kept apart from the text that a reading
    // gets from SetText.
    std::string Written(int line, int cell)
    {
        QarUnicodeString text;
        ReadVariant(*excel.values[Cell(line, cell) + " 261"], text);
        return text.CastToCharPtr();
    }
    static std::string Cell(int line, int cell) { return "cell " + std::to_string(line) + " " + std::to_string(cell); }
    QarUnicodeString Read()
    {
        EXPECT_TRUE(sheet->UpdateLocalCopy(0, 0));
        return CellsOf(*sheet);
    }
    void Reopen(const std::filesystem::path& file)
    {
        // The sheet belongs to the document that is about to be closed, so it is let go first.
        sheet = NULL_var;
        document.Reopen(file.c_str());
        QarListValQarISpecObject_var sheets;
        document.Get().GetLiteralsRoot()->GetDirectChildren(QarIZebSheet::ClassName(), sheets);
        ASSERT_EQ(sheets.Size(), 1);
        sheet = sheets[1];
    }

    // Declared before the sheet, the program is registered when the constructor makes the sheet
    // and still there when the sheet goes.
    RecordedProgram excel{"Excel.Application", "application"};
    const QarUnicodeString path = Path("sizes.xlsx");
    QarIZebOleSheet_var sheet;
};
} // namespace

TEST_F(ExcelSheet, IsReadInOneConversation)
{
    // The line break in a heading is read as a space, while the one in "10\n" stays. A truth value
    // loses its spaces and capitals.
    SetText(1, 1, "Width\n(mm)");
    SetText(1, 2, "Open");
    SetText(2, 1, "10\n");
    SetText(2, 2, " TRUE ");
    EXPECT_EQ(Read(), "Width (mm);Open/10\n;true");
    const std::string calls = excel.TakeCalls();
    EXPECT_TRUE(calls.starts_with("application 1212(false)\napplication 382(false)\napplication 347(false)\n"
                                  "application 572\nworkbooks 682(" +
                                  std::string(path.CastToCharPtr()) +
                                  ",-,true,-,-,-,-,-,-,-,-,-,-)\nworkbook 485\nsheets 170(1)\nsheet 1 238\n"
                                  "cells 410(11)\ncells 241\ncolumns 237\ncells 170(1,1)\ncell 1 1 138\n"))
        << calls;
    // The third row is empty, and both of its cells are asked before the reading stops there. Then
    // the workbook is closed without saving and the program is ended.
    EXPECT_TRUE(calls.ends_with("cell 3 2 138\nworkbook 277(false,-,-)\napplication 302\n")) << calls;

    SetText(2, 1, "20");
    EXPECT_EQ(Read(), "Width (mm);Open/10\n;true") << "the file hasn't changed";
    EXPECT_EQ(excel.TakeCalls(), "");
    // Another worksheet makes the sheet read again although the file has the same date. The
    // recorded cells don't depend on the worksheet, so the changed 20 turns up.
    sheet->SetSheetIndex(3);
    EXPECT_EQ(Read(), "Width (mm);Open/20;true");
    EXPECT_NE(excel.TakeCalls().find("columns 237\n"), std::string::npos) << "the columns fit each time";
    // An index below 1 becomes 1.
    sheet->SetSheetIndex(-3);
    EXPECT_EQ(sheet->GetSheetIndex(), 1);
}

TEST_F(ExcelSheet, TheUserCanStopAReadingWhichClosesTheWorkbook)
{
    SetText(1, 1, "Width");
    SetText(2, 1, "10");
    // The wish to stop is there before the reading begins, which then leaves by an exception. Even
    // so the last calls have to be those that close the workbook and end the program, or it would
    // keep running unseen.
    QarUserStop::Ask();
    EXPECT_THROW(sheet->UpdateLocalCopy(0, 0), QarError::ThrowSmartPtr);
    // Takes the wish away again, without which the next reading would be stopped too.
    EXPECT_TRUE(QarUserStop::TakeBack());
    EXPECT_TRUE(excel.TakeCalls().ends_with("workbook 277(false,-,-)\napplication 302\n"));
    EXPECT_EQ(Read(), "Width/10");
}

TEST_F(ExcelSheet, CellsThatDontFitAreReadByTheirValue)
{
    // The columns can't be widened, so the text shown in a narrow cell is of no use and the value
    // 12.5 has to be taken. The failure isn't worth a message.
    excel.failing = {"columns 237"};
    SetText(1, 1, "Width");
    SetText(2, 1, "");
    excel.values["cell 2 1 269"] = true;
    excel.values["cell 2 1 6"] = 12.5;
    EXPECT_EQ(Read(), "Width/12.5");
    EXPECT_EQ(TakeShown(), "");
}

TEST_F(ExcelSheet, NumbersThatAreShownWithAUnitOrZerosAreReadInFullWithoutThem)
{
    // The plain text is the full value, not the rounded one that is shown: 10.5 cm stands for
    // 10.547. A unit from the format is added only where it suits the type asked for, so a length
    // gets "10.547 cm" but nothing from kg. Parentheses mean a negative number. Read as a text,
    // 00042 keeps its zeros, though as a number it is 42. If the cell holds a text itself, nothing
    // is taken off or added.
    const struct {
        const char *shown, *format;
        any value;
        const char *text, *asLength, *asText;
    } cases[] = {
        {"10.5 cm", "0.0\" cm\"", 10.547, "10.547", "10.547 cm", "10.547"},
        {"(1,010.5 cm)", "0.0\" cm\";(#,##0.0\" cm\")", -1010.5, "-1010.5", "-1010.5 cm", "-1010.5"},
        {"2.0 kg", "0.0\" kg\"", 2.0, "2", "2", "2"},
        {"00042", "00000", 42.0, "42", "42", "00042"},
        {"00042", "00000", "00042", "00042", "00042", "00042"},
        {"10.5 cm", "0.0\" cm\"", "10.5 cm", "10.5 cm", "10.5 cm", "10.5 cm"},
        {"15%", "0%", 0.1547, "0.1547", "0.1547", "0.1547"},
    };
    SetText(1, 1, "Width");
    // Row 1 is the heading, so the first case stands in row 2. The row is raised in the last
    // statement of the loop that uses it.
    for (int row = 2; const auto& each : cases) {
        SetText(row, 1, each.shown);
        excel.values[Cell(row, 1) + " 193"] = each.format;
        excel.values[Cell(row++, 1) + " 6"] = each.value;
    }
    Read();
    auto& cells = *QarCast<QarZebSheet>(sheet->GetImpl());
    for (int row = 2; const auto& each : cases) {
        EXPECT_EQ(cells.Cell(row, 1), each.text);
        EXPECT_EQ(cells.CellAs(QarParmDictionary::LengthType, row, 1), each.asLength);
        EXPECT_EQ(cells.CellAs(QarParmDictionary::RealType, row, 1), each.text);
        EXPECT_EQ(cells.CellAs(QarParmDictionary::StringType, row++, 1), each.asText);
    }
}

TEST_F(ExcelSheet, AnotherFormatOfAColumnCountsWithTheNextReading)
{
    SetText(1, 1, "Width");
    excel.values[Cell(2, 1) + " 6"] = 10.5;
    for (const int index : {1, 2}) {
        // The format is given for the whole column this time. The second round changes the index,
        // which forces a reading, and the unit must not be left over from the first.
        const std::string unit = index == 1 ? " cm" : " mm";
        SetText(2, 1, ("10.5" + unit).c_str());
        excel.values["columns 193"] = ("0.0\"" + unit + "\"").c_str();
        sheet->SetSheetIndex(index);
        Read();
        auto& cells = *QarCast<QarZebSheet>(sheet->GetImpl());
        EXPECT_EQ(cells.CellAs(QarParmDictionary::LengthType, 2, 1), ("10.5" + unit).c_str());
    }
}

TEST_F(ExcelSheet, ADocumentKeepsWhatFormatsAddToItsCells)
{
    SetText(1, 1, "Width");
    for (const int row : {2, 3}) {
        SetText(row, 1, "10.5 cm");
        excel.values[Cell(row, 1) + " 193"] = "0.0\" cm\"";
        excel.values[Cell(row, 1) + " 6"] = 10.5;
    }
    Read();
    // Only with a copy in the document can the cells be there after the workbook is removed below.
    sheet->SetCopyMode(QarZeb::True);
    const QarUnicodeString saved = Path("known.part");
    QarDocumentServices::SaveAs(&document.Get(), saved);
    sheet = NULL_var;
    std::filesystem::remove(path.CastToCharPtr());
    document.Reopen(saved);

    QarListValQarISpecObject_var sheets;
    document.Get().GetLiteralsRoot()->GetDirectChildren(QarIZebSheet::ClassName(), sheets);
    ASSERT_EQ(sheets.Size(), 1);
    auto& cells = *QarCast<QarZebSheet>(QarIZebSheet_var(sheets[1])->GetImpl());
    EXPECT_EQ(cells.CellAs(QarParmDictionary::LengthType, 2, 1), "10.5 cm");
    // Row 2 gets another text, so the unit of its former content no longer applies. Row 3 has the
    // same 10.5 as before and keeps its cm.
    EXPECT_EQ(cells.SetSheetCopy({"Width", "11", "10.5"}), S_OK);
    EXPECT_EQ(cells.CellAs(QarParmDictionary::LengthType, 2, 1), "11") << "it is another cell";
    EXPECT_EQ(cells.CellAs(QarParmDictionary::LengthType, 3, 1), "10.5 cm");
}

TEST_F(ExcelSheet, WritesWhatReadsBackAsTheSameText)
{
    // Together with the equals sign the formula has 256 characters, one more than the longest text
    // that is written with the text format here. It gets a leading apostrophe instead.
    const std::string letters(255, 'x'), formula = "=" + letters, quoted = "'" + formula;
    // A text goes in as a number if that number is shown the same way: "3,5" becomes 3.5, and so
    // does "-2000" stay a number. "1,50" would lose its zero, "-2e3" its exponent and
    // "0.30000000000000004" its last digits, so these are kept as texts by the text format. The
    // space behind "true" and "false" is dropped again when they are read.
    const struct {
        const char* value;
        const char* written;
        bool isTextFormat;
    } cases[] = {
        {"True", "true ", true},
        {" false ", "false ", true},
        {"3,5", "3.5", false},
        {"-2e3", "-2e3", true},
        {"-2000", "-2000", false},
        {"1e-05", "1e-05", false},
        {"0.30000000000000004", "0.30000000000000004", true},
        {"1,50", "1,50", true},
        {"12E4", "12E4", true},
        {"400600000000000000000", "400600000000000000000", true},
        {"3,5mm", "3.5mm", false},
        {"=A1", "=A1", true},
        {"", "", false},
        {letters.c_str(), letters.c_str(), true},
        {formula.c_str(), quoted.c_str(), false},
    };
    for (const auto& row : cases) {
        // Without a format from the case before, an entry afterwards shows that this write has set
        // one.
        excel.values.erase("cell 5 2 193");
        EXPECT_TRUE(sheet->SetCell(5, 2, row.value, QarZeb::True, QarZeb::True)) << row.value;
        EXPECT_EQ(Written(5, 2), row.written);
        EXPECT_EQ(excel.values.contains("cell 5 2 193"), row.isTextFormat) << row.value;
    }
}

TEST_F(ExcelSheet, ATextStaysOneAndANumberCanBeComputedWithWhateverFormatTheCellHad)
{
    const std::string letters(300, 'x'), quoted = "'" + letters;
    const QarIZebType_var text = QarParmDictionary::StringType, number = QarParmDictionary::RealType, unknown;
    // The type decides, not the look of the value: "12" as a text gets the format "@", while a
    // number in a cell with "@" or a date format gets "General", or it couldn't be computed or
    // would be shown as a day. A format that suits, as "0.00", stays. 300 letters get an
    // apostrophe unless the cell has the text format already. With an unknown type the format is
    // left alone.
    const struct {
        QarIZebType_var type;
        const char *format, *value, *written, *newFormat;
    } cases[] = {
        {text, "General", "12", "12", "@"},
        {text, "General", "True", "True", "@"},
        {text, "General", letters.c_str(), quoted.c_str(), "General"},
        {text, "@", letters.c_str(), letters.c_str(), "@"},
        {text, "@", "3,5", "3,5", "@"},
        {number, "@", "3,5", "3.5", "General"},
        {number, "0.00", "1e+15", "1e+15", "0.00"},
        {number, "d/m/yyyy", "12", "12", "General"},
        {unknown, "@", "3,5", "3,5", "@"},
    };
    for (const auto& row : cases) {
        excel.values["cell 5 2 193"] = row.format;
        auto* implementation = QarCast<QarZebSheet>(sheet->GetImpl());
        EXPECT_TRUE(implementation->SetTypedCell(5, 2, row.value, row.type, QarZeb::True, QarZeb::True));
        EXPECT_EQ(Written(5, 2), row.written);
        QarUnicodeString format;
        ReadVariant(*excel.values["cell 5 2 193"], format);
        EXPECT_EQ(format, row.newFormat) << row.value;
    }
}

TEST_F(ExcelSheet, ASeriesOfWritesEndsClosedAndWatchedWhateverFails)
{
    // The date differs from each earlier one because the static counter goes on over all cases. If
    // the file is watched, the notification comes once the clock has been moved on and the
    // application is idle.
    const auto isWatched = [&] {
        const auto listener = QarMake<Listener>();
        listener->AddCallback(sheet->GetCallbackCommand(), sheet->GetFileDateChangedNotification(),
                              &Listener::OnChange);
        static int date = 1000000;
        SetFileDate(path, ++date);
        application.Advance(20000);
        application.Idle();
        return listener->calls != 0;
    };
    // After a failure the remaining writes of the series fail too: if the second cell can't be
    // written, only the first counts. A failed saving is noticed by the last write, so 2 count.
    // Trouble in closing comes after the saving, so all 3 count, though there is a message. A
    // workbook that can only be read loses the last write without a message.
    const struct {
        const char* failing;
        int written; // cells, until it fails
        const char* shown;
        bool isReadOnly = false;
    } cases[] = {
        {"", 3, ""},
        {"workbooks 682", 0, "It is broken.\n"},
        {"cell 1 2 261", 1, "It is broken.\n"},
        {"workbook 283", 2, "The workbook can't be saved. It is broken.\n"},
        {"", 2, "", true},
        {"workbook 277", 3, "It is broken.\n"},
        {"application 302", 3, ""},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.failing);
        excel.failing = {row.failing};
        excel.values["workbook 296"] = row.isReadOnly;
        int written = 0;
        // Three writes make one series: column 1 opens the workbook, column 3 saves and closes it.
        for (int column = 1; column <= 3; ++column)
            written += sheet->SetCell(1, column, "x", column == 1, column == 3) != QarZeb::False;
        EXPECT_EQ(written, row.written);
        EXPECT_EQ(TakeShown(), row.shown);
        const std::string calls = excel.TakeCalls();
        EXPECT_TRUE(calls.ends_with("application 302\n")) << calls;
        // Saving is tried only if the first two writes went well and the workbook may be written.
        EXPECT_EQ(calls.find("workbook 283") != calls.npos, written >= 2 && !row.isReadOnly) << calls;
        EXPECT_FALSE(QarErrorScope::IsAnyOpen());
        EXPECT_TRUE(LockedFolder(folder).isLocked) << "others may write there again";
        EXPECT_TRUE(isWatched());
    }
}

TEST_F(ExcelSheet, ColumnsFitWhenAWorkbookIsSaved)
{
    for (int column : {1, 2}) SetText(1, column, "Name"), SetText(2, column, "1");
    Read();
    const auto save = [&](int mode) {
        sheet->SetAutoFormatMode(mode);
        // Drops the calls made so far, so that those below come from this one write.
        excel.TakeCalls();
        EXPECT_TRUE(sheet->SetCell(2, 1, "3", QarZeb::True, QarZeb::True));
        const std::string calls = excel.TakeCalls();
        // Starts with the question whether the workbook is read-only, which comes after the cell
        // is written. What follows up to call 283 is done just before saving.
        return calls.substr(calls.find("workbook 296"));
    };
    // Each heading leads to its column, which is fitted before the next heading is asked for.
    const std::string fit = "cell 1 1 241\ncolumns 246\ncolumns 237\nsheet 1 238\ncells 170(1,2)\ncell 1 2 241\n";
    EXPECT_NE(save(3).find(fit), std::string::npos);
    // In this mode saving follows at once, with no columns fitted in between.
    EXPECT_TRUE(save(2).starts_with("workbook 296\nworkbook 283\n"));
}

TEST_F(ExcelSheet, NewWorkbooksHaveTheirKindAndEnoughWorksheets)
{
    // A format is passed where the ending needs one: .xls gets it from version 12.0 but not from
    // 11.0, and the ending is compared without regard to capitals. "-" stands for an argument that
    // is left out.
    const struct {
        const char *file, *version, *format;
    } cases[] = {
        {"new.XLS", "12.0", "56"},
        {"new.xls", "11.0", "-"},
        {"new.xlsm", "16.0", "52"},
        {"new.xlsx", "16.0", "-"},
    };
    // The new workbook starts with one worksheet and gets two more, as the expected calls show, so
    // that the third can be chosen.
    sheet->SetSheetIndex(3);
    for (const auto& [file, version, format] : cases) {
        excel.values["application 392"] = version;
        const QarUnicodeString created = Path(file);
        // The recorded program saves nothing, so the file it would have made is put there
        // beforehand.
        WriteFile(created, "");
        EXPECT_TRUE(sheet->CreateSourceFile(created));
        EXPECT_EQ(excel.TakeCalls(), "application 1212(false)\napplication 382(false)\napplication 347(false)\n"
                                     "application 572\napplication 993(1)\nworkbooks 181(-)\nworkbook 485\n"
                                     "sheets 181(-,-,2,-)\nsheets 170(3)\napplication 392\nsheet 3 284(" +
                                         std::string(created.CastToCharPtr()) + "," + format +
                                         ",-,-,false,false,false,-,-)\napplication 302\n");
    }
    EXPECT_FALSE(sheet->CreateSourceFile(Path("new.csv")));
    EXPECT_EQ(excel.TakeCalls(), "");
    // Here the file doesn't appear, and the creation gives up after 5 seconds. As the sum is
    // exactly 5000, the cases before didn't wait at all.
    EXPECT_FALSE(sheet->CreateSourceFile(Path("never written.xlsx")));
    EXPECT_EQ(shown.slept, 5000);
    excel.failing = {"sheet 3 284"};
    EXPECT_FALSE(sheet->CreateSourceFile(Path("new.xlsx")));
    EXPECT_EQ(TakeShown(), "The workbook can't be created. It is broken.\n");
    EXPECT_TRUE(excel.TakeCalls().ends_with("application 302\n"));
}

TEST_F(ExcelSheet, AMovedDocumentFindsTheWorkbookBesideIt)
{
    namespace fs = std::filesystem;
    const fs::path moved = folder / "moved";
    // Saved beside the workbook. After both have moved, nothing is left at the old path, and the
    // workbook has to be looked for next to the document.
    QarDocumentServices::SaveAs(&document.Get(), Path("known.part"));
    fs::create_directory(moved);
    for (const char* name : {"known.part", "sizes.xlsx"}) fs::rename(folder / name, moved / name);
    Reopen(moved / "known.part");
    EXPECT_EQ(sheet->GetSourceFilePath(), (moved / "sizes.xlsx").c_str());
}

TEST_F(ExcelSheet, ADocumentStaysWithTheWorkbookThatWasPutBesideIt)
{
    namespace fs = std::filesystem;
    const fs::path former = folder / "sizes.xlsx", other = folder / "other", beside = other / "sizes.xlsx",
                   file = other / "known.part";
    fs::create_directory(other);
    QarDocumentServices::SaveAs(&document.Get(), file.c_str());
    // With the workbook gone and none beside the document, the sheet still names the former path.
    fs::rename(former, folder / "away");
    Reopen(file);
    EXPECT_EQ(sheet->GetSourceFilePath(), former.c_str());
    // A workbook of the same name now stands beside the document and is taken at once, without
    // reopening.
    fs::copy(folder / "away", beside);
    EXPECT_EQ(sheet->GetSourceFilePath(), beside.c_str());
    // Both workbooks exist now. After saving and reopening, the one beside the document still has
    // to win over the former one.
    fs::rename(folder / "away", former);
    QarDocumentServices::Save(&document.Get());
    Reopen(file);
    EXPECT_EQ(sheet->GetSourceFilePath(), beside.c_str());
}

TEST_F(ExcelSheet, AnotherWorkbookTakesThePlaceOfTheFormer)
{
    // Kept to see whether the link is replaced: refused files and the path it already has must
    // leave the same object in place.
    const QarISpecObject_var former = sheet->GetOleSource();
    for (const char* name : {"missing.xlsx", "sizes.csv", "sizes.123"}) {
        if (std::string_view(name) != "missing.xlsx") WriteFile(Path(name), "");
        EXPECT_FALSE(sheet->ChangeSourceFile(Path(name))) << name;
    }
    EXPECT_TRUE(sheet->ChangeSourceFile(path));
    EXPECT_EQ(sheet->GetOleSource(), former);
    // The last ending decides, in capitals too, so ".123" in the middle doesn't make it a workbook
    // of Lotus.
    const QarUnicodeString other = Path("bracket.123.XLSX");
    WriteFile(other, "");
    EXPECT_TRUE(sheet->ChangeSourceFile(other));
    EXPECT_EQ(sheet->GetSourceFilePath(), other);
    // With a workbook in place, setting another path this way changes nothing, while an empty one
    // takes the source away.
    sheet->SetSourceFilePath(path);
    EXPECT_EQ(sheet->GetSourceFilePath(), other);
    sheet->SetSourceFilePath("");
    EXPECT_EQ(sheet->GetSourceFilePath(), "");
    EXPECT_EQ(sheet->GetSourceStatus(), QarIZebSheet::SourceNoPath);
}

namespace
{
// A link to a workbook that can be edited in a window.
class EditedWorkbook : public virtual QarIOleInsertedObject
{
    QAR_CLASS(EditedWorkbook, QarBaseUnknown, QarIOleInsertedObject)
  public:
    // Static, as the test has no hold on the object that the link is extended by. Connecting twice
    // without a disconnect would show as 2.
    static inline int connected = 0;

    HRESULT Edit() override { return S_OK; }
    void Connect() override { ++connected; }
    void Disconnect() override { --connected; }
};
QAR_EXTENSION(EditedWorkbook, "EditedWorkbook");
} // namespace

TEST_F(ExcelSheet, TellsOfAWorkbookThatWasChangedAndClosedInItsEditor)
{
    const QarISpecObject_var link =
        QarStartUps::Declare("EditedWorkbook", "QarOleSite")->Instanciate("", document.Get().Containers().front());
    QarSpecObject::Of(link)->SetString(QarSpecObject::Of(link)->GetKey("path"), path);
    EXPECT_EQ(sheet->LaunchEditor(), E_FAIL) << "nobody sees it";
    const QarApplicationFrame frame;
    EXPECT_TRUE(FAILED(sheet->LaunchEditor())) << "the program has no window";
    // From now on the sheet edits through this link, which can be opened in a window, and no
    // longer through the recorded program.
    sheet->SetOleSource(link);

    const auto listener = QarMake<Listener>();
    listener->AddCallback(sheet->GetCallbackCommand(), sheet->GetOleModifyAndCloseNotification(), &Listener::OnChange);
    const auto send = [&](const char* event) { link->GetCallbackManager()->DispatchCallbacks(event); };
    // Both kinds take turns, so each also follows the other. An unchanged workbook leaves the link
    // connected after closing, and the next launch must not connect it a second time.
    for (const bool isChanged : {false, true, false, true}) {
        EXPECT_EQ(sheet->LaunchEditor(), S_OK);
        EXPECT_EQ(QarZebSheet::DuringSheetEdition_, 1);
        EXPECT_EQ(EditedWorkbook::connected, 1);
        if (isChanged) send(QarIContentObjectEvents_var(link)->GetModifiedNotification());
        send(QarIContentObjectEvents_var(link)->GetCloseNotification());
        EXPECT_EQ(QarZebSheet::DuringSheetEdition_, 0);
        EXPECT_EQ(EditedWorkbook::connected, !isChanged);
        // The notification comes when the application is idle, and the second round shows that it
        // comes just once.
        application.Idle();
        application.Idle();
        EXPECT_EQ(std::exchange(listener->calls, 0), isChanged);
    }
    sheet->LaunchEditor();
    send(QarIContentObjectEvents_var(link)->GetModifiedNotification());
    send(QarIContentObjectEvents_var(link)->GetCloseNotification());
    // The sheet is removed between the closing and the idle time, so the notification that is
    // still due must be dropped and not sent for a dead sheet.
    LifeCycleObject_var(sheet)->remove(0);
    application.Idle();
    EXPECT_EQ(listener->calls, 0) << "the sheet is gone";
}

namespace
{
class LotusSheet : public WorkbookSheet
{
  protected:
    LotusSheet()
    {
        lotus.objects = {{"new 1009200", "application"}, {"application 1001501", "document"},
                         {"document 1007c27", "sheets"}, {"sheets 100ad02", "sheet#"},
                         {"sheet 118170d", "cells"},     {"cells 1301d01", "beyond#"},
                         {"beyond 1301d00", "cell#"},    {"new 1140501", "sheet"}};
        sheet = Make(path);
    }

    RecordedProgram lotus{"Lotus123.Workbook.98", "new"};
    const QarUnicodeString path = Path("sizes.123");
    QarIZebOleSheet_var sheet;
};
} // namespace

TEST_F(LotusSheet, IsReadAndWritten)
{
    // Unlike with Excel, the line break in the heading and the capitals of TRUE are kept.
    lotus.values["cell 0 0 0 1181410"] = "Width\n(mm)";
    lotus.values["cell 1 0 0 1181410"] = "TRUE";
    sheet->SetSheetIndex(3);
    lotus.TakeCalls();
    EXPECT_TRUE(sheet->UpdateLocalCopy(0, 0));
    EXPECT_EQ(CellsOf(*sheet), "Width\n(mm)/TRUE");
    const std::string calls = lotus.TakeCalls();
    EXPECT_TRUE(calls.starts_with("new 1009200\napplication 1001501(" + std::string(path.CastToCharPtr()) +
                                  ",,1-2-3 Workbook (123;WK*),,false,true,true)\nnew 100a900(false)\n"
                                  "document 1007c27\nsheets 100ad02(2)\nsheet 2 1181707\nsheet 2 118170d\n"
                                  "cells 1301d01(2,2,0)\nbeyond 2 2 0 1301d00(0,0,0)\ncell 0 0 0 1181410\n"))
        << calls;
    EXPECT_TRUE(calls.ends_with("document 100a900(false)\napplication 1006103(true)\n")) << calls;

    sheet->SetOrientation(0);
    // First nothing fails, then two calls of the conversation do. The write has to say so, but the
    // program is ended in each case and nothing is shown.
    for (const char* failing : {"", "document 1007d03", "cell 4 1 0 118140f"}) {
        lotus.failing = {failing};
        EXPECT_EQ(sheet->SetCell(2, 5, "=x", QarZeb::True, QarZeb::True), *failing ? QarZeb::False : QarZeb::True);
        EXPECT_TRUE(lotus.TakeCalls().ends_with("application 1006103(true)\n")) << failing;
    }
    // "=x" arrives as a string.
    EXPECT_EQ(lotus.values["cell 4 1 0 118140f"]->vt, VT_BSTR);
    EXPECT_EQ(TakeShown(), "");
}

TEST_F(LotusSheet, TakesFilesThatAreNamedLikeOne)
{
    std::filesystem::create_directory(folder / "old.123");
    // What counts is a last ending of exactly ".123" behind a name. A folder called so, the same
    // letters further in front, or a file name that is nothing but the ending don't do.
    for (const char* name : {"old.123/sizes", "bracket.123.xlsx", "sizes.123.bak", "sizes.12", ".123"}) {
        WriteFile(Path(name), "");
        EXPECT_FALSE(sheet->ChangeSourceFile(Path(name))) << name;
    }
    WriteFile(Path("new.sizes.123"), "");
    EXPECT_TRUE(sheet->ChangeSourceFile(Path("new.sizes.123")));
}

TEST_F(LotusSheet, NewWorkbooksHaveEnoughWorksheets)
{
    sheet->SetSheetIndex(3);
    lotus.TakeCalls();
    EXPECT_TRUE(sheet->CreateSourceFile(path));
    // Two worksheets are added after the first, which makes the three that the index needs.
    EXPECT_EQ(lotus.TakeCalls(), "new 1140501($After,2,1)\nnew 1007d04(" + std::string(path.CastToCharPtr()) +
                                     ",,Lotus 1-2-3 9 Workbook (123),false,,false)\nnew 1009200\nnew 100a900(false)\n");
    // Names that don't fit are refused before the program is called at all.
    EXPECT_FALSE(sheet->CreateSourceFile(".123"));
    EXPECT_FALSE(sheet->CreateSourceFile(Path("sizes.12")));
    EXPECT_EQ(lotus.TakeCalls(), "");
}

TEST(WorkbookPrograms, CountAsThereWhileTheyAreInstalled)
{
    // The program counts as installed as long as the returned object lives. What it would start is
    // empty, which is enough since these questions only ask whether it is there.
    const auto program = [](int version) {
        return QarAutomationServer("Excel.Application", version, [] { return QarBaseDispatch_var(); });
    };
    EXPECT_FALSE(QarZebSheet::IsExcelAvailable() || QarZebSheet::IsExcelXMLAvailable());
    {
        // Version 11 is an Excel but can't handle the XML workbooks, for which 12 is needed. At
        // the end of the block it is gone again.
        const QarAutomationServer old = program(11);
        EXPECT_TRUE(QarZebSheet::IsExcelAvailable() && !QarZebSheet::IsExcelXMLAvailable());
    }
    const QarAutomationServer current = program(12);
    EXPECT_TRUE(QarZebSheet::IsExcelXMLAvailable());
    EXPECT_FALSE(QarZebSheet::IsLotusAvailable());
    QarRecord record;
    // Replaying a record doesn't change the answer.
    record.SetState(QarRecord::Replay);
    EXPECT_TRUE(QarZebSheet::IsExcelXMLAvailable());
    // It is enough that the variable exists; its value is empty here.
    const EnvironmentVariable variable("JUXDT_NO_XMLFILE", "");
    EXPECT_FALSE(QarZebSheet::IsExcelXMLAvailable());
}

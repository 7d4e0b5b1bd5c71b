/*
 * Checks how a sheet drives Excel: which calls it makes to read a workbook, how texts of cells are
 * converted in both directions, and how a series of writes ends when a call fails. The ExcelSheet
 * fixture scripts a RecordedProgram: objects names what a call returns, values holds what calls
 * give or are told, failing lists the calls that break. TakeCalls hands out the calls made since
 * it was last asked, so each check sees its own part only.
 */
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarCallbackManager.h"
#include "QarErrorScope.h"
#include "QarIParmRestore.h"
#include "QarIZebRelationFactory.h"
#include "QarOleLink.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "RecordedProgram.h"
#include "TestSheet.h"

// Sheets whose workbook another program reads and writes.

namespace
{
// Collects what is shown, and doesn't wait.
struct Shown : QarUserHandler {
    Shown() { Set(this); }
    // Afterwards no handler is set, whatever was there before.
    ~Shown() override { Set(nullptr); }
    int Show(const QarShown& shown) override
    {
        texts += shown.text + "\n";
        return Yes;
    }
    void Sleep(int milliseconds) override { slept += milliseconds; }

    QarUnicodeString texts;
    int slept = 0;
};

// A program that reads workbooks is recorded, and a file stands for a workbook of it.
class WorkbookSheet : public testing::Test, protected TestFolder
{
  protected:
    // The content of the file doesn't matter, since the cells come from the recording. The sheet
    // joins the document only if the factory has made one.
    QarIZebOleSheet_var Make(const QarUnicodeString& path)
    {
        WriteFile(path, "1");
        const QarIZebOleSheet_var sheet =
            QarIZebRelationFactory_var(document.Get().Containers().front())->CreateSheet(path, 0);
        if (sheet) document.Get().GetLiteralsRoot()->Append(sheet);
        return sheet;
    }

    // Declared before the document, so that it collects messages from the document's opening until
    // after its end.
    Shown shown;
    KnownDocument document;
};

class ExcelSheet : public WorkbookSheet
{
  protected:
    ExcelSheet()
    {
        // A "#" gives way to the arguments: "sheets 170" called with 1 returns "sheet 1", and
        // "cells 170" called with 1 and 2 returns "cell 1 2".
        excel.objects = {{"application 572", "workbooks"}, {"workbooks 181", "workbook"}, {"workbooks 682", "workbook"},
                         {"workbook 485", "sheets"},       {"sheets 170", "sheet#"},      {"sheets 181", "sheet"}};
        // Both sheets share the same cells, so a change of the sheet index alone still finds the
        // same texts.
        for (const char* sheet : {"sheet 1", "sheet 3"}) excel.objects[std::string(sheet) + " 238"] = "cells";
        excel.objects["cells 170"] = "cell#";
        excel.objects["cells 241"] = "columns";
        sheet = Make(path);
    }
    void SetText(int line, int cell, const char* text) { excel.values[Cell(line, cell) + " 138"] = text; }
    std::string Written(int line, int cell)
    {
        QarUnicodeString text;
        ReadVariant(*excel.values[Cell(line, cell) + " 261"], text);
        return text.CastToCharPtr();
    }
    static std::string Cell(int line, int cell) { return "cell " + std::to_string(line) + " " + std::to_string(cell); }
    // Gives the cells as one text, with ";" between columns and "/" between rows.
    QarUnicodeString Read()
    {
        EXPECT_TRUE(sheet->UpdateLocalCopy(0, 0));
        return CellsOf(*sheet);
    }

    RecordedProgram excel{"Excel.Application", "application"};
    const QarUnicodeString path = Path("sizes.xlsx");
    QarIZebOleSheet_var sheet;
};
} // namespace

TEST_F(ExcelSheet, IsReadInOneConversation)
{
    // In the heading the line break becomes a space, while the one in "10\n" below stays as it is.
    // " TRUE " comes back trimmed and in small letters.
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
                                  "cells 241\ncolumns 237\ncells 170(1,1)\ncell 1 1 138\n"))
        << calls;
    // Row 3 has no text, so reading ends there; then the workbook is closed and the program left.
    EXPECT_TRUE(calls.ends_with("cell 3 2 138\nworkbook 277(false,-,-)\napplication 302\n")) << calls;

    // Only the recording changes here, not the file, so the next reading makes no call and gives
    // the old text. Another sheet index makes it read again.
    SetText(2, 1, "20");
    EXPECT_EQ(Read(), "Width (mm);Open/10\n;true") << "the file hasn't changed";
    EXPECT_EQ(excel.TakeCalls(), "");
    sheet->SetSheetIndex(3);
    EXPECT_EQ(Read(), "Width (mm);Open/20;true");
    sheet->SetSheetIndex(-3);
    EXPECT_EQ(sheet->GetSheetIndex(), 1);
}

TEST_F(ExcelSheet, CellsThatDontFitAreReadByTheirValue)
{
    // The text of the cell is empty here, and the number 12.5 is read in its place. The failing
    // call must not lead to a message.
    excel.failing = {"columns 237"};
    SetText(1, 1, "Width");
    SetText(2, 1, "");
    excel.values["cell 2 1 269"] = true;
    excel.values["cell 2 1 6"] = 12.5;
    EXPECT_EQ(Read(), "Width/12.5");
    EXPECT_EQ(shown.texts, "");
}

TEST_F(ExcelSheet, WritesWhatReadsBackAsTheSameText)
{
    // Without the "=" there are 255 characters, with it 256. The shorter text is written in text
    // format, the longer one with an apostrophe in front, by which Excel takes it for text.
    const std::string letters(255, 'x'), formula = "=" + letters, quoted = "'" + formula;
    const struct {
        const char* value;
        const char* written;
        bool isTextFormat;
    } cases[] = {
        {"True", "true ", true},
        {" false ", "false ", true},
        {"3,5", "3.5", false},
        {"-2e3", "-2e3", false},
        {"3,5mm", "3.5mm", false},
        {"=A1", "=A1", true},
        {"", "", false},
        {letters.c_str(), letters.c_str(), true},
        {formula.c_str(), quoted.c_str(), false},
    };
    for (const auto& row : cases) {
        // Otherwise the format set for an earlier row would still be found.
        excel.values.erase("cell 5 2 193");
        // The last two arguments mark the first and the last write of a series, so this call is a
        // series of its own.
        EXPECT_TRUE(sheet->SetCell(5, 2, row.value, QarZeb::True, QarZeb::True)) << row.value;
        EXPECT_EQ(Written(5, 2), row.written);
        EXPECT_EQ(excel.values.contains("cell 5 2 193"), row.isTextFormat) << row.value;
    }
}

TEST_F(ExcelSheet, ASeriesOfWritesEndsClosedAndWatchedWhateverFails)
{
    QarApplication application;
    const auto isWatched = [&] {
        struct Listener : QarEventSubscriber {
            void OnChange(const char*, void*, QarNotification*, void*, int) { isTold = true; }
            bool isTold = false;
        };
        const auto listener = QarMake<Listener>();
        listener->AddCallback(sheet->GetCallbackCommand(), sheet->GetFileDateChangedNotification(),
                              &Listener::OnChange);
        // Static, so that each call sets a date that the file hasn't had before.
        static int date = 1000000;
        SetFileDate(path, ++date);
        application.Advance(20000);
        application.Idle();
        return listener->isTold;
    };
    const struct {
        const char* failing;
        int written; // cells, until it fails
        const char* shown;
        bool isReadOnly = false;
    } cases[] = {
        {"", 3, ""},
        {"workbooks 682", 0, "It is broken."},
        {"cell 1 2 261", 1, "It is broken."},
        {"workbook 283", 2, "The workbook can't be saved. It is broken."},
        {"", 2, "", true},
        {"workbook 277", 3, "It is broken."},
        {"application 302", 3, ""},
    };
    for (const auto& row : cases) {
        // An empty entry stands for a case in which no call is meant to fail.
        SCOPED_TRACE(row.failing);
        excel.failing = {row.failing};
        excel.values["workbook 296"] = row.isReadOnly;
        int written = 0;
        for (int column = 1; column <= 3; ++column)
            written += sheet->SetCell(1, column, "x", column == 1, column == 3) != QarZeb::False;
        EXPECT_EQ(written, row.written);
        application.Idle();
        EXPECT_TRUE(shown.texts.SearchSubString(row.shown) >= 0 || shown.texts == row.shown)
            << shown.texts.CastToCharPtr();
        shown.texts = {};
        const std::string calls = excel.TakeCalls();
        EXPECT_TRUE(calls.ends_with("application 302\n")) << calls;
        // Saving belongs to the last write. It is tried only when the first two cells were written
        // and the workbook isn't read-only, so a failure at the second cell, with one written,
        // expects none.
        EXPECT_EQ(calls.find("workbook 283") != calls.npos, written >= 2 && !row.isReadOnly) << calls;
        EXPECT_FALSE(QarErrorScope::IsAnyOpen());
        EXPECT_TRUE(isWatched());
    }
}

/*
 * Drives design tables by calling their methods by name, as scripts do, on files written into a
 * temporary folder. The fixture holds a document, makes it the current one of an editor and
 * registers a program for workbooks, so both text files and workbooks can be read. Write makes the
 * file, Create has the collection of relations build a table from it, and Call returns status and
 * value for the test to compare. One test runs a real script, and another leaves out the fixture
 * to see what happens without a spreadsheet program.
 */
#include "AutoInit.h"
#include "KnownTable.h"
#include "QarError.h"
#include "QarFrmEditor.h"
#include "QarIContainer.h"
#include "QarIExecLogEnv.h"
#include "QarJournalItem.h"
#include "QarJuxServices.h"
#include "QarScriptCode.h"
#include "QarosDesignTable.h"
#include "QarosRelations.h"
#include "ShownBoxes.h"
#include "ShownValue.h"
#include "TestButton.h"
#include "TestSheet.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

// Design tables as scripts make and change them.

namespace
{
using Rows = std::vector<std::vector<any>>;

// The status is kept beside the value because many tests expect a failure and then have no value
// to look at.
struct Answer {
    HRESULT status;
    any value;
};

// Properties are called like methods here: a getter by its plain name, a setter with "put_" in
// front.
Answer Call(const any& object, const char* name, const std::vector<any>& arguments = {})
{
    std::vector<VARIANT> values;
    // Copies only the VARIANT structures. Strings and objects inside still belong to the
    // arguments, which the caller keeps alive until the call is over.
    for (const any& argument : arguments) values.push_back(*argument);
    Answer answer;
    answer.status =
        object->pdispVal->InvokeByName(name, DISPATCH_METHOD, values.data(), std::ssize(values), answer.value.Out());
    return answer;
}

// The folder is a base class, so it exists before the members are made and outlasts them. Files
// that the document or the program still use are thus not taken away too early.
class TableAutomation : public testing::Test, protected TestFolder
{
  protected:
    // The script asks for Qaros.CurrentDocument, which needs an editor that has this document.
    TableAutomation() { editor.SetDocument(&document.Get()); }

    // The ending decides the format: ".txt" gives lines with tabs between the cells, everything
    // else a workbook with one sheet. An existing file of that name is replaced, which the tests
    // use to change a table from outside.
    void Write(const char* name, const Rows& rows)
    {
        const QarUnicodeString path = Path(name);
        if (std::string_view(name).ends_with(".txt")) {
            std::string text;
            for (const std::vector<any>& row : rows) {
                for (const any& cell : row) {
                    QarUnicodeString written;
                    ReadVariant(*cell, written);
                    // Compares addresses and not values, so that only the first cell goes without
                    // a tab, even if a later one holds the same value.
                    text += (&cell == &row.front() ? "" : "\t") + std::string(written.CastToCharPtr());
                }
                text += "\n";
            }
            return WriteFile(path, text);
        }
        WorkbookFile workbook(1);
        for (int row = 0; row < std::ssize(rows); ++row)
            for (int column = 0; column < std::ssize(rows[row]); ++column)
                workbook.SetValue(1, {row + 1, column + 1}, rows[row][column]);
        workbook.SaveAs(path.CastToCharPtr(), false);
    }

    // Drops the status. Tests that expect the creation to fail use Call directly.
    any Create(const QarUnicodeString& path, const char* creator = "CreateDesignTable")
    {
        return Call(Relations(), creator, {"Sizes", "", false, path}).value;
    }
    any Relations() { return QarJuxServices::GetRelationsCollection(document.Get().GetLiteralsRoot(), 1); }

    // Declared ahead of the document, so the program is registered before a table can need it and
    // stays so until the document has gone.
    const QarAutomationServer program = QarRegisterWorkbookProgram();
    KnownDocument document;
    QarFrmEditor editor;
};
} // namespace

class TableScript : public TableAutomation, public testing::WithParamInterface<const char*>
{
};

// The parameter is the file name, so text files and workbooks must give the same three messages.
TEST_P(TableScript, BindsChoosesAppendsAndFollowsTheFile)
{
    // The second row gives 20 mm, shown as 0.02, and load 2. While the table is off, width becomes
    // 7.5mm and is appended with load 2 as row 3. Choosing 1 first makes the return to 3 a real
    // change. Cell (4, 1) is that third row, because the titles are row 1.
    const QarScriptCode script(R"(
Sub main (file)
  Set parameters = Qaros.CurrentDocument.Parameters
  Set width = parameters.CreateDimension("Width", "LENGTH", 1)
  Set load = parameters.CreateReal("Load", 1)
  Set sizes = Qaros.CurrentDocument.Relations.CreateDesignTable("", "of the box", False, file)
  sizes.AddColumnAssociation width, "Width"
  sizes.AddColumnAssociation load, "Load"
  sizes.CurrentConfiguration = 2
  MsgBox sizes.Name & ": " & width.Value & " " & load.Value

  sizes.Deactivate
  width.Value = "7.5mm"
  sizes.AddConfigurationRow
  sizes.Activate
  sizes.CurrentConfiguration = 1
  sizes.CurrentConfiguration = sizes.ConfigurationCount
  MsgBox sizes.GetCellText(1, 1) & " " & sizes.GetCellText(4, 1) & ": " & width.Value & " " & load.Value

  Others.Write
  sizes.SynchronizeSheet
  MsgBox sizes.CurrentConfiguration & " of " & sizes.ConfigurationCount & ": " & width.Value & " " & load.Value
End Sub
)");
    const ShownBoxes user;
    Write(GetParam(), {{"Width (mm)", "Note", "Load"}, {10, "small", 1}, {20, "big", 2}});
    // The script calls Others.Write to run this. The new file has its columns swapped and lacks
    // "Note", so the associations must follow the titles and not the positions. Row 3 stays chosen
    // and now gives 30 mm and load 3.
    const auto others = QarMake<TestButton>([&] {
        Write(GetParam(), {{"Load", "Width (mm)"}, {1, 10}, {2, 20}, {3, 30}, {4, 40}});
    });
    const any arguments[] = {Path(GetParam())};
    script.Run(*script.Main(), arguments, {{"Qaros", QarTake(AutoInit::GetApplication())}, {"Others", others}});
    EXPECT_STREQ(user.text.CastToCharPtr(), "Information||Design table.1: 0.02 2"
                                            "Information||Width 7.5mm: 0.0075 2"
                                            "Information||3 of 4: 0.03 3");
}

INSTANTIATE_TEST_SUITE_P(, TableScript, testing::Values("sizes.txt", "sizes.xlsx"));

TEST(TableAutomationWithoutProgram, TellsWhyItTakesNoWorkbook)
{
    const TestFolder folder;
    KnownDocument document;
    // Does without the fixture, since that would register the program whose absence is tested.
    const any relations = QarJuxServices::GetRelationsCollection(document.Get().GetLiteralsRoot(), 1);
    WorkbookFile(1).SaveAs(folder.Path("there.xlsx").CastToCharPtr(), false);
    // The reason must be the same whether the file exists or not: the lack of a program is what
    // counts, and not the file.
    for (const char* name : {"there.xlsx", "missing.xlsx"}) {
        EXPECT_TRUE(FAILED(Call(relations, "CreateDesignTable", {"Sizes", "", false, folder.Path(name)}).status));
        const std::string reason = QarTake(QarError::QarGetLastError(E_FAIL))->GetNLSMessage().CastToCharPtr();
        EXPECT_NE(reason.find("no spreadsheet program"), reason.npos) << reason;
    }
}

TEST_F(TableAutomation, RowsAndColumnsCountFromOneInBothOrientations)
{
    Write("vertical.txt", {{"Width (mm)", "Note"}, {10, "a"}, {20, "b"}});
    // The same table turned round: the titles are in the first column and each further column is a
    // configuration.
    Write("horizontal.txt", {{"Width (mm)", 10, 20}, {"Note", "a", "b"}});
    // Positions are the same for both orientations: row 1 holds the titles and row 3 is the second
    // configuration. The unit moves from the title to the cell, so "Width (mm)" and 10 are read as
    // "Width" and "10mm". Row 0, column 0 and whatever lies past the end are errors.
    const struct {
        int row, column;
        const char* text; // null: there is none
    } cells[] = {{1, 1, "Width"}, {1, 2, "Note"},  {2, 1, "10mm"},  {3, 2, "b"},
                 {0, 1, nullptr}, {1, 0, nullptr}, {4, 1, nullptr}, {1, 3, nullptr}};
    for (const any& table :
         {Create(Path("vertical.txt")), Create(Path("horizontal.txt"), "CreateHorizontalDesignTable")}) {
        // The titles are not counted, so three rows in the file make two configurations.
        EXPECT_EQ(Shown(Call(table, "ConfigurationCount").value), "short 2");
        EXPECT_EQ(Shown(Call(table, "ColumnCount").value), "short 2");
        for (const auto& [row, column, text] : cells) {
            SCOPED_TRACE(testing::PrintToString(std::pair(row, column)));
            const Answer cell = Call(table, "GetCellText", {row, column});
            EXPECT_EQ(cell.status, text ? S_OK : E_FAIL);
            if (text) {
                EXPECT_EQ(Shown(cell.value), std::string("text ") + text);
            }
        }
    }
}

TEST_F(TableAutomation, ANumberThatScriptsCanNotHaveIsAnError)
{
    std::string text = "Width\n";
    // Scripts get the number as a 16-bit integer, which ends at 32767, so this is one row too
    // many.
    for (int row = 1; row <= 32768; ++row) text += "1\n";
    WriteFile(Path("long.txt"), text);
    const any table = Create(Path("long.txt"));
    EXPECT_EQ(Call(table, "ConfigurationCount").status, E_FAIL);
    // The interface behind the script takes the row without complaint; only reading it back
    // through automation fails. Row 32767 still fits and works both ways.
    EXPECT_EQ(QarIDesignTable_var(table->pdispVal)->SetCurrentConfiguration(32768), QarIDesignTable::DTNoError);
    EXPECT_EQ(Call(table, "CurrentConfiguration").status, E_FAIL);
    EXPECT_EQ(Call(table, "put_CurrentConfiguration", {32767}).status, S_OK);
    EXPECT_EQ(Shown(Call(table, "CurrentConfiguration").value), "short 32767");
}

TEST_F(TableAutomation, AFileThatCanNotBeUsedLeavesNothingBehind)
{
    // Counts the features of the document's first container, which is where a creation given up
    // halfway would leave something.
    const auto count = [&] {
        QarListValQarBaseUnknown_var features;
        document.Get().Containers().front()->ListMembers(QarISpecObject::ClassName(), features);
        return features.Size();
    };
    WriteFile(Path("damaged.xlsx"), "no workbook");
    std::filesystem::create_directory(folder / "folder");
    Create(Path("first.txt")); // which makes the set of relations, too
    // Counted after a first table, because the set made along with it stays and would otherwise
    // look like a remnant.
    const int features = count();
    // A folder that does not exist, for both formats, then content that is no workbook, an ending
    // that is not known, a folder in place of a file, and no path at all.
    for (const QarUnicodeString& path : {Path("missing/sizes.txt"), Path("missing/sizes.xlsx"), Path("damaged.xlsx"),
                                         Path("sizes.123"), Path("folder"), QarUnicodeString()}) {
        EXPECT_EQ(Call(Relations(), "CreateDesignTable", {"Sizes", "", true, path}).status, E_FAIL)
            << path.CastToCharPtr();
        EXPECT_EQ(count(), features) << path.CastToCharPtr();
    }
    QarDelete(QarBaseUnknown_var(Create(Path("new.xlsx"))->pdispVal));
    EXPECT_EQ(count(), features) << "the link of a workbook goes with it";
}

TEST_F(TableAutomation, TheJournalHasWhatWasChanged)
{
    Write("sizes.txt", {{"Width (mm)", "Note"}, {10, "a"}, {20, "b"}});
    Write("others.txt", {{"Width (mm)"}, {30}});
    // Made before the log is switched on, so that the journal starts with the table.
    const any width = QarosParameter_var(document.AddLength("Width", 0.001));
    const any relations = Relations();

    QarIExecLogEnv::SetActive(1);
    const any table = Call(relations, "CreateDesignTable", {"", "", false, Path("sizes.txt")}).value;
    // The defaults describe a call that works and is written down. Failed calls must leave no
    // entry, and neither does SynchronizeSheet, although it succeeds. The order matters: row 3 is
    // refused while there are only two rows, and "Width" can be taken away only after it was
    // associated.
    const struct {
        const char* operation;
        std::vector<any> arguments;
        HRESULT status = S_OK;
        bool changes = true;
    } calls[] = {
        {"AddColumnAssociation", {width, "Note"}, E_FAIL, false},
        {"AddColumnAssociation", {width, "Width"}},
        {"AddColumnAssociation", {width, "Width"}, E_FAIL, false},
        {"put_CurrentConfiguration", {2}},
        {"put_CurrentConfiguration", {3}, E_FAIL, false},
        {"AddConfigurationRow", {}},
        {"SynchronizeSheet", {}, S_OK, false},
        {"put_SheetCopyMode", {true}},
        {"put_SheetFilePath", {Path("missing.txt")}, E_FAIL, false},
        {"put_SheetFilePath", {Path("others.txt")}},
        {"RemoveColumnAssociation", {"Note"}, E_FAIL, false},
        {"RemoveColumnAssociation", {"Width"}},
    };
    // The table was created with an empty name, and the journal is expected to have the one it was
    // given.
    std::string changes = "CreateDesignTable Design table.1 ";
    for (const auto& [operation, arguments, status, isChange] : calls) {
        EXPECT_EQ(Call(table, operation, arguments).status, status) << operation;
        if (isChange) changes += operation + std::string(" ");
    }
    QarIExecLogEnv::SetActive(0);

    std::string journal;
    for (const QarBaseUnknown_var& each : QarIExecLogEnv::GetItems()) {
        const QarJournalItem& item = *QarCast<QarJournalItem>(each->GetImpl(0));
        journal += item.method + " ";
        // Of the calls here only the creation returns an object, so only its entry adds the name
        // to the text.
        if (item.returnedNumber)
            journal += std::get<QarUnicodeString>(item.arguments.at(1)).CastToCharPtr() + std::string(" ");
    }
    EXPECT_EQ(journal, changes);
    // True is -1 in automation. The path is that of the change that worked, so the refused one has
    // left no trace.
    EXPECT_EQ(Shown(Call(table, "SheetCopyMode").value), "short -1");
    EXPECT_EQ(Shown(Call(table, "SheetFilePath").value), Shown(Path("others.txt")));
}

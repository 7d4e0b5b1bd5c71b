/*
 * Checks that the attributes of a design table and of its sheet can be read, written, undone and
 * saved when they are addressed by name. The fixture writes the same four rows to text files and
 * to the first sheet of workbooks, and Make builds a table over one of them or over cells kept in
 * the document itself. That table's columns drive the parameters Width and Load, so a test sees
 * the effect of a write both in the attributes and in these parameters. Changes are grouped into
 * undo steps, and a test has to close a step before it calls Undo or Redo. A table is removed
 * before Table() is used for a later one, since Table() goes by position.
 */
#include "OwnProcess.h"
#include "QarDocumentServices.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIValue.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDesignTable.h"
#include "QarZebValueServices.h"
#include "TestSheet.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

// Design tables and their sheets, as texts and scripts read and write them: by the names of their attributes.

namespace
{
// A header and three configurations, which makes 4 rows and 2 columns, as RowsNb counts the header
// too. Configuration 2 is the third row, so it gives Width 20mm and Load 2.
constexpr const char* cells = "Width (mm)\tLoad\n10\t1\n20\t2\n30\t3\n";

QarIZebParmFactory_var Values() { return QarParmDictionary::GetVolatileFactory(); }
QarIValue_var Value(int number) { return Values()->CreateInteger("", number); }
QarIValue_var Value(const QarUnicodeString& text) { return Values()->CreateString("", text); }

QarIValue_var Get(const QarIInstance_var& object, const char* attribute)
{
    return QarTake(object->GetValue(attribute));
}
std::string Read(const QarIInstance_var& object, const char* attribute)
{
    const QarIValue_var value = Get(object, attribute);
    // An attribute without a value becomes the text "null", so it can be compared like the others,
    // for example the SheetIndex of a text sheet.
    return value ? value->Show().CastToCharPtr() : "null";
}
bool Write(const QarIInstance_var& object, const char* attribute, const QarIValue_var& value)
{
    return SUCCEEDED(object->SetValue(attribute, value));
}

// Gives the attributes in a fixed order, on which the literal list in the last test of the fixture
// relies.
std::vector<std::string> All(const QarIInstance_var& sheet)
{
    std::vector<std::string> values;
    for (const char* name :
         {"FilePath", "RowsNb", "ColumnsNb", "SheetCopy", "VerticalColumns", "SheetIndex", "CopyMode"})
        values.push_back(Read(sheet, name));
    return values;
}

// The folder is a base class, so it exists before the members and before the constructor writes
// files into it.
class SheetAttribute : public testing::Test, protected TestFolder
{
  protected:
    // Text and Workbook tables read a file, while the cells of a Model table belong to the
    // document and have no path.
    enum Kind { Text, Workbook, Model };

    SheetAttribute()
    {
        WriteFile(Path("sizes.txt"), cells);
        WriteFile(Path("other.txt"), cells);
        WorkbookFile workbook(2);
        const any rows[][2] = {{"Width (mm)", "Load"}, {10, 1}, {20, 2}, {30, 3}};
        // The array counts from 0 and the workbook from 1, so rows[1][0], the 10, goes to row 2,
        // column 1.
        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 2; ++column) workbook.SetValue(1, {row + 1, column + 1}, rows[row][column]);
        // The second sheet has just one cell. It exists so that SheetIndex can be set to 2, and
        // one test fills it with other rows.
        workbook.SetValue(2, {1, 1}, "Width (mm)");
        workbook.SaveAs(Path("sizes.xlsx").CastToCharPtr(), false);
        // Copied after the workbook was saved, so both files start with the same cells and a
        // change of path alone changes no value.
        std::filesystem::copy_file(folder / "sizes.xlsx", folder / "other.xlsx");
    }

    // Creates a table, puts it below the root, fills it if it has no file, and links its columns
    // to the document's parameters by name. "Width (mm)" finds Width because the unit in brackets
    // isn't part of the name.
    QarIDesignTable_var Make(Kind kind)
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarUnicodeString path = kind == Text ? Path("sizes.txt") : kind == Workbook ? Path("sizes.xlsx") : "";
        const QarIDesignTable_var table = factory->CreateDesignTable("", "", path, 1, kind == Model);
        document.Get().GetLiteralsRoot()->Append(table);
        // The conversion gives null for a sheet that reads a file, so rows are put by hand into a
        // Model sheet alone.
        if (const QarIZebModelSheet_var sheet = table->Sheet()) {
            for (const QarListValQarUnicodeString& row :
                 {QarListValQarUnicodeString{"Width (mm)", "Load"}, {"10", "1"}, {"20", "2"}, {"30", "3"}})
                sheet->PutRow(row, 0);
            // The table was created before these rows were there, so it has to take them up before
            // its columns can be matched with parameters.
            table->ManageSheetModifications(QarZeb::False);
        }
        const QarListValQarBaseUnknown_var parameters = document.Parameters();
        table->AutomaticAssociations(document.Get().GetLiteralsRoot(), NULL_var, &parameters);
        // Ends the step that holds the set-up. Otherwise the first Undo of a test would take back
        // the new table along with the change under test.
        document.Get().CloseUndoStep();
        return table;
    }
    // After this, tests fetch the table with Table() and parameters by name, as the handles they
    // took earlier belong to the document before it was reopened.
    void SaveAndReopen()
    {
        QarDocumentServices::SaveAs(&document.Get(), Path("known.part"));
        document.Reopen(Path("known.part"));
    }
    // Goes by position, so another relation that was left in the document earlier can be found in
    // place of the wanted table.
    QarIDesignTable_var Table() { return document.Relations()[1]; }

    // Members are set up in this order and destroyed in reverse, so the workbook program is there
    // before the document and outlasts it.
    const QarAutomationServer program = QarRegisterWorkbookProgram();
    KnownDocument document;
    const QarIZebParm_var width = document.AddLength("Width", 0.001), load = document.AddReal("Load", 1);
};
} // namespace

// Writes one attribute after another to the same sheet, takes each change back and redoes it, then
// compares all attributes with those of the reopened document.
TEST_F(SheetAttribute, IsWrittenUndoneAndSaved)
{
    struct Change {
        const char* attribute;
        QarIValue_var value;
        // The texts that Read gives before and after the write.
        std::string former, now;
    };
    // The order matters, as each change starts from the result of the one before. RowsNb goes to
    // 2, yet SheetCopy still reads all four rows. The new text is then cut to the two columns
    // there are, so "lost" is dropped, and its last row gets a line end. ColumnsNb comes after
    // that, since with one column the 7 would be cut off too.
    const std::vector<Change> editing = {{"RowsNb", Value(2), "4", "2"},
                                         {"SheetCopy", Value("Width\t\n\t7\tlost"), cells, "Width\t\n\t7\n"},
                                         {"ColumnsNb", Value(1), "2", "1"},
                                         {"VerticalColumns", Value(0), "1", "0"}};
    // Puts the change of file and the switch to copy mode in front of the edits. A sheet that
    // reads a file refuses RowsNb and SheetCopy until CopyMode is 1, so the edits would fail
    // without it.
    const auto withFile = [&](const char* file, const char* other) {
        const QarUnicodeString path = Path(other);
        std::vector<Change> changes = {{"FilePath", Value(path), Path(file).CastToCharPtr(), path.CastToCharPtr()},
                                       {"CopyMode", Value(1), "0", "1"}};
        changes.insert(changes.end(), editing.begin(), editing.end());
        return changes;
    };
    std::pair<Kind, std::vector<Change>> kinds[] = {
        {Text, withFile("sizes.txt", "other.txt")}, {Workbook, withFile("sizes.xlsx", "other.xlsx")}, {Model, editing}};
    // Added for the workbook alone, as a text sheet has no SheetIndex and refuses one.
    kinds[1].second.push_back({"SheetIndex", Value(2), "1", "2"});
    for (const auto& [kind, changes] : kinds) {
        SCOPED_TRACE(kind);
        QarIZebSheet_var sheet = Make(kind)->Sheet();
        for (const Change& change : changes) {
            SCOPED_TRACE(change.attribute);
            EXPECT_EQ(Read(sheet, change.attribute), change.former);
            EXPECT_TRUE(Write(sheet, change.attribute, change.value));
            EXPECT_EQ(Read(sheet, change.attribute), change.now);
            // Closing the step here limits Undo to this one change. The Redo below leaves the
            // change in place, which the former value of the next one builds on.
            document.Get().CloseUndoStep();
            document.Get().Undo();
            EXPECT_EQ(Read(sheet, change.attribute), change.former);
            document.Get().Redo();
            EXPECT_EQ(Read(sheet, change.attribute), change.now);
        }
        const std::vector<std::string> written = All(sheet);
        SaveAndReopen();
        EXPECT_EQ(All(Table()->Sheet()), written);
        // The next kind needs an empty place, since Table() takes the relation by its position.
        LifeCycleObject_var(Table())->remove(0);
    }
}

// Reads each attribute and writes the same value back, for all kinds of sheet, with and without
// copy mode and in both orientations. Neither the cells nor the undo history may show a trace of
// it.
TEST_F(SheetAttribute, ThatWasReadCanBeWrittenBackAndChangesNothing)
{
    // Both configurations have an empty cell, one in the last column and one in the first, which a
    // text with tabs could easily lose or shift.
    WriteFile(Path("sizes.txt"), "Width (mm)\tLoad\n10\t\n\t2\n");
    WorkbookFile workbook(Path("sizes.xlsx").CastToCharPtr(), false);
    // A line break inside a cell has to survive the way through SheetCopy, where a line break also
    // ends a row.
    workbook.SetValue(1, {3, 2}, "2\n3");
    workbook.Save();
    for (const Kind kind : {Text, Workbook, Model})
        for (const bool isCopied : {false, true})
            for (const int orientation : {1, 0}) {
                SCOPED_TRACE(testing::Message() << kind << isCopied << orientation);
                const QarIDesignTable_var table = Make(kind);
                table->SetCurrentConfiguration(1);
                const QarIZebSheet_var sheet = table->Sheet();
                if (isCopied) sheet->SetCopyMode(QarZeb::True);
                sheet->SetOrientation(orientation);
                // Reads everything once before the step is closed, so that whatever a first read
                // might set belongs to this step and not to the one checked below.
                All(sheet);
                document.Get().CloseUndoStep();
                const QarUnicodeString former = CellsOf(*sheet);
                const auto writeBack = [](const QarIInstance_var& object, std::initializer_list<const char*> names) {
                    for (const char* name : names) {
                        const QarIValue_var value = Get(object, name);
                        // An attribute without a value is passed over, such as SheetIndex on a
                        // text sheet, as there is nothing to write back.
                        EXPECT_TRUE(!value || Write(object, name, value)) << name;
                    }
                };
                writeBack(sheet, {"FilePath", "RowsNb", "ColumnsNb", "SheetCopy", "VerticalColumns", "SheetIndex",
                                  "CopyMode"});
                writeBack(table, {"Associations", "Sheet", "HiddenColumns", "ConfigurationRow"});
                // False means that the step was empty: a write of the same value must not record a
                // change, even if the cells end up equal.
                EXPECT_FALSE(document.Get().CloseUndoStep());
                EXPECT_EQ(CellsOf(*sheet), former);
                LifeCycleObject_var(table)->remove(0);
            }
}

// Tries writes that don't fit the sheet or the attribute. Each has to report failure and leave all
// the attributes as they were, not just the one written.
TEST_F(SheetAttribute, IsRefusedWhereItMeansNothing)
{
    // The refusals have different grounds: cells of a file outside copy mode, a sheet number or an
    // unknown name on a text, a value of the wrong type or none, a path without a file, a path or
    // a way out of copy mode for a sheet that has no file, and row counts that are negative or far
    // too big.
    const struct {
        Kind kind;
        const char* attribute;
        QarIValue_var value;
    } cases[] = {
        {Text, "RowsNb", Value(2)},           {Text, "SheetCopy", Value("a\t")},
        {Text, "SheetIndex", Value(2)},       {Text, "Unknown", Value(2)},
        {Text, "RowsNb", Value("two")},       {Text, "RowsNb", NULL_var},
        {Workbook, "FilePath", Value("no")},  {Model, "FilePath", Value(Path("sizes.txt"))},
        {Model, "CopyMode", Value(0)},        {Model, "RowsNb", Value(-1)},
        {Model, "RowsNb", Value(2000000000)},
    };
    for (const auto& [kind, attribute, value] : cases) {
        const QarIZebSheet_var sheet = Make(kind)->Sheet();
        const std::vector<std::string> former = All(sheet);
        EXPECT_FALSE(Write(sheet, attribute, value)) << kind << attribute;
        EXPECT_EQ(All(sheet), former) << kind << attribute;
        LifeCycleObject_var(Table())->remove(0);
    }
}

// Nobody has asked the sheets before.
TEST_F(SheetAttribute, TellsOfTheCellsThatThereAre)
{
    const std::filesystem::path file = folder / "sizes.txt", away = folder / "away.txt";
    // Gives rows and columns as "4x2", or "nullxnull" when the cells can't be read.
    const auto size = [](const QarIZebSheet_var& sheet) {
        return Read(sheet, "RowsNb") + "x" + Read(sheet, "ColumnsNb");
    };
    const QarIDesignTable_var changed = Make(Text);
    changed->SetCurrentConfiguration(1);
    WriteFile(Path("sizes.txt"), "Width (mm)\n50\n");
    // Two writes in quick succession can carry the same time, so the date is set to make the file
    // count as changed.
    SetFileDate(Path("sizes.txt"), 1);
    // A header and one row are left. Configuration 1 is now 50, and asking the sheet for its size
    // is enough to bring this to the parameter.
    EXPECT_EQ(size(changed->Sheet()), "2x1");
    EXPECT_EQ(width->Show(), "50mm") << "the table follows its sheet";
    LifeCycleObject_var(changed)->remove(0);

    // Both are made while the file is there. The first is asked when the path leads nowhere and
    // still gives the cells it was made with, the second when the path leads to a directory and
    // gives none.
    const QarIDesignTable_var missing = Make(Text), unreadable = Make(Text);
    std::filesystem::rename(file, away);
    EXPECT_EQ(size(missing->Sheet()), "2x1");
    std::filesystem::create_directory(file);
    EXPECT_EQ(size(unreadable->Sheet()), "nullxnull");
    EXPECT_EQ(Read(unreadable->Sheet(), "FilePath"), file) << "else nobody could choose another one";
    std::filesystem::remove(file);
    std::filesystem::rename(away, file);
    // The failed attempt isn't final: once the file is back, the same sheet reads it.
    EXPECT_EQ(size(unreadable->Sheet()), "2x1");
    LifeCycleObject_var(missing)->remove(0);

    // Copy mode puts the cells into the document, so they outlive both the removed file and the
    // reopening.
    EXPECT_TRUE(Write(unreadable->Sheet(), "CopyMode", Value(1)));
    std::filesystem::remove(file);
    SaveAndReopen();
    EXPECT_EQ(size(Table()->Sheet()), "2x1");
    EXPECT_FALSE(Write(Table()->Sheet(), "CopyMode", Value(0))) << "nobody else has the cells";
    // An empty path is accepted where a missing file would be refused, and the copied cells stay.
    EXPECT_TRUE(Write(Table()->Sheet(), "FilePath", Value("")));
    SaveAndReopen();
    EXPECT_EQ(size(Table()->Sheet()), "2x1");

    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    EXPECT_EQ(size(factory->CreateSheet("", 4)), "0x0");
    EXPECT_EQ(size(factory->CreateSheet(Path("other.txt"), 0)), "4x2") << "no table has read it";

    LifeCycleObject_var(Table())->remove(0);
    WriteFile(Path("sizes.txt"), cells);
    // This table stays out of copy mode, so once its file is removed the reopened document has no
    // cells from which a copy could be made.
    Make(Text);
    std::filesystem::remove(file);
    SaveAndReopen();
    EXPECT_FALSE(Write(Table()->Sheet(), "CopyMode", Value(1))) << "there is nothing to copy";
}

// Which file it is, and which sheet of it.
TEST_F(SheetAttribute, LeadsToOtherCells)
{
    // Fills a sheet with five rows in place of four. Configuration 2 is 70 here and 20 in the
    // former cells, and configuration 1 is 11 and not 10, so row count and width both tell which
    // cells are in use.
    const auto edit = [&](const char* file, int sheet) {
        WorkbookFile workbook(Path(file).CastToCharPtr(), false);
        const any rows[][2] = {{"Width (mm)", "Load"}, {11, 1}, {70, 7}, {80, 8}, {90, 9}};
        for (int row = 0; row < 5; ++row)
            for (int column = 0; column < 2; ++column)
                workbook.SetValue(sheet, {row + 1, column + 1}, rows[row][column]);
        workbook.Save();
    };
    edit("other.xlsx", 1);
    // Sheet 1 of this workbook keeps its four rows, so the change of SheetIndex from 1 to 2 leads
    // to other cells within one file.
    edit("sizes.xlsx", 2);
    WriteFile(Path("other.txt"), "Width (mm)\tLoad\n11\t1\n70\t7\n80\t8\n90\t9\n");
    const struct {
        Kind kind;
        const char* attribute;
        // One value that leads to other cells and one that leads nowhere, here an absent file or a
        // sheet number past the two that are filled.
        QarIValue_var other, missing;
    } cases[] = {{Text, "FilePath", Value(Path("other.txt")), Value(Path("none.txt"))},
                 {Workbook, "FilePath", Value(Path("other.xlsx")), Value(Path("none.xlsx"))},
                 {Workbook, "SheetIndex", Value(2), Value(3)}};
    for (const auto& [kind, attribute, other, missing] : cases) {
        SCOPED_TRACE(testing::Message() << kind << attribute);
        const QarIDesignTable_var table = Make(kind);
        const QarIZebSheet_var sheet = table->Sheet();
        const auto state = [&] { return Read(sheet, "RowsNb") + " " + width->Show().CastToCharPtr(); };
        table->SetCurrentConfiguration(2);
        document.Get().CloseUndoStep();
        EXPECT_EQ(state(), "4 20mm");
        // A refused write must not leave the sheet half switched: row count and width both stay.
        EXPECT_FALSE(Write(sheet, attribute, missing));
        EXPECT_EQ(state(), "4 20mm");
        EXPECT_TRUE(Write(sheet, attribute, other));
        EXPECT_EQ(state(), "5 70mm");
        document.Get().CloseUndoStep();
        document.Get().Undo();
        EXPECT_EQ(state(), "4 20mm");
        document.Get().Redo();
        EXPECT_EQ(state(), "5 70mm");
        document.Get().Undo();
        // Choosing another configuration after Undo shows that the cells themselves are back and
        // not just the parameter's value. The other cells would give 11mm.
        table->SetCurrentConfiguration(1);
        EXPECT_EQ(state(), "4 10mm") << "from the former cells";
        LifeCycleObject_var(table)->remove(0);
    }
    // The document needs a place on disk first, because the relative path below is completed with
    // the document's folder.
    QarDocumentServices::SaveAs(&document.Get(), Path("known.part"));
    const QarIZebSheet_var sheet = Make(Text)->Sheet();
    EXPECT_TRUE(Write(sheet, "FilePath", Value("other.txt")));
    EXPECT_EQ(Read(sheet, "FilePath"), Path("other.txt").CastToCharPtr()) << "beside the document";
}

// Writes the configuration, the sheet and the associations of a table, and checks after each
// write, Undo and Redo that the parameters agree with them.
TEST_F(SheetAttribute, OfATableIsWrittenWithItsParameters)
{
    for (const Kind kind : {Text, Model}) {
        const QarIDesignTable_var table = Make(kind);
        // Puts the associated columns, the configuration and both parameters into one text, such
        // as "Width Load 2 20mm 2".
        const auto state = [&] {
            std::string text;
            const QarIList_var columns = Get(table, "Associations")->AsObject();
            // Items of these lists count from 1.
            for (int i = 1; i <= columns->GetSize(); ++i)
                text += QarIValue_var(QarTake(columns->GetItem(i)))->AsString().CastToCharPtr() + std::string(" ");
            return text + Read(table, "ConfigurationRow") + " " + width->Show().CastToCharPtr() + " " +
                   load->Show().CastToCharPtr();
        };
        const auto list = [](std::initializer_list<QarBaseUnknown_var> items) {
            const QarIList_var list = Values()->CreateList("");
            // Index 0 appends, so the items keep the order in which they were given.
            for (const QarBaseUnknown_var& item : items) list->SetItem(0, item);
            return QarIValue_var(list);
        };
        const auto writeAndUndo = [&](const char* attribute, const QarIValue_var& value, const char* expected) {
            SCOPED_TRACE(attribute);
            const std::string former = state();
            EXPECT_TRUE(Write(table, attribute, value));
            EXPECT_EQ(state(), expected);
            document.Get().CloseUndoStep();
            document.Get().Undo();
            EXPECT_EQ(state(), former);
            document.Get().Redo();
            EXPECT_EQ(state(), expected);
        };
        // Done in a step of its own, so that the Undo of the next change leads back to
        // configuration 1.
        EXPECT_TRUE(Write(table, "ConfigurationRow", Value(1)));
        document.Get().CloseUndoStep();
        writeAndUndo("ConfigurationRow", Value(2), "Width Load 2 20mm 2");
        // There are three configurations, so 9 is out of range. The other refusals are a list with
        // an item that is no name, and a plain text where a list or a sheet is needed.
        EXPECT_FALSE(Write(table, "ConfigurationRow", Value(9)));
        EXPECT_FALSE(Write(table, "Associations", list({Value("Load"), table})));
        EXPECT_FALSE(Write(table, "Associations", Value("Load")));
        EXPECT_FALSE(Write(table, "Sheet", Value("Load")));
        EXPECT_EQ(state(), "Width Load 2 20mm 2");
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        WriteFile(Path("new.txt"), "Load\tWidth\n5\t10\n7\t70\n");
        const QarIZebSheet_var sheet = factory->CreateSheet(Path("new.txt"), 0);
        document.Get().CloseUndoStep();
        // The new file has its columns in the other order, and they are still found by name: its
        // second row gives Load 7 and Width 70mm.
        writeAndUndo("Sheet", QarIValue_var(Values()->CreateObjectReference(sheet)), "Width Load 2 70mm 7");
        // The names say which column each parameter takes, in the order of the parameters. Width
        // now takes the column Load and becomes 7mm, and Load takes the column Width and becomes
        // 70.
        writeAndUndo("Associations", list({Value("Load"), Value("Width")}), "Load Width 2 7mm 70");
        LifeCycleObject_var(table)->remove(0);
    }
}

TEST_F(SheetAttribute, OfATableCanNameColumnsBeforeItGetsTheirSheet)
{
    const QarIDesignTable_var table = Make(Text);
    table->SetCurrentConfiguration(2);
    QarZebValueServices::ShowDelayedMessages();
    const QarIList_var names = Values()->CreateList("");
    for (const QarIValue_var& name : {Value("Breadth"), Value("Mass")}) names->SetItem(0, name);
    // The present sheet has neither column, but the names are accepted, so a script can write the
    // associations first and the sheet afterwards.
    EXPECT_TRUE(Write(table, "Associations", QarIValue_var(names)));
    WriteFile(Path("new.txt"), "Mass\tBreadth (mm)\n5\t50\n7\t70\n");
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIZebSheet_var sheet = factory->CreateSheet(Path("new.txt"), 0);
    EXPECT_TRUE(Write(table, "Sheet", QarIValue_var(Values()->CreateObjectReference(sheet))));
    // Width takes Breadth and Load takes Mass, both from the second configuration of the new
    // sheet, although the file has these columns in the other order.
    EXPECT_EQ(width->Show() + " " + load->Show(), "70mm 7");
    for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
        EXPECT_EQ(message.result, 1) << message.text.CastToCharPtr();
}

TEST_F(SheetAttribute, ItsTableKeepsWhatEachColumnDrivesInAnyOrder)
{
    const QarIDesignTable_var table = Make(Text);
    table->SetCurrentConfiguration(2);
    const QarIList_var parameters = Get(table, "Parameters")->AsObject(), reversed = Values()->CreateList("");
    // Runs from the last item down to 1 and appends, which turns the list round.
    for (int i = parameters->GetSize(); i; --i) {
        const QarBaseUnknown_var item = QarTake(parameters->GetItem(i));
        reversed->SetItem(0, item);
    }
    const std::string values = Read(width, "Value") + " " + Read(load, "Value");
    for (int i = 0; i < 2; ++i) {
        // The reversed list goes first and the original second. Unlike the names in Associations,
        // the place of a parameter in this list doesn't decide its column, so Width stays in
        // column 1 both times.
        EXPECT_TRUE(Write(table, "Parameters", QarIValue_var(i ? parameters : reversed)));
        EXPECT_EQ(QarIList_var(Get(table, "Parameters")->AsObject())->GetSize(), 3);
        EXPECT_EQ(table->ConfigurationRow(), 2);
        EXPECT_EQ(table->ParameterColumn(width), 1);
        EXPECT_EQ(Read(width, "Value") + " " + Read(load, "Value"), values);
    }
}

TEST_F(SheetAttribute, DrivesTheParametersOfItsTable)
{
    const QarIDesignTable_var table = Make(Model);
    const QarIZebSheet_var sheet = table->Sheet();
    table->SetCurrentConfiguration(1);
    EXPECT_TRUE(Write(sheet, "RowsNb", Value(2)));
    // The new header swaps the columns and changes the unit. The table finds them again by name,
    // so Width moves to column 2 and 7 cm become 70mm.
    EXPECT_TRUE(Write(sheet, "SheetCopy", Value("Load\tWidth (cm)\n5\t7\n")));
    EXPECT_EQ(Read(width, "Value") + " " + Read(load, "Value"), "70mm 5");
    EXPECT_EQ(table->ParameterColumn(width), 2);
}

// A text that reads a sheet through its table goes on with the sheet that the table has.
TEST_F(SheetAttribute, IsFollowedByRelationsAtTheNextUpdate)
{
    const QarIDesignTable_var table = Make(Text);
    const QarIZebSheet_var sheet = table->Sheet();
    // Wraps an object in a parameter with a name, through which the text of a formula can reach
    // it.
    const auto candidate = [](const QarIZebType_var& type, const char* name, const QarBaseUnknown_var& object) {
        const QarIZebParm_var parameter = Values()->CreateParm(type, name);
        parameter->ValuateObject(object);
        return parameter;
    };
    const QarIZebParm_var inTable = document.AddReal("InTable", 0), inSheet = document.AddReal("InSheet", 0),
                          rows = document.AddReal("Rows", 0);
    // One formula gets the sheet through its table and another holds the sheet directly, and both
    // have to follow when the table gets another sheet.
    QarListValQarBaseUnknown_var candidates{inTable, inSheet, rows,
                                            candidate(QarZebContext::DesignTableType, "Sizes", table),
                                            candidate(QarZebContext::DTSheetType, "Cells", sheet)};
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The rows of CellAsReal start below the header, so (1, 2) is the Load of configuration 1.
    // RowsNb counts the header, hence 1, 1 and 4 at first.
    const std::pair<QarIZebParm_var, const char*> formulas[] = {
        {inTable, "Sizes.Sheet.CellAsReal(1, 2)"}, {inSheet, "Cells.CellAsReal(1, 2)"}, {rows, "Sizes.Sheet.RowsNb"}};
    for (const auto& [output, text] : formulas)
        root->Append(factory->CreateFormula("", "", "", output, &candidates, text, root, QarZeb::True));
    // Updates before it reads, as the formulas take up changes of the sheet then. It finds the
    // parameters by name, so it works on the reopened document too.
    const auto results = [&] {
        document.Get().Update();
        std::string texts;
        for (const char* name : {"InTable", "InSheet", "Rows"})
            texts += document.Find(name)->Show().CastToCharPtr() + std::string(" ");
        return texts;
    };
    EXPECT_EQ(results(), "1 1 4 ");

    WriteFile(Path("sizes.txt"), "Width (mm)\tLoad\n10\t5\n");
    SetFileDate(Path("sizes.txt"), 1);
    table->ManageSheetModifications(QarZeb::False);
    EXPECT_EQ(results(), "5 5 2 ");

    WriteFile(Path("other.txt"), "Width (mm)\tLoad\n10\t6\n11\t7\n");
    const QarIZebSheet_var other = factory->CreateSheet(Path("other.txt"), 0);
    document.Get().CloseUndoStep();
    EXPECT_TRUE(Write(table, "Sheet", QarIValue_var(Values()->CreateObjectReference(other))));
    // The formula that was given the former sheet itself moves to the new one as well, so both
    // read 6.
    EXPECT_EQ(results(), "6 6 3 ");
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(results(), "5 5 2 ");
    document.Get().Redo();
    EXPECT_EQ(results(), "6 6 3 ");

    EXPECT_TRUE(Write(other, "CopyMode", Value(1)));
    EXPECT_TRUE(Write(other, "SheetCopy", Value("Width\tLoad\n1\t8\n2\t9\n")));
    EXPECT_EQ(results(), "8 8 3 ");
    document.Get().CloseUndoStep();
    // Leaving copy mode drops the cells written above and goes back to those of the file. Undo has
    // to bring the written ones back, although the file never had them.
    EXPECT_TRUE(Write(other, "CopyMode", Value(0)));
    EXPECT_EQ(results(), "6 6 3 ") << "as the file has them";
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(results(), "8 8 3 ");

    WriteFile(Path("other.txt"), "Width (mm)\tLoad\n10\t20\n");
    // Undo has left the sheet with its own copy, where the value is 8, and still the cells of the
    // changed file win at opening.
    SaveAndReopen();
    EXPECT_EQ(results(), "20 20 2 ") << "the file has changed before the document was opened";
}

TEST_F(SheetAttribute, AnEmptyPathKeepsTheCellsWhereTheEnvironmentWantsIt)
{
    // The environment belongs to the whole process, so the test runs in one of its own and the
    // variable can't reach other tests. The calling process ends here.
    if (HasRunInOwnProcess()) return;
    setenv("BreakSheetInOVM", "", 1);
    const QarIZebSheet_var sheet = Make(Text)->Sheet();
    EXPECT_TRUE(Write(sheet, "FilePath", Value("")));
    // In the order of All: no path, the former 4 rows and 2 columns with their cells, vertical, no
    // sheet index, and copy mode switched on by the write itself.
    EXPECT_EQ(All(sheet), (std::vector<std::string>{"", "4", "2", cells, "1", "null", "1"}));
}

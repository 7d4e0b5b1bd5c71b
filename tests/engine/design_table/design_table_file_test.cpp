/*
 * Checks how a design table keeps in step with the tab-separated text file behind its sheet. The
 * fixture writes the file, binds the columns to the parameters of a small document, and lets a
 * test change, move or remove the file before the table is told to look again. State condenses
 * bindings and values into one string, so most expectations compare a single text. Many tests go
 * on to undo, redo, save or reopen, because bindings, cells and file date have to agree after
 * these steps too. Tests that loop over cases reuse one document and therefore remove their table
 * at the end of a pass.
 */
#include "KnownReaction.h"
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarDocumentServices.h"
#include "QarFiles.h"
#include "QarIDesignTable.h"
#include "QarISynchronize.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarTime.h"
#include "QarUserHandler.h"
#include "QarUserStop.h"
#include "QarZebContext.h"
#include "QarZebDesignTable.h"
#include "QarZebRelationFactory.h"
#include "QarZebValueServices.h"
#include "TestSettings.h"
#include "TestSheet.h"

// Design tables and the files behind their sheets.

namespace
{
// Answers all questions alike.
class TestUser : public QarUserHandler
{
  public:
    // The handler is registered for the lifetime of this object, so a test that needs answers must
    // keep it in scope.
    TestUser() { Set(this); }
    ~TestUser() override { Set(nullptr); }
    int Show(const QarShown& shown) override
    {
        // Other kinds of box get the same answer but are not noted, so a test can tell whether it
        // was asked a question.
        if (shown.kind == "Question") questions += shown.text + "\n";
        return answer;
    }

    int answer = Yes;
    QarUnicodeString questions;
};

class DesignTableFile : public testing::Test, protected TestFolder
{
  protected:
    DesignTableFile()
    {
        document.AddLength("Width", 0.001);
        document.AddLength("Height", 0.001);
        // Area is twice Width, so the last value in State shows whether a new Width has reached
        // the formulas: 20mm gives 40mm.
        document.AddFormula(document.AddLength("Area", 0), "Width*2");
    }

    void Write(const char* content)
    {
        WriteFile(path, content);
        // The date counts up by one with every call instead of following the clock, since two
        // quick writes could otherwise bear the same date. The first file of a test gets 1000001.
        SetFileDate(path, ++date);
    }

    QarIDesignTable_var Create(const QarUnicodeString& file, int inModel = 0)
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIDesignTable_var table = factory->CreateDesignTable("", "Sizes", file, 1, inModel);
        // A refused table is null and must not reach the document, so tests can check that a
        // failure leaves the relations as they were.
        if (table) document.Get().GetLiteralsRoot()->Append(table);
        return table;
    }

    // Three rows, of which the second is chosen.
    QarIDesignTable_var CreateBound(bool keepsCopy)
    {
        Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n30\t3\tc\n");
        const QarIDesignTable_var table = Create(path);
        table->Sheet()->SetCopyMode(keepsCopy ? QarZeb::True : QarZeb::False);
        const QarListValQarBaseUnknown_var parameters = document.Parameters();
        // Columns are bound to the parameters of the same name. Label has no such parameter and
        // stays a free column.
        table->AutomaticAssociations(document.Get().GetLiteralsRoot(), NULL_var, &parameters);
        table->SetCurrentConfiguration(2);
        // Closes the step, so that a later Undo takes back what the test itself did and not the
        // making of the table.
        document.Get().CloseUndoStep();
        return table;
    }

    QarIDesignTable_var Table()
    {
        // The conversion gives null for relations of another kind, such as the formula of Area.
        // Tests look the table up anew this way after the document was reopened, when a former
        // pointer no longer belongs to it.
        for (const QarIDesignTable_var table : document.Relations())
            if (table) return table;
        return NULL_var;
    }

    void SaveAndReopen()
    {
        QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
        document.Reopen(Path("box.part"));
    }

    // The file is back right after that.
    void ReopenWithoutFile()
    {
        const std::filesystem::path file = path.CastToCharPtr(), moved = folder / "moved.txt";
        QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
        // The file has to be gone before the document opens, so that opening finds nothing to
        // read.
        std::filesystem::rename(file, moved);
        document.Reopen(Path("box.part"));
        std::filesystem::rename(moved, file);
    }

    // Bindings, and the values that they gave.
    std::string State()
    {
        const QarIDesignTable_var table = Table();
        QarUnicodeString state = QarIZebRelation_var(table)->IsActivated() ? "" : "inactive ";
        for (const QarUnicodeString& column : *table->Associations()) {
            // ColumnParameter wants a pointer to a name that it may write to, hence the copy.
            QarUnicodeString name = column;
            const QarIZebParm_var parameter = table->ColumnParameter(0, &name);
            // Column and parameter are both written, because they can differ: "Breadth>Width=21mm"
            // means that the column Breadth sets Width.
            state += column + ">" + parameter->Name() + "=" + parameter->Show() + " ";
        }
        return (state + document.Find("Area")->Show()).CastToCharPtr();
    }

    static std::string TakeMessages()
    {
        QarUnicodeString texts;
        // The texts are gathered first, because showing the messages empties the queue. A call
        // thus returns what was told since the one before.
        for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages()) texts += message.text + "\n";
        QarZebValueServices::ShowDelayedMessages();
        return texts.CastToCharPtr();
    }

    // Path needs the folder of TestFolder, which is ready here because base classes are
    // constructed before members.
    const QarUnicodeString path = Path("sizes.txt");
    int date = 1000000;
    KnownDocument document;
};

TEST_F(DesignTableFile, TablesAreMadeWithAndWithoutSheet)
{
    // An empty file name gives a table without a sheet, unless the last argument asks for one that
    // lives in the model.
    EXPECT_FALSE(Create("")->Sheet());
    const QarIDesignTable_var stored = Create("", 1);
    EXPECT_EQ(stored->Sheet()->GetSourceFormat(), QarIZebSheet::ModelFormat);
    EXPECT_EQ(QarISpecObject_var(stored)->GetDisplayName(), "Design table.2");
    const int relations = document.Relations().Size();
    // The folder does not exist, so no file can be made there either.
    EXPECT_FALSE(Create(Path("missing folder/sizes.txt")));
    Write("A\tA\n1\t2\n");
    EXPECT_FALSE(Create(path)) << "two columns have one name";
    EXPECT_EQ(document.Relations().Size(), relations);
}

TEST_F(DesignTableFile, DecidesByItsOwnEndingWhatKindOfSheetItIs)
{
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The folder has an ending of its own, and yet the .txt of the file has to decide the format.
    std::filesystem::create_directory(folder / "old.123");
    const QarIZebSheet_var sheet = factory->CreateSheet(Path("old.123/sizes.txt"), 0);
    ASSERT_TRUE(sheet) << "an empty file is made";
    EXPECT_EQ(sheet->GetSourceFormat(), QarIZebSheet::TextFormat);
    EXPECT_TRUE(std::filesystem::exists(folder / "old.123" / "sizes.txt"));
    EXPECT_FALSE(factory->CreateSheet("", 0));
    EXPECT_EQ(factory->CreateSheet("", 2)->GetSourceStatus(), QarIZebSheet::SourceNoPath);
}

TEST_F(DesignTableFile, FollowsChangedColumnsAlsoAfterAnUndoAndInASavedDocument)
{
    struct Case {
        const char *change, *content, *state, *more; // a part of what is told besides that the table follows
    };
    // Row 2 is chosen in all cases. A column is found by its name even when it has moved; a
    // renamed one is recognised by its place, so Breadth sets Width to 21mm and Area becomes 42mm.
    // A column that is gone leaves its parameter at the last value, and the free column Label must
    // not be taken for it. The chosen row is kept by number: with a row put before, row 2 holds 10
    // and Area is 20mm.
    const Case cases[] = {
        {"with another value in the chosen row", "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t4\tb\n30\t3\tc\n",
         "Width>Width=20mm Height>Height=4mm 40mm", "chosen configuration have changed"},
        {"with another value in the last row", "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n30\t4\tc\n",
         "Width>Width=20mm Height>Height=2mm 40mm", ""},
        {"renamed", "Breadth (mm)\tHeight (mm)\tLabel\n10\t1\ta\n21\t2\tb\n",
         "Breadth>Width=21mm Height>Height=2mm 42mm", "chosen configuration have changed"},
        {"moved", "Label\tHeight (mm)\tWidth (mm)\na\t1\t10\nb\t4\t22\n", "Width>Width=22mm Height>Height=4mm 44mm",
         "chosen configuration have changed"},
        {"removed", "Height (mm)\tLabel\n1\ta\n5\tb\n", "Height>Height=5mm 40mm", "\"Width\""},
        {"removed before a free column", "Width (mm)\tLabel\n10\t1\n23\t2\n", "Width>Width=23mm 46mm", "\"Height\""},
        {"with other values", "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n24\tbig\tb\n", "Width>Width=24mm 48mm",
         "no longer sets \"Height\": the parameter can't take \"big\", its value in row 3."},
        {"with a row before", "Width (mm)\tHeight (mm)\tLabel\n5\t1\ta\n10\t1\ta\n20\t2\tb\n",
         "Width>Width=10mm Height>Height=1mm 20mm", "chosen configuration have changed"},
        {"without the chosen row", "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n",
         "Width>Width=20mm Height>Height=2mm 40mm", "no longer in the sheet"},
    };
    const QarApplicationFrame frame;
    const std::string follows = "The sheet of the design table \"Design table.1\" has changed. The table follows it.\n";
    const std::string unread = "opened, and not read yet";
    for (const auto& [change, content, state, more] : cases)
        for (const std::string& kind : {std::string(), std::string("with copy"), unread}) {
            SCOPED_TRACE(change + (", " + kind));
            const TestUser user;
            CreateBound(kind == "with copy");
            const std::string former = State();
            ASSERT_EQ(former, "Width>Width=20mm Height>Height=2mm 40mm");
            if (kind == unread) SaveAndReopen();
            // Drops what was told while the table was made, so that the next call returns messages
            // about the change alone.
            TakeMessages();
            Write(content);
            EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoError);
            EXPECT_EQ(State(), state);
            const std::string told = TakeMessages();
            EXPECT_TRUE(told.starts_with(follows)) << told;
            // Where the former cells were never read, the message about the chosen row is not
            // demanded.
            const bool isOfUnreadRow = kind == unread && more == std::string("chosen configuration have changed");
            if (!isOfUnreadRow) {
                // The search starts behind the first sentence. With an empty part the message must
                // be that sentence and nothing else, so a change in row 3 is not reported as one
                // of the chosen row 2.
                EXPECT_TRUE(*more ? told.find(more, follows.size()) != told.npos : told == follows) << told;
            }
            document.Get().CloseUndoStep();

            document.Get().Undo();
            document.Get().Redo();
            // Undo and redo must carry bindings and values together, without reading the file
            // again.
            EXPECT_EQ(State(), state);
            document.Get().Undo();
            EXPECT_EQ(document.Find("Area")->Show(), "40mm");
            // The undo has brought back the old cells while the file still holds the new ones, so
            // the table has to find the difference a second time.
            EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::False), QarIDesignTable::DTNoError);
            EXPECT_EQ(State(), state);
            SaveAndReopen();
            EXPECT_EQ(State(), state);
            LifeCycleObject_var(Table())->remove(0);
            // Removing the table must leave the user's file alone.
            EXPECT_TRUE(std::filesystem::exists(path.CastToCharPtr()));
        }
}

TEST_F(DesignTableFile, APresentRowIsAddedBehindThoseThatOthersHaveJustWritten)
{
    for (const bool keepsCopy : {false, true}) {
        CreateBound(keepsCopy);
        // Write counts the date up again, so the new content bears the date of the old. The table
        // must notice the change all the same, or it would write its row into outdated content.
        --date; // within the same second
        Write("Height (mm)\tWidth (mm)\tLabel\n1\t10\ta\n2\t21\tb\n3\t30\tc\n4\t40\td\n");
        EXPECT_TRUE(Table()->AddRowWithParmValues(1));
        std::string content;
        QarReadFile(path, content);
        // The new row holds the values from before the change, 2 and 20, in the order of the new
        // columns. Label has no parameter, so its cell stays empty.
        EXPECT_EQ(content, "Height (mm)\tWidth (mm)\tLabel\n1\t10\ta\n2\t21\tb\n3\t30\tc\n4\t40\td\n2\t20\t\n");
        // Row 2 is still the chosen one, and it now holds 21.
        EXPECT_EQ(State(), "Width>Width=21mm Height>Height=2mm 42mm");
        Table()->SetCurrentConfiguration(5);
        EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
        EXPECT_NE(TakeMessages().find("has changed"), std::string::npos);
        LifeCycleObject_var(Table())->remove(0);
    }
}

TEST_F(DesignTableFile, ARangeGoesWithTheCellsThatGaveIt)
{
    // Closes an undo step after each change, so that the Undo below takes back exactly one of
    // them.
    const auto follow = [&](const char* content) {
        Write(content);
        QarISynchronize_var(Table())->Synchronize();
        document.Get().CloseUndoStep();
        return State();
    };
    // The range 2 to 9 stands once in the cell of the chosen row, with 3 as its value, and once in
    // the heading. Both must behave alike.
    for (const char* ranged :
         {"Width (mm)\tHeight (mm)\n10\t1\n[2;9]<3>\t2\n", "Width[2;9] (mm)\tHeight (mm)\n3\t1\n3\t2\n"}) {
        const char* plain = "Width (mm)\tHeight (mm)\n10\t1\n20\t2\n";
        CreateBound(false);
        EXPECT_EQ(follow(ranged), "Width>Width=3mm Height>Height=2mm 6mm");
        // 20 lies outside of 2 to 9, so this succeeds only if the range is lifted before the value
        // is set.
        EXPECT_EQ(follow(plain), "Width>Width=20mm Height>Height=2mm 40mm");
        document.Get().Undo();
        EXPECT_EQ(follow(plain), "Width>Width=20mm Height>Height=2mm 40mm");
        EXPECT_EQ(follow(ranged), "Width>Width=3mm Height>Height=2mm 6mm");
        // After reopening, the table must still know that the range came from it, or it could not
        // take it away again.
        SaveAndReopen();
        EXPECT_EQ(follow(plain), "Width>Width=20mm Height>Height=2mm 40mm");
        EXPECT_EQ(follow(ranged), "Width>Width=3mm Height>Height=2mm 6mm");
        const char* renamed = "Breadth (mm)\tHeight (mm)\n10\t1\n20\t2\n";
        EXPECT_EQ(follow(renamed), "Breadth>Width=20mm Height>Height=2mm 40mm");
        follow(ranged);
        LifeCycleObject_var(Table())->remove(0);
        // 60mm lies outside the range too, and is accepted only if the range went with the table.
        document.Find("Width")->Valuate(QarUnicodeString("60mm"));
        EXPECT_EQ(document.Find("Width")->Show(), "60mm") << "the table takes its range along";
    }
}

TEST_F(DesignTableFile, ANewColumnDoesNotHideWhatOthersHaveWritten)
{
    const QarIDesignTable_var table = CreateBound(false);
    Write("Width (mm)\tHeight (mm)\n10\t1\n25\t2\n");
    auto& implementation = *QarCast<QarZebDesignTable>(table->GetImpl());
    // The table has to follow the file before it adds its column. State then shows 25 from the
    // file, and no binding for Area, which its own formula computes.
    EXPECT_EQ(implementation.AddColumnForParameter(document.Find("Area"), document.Get().GetLiteralsRoot()), S_OK);
    EXPECT_EQ(State(), "Width>Width=25mm Height>Height=2mm 50mm");
}

TEST_F(DesignTableFile, ANewColumnDoesNotTakeInWhatStandsBesideTheTable)
{
    const QarIDesignTable_var table = CreateBound(false);
    // An empty column separates the table from the notes. A new column would fill that gap and
    // join the notes to the table, so it is refused and the file stays as it is.
    const std::string content = "Width (mm)\tHeight (mm)\t\tNote\n10\t1\t\tx\n20\t2\t\ty\n";
    Write(content.c_str());
    auto& implementation = *QarCast<QarZebDesignTable>(table->GetImpl());
    EXPECT_NE(implementation.AddColumnForParameter(document.Find("Area"), document.Get().GetLiteralsRoot()), S_OK);
    EXPECT_EQ(ContentOf(path), content);
}

TEST_F(DesignTableFile, ColumnsThatGoTogetherLeaveTheOthersBound)
{
    for (const char* name : {"Depth", "Gauge"}) document.AddLength(name, 0.001);
    Write("Width (mm)\tHeight (mm)\tDepth (mm)\tGauge (mm)\n10\t[1;5]<2>\t3\t4\n");
    const QarIDesignTable_var table = Create(path);
    const QarListValQarBaseUnknown_var parameters = document.Parameters();
    ASSERT_EQ(table->AutomaticAssociations(document.Get().GetLiteralsRoot(), NULL_var, &parameters), 4);
    table->SetCurrentConfiguration(1);
    // Gauge moves from the fourth place to the second, where Height stood. It has to be found by
    // name and not be taken for a renamed Height.
    Write("Width (mm)\tGauge (mm)\n20\t8\n");
    QarISynchronize_var(table)->Synchronize();
    EXPECT_EQ(State(), "Width>Width=20mm Gauge>Gauge=8mm 40mm");
    // 60mm is beyond the range 1 to 5 that the cell of Height had set.
    document.Find("Height")->Valuate(QarUnicodeString("60mm"));
    EXPECT_EQ(document.Find("Height")->Show(), "60mm") << "its range went with the column";
    EXPECT_FALSE(document.Find("Depth")->Relation());
}

TEST_F(DesignTableFile, AColumnThatTheSheetHasLostDrivesNothing)
{
    Write("Width (mm)\tHeight (mm)\n10\t1\n");
    const QarIDesignTable_var table = Create(path);
    // Reading the names makes the table know both columns before one of them disappears.
    ASSERT_EQ(table->ColumnNames()->Size(), 2);
    Write("Width (mm)\n10\n");
    // The sheet is refreshed directly and not through the table, so the table has not been told.
    // Adding a binding must look at the present columns, not at those read earlier.
    ASSERT_TRUE(table->Sheet()->UpdateLocalCopy(0, 0)) << "by another who reads the sheet";
    EXPECT_EQ(table->AddAssociation("Height", document.Find("Height")), QarIDesignTable::DTNoColumn);
    EXPECT_EQ(table->AddAssociation("Width", document.Find("Width")), QarIDesignTable::DTNoError);
}

TEST_F(DesignTableFile, KeepsItsBindingsWhileTheFileCanNotBeRead)
{
    for (const bool keepsCopy : {false, true}) {
        CreateBound(keepsCopy);
        const std::string former = State();
        const std::filesystem::path away = folder / "away";
        std::filesystem::rename(path.CastToCharPtr(), away);
        // A missing file is reported, but it is no reason to give up bindings or values.
        EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoSheet);
        EXPECT_EQ(State(), former);
        Table()->SetCurrentConfiguration(1);
        EXPECT_EQ(State(), "Width>Width=10mm Height>Height=1mm 20mm") << "from the old cells";
        std::filesystem::rename(away, path.CastToCharPtr());
        // An empty file has no columns at all. The bindings must outlast this too, since the next
        // content is followed without binding anew.
        Write("");
        Table()->ManageSheetModifications(QarZeb::True);
        Write("Width (mm)\tHeight (mm)\n11\t1\n");
        EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoError);
        // Row 1 has been chosen above, hence 11mm and twice that for Area.
        EXPECT_EQ(State(), "Width>Width=11mm Height>Height=1mm 22mm");
        LifeCycleObject_var(Table())->remove(0);
    }
}

TEST_F(DesignTableFile, TheFilterTriesTheNewRows)
{
    CreateBound(true);
    Table()->SetConfigurationsFilter(document.AddCheck("Area < 50mm"));
    document.Get().CloseUndoStep();
    const auto rejected = [&] {
        std::string rows;
        // Row numbers are written one after the other, so "14" means rows 1 and 4.
        for (const int row : *Table()->GetInvalidConfigurations(0)) rows += std::to_string(row);
        return rows;
    };
    // The Areas are 20, 40 and 60mm, so row 3 fails the check.
    EXPECT_EQ(rejected(), "3");
    Write("Width (mm)\tHeight (mm)\n40\t1\n20\t2\n22\t2\n70\t2\n");
    Table()->ManageSheetModifications(QarZeb::False);
    document.Get().CloseUndoStep();
    // Now they are 80, 40, 44 and 140mm. Rejected rows belong to the cells, so undo and redo have
    // to change them as well.
    EXPECT_EQ(rejected(), "14");
    document.Get().Undo();
    EXPECT_EQ(rejected(), "3");
    document.Get().Redo();
    EXPECT_EQ(rejected(), "14");
    // Trying the rows sets parameters for a while; afterwards row 2 must be in force again.
    EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
}

TEST_F(DesignTableFile, ColumnsWithOneNameDriveNothingUntilTheUserHasSettledIt)
{
    CreateBound(false);
    TakeMessages();
    Write("Width (mm)\tWidth (mm)\n10\t1\n20\t2\n");
    EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::False), QarIDesignTable::DTDuplicateColumn);
    // No column is bound any more, and Width keeps its 20mm. Neither of the two columns may win by
    // chance.
    EXPECT_EQ(State(), "40mm");
    EXPECT_NE(TakeMessages().find("named \"Width\""), std::string::npos);
    document.Get().CloseUndoStep();
    Write("Width (mm)\tHeight (mm)\n10\t1\n21\t2\n");
    // The undo brings back the bindings that the duplicate name had cost, and the table can then
    // follow the corrected file.
    document.Get().Undo();
    EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::False), QarIDesignTable::DTNoError);
    EXPECT_EQ(State(), "Width>Width=21mm Height>Height=2mm 42mm");
}

TEST_F(DesignTableFile, AsksBeforeItFollowsWhenTheDocumentHasACopy)
{
    QarApplication application;
    const QarApplicationFrame frame;
    TestUser user;
    CreateBound(true);
    // The file is looked at when time has passed and the application is idle, so both calls are
    // needed. The result tells whether a question was put.
    const auto waitForChange = [&] {
        user.questions = "";
        application.Advance(20000);
        application.Idle();
        return user.questions.GetLengthInChar() != 0;
    };
    EXPECT_FALSE(waitForChange());
    Table()->ActivateSheetUpdateMessage(QarZebDesignTable::AskUser);
    // The date is newer but the cells are the same, so there is nothing to ask about.
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n30\t3\tc\n");
    EXPECT_FALSE(waitForChange()) << "saved without a change";
    // A refusal is remembered for this version of the file. The next write makes another version,
    // and the question comes again.
    user.answer = QarUserHandler::No;
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n25\t2\tb\n30\t3\tc\n");
    EXPECT_TRUE(waitForChange());
    EXPECT_FALSE(waitForChange()) << "the answer holds for this version";
    EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
    user.answer = QarUserHandler::Yes;
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n26\t2\tb\n30\t3\tc\n");
    EXPECT_TRUE(waitForChange());
    EXPECT_EQ(State(), "Width>Width=26mm Height>Height=2mm 52mm");
}

TEST_F(DesignTableFile, TheUserCanStopTheReadingOfALongFile)
{
    // The request is made before the reading starts, which then has to end with an exception.
    // Taking it back afterwards lets the next reading run through.
    const auto stop = [](const auto& read) {
        QarUserStop::Ask();
        EXPECT_THROW(read(), QarError::ThrowSmartPtr);
        EXPECT_TRUE(QarUserStop::TakeBack());
    };
    Write("Width\n10\n");
    stop([&] { Create(path); });
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // A stopped creation must leave no half-made table behind.
    EXPECT_EQ(QarCast<QarZebRelationFactory>(factory->GetImpl())->GetListOfDesignTables()->Size(), 0);

    const QarIDesignTable_var table = CreateBound(false);
    const std::string former = State();
    Write("Width (mm)\tHeight (mm)\n10\t1\n25\t2\n");
    stop([&] { table->ManageSheetModifications(QarZeb::False); });
    EXPECT_EQ(State(), former);
    // The old sheet with its three columns is still in place, since the new one was not read to
    // its end.
    EXPECT_EQ(table->ColumnNames()->Size(), 3);
    table->ManageSheetModifications(QarZeb::False);
    EXPECT_EQ(State(), "Width>Width=25mm Height>Height=2mm 50mm");
    stop([&] { table->AddRowWithParmValues(1); });
    std::string content;
    QarReadFile(path, content);
    // The stop comes before anything is written, so the file has no added row.
    EXPECT_EQ(content, "Width (mm)\tHeight (mm)\n10\t1\n25\t2\n");

    SaveAndReopen();
    // After reopening, the names have not been read yet, so asking for them starts a reading that
    // can be stopped and later repeated.
    stop([&] { Table()->ColumnNames(); });
    EXPECT_EQ(Table()->ColumnNames()->Size(), 2);
}

TEST_F(DesignTableFile, FollowsWhatOthersSaveButNotAgainWhatAnUndoHasTakenBack)
{
    QarApplication application;
    CreateBound(true);
    const std::string former = State();
    // Closes an undo step on every call. If a look at the file changed anything by mistake, that
    // would become a step of its own and the redo below would fail.
    const auto waitForChange = [&] {
        application.Advance(20000);
        application.Idle();
        document.Get().CloseUndoStep();
        return State();
    };
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n25\t2\tb\n");
    EXPECT_EQ(waitForChange(), "Width>Width=25mm Height>Height=2mm 50mm");
    document.Get().Undo();
    // The file still holds what was just undone. Following it again at once would make the undo
    // useless.
    EXPECT_EQ(waitForChange(), former);
    // A newer date with the same content does not count as a new version.
    SetFileDate(path, ++date);
    EXPECT_EQ(waitForChange(), former) << "saved without a change";
    document.Get().Redo();
    EXPECT_EQ(State(), "Width>Width=25mm Height>Height=2mm 50mm") << "nothing has changed meanwhile";

    // Goes past Write to keep the date. The content is one character longer, 260 instead of 25,
    // and has to be noticed although the date is the same.
    WriteFile(path, "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n260\t2\tb\n");
    SetFileDate(path, date);
    EXPECT_EQ(waitForChange(), "Width>Width=260mm Height>Height=2mm 520mm") << "saved in the same second";
}

TEST_F(DesignTableFile, FollowsWithAnUpdateWhatWasUndoneWhichStillCanBeRedone)
{
    const std::string former = "Width>Width=20mm Height>Height=2mm 40mm",
                      present = "Width>Width=25mm Height>Height=2mm 50mm";
    CreateBound(false);
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n25\t2\tb\n");
    Table()->ManageSheetModifications(QarZeb::False);
    document.Get().CloseUndoStep();
    document.AddLength("Depth", 0.001);
    document.Get().CloseUndoStep();
    // Takes back the new parameter first and then the change that came from the file.
    document.Get().Undo();
    document.Get().Undo();
    EXPECT_EQ(State(), former);
    EXPECT_EQ(document.Get().Update(), S_OK);
    EXPECT_EQ(State(), present);
    // An explicit update follows the file even after an undo, but leaves no step of its own. Both
    // undone steps can therefore still be redone.
    EXPECT_FALSE(document.Get().CloseUndoStep());
    EXPECT_TRUE(document.Get().Redo());
    EXPECT_TRUE(document.Get().Redo());
    EXPECT_EQ(State(), present);

    LifeCycleObject_var(Table())->remove(0);
    document.Get().CloseUndoStep();
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n30\t2\tb\n40\t2\tb\n");
    document.Get().Undo();
    // The file has changed while the table was deleted. Reading its columns is harmless: values
    // stay, and the redo stays possible.
    EXPECT_EQ(Table()->ColumnNames()->Size(), 3) << "somebody looks at the sheet";
    EXPECT_EQ(State(), present);
    EXPECT_TRUE(document.Get().Redo());
    document.Get().Undo();
    EXPECT_EQ(document.Get().Update(), S_OK);
    EXPECT_EQ(State(), "Width>Width=30mm Height>Height=2mm 60mm");
    // Redo and undo delete the table and bring it back once more, this time followed by a choice
    // of row instead of an update.
    document.Get().Redo();
    document.Get().Undo();
    // The cells known before the deletion had two rows. Row 3 exists in the present file alone, so
    // choosing it must use the new cells.
    EXPECT_EQ(Table()->SetCurrentConfiguration(3), QarIDesignTable::DTNoError);
    EXPECT_EQ(State(), "Width>Width=40mm Height>Height=2mm 80mm");
}

// Tells whether the table has noted the date of its file. Both must hold: the file does not count
// as modified, and the stored date equals that of the file.
static bool IsDateKnown(const QarIDesignTable_var& table)
{
    QarUnicodeString storedDate, fileDate;
    return !table->Sheet()->IsFileModified(storedDate, fileDate) && storedDate == fileDate;
}

// As when its folder is copied.
TEST_F(DesignTableFile, HasNothingToFollowWhenOnlyTheDateOfTheFileHasChanged)
{
    for (const bool keepsCopy : {false, true}) {
        const QarIDesignTable_var table = CreateBound(keepsCopy);
        table->SetCurrentConfiguration(3);
        document.Get().CloseUndoStep();
        // Leaves a step that can be redone, which an unnecessary new step would destroy.
        document.Get().Undo();
        SetFileDate(path, ++date);
        EXPECT_EQ(QarISynchronize_var(table)->Synchronize(), S_OK);
        // The new date is taken over although no cell has changed, so the file is not compared
        // again next time.
        EXPECT_TRUE(IsDateKnown(table));
        EXPECT_FALSE(document.Get().CloseUndoStep()) << "an undo would take back nothing that the user sees";
        document.Get().Redo();
        EXPECT_EQ(State(), "Width>Width=30mm Height>Height=3mm 60mm");
        LifeCycleObject_var(table)->remove(0);
    }
}

// As spreadsheet programs do, also before anybody has read the cells.
TEST_F(DesignTableFile, HasNothingToTellWhenOthersSaveTheSameCells)
{
    const char* const cells = "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n30\t3\tc\n";
    for (const bool isUnread : {false, true}) {
        CreateBound(false);
        if (isUnread) SaveAndReopen();
        TakeMessages();
        // The content already ends with a line break, so the endings add a row with empty cells or
        // blank lines. Neither belongs to the table, and no message may appear.
        for (const std::string end : {"\t\n", "\n\n"}) {
            Write((cells + end).c_str());
            EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoError);
            EXPECT_EQ(TakeMessages(), "") << isUnread;
        }
        LifeCycleObject_var(Table())->remove(0);
    }
}

TEST_F(DesignTableFile, DocumentsThatOpenFollowChangedFilesAsTheUserWants)
{
    enum { Automatic, Ask, Never };
    const std::string former = "Width>Width=20mm Height>Height=2mm 40mm";
    // The first three cases share one change and differ in the setting: follow, wait for the user,
    // or leave alone. The fourth has no copy to fall back on, so the file is read even with Never;
    // Width then loses its binding and keeps 20mm. In the last the cells are the same, so Ask has
    // nothing to wait for.
    const struct {
        const char* content;
        bool keepsCopy;
        int setting;
        std::string state;
        bool waits; // for the synchronisation panel
    } cases[] = {
        {"Breadth (mm)\tHeight (mm)\n10\t1\n21\t2\n", true, Automatic, "Breadth>Width=21mm Height>Height=2mm 42mm",
         false},
        {"Breadth (mm)\tHeight (mm)\n10\t1\n21\t2\n", true, Ask, former, true},
        {"Breadth (mm)\tHeight (mm)\n10\t1\n21\t2\n", true, Never, former, false},
        {"Breadth (mm)\tHeight (mm)\n10\t1\n21\t3\n", false, Never, "Height>Height=3mm 40mm", false},
        {"Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n30\t3\tc\n", true, Ask, former, false},
    };
    QarUnicodeString seen;
    // Notes the values that Width takes, to show whether opening the document changed it.
    AddReaction(document, "ValueChange", {document.Find("Width")},
                [&](const auto& changed) { seen += QarIZebParm_var(changed[1])->Show() + " "; });
    for (const auto& [content, keepsCopy, setting, state, waits] : cases) {
        SCOPED_TRACE(state + (keepsCopy ? " with copy " : " ") + std::to_string(setting));
        TestSettings::current = QarMake<TestSettings>();
        // The setting must be in force before the document opens, as that is when it is applied.
        TestSettings::current->tableSynchronization = setting;
        CreateBound(keepsCopy);
        QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
        Write(content);
        // Forgets the values from making the table, so that what remains comes from opening.
        seen = "";
        document.Reopen(Path("box.part"));
        EXPECT_EQ(State(), state);
        // Only the first case sets Width on opening, and it does so once.
        EXPECT_EQ(seen, state == cases[0].state ? "21mm " : "");
        EXPECT_EQ(QarZebDesignTable::GetListDTToHeal()->Locate(Table()) != 0, waits);
        EXPECT_EQ(QarISynchronize_var(Table())->Synchronize(), S_OK);
        // Synchronizing by hand follows the file whatever the setting, so documents that waited or
        // left it alone now reach the state of the first case.
        EXPECT_EQ(State(), waits || (setting == Never && keepsCopy) ? cases[0].state : state);
        LifeCycleObject_var(Table())->remove(0);
        // A removed table must not stay in the list, or the next pass would find it there.
        EXPECT_EQ(QarZebDesignTable::GetListDTToHeal()->Size(), 0);
    }
    // The settings are shared by the whole program, so they are reset for the tests that follow.
    TestSettings::current = NULL_var;
}

TEST_F(DesignTableFile, ARowThatIsChosenOnceTheMissingFileIsBackIsGivenAndHeld)
{
    CreateBound(false);
    ReopenWithoutFile();
    // The table was opened without its cells. Choosing a row now has to read the file that is
    // back, set Width to 30mm and hold it again.
    Table()->ConfigurationParameter()->Valuate(3);
    EXPECT_EQ(State(), "Width>Width=30mm Height>Height=3mm 60mm");
    EXPECT_TRUE(document.Find("Width")->IsReadOnly());
}

TEST_F(DesignTableFile, KnowsTheDateOfAMissingFileThatIsBackOnceItHasFollowedIt)
{
    CreateBound(false);
    // The file was missing on opening, so its date could not be compared then. Synchronizing has
    // to catch up on that.
    ReopenWithoutFile();
    EXPECT_EQ(QarISynchronize_var(Table())->Synchronize(), S_OK);
    EXPECT_TRUE(IsDateKnown(Table()));
}

TEST_F(DesignTableFile, WithoutCopyADocumentNeedsTheFileAndTakesAnother)
{
    const std::filesystem::path file = path.CastToCharPtr(), moved = folder / "moved.txt";
    CreateBound(false);
    QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
    std::filesystem::rename(file, moved);
    document.Reopen(Path("box.part"));
    EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::False), QarIDesignTable::DTNoSheet);
    // With neither file nor copy, the number of rows is unknown and the choice can't be checked
    // against it. It is kept as it is.
    Table()->ConfigurationParameter()->Valuate(3);
    EXPECT_EQ(Table()->ConfigurationRow(), 3) << "nobody knows how many rows there are";
    Table()->ConfigurationParameter()->Valuate(2);
    std::filesystem::rename(moved, file);
    // The file is the one the document was saved with, so following it brings back the values of
    // row 2 and the hold on Width.
    EXPECT_EQ(QarISynchronize_var(Table())->Synchronize(), S_OK) << "it was missing for a moment";
    EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
    EXPECT_TRUE(document.Find("Width")->IsReadOnly());

    std::filesystem::rename(file, moved);
    document.Reopen(Path("box.part"));
    auto& table = *QarCast<QarZebDesignTable>(Table()->GetImpl());
    EXPECT_TRUE(table.IsBroken());
    // A file that does not exist is refused and leaves the table broken; one that can be read
    // repairs it.
    EXPECT_EQ(table.ChangeDTFile(path), 0);
    EXPECT_EQ(table.ChangeDTFile(Path("moved.txt")), 1);
    EXPECT_FALSE(table.IsBroken());
    EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
    document.Get().CloseUndoStep();

    WriteFile(Path("other.txt"), "Width (mm)\tHeight (mm)\n10\t1\n25\t2\n");
    EXPECT_EQ(table.ChangeDTFile(Path("other.txt")), 1);
    EXPECT_EQ(State(), "Width>Width=25mm Height>Height=2mm 50mm");
    document.Get().CloseUndoStep();
    document.Get().Undo();
    // Undo must bring back the path together with the cells, or the table would show the values of
    // one file and follow another.
    EXPECT_EQ(table.Sheet()->GetSourceFilePath(), Path("moved.txt"));
    EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
    // Only moved.txt has a third row, so 30mm proves that its cells are in use again.
    table.SetCurrentConfiguration(3);
    EXPECT_EQ(State(), "Width>Width=30mm Height>Height=3mm 60mm");
}

TEST_F(DesignTableFile, WithACopyADocumentNeedsNoFile)
{
    CreateBound(true);
    const QarUnicodeString other = Path("other.txt");
    WriteFile(other, "Width (mm)\tHeight (mm)\n10\t1\n25\t2\n");
    EXPECT_EQ(QarCast<QarZebDesignTable>(Table()->GetImpl())->ChangeDTFile(other), 1);
    SaveAndReopen();
    // Removed after saving, so that the document has nothing but its copy when it opens.
    std::filesystem::remove(other.CastToCharPtr());
    document.Reopen(Path("box.part"));
    EXPECT_EQ(State(), "Width>Width=25mm Height>Height=2mm 50mm");
    Table()->SetCurrentConfiguration(1);
    EXPECT_EQ(State(), "Width>Width=10mm Height>Height=1mm 20mm");
    // Synchronizing needs the file and fails, but the values from the copy stay.
    EXPECT_EQ(QarISynchronize_var(Table())->Synchronize(), E_FAIL);
    EXPECT_EQ(State(), "Width>Width=10mm Height>Height=1mm 20mm");
}

TEST_F(DesignTableFile, RelationsThatReadTheSheetFollowItToAnotherFile)
{
    CreateBound(false);
    // A parameter that holds the sheet lets a formula read cells under the name Sizes.
    const QarIZebParm_var input =
        QarParmDictionary::GetVolatileFactory()->CreateParm(QarZebContext::DTSheetType, "Sizes");
    input->ValuateObject(Table()->Sheet());
    QarListValQarBaseUnknown_var candidates = document.Parameters();
    candidates.Append(input);
    const QarIZebParm_var depth = document.AddLength("Depth", 0);
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // Reads row 3 of column 1, where rows are counted without the heading, so Depth starts at
    // 30mm.
    const QarIZebRelation_var reader = factory->CreateFormula(
        "", "", "", depth, &candidates, "0mm + Sizes.CellAsReal(3, 1)", document.Get().GetLiteralsRoot(), QarZeb::True);
    document.Get().GetLiteralsRoot()->Append(reader);
    EXPECT_EQ(depth->Show(), "30mm");
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n31\t3\tc\n");
    // The table follows the file, and the update then lets the formula compute again: 30 becomes
    // 31.
    Table()->ManageSheetModifications(QarZeb::False);
    document.Get().Update();
    EXPECT_EQ(depth->Show(), "31mm");
    WriteFile(Path("other.txt"), "Width (mm)\tHeight (mm)\n10\t1\n20\t2\n32\t3\n");
    EXPECT_EQ(QarCast<QarZebDesignTable>(Table()->GetImpl())->ChangeDTFile(Path("other.txt")), 1);
    document.Get().Update();
    // The formula was made with the former sheet. 32mm shows that it reads the cells of the new
    // file without being changed itself.
    EXPECT_EQ(depth->Show(), "32mm");
}

TEST_F(DesignTableFile, ComesBackWhenItsDeletionIsUndone)
{
    for (const bool keepsCopy : {false, true}) {
        CreateBound(keepsCopy);
        const std::string former = State();
        LifeCycleObject_var(Table())->remove(0);
        document.Get().CloseUndoStep();
        // While the table is deleted, Width is free for the user. The undo has to take hold of it
        // again.
        EXPECT_FALSE(document.Find("Width")->IsReadOnly());
        document.Get().Undo();
        EXPECT_EQ(State(), former);
        EXPECT_TRUE(document.Find("Width")->IsReadOnly());
        // A table that came back must also work on: it can change its row and follow a changed
        // file.
        Table()->SetCurrentConfiguration(3);
        EXPECT_EQ(State(), "Width>Width=30mm Height>Height=3mm 60mm");
        Write("Width (mm)\tHeight (mm)\n10\t1\n20\t2\n33\t2\n");
        Table()->ManageSheetModifications(QarZeb::False);
        EXPECT_EQ(State(), "Width>Width=33mm Height>Height=2mm 66mm");
        LifeCycleObject_var(Table())->remove(0);
    }
}

TEST_F(DesignTableFile, TellsWhenItWasSynchronized)
{
    CreateBound(true);
    const QarISynchronize_var table = Table();
    const auto status = [&] {
        // Starts with a value that is none of the expected results, so a status that was never
        // written would be noticed.
        int value = -1;
        table->SynchronizeStatus(value);
        return value;
    };
    const auto time = [&](HRESULT (QarISynchronize::*get)(QarTime&)) {
        QarTime value;
        EXPECT_EQ((table->*get)(value), S_OK);
        return value.Format("%s");
    };
    EXPECT_EQ(status(), 1);
    Write("Width (mm)\n12\n");
    EXPECT_EQ(status(), 0);
    // The table was last in step with the first file, dated 1000001. The reference time is that of
    // the file as it is now, 1000002.
    EXPECT_EQ(time(&QarISynchronize::GetLastSynchronizedTime), "1000001");
    EXPECT_EQ(time(&QarISynchronize::GetReferenceTime), "1000002");
    Table()->Sheet()->SetCopyMode(QarZeb::False);
    EXPECT_EQ(status(), 2) << "without copy nobody can tell";
    QarTime unknown;
    EXPECT_EQ(table->GetReferenceTime(unknown), E_FAIL);
}

TEST_F(DesignTableFile, StartsReactionsWhenItHasFollowedTheFile)
{
    // With a copy the table can compare its cells with the file, so the first call below finds no
    // difference.
    const QarISynchronize_var table = CreateBound(true);
    QarUnicodeString seen;
    AddReaction(document, "FileContentModification (DesignTable: DesignTableType): VoidType", {table},
                [&](const auto&) { seen += document.Find("Width")->Show() + " "; });
    table->Synchronize();
    EXPECT_EQ(seen, "") << "nothing has changed";
    Write("Width (mm)\tHeight (mm)\n10\t1\n25\t2\n");
    table->Synchronize();
    // The reaction runs once and already sees the new 25mm, so it starts after the parameters have
    // been set.
    EXPECT_EQ(seen, "25mm ");
}

TEST_F(DesignTableFile, SettlesWhoComputesAParameter)
{
    const QarApplicationFrame frame;
    TestUser user;
    for (const int answer : {0, int(QarUserHandler::Yes), int(QarUserHandler::No)}) {
        CreateBound(false);
        const QarIZebRelation_var relation = Table();
        // The table lets go of Width while it is inactive, which makes room for a formula on the
        // same parameter.
        relation->Desactivate();
        const QarIZebRelation_var formula = document.AddFormula(document.Find("Width"), "Height*3");
        // Without leave to ask, the conflict is reported and nothing is settled.
        EXPECT_FALSE(Table()->ManageRelationsConflicts(QarZeb::False));
        user.answer = answer;
        EXPECT_EQ(Table()->ManageRelationsConflicts(QarZeb::True) != QarZeb::False, answer != 0);
        // Yes leaves Width to the formula, and the table keeps one binding. No switches the
        // formula off and the table keeps both. With 0 nothing is decided, so formula and bindings
        // stay as they were.
        EXPECT_EQ(formula->IsActivated() != QarZeb::False, answer != QarUserHandler::No);
        EXPECT_EQ(Table()->Associations()->Size(), answer == QarUserHandler::Yes ? 1 : 2);
        LifeCycleObject_var(formula)->remove(0);
        LifeCycleObject_var(Table())->remove(0);
    }
}

TEST_F(DesignTableFile, TellsBeforeItIsActivatedThatItWouldDependOnItself)
{
    CreateBound(false);
    const QarIZebRelation_var relation = Table();
    relation->Desactivate();
    EXPECT_TRUE(Table()->ManageCycles(QarZeb::False));
    // The row would depend on Height, which the table itself sets from that row.
    ASSERT_TRUE(document.AddFormula(Table()->ConfigurationParameter(), "int(Height/1mm)"));
    EXPECT_FALSE(Table()->ManageCycles(QarZeb::False));
    // Looking for cycles must not activate the table.
    EXPECT_FALSE(relation->IsActivated());
}

TEST_F(DesignTableFile, ShowsItsOwnParametersAndItsSheet)
{
    CreateBound(false);
    QarListValQarISpecObject_var children;
    QarIParmPublisher_var(Table())->GetDirectChildren(nullptr, children);
    QarUnicodeString names;
    for (const QarISpecObject_var& child : children) names += child->GetName() + child->GetType() + " ";
    // Name and type are joined without a gap. Width and Height are missing, because the table sets
    // them but does not own them.
    EXPECT_STREQ(names.CastToCharPtr(), "ActivityLiteral ConfigurationLiteral DTTextSheet ");
}
} // namespace

/*
 * Checks how design tables behave when the text file behind their sheet changes, disappears or
 * comes back. The fixture writes the file with a new date each time, makes a table bound to Width
 * and Height, and sums up bindings and values in one string. A case then rewrites the file, lets
 * the table follow by a direct call or through the idle application, and compares that string and
 * the messages. Undo, saving and reopening are mixed in, since the bindings have to survive them.
 * A test user stands in for the person who would answer questions.
 */
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarISynchronize.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarUserHandler.h"
#include "QarZebDesignTable.h"
#include "QarZebValueServices.h"
#include "TestSheet.h"

// Design tables and the files behind their sheets.

namespace
{
// Answers all questions alike.
class TestUser : public QarUserHandler
{
  public:
    // Registers itself for as long as it lives. The destructor leaves no handler instead of
    // restoring a former one, so two of them must not overlap.
    TestUser() { Set(this); }
    ~TestUser() override { Set(nullptr); }
    int Show(const QarShown& shown) override
    {
        // Just questions are recorded, but whatever is shown gets the same answer.
        if (shown.kind == "Question") questions += shown.text + "\n";
        return answer;
    }

    int answer = Yes;
    QarUnicodeString questions;
};

class DesignTableFile : public testing::Test, protected TestFolder
{
  protected:
    // Area depends on Width alone, so it shows whether a new value also reached the formulas:
    // Width 20mm gives Area 40mm.
    DesignTableFile()
    {
        document.AddLength("Width", 0.001);
        document.AddLength("Height", 0.001);
        document.AddFormula(document.AddLength("Area", 0), "Width*2");
    }

    void Write(const char* content)
    {
        WriteFile(path, content);
        // The counter makes each version newer than the last, even when two are written within the
        // same tick of the clock.
        SetFileDate(path, ++date);
    }

    QarIDesignTable_var Create(const QarUnicodeString& file, int inModel = 0)
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIDesignTable_var table = factory->CreateDesignTable("", "Sizes", file, 1, inModel);
        // The table is appended but not bound; a null result leaves the document as it was.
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
        table->AutomaticAssociations(document.Get().GetLiteralsRoot(), NULL_var, &parameters);
        // Chooses 20 and 2, which makes Area 40mm. The step is closed afterwards, so that an Undo
        // in a test takes back the test's own change and not this preparation.
        table->SetCurrentConfiguration(2);
        document.Get().CloseUndoStep();
        return table;
    }

    QarIDesignTable_var Table()
    {
        // The formula for Area is a relation too; it gives a null handle here and is passed over.
        // Tests fetch the table through this method again after undoing or reopening, instead of
        // keeping a handle.
        for (const QarIDesignTable_var table : document.Relations())
            if (table) return table;
        return NULL_var;
    }

    void SaveAndReopen()
    {
        QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
        document.Reopen(Path("box.part"));
    }

    // Bindings, and the values that they gave.
    std::string State()
    {
        // Gives for example "Width>Width=20mm Height>Height=2mm 40mm": column, parameter and value
        // for each binding, then Area. A column without a parameter, such as Label, does not
        // appear.
        const QarIDesignTable_var table = Table();
        QarUnicodeString state = QarIZebRelation_var(table)->IsActivated() ? "" : "inactive ";
        for (const QarUnicodeString& column : *table->Associations()) {
            // ColumnParameter takes a pointer to a string that is not const, so it gets a copy.
            QarUnicodeString name = column;
            const QarIZebParm_var parameter = table->ColumnParameter(0, &name);
            state += column + ">" + parameter->Name() + "=" + parameter->Show() + " ";
        }
        return (state + document.Find("Area")->Show()).CastToCharPtr();
    }

    static std::string TakeMessages()
    {
        QarUnicodeString texts;
        for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages()) texts += message.text + "\n";
        // Showing the messages empties the list, so their texts have to be collected first.
        QarZebValueServices::ShowDelayedMessages();
        return texts.CastToCharPtr();
    }

    const QarUnicodeString path = Path("sizes.txt");
    int date = 1000000;
    KnownDocument document;
};

TEST_F(DesignTableFile, TablesAreMadeWithAndWithoutSheet)
{
    // Without a file there is a table but no sheet, unless the last argument asks for one stored
    // in the document.
    EXPECT_FALSE(Create("")->Sheet());
    const QarIDesignTable_var stored = Create("", 1);
    EXPECT_EQ(stored->Sheet()->GetSourceFormat(), QarIZebSheet::ModelFormat);
    EXPECT_EQ(QarISpecObject_var(stored)->GetDisplayName(), "Design table.2");
    // Counted before the two failures, to show that neither leaves a half-made table behind.
    const int relations = document.Relations().Size();
    EXPECT_FALSE(Create(Path("missing folder/sizes.txt")));
    Write("A\tA\n1\t2\n");
    EXPECT_FALSE(Create(path)) << "two columns have one name";
    EXPECT_EQ(document.Relations().Size(), relations);
}

TEST_F(DesignTableFile, DecidesByItsOwnEndingWhatKindOfSheetItIs)
{
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // The folder's own dot must not decide the format.
    std::filesystem::create_directory(folder / "old.123");
    const QarIZebSheet_var sheet = factory->CreateSheet(Path("old.123/sizes.txt"), 0);
    ASSERT_TRUE(sheet) << "an empty file is made";
    EXPECT_EQ(sheet->GetSourceFormat(), QarIZebSheet::TextFormat);
    EXPECT_TRUE(std::filesystem::exists(folder / "old.123" / "sizes.txt"));
    // An empty path is refused with 0, while 2 accepts it and gives a sheet that has no path yet.
    EXPECT_FALSE(factory->CreateSheet("", 0));
    EXPECT_EQ(factory->CreateSheet("", 2)->GetSourceStatus(), QarIZebSheet::SourceNoPath);
}

TEST_F(DesignTableFile, FollowsChangedColumnsAlsoAfterAnUndoAndInASavedDocument)
{
    struct Case {
        // The message is a part of the expected text. An empty one is found in whatever was
        // reported, so the case "moved" demands nothing there.
        const char *change, *content, *state, *message;
    };
    // Bindings follow the names, not the positions. A lost column leaves its parameter at the last
    // value, so Width stays 20mm when its column goes. Label must not inherit Height's binding by
    // moving into its place. The chosen configuration is kept as a number: with a row added before
    // it, number 2 now means 10mm.
    const Case cases[] = {
        {"renamed", "Breadth (mm)\tHeight (mm)\tLabel\n10\t1\ta\n21\t2\tb\n",
         "Breadth>Width=21mm Height>Height=2mm 42mm", "has changed"},
        {"moved", "Label\tHeight (mm)\tWidth (mm)\na\t1\t10\nb\t4\t22\n", "Width>Width=22mm Height>Height=4mm 44mm",
         ""},
        {"removed", "Height (mm)\tLabel\n1\ta\n5\tb\n", "Height>Height=5mm 40mm", "\"Width\""},
        {"removed before a free column", "Width (mm)\tLabel\n10\t1\n23\t2\n", "Width>Width=23mm 46mm", "\"Height\""},
        {"with other values", "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n24\tbig\tb\n", "Width>Width=24mm 48mm",
         "no longer fit"},
        {"with a row before", "Width (mm)\tHeight (mm)\tLabel\n5\t1\ta\n10\t1\ta\n20\t2\tb\n",
         "Width>Width=10mm Height>Height=1mm 20mm", "chosen configuration have changed"},
        {"without the chosen row", "Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n",
         "Width>Width=20mm Height>Height=2mm 40mm", "no longer in the sheet"},
    };
    const QarApplicationFrame frame;
    for (const auto& [change, content, state, message] : cases)
        for (const bool keepsCopy : {false, true}) {
            SCOPED_TRACE(std::string(change) + (keepsCopy ? ", with copy" : ""));
            const TestUser user;
            CreateBound(keepsCopy);
            const std::string former = State();
            ASSERT_EQ(former, "Width>Width=20mm Height>Height=2mm 40mm");
            // Drops earlier messages, so that the check below sees just those about the change.
            TakeMessages();
            Write(content);
            EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoError);
            EXPECT_EQ(State(), state);
            EXPECT_NE(TakeMessages().find(message), std::string::npos);
            // Makes following the file one step, which the next Undo takes back.
            document.Get().CloseUndoStep();

            document.Get().Undo();
            EXPECT_EQ(document.Find("Area")->Show(), "40mm");
            // After the Undo the file on disk is still the new one, so the table has to notice the
            // difference again and arrive at the same state.
            EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::False), QarIDesignTable::DTNoError);
            EXPECT_EQ(State(), state);
            SaveAndReopen();
            EXPECT_EQ(State(), state);
            LifeCycleObject_var(Table())->remove(0);
            // Deleting the table leaves the user's file alone.
            EXPECT_TRUE(std::filesystem::exists(path.CastToCharPtr()));
        }
}

TEST_F(DesignTableFile, KeepsItsBindingsWhileTheFileCanNotBeRead)
{
    for (const bool keepsCopy : {false, true}) {
        CreateBound(keepsCopy);
        const std::string former = State();
        const std::filesystem::path away = folder / "away";
        std::filesystem::rename(path.CastToCharPtr(), away);
        // The lost file is reported by the result, but bindings and values stay, with or without a
        // stored copy.
        EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoSheet);
        EXPECT_EQ(State(), former);
        Table()->SetCurrentConfiguration(1);
        EXPECT_EQ(State(), "Width>Width=10mm Height>Height=1mm 20mm") << "from the old cells";
        std::filesystem::rename(away, path.CastToCharPtr());
        Write("Width (mm)\tHeight (mm)\n11\t1\n");
        EXPECT_EQ(Table()->ManageSheetModifications(QarZeb::True), QarIDesignTable::DTNoError);
        // Configuration 1, chosen while the file was away, is still the current one, so the first
        // row of the new content counts.
        EXPECT_EQ(State(), "Width>Width=11mm Height>Height=1mm 22mm");
        LifeCycleObject_var(Table())->remove(0);
    }
}

TEST_F(DesignTableFile, AsksBeforeItFollowsWhenTheDocumentHasACopy)
{
    QarApplication application;
    const QarApplicationFrame frame;
    TestUser user;
    CreateBound(true);
    // Clears the record, lets time pass and gives the application its idle turn, in which it looks
    // at the files. True means that the user was asked something.
    const auto waitForChange = [&] {
        user.questions = "";
        application.Advance(20000);
        application.Idle();
        return user.questions.GetLengthInChar() != 0;
    };
    EXPECT_FALSE(waitForChange());
    Table()->ActivateSheetUpdateMessage(QarZebDesignTable::AskUser);
    // The date is new but the cells are the same, so a newer date alone must not lead to a
    // question.
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n20\t2\tb\n30\t3\tc\n");
    EXPECT_FALSE(waitForChange()) << "saved without a change";
    user.answer = QarUserHandler::No;
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n25\t2\tb\n30\t3\tc\n");
    EXPECT_TRUE(waitForChange());
    // After a No, the refused version is not offered again and the old values stay; the next
    // version brings a new question.
    EXPECT_FALSE(waitForChange()) << "the answer holds for this version";
    EXPECT_EQ(State(), "Width>Width=20mm Height>Height=2mm 40mm");
    user.answer = QarUserHandler::Yes;
    Write("Width (mm)\tHeight (mm)\tLabel\n10\t1\ta\n26\t2\tb\n30\t3\tc\n");
    EXPECT_TRUE(waitForChange());
    // The Yes takes over 26, and Area follows with 52mm.
    EXPECT_EQ(State(), "Width>Width=26mm Height>Height=2mm 52mm");
}
} // namespace

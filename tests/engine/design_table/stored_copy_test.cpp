/*
 * Saves a document with a design table, opens it again and checks which cells it shows and whether
 * the file counts as changed. Reopen carries a synchronization setting through saving and opening;
 * IsToldOf builds on it and asks the reopened table for its status. Some tests put the stored copy
 * out of step with the file by changing the file, the copied cells or the stored digest. Loops
 * remove their table at the end of a round, because Table takes the last relation of the document.
 */
#include "DecimalComma.h"
#include "QarDocumentServices.h"
#include "QarIDesignTable.h"
#include "QarISpecAttrAccess.h"
#include "QarISynchronize.h"
#include "QarIZebRelationFactory.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"
#include "QarZebDesignTable.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"
#include "TestSettings.h"
#include "TestSheet.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

#include <initializer_list>

// The cells that a document keeps, compared with those of the file when it is opened.

namespace
{
class StoredCopy : public testing::Test, protected TestFolder
{
  protected:
    // When file and copy differ at opening, Automatic takes the cells of the file, Ask keeps the
    // copy and lists the table among those to heal, and Never just keeps the copy.
    enum Synchronization { Automatic, Ask, Never };

    // The current settings are static, so they are set for one test and taken back in the
    // destructor.
    StoredCopy() { TestSettings::current = QarMake<TestSettings>(); }
    ~StoredCopy() override { TestSettings::current = NULL_var; }

    QarIDesignTable_var Make(const QarUnicodeString& file, int orientation = 1)
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIDesignTable_var table = factory->CreateDesignTable("", "", file, orientation, 0);
        document.Get().GetLiteralsRoot()->Append(table);
        return table;
    }
    QarIDesignTable_var Table()
    {
        const QarListValQarBaseUnknown_var relations = document.Relations();
        return relations[relations.Size()];
    }
    QarIZebSheet_var Reopen(Synchronization setting)
    {
        TestSettings::current->tableSynchronization = setting;
        QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
        // Deals with the messages left from before, so that those found afterwards come from the
        // opening.
        QarZebValueServices::ShowDelayedMessages();
        document.Reopen(Path("box.part"));
        return Table()->Sheet();
    }
    // The file counts as changed, or the user is told something.
    bool IsToldOf()
    {
        constexpr int isUpToDate = 1;
        // Never leaves a difference in place; Automatic would settle it during the opening, and
        // the status would no longer show it.
        Reopen(Never);
        // A status that isn't filled in stays 0 and so counts as a change.
        int status = 0;
        QarISynchronize_var(Table())->SynchronizeStatus(status);
        return status != isUpToDate || !QarZebValueServices::DelayedMessages().empty();
    }

    const QarAutomationServer program = QarRegisterWorkbookProgram();
    KnownDocument document;
};

// Documents of former versions know less of the file.
void Forget(const QarIZebSheet_var& sheet, std::initializer_list<const char*> attributes)
{
    const QarISpecAttrAccess_var feature = sheet;
    for (const char* attribute : attributes)
        if (const QarISpecAttrKey_var key = feature->GetKey(attribute)) feature->ClearValue(key);
}
void SetDigest(const QarISpecAttrAccess_var& sheet, const char* digest)
{
    sheet->SetString(sheet->GetKey("FileCheckSum"), digest);
}
} // namespace

TEST_F(StoredCopy, OfAnUnchangedFileIsUsedWithoutAWord)
{
    const char* const contents[] = {"Width (mm)\tNote\tLoad\n10\t\t1,5kg\n20\ttrue\t2.5\n",
                                    "Width\t\tLoad\n10\tTRUE\n\n20\t5\n",
                                    "\xEF\xBB\xBFWidth\tNote\r\n1,5\t\"a, \"\"b\"\"\"\r\n2\t\t\r\n",
                                    "Width\tNote\n1\tcaf\xC3\xA9 \n2\t  \n3\t\t\t\n",
                                    "Width\n",
                                    ""};
    // The order matters: way >= Former covers both older kinds, and Oldest also loses the checksum
    // of the file.
    enum Way { Copied, ReadAgain, Former, Oldest };
    const DecimalComma comma;
    for (const char* content : contents)
        for (const int orientation : {1, 0})
            for (const Way way : {Copied, ReadAgain, Former, Oldest}) {
                SCOPED_TRACE(testing::Message() << content << orientation << way);
                // ReadAgain starts from other content, so the first copy is made of that and must
                // be replaced when ManageSheetModifications reads the real one.
                WriteFile(Path("sizes.txt"), way == ReadAgain ? "Height\n7,5\n" : content);
                const QarIDesignTable_var table = Make(Path("sizes.txt"), orientation);
                table->Sheet()->SetCopyMode(QarZeb::True);
                WriteFile(Path("sizes.txt"), content);
                table->ManageSheetModifications(QarZeb::False);
                if (way >= Former) Forget(table->Sheet(), {"CellsDigest", "Headers"});
                if (way == Oldest) Forget(table->Sheet(), {"FileCheckSum"});
                EXPECT_FALSE(IsToldOf());
                LifeCycleObject_var(Table())->remove(0);
            }
}

TEST_F(StoredCopy, OfAnUnchangedWorksheetIsUsedWithoutAWord)
{
    WorkbookFile workbook(2);
    // A line break, 1e-7, the text 007 and a boolean are cells whose stored text could easily
    // differ from what a later reading gives.
    const any cells[][3] = {{"Width (mm)", "Note", "Load"}, {1.5, "a\nb", 0.1}, {20, "", 1e-7}, {30, "007", true}};
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 3; ++column) workbook.SetValue(2, {row + 1, column + 1}, cells[row][column]);
    workbook.SetValue(1, {1, 1}, "Height");
    workbook.SaveAs(Path("sizes.xlsx").CastToCharPtr(), false);
    const DecimalComma comma;
    for (const int orientation : {1, 0})
        for (const int index : {1, 2}) {
            SCOPED_TRACE(testing::Message() << orientation << index);
            const QarIDesignTable_var table = Make(Path("sizes.xlsx"), orientation);
            // The worksheet is chosen and read before copy mode is set, so that the copy holds the
            // cells of this index.
            QarIZebOleSheet_var(table->Sheet())->SetSheetIndex(index);
            table->ManageSheetModifications(QarZeb::False);
            table->Sheet()->SetCopyMode(QarZeb::True);
            EXPECT_FALSE(IsToldOf());
            LifeCycleObject_var(Table())->remove(0);
        }
}

TEST_F(StoredCopy, OfAFormerVersionHasTextsInTheQuotesOfTheFile)
{
    WriteFile(Path("sizes.txt"), "Note\n\"1/2\"\" NPT\"\n");
    const QarIZebSheet_var sheet = Make(Path("sizes.txt"))->Sheet();
    sheet->SetCopyMode(QarZeb::True);
    // The copy gets the text with the quotes of the file, which must still match the cell 1/2" NPT
    // that they enclose.
    QarISpecAttrAccess_var(sheet)->SetStrings(QARZEB_SPECKEY_sheetcopy, {"Note", "\"1/2\"\" NPT\""});
    EXPECT_FALSE(IsToldOf());
}

TEST_F(StoredCopy, ThatTheFileDoesntHaveCountsAsAChangeOfTheFile)
{
    // The cells are stored as one flat list, row by row: six texts are three rows of two columns.
    const QarListValQarUnicodeString harm{"Width", "Note", "1", "good", "2", "harm"},
        lessHarm{"Width", "Note", "1", "good"};
    const QarUnicodeString file = "Width;Note/1;good/2;fine";
    for (const auto& cells : {harm, lessHarm})
        for (const char* digest : {static_cast<const char*>(nullptr), "", "0123456789abcdef"})
            for (const Synchronization setting : {Automatic, Ask, Never}) {
                SCOPED_TRACE(testing::Message() << cells.Size() << (digest ? digest : "that of the file") << setting);
                WriteFile(Path("sizes.txt"), "Width\tNote\n1\tgood\n2\tfine\n");
                const QarIZebSheet_var sheet = Make(Path("sizes.txt"))->Sheet();
                sheet->SetCopyMode(QarZeb::True);
                QarISpecAttrAccess_var(sheet)->SetStrings(QARZEB_SPECKEY_sheetcopy, cells);
                // With a null pointer the digest stored for the file stays, so the cells alone
                // must give the difference away.
                if (digest) SetDigest(sheet, digest);
                // Reopen has to run before the next check, which looks at the list that the
                // opening filled.
                EXPECT_EQ(CellsOf(*Reopen(setting)) == file, setting == Automatic);
                EXPECT_EQ(QarZebDesignTable::GetListDTToHeal()->Locate(Table()) != 0, setting == Ask);
                QarISynchronize_var(Table())->Synchronize();
                EXPECT_EQ(CellsOf(*Table()->Sheet()), file);
                EXPECT_FALSE(IsToldOf());
                LifeCycleObject_var(Table())->remove(0);
            }
}

TEST_F(StoredCopy, ThatWasEditedStaysUntilTheFileChanges)
{
    WriteFile(Path("sizes.txt"), "Width\n1\n2\n");
    const QarIZebSheet_var sheet = Make(Path("sizes.txt"))->Sheet();
    sheet->SetCopyMode(QarZeb::True);
    // SetSheetCopy counts as an edit, so even Automatic keeps the 3 where the file has 2.
    QarCast<QarZebSheet>(sheet)->SetSheetCopy({"Width", "1", "3"});
    EXPECT_FALSE(IsToldOf());
    EXPECT_EQ(CellsOf(*Reopen(Automatic)), "Width/1/3");
    WriteFile(Path("sizes.txt"), "Width\n1\n4\n");
    EXPECT_EQ(CellsOf(*Reopen(Automatic)), "Width/1/4");
    // Setting the attribute directly doesn't count as an edit, so the 5 is told as a difference
    // although the file is the same as at the last opening.
    QarISpecAttrAccess_var(Table()->Sheet())->SetStrings(QARZEB_SPECKEY_sheetcopy, {"Width", "1", "5"});
    EXPECT_TRUE(IsToldOf()) << "nobody has edited what was read since";
}

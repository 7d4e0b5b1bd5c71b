/*
 * Checks that a column finds its parameter again when that parameter was deleted in another
 * document and comes back by undo or by reopening. Each way runs twice: once with the column left
 * alone, and once with it bound to a parameter of the table's own document in the meantime.
 * Choosing a row then shows which of the two parameters the column drives.
 */
#include "KnownTable.h"
#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarZebChildParameter.h"
#include "TestFolder.h"
#include "QuietUser.h"

#include <gtest/gtest.h>

// A design table that drives the Width of another document, which is deleted there and comes back.

namespace
{
struct Wing : TestFolder {
    Wing()
    {
        // 0.001 is 1mm. It is saved before undo is switched on, so the file has the Width and its
        // making can't be undone.
        MakeLength(*document, "Width", 0.001);
        Save();
        document->EnableUndo(1);
    }
    ~Wing() { QarDocumentServices::Remove(document); }

    QarIZebParm_var Width() const { return QarZebFindChildParameter(document->GetLiteralsRoot(), "Width"); }
    void Save() const { QarDocumentServices::SaveAs(document, Path("wing")); }
    // Closes without saving, so the deletion is lost and the file's Width is there again.
    void Reopen()
    {
        QarDocumentServices::Remove(document);
        document = QarDocumentServices::Open(Path("wing"));
        document->EnableUndo(1);
    }

    QarDocument* document = QarDocumentServices::New("QarPart");
};
} // namespace

TEST(ReturnedParameter, IsDrivenByItsColumnAgainOnceItIsBack)
{
    const struct {
        const char* name;
        void (*comeBack)(Wing& wing);
    } ways[] = {
        {"undo", [](Wing& wing) { wing.document->Undo(); }},
        {"undo, redo, undo",
         [](Wing& wing) {
             wing.document->Undo();
             wing.document->Redo();
             wing.document->Undo();
         }},
        {"opened without the deletion", [](Wing& wing) { wing.Reopen(); }},
        {"opened without the deletion, behind another document",
         [](Wing& wing) {
             QarDocumentServices::Remove(std::exchange(wing.document, nullptr));
             // Lives until the wing is open again, so the wing is opened while another document is
             // there.
             const KnownDocument other;
             wing.document = QarDocumentServices::Open(wing.Path("wing"));
         }},
    };
    const QuietUser user;
    for (const auto& [name, comeBack] : ways)
        for (const bool isBoundAnew : {false, true}) {
            SCOPED_TRACE(name);
            Wing wing;
            KnownDocument plane;
            const QarIZebParm_var length = plane.AddLength("Length", 0.001);
            const KnownTable table(plane, {{"Width (mm)"}, {"5"}, {"6"}});
            ASSERT_EQ(table->AddAssociation("Width", wing.Width()), QarIDesignTable::DTNoError);
            QarDelete(wing.Width());
            // Closes the deletion as a step of its own, which the wing's Undo then takes back.
            for (QarDocument* document : {wing.document, &plane.Get()}) document->CloseUndoStep();
            // A column that has a new parameter must keep it when the old one returns.
            if (isBoundAnew) table->AddAssociation("Width", length);
            comeBack(wing);
            // Row 2 holds 6. The parameter that isn't driven stays at its 1mm.
            table->ConfigurationParameter()->Valuate(2);
            EXPECT_STREQ(wing.Width()->Show().CastToCharPtr(), isBoundAnew ? "1mm" : "6mm");
            EXPECT_STREQ(length->Show().CastToCharPtr(), isBoundAnew ? "6mm" : "1mm");
        }
}

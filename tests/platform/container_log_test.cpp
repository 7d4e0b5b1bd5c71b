/*
 * Checks that modifications recorded in the containers of one document name its current undo step,
 * and that a container's log keeps its own entries up to a fixed length.
 */
#include "QarContainerLog.h"
#include "QarDocumentServices.h"
#include "QarStartUps.h"

#include <gtest/gtest.h>

TEST(ContainerLog, NamesTheCurrentUndoStep)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIZebMorlanObjectFinder_var log = document->Containers().front(), other = &document->AddContainer("Other");
    const QarISpecObject_var feature = QarStartUps::Find("Literal")->Instanciate("", log);
    ASSERT_TRUE(log && other);
    log->RecordModification(feature, NULL_var, 1, "nothing is recorded yet");
    document->EnableUndo(1);

    feature->SetName("a");
    log->RecordModification(feature, NULL_var, 16, "first");
    other->RecordModification(feature, NULL_var, 16, "second");
    EXPECT_EQ(document->UndoLabel(), "second");
    document->CloseUndoStep();
    EXPECT_EQ(document->UndoLabel(), "second");
    // The new step holds no change yet, so this record enters the log without renaming the
    // finished step.
    log->RecordModification(feature, NULL_var, 16, "without change");
    EXPECT_EQ(document->UndoLabel(), "second");

    auto* kept = QarCast<QarContainerLog>(log->GetImpl());
    // The three are the record from before EnableUndo, "first" and "without change"; "second" went
    // to the other container.
    EXPECT_EQ(kept->Entries().size(), 3);
    EXPECT_EQ(kept->Entries()[1].label, "first");
    for (int i = 0; i < 1000; ++i) log->RecordModification(feature, NULL_var, 16, "many");
    EXPECT_EQ(kept->Entries().size(), QarContainerLog::longest);
    QarDocumentServices::Remove(document);
}

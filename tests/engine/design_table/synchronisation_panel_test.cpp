/*
 * Counts how often the synchronisation panel is opened after requests made through
 * QarDTDelayedCmd. A request opens nothing by itself; the panel comes in an idle pass, when there
 * is a frame and an editor with a document. The tables to show come from a shared list, which the
 * tests fill and the fixture empties.
 */
#include "KnownDocument.h"
#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarDTDelayedCmd.h"
#include "QarFrmEditor.h"
#include "QarISpecAttribute.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "QarZebDesignTable.h"

#include <gtest/gtest.h>

// The panel in which the user brings design tables in line with their sheets.

namespace
{
class Panels : public QarUserHandler
{
  public:
    Panels() { QarUserHandler::Set(this); }
    ~Panels() override { QarUserHandler::Set(nullptr); }
    // Other boxes are answered with Yes too, but they aren't counted.
    int Show(const QarShown& box) override
    {
        opened_ += box.kind == "Command" && box.title == "JuxDTSynchroPanel";
        return Yes;
    }
    int TakeOpened() { return std::exchange(opened_, 0); }

  private:
    int opened_ = 0;
};

class SynchronisationPanel : public testing::Test
{
  protected:
    // The list outlives the fixture, so tables left in it would reach the next test.
    ~SynchronisationPanel() override { waiting.RemoveAll(); }

    static QarISpecObject_var MakeTable(const KnownDocument& document)
    {
        return QarStartUps::Find("DesignTable")->Instanciate("", document.Get().Containers().front());
    }
    int OpenedAfterIdle()
    {
        application.Idle();
        return panels.TakeOpened();
    }

    QarListValQarBaseUnknown_var& waiting = *QarZebDesignTable::GetListDTToHeal();
    // Comes before the application and the documents, so the handler is set before they are built
    // and stays until they are gone.
    Panels panels;
    QarApplication application;
    KnownDocument document, linked, other;
};
} // namespace

TEST_F(SynchronisationPanel, opensOnceForManyRequestsWhenThereIsAnEditor)
{
    waiting.Append(MakeTable(document));
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    EXPECT_EQ(OpenedAfterIdle(), 0) << "nobody sees it in batch";

    const QarApplicationFrame frame;
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    EXPECT_EQ(OpenedAfterIdle(), 0);
    QarFrmEditor editor;
    // The idle pass without an editor didn't use up the requests, and the two of them now open one
    // panel.
    editor.SetDocument(&document.Get());
    EXPECT_EQ(OpenedAfterIdle(), 1);
    EXPECT_EQ(OpenedAfterIdle(), 0);
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    EXPECT_EQ(OpenedAfterIdle(), 1);
}

TEST_F(SynchronisationPanel, hasTheTablesOfWhatIsOnScreen)
{
    const QarApplicationFrame frame;
    QarFrmEditor editor;
    editor.SetDocument(&document.Get());
    // The link makes linked count as shown together with document, while nothing leads to other.
    document.Get().Root()->AddAttribute("link", TCLink);
    document.Get().Root()->SetSpecObject(document.Get().Root()->GetKey("link"), linked.Get().Root());

    const QarISpecObject_var kept = MakeTable(linked), deleted = MakeTable(document);
    waiting = {MakeTable(other), deleted, kept};
    // Deleted while it is in the list, so the request has to cope with an entry whose table is
    // gone.
    LifeCycleObject_var(deleted)->remove(0);
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    EXPECT_EQ(OpenedAfterIdle(), 1);
    // The table of other, which isn't on screen, has been dropped along with the deleted one.
    EXPECT_EQ(waiting, QarListValQarBaseUnknown_var{kept});

    waiting = {MakeTable(other)};
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    EXPECT_EQ(OpenedAfterIdle(), 0) << "nothing is left to show";
    waiting = {kept};
    QarDTDelayedCmd::ShowDTSynchroPanelDelayed();
    EXPECT_EQ(OpenedAfterIdle(), 1);
}

/*
 * Checks when a sheet announces that its file has changed, by counting the notifications that
 * reach a subscriber. The fixture reads the sheet from a file with a set date; the tests then
 * rewrite the file, advance the application's time and run its idle work before they take the
 * count. UpdateLocalCopy ends the announcements, because the sheet has then read the new content.
 */
#include "QarApplication.h"
#include "QarCallbackManager.h"
#include "QarScriptReplay.h"
#include "TestSheet.h"

// Sheets whose file is looked at now and then.

namespace
{
class Listener : public QarEventSubscriber
{
    QAR_CLASS(Listener, QarEventSubscriber)
  public:
    explicit Listener(QarIZebSheet& sheet)
    {
        AddCallback(sheet.GetCallbackCommand(), sheet.GetFileDateChangedNotification(), &Listener::OnChange);
    }
    int Take() { return std::exchange(calls_, 0); }
    void EndAtNextCall(const QarVar<TestSheet>& sheet) { doomed_ = sheet; }

  private:
    void OnChange(const char*, void*, QarNotification*, void*, int)
    {
        ++calls_;
        // The member is emptied before the removal, so a further call can't remove the sheet
        // twice, and the returned reference holds the sheet until remove is over.
        if (doomed_) std::exchange(doomed_, NULL_var)->remove(0);
    }

    int calls_ = 0;
    QarVar<TestSheet> doomed_;
};

class SheetWatcher : public testing::Test, protected TestFolder
{
  protected:
    SheetWatcher()
    {
        WriteFile(path, "Width\n10\n");
        SetFileDate(path, 1000000);
        sheet = TestSheet::Make(document.Get(), path);
        sheet->UpdateLocalCopy(0, 0);
        sheet->Restore();
    }

    void ChangeFile(const char* content)
    {
        WriteFile(path, content);
        // A new date for each write sets it apart even when two writes follow within the time
        // resolution of the file system.
        SetFileDate(path, ++date);
    }

    const QarUnicodeString path = Path("sizes.csv");
    int date = 1000000;
    QarApplication application;
    KnownDocument document;
    QarVar<TestSheet> sheet;
};
} // namespace

TEST_F(SheetWatcher, tellsOfAChangedFileUntilItIsRead)
{
    const auto listener = QarMake<Listener>(*sheet);
    const auto pass = [&](int milliseconds) {
        application.Advance(milliseconds);
        application.Idle();
        return listener->Take();
    };
    EXPECT_EQ(pass(20000), 0);
    ChangeFile("Width\n10\n"); // the same content at another date
    EXPECT_EQ(pass(20000), 0);
    ChangeFile("Width\n20\n");
    // One millisecond short of 20000 nothing is told; the next one completes the period.
    EXPECT_EQ(pass(19999), 0);
    EXPECT_EQ(pass(1), 1);
    EXPECT_EQ(pass(20000), 1);
    sheet->UpdateLocalCopy(0, 0);
    EXPECT_EQ(pass(20000), 0);

    ChangeFile("Width\n30\n");
    QarZebSheet::DuringSheetEdition_ = 1;
    EXPECT_EQ(pass(20000), 0);
    QarZebSheet::DuringSheetEdition_ = 0;
    // The notice that the edition held back comes after 3000 ms, without another full 20000.
    EXPECT_EQ(pass(3000), 1);

    QarSetScriptReplaying(1);
    EXPECT_EQ(pass(20000), 0);
    QarSetScriptReplaying(0);
    EXPECT_EQ(pass(20000), 1);
}

TEST_F(SheetWatcher, endsWithTheSheet)
{
    const auto listener = QarMake<Listener>(*sheet);
    const QarVar<QarCommand> command = sheet->GetCallbackCommand(); // which outlives the sheet
    ChangeFile("Width\n20\n");
    listener->EndAtNextCall(sheet);
    // From here on the test reaches the sheet just through the listener, which gives up its
    // reference while it is being notified.
    sheet = NULL_var;
    for (int i = 0; i < 3; ++i) {
        application.Advance(20000);
        application.Idle();
    }
    EXPECT_EQ(listener->Take(), 1);
}

TEST_F(SheetWatcher, restsWhileEventsAreSuppressedAndWithoutReadableFile)
{
    const auto isToldOf = [&](TestSheet& watched) {
        const auto listener = QarMake<Listener>(watched);
        ChangeFile("Width\n30\n");
        application.Advance(20000);
        application.Idle();
        return listener->Take() != 0;
    };
    sheet->SuppressEvents();
    EXPECT_FALSE(isToldOf(*sheet));
    // The change is still unread, so it is told once events are back, although the file gets the
    // same content again.
    sheet->RestoreEvents();
    EXPECT_TRUE(isToldOf(*sheet));

    const QarVar<TestSheet> missing = TestSheet::Make(document.Get(), Path("later.csv"));
    missing->Restore();
    WriteFile(Path("later.csv"), "Width\n");
    EXPECT_FALSE(isToldOf(*missing));
}

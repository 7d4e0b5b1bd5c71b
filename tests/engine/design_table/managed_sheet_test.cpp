/*
 * Checks sheets whose source file goes by a name in an outside store, here names such as vault:a.
 * The store's replies are set in MORLAN5::answers, a status per number, and what it was told to do
 * is read back from MORLAN5::actions. The ManagedSheet fixture makes a text sheet on a temporary
 * file and reaches its source through QarIExternalSourceControl, while a User records the boxes
 * that are shown. Answers, actions and log outlive a test, so a test sets or clears them before
 * the call it looks at and the fixture empties them at the end.
 */
#include "QarApplication.h"
#include "QarCallbackManager.h"
#include "QarIDesignTable.h"
#include "QarIDocumentProxy.h"
#include "QarIGiveDTProperties.h"
#include "QarIJuxInteractiveEnvironment.h"
#include "QarIParmRestore.h"
#include "QarISpecAttribute.h"
#include "QarIZebMorlanObjectLog.h"
#include "QarLinkableNames.h"
#include "QarSheetExternalSource.h"
#include "QarStartUps.h"
#include "QarUserHandler.h"
#include "QarZebSetting.h"
#include "QarZebValueServices.h"
#include "TestDataManagement.h"
#include "TestDocument.h"
#include "TestSheet.h"

// Sheets whose file data management keeps.

namespace
{
using Texts = std::vector<std::string>;
// Both are success codes, equal to S_OK and S_FALSE, so SUCCEEDED holds for a no as well. A number
// without an entry in the answers is a third case.
constexpr HRESULT yes = 0, no = 1;

class TestLog : public virtual QarIZebMorlanObjectLog
{
    QAR_CLASS(TestLog, QarBaseUnknown, QarIZebMorlanObjectLog)
  public:
    HRESULT Log(int code, const QarUnicodeString& text) override
    {
        lines.push_back(std::to_string(code) + " " + text.CastToCharPtr());
        return S_OK;
    }
    static inline Texts lines;
};
QAR_EXTENSION(TestLog, "TestSheet");

// Owns a design table whose file is fetched again when it is missing.
class TestOwner : public virtual QarIGiveDTProperties
{
    QAR_CLASS(TestOwner, QarBaseUnknown, QarIGiveDTProperties)
  public:
    HRESULT IntegrateFile(const QarIDesignTable_var&) override { return E_FAIL; }
    HRESULT GetIntegrationMode(int& mode) override
    {
        mode = 1;
        return S_OK;
    }
    HRESULT ViewDTInEditLinks(const QarIDesignTable_var&) override { return E_FAIL; }
};
QAR_EXTENSION(TestOwner, "TestOwner");

class User : public QarUserHandler
{
  public:
    User() { QarUserHandler::Set(this); }
    ~User() override { QarUserHandler::Set(nullptr); }
    int Show(const QarShown& box) override
    {
        // Answering Yes to each box lets a question go on to its consequence, which
        // isFetchedForItsTable needs to see what follows the Question.
        shown.push_back(box.kind.CastToCharPtr());
        return Yes;
    }
    Texts TakeShown() { return std::exchange(shown, {}); }

  private:
    Texts shown;
};

// What the user works on.
class Workplace : public QarApplication, public virtual QarIJuxInteractiveEnvironment
{
    QAR_CLASS(Workplace, QarApplication, QarIJuxInteractiveEnvironment)
  public:
    explicit Workplace(const QarBaseUnknown_var& active) : active_(active) {}
    QarBaseUnknown_var GetUIActiveObject(const char* interfaceName) override
    {
        // The string_view makes this a comparison of characters; two const char pointers would be
        // compared by address.
        return interfaceName == std::string_view("QarISpecObject") ? active_ : NULL_var;
    }

  private:
    const QarBaseUnknown_var active_;
};

// Data management fetches the files of new sheets, too, once a test says where they are.
class FetchedSource : public QarSheetExternalSource
{
    QAR_CLASS(FetchedSource, QarSheetExternalSource, QarIExternalSourceControl)
  public:
    HRESULT SetSourceControlName_B(const _SEQUENCE_octet&) override { return S_OK; }
    HRESULT Synchronize(unsigned short flag) override
    {
        return flag == 4 ? SetSourceFromName_B(GetDocumentLinkableName(file, "txt")) : E_FAIL;
    }
    static inline QarUnicodeString file;
};
QAR_EXTENSION(FetchedSource, "DTTextSheet");
// The extension applies once file has a length other than 0. Until a test fills it, sheets of this
// type do without FetchedSource, which keeps the other tests free of it.
QAR_CONDITION(FetchedSource, QarIExternalSourceControl,
              [](const QarBaseUnknown_var&) { return FetchedSource::file.GetLengthInChar(); });

_SEQUENCE_octet Name(const QarUnicodeString& text) { return GetDocumentLinkableName(text, "txt"); }

class ManagedSheet : public testing::Test, protected TestFolder
{
  protected:
    ManagedSheet()
    {
        // The members are built by now, in the order path, document, sheet, as the sheet's
        // initializer uses the other two. The sheet was therefore made from the path before this
        // line writes the file.
        WriteFile(path, "Width\n10\n");
        sheet->Feature().AddAttribute("ExternalPDMSource", TCOctets);
        source = sheet;
    }
    ~ManagedSheet() override
    {
        MORLAN5::answers.clear();
        MORLAN5::actions.clear();
        TestLog::lines.clear();
    }
    QarUnicodeString ManagedName()
    {
        _SEQUENCE_octet name;
        source->GetSourceControlName_B(name);
        return GetFileFromName_B(name);
    }

    const QarUnicodeString path = Path("sizes.csv");
    KnownDocument document;
    const QarVar<TestSheet> sheet = TestSheet::Make(document.Get(), path);
    QarIExternalSourceControl_var source;
    User user;
};
} // namespace

TEST_F(ManagedSheet, isOneWhenItHasANameThere)
{
    EXPECT_FALSE(QarZebSheet::IsSheetPDMBased(sheet));
    EXPECT_EQ(source->SetSourceControlName_B(Name("vault:a")), S_OK);
    EXPECT_EQ(source->SetSourceControlName_B(Name("vault:b")), S_OK);
    // Each renaming logs code 3 and the name that was replaced, as hexadecimal bytes: nothing the
    // first time, then the seven bytes of vault:a when vault:b comes.
    EXPECT_EQ(TestLog::lines, (Texts{"3 ", "3 7661756C743A61"}));
    EXPECT_EQ(ManagedName(), "vault:b");
    EXPECT_TRUE(QarZebSheet::IsSheetPDMBased(sheet));

    const QarUnicodeString plain = Path("plain.csv");
    // A name that is a plain path ends the management: the managed name becomes empty and the path
    // turns into the sheet's source file path.
    source->SetSourceControlName_B(Name(plain));
    EXPECT_EQ(ManagedName(), "");
    EXPECT_EQ(sheet->GetSourceFilePath(), plain) << "a plain file needs no data management";
    EXPECT_FALSE(QarZebSheet::IsSheetPDMBased(sheet));

    const QarISpecObject_var inDocument =
        QarStartUps::Find("DTModelSheet")->Instanciate("", document.Get().Containers().front());
    EXPECT_FALSE(QarIExternalSourceControl_var(inDocument));
    EXPECT_FALSE(QarIDocumentProxy_var(inDocument));
    EXPECT_EQ(QarIDocument_var(sheet)->GetStorageName(), plain);
    _SEQUENCE_octet name;
    EXPECT_EQ(source->GetLinkableName_B(name), S_OK);
    EXPECT_EQ(GetFileFromName_B(name), plain);
}

TEST_F(ManagedSheet, tellsHowItsFileStandsThere)
{
    constexpr int failed = -1;
    const auto ask = [&](HRESULT (*question)(const QarIZebSheet_var&, int&)) {
        int answer = 0;
        return SUCCEEDED(question(sheet, answer)) ? answer : failed;
    };
    EXPECT_EQ(ask(&QarZebSheet::IsProjectionDone), failed);
    source->SetSourceControlName_B(Name("vault:a"));
    // Numbers 4, 16 and 68 belong to the three questions in the order of the result columns, but 4
    // governs them all. With no reply to it each question fails; with a no, the last version is
    // unknown and the file isn't editable, even though 16 and 68 say yes. After a yes to 4, a
    // missing 16 makes its question fail while a missing 68 counts as not editable.
    const struct {
        std::map<int, HRESULT> answers;
        int isDone, isLast, isEditable;
    } cases[] = {
        {{}, failed, failed, failed},
        {{{4, no}, {16, yes}, {68, yes}}, 0, failed, 0},
        {{{4, yes}, {16, no}, {68, yes}}, 1, 0, 1},
        {{{4, yes}, {16, yes}, {68, no}}, 1, 1, 0},
        {{{4, yes}}, 1, failed, 0},
    };
    for (const auto& row : cases) {
        MORLAN5::answers = row.answers;
        EXPECT_EQ(ask(&QarZebSheet::IsProjectionDone), row.isDone);
        EXPECT_EQ(ask(&QarZebSheet::IsProjectionLastVersion), row.isLast);
        EXPECT_EQ(ask(&QarZebSheet::IsEditableVersion), row.isEditable);
    }

    constexpr int unknown = -1, date = 1700000000;
    int isSynchronized = 0;
    // The answers still come from the last row, with yes for 4, so this records the present file
    // as the current copy and the question gives 1. The rewritten file with another date then
    // gives 0.
    sheet->UpdateLocalCopy(0, 0);
    QarZebSheet::IsSynchroWithPDMVersion(sheet, isSynchronized);
    EXPECT_EQ(isSynchronized, 1);
    WriteFile(path, "Width\n20\n");
    SetFileDate(path, date);
    QarZebSheet::IsSynchroWithPDMVersion(sheet, isSynchronized);
    EXPECT_EQ(isSynchronized, 0);

    MORLAN5::answers = {{4, no}};
    sheet->UpdateLocalCopy(0, 0);
    QarZebSheet::IsSynchroWithPDMVersion(sheet, isSynchronized);
    EXPECT_EQ(isSynchronized, unknown);
    for (const int fetched : {date, date + 1}) {
        QarTime time(fetched);
        // Called for its effect, not its result: the time handed over becomes the one that the
        // file's date is compared with. The file is dated 1700000000, so that time gives 1 and a
        // second later gives 0.
        QarCast<QarSheetExternalSource>(source->GetImpl())->IsSameSourceProjection(NULL_var, &time);
        QarZebSheet::IsSynchroWithPDMVersion(sheet, isSynchronized);
        EXPECT_EQ(isSynchronized, fetched == date);
    }
    source->SetSourceControlName_B(Name("vault:b"));
    QarZebSheet::IsSynchroWithPDMVersion(sheet, isSynchronized);
    EXPECT_EQ(isSynchronized, unknown) << "nothing is known of another file";
}

TEST_F(ManagedSheet, isFetchedForItsTable)
{
    const QarIDesignTable_var table =
        QarStartUps::Find("DesignTable")->Instanciate("", document.Get().Containers().front());
    EXPECT_EQ(QarZebSheet::Synchronize(table), E_FAIL);
    table->SetSheet(sheet);
    source->SetSourceControlName_B(Name("vault:a"));
    // In the second row 16 is answered with yes and isn't among the actions, so a file of the last
    // version takes action 4 alone. In the third, the user's Yes to the Question leads to action
    // 16, whose answer is no, hence the Error.
    const struct {
        std::map<int, HRESULT> answers;
        std::vector<int> actions;
        Texts shown;
    } cases[] = {
        {{{4, no}}, {4}, {"Error"}},
        {{{4, yes}, {16, yes}}, {4}, {}},
        {{{4, yes}, {16, no}}, {4, 16}, {"Question", "Error"}}, // the last version can't be had
    };
    for (const auto& row : cases) {
        MORLAN5::answers = row.answers;
        MORLAN5::actions.clear();
        user.TakeShown();
        const HRESULT status = QarZebSheet::Synchronize(table);
        EXPECT_EQ(user.TakeShown(), row.shown);
        EXPECT_EQ(MORLAN5::actions, row.actions);
        // Where nothing is shown the status is left open; a shown error has to come with E_FAIL.
        if (!row.shown.empty()) {
            EXPECT_EQ(status, E_FAIL);
        }
    }
}

TEST_F(ManagedSheet, isFetchedWhenItsDocumentOpens)
{
    const QarIContainer_var container = document.Get().Containers().front();
    // Builds a table under an owner of the given type, with a managed sheet whose fetch time is
    // set to 1000000, and restores it as on opening. The actions are cleared right before Restore,
    // so the setup leaves no trace in them, and the file is removed late enough for the setup to
    // have used it.
    const auto restore = [&](const char* typeOfOwner, bool isFileMissing = false) {
        const QarISpecObject_var table = QarStartUps::Find("DesignTable")->Instanciate("", container);
        AddChild(QarStartUps::Declare(typeOfOwner, nullptr)->Instanciate("", container), "tables", table);
        const QarVar<TestSheet> managed = TestSheet::Make(document.Get(), path);
        managed->Feature().AddAttribute("ExternalPDMSource", TCOctets);
        const QarIExternalSourceControl_var control = managed;
        control->SetSourceControlName_B(Name("vault:a"));
        managed->UpdateLocalCopy(0, 0);
        QarTime fetched(1000000);
        QarCast<QarSheetExternalSource>(control->GetImpl())->IsSameSourceProjection(NULL_var, &fetched);
        QarIDesignTable_var(table)->SetSheet(managed);
        MORLAN5::actions.clear();
        if (isFileMissing) std::filesystem::remove(path.CastToCharPtr());
        QarIParmRestore_var(table)->Restore();
        return QarIDesignTable_var(table);
    };
    SetFileDate(path, 1000000);
    MORLAN5::answers = {{4, no}};
    restore("TestOtherOwner");
    EXPECT_EQ(MORLAN5::actions, std::vector<int>());
    const QarIDesignTable_var table = restore("TestOwner");
    EXPECT_EQ(MORLAN5::actions, std::vector<int>()) << "the file is that of data management";
    // Asking for the columns reads the sheet, and this first reading triggers the request that
    // Restore put off.
    EXPECT_EQ(table->ColumnNames()->Size(), 1);
    EXPECT_EQ(MORLAN5::actions, std::vector{4}) << "when the cells are needed";
    SetFileDate(path, 1000001);
    restore("TestOwner");
    EXPECT_EQ(MORLAN5::actions, std::vector{4}) << "at once";

    SetFileDate(path, 1000000);
    const QarIZebRelation_var missesFile = restore("TestOwner", true);
    WriteFile(path, "Width\n10\n");
    // Cleared once more, so the 4 below comes from Evaluate and not from the restore with the
    // missing file.
    MORLAN5::actions.clear();
    missesFile->Evaluate();
    EXPECT_EQ(MORLAN5::actions, std::vector{4}) << "a file that is back may be another one";
}

TEST_F(ManagedSheet, keepsItsVersionWhenTheUserMayNotChangeIt)
{
    const QarIDesignTable_var table =
        QarStartUps::Find("DesignTable")->Instanciate("", document.Get().Containers().front());
    table->SetSheet(sheet);
    sheet->UpdateLocalCopy(0, 0);
    source->SetSourceControlName_B(Name("vault:a"));
    MORLAN5::answers = {{4, yes}, {68, no}};
    MORLAN5::actions.clear();
    // Plays a change made outside: rewrites the file, sends the notification by hand and tells
    // whether the file is still at its path.
    const auto change = [&] {
        WriteFile(path, "Width\n20\n");
        sheet->GetCallbackCommand()->GetCallbackManager()->DispatchCallbacks(sheet->GetFileDateChangedNotification());
        return std::filesystem::exists(path.CastToCharPtr());
    };
    const std::filesystem::path backup = (path + ".backup").CastToCharPtr();
    // A directory under the backup's name blocks the move, and then the changed file has to stay.
    // Once it is removed, the same change goes to the backup, whose 9 bytes are Width, 20 and two
    // line ends.
    std::filesystem::create_directory(backup);
    EXPECT_TRUE(change()) << "there would be no other copy";
    std::filesystem::remove(backup);
    EXPECT_FALSE(change());
    EXPECT_EQ(std::filesystem::file_size(backup), 9u);
    EXPECT_EQ(MORLAN5::actions, std::vector{4});
    const std::vector<QarDelayedMessage> messages = QarZebValueServices::DelayedMessages();
    // The message waits among the delayed ones, so it is looked up there by title; the assertion
    // below has to stop the test before end() is dereferenced.
    const auto found = std::ranges::find(messages, "Error", &QarDelayedMessage::title);
    ASSERT_NE(found, messages.end());
    EXPECT_NE(found->text.SearchSubString(path + ".backup"), -1) << "tells where the user's change is";
}

TEST_F(ManagedSheet, isChosenByTheUserAsAFile)
{
    QarUnicodeString found, environment;
    _SEQUENCE_octet name;
    const auto choose = [&](const QarUnicodeString& chosen) {
        const QarIDocId_var id = QarTake(QarCreateDocIdFromNameB(Name(chosen)));
        return QarZebSheet::GetRealDTPathFromDocChooser(id, found, environment, name);
    };
    const QarUnicodeString text = Path("sizes.TXT");
    WriteFile(text, "Width\n");
    EXPECT_EQ(choose(text), S_OK);
    EXPECT_EQ(found, text);
    EXPECT_EQ(environment, "File");
    EXPECT_EQ(choose(Path("missing.txt")), E_FAIL);
    EXPECT_EQ(choose("vault:a"), E_FAIL) << "this document isn't kept there";
    EXPECT_EQ(environment, "MORLAN5");
    EXPECT_EQ(user.TakeShown(), (Texts{"Warning", "Warning"}));
    EXPECT_EQ(choose(""), E_FAIL);

    // Three things differ from the refused choice above: the document has a name in the store, its
    // root is the active object, and a filled file switches FetchedSource on, which hands over
    // sizes.TXT.
    document.Get().SetDocId(QarTake(QarCreateDocIdFromNameB(Name("vault:home"))));
    const Workplace workplace(document.Get().Root());
    const QarZebSetting known(FetchedSource::file, text);
    EXPECT_EQ(choose("vault:a"), S_OK);
    EXPECT_EQ(found, text);
    EXPECT_EQ(name, Name("vault:a"));
    QarListValQarBaseUnknown_var sheets;
    document.Get().Containers().front()->ListMembers(QarIZebSheet::ClassName(), sheets);
    EXPECT_EQ(sheets, QarListValQarBaseUnknown_var{sheet}) << "the one that fetched it is gone";
}

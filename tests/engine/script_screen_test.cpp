/*
 * Tests the question that is put to the user before a relation of a loaded document may start
 * scripts. The test adds rules to a new document, reopens it and asks for permission, first
 * without a screen and then with a user who gives a set answer. The boxes and the count of records
 * show which answers are remembered.
 */
#include "KnownDocument.h"
#include "QarApplicationFrame.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarSettingRepository.h"
#include "QarUserHandler.h"
#include "QarZebScriptScreen.h"

#include <gtest/gtest.h>

// Which texts may start scripts: those of loaded documents only with the user's consent.
namespace
{
void Set(int setting)
{
    QarSettingRepository::GetRepository("Knowledge")->WriteSetting("ScriptExecutionAtLoadSetting", &setting, 1);
}

bool IsAllowed(const QarBaseUnknown_var& feature)
{
    unsigned char allowed = 0;
    IsScriptExecutionAllowed(feature, allowed);
    return allowed;
}

QarListValQarBaseUnknown_var Records()
{
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    return records;
}

// In front of a screen. Answers all questions in the same way.
class User : public QarUserHandler
{
  public:
    User()
    {
        QarUserHandler::Set(this);
        // The main window makes this a session with a screen; before it exists, permission is
        // refused without a question.
        frame_.SetMainWindow(QarMake<QarDialog>(nullptr, "main", 0));
    }
    ~User() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        EXPECT_EQ(box.kind, "Question");
        EXPECT_EQ(box.ok, "Allow");
        // Keeps the text up to " wants", so that asked lists which relations were asked about, and
        // in which order.
        asked += box.text.SubString(0, box.text.SearchSubString(" wants")) + "; ";
        return answer;
    }

    QarUnicodeString asked;
    int answer = Yes;

  private:
    QarApplicationFrame frame_;
};
} // namespace

TEST(ScriptScreen, AsksOnceForEachRelationOfALoadedDocument)
{
    Set(1);
    KnownDocument document;
    document.AddReal("x", 1);
    for (const char* text : {"x = 2", "LaunchMacroFromDoc(\"a\")", "LaunchMacroFromFile  (\"/b\")"})
        EXPECT_TRUE(IsAllowed(document.AddRule(text))) << "typed into a new document";
    document.SaveAndReopen();
    const auto relations = document.Relations();
    // Only the two rules that launch macros are recorded after loading; "x = 2" is not.
    EXPECT_EQ(Records().Size(), 2);
    EXPECT_FALSE(IsAllowed(relations[2])) << "nobody can be asked";

    User user;
    EXPECT_TRUE(IsAllowed(relations[2]));
    // Answered from memory: "Rule.2" appears only once in asked.
    EXPECT_TRUE(IsAllowed(relations[2]));
    // Any answer but Yes would do here; 0 stands for a box closed without one.
    user.answer = 0;
    EXPECT_FALSE(IsAllowed(relations[3])) << "closed box";
    EXPECT_FALSE(IsAllowed(relations[1]));
    user.answer = QarUserHandler::Yes;
    // A refusal is remembered too, even though the user would now agree.
    EXPECT_FALSE(IsAllowed(relations[3]));
    EXPECT_EQ(user.asked, "\"Rule.2\" in the document \"known.part\"; \"Rule.3\" in the document \"known.part\"; "
                          "\"Rule.1\" in the document \"known.part\"; ");
    // Asking about the first relation has added a third record.
    EXPECT_EQ(Records().Size(), 3);
}

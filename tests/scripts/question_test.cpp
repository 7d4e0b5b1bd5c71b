/*
 * Checks which button number the script function msgbox gives for each answer of the user. A User
 * is installed as the handler and gives a fixed answer.
 */
#include "QarScriptFunctions.h"
#include "QarUserHandler.h"

#include <gtest/gtest.h>

namespace
{
class User : public QarUserHandler
{
  public:
    explicit User(int answer) : answer_(answer) { Set(this); }
    ~User() override { Set(nullptr); }
    int Show(const QarShown&) override { return answer_; }

  private:
    const int answer_;
};
} // namespace

TEST(ScriptQuestion, GivesTheButtonThatTheUserPresses)
{
    // closed is neither Yes nor No: it gives cancel (2) where there is such a button, and no (7)
    // for yesNo.
    constexpr int okCancel = 1, yesNoCancel = 3, yesNo = 4, closed = 0;
    constexpr int ok = 1, cancel = 2, yes = 6, no = 7;
    const struct {
        int buttons, answer, result;
    } cases[] = {
        {okCancel, QarUserHandler::Yes, ok},     {okCancel, QarUserHandler::No, cancel}, {okCancel, closed, cancel},
        {yesNo, QarUserHandler::Yes, yes},       {yesNo, QarUserHandler::No, no},        {yesNo, closed, no},
        {yesNoCancel, QarUserHandler::Yes, yes}, {yesNoCancel, QarUserHandler::No, no},  {yesNoCancel, closed, cancel},
    };
    for (const auto& [buttons, answer, result] : cases) {
        // Lives for one round, so its destructor clears the handler before the next User sets
        // itself.
        const User user(answer);
        const std::vector<any> arguments = {"Change all?", buttons};
        EXPECT_EQ(QarFindScriptBuiltin("msgbox")->call(arguments)->lVal, result) << buttons << ", " << answer;
    }
}

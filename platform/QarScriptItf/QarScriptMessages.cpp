#include "QarMessageBoxes.h"
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"
#include "QarUserHandler.h"

// Boxes that a script shows the user.
namespace
{
using Arguments = std::span<const any>;

// What scripts get for the buttons.
enum Button { OK = 1, Cancel = 2, Yes = 6, No = 7 };

// The boxes that ask, by what scripts call their buttons.
struct Question {
    int buttons;
    decltype(&QarAskQuestion) ask;
    Button yes, no, closed;
};
constexpr Question questions[] = {
    {1, QarAskToGoOn, OK, Cancel, Cancel},
    {3, QarAskQuestionWithCancel, Yes, No, Cancel},
    {4, QarAskQuestion, Yes, No, No},
};

Button Ask(const Question& question, const QarUnicodeString& text, const QarUnicodeString& title)
{
    switch (question.ask(text, title, "Question")) {
    case QarUserHandler::Yes:
        return question.yes;
    case QarUserHandler::No:
        return question.no;
    default:
        return question.closed;
    }
}

// Icons and the default button are bits above those of the buttons.
int ButtonsOf(Arguments a)
{
    constexpr int buttons = 15;
    if (int number; a.size() == 2 && a[1]->vt == VT_BSTR && FAILED(ReadVariant(*a[1], number)))
        QarScriptError::Fail("ForeignWord", {"MsgBox text, title", "MsgBox text, 0, title"});
    return QarScriptOptional(a, 1, 0) & buttons;
}

any MsgBox(Arguments a)
{
    const int buttons = ButtonsOf(a);
    const QarUnicodeString text = QarScriptToText(a[0]);
    const QarUnicodeString title = QarScriptIsGiven(a, 2) ? QarScriptToText(a[2]) : QarUnicodeString();
    for (const Question& question : questions)
        if (question.buttons == buttons) return int{Ask(question, text, title)};
    QarShowInformation(text, title, "Information");
    return int{OK};
}

constexpr QarScriptBuiltin functions[] = {{"MsgBox", 1, 3, MsgBox}};
} // namespace

std::span<const QarScriptBuiltin> QarScriptMessages() { return functions; }

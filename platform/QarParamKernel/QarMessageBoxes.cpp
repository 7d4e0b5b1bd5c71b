/*
 * Turns each box into one request to QarUserHandler and passes its answer back for questions. The
 * functions differ in the kind they name, and the last one also in its button texts.
 */
#include "QarMessageBoxes.h"

#include "QarUserHandler.h"

// Callers pass the text before the title, but the request wants the title first.
static int Show(const char* kind, const QarUnicodeString& text, const QarUnicodeString& title)
{
    return QarUserHandler::Get().Show({kind, title, text});
}

void QarShowError(const QarUnicodeString& text, const QarUnicodeString& title, const char*)
{
    Show("Error", text, title);
}

void QarShowWarning(const QarUnicodeString& text, const QarUnicodeString& title, const char*)
{
    Show("Warning", text, title);
}

void QarShowInformation(const QarUnicodeString& text, const QarUnicodeString& title, const char*)
{
    Show("Information", text, title);
}

int QarAskQuestion(const QarUnicodeString& text, const QarUnicodeString& title, const char*)
{
    return Show("Question", text, title);
}

int QarAskQuestionWithCancel(const QarUnicodeString& text, const QarUnicodeString& title, const char*)
{
    return Show("QuestionCancel", text, title);
}

// An ordinary question with its own two button texts, so OK comes back as 3, like yes.
int QarAskToGoOn(const QarUnicodeString& text, const QarUnicodeString& title, const char*)
{
    return QarUserHandler::Get().Show({"Question", title, text, "OK", "Cancel"});
}

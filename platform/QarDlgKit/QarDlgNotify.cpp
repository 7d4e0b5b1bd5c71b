/*
 * Turns a notice into a QarShown for the current user handler, whose answer counts only in
 * ShowBlocked.
 */
#include "QarDlgNotify.h"

#include "QarUserHandler.h"

int QarDlgNotify::Show() const
{
    // A style that is neither Question nor Warning is shown as Information.
    const char* kind = style_ == Question ? "Question" : style_ == Warning ? "Warning" : "Information";
    return QarUserHandler::Get().Show({kind, title_, text_, ok_, cancel_});
}

void QarDlgNotify::SetVisibility(int visibility)
{
    if (visibility == 2) Show();
}

int QarDlgNotify::ShowBlocked(const QarUnicodeString& text)
{
    SetText(text);
    return Show() == QarUserHandler::Yes ? QarUserHandler::Yes : QarUserHandler::No;
}

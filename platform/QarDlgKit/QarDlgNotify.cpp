#include "QarDlgNotify.h"

#include "QarUserHandler.h"

void QarDlgNotify::SetVisibility(int visibility)
{
    if (visibility != 2) return;
    const char* kind = style_ == Question ? "Question" : style_ == Warning ? "Warning" : "Information";
    QarUserHandler::Get().Show({kind, title_, text_});
}

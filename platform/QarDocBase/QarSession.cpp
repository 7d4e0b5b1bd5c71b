#include "QarSession.h"

QarSession* QarSession::GetPtrSession()
{
    static auto* session = new QarSession; // never destroyed: statics of other libraries may still ask
    return session;
}

void QarSession::Remove(QarDocument* document)
{
    std::erase_if(documents_, [&](const QarVar<QarDocument>& open) { return open == document; });
}

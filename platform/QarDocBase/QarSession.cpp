#include "QarSession.h"

#include <algorithm>

QarSession* QarSession::GetPtrSession()
{
    static auto* session = new QarSession; // never destroyed: statics of other libraries may still ask
    return session;
}

void QarSession::Remove(QarDocument* document)
{
    std::erase_if(documents_, [&](const QarVar<QarDocument>& open) { return open == document; });
    ++changes_;
}

std::vector<QarISpecProxy_var> QarSession::Proxies() const
{
    std::vector<QarISpecProxy_var> all;
    for (const QarVar<QarDocument>& document : documents_)
        std::ranges::move(document->Proxies(), std::back_inserter(all));
    return all;
}

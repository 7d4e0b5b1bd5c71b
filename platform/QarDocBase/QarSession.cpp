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

QarVar<QarDocument> QarSession::FindOpen(const QarDocument* document) const
{
    const auto found = std::ranges::find(documents_, document, &QarVar<QarDocument>::operator->);
    return found == documents_.end() || (*found)->IsClosing() ? NULL_var : *found;
}

bool QarSession::IsMissing(const QarSpecObject& feature) const
{
    const auto lacksIt = [&](const QarVar<QarDocument>& document) {
        return &document->Absent() == feature.AbsentFrom();
    };
    return std::ranges::any_of(documents_, lacksIt);
}

std::vector<QarISpecProxy_var> QarSession::Proxies() const
{
    std::vector<QarISpecProxy_var> all;
    for (const QarVar<QarDocument>& document : documents_)
        std::ranges::move(document->Proxies(), std::back_inserter(all));
    return all;
}

/*
 * Keeps the clients of a part and runs them in order of priority each time the solver's update
 * event reaches the part. The first client to join starts the subscription to that event, and the
 * last to leave ends it. The manager notes whether a client joined as a provider, as an input or
 * as both, so that its removal withdraws it from the same places.
 */
#include "QarDocument.h"
#include "QarIJuxUpdatePriorityManager.h"
#include "QarIProviders.h"
#include "QarISpecEvents.h"
#include "QarSpecObjServices.h"
#include "QarUpdateKnowledgeSolver.h"

#include <algorithm>
#include <vector>

class QarJuxUpdatePriorityManager : public virtual QarIJuxUpdatePriorityManager
{
    QAR_CLASS(QarJuxUpdatePriorityManager, QarBaseUnknown, QarIJuxUpdatePriorityManager)
  public:
    HRESULT AddClient(const QarIJuxUpdatePriorityClient_var& client, int asProvider, int asInput) override;
    HRESULT RemoveClient(const QarIJuxUpdatePriorityClient_var& client) override;
    HRESULT RunClients() override;

  private:
    struct Client {
        QarIJuxUpdatePriorityClient_var client;
        bool isProvider, isInput;
    };

    QarISpecObject_var Part() const { return GetImpl(0); }
    QarIProviders_var Providers() const;
    std::vector<Client>::iterator Find(const QarIJuxUpdatePriorityClient_var& client)
    {
        return std::ranges::find(clients_, client, &Client::client);
    }
    void OnSolverUpdate(const char*, void*, QarNotification*, void*, int) { RunClients(); }

    std::vector<Client> clients_;
};
QAR_EXTENSION(QarJuxUpdatePriorityManager, "MechanicalPart", "AnalysisManager");

QarIProviders_var QarJuxUpdatePriorityManager::Providers() const
{
    const QarILinkableObject_var part = Part();
    return part ? part->GetDocument() : nullptr;
}

HRESULT QarJuxUpdatePriorityManager::AddClient(const QarIJuxUpdatePriorityClient_var& client, int asProvider,
                                               int asInput)
{
    if (!client) return E_FAIL;
    // A client that is already there keeps the roles it first joined with; the new ones are
    // ignored.
    if (Find(client) != clients_.end()) return S_FALSE;
    if (asProvider && client->FindInterface(IID_QarIUpdateProvider))
        if (const QarIProviders_var providers = Providers()) providers->AddProvider(IID_QarIUpdateProvider, client);
    if (asInput) QarSpecAddINUpdateExternal(Part(), client, 0);
    clients_.push_back({client, asProvider != 0, asInput != 0});
    if (clients_.size() == 1)
        QarISpecEvents_var(Part())->AddCallback(this, QarUpdateKnowledgeSolverEvent::ClassName(),
                                                &QarJuxUpdatePriorityManager::OnSolverUpdate, nullptr);
    return S_OK;
}

HRESULT QarJuxUpdatePriorityManager::RemoveClient(const QarIJuxUpdatePriorityClient_var& client)
{
    const auto found = Find(client);
    if (!client || found == clients_.end()) return E_FAIL;
    // Copied, because the erasure ends the life of the entry, while its roles are still needed
    // below.
    const Client removed = *found;
    clients_.erase(found);
    if (removed.isProvider)
        if (const QarIProviders_var providers = Providers()) providers->RemoveProvider(IID_QarIUpdateProvider, client);
    if (removed.isInput) QarSpecRemoveINExternal(Part(), client);
    if (clients_.empty()) QarISpecEvents_var(Part())->RemoveCallback(this, 0);
    return S_OK;
}

HRESULT QarJuxUpdatePriorityManager::RunClients()
{
    // The turns are a list of their own, so a client that joins or leaves during the run doesn't
    // disturb the loop. One that joins waits for the next run.
    std::vector<std::pair<int, QarIJuxUpdatePriorityClient_var>> turns;
    for (const Client& entry : clients_) {
        int priority = 0;
        entry.client->GetPriority(priority);
        turns.emplace_back(priority, entry.client);
    }
    // Lower numbers run first, and equal ones in the order in which they joined: priorities 5, 0,
    // 5 run as second, first, third.
    std::ranges::stable_sort(turns, {}, &decltype(turns)::value_type::first);
    // Each may remove others, or delete them.
    for (const auto& [priority, client] : turns)
        if (!client->IsNull()) client->RunPriorityUpdate();
    return S_OK;
}

#pragma once

#include "QarIJuxUpdatePriorityClient.h"

// Answered by parts: runs their clients when the knowledge solver updates the part.
class QarIJuxUpdatePriorityManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxUpdatePriorityManager)

    // The document can be told that the client provides updates, and the part that the client's feature is an input.
    // S_FALSE for a known client.
    virtual HRESULT AddClient(const QarIJuxUpdatePriorityClient_var& client, int asProvider, int asInput) = 0;
    // E_FAIL for an unknown one.
    virtual HRESULT RemoveClient(const QarIJuxUpdatePriorityClient_var& client) = 0;
    // In ascending priority; equal ones in the order in which they were added.
    virtual HRESULT RunClients() = 0;
};

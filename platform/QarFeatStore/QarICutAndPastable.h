#pragma once

#include "QarKnowledgeInterfaces.h"

// Deletes objects of a container, as the user's command does.
class QarICutAndPastable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarICutAndPastable)

    // All that goes with the objects. Empty: they can't be deleted.
    virtual HRESULT ExtractBoundary(const QarListValQarBaseUnknown_var& objects,
                                    QarListValQarBaseUnknown_var& boundary) = 0;
    virtual HRESULT Remove(const QarListValQarBaseUnknown_var& boundary) = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

class QarTime;

// Follows a source outside the document.
class QarISynchronize : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISynchronize)

    // 0 to be synchronised, 1 up to date, 2 can't tell.
    virtual HRESULT SynchronizeStatus(int& status) = 0;
    virtual HRESULT Synchronize() = 0;
    virtual HRESULT GetLastSynchronizedTime(QarTime& time) = 0;
    // When the source was changed.
    virtual HRESULT GetReferenceTime(QarTime& time) = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// The state of a feature in the update, as QarISpecObject tells it. Answered by every feature.
class QarISpecUpdate : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecUpdate)

    virtual int IsUpToDate(const QarBaseUnknown_var& domain = NULL_var) = 0;
    virtual HRESULT Update(const QarBaseUnknown_var& domain = NULL_var) = 0;
    virtual int GetUpdateStamp() const = 0;
};

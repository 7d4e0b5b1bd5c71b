#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIProviders);
QAR_INTERFACE(QarIUpdateProvider); // only asked for

// Answered by documents: who provides something for them, under the identifier of an interface.
class QarIProviders : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIProviders)

    virtual HRESULT AddProvider(const IID& id, const QarBaseUnknown_var& provider) = 0;
    // An unknown one is harmless.
    virtual HRESULT RemoveProvider(const IID& id, const QarBaseUnknown_var& provider) = 0;
};

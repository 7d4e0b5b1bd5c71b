#pragma once

#include "QarListVal.h"

QAR_INTERFACE(QarIContextualLinkManager);

// Answered by the products in whose context parts may use parameters of others.
class QarIContextualLinkManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIContextualLinkManager)

    // From the first product to the parameter in the second one.
    virtual HRESULT MakeContextualLink(const QarListValQarBaseUnknown_var& products,
                                       const QarBaseUnknown_var& parameter, QarBaseUnknown_var& link) = 0;
};

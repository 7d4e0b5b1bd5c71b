#pragma once

#include "QarListVal.h"

QAR_INTERFACE(QarIXDLLinkFactory);

// Makes the links by which a document refers to objects of others.
class QarIXDLLinkFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIXDLLinkFactory)

    // The document and the object in it. May succeed without a link.
    virtual HRESULT CreateLink(const QarListValQarBaseUnknown_var& pointed, const char* kind, const char* role,
                               QarBaseUnknown_var& link) = 0;
};

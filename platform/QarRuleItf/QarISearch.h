#pragma once

#include "QarBaseUnknown.h"
#include "QarListVal.h"

QAR_INTERFACE(QarISearch);

// Asked by the search command, which walks the tree of features.
class QarISearch : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISearch)

    // Appends what to search in. A null list is made new and then owned by the caller.
    virtual HRESULT GetChildren(const QarBaseUnknown_var& object, QarListValQarBaseUnknown_var*& children) = 0;
};

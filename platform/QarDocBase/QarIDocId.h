#pragma once

#include "QarKnowledgeInterfaces.h"

// Tells where a document is stored.
class QarIDocId : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDocId)

    // Of class "File" for the file system. May be null.
    virtual QarBaseUnknown_var GetEnvironment() = 0;
    virtual QarUnicodeString GetPath() = 0;
};

using QarListPtrQarIDocId = QarListVal<QarIDocId*>;

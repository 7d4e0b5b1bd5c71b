#pragma once

#include "QarIDocId.h"

// A document as an environment knows it.
struct QarDocDescriptor {
    QarIDocId_var id;
    QarUnicodeString type; // xls, xlsx, xlsm, txt, 123
};

// Where documents are stored: the file system, or data management.
class QarIDocEnvironment : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDocEnvironment)

    // With one reference; null on failure. The type is "xls", whatever the file is.
    virtual QarIDocId* GetDocId(const QarUnicodeString& path, const char* type) = 0;
    virtual HRESULT GetDescriptor(QarIDocId* id, QarDocDescriptor& descriptor) = 0;
};

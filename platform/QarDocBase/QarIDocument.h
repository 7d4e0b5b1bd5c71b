#pragma once

#include "QarIDocId.h"

class QarDocument;

QAR_INTERFACE(QarIDocument);

// A file that an object uses, as data management sees it.
class QarIDocument : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDocument)

    virtual QarUnicodeString GetType() = 0;
    // May be null.
    virtual QarIDocId* GetDocId() = 0;
    // The path; empty for none.
    virtual QarUnicodeString GetStorageName() = 0;
    virtual QarUnicodeString DisplayName() = 0;
    virtual QarBaseUnknown_var GetDocEnvironment() = 0;
    // Null for what no document of the suite is.
    virtual QarDocument* GetQarDocument() = 0;
};

#pragma once

#include "QarBaseUnknown.h"

class QarDocument;

QAR_INTERFACE(QarIPDMNomadNaming);

// Answered by the environment of documents that data management keeps.
class QarIPDMNomadNaming : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPDMNomadNaming)

    // The object that stands for the document there, or null.
    virtual HRESULT GetDocumentObject(QarDocument* document, QarBaseUnknown_var& object) = 0;
};

#pragma once

#include "QarIDocument.h"

QAR_INTERFACE(QarIDocumentProxy, QarIDocument);

// Stands for a document that data management may not have fetched yet.
class QarIDocumentProxy : public virtual QarIDocument
{
    QAR_INTERFACE_CLASS(QarIDocumentProxy)

    virtual QarIDocument* GetIDocument() = 0;
};

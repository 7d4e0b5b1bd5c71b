#pragma once

#include "QarKnowledgeInterfaces.h"

class QarDocument;

// What other documents can refer to: features, containers and documents.
class QarILinkableObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarILinkableObject)

    // Null for what is in none.
    virtual QarDocument* GetDocument() = 0;
};

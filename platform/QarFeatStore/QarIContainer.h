#pragma once

#include "QarKnowledgeInterfaces.h"

// Holds the features of a document, or a part of them.
class QarIContainer : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIContainer)

    // Appends the features that answer the interface, in order of creation.
    virtual void ListMembers(const char* interfaceName, QarListValQarBaseUnknown_var& members) const = 0;
};

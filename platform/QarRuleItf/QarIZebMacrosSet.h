#pragma once

#include "QarKnowledgeInterfaces.h"

// Only tested for: the set that holds the scripts of a document.
class QarIZebMacrosSet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMacrosSet)
};

#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIStructureAnalyse);

// Tells the tree of a document which objects a feature reads and makes. Each appends those that answer the interface.
class QarIStructureAnalyse : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIStructureAnalyse)

    virtual void ListInputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) = 0;
    virtual void ListDirectInputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) = 0;
    virtual void ListOutputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) = 0;
    virtual void ListDirectOutputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) = 0;
};

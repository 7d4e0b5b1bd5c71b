#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIRelationAnalyse);

// Tells which objects a relation reads and makes.
class QarIRelationAnalyse : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIRelationAnalyse)

    enum Mode : unsigned { Inputs = 0, Outputs = 1, All = 2 };

    // Appends those that answer the interface. `recursive` not 0: also what the relations among them read or make.
    virtual void Analyse(const char* interfaceName, QarListValQarBaseUnknown_var& result, unsigned mode,
                         unsigned char recursive) = 0;
};

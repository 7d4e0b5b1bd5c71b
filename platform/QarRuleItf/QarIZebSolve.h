#pragma once

#include "QarKnowledgeInterfaces.h"

// Brings design tables, parameter sets and relation sets up to date.
class QarIZebSolve : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebSolve)

    // 0 = solved.
    virtual HRESULT Solve() = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Brings design tables, parameter and relation sets up to date. 0 = solved.
class QarIZebSolve : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebSolve)

    virtual HRESULT Solve() = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// A knowledge pattern of another library: makes objects and keeps them up to date. Evaluations look for this interface
// on their relation.
class QarIJuxPattern : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxPattern)

    // 0 or more: the pattern takes the assignment to this parameter over.
    virtual HRESULT OfferParameter(const QarIZebParm_var& parameter) = 0;
    // Mode 1: a severe error stops the evaluation.
    virtual HRESULT GetMode(int& mode) = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Knowledge patterns of other libraries. 0 or more from the first: the pattern takes the assignment over. Mode 1: a
// severe error stops the evaluation. Mostly only tested for; none by default, a test double has a settable mode.
class QarIJuxPattern : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxPattern)

    virtual HRESULT OfferParameter(const QarIZebParm_var& parameter) = 0;
    virtual HRESULT GetMode(int& mode) = 0;
};

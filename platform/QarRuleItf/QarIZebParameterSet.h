#pragma once

#include "QarIZebNaming.h"

// A set of parameters.
class QarIZebParameterSet : public virtual QarIZebNaming
{
    QAR_INTERFACE_CLASS(QarIZebParameterSet)

    // New list of all that lie in it, at any depth.
    virtual QarListValQarBaseUnknown_var* ListParameters() = 0;
};

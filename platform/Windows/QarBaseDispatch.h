#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarBaseDispatch);

// An object that scripts can reach.
class QarBaseDispatch : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarBaseDispatch)
};

#pragma once

#include "QarBaseUnknown.h"

// A piece of a shape. It is only passed on.
class QarCell : public virtual QarBaseUnknown
{
    QAR_CLASS(QarCell, QarBaseUnknown)
};
using QarCell_var = QarVar<QarCell>;

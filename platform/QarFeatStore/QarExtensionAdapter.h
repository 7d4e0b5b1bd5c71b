#pragma once

#include "QarBaseUnknown.h"

// Base of the engine's extensions of containers. GetImpl(0) is the container.
class QarExtensionAdapter : public virtual QarBaseUnknown
{
    QAR_CLASS(QarExtensionAdapter, QarBaseUnknown)
};

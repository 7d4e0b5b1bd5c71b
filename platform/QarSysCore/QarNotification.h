#pragma once

#include "QarBaseUnknown.h"

// Base of the notifications that carry data to the callbacks. May live on the stack of whoever dispatches it.
class QarNotification : public virtual QarBaseUnknown
{
    QAR_CLASS(QarNotification, QarBaseUnknown)
};

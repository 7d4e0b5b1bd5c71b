#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIContentObjectEvents);

// The link to a workbook as publisher: somebody has changed the workbook in its program, or closed it there.
class QarIContentObjectEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIContentObjectEvents)

    virtual const char* GetModifiedNotification() = 0;
    virtual const char* GetCloseNotification() = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarUuid.h"

// Identifies a feature for ever, also in copies and later revisions of its document.
class QarIUuid : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIUuid)

    virtual const QarUuid* GetUuid() = 0;
};

#pragma once

#include "QarBaseUnknown.h"
#include "QarStatus.h"

QAR_INTERFACE(QarIXDLLink);

// Such a link. An existing one may lead to another object than the one it was asked for.
class QarIXDLLink : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIXDLLink)

    virtual HRESULT GetTarget(QarBaseUnknown_var& target) = 0;
};

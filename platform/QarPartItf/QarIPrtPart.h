#pragma once

#include "QarosProduct.h"

QAR_INTERFACE(QarIPrtPart);

// Answered by the root feature of a mechanical part.
class QarIPrtPart : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPrtPart)

    // The one that the part is for an assembly.
    virtual QarosProduct_var GetProduct() = 0;
};

#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIPrdPLMPersistency);

// Answered by documents of products that data management keeps.
class QarIPrdPLMPersistency : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPrdPLMPersistency)

    // 1: managed as a product.
    virtual HRESULT GetProductState(int& state) = 0;
    virtual HRESULT GetVaultState(int& state) = 0;
};

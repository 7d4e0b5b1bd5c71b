#pragma once

#include "QarosProduct.h"

// What a product publishes, in the order in which the user sees it.
class QarosPublications : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosPublications)

    virtual HRESULT get_Count(int& count) = 0;
    // Index from 1. With one reference for the caller.
    virtual HRESULT Item(const VARIANT& index, QarBaseDispatch*& publication) = 0;
};

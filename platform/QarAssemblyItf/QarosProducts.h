#pragma once

#include "QarosProduct.h"

QAR_INTERFACE(QarosProductDocument);

// What a product can lie in: the products of another one, or a document.
class QarosProducts : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosProducts)

    // The product that they belong to. With one reference for the caller.
    virtual HRESULT get_Parent(QarBaseDispatch*& parent) = 0;
    virtual HRESULT get_Count(int& count) = 0;
    // Index from 1. With one reference for the caller.
    virtual HRESULT Item(const VARIANT& index, QarBaseDispatch*& product) = 0;
};

// Its implementation is the document.
class QarosProductDocument : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosProductDocument)
};

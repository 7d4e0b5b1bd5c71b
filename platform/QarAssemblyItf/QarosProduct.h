#pragma once

#include "QarBaseDispatch.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarosProduct);
QAR_INTERFACE(QarosProducts);
QAR_INTERFACE(QarosPublications);

// A product of an assembly, as automation sees it. Answering this makes an object a product.
class QarosProduct : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarosProduct)

    // Freed by the caller.
    virtual HRESULT get_Name(BSTR& name) = 0;
    // What it lies in: a QarosProducts or a QarosProductDocument. With one reference for the caller.
    virtual HRESULT get_Parent(QarBaseDispatch*& parent) = 0;
    // The product that an instance stands for, which carries parameters and attributes; a root product gives itself.
    // Null: there is no other. With one reference for the caller.
    virtual HRESULT get_ReferenceProduct(QarosProduct*& product) = 0;
    // Null: there are none. With one reference for the caller.
    virtual HRESULT get_Products(QarosProducts*& products)
    {
        products = nullptr;
        return S_OK;
    }
    virtual HRESULT get_Publications(QarosPublications*& publications)
    {
        publications = nullptr;
        return S_OK;
    }
};

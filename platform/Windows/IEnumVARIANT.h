#pragma once

#include "QarBaseDispatch.h"

QAR_INTERFACE(IEnumVARIANT, QarBaseDispatch);

// What "For Each" goes through. Calls by name hand it on as an object.
class IEnumVARIANT : public virtual QarBaseDispatch
{
    QAR_INTERFACE_CLASS(IEnumVARIANT)

    // The next items, which belong to the caller. S_FALSE when there are fewer than asked; `fetched` may be null.
    virtual HRESULT Next(unsigned count, VARIANT* items, unsigned* fetched) = 0;
    // S_FALSE when the end comes first.
    virtual HRESULT Skip(unsigned count) = 0;
    virtual HRESULT Reset() = 0;
    // At the same place. With one reference for the caller.
    virtual HRESULT Clone(IEnumVARIANT*& copy) = 0;
};

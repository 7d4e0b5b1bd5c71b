#pragma once

#include "Bstr.h"
#include "QarBaseUnknown.h"

// What is used while names are turned into objects.
class IBindCtx : public virtual QarBaseUnknown
{
    QAR_CLASS(IBindCtx, QarBaseUnknown)
};

// The name of an object of another program.
class IMoniker : public virtual QarBaseUnknown
{
  public:
    virtual HRESULT BindToObject(IBindCtx* context, IMoniker* left, const IID& interface, void** object) = 0;
};

HRESULT CreateBindCtx(unsigned reserved, IBindCtx*& context);
// Fails: no program registers its objects under names.
HRESULT MkParseDisplayName(IBindCtx* context, const OLECHAR* name, unsigned& eaten, IMoniker*& moniker);

/*
 * Hands out new bind contexts and turns down every display name, with nothing eaten.
 */
#include "IMoniker.h"

HRESULT CreateBindCtx(unsigned, IBindCtx*& context)
{
    context = new IBindCtx;
    return S_OK;
}

HRESULT MkParseDisplayName(IBindCtx*, const OLECHAR*, unsigned& eaten, IMoniker*& moniker)
{
    eaten = 0;
    moniker = nullptr;
    return E_FAIL;
}

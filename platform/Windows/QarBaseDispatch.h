#pragma once

#include "QarBaseUnknown.h"
#include "Variant.h"

class QarUnicodeString;

using DISPID = int;
inline constexpr int DISPATCH_METHOD = 1, DISPATCH_PROPERTYGET = 2, DISPATCH_PROPERTYPUT = 4;

inline constexpr HRESULT DISP_E_MEMBERNOTFOUND = static_cast<HRESULT>(0x80020003u);
inline constexpr HRESULT DISP_E_EXCEPTION = static_cast<HRESULT>(0x80020009u);
inline constexpr HRESULT DISP_E_BADPARAMCOUNT = static_cast<HRESULT>(0x8002000Eu);

QAR_INTERFACE(QarBaseDispatch);

// An automation object: scripts can reach it, and the objects of a spreadsheet program are of this kind. Its operations
// don't throw (QarStatusOf.h).
class QarBaseDispatch : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarBaseDispatch)

    // Calls a member by its name, letter case ignored. Kinds are bits; a new value of a property is the last argument.
    // The arguments stay the caller's. The result may be null; else it comes in empty and is the caller's afterwards.
    virtual HRESULT InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                                 VARIANT* result);

    // Calls a member by its number. The arguments stay the caller's; a new value of a property is the last one. The
    // result comes in empty and is the caller's afterwards. DISP_E_EXCEPTION comes with the program's own message in
    // `error`.
    virtual HRESULT Invoke(DISPID, int /*kind*/, const VARIANT* /*arguments*/, int /*count*/, VARIANT* /*result*/,
                           QarUnicodeString& /*error*/)
    {
        return DISP_E_MEMBERNOTFOUND;
    }
};

using IDispatch = QarBaseDispatch;
using IUnknown = QarBaseUnknown;

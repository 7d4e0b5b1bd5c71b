/*
 * Converts texts between the ANSI code page and UTF-16, finds the automation object that a moniker
 * names, and moves such objects between variants and dispatch drivers. The main concern is who
 * frees or releases what. The two conversions use different allocators, and the functions for
 * monikers and variants pass references on instead of sharing them.
 */
#include "QarZebOleServices.h"

#include "CodePage.h"
#include "Ole.h"

#include <cstdlib>
#include <cstring>
#include <string>

HRESULT AnsiToUnicode(const char* text, OLECHAR** result)
{
    *result = nullptr;
    // No text is no error: the result is null.
    if (!text) return S_OK;
    // The end mark is converted too, so the result is terminated. No text needs more UTF-16 units
    // than it has bytes, so this size is enough.
    const std::size_t size = std::strlen(text) + 1;
    auto* wide = static_cast<OLECHAR*>(CoTaskMemAlloc(size * sizeof(OLECHAR)));
    if (!wide) return E_OUTOFMEMORY;
    if (!MultiByteToWideChar(0, 0, text, static_cast<int>(size), wide, static_cast<int>(size))) {
        CoTaskMemFree(wide);
        return HRESULT_FROM_WIN32(GetLastError());
    }
    *result = wide;
    return S_OK;
}

// The caller must release the result with free, but that of AnsiToUnicode with CoTaskMemFree.
HRESULT UnicodeToAnsi(const OLECHAR* text, char** result)
{
    *result = nullptr;
    if (!text) return S_OK;
    const int length = static_cast<int>(std::char_traits<OLECHAR>::length(text)) + 1;
    // The first call merely asks for the size, as one character may take several bytes.
    const int size = WideCharToMultiByte(0, 0, text, length, nullptr, 0, nullptr, nullptr);
    if (!size) return HRESULT_FROM_WIN32(GetLastError());
    auto* narrow = static_cast<char*>(std::malloc(size));
    if (!narrow) return E_OUTOFMEMORY;
    WideCharToMultiByte(0, 0, text, length, narrow, size, nullptr, nullptr);
    *result = narrow;
    return S_OK;
}

IDispatch* GetIDispatchFromMoniker(IMoniker* moniker, IBindCtx* context)
{
    // Both are taken over before the first return, so callers don't release them.
    const auto name = QarTake(moniker);
    auto binding = QarTake(context);
    if (!name) return nullptr;
    try {
        if (!binding) {
            IBindCtx* made = nullptr;
            if (FAILED(CreateBindCtx(0, made))) return nullptr;
            binding = QarTake(made);
        }
        void* object = nullptr;
        if (FAILED(name->BindToObject(binding, nullptr, IID_QarBaseUnknown, &object)) || !object) return nullptr;
        return QarGive(QarBaseDispatch_var(QarTake(static_cast<IUnknown*>(object))));
    } catch (const CException& error) {
        error.ReportError(MB_OK, 0);
        return nullptr;
    }
}

IDispatch* GetIDispatchFromMonikerString(const char* displayName)
{
    IBindCtx* context = nullptr;
    if (FAILED(CreateBindCtx(0, context))) return nullptr;
    OLECHAR* name = nullptr;
    AnsiToUnicode(displayName, &name);
    unsigned eaten = 0;
    IMoniker* moniker = nullptr;
    const HRESULT status = MkParseDisplayName(context, name, eaten, moniker);
    CoTaskMemFree(name);
    // Called even if the name couldn't be parsed, since the context is released there and not
    // here.
    return GetIDispatchFromMoniker(SUCCEEDED(status) ? moniker : nullptr, context);
}

void DispatchDriver2Variant(const COleDispatchDriver& driver, VARIANT& value)
{
    value = {VT_DISPATCH, {.pdispVal = driver.GetDispatch()}};
}

void Variant2DispatchDriver(VARIANT& value, COleDispatchDriver& driver)
{
    if (value.vt != VT_DISPATCH || !value.pdispVal) return;
    driver.AttachDispatch(value.pdispVal);
    // The driver now holds the reference. VariantInit empties the variant without releasing it, so
    // that clearing the variant later doesn't release the object a second time.
    VariantInit(&value);
}

bool AttachObject(COleDispatchDriver& driver, any result)
{
    if (result->vt != VT_DISPATCH || !result->pdispVal) return false;
    // Detach makes the variant give up the object, which then belongs to the driver.
    driver.AttachDispatch(result.Detach().pdispVal);
    return true;
}

#pragma once

#include "COleDispatchDriver.h"
#include "IMoniker.h"

// Between the system's code page and UTF-16. The caller frees the first result with CoTaskMemFree, the second one with
// free. Null gives null.
HRESULT AnsiToUnicode(const char* text, OLECHAR** result);
HRESULT UnicodeToAnsi(const OLECHAR* text, char** result);

// The object that a moniker names, with one reference, or null. Both take over a reference to the moniker and the
// context, which may be null. Errors are shown.
IDispatch* GetIDispatchFromMoniker(IMoniker* moniker, IBindCtx* context);
IDispatch* GetIDispatchFromMonikerString(const char* displayName);

// The value borrows the driver's object, so it isn't cleared.
void DispatchDriver2Variant(const COleDispatchDriver& driver, VARIANT& value);
// Moves an object into the driver. Another value changes nothing.
void Variant2DispatchDriver(VARIANT& value, COleDispatchDriver& driver);
// The same for the result of a call. False when it is no object.
bool AttachObject(COleDispatchDriver& driver, any result);

#pragma once

#include "any.h"

#include <span>

// What scripts do with objects. The objects aren't null. Failures are thrown as QarScriptErrors without line.

inline QarBaseDispatch* QarScriptObjectIn(const any& value)
{
    return value->vt == VT_DISPATCH ? value->pdispVal : nullptr;
}

// Calls a method or reads a property.
any QarScriptGetMember(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments);
// The new value is the last argument.
void QarScriptPutMember(QarBaseDispatch& object, const QarUnicodeString& name, std::span<const any> arguments);
// The value that is assigned to the target without "Set": an object gives its default member.
any QarScriptValueFor(const QarUnicodeString& target, const any& value);
// Whether the object has a settable default member.
bool QarScriptCanSetValue(const any& object);
// An object with a settable default member stays in the variable and takes the value there.
void QarScriptAssign(any& variable, any value, const QarUnicodeString& name = {});

// An enumerator of the collection.
any QarScriptBeginItems(const any& collection);
// Whether there is one.
bool QarScriptNextItem(const any& items, any& item);

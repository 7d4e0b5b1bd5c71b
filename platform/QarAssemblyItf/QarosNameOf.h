#pragma once

#include "Bstr.h"
#include "QarUnicodeString.h"
#include "QarVar.h"

// The name of whatever scripts know by one; empty when it has none.
template <class Named>
QarUnicodeString QarosNameOf(const QarVar<Named>& object)
{
    BSTR text = nullptr;
    QarUnicodeString name;
    if (!object || FAILED(object->get_Name(text)) || !text) return name;
    name.BuildFromBSTR(text);
    SysFreeString(text);
    return name;
}

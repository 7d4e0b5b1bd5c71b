#pragma once

#include "QarISpecObject.h"

// What the suite's libraries ask of knowledge objects.
class QarZebServices
{
  public:
    // Out of its document and its father, with all that goes with it. E_FAIL when the object is no feature, is the root
    // of its document, or is still there afterwards.
    static HRESULT DeleteObject(const QarBaseUnknown_var& object);

    // Whether the object belongs to an instance of a user-defined feature, and to which one.
    static int IsSpecUnderUdF(const QarBaseUnknown_var& object);
    static int IsSpecUnderUdF(const QarBaseUnknown_var& object, QarBaseUnknown_var& instance);

    // Appends one feature for each object, null for what is none.
    static void ConvertListBUtoSO(const QarListValQarBaseUnknown_var& objects, QarListValQarISpecObject_var& features);

    // Name of a notification: parameters have changed, and all relations that depend on them are evaluated.
    static const char* ParameterChangedAndRelationsEvaluated();
};

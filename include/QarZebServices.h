#pragma once

#include "QarZebParmServices.h"

// What the suite's libraries ask of knowledge objects.
class QarZebServices
{
  public:
    // Out of its document and its father, with all that goes with it. E_FAIL when the object is no feature, is the root
    // of its document, or is still there afterwards.
    static HRESULT DeleteObject(const QarBaseUnknown_var& object);

    // The sets of a parameter root into which new objects go. Adding makes the set when it is missing.

    static void AddToCurrentParameterSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root)
    {
        QarZebParmServices::AddToCurrentParameterSet(object, root);
    }
    static void AddToCurrentRelationSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root)
    {
        QarZebParmServices::AddToCurrentRelationSet(object, root);
    }
    static QarIZebParameterSet_var GetCurrentParameterSet(const QarIParmPublisher_var& root)
    {
        return QarZebParmServices::GetCurrentParameterSet(root);
    }
    static QarIZebRelationSet_var GetCurrentRelationSet(const QarIParmPublisher_var& root)
    {
        return QarZebParmServices::GetCurrentRelationSet(root);
    }
    // Out of the set, which deletes what nobody else holds.
    static void RemoveFromParameterSet(const QarBaseUnknown_var& object, int flag)
    {
        QarZebParmServices::RemoveFromParameterSet(object, flag);
    }
    static void RemoveFromRelationSet(const QarBaseUnknown_var& object, int);

    // Whether the object belongs to an instance of a user-defined feature, and to which one.
    static int IsSpecUnderUdF(const QarBaseUnknown_var& object);
    static int IsSpecUnderUdF(const QarBaseUnknown_var& object, QarBaseUnknown_var& instance);

    // Appends one feature for each object, null for what is none.
    static void ConvertListBUtoSO(const QarListValQarBaseUnknown_var& objects, QarListValQarISpecObject_var& features);

    // Name of a notification: parameters have changed, and all relations that depend on them are evaluated.
    static const char* ParameterChangedAndRelationsEvaluated();
};

#pragma once

#include "QarBaseUnknown.h"

class QarUnicodeString;

QAR_INTERFACE(QarIScriptMethodCall);

// One line of a script: a call of an automation object. What is added is kept in order.
class QarIScriptMethodCall : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptMethodCall)

    virtual void SetMethodName(const char* name) = 0;
    virtual void SetTarget(const QarBaseUnknown_var& object) = 0;
    virtual void AddText(const QarUnicodeString& text) = 0;
    // Both marks are 0 for an argument, 1 for the returned object.
    virtual void AddObject(const QarBaseUnknown_var& object, int isReturned, int isNamed) = 0;
    virtual void AddBoolean(int value, int isReturned, int isNamed) = 0;
};

#pragma once

#include "Bstr.h"
#include "QarBaseUnknown.h"
#include "Variant.h"

QAR_INTERFACE(QarICallTrac2);

// One call of an automation object in the journal of what the user does. Arguments count from 1, in call order.
class QarICallTrac2 : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarICallTrac2)

    // `returned`: number of the returned object, 0 for none.
    virtual void SetMethod(const char* name, int returned) = 0;
    virtual void SetTarget(const char* interfaceName, const QarBaseUnknown_var& object) = 0;
    virtual void SetArgument(int n, BSTR text) = 0;
    virtual void SetArgument(int n, const QarBaseUnknown_var& object) = 0;
    // A number, a truth value, or one of the others.
    virtual void SetArgument(int n, const VARIANT& value) = 0;
    // Later calls may name the returned object.
    virtual void SetReturned(int n, const QarBaseUnknown_var& object) = 0;
};

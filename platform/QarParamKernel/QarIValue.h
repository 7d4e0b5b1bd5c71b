#pragma once

#include "QarKnowledgeInterfaces.h"

// The value of a parameter or list as attributes and accessors see it.
class QarIValue : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIValue)

    virtual QarZeb::Boolean IsSet() const = 0;
    virtual void Unset() = 0;
    // The parameter's user access: 1 read-only, 3 writable.
    virtual QarZeb::Boolean IsReadOnly() const = 0;
    virtual void SetReadOnly(QarZeb::Boolean flag) = 0;
    virtual QarZeb::Boolean IsConst() const = 0;
    virtual void SetConst(QarZeb::Boolean flag) = 0;
    virtual QarUnicodeString Show() const = 0;
    // With status: negative, value untouched, when there is no such reading. Callers hand the status on. So the next
    // four.
    virtual HRESULT AsInteger(int& value) const = 0;
    virtual int AsInteger() const = 0;
    virtual HRESULT AsReal(double& value) const = 0;
    virtual double AsReal() const = 0;
    virtual HRESULT AsString(QarUnicodeString& value) const = 0;
    virtual QarUnicodeString AsString() const = 0;
    virtual HRESULT AsBoolean(QarZeb::Boolean& value) const = 0;
    virtual QarZeb::Boolean AsBoolean() const = 0;
    // Of a list: the list.
    virtual HRESULT AsObject(QarBaseUnknown_var& value) const = 0;
    virtual QarBaseUnknown_var AsObject() const = 0;
    // True when equal.
    virtual QarZeb::Boolean Compare(const QarIValue_var& other) const = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Ranges and authorised values of a parameter. A thin view: all it holds lives with the parameter. Numbers are in the
// type's own unit.
class QarIParmManipulator : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmManipulator)

    // Bounds belong to the range. 0 for hasLow or hasHigh: no bound. Setting a range doesn't move the value.
    virtual void SetRange(double low, int hasLow, double high, int hasHigh) = 0;
    // Exactly what was set; zeros at first.
    virtual void GetRange(double& low, int& hasLow, double& high, int& hasHigh) const = 0;
    // Only kept; 5 and 10 at first.
    virtual void SetFirstNumber(int) = 0;
    virtual int GetFirstNumber() const = 0;
    virtual void SetSecondNumber(int) = 0;
    virtual int GetSecondNumber() const = 0;
    // Only kept. The lists stay the parameter's.
    virtual void AddFirstValue(double) = 0;
    virtual const QarRawColldouble* GetFirstValues() const = 0;
    virtual void AddSecondValue(double) = 0;
    virtual const QarRawColldouble* GetSecondValues() const = 0;
    // The first for String, the second for every kind of Real.
    virtual void SetAuthorizedValues(const QarListValQarUnicodeString&) = 0;
    virtual void SetAuthorizedValues(const QarRawColldouble&) = 0;
    // Empty: no restriction.
    virtual void GetAuthorizedValues(QarListValQarUnicodeString&) const = 0;
    virtual void GetAuthorizedValues(QarRawColldouble&) const = 0;
    virtual int HasAuthorizedValues() const = 0;
    virtual void ResetAuthorizedValues() = 0;
    // The parameter.
    virtual HRESULT GetOwner(QarBaseUnknown_var& owner) const = 0;
};

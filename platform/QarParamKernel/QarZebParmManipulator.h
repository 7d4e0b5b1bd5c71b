#pragma once

#include "QarZebParmLimits.h"

// Shows the limits of a parameter, which it holds meanwhile.
class QarZebParmManipulator : public virtual QarIParmManipulator
{
    QAR_CLASS(QarZebParmManipulator, QarBaseUnknown, QarIParmManipulator)
  public:
    QarZebParmManipulator(const QarBaseUnknown_var& owner, QarZebParmLimits& limits) : owner_(owner), limits_(limits) {}

    void SetRange(double low, int hasLow, double high, int hasHigh) override;
    void GetRange(double& low, int& hasLow, double& high, int& hasHigh) const override;
    void SetFirstNumber(int number) override { limits_.firstNumber = number; }
    int GetFirstNumber() const override { return limits_.firstNumber; }
    void SetSecondNumber(int number) override { limits_.secondNumber = number; }
    int GetSecondNumber() const override { return limits_.secondNumber; }
    void AddFirstValue(double value) override { limits_.firstValues.Append(value); }
    const QarRawColldouble* GetFirstValues() const override { return &limits_.firstValues; }
    void AddSecondValue(double value) override { limits_.secondValues.Append(value); }
    const QarRawColldouble* GetSecondValues() const override { return &limits_.secondValues; }
    void SetAuthorizedValues(const QarListValQarUnicodeString& values) override { limits_.authorizedTexts = values; }
    void SetAuthorizedValues(const QarRawColldouble& values) override { limits_.authorizedNumbers = values; }
    void GetAuthorizedValues(QarListValQarUnicodeString& values) const override { values = limits_.authorizedTexts; }
    void GetAuthorizedValues(QarRawColldouble& values) const override { values = limits_.authorizedNumbers; }
    int HasAuthorizedValues() const override { return limits_.HasAuthorized(); }
    void ResetAuthorizedValues() override;
    HRESULT GetOwner(QarBaseUnknown_var& owner) const override;

  private:
    QarBaseUnknown_var owner_;
    QarZebParmLimits& limits_;
};

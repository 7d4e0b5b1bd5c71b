/*
 * Gives access to a parameter's limits through the manipulator interface without keeping a copy.
 * Setters write a member of the shared limits and then call LimitsChanged on the parameter;
 * getters read the same structure directly. A new setter has to keep that order, or the parameter
 * would react to the old limits.
 */
#pragma once

#include "QarZebParmBase.h"

// Shows the limits of a parameter, which it holds meanwhile.
class QarZebParmManipulator : public virtual QarIParmManipulator
{
    QAR_CLASS(QarZebParmManipulator, QarBaseUnknown, QarIParmManipulator)
  public:
    // The parameter has limits.
    explicit QarZebParmManipulator(const QarVar<QarZebParmBase>& parameter) : parameter_(parameter) {}

    void SetRange(double low, int hasLow, double high, int hasHigh) override;
    void GetRange(double& low, int& hasLow, double& high, int& hasHigh) const override;
    void SetFirstNumber(int number) override { Set(&QarZebParmLimits::firstNumber, number); }
    int GetFirstNumber() const override { return Limits().firstNumber; }
    void SetSecondNumber(int number) override { Set(&QarZebParmLimits::secondNumber, number); }
    int GetSecondNumber() const override { return Limits().secondNumber; }
    void AddFirstValue(double value) override { Add(&QarZebParmLimits::firstValues, value); }
    // Points into the parameter's own list, so later additions show through it and it must not
    // outlive the limits.
    const QarRawColldouble* GetFirstValues() const override { return &Limits().firstValues; }
    void AddSecondValue(double value) override { Add(&QarZebParmLimits::secondValues, value); }
    const QarRawColldouble* GetSecondValues() const override { return &Limits().secondValues; }
    // Texts and numbers are separate members; setting one list leaves the other in place.
    void SetAuthorizedValues(const QarListValQarUnicodeString& values) override
    {
        Set(&QarZebParmLimits::authorizedTexts, values);
    }
    void SetAuthorizedValues(const QarRawColldouble& values) override
    {
        Set(&QarZebParmLimits::authorizedNumbers, values);
    }
    void GetAuthorizedValues(QarListValQarUnicodeString& values) const override { values = Limits().authorizedTexts; }
    void GetAuthorizedValues(QarRawColldouble& values) const override { values = Limits().authorizedNumbers; }
    int HasAuthorizedValues() const override { return Limits().HasAuthorized(); }
    void ResetAuthorizedValues() override;
    HRESULT GetOwner(QarBaseUnknown_var& owner) const override;

  private:
    // Const, yet it hands out a writable reference, since the limits belong to the parameter. It
    // dereferences without a test, which is why the constructor demands limits.
    QarZebParmLimits& Limits() const { return *parameter_->limits_; }
    // The type is deduced from both arguments, so the value must match the member's type exactly.
    template <class Value>
    void Set(Value QarZebParmLimits::*member, const Value& value)
    {
        Limits().*member = value;
        parameter_->LimitsChanged();
    }
    // Appends without looking for duplicates.
    void Add(QarRawColldouble QarZebParmLimits::*member, double value)
    {
        (Limits().*member).Append(value);
        parameter_->LimitsChanged();
    }

    QarVar<QarZebParmBase> parameter_;
};

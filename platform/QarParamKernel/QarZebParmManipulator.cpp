/*
 * Reads and writes the limits that the parameter itself keeps, so two manipulators of one
 * parameter see the same values.
 */
#include "QarZebParmManipulator.h"

void QarZebParmManipulator::SetRange(double low, int hasLow, double high, int hasHigh)
{
    QarZebParmLimits& limits = Limits();
    limits.low = low;
    limits.hasLow = hasLow;
    limits.high = high;
    limits.hasHigh = hasHigh;
    // Comes after the four assignments, so the parameter doesn't react to a new low bound beside
    // an old high one.
    parameter_->LimitsChanged();
}

void QarZebParmManipulator::GetRange(double& low, int& hasLow, double& high, int& hasHigh) const
{
    const QarZebParmLimits& limits = Limits();
    low = limits.low;
    hasLow = limits.hasLow;
    high = limits.high;
    hasHigh = limits.hasHigh;
}

// The range stays in force.
void QarZebParmManipulator::ResetAuthorizedValues()
{
    Limits().authorizedNumbers.RemoveAll();
    Limits().authorizedTexts.RemoveAll();
    parameter_->LimitsChanged();
}

HRESULT QarZebParmManipulator::GetOwner(QarBaseUnknown_var& owner) const
{
    owner = parameter_;
    return S_OK;
}

#include "QarZebParmManipulator.h"

void QarZebParmManipulator::SetRange(double low, int hasLow, double high, int hasHigh)
{
    limits_.low = low;
    limits_.hasLow = hasLow;
    limits_.high = high;
    limits_.hasHigh = hasHigh;
}

void QarZebParmManipulator::GetRange(double& low, int& hasLow, double& high, int& hasHigh) const
{
    low = limits_.low;
    hasLow = limits_.hasLow;
    high = limits_.high;
    hasHigh = limits_.hasHigh;
}

void QarZebParmManipulator::ResetAuthorizedValues()
{
    limits_.authorizedNumbers.RemoveAll();
    limits_.authorizedTexts.RemoveAll();
}

HRESULT QarZebParmManipulator::GetOwner(QarBaseUnknown_var& owner) const
{
    owner = owner_;
    return S_OK;
}

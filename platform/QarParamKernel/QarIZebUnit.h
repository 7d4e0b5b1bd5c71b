#pragma once

#include "QarKnowledgeInterfaces.h"

// A way of writing numbers: mm, inch.
class QarIZebUnit : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebUnit)

    // As written after a number.
    virtual QarUnicodeString Symbol() const = 0;
    virtual QarIZebMagnitude_var Magnitude() const = 0;
    // From this unit to the storage unit, and back.
    virtual double ConvertToMKS(double value) const = 0;
    virtual double ConvertFromMKS(double value) const = 0;
    // As the magnitude's; a number without unit is in this one.
    virtual QarZeb::Boolean ReadText(const QarUnicodeString& text, double& value) const = 0;
    // A value in storage units as text in this unit.
    virtual QarUnicodeString Show(double value, int flag) const = 0;
};

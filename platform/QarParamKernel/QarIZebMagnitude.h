#pragma once

#include "QarKnowledgeInterfaces.h"

// A type that measures something. Null when asked of Real, Integer, Boolean and so on.
class QarIZebMagnitude : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMagnitude)

    // The type's name; documents store it.
    virtual QarUnicodeString Name() const = 0;
    // What is measured.
    virtual QarIZebMKSUnit_var MKS() const = 0;
    // Storage unit.
    virtual QarIZebUnit_var MKSUnit() const = 0;
    // Unit of display, of numbers typed without a unit, of stored values, ranges and authorised values. Fixed.
    virtual QarIZebUnit_var Unit() const = 0;
    // All QarIZebUnit of the magnitude.
    virtual const QarListValQarBaseUnknown_var* Units() const = 0;
    // 1e-6.
    virtual double Tolerance() const = 0;
    // Number with a unit of this magnitude, or without one (then in Unit()); value in storage units. False, value
    // untouched, when it does not read.
    virtual QarZeb::Boolean ReadText(const QarUnicodeString& text, double& value) const = 0;
};

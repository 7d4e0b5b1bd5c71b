/*
 * Converts between one unit and MKS with a factor and an offset from the table row. The two
 * conversions undo each other, so they must change together, and the factor must not be 0.
 */
#pragma once

#include "QarIZebUnit.h"
#include "QarZebMagnitudeTable.h"

class QarZebMagnitude;

// A unit of the table. Its magnitude owns it.
class QarZebUnit : public virtual QarIZebUnit
{
    QAR_CLASS(QarZebUnit, QarBaseUnknown, QarIZebUnit)
  public:
    QarZebUnit(const QarZebMagnitude& magnitude, const QarZebUnitRow& row);

    QarUnicodeString Symbol() const override { return symbol_; }
    QarIZebMagnitude_var Magnitude() const override;
    // The offset is added before scaling. With offset 1 and factor 2, 3 becomes (3 + 1) * 2 = 8,
    // and back 8 / 2 - 1 = 3.
    double ConvertToMKS(double value) const override { return (value + offset_) * factor_; }
    double ConvertFromMKS(double value) const override { return value / factor_ - offset_; }
    QarZeb::Boolean ReadText(const QarUnicodeString& text, double& value) const override;
    QarUnicodeString Show(double value, int flag) const override;

  private:
    const QarZebMagnitude& magnitude_;
    QarUnicodeString symbol_;
    double factor_, offset_;
};

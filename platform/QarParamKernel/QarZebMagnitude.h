#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarZebMagnitudeTable.h"
#include "QarZebVolatileType.h"

// A type that measures something, with its units.
class QarZebMagnitude : public QarZebVolatileType, public virtual QarIZebMagnitude
{
    QAR_CLASS(QarZebMagnitude, QarZebVolatileType, QarIZebMagnitude)
  public:
    QarZebMagnitude(const QarZebMagnitudeRow& row, const QarIZebType_var& super);

    QarUnicodeString Name() const override { return QarZebVolatileType::Name(); }
    QarIZebMKSUnit_var MKS() const override { return QarZebVolatileType::MKS(); }
    QarIZebUnit_var MKSUnit() const override { return storageUnit_; }
    QarIZebUnit_var Unit() const override { return unit_; }
    const QarListValQarBaseUnknown_var* Units() const override { return &units_; }
    double Tolerance() const override { return 1e-6; }
    QarZeb::Boolean ReadText(const QarUnicodeString& text, double& value) const override;

  private:
    QarListValQarBaseUnknown_var units_;
    QarIZebUnit_var storageUnit_, unit_;
};

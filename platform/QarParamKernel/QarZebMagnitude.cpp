#include "QarZebMagnitude.h"

#include "QarZebUnit.h"

#include <algorithm>

QarZebMagnitude::QarZebMagnitude(const QarZebMagnitudeRow& row, const QarIZebType_var& super)
    : QarZebVolatileType(row.name, row.name, super,
                         row.exponents == QarZebMKSUnit::Exponents{}
                             ? QarZebMKSUnit::Plain()
                             : QarIZebMKSUnit_var(QarMake<QarZebMKSUnit>(row.exponents)))
{
    for (const QarZebUnitRow& unitRow : row.units) {
        const QarIZebUnit_var unit = QarMake<QarZebUnit>(*this, unitRow);
        if (!storageUnit_) storageUnit_ = unit;
        if (unit->Symbol() == row.unit) unit_ = unit;
        units_.Append(unit);
    }
}

QarZeb::Boolean QarZebMagnitude::ReadText(const QarUnicodeString& text, double& value) const
{
    return unit_->ReadText(text, value);
}

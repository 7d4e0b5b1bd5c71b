/*
 * Reads and shows values in one unit, while callers hold them in MKS. Reading also takes other
 * units of the same magnitude; showing always uses this unit's symbol.
 */
#include "QarZebUnit.h"

#include "QarTypeRegistry.h"
#include "QarZebMagnitude.h"
#include "QarZebMeasure.h"
#include "QarZebNumbersDisplay.h"

QarZebUnit::QarZebUnit(const QarZebMagnitude& magnitude, const QarZebUnitRow& row)
    : magnitude_(magnitude), symbol_(row.symbol), factor_(row.factor), offset_(row.offset)
{
}

QarIZebMagnitude_var QarZebUnit::Magnitude() const { return &magnitude_; }

QarZeb::Boolean QarZebUnit::ReadText(const QarUnicodeString& text, double& value) const
{
    const auto measure = QarZebMeasure::Read(text);
    if (!measure) return QarZeb::False;
    QarIZebUnit_var unit = this;
    if (measure->symbol.GetLengthInChar()) unit = QarTypeRegistry::Get().FindUnit(measure->symbol);
    // An unknown symbol or a unit of another magnitude is refused, and the value stays untouched.
    // A number without symbol counts as in this unit.
    if (!unit || unit->Magnitude() != &magnitude_) return QarZeb::False;
    value = unit->ConvertToMKS(measure->number);
    return QarZeb::True;
}

QarUnicodeString QarZebUnit::Show(double value, int) const
{
    return QarZebNumbersDisplay::Text(ConvertFromMKS(value)) + symbol_;
}

/*
 * Splits a text into a number and a unit symbol, finds the unit in the type registry and lets it
 * convert the number.
 */
#include "QarZebDecodeValue.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarTypeRegistry.h"
#include "QarZebMeasure.h"

HRESULT QarZebDecodeValue(const QarUnicodeString& text, double& value, QarIZebMagnitude_var& magnitude)
{
    const auto measure = QarZebMeasure::Read(text);
    const QarIZebUnit_var unit = measure ? QarTypeRegistry::Get().FindUnit(measure->symbol) : QarIZebUnit_var();
    // Covers both an unreadable text and an unknown symbol, since each leaves the unit null. The
    // outputs are written only below.
    if (!unit) return E_FAIL;
    value = unit->ConvertToMKS(measure->number);
    magnitude = unit->Magnitude();
    return S_OK;
}

/*
 * Turns texts such as "12.5mm" into numbers in storage units and tells whether users see a
 * parameter in another unit than scripts. Reading tries the text in the program's own notation
 * first, splits it into number and symbol, and converts by the unit of that symbol. The result
 * keeps a point and a distance, from which the refusal takes the numbers to suggest.
 */
#include "QarScriptMeasure.h"

#include "QarBaseDispatch.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarIZebUnit.h"
#include "QarScriptError.h"
#include "QarScriptValues.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebMeasure.h"

static QarIZebMagnitude_var MagnitudeOf(const any& object)
{
    const bool isObject = object->vt == VT_DISPATCH && object->pdispVal;
    const QarIZebParm_var parameter = isObject ? object->pdispVal->GetImpl(0) : nullptr;
    return parameter ? parameter->Type() : QarIZebType_var();
}

bool QarScriptHasOtherUnit(const any& parameter, const any& other)
{
    const QarIZebMagnitude_var magnitude = MagnitudeOf(parameter), given = MagnitudeOf(other);
    // If either side has no magnitude, the answer is no.
    return magnitude && given && magnitude->MKS()->IsEqual(given->MKS()) &&
           !(magnitude->Unit()->Symbol() == magnitude->MKSUnit()->Symbol());
}

std::optional<QarScriptMeasure> QarScriptMeasure::Read(const any& value)
{
    if (value->vt != VT_BSTR) return {};
    const QarUnicodeString text = QarScriptToText(value), own = QarZebFindMeantValue(text);
    const auto measure = QarZebMeasure::Read(own.GetLengthInChar() ? own : text);
    if (!measure || !measure->symbol.GetLengthInChar()) return {};
    const QarIZebUnit_var unit = QarZebReadUnit(measure->symbol);
    if (!unit) return {};
    const double stored = unit->ConvertToMKS(measure->number);
    // Subtracting the converted zero removes the offset of a scale: if 20 °C is stored as 293.15
    // K, `distance` is 20. Without an offset, both numbers are equal.
    return QarScriptMeasure{QarScriptLiteral(measure->number) + unit->Symbol(), stored, stored - unit->ConvertToMKS(0)};
}

void QarScriptMeasure::FailAsNumber(const QarUnicodeString& shown, bool isTerm, int line) const
{
    const QarUnicodeString number = QarScriptLiteral(stored);
    if (isTerm && stored != distance)
        QarScriptError::Fail("TemperatureInNumbers", {shown, QarScriptLiteral(distance), number}, line);
    QarScriptError::Fail("UnitInNumbers", {shown, number}, line);
}

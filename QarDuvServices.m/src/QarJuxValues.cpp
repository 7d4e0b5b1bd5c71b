/*
 * Compares and shows parameter values with regard to units: whether a unit fits a parameter, how
 * its value reads in that unit, and where it occurs in a list of texts.
 */
#include "QarIParmDictionary.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebInst.h"

QarJuxServices::Measure QarJuxServices::angle_, QarJuxServices::length_;
QarBaseUnknown_var QarJuxServices::measureToEdit_;

unsigned char QarJuxServices::IsUnitConsistentWithParm(const QarIZebParm_var& parameter, const QarIZebUnit_var& unit)
{
    // A parameter whose type is no magnitude fits no unit.
    const QarIZebMagnitude_var magnitude = parameter ? parameter->Type() : QarIZebType_var();
    return magnitude && unit && magnitude == unit->Magnitude();
}

HRESULT QarJuxServices::ShowParameterWithGivenUnit(const QarIZebParm_var& parameter, const QarIZebUnit_var& unit,
                                                   QarUnicodeString& text)
{
    // Cleared first, so that a failure never leaves an old text behind.
    text = "";
    if (!IsUnitConsistentWithParm(parameter, unit) || !parameter->IsSet()) return E_FAIL;
    text = parameter->ShowReal(unit);
    return S_OK;
}

// Returns the position counted from 1, or 0 when nothing matches. For the texts "2", "5", "5", no
// unit and a real parameter of 5, the result is 2.
int QarJuxServices::LocateByValue(const QarListValQarUnicodeString* values, const QarIZebParm_var& parameter,
                                  const QarUnicodeString& unit)
{
    const QarIZebInst_var wanted = parameter ? parameter->Value() : QarIZebInst_var();
    if (!values || !wanted) return 0;
    const QarIZebType_var type = parameter->Type();
    // The type of a plain number reads no units.
    const bool isPlainNumber = type->IsaReal() && !QarIZebMagnitude_var(type);
    const QarIZebUnit_var reader = isPlainNumber && unit.GetLengthInChar()
                                       ? QarZebGlobalFunctions::GetParmDictionary()->FindUnit(unit)
                                       : QarIZebUnit_var();
    const auto denotesIt = [&](const QarUnicodeString& text) {
        double number = 0;
        // Reading through the unit turns the text into a plain number that can be compared
        // directly. If that isn't possible, the text is converted to the parameter's type below.
        if (reader && reader->ReadText(text, number)) return bool(QarZebInst(number).Compare(wanted));
        QarZebInst value(text);
        return value.Become(type, QarZebInst::KindOf(type)) && value.Compare(wanted);
    };
    for (int i = 1; i <= values->Size(); ++i) {
        const QarUnicodeString text = AddUnitExtension((*values)[i], unit);
        // An empty text can only stand for a string; for other types it is passed over.
        const bool canBeValue = text.GetLengthInChar() || type == QarParmDictionary::StringType;
        if (canBeValue && denotesIt(text)) return i;
    }
    return 0;
}

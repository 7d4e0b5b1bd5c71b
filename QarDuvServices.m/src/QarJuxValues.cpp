#include "QarErrorScope.h"
#include "QarIParmDictionary.h"
#include "QarIZebFeature.h"
#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebGlobalFunctions.h"

QarJuxServices::Measure QarJuxServices::angle_, QarJuxServices::length_;
QarBaseUnknown_var QarJuxServices::measureToEdit_;

unsigned char QarJuxServices::IsUnitConsistentWithParm(const QarIZebParm_var& parameter, const QarIZebUnit_var& unit)
{
    const QarIZebMagnitude_var magnitude = parameter ? parameter->Type() : QarIZebType_var();
    return magnitude && unit && magnitude == unit->Magnitude();
}

HRESULT QarJuxServices::ShowParameterWithGivenUnit(const QarIZebParm_var& parameter, const QarIZebUnit_var& unit,
                                                   QarUnicodeString& text)
{
    text = "";
    const QarIZebInst_var value = IsUnitConsistentWithParm(parameter, unit) ? parameter->Value() : QarIZebInst_var();
    if (!value) return E_FAIL;
    text = unit->Show(value->AsReal(), 0);
    return S_OK;
}

int QarJuxServices::LocateByValue(const QarListValQarUnicodeString* values, const QarIZebParm_var& parameter,
                                  const QarUnicodeString& unit)
{
    const QarIZebInst_var wanted = parameter ? parameter->Value() : QarIZebInst_var();
    if (!values || !wanted) return 0;
    const QarIZebUnit_var givenUnit =
        unit.GetLengthInChar() ? QarZebGlobalFunctions::GetParmDictionary()->FindUnit(unit) : QarIZebUnit_var();
    const QarIZebType_var type = parameter->Type();
    const QarIZebParm_var read = QarZebGlobalFunctions::GetVolatileFactory()->CreateParm(type, "tmpParm");
    const QarErrorScope errors(QarErrorScope::Forget); // of texts that are no such value
    for (int i = 1; i <= values->Size(); ++i) {
        const QarUnicodeString text = AddUnitExtension((*values)[i], unit);
        if (!text.GetLengthInChar() && type != QarParmDictionary::StringType) continue;
        read->Unset();
        double number = 0;
        if (givenUnit && givenUnit->ReadText(text, number))
            read->Valuate(number);
        else
            read->Valuate(text);
        const QarIZebInst_var value = read->Value();
        if (value && value->Compare(wanted)) return i;
    }
    return 0;
}

int QarJuxServices::IsaKindOf(const QarIZebParm_var& parameter, const QarIZebType_var& type)
{
    if (!parameter || !type) return 0;
    const QarIZebInst_var value = parameter->Value();
    const QarBaseUnknown_var object = value ? value->AsObject() : QarBaseUnknown_var();
    if (const QarIInstance_var instance = object)
        if (QarTake(instance->IsSupporting(QarIType_var(type)))) return 1;
    if (const QarIZebFeature_var feature = object) {
        const QarIZebType_var own = feature->GetType();
        if (own && own->IsaKindOf(type)) return 1;
        // The parameter may still be a pointer on such an object.
        if (!QarZebExprServices::IsPointer(type)) return 0;
    }
    const QarIZebType_var declared = parameter->Type()->GetValueType();
    return declared && declared->IsaKindOf(type);
}

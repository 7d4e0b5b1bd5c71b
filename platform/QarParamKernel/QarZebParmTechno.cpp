#include "QarZebParmTechno.h"

QarZebParmTechno::QarZebParmTechno(const QarIZebType_var& type, const QarUnicodeString& name,
                                   const QarUnicodeString& path, const QarIZebParm_var& final)
    : QarZebParm(final ? final->Type() : type, name, QarZeb::False, NULL_var, QarZeb::False), path_(path), final_(final)
{
}

QarUnicodeString QarZebParmTechno::Name() const { return final_ ? final_->Name() : QarZebParm::Name(); }
QarUnicodeString QarZebParmTechno::Show() const { return final_ ? final_->Show() : QarZebParm::Show(); }
QarIZebInst_var QarZebParmTechno::Value() const { return final_ ? final_->Value() : QarZebParm::Value(); }
const QarZebInst* QarZebParmTechno::PlainValue() const
{
    return final_ ? final_->PlainValue() : QarZebParm::PlainValue();
}
QarZeb::Boolean QarZebParmTechno::IsSet() const { return final_ ? final_->IsSet() : QarZebParm::IsSet(); }

QarIZebMKSUnit_var QarZebParmTechno::GetMKS() const
{
    return final_ ? QarIZebMKS_var(final_)->GetMKS() : QarZebParm::GetMKS();
}
QarZeb::Boolean QarZebParmTechno::SetMKS(const QarIZebMKSUnit_var& unit)
{
    return final_ ? QarIZebMKS_var(final_)->SetMKS(unit) : QarZebParm::SetMKS(unit);
}
QarIParmManipulator_var QarZebParmTechno::Manipulator() const
{
    return final_ ? final_->Manipulator() : QarZebParm::Manipulator();
}
QarIParmManipulator_var QarZebParmTechno::CreateManipulator()
{
    return final_ ? final_->CreateManipulator() : QarZebParm::CreateManipulator();
}

void QarZebParmTechno::Unset()
{
    if (final_)
        final_->Unset();
    else
        QarZebParm::Unset();
}

void QarZebParmTechno::ValuateObject(const QarBaseUnknown_var& object)
{
    if (final_)
        final_->ValuateObject(object);
    else
        QarZebParm::ValuateObject(object);
}

QarListValQarBaseUnknown_var* QarZebParmTechno::ImpactedRelations(int flag) const
{
    return final_ ? final_->ImpactedRelations(flag) : nullptr;
}

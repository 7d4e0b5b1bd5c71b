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

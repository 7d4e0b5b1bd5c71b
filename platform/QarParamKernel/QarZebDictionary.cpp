#include "QarZebDictionary.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebEquationContext.h"

QarZebDictionary* QarZebEquationContext::GetDictionary()
{
    static constinit QarZebDictionary dictionary;
    return &dictionary;
}

QarIZebType_var QarZebDictionary::FindType(const QarUnicodeString& name, const QarUnicodeString&, int) const
{
    return QarTypeRegistry::Get().FindType(name);
}

void QarZebDictionary::AddType(const QarIZebType_var& type) { QarTypeRegistry::Get().AddType(type); }

QarZeb::Boolean QarZebDictionary::FindUnit(const QarUnicodeString& symbol, QarIZebType_var& type,
                                           QarIZebUnit_var& unit) const
{
    unit = QarTypeRegistry::Get().FindUnit(symbol);
    type = unit ? QarIZebType_var(unit->Magnitude()) : QarIZebType_var();
    return !!unit;
}

const QarListValQarBaseUnknown_var* QarZebDictionary::Magnitudes() const
{
    return &QarTypeRegistry::Get().Magnitudes();
}

QarBaseUnknown_var QarZebDictionary::GetRoot() const { return QarZebContext::ObjectType; }

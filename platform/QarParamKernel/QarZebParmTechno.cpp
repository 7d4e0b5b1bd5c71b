/*
 * Stands in for the final parameter, whose type goes before the one given.
 */
#include "QarZebParmTechno.h"

QarZebParmTechno::QarZebParmTechno(const QarIZebType_var& type, const QarUnicodeString& name,
                                   const QarUnicodeString& path, const QarIZebParm_var& final)
    : QarZebStandIn(final ? final->Type() : type, final && !name.GetLengthInChar() ? final->Name() : name,
                    QarZeb::False, NULL_var, QarZeb::False),
      path_(path),
      final_(final)
{
}

QarListValQarBaseUnknown_var* QarZebParmTechno::ImpactedRelations(int flag) const
{
    const QarIZebParm_var final = Target();
    // Null, not an empty list.
    return final ? final->ImpactedRelations(flag) : nullptr;
}

#include "QarZebRelationFactory.h"

// The factory's operation that makes laws.

QarIZebRelation_var QarZebRelationFactory::CreateLaw(const QarUnicodeString&, const QarUnicodeString&,
                                                     const QarUnicodeString&, QarListValQarBaseUnknown_var*,
                                                     QarListValQarBaseUnknown_var*, const QarUnicodeString&,
                                                     const QarIParmPublisher_var&, const QarZeb::Boolean&)
{
    return NULL_var;
}

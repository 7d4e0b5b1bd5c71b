#include "QarZebRelationFactory.h"

// The factory's operations that make what users run: actions, methods and loops.

QarIZebRelation_var QarZebRelationFactory::CreateAction(const QarUnicodeString&, const QarUnicodeString&,
                                                        const QarUnicodeString&, const QarIZebSignature_var&,
                                                        QarListValQarBaseUnknown_var*, const QarUnicodeString&,
                                                        const QarIParmPublisher_var&, const QarZeb::Boolean&)
{
    return NULL_var;
}

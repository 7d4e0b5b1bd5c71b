/*
 * Makes a law from its text and gives it its formal parameters in a second step, once the text has
 * been read.
 */
#include "QarZebLaw.h"
#include "QarZebMajordomeParm.h"
#include "QarZebRelationFactory.h"

// The factory's operation that makes laws.

QarIZebRelation_var QarZebRelationFactory::CreateLaw(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                     const QarUnicodeString&, QarListValQarBaseUnknown_var* candidates,
                                                     QarListValQarBaseUnknown_var* formalParameters,
                                                     const QarUnicodeString& body,
                                                     const QarIParmPublisher_var& publisher,
                                                     const QarZeb::Boolean& named)
{
    QarZebMajordomeParm names(candidates, named, publisher);
    const QarIZebRelation_var law = CreateFromText(QarZebContext::LawType, name, comment, NULL_var, names, body, named);
    // Comes last because the law must exist; a null law is returned as it is, and a null list
    // leaves the law without formal parameters.
    if (law) QarCast<QarZebLaw>(law)->ChangeFormalParameters(formalParameters);
    return law;
}

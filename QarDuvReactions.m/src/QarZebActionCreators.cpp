#include "QarISpecAttrAccess.h"
#include "QarZebContext.h"
#include "QarZebMajordomeAction.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"
#include "QarZebTermFactory.h"

// The factory's operations that make what users run: actions, methods and loops.

QarIZebRelation_var QarZebRelationFactory::CreateAction(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                        const QarUnicodeString&, const QarIZebSignature_var& signature,
                                                        QarListValQarBaseUnknown_var* candidates,
                                                        const QarUnicodeString& body,
                                                        const QarIParmPublisher_var& publisher,
                                                        const QarZeb::Boolean& named)
{
    return CreateCalled(QarZebContext::ActionType, name, comment, signature, candidates, body, publisher, named);
}

QarIZebRelation_var
QarZebRelationFactory::CreateCalled(const QarISpecObject_var& startup, const QarUnicodeString& name,
                                    const QarUnicodeString& comment, const QarIZebSignature_var& signature,
                                    QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                    const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named)
{
    QarZebMajordomeAction names(candidates, named, publisher, signature);
    const QarIZebRelation_var made =
        CreateFromText(QarZebContext::ProgramType, name, comment, NULL_var, names, body, named, startup);
    if (made && signature)
        QarISpecAttrAccess_var(made)->SetString(QARZEB_SPECKEY_signature,
                                                QarZebTermFactory::myFactory_.ComputeInternalSignature(signature));
    return made;
}

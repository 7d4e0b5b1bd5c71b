#include "QarErrorScope.h"
#include "QarISpecAttrAccess.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"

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
    const QarIZebType_var& type = QarZebContext::ProgramType;
    QarZebMajordomeAction names(candidates, named, publisher, signature);
    QarZebParsedBody parsed(*QarZebRelationKind::Find(type), names, NULL_var, body);
    if (!parsed.term && !named) return NULL_var;

    // What is wrong with the text was told already.
    const QarErrorScope errors(parsed.term ? QarErrorScope::HandOn : QarErrorScope::Forget);
    const QarIZebExpression_var expression = CreateExpression(type, parsed.term);
    if (!parsed.term) expression->SetBody("():#Void", "");
    const QarIZebRelation_var made =
        CreateRelation(startup, name, comment, expression, parsed.parameters, QarZeb::True);
    if (signature)
        QarISpecAttrAccess_var(made)->SetString(QARZEB_SPECKEY_signature,
                                                QarZebTermFactory::myFactory_.ComputeInternalSignature(signature));
    return made;
}

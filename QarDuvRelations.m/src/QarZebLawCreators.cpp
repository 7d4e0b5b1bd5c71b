#include "QarErrorScope.h"
#include "QarZebLaw.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFactory.h"

// The factory's operation that makes laws. A text that doesn't parse is kept, for the user to correct.

QarIZebRelation_var QarZebRelationFactory::CreateLaw(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                     const QarUnicodeString&, QarListValQarBaseUnknown_var* candidates,
                                                     QarListValQarBaseUnknown_var* formalParameters,
                                                     const QarUnicodeString& body,
                                                     const QarIParmPublisher_var& publisher,
                                                     const QarZeb::Boolean& named)
{
    const QarIZebType_var& type = QarZebContext::ProgramType;
    QarZebMajordomeParm names(candidates, named, publisher);
    QarZebParsedBody parsed(*QarZebRelationKind::Find(type), names, NULL_var, body);
    if (!parsed.term && !named) return NULL_var;

    // What is wrong with the text was told already.
    const QarErrorScope errors(parsed.term ? QarErrorScope::HandOn : QarErrorScope::Forget);
    const QarIZebExpression_var expression = CreateExpression(type, parsed.term);
    if (!parsed.term) expression->SetBody("():#Void", body);
    const QarIZebRelation_var law =
        CreateRelation(QarZebContext::LawType, name, comment, expression, parsed.parameters, QarZeb::True);
    QarCast<QarZebLaw>(law)->ChangeFormalParameters(formalParameters);
    return law;
}

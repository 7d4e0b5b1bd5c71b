/*
 * Builds a rule by hand: a stored relation feature, and a separate expression that is then
 * attached to it as its body.
 */
#include "StoredRelation.h"

#include "QarErrorScope.h"
#include "QarIZebRelationFactory.h"
#include "QarZebSpecKeys.h"
#include "TestDocument.h"

QarIZebExpression_var MakeExpression(QarISpecObject_var& relation, const char* name, const char* body)
{
    // Until the function returns, errors are dropped, such as those of a body that doesn't parse.
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelationFactory_var factory = TestContainer();
    relation = MakeStored("RelationExpPg", nullptr, name);
    const QarIZebExpression_var expression = factory->CreateProgram("", "", "(a1 : #In #Real) : VoidType", body);
    QarISpecAttrAccess_var(relation)->SetSpecObject(QARZEB_SPECKEY_relexpr, expression);
    return expression;
}

#include "StoredRelation.h"

#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "TestDocument.h"

QAR_EXTENSION(StoredExpression, "TestExpressionFeature");
QAR_EXTENSION(StoredRelation, "TestRelationFeature");

QarIZebExpression_var MakeExpression(QarISpecObject_var& relation, const char* name, const char* body)
{
    relation = MakeStored("TestRelationFeature", "Relation", name);
    relation->AddAttribute("expression", TCComponent);
    const QarISpecAttrAccess_var access = relation;
    const QarISpecObject_var feature = MakeStored("TestExpressionFeature", "Expression", "");
    access->SetSpecObject(access->GetKey("expression"), feature);
    const QarIZebExpression_var expression = feature;
    expression->SetBody("", body);
    return expression;
}

#include "StoredRelation.h"

#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarMetaClass.h"
#include "QarSpecObject.h"

QAR_EXTENSION(StoredExpression, "TestExpressionFeature");
QAR_EXTENSION(StoredRelation, "TestRelationFeature");

QarIZebExpression_var MakeExpression(QarISpecObject_var& relation, const char* name, const char* body)
{
    relation = QarMake<QarSpecObject>(QarMetaClass::Declare("TestRelationFeature", "Relation"));
    relation->SetName(name);
    relation->AddAttribute("expression", TCComponent);
    const QarISpecAttrAccess_var access = relation;
    const QarISpecObject_var feature =
        QarMake<QarSpecObject>(QarMetaClass::Declare("TestExpressionFeature", "Expression"));
    access->SetSpecObject(access->GetKey("expression"), feature);
    const QarIZebExpression_var expression = feature;
    expression->SetBody("", body);
    return expression;
}

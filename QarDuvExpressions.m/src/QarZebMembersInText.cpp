/*
 * Walks the expression of a relation until it meets an attribute or a method that the given test
 * accepts.
 */
#include "QarZebMembersInText.h"

#include "QarIZebExpression.h"
#include "QarIZebExpressionTree.h"
#include "QarZebTreeWalk.h"

bool QarZebHasMember(const QarIZebRelationExp_var& relation, bool (*isMeant)(const QarIZebSignature& member))
{
    const QarIZebExpression_var text = relation ? relation->Expression() : QarIZebExpression_var();
    // No relation, no expression or one that cannot be evaluated counts as having no such member.
    if (!text || !text->CanBeEvaluated()) return false;
    const QarIZebTerm_var body = QarIZebExpressionTree_var(text)->AccessTreeRoot()->GetSubExpr(0);
    for (QarZebTreeWalk walk(body->Node()); const QarZebTerm* term = walk.Next();) {
        const QarIZebSignature_var called = term->Signature();
        const int notation = called ? called->Notation() : 0;
        const bool isMember = notation == QarIZebSignature::AttributeMode || notation == QarIZebSignature::MethodMode;
        // The test sees attributes and methods alone, so it need not check the notation itself.
        if (isMember && isMeant(*called)) return true;
    }
    return false;
}

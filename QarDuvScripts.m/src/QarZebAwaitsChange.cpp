/*
 * Tells whether what a call does to the variable behind an argument is read later on. The answer
 * is yes at once for a variable that is itself an argument passed out. Otherwise the running texts
 * are searched from the innermost outwards, and the first whose tree holds the call decides.
 */
#include "QarZebAwaitsChange.h"

#include "QarIZebExpression.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebRelationExp.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebFvar.h"
#include "QarZebParmFunctions.h"
#include "QarZebRunningText.h"
#include "QarZebSourceText.h"
#include "QarZebTreeWalk.h"

#include <optional>

namespace
{
bool IsLoop(const QarZebFctExpr& node) { return node.Name() == "for" || node.Name() == "forwhile"; }

bool Reads(const QarZebFctExpr& node, const QarZebFvar& variable)
{
    const int first = node.Name() == "for" ? 1 : 0; // that loop sets its variable anew
    // Looks at the direct operands only; calls nested in them are met by the tree walks
    // themselves.
    for (int i = first; i < node.SubExpressions()->Size(); ++i)
        if (node.Operand(i).AsVariable() == &variable && node.OperandMode(i) & QarIZebArg::In) return true;
    return false;
}

bool IsReadOutside(const QarZebTerm& call, const QarZebTerm& tree, const QarZebFvar& variable)
{
    for (QarZebTreeWalk walk(tree); QarZebTerm* term = walk.Next();)
        if (term != &call && term->AsCall() && Reads(*term->AsCall(), variable)) return true;
    return false;
}

// Nothing when the call isn't in that tree. The body of a loop comes again after each call in it.
std::optional<bool> IsReadAfter(const QarZebTerm& call, const QarZebTerm& tree, const QarZebFvar& variable)
{
    bool isCalled = false;
    for (QarZebTreeWalk walk(tree); QarZebTerm* term = walk.Next();) {
        const QarZebFctExpr* node = isCalled ? term->AsCall() : nullptr;
        if (node && (Reads(*node, variable) || (IsLoop(*node) && IsReadOutside(call, *node, variable)))) return true;
        // Set after the test above, so the call's own reading doesn't count. In a loop whose body
        // reads x and then calls F(x), the earlier reading does count, because the loop's node is
        // met after the call.
        isCalled |= term == &call;
    }
    return isCalled ? std::optional(false) : std::nullopt;
}

const QarZebTerm* TreeOf(const QarBaseUnknown& text)
{
    const QarIZebRelationExp_var relation = const_cast<QarBaseUnknown*>(&text);
    const QarIZebExpressionTree_var expression = relation ? relation->Expression() : QarIZebExpression_var();
    const QarIZebTerm_var root = expression ? expression->AccessTreeRoot() : QarIZebTerm_var();
    return root ? &root->GetSubExpr(0)->Node() : nullptr; // the expression holds it
}
} // namespace

bool QarZebAwaitsChange(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    const QarIZebTerm_var operand = QarZeb_IsVolatile(argument) ? QarZebOperandWith(argument, context) : NULL_var;
    const QarZebFvar* variable = operand ? operand->Node().AsVariable() : nullptr;
    // Only a variable that can change is worth waiting for.
    if (!variable || variable->IsConst()) return false;
    const QarIZebArg_var declared = variable->Argument();
    if (declared && declared->GetMode() & QarIZebArg::Out) return true;

    // The cast isn't checked, so a context that gets this far has to be a QarZebEvalContextSimple.
    const QarZebTerm& call = *static_cast<const QarZebEvalContextSimple*>(context)->GetNode();
    for (const auto* text = QarZebRunningText::Innermost(); text; text = text->Caller())
        if (const QarZebTerm* tree = TreeOf(text->Object()))
            if (const auto isRead = IsReadAfter(call, *tree, *variable)) return *isRead;
    return false;
}

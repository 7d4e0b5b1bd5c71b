#include "QarZebVariableModes.h"

#include "QarZebContext.h"

#include <vector>

namespace
{
// A node whose operands are being passed.
struct Place {
    const QarZebFctExpr* node;
    bool isBlock;
    int statementStart; // when the statement began that it belongs to; -1 outside blocks
    int passed = 0;
};
} // namespace

QarZebVariableModes::QarZebVariableModes(const QarZebFctExpr& root, QarIZebArg::Mode mode) : start_(mode)
{
    // Time goes by with each operand. A walk without recursion, since a long sum is as deep as it has terms.
    int now = 0;
    std::vector<Place> path;
    path.reserve(8);
    uses_.reserve(8);
    const auto enter = [&](const QarZebFctExpr& node, int statementStart) {
        path.push_back({&node, node.Type()->IsaKindOf(QarZebContext::ClauseType), statementStart});
    };
    enter(root, -1);
    while (!path.empty()) {
        Place& place = path.back();
        if (place.passed == place.node->SubExpressions()->Size()) {
            path.pop_back();
            continue;
        }
        const int i = place.passed++;
        const int statementStart = place.isBlock ? now : place.statementStart;
        ++now;
        const QarIZebTerm_var operand = (*place.node->SubExpressions())[i + 1];
        if (!operand->SubExpressions())
            Join(*operand->Identity(), place.node->OperandMode(i), now, statementStart);
        else if (const QarZebFctExpr* node = operand->Node().AsCall())
            enter(*node, statementStart);
    }
}

void QarZebVariableModes::Join(const QarBaseUnknown& variable, QarIZebArg::Mode mode, int now, int statementStart)
{
    int place = variables_.Find(&variable);
    if (place < 0) {
        place = variables_.Size();
        variables_.Add(&variable);
        uses_.push_back({&variable, start_});
    }
    Use& use = uses_[place];
    const bool wasWritten = use.mode == QarIZebArg::Out && use.writtenAt <= statementStart;
    if (wasWritten && statementStart >= 0) return;
    use.mode = static_cast<QarIZebArg::Mode>(use.mode | mode);
    use.writtenAt = now;
}

QarIZebArg::Mode QarZebVariableModes::Of(const QarIZebFvar_var& variable) const
{
    const int place = variables_.Find(variable->Identity());
    return place < 0 ? start_ : uses_[place].mode;
}

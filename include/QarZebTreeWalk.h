#pragma once

#include "QarZebFctExpr.h"

#include <vector>

// Goes through a tree from its leaves up to the root, operands in order, without recursion: a long sum is as deep as it
// has terms.
//
//     for (QarZebTreeWalk walk(root); QarZebTerm* term = walk.Next();)
class QarZebTreeWalk
{
  public:
    // Nodes that `enters` refuses come without their operands.
    using Enters = bool (*)(const QarZebFctExpr& node);
    explicit QarZebTreeWalk(
        const QarZebTerm& root, Enters enters = [](const QarZebFctExpr&) { return true; });

    // Null after the root.
    QarZebTerm* Next();
    // Goes on to that term. False when the walk ends without it.
    bool GoTo(const QarZebTerm& term);
    // The node of which the last term is an operand. Null for the root.
    const QarZebTerm* Parent() const { return path_.empty() ? nullptr : path_.back().term; }

    struct Place {
        QarZebTerm* term;
        const QarListValQarBaseUnknown_var* operands; // null when they are left out
        int passed = 0;                               // the last of them is the next node, or the last term
    };
    // The nodes around the last term, from the root.
    const std::vector<Place>& Path() const { return path_; }

  private:
    void Enter(QarZebTerm& term);

    Enters enters_;
    std::vector<Place> path_;
};

template <class Test>
bool QarZebHasTerm(const QarZebTerm& root, Test isMeant)
{
    for (QarZebTreeWalk walk(root); QarZebTerm* term = walk.Next();)
        if (isMeant(*term)) return true;
    return false;
}

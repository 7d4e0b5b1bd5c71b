#pragma once

#include "QarZebFctExpr.h"
#include "QarZebKeyIndex.h"

// How a tree uses its variables, settled for all of them in one walk. In a block, a variable that was written before it
// is read counts as written. What one branch writes isn't written for the other one: only one of them runs.
class QarZebVariableModes
{
  public:
    // All variables start with that mode.
    explicit QarZebVariableModes(const QarZebFctExpr& root, QarIZebArg::Mode mode = QarIZebArg::Undefined);

    struct Use {
        const QarBaseUnknown* variable;
        QarIZebArg::Mode mode;
        // It counts as written where it is read, but only a branch or a loop wrote it, which may not have run.
        bool mayKeepItsValue = false;
    };
    // Of all variables, in the order of the text.
    const std::vector<Use>& Uses() const { return uses_; }
    QarIZebArg::Mode Of(const QarIZebFvar_var& variable) const;

    // Whether the tree, each time that it runs, may compute the variable from what the last run has left in it. Who
    // uses one of the readers, such as a list that has it as item, reads the variable, too.
    static bool GoesOn(const QarZebFctExpr& root, const QarBaseUnknown& variable,
                       const std::vector<const QarBaseUnknown*>& readers);

  private:
    class Walk;

    explicit QarZebVariableModes(QarIZebArg::Mode mode) : start_(mode) {}

    QarIZebArg::Mode start_;
    QarZebKeyIndex<const QarBaseUnknown*> variables_;
    std::vector<Use> uses_; // by place of the variable
};

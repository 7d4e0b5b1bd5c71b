#pragma once

#include "QarZebFctExpr.h"
#include "QarZebKeyIndex.h"

#include <span>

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
        // Read after it was written, but only a branch or a loop has written it, which may not have run.
        bool mayKeepItsValue = false;
    };
    // Of all variables, in the order of the text.
    const std::vector<Use>& Uses() const { return uses_; }
    QarIZebArg::Mode Of(const QarIZebFvar_var& variable) const;

    // A variable that is also read where one of `readers` is used, such as a list that has it as item.
    struct Followed {
        const QarBaseUnknown* variable;
        std::vector<const QarBaseUnknown*> readers;
    };
    // The places in `variables` of those that the tree may compute from what its own last run has left in them.
    static std::vector<std::size_t> FindContinued(const QarZebFctExpr& root, std::span<const Followed> variables);
    // Whether the tree writes the variable whatever branches and loops run.
    static bool AlwaysWrites(const QarZebFctExpr& root, const QarBaseUnknown& variable);

  private:
    class Walk;

    explicit QarZebVariableModes(QarIZebArg::Mode mode) : start_(mode) {}

    QarIZebArg::Mode start_;
    QarZebKeyIndex<const QarBaseUnknown*> variables_;
    std::vector<Use> uses_; // by place of the variable
};

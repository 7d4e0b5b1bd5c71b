#pragma once

#include "QarZebFctExpr.h"
#include "QarZebKeyIndex.h"

// How a tree uses its variables, settled for all of them in one walk. In a block, a variable that was written before it
// is read counts as written.
class QarZebVariableModes
{
  public:
    // All variables start with that mode.
    explicit QarZebVariableModes(const QarZebFctExpr& root, QarIZebArg::Mode mode = QarIZebArg::Undefined);

    struct Use {
        const QarBaseUnknown* variable;
        QarIZebArg::Mode mode;
        int writtenAt = -1;
    };
    // Of all variables, in the order of the text.
    const std::vector<Use>& Uses() const { return uses_; }
    QarIZebArg::Mode Of(const QarIZebFvar_var& variable) const;

  private:
    void Join(const QarBaseUnknown& variable, QarIZebArg::Mode mode, int now, int statementStart);

    QarIZebArg::Mode start_;
    QarZebKeyIndex<const QarBaseUnknown*> variables_;
    std::vector<Use> uses_; // by place of the variable
};

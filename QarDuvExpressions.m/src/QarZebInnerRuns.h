#pragma once

#include "QarZebExpressionFeat.h"

#include <vector>

// The runs of an expression inside its own, as when it calls itself. Its tree has the values of one run, so each inner
// one has a copy. The copies are kept for the next call, without what they ran on.
class QarZebInnerRuns
{
  public:
    // The outermost run has depth 1.
    void Run(const QarZebExpressionFeat& expression, int depth, QarListValQarBaseUnknown_var* arguments,
             const QarIZebParm_var& result, const QarZebEvalContext* context);

  private:
    using Copy = QarVar<QarZebExpressionFeat>;

    Copy CopyFor(int depth, const QarZebExpressionFeat& expression);

    QarIZebSignature_var copied_; // of the text that the copies have
    std::vector<Copy> copies_;
};

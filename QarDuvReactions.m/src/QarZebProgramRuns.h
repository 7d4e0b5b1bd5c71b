#pragma once

#include "QarZebExpressionFeat.h"

#include <vector>

// The runs of a program that may call itself, as methods and actions do. A program can't run inside itself, so each
// inner run has a copy. The copies are kept for the next call, without what they ran on.
class QarZebProgramRuns
{
  public:
    bool IsAnyUnderWay() const { return depth_ > 0; }
    void Run(QarZebExpressionFeat& program, QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext* context);

  private:
    using Copy = QarVar<QarZebExpressionFeat>;

    Copy CopyFor(int depth, QarZebExpressionFeat& program);

    int depth_ = 0;
    QarIZebSignature_var copied_; // of the text that the copies have
    std::vector<Copy> copies_;
};

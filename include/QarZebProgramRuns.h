#pragma once

#include "QarZebExpressionFeat.h"

#include <vector>

// The runs of a program that may call itself, as methods and actions do. A program can't run inside itself, so each
// inner run has a copy.
class QarZebProgramRuns
{
  public:
    bool IsAnyUnderWay() const { return depth_ > 0; }
    void Run(QarZebExpressionFeat& program, QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext* context);

  private:
    using Copies = std::vector<QarIZebFunction_var>;

    QarIZebFunction_var CopyFor(int depth, QarZebExpressionFeat& program);

    int depth_ = 0;
    QarIZebSignature_var copied_; // of the text that the copies have
    Copies copies_;               // of the present outermost run
};

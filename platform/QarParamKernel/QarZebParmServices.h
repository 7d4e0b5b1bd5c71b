#pragma once

#include "QarKnowledgeInterfaces.h"

// Services on the parameters of documents, and switches of their evaluation.
class QarZebParmServices
{
  public:
    // Off at first. While on, relations also react to values that were set without a change.
    static int IsEvaluationForced() { return evaluationForced_; }
    static void ForceEvaluation(int on) { evaluationForced_ = on; }

    // Top of the chain of fathers.
    static QarISpecObject_var GetRootFather(const QarISpecObject_var& feature);

  private:
    static int evaluationForced_;
};

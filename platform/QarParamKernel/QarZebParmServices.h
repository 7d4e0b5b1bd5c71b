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

    // The set below the publisher into which new objects of a kind go. Documents have no sets yet: these give null, and
    // nothing is added.
    static QarBaseUnknown_var GetCurrentParameterSet(const QarIParmPublisher_var&) { return NULL_var; }
    static QarBaseUnknown_var GetCurrentRelationSet(const QarIParmPublisher_var&) { return NULL_var; }
    static QarBaseUnknown_var GetCurrentOptimizationSet(const QarIParmPublisher_var&) { return NULL_var; }
    static QarBaseUnknown_var GetCurrentRuleBase(const QarIParmPublisher_var&) { return NULL_var; }
    static void AddToCurrentRelationSet(const QarBaseUnknown_var&, const QarIParmPublisher_var&) {}
    static void AddToCurrentParameterSet(const QarBaseUnknown_var&, const QarIParmPublisher_var&) {}

  private:
    static int evaluationForced_;
};

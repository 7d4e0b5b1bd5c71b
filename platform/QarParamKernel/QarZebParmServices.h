#pragma once

#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"

// Services on the parameters of documents, and switches of their evaluation.
class QarZebParmServices
{
  public:
    // Off at first. While on, relations also react to values that were set without a change.
    static int IsEvaluationForced() { return evaluationForced_; }
    static void ForceEvaluation(int on) { evaluationForced_ = on; }

    // Top of the chain of fathers.
    static QarISpecObject_var GetRootFather(const QarISpecObject_var& feature);

    // The feature under which the parameters and relations of a document lie. There are no documents yet.
    static QarIParmPublisher_var GetLocalLiteralsRoot(const QarISpecObject_var&, const QarIContainer_var&)
    {
        return NULL_var;
    }
    // Path of the object as seen from the publisher. While there are no documents, its name.
    static QarUnicodeString GetObjectPathname(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher);

    // Brings the feature up to date. Features in memory always are.
    static HRESULT Update(const QarISpecObject_var& feature) { return feature ? S_OK : E_FAIL; }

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

#pragma once

#include "QarIDebugEvaluation.h"
#include "QarZebReportEntry.h"

#include <vector>

class QarDuvEvaluationError;

// Tells the report of a debug session about the evaluation of its object: an expression, a node of a tree or an error.
// Between the begin and the end of an expression its own activity decides whether nodes are told about, too.
class QarZebDebugEvaluationExt : public virtual QarIDebugEvaluation
{
    QAR_CLASS(QarZebDebugEvaluationExt, QarBaseUnknown, QarIDebugEvaluation)
  public:
    // E_FAIL for errors.
    HRESULT GetTrace(QarUnicodeString& trace, unsigned int flags, const QarIZebExpression_var& expression) override;
    HRESULT IsManagedByDebugEvaluation(int& managed) override;
    // Only expressions have one of their own.
    HRESULT SetDebugEvaluationActivity(const int& active) override;

  private:
    struct Step {
        QarZebReportEntry entry;
        QarUnicodeString footer;
        int outerActivity;
    };

    bool IsFollowed(const QarIZebExpression_var& self) const;
    void Open(QarUnicodeString& trace, const QarIZebExpression_var& expression);
    void Close(QarUnicodeString& trace);

    int activity_ = 0;
    std::vector<Step> open_; // several while the object runs inside itself
};

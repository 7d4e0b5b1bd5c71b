#pragma once

#include "QarIDebugEvaluation.h"
#include "QarZebExecutionManager.h"

// A step of a debug report with a title and a text of its own, such as the inputs of an expression or a pass of a loop.
class QarZebDebugInfoExt : public virtual QarIDebugEvaluation
{
    QAR_CLASS(QarZebDebugInfoExt, QarBaseUnknown, QarIDebugEvaluation)
  public:
    // indent not 0: what follows inside is nested. It shows from that level of detail on.
    QarZebDebugInfoExt(const QarUnicodeString& title, int indent, QarZebExecutionManager::ExecutionStepLevel level);

    void SetTitle(const QarUnicodeString& title) { title_ = title; }
    void SetText(const QarUnicodeString& text) { text_ = text; }

    HRESULT GetTrace(QarUnicodeString& trace, unsigned int flags, const QarIZebExpression_var& expression) override;
    HRESULT IsManagedByDebugEvaluation(int& managed) override;
    HRESULT SetDebugEvaluationActivity(const int& active) override;

  private:
    bool IsShown() const;

    QarUnicodeString title_, text_;
    int active_ = 1;
    int counter_ = 0; // tells the blocks of one step apart
    int indent_;
    QarZebExecutionManager::ExecutionStepLevel level_;
};

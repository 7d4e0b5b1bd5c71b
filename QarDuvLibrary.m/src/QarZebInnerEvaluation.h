#pragma once

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarZebEvalContextSimple.h"

// While a function runs a text that is its argument, in the context of its call. The call doesn't notice, and errors
// are told for its line: the user knows no other.
class QarZebInnerEvaluation
{
  public:
    explicit QarZebInnerEvaluation(const QarZebEvalContext* context)
        : context_(static_cast<const QarZebEvalContextSimple*>(context)), errors_(QarErrorScope::HandOn, context)
    {
        if (!context_) return;
        output_ = context_->GetOutputFvar();
        line_ = context_->GetLineno();
    }
    QarZebInnerEvaluation(const QarZebInnerEvaluation&) = delete;
    QarZebInnerEvaluation& operator=(const QarZebInnerEvaluation&) = delete;
    ~QarZebInnerEvaluation()
    {
        if (!context_) return;
        context_->SetOutputFvar(output_);
        context_->SetLineno(line_);
        for (QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName()))
            QarCast<QarDuvEvaluationError>(error)->SetLine(line_);
    }

    bool HasFailed() const
    {
        return QarDuvErrorManager::Instance()->ErrorCount(QarDuvEvaluationError::ClassName()) != 0;
    }

  private:
    const QarZebEvalContextSimple* context_;
    QarErrorScope errors_;
    QarZebFvar* output_ = nullptr;
    int line_ = -1;
};

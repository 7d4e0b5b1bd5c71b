#pragma once

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarZebEvalContextSimple.h"

// While a function runs a text that is its argument, in the context of its call. The call doesn't notice, and errors
// are told for its line: the user knows no other. The text of a method has a name, and lines that the user knows.
class QarZebInnerEvaluation
{
  public:
    explicit QarZebInnerEvaluation(const QarZebEvalContext* context, const QarUnicodeString& method = {})
        : context_(static_cast<const QarZebEvalContextSimple*>(context)),
          method_(method),
          errors_(QarErrorScope::HandOn, context)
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
        for (QarJUXError* recorded : QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName())) {
            auto* error = QarCast<QarDuvEvaluationError>(recorded);
            if (method_.GetLengthInChar())
                error->SetCall(method_, line_);
            else
                error->SetLine(line_);
        }
    }

    bool HasFailed() const
    {
        return QarDuvErrorManager::Instance()->ErrorCount(QarDuvEvaluationError::ClassName()) != 0;
    }

  private:
    const QarZebEvalContextSimple* context_;
    const QarUnicodeString method_;
    QarErrorScope errors_;
    QarZebFvar* output_ = nullptr;
    int line_ = -1;
};

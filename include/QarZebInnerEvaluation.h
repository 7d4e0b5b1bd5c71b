#pragma once

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarZebEvalContextSimple.h"

// Lives while another text runs in the context of an evaluation. Remembers where the evaluation was, and puts the
// context back there. The context may be null.
class QarZebPlaceInText
{
  public:
    explicit QarZebPlaceInText(const QarZebEvalContext* context)
        : context_(static_cast<const QarZebEvalContextSimple*>(context)),
          output_(context_ ? context_->GetOutputFvar() : nullptr),
          line_(context_ ? context_->GetLineno() : -1)
    {
    }
    QarZebPlaceInText(const QarZebPlaceInText&) = delete;
    QarZebPlaceInText& operator=(const QarZebPlaceInText&) = delete;
    ~QarZebPlaceInText()
    {
        if (!context_) return;
        context_->SetOutputFvar(output_);
        context_->SetLineno(line_);
    }

    int Line() const { return line_; }

  private:
    const QarZebEvalContextSimple* const context_;
    QarZebFvar* const output_;
    const int line_;
};

// Lives while a function runs a text that is its argument, in the context of its call, which is as before afterwards.
// Errors tell the line of the call, and in the text of a method also its name and the line there.
class QarZebInnerEvaluation
{
  public:
    explicit QarZebInnerEvaluation(const QarZebEvalContext* context, const QarUnicodeString& method = {})
        : hasPlace_(context != nullptr), place_(context), method_(method), errors_(QarErrorScope::HandOn, context)
    {
    }
    QarZebInnerEvaluation(const QarZebInnerEvaluation&) = delete;
    QarZebInnerEvaluation& operator=(const QarZebInnerEvaluation&) = delete;
    ~QarZebInnerEvaluation()
    {
        if (!hasPlace_) return;
        for (QarJUXError* recorded : QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName())) {
            auto* error = QarCast<QarDuvEvaluationError>(recorded);
            if (method_.GetLengthInChar())
                error->SetCall(method_, place_.Line());
            else
                error->SetLine(place_.Line());
        }
    }

    bool HasFailed() const
    {
        return QarDuvErrorManager::Instance()->ErrorCount(QarDuvEvaluationError::ClassName()) != 0;
    }

  private:
    const bool hasPlace_;
    const QarZebPlaceInText place_;
    const QarUnicodeString method_;
    const QarErrorScope errors_;
};

#pragma once

#include "QarAssertion.h"
#include "QarRecordedErrors.h"

#include <memory>

class QarZebEvalContext;

// Collects the knowledge errors that are thrown while it is open, and settles them on every way out. Opened around
// every parse, node and evaluation. The error manager answers what the innermost open scope has recorded:
//
//     QarErrorScope scope(QarErrorScope::HandOn);
//     width->Valuate(QarUnicodeString("60mm"));
//     if (QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvValueError")) scope.Close(QarErrorScope::Forget);
class QarErrorScope
{
  public:
    // What becomes of the errors.
    enum Code {
        Show = 1, // as delayed messages (QarZebValueServices), but none about texts that don't parse
        Forget = 2,
        HandOn = 4 // to the scope around; without one they are shown, or nobody would hear of them
    };

    // With the context of the evaluation that runs in it, if any.
    explicit QarErrorScope(int code, const QarZebEvalContext* evaluation = nullptr)
        : outer_(innermost_), evaluation_(evaluation), code_(code)
    {
        innermost_ = this;
    }
    QarErrorScope(const QarErrorScope&) = delete;
    QarErrorScope& operator=(const QarErrorScope&) = delete;
    ~QarErrorScope()
    {
        if (open_) Close(code_);
    }

    // Closes it now, with another code. Scopes close in reverse order.
    void Close(int code)
    {
        QAR_ASSERT(innermost_ == this);
        innermost_ = outer_;
        open_ = false;
        if (errors_) Settle(errors_->TakeAll(), code);
    }

    // Whether an error thrown now would be recorded.
    static bool IsAnyOpen() { return innermost_ != nullptr; }
    // For errors that arise where no context is known. Null when the innermost scope has none.
    static const QarZebEvalContext* Evaluation() { return innermost_ ? innermost_->evaluation_ : nullptr; }
    // Whose evaluation that is, or null.
    static QarBaseUnknown_var Relation();
    // The text behind the line at which that evaluation is.
    static QarUnicodeString InLine(const QarUnicodeString& text);

  private:
    friend class QarJUXErrorManagerBase;
    friend class QarDuvErrorManager;

    void Record(const QarJUXError& error);
    // Applies the code to errors that were taken out of this scope.
    void Settle(const QarRecordedErrors::List& errors, int code) const;

    static QarErrorScope* innermost_;

    std::unique_ptr<QarRecordedErrors> errors_; // null: none
    QarErrorScope* outer_;
    const QarZebEvalContext* evaluation_;
    int code_;
    bool open_ = true;
};

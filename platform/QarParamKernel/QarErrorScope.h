#pragma once

#include "QarAssertion.h"
#include "QarJUXError.h"

#include <vector>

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
        Show = 1,
        Forget = 2,
        HandOn = 4 // to the scope around; without one they are shown, or nobody would hear of them
    };

    // The compiler doesn't see that Close takes the address back.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"
    explicit QarErrorScope(int code) : start_(errors_.size()), outer_(innermost_), code_(code) { innermost_ = this; }
#pragma GCC diagnostic pop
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
        if (errors_.size() > start_) Settle(errors_.size(), code);
    }

    // Whether an error thrown now would be recorded.
    static bool IsAnyOpen() { return innermost_ != nullptr; }

  private:
    friend class QarJUXErrorManagerBase;
    friend class QarDuvErrorManager;
    using Errors = std::vector<QarVar<QarJUXError>>;

    // Applies the code to this scope's errors before that position, which are its own no longer.
    void Settle(std::size_t end, int code);

    // Those of all open scopes, each from its start on.
    static Errors& errors_;
    static QarErrorScope* innermost_;

    std::size_t start_;
    QarErrorScope* outer_;
    int code_;
    bool open_ = true;
};

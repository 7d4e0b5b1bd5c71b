#include "QarDuvErrorManager.h"
#include "QarIAlias.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"
#include "QarZebValueServices.h"

#include <gtest/gtest.h>

namespace
{
// The engine's evaluation errors are known to the manager by their class name.
class QarDuvEvaluationError : public QarDuvError
{
    QAR_ERROR(QarDuvEvaluationError, QarDuvError)
  public:
    explicit QarDuvEvaluationError(const QarUnicodeString& text) : QarDuvError(text, NULL_var, 2, " ", " ") {}
};

class UnsetError : public QarDuvEvaluationError
{
    QAR_ERROR(UnsetError, QarDuvEvaluationError)
  public:
    UnsetError() : QarDuvEvaluationError("unset") {}
};

class Formula : public virtual QarIAlias
{
    QAR_CLASS(Formula, QarBaseUnknown, QarIAlias)
  public:
    void SetAlias(const QarUnicodeString&) override {}
    QarUnicodeString GetAlias() const override { return "Formula.1"; }
};

QarDuvErrorManager& Manager() { return *QarDuvErrorManager::Instance(); }

void Report(const char* text, int severity = QarJUXErrorSeverity::Error)
{
    QarDuvError(text, NULL_var, severity, " ", " ").Throw();
}

// The texts of what will be shown, or of what is recorded.
std::string Shown()
{
    std::string texts;
    for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
        texts += std::string(message.text.CastToCharPtr()) + ";";
    return texts;
}

std::string Recorded(const char* className = "QarJUXError")
{
    std::string texts;
    for (const QarJUXError* error : Manager().ErrorList(className))
        texts += std::string(error->ToString().CastToCharPtr()) + ";";
    return texts;
}
} // namespace

TEST(ErrorScope, ClosingCodeDecides)
{
    {
        QarErrorScope outer(QarErrorScope::HandOn);
        Report("before");
        {
            QarErrorScope inner(QarErrorScope::HandOn);
            Report("inner");
            EXPECT_EQ(Recorded(), "inner;");
        }
        {
            QarErrorScope inner(QarErrorScope::Forget);
            Report("forgotten");
        }
        EXPECT_EQ(Recorded(), "before;inner;");
    }
    EXPECT_EQ(Shown(), "before;inner;");
}

/*
 * Checks what becomes of errors thrown with and without an open scope. Within a scope the manager
 * records them, and the scope's code decides on closing whether they are handed to the scope
 * around it, forgotten or shown. Without one, plain errors are shown at once and evaluation errors
 * leave as exceptions. Scopes nest and close in their destructors, so the blocks in the tests set
 * the order; Recorded reads the innermost open scope and Shown the messages waiting for display.
 */
#include "QarDuvErrorManager.h"
#include "QarIAlias.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"
#include "QarZebValueServices.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
// The engine's evaluation errors are known to the manager by the name of their class.
class QarDuvEvaluationError : public QarDuvError
{
    QAR_ERROR(QarDuvEvaluationError, QarDuvError)
  public:
    explicit QarDuvEvaluationError(const QarUnicodeString& text) : QarDuvError(text, NULL_var, 2, " ", " ") {}

    // Such errors leave as exceptions when no scope is open, and within a scope equal ones are
    // kept once.
    bool IsOfEvaluation() const override { return true; }
    // Binding an error to its relation composes the text anew.
    void Bind(const QarUnicodeString& relation) { SetMessage(relation + " " + ToString()); }
};

// A further level of derivation, to check that the class survives throwing and that asking for a
// base class finds it too.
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

// Its name can't be read.
class BrokenFormula : public Formula
{
    QAR_CLASS(BrokenFormula, Formula)
  public:
    QarUnicodeString GetAlias() const override
    {
        // Fails in both ways at once, with a reported error and then an exception. Both happen
        // while the message for another error is being composed.
        QarDuvError("no name", this, QarJUXErrorSeverity::Error, " ", " ").Throw();
        QarZebRaiseExc::RaiseNullPtrAccess();
    }
};

QarDuvErrorManager& Manager() { return *QarDuvErrorManager::Instance(); }

void Report(const char* text, int severity = QarJUXErrorSeverity::Error)
{
    // The result 1 tells that the error didn't leave. The error is a temporary, so what is
    // recorded or shown later can't depend on it.
    EXPECT_EQ(QarDuvError(text, NULL_var, severity, " ", " ").Throw(), 1);
}

// The default is the base class and so covers all errors. The count is checked against the
// semicolons, which means that no text may contain one.
std::string Recorded(const char* className = "QarJUXError")
{
    std::string texts;
    for (const QarJUXError* error : Manager().ErrorList(className))
        texts += error->ToString().CastToCharPtr() + std::string(";");
    EXPECT_EQ(std::ranges::count(texts, ';'), Manager().ErrorCount(className));
    return texts;
}

// What waits to be shown.
std::string Shown()
{
    std::string texts;
    for (const QarDelayedMessage& message : QarZebValueServices::DelayedMessages())
        texts += message.text.CastToCharPtr() + std::string(";");
    return texts;
}
} // namespace

TEST(ErrorScope, CodeDecidesWhatBecomesOfTheErrors)
{
    {
        const QarErrorScope outer(QarErrorScope::HandOn);
        Report("before");
        {
            const QarErrorScope inner(QarErrorScope::HandOn);
            // A new scope starts empty and hides what the scope around it has recorded.
            EXPECT_EQ(Recorded(), "");
            Report("handed on");
            EXPECT_EQ(Recorded(), "handed on;");
        }
        {
            const QarErrorScope inner(QarErrorScope::Forget);
            Report("forgotten");
        }
        {
            QarErrorScope inner(QarErrorScope::Forget);
            Report("shown");
            // Ends the scope early and overrides its code. "after" therefore goes to the outer
            // scope, and the destructor has nothing more to settle.
            inner.Close(QarErrorScope::Show);
            EXPECT_EQ(Shown(), "shown;");
            Report("after");
        }
        EXPECT_EQ(Recorded(), "before;handed on;after;");
    }
    EXPECT_EQ(Shown(), "shown;before;handed on;after;") << "without a scope around, handing on shows";
    EXPECT_EQ(Recorded(), "");
}

TEST(ErrorScope, ClosesOnAnException)
{
    const QarErrorScope outer(QarErrorScope::Forget);
    try {
        // Is closed while the exception unwinds the block, and its code must be carried out then
        // too.
        const QarErrorScope inner(QarErrorScope::HandOn);
        Report("recorded");
        throw 1;
    } catch (int) {
    }
    EXPECT_EQ(Recorded(), "recorded;");
}

TEST(ErrorScope, WithoutScopeOnlyEvaluationErrorsLeave)
{
    Report("shown");
    EXPECT_THROW(QarDuvEvaluationError("failed").Throw(), QarDuvEvaluationError::ThrowSmartPtr);
    try {
        UnsetError().Throw(); // dies before it is caught
        FAIL();
    } catch (const QarError::ThrowSmartPtr& error) {
        // The thrown object must keep the derived class and the text, although the original is
        // destroyed during unwinding.
        EXPECT_TRUE(error->IsAKindOf("UnsetError"));
        EXPECT_EQ(error->GetNLSMessage(), "unset");
    }
    UnsetError handedIn;
    // Handing an error to the manager directly shows it and returns, even for an evaluation error
    // without a scope.
    Manager().ErrorThrow(&handedIn);
    EXPECT_EQ(Shown(), "shown;unset;");

    const QarErrorScope scope(QarErrorScope::Forget);
    EXPECT_EQ(UnsetError().Throw(), 1);
    EXPECT_EQ(Recorded(), "unset;");
}

TEST(ErrorScope, ErrorsAreAskedAndSettledByClass)
{
    const QarErrorScope outer(QarErrorScope::Forget);
    Report("outer");
    {
        const QarErrorScope inner(QarErrorScope::Show);
        Report("plain");
        UnsetError().Throw();
        QarZebNonExistingUnit("apples", 0).Throw();
        QarDuvEvaluationError("failed").Throw();
        EXPECT_EQ(Recorded("QarDuvEvaluationError"), "unset;failed;");
        // Asking by class includes derived classes: the unit error counts as a parse exception but
        // not as its sibling QarZebNotParsable.
        EXPECT_EQ(Manager().ErrorCount("QarZebParseException"), 1);
        EXPECT_EQ(Manager().ErrorCount("QarZebNotParsable"), 0);

        // Settling acts at once and only on errors of the class given. "unset" moves to the outer
        // scope, while the rest waits for its turn.
        Manager().ErrorSettle("UnsetError", QarErrorScope::HandOn);
        Manager().ErrorSettle("QarZebParseException", QarErrorScope::Forget);
        EXPECT_EQ(Recorded(), "plain;failed;");
        Manager().ErrorSettle("QarDuvEvaluationError", QarErrorScope::Show);
        EXPECT_EQ(Shown(), "failed;");
        EXPECT_EQ(Recorded(), "plain;");
    }
    // "plain" was never settled by class, so the closing scope showed it.
    EXPECT_EQ(Shown(), "failed;plain;");
    EXPECT_EQ(Recorded(), "outer;unset;");
}

TEST(ErrorScope, BindingARecordedErrorChangesWhatIsShown)
{
    {
        const QarErrorScope scope(QarErrorScope::Show);
        QarDuvEvaluationError("failed").Throw();
        // Gives the recorded errors themselves and not copies, so binding one changes what the
        // scope shows when it closes.
        const auto errors = Manager().ErrorList("QarDuvEvaluationError");
        ASSERT_EQ(errors.size(), 1u);
        QarCast<QarDuvEvaluationError>(errors[0])->Bind("Formula.1");
    }
    EXPECT_EQ(Shown(), "Formula.1 failed;");
}

// An evaluation can fail in each turn of a loop.
TEST(ErrorScope, KeepsEqualEvaluationErrorsOnce)
{
    const QarErrorScope outer(QarErrorScope::Forget);
    const auto fail = [](const char* text) { QarDuvEvaluationError(text).Throw(); };
    for (int turn = 1; turn <= 3; ++turn) {
        fail("first");
        Report("other");
        // Starts empty in each turn, so "first" is recorded here again. On closing it is handed on
        // and dropped, because the outer scope already has it; "second" gets through in the first
        // turn only. Plain errors aren't merged, so "other" appears three times.
        const QarErrorScope inner(QarErrorScope::HandOn);
        fail("first");
        fail("second");
        EXPECT_EQ(Recorded(), "first;second;");
    }
    EXPECT_EQ(Recorded(), "first;other;second;other;other;");

    // Once it is bound or settled, it is no longer the same.
    QarCast<QarDuvEvaluationError>(Manager().ErrorList("QarDuvEvaluationError")[0])->Bind("Formula.1");
    // The recorded error now reads "Formula.1 first", so "first" counts as new.
    fail("first");
    fail("Formula.1 first");
    // Settles the evaluation errors as well, since they derive from this class. What was forgotten
    // no longer holds back an equal error.
    Manager().ErrorSettle("QarDuvError", QarErrorScope::Forget);
    fail("first");
    EXPECT_EQ(Recorded(), "first;");
}

TEST(ErrorScope, KeepsAThousandDifferentEvaluationErrors)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    // All evaluation texts differ, so it is the limit of 1000 that drops the last 500. Plain
    // errors have no such limit here: 1500 of them and 1000 others make 2500.
    for (int i = 0; i < 1500; ++i) {
        Report("other");
        QarDuvEvaluationError(QarNumberText(i)).Throw();
    }
    EXPECT_EQ(Manager().ErrorCount("QarDuvEvaluationError"), 1000);
    EXPECT_EQ(Manager().ErrorCount("QarDuvError"), 2500);
}

TEST(ErrorScope, WhatIsNeverShown)
{
    // Throws without a scope, where a plain error would be shown at once, so an empty list means
    // that each of these was held back.
    Report("silent", QarJUXErrorSeverity::Silent);
    Report(" ");
    Report("");
    QarZebNotParsable("syntax error", 2).Throw();
    EXPECT_EQ(Shown(), "");
}

TEST(ErrorScope, AMessageNamesTheSource)
{
    // Held in a handle, as its address is compared with the identity in the message.
    const QarBaseUnknown_var formula = QarMake<Formula>();
    QarDuvError("The part\nis closed.", formula, QarJUXErrorSeverity::Warning, "Closed", "Closed part").Throw();
    Report("No source");
    const auto messages = QarZebValueServices::DelayedMessages();
    ASSERT_EQ(messages.size(), 2u);
    // The name comes from the alias of the source. An error without a source has an empty name and
    // the identity 0.
    EXPECT_EQ(messages[0].objectName, "Formula.1");
    EXPECT_EQ(messages[0].title, "Closed part");
    EXPECT_EQ(messages[0].kind, "W");
    EXPECT_EQ(messages[0].identity, reinterpret_cast<std::int64_t>(formula->GetImpl(0)));
    EXPECT_EQ(messages[1].objectName, "");
    EXPECT_EQ(messages[1].kind, "E");
    EXPECT_EQ(messages[1].identity, 0);
}

TEST(ErrorScope, ASourceWithoutReadableNameIsShownWithoutName)
{
    // Neither the error reported by GetAlias nor its exception may get in the way: the message
    // appears once, without a name.
    QarDuvError("failed", QarMake<BrokenFormula>(), QarJUXErrorSeverity::Error, " ", " ").Throw();
    EXPECT_EQ(Shown(), "failed;");
}

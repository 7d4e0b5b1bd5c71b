/*
 * Answers as a check with fixed or settable states instead of computing anything. A test makes the
 * feature with Make, reaches the object behind it with Of, and changes isActive or the values of
 * the two parameters, which the getters then return.
 */
#pragma once

#include "QarDocument.h"
#include "QarIRelationEvents.h"
#include "QarIZebCheck.h"
#include "QarZebUsrFactory.h"
#include "TestRelation.h"

// A check as a document has it, whose state the test sets.
class TestCheck : public TestRelation, public virtual QarIZebCheck, public virtual QarIRelationEvents
{
    QAR_CLASS(TestCheck, TestRelation, QarIZebCheck, QarIRelationEvents)
  public:
    TestCheck() : TestRelation("Check.1") {}

    static QarISpecObject_var Make(QarDocument* document);
    // The feature has to be a TestCheck, because the result of the cast is used without a look.
    static TestCheck& Of(const QarIZebCheck_var& feature) { return *QarCast<TestCheck>(feature); }

    bool isActive = true;
    // The parameters themselves can't be exchanged, but their values can be set.
    const QarIZebParm_var result = QarZebUsrFactory::Current()->CreateBoolean("result", QarZeb::True);
    const QarIZebParm_var message = QarZebUsrFactory::Current()->CreateString("warning", "too long");

    QarZeb::Boolean IsActivated() const override { return isActive; }
    QarIZebParm_var GetResultParameter() override { return result; }
    // Read from the parameter at each call, so a new value there changes both answers.
    QarUnicodeString GetWarningMessage() override { return message->Value()->AsString(); }
    QarIZebParm_var GetWarningMessageParameter() override { return message; }
    // Both setters ignore their text; a test writes to message instead.
    void SetWarningMessage(const char*, const char*) override {}
    void SetWarningMessage(const QarUnicodeString&) override {}
    QarIZebParm_var GetSeverityParameter() override { return NULL_var; }
    void SetSeverity(const int&) override {}

    // Nothing is recorded, so subscribers get no events from this check.
    int AddSubscription(const QarBaseUnknown_var&, const char*, QarEventMethod, const char*, void*) override
    {
        return 0;
    }
    int RemoveSubscriptionsOn(const QarBaseUnknown_var&, const char*, const char*, void*) override { return 0; }
    int RemoveInterfaceSubscriptions(const QarBaseUnknown_var&, const char*) override { return 0; }
    const char* GetChangeVisuNotification() const override { return "OnChangeVisu"; }
    void SendChangeVisuNotification() override {}
    const char* GetEvaluateNotification() const override { return "OnEvaluate"; }
    const char* GetDeleteNotification() const override { return "OnDelete"; }
};

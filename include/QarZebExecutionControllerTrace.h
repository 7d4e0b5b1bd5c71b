#pragma once

#include "QarIZebExpression.h"
#include "QarNotificationClass.h"
#include "QarZebExecutionController.h"

// Writes the report of a debug session: each step whose object answers QarIDebugEvaluation adds what it has to tell, at
// its begin and at its end.
class QarZebExecutionControllerTrace : public QarZebExecutionController
{
    QAR_CLASS(QarZebExecutionControllerTrace, QarZebExecutionController)
  public:
    void RegisterExecutionStep(QarZebExecutionStep* step) override;
    void UnregisterExecutionStep(QarZebExecutionStep* step) override;

    // Event: an outermost expression has ended, so the report is complete.
    static const char* EvtNewRegisterNotification()
    {
        return QarNotificationClass("QarZebExecutionControllerTraceEvtNewRegisterNotificationEvt");
    }
    virtual const char* GetNewRegisterNotification() const { return EvtNewRegisterNotification(); }
    virtual QarUnicodeString GetTrace() const { return trace_; }
    virtual void RazTrace() { trace_ = ""; }

  private:
    void Tell(const QarBaseUnknown_var& source, unsigned int flags);

    QarListValQarBaseUnknown_var expressions_; // those whose steps are open, innermost last
    QarUnicodeString trace_;
};

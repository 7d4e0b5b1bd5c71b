#pragma once

#include "QarNotification.h"
#include "QarUnicodeString.h"

// A solver has changed a parameter.
class QarMediatorModifyNotification : public QarNotification
{
    QAR_CLASS(QarMediatorModifyNotification, QarNotification)
  public:
    // Who asked for it. It must live as long as the notification.
    void SetAgentName(QarBaseUnknown* agent) { agent_ = agent; }
    QarBaseUnknown* GetAgentName() const { return agent_; }

    void SetParam(const QarBaseUnknown_var& parameter) { parameter_ = parameter; }
    QarBaseUnknown_var GetParam() const { return parameter_; }

    void SetSolverName(const QarUnicodeString& name) { solver_ = name; }
    void GetSolverName(QarUnicodeString& name) const { name = solver_; }

  private:
    QarBaseUnknown* agent_ = nullptr;
    QarBaseUnknown_var parameter_;
    QarUnicodeString solver_;
};

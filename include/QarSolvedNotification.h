#pragma once

#include "QarNotification.h"

// The solvers have run.
class QarSolvedNotification : public QarNotification
{
    QAR_CLASS(QarSolvedNotification, QarNotification)
  public:
    // Who asked for it. Null pointers are ignored.
    void SetAgentName(const QarBaseUnknown_var* agent)
    {
        if (agent) agent_ = *agent;
    }
    void GetAgentName(QarBaseUnknown_var* agent) const
    {
        if (agent) *agent = agent_;
    }

  private:
    QarBaseUnknown_var agent_;
};

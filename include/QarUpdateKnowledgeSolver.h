#pragma once

#include "QarISpecObject.h"
#include "QarNotification.h"

// The knowledge solver updates the feature that publishes it.
class QarUpdateKnowledgeSolverEvent : public QarNotification
{
    QAR_CLASS(QarUpdateKnowledgeSolverEvent, QarNotification)
};

class QarUpdateKnowledgeSolver : public virtual QarBaseUnknown
{
    QAR_CLASS(QarUpdateKnowledgeSolver, QarBaseUnknown)
  public:
    // Publishes the event on the feature.
    static void Send(QarISpecObject_var feature);
};

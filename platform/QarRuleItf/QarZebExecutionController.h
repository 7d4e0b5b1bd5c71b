#pragma once

#include "QarCallbackManager.h"
#include "QarZebExecutionStep.h"

// Follows the steps of a debug session. Base of the engine's controller, which writes a report from them.
class QarZebExecutionController : public QarCallbackManager
{
    QAR_CLASS(QarZebExecutionController, QarCallbackManager)
  public:
    // False refuses the step.
    virtual QarZeb::Boolean ValidExecutionStep(const QarIZebType_var&, const QarBaseUnknown_var&)
    {
        return QarZeb::True;
    }
    virtual void RegisterExecutionStep(QarZebExecutionStep*) {}
    virtual void UnregisterExecutionStep(QarZebExecutionStep*) {}
};

#pragma once

#include "QarJuxDebugServices.h"
#include "QarZebExecutionManager.h"

// A step of a debug session for as long as this object lives, so that it ends after an error, too. Without a session
// that records relations there is none, and the source is not even made.
class QarZebOpenStep
{
  public:
    using Level = QarZebExecutionManager::ExecutionStepLevel;

    // From that level of detail on.
    static bool IsWanted(Level level = QarZebExecutionManager::StepLevel2)
    {
        return QarZebExecutionManager::NeedToRegister(level) && QarJuxDebugServices::AreRelationsRecorded();
    }

    // makeSource gives the object that the step is about.
    template <class MakeSource>
    explicit QarZebOpenStep(const MakeSource& makeSource, Level level = QarZebExecutionManager::StepLevel2)
        : step_(IsWanted(level) ? QarZebExecutionManager::RegisterExecutionStep(NULL_var, makeSource()) : nullptr)
    {
    }
    QarZebOpenStep(const QarZebOpenStep&) = delete;
    QarZebOpenStep& operator=(const QarZebOpenStep&) = delete;
    ~QarZebOpenStep()
    {
        if (step_) QarZebExecutionManager::UnregisterExecutionStep(step_);
    }

  private:
    QarZebExecutionStep* step_;
};

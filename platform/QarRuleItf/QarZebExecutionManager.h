#pragma once

#include "QarZebExecutionController.h"

// Tells a debug session what is being evaluated. Without one, a node pays one comparison.
class QarZebExecutionManager
{
  public:
    // Level of detail from which a step shows.
    enum ExecutionStepLevel { StepLevel1 = 1, StepLevel2 = 2, StepLevel3 = 3 };

    // True while a session runs whose level of detail is at least `level`.
    static QarZeb::Boolean NeedToRegister(ExecutionStepLevel level) { return level <= sessionLevel_; }

    // Opens a step and tells the controller. Null without session, and when the controller refuses it.
    static QarZebExecutionStep* RegisterExecutionStep(const QarIZebType_var& type, const QarBaseUnknown_var& source);
    // Tells the controller and frees the step. One whose session has ended is gone already.
    static void UnregisterExecutionStep(QarZebExecutionStep* step);
    // False for a step that is gone.
    static bool IsOpen(const QarZebExecutionStep* step);

  private:
    friend class QarZebExecutionManagerInternal;
    struct Session;

    static Session& TheSession();
    static inline int sessionLevel_ = 0; // 0: no session
};

// For debugging tools.
class QarZebExecutionManagerInternal
{
  public:
    // Opens a session and holds the controller. Level 0 keeps the level of detail.
    static void Start(int level, QarZebExecutionController* controller);
    // Ends it: closes the open steps, innermost first, and frees the controller.
    static void Flush();
    // Of the running session; may be null.
    static QarVar<QarZebExecutionController> Controller();

    // From 1 to 3.
    static int LevelOfDetails();
    static void SetLevelOfDetails(int level);
};

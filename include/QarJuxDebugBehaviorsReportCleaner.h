#pragma once

#include "QarBaseUnknown.h"
#include "QarListVal.h"

class QarZebExecutionStep;

// Tidies up after behaviours that failed in a debug session: their steps are still open then. The debugger of the
// behaviours derives from this class and keeps the lists.
class QarJuxDebugBehaviorsReportCleaner
{
  public:
    // Marks the open steps as failed, closes them and forgets everything.
    static void CleanVariables();

  protected:
    // Which pass of how many the loop is in. E_FAIL when the object is no loop, no part of one, or doesn't tell.
    static HRESULT GetIterationInfos(QarBaseUnknown* object, int& iteration, int& count);

    static inline QarListValQarBaseUnknown_var
        _BehaviorsList; // behaviours and loops, one for each step in the next list
    static inline QarListVal<QarZebExecutionStep*> _ExecutionStepsList;
    static inline QarListValQarBaseUnknown_var _BehaviorsWholeList; // all that were met
    static inline QarListValQarBaseUnknown_var _LoopBehaviorsList;
    static inline QarZebExecutionStep* _IterationStep = nullptr;
    static inline QarZebExecutionStep* _IterationWholeScope = nullptr; // of the whole loop
    static inline int _LastIteration = 1;

  private:
    static int IsAMainBehavior(QarBaseUnknown* behavior);
    static QarUnicodeString IterationNumbers();
    static void CloseIterations();
    static void CloseBehaviors();
};

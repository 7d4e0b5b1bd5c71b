#pragma once

#include "QarSpecObject.h"

// Keeps features up to date.
//
// A feature depends on those in its attributes of quality Input, and on its drivers: the features that have it in an
// attribute of quality Output. A mark runs on to whatever depends on the feature and stops where one stands already. So
// all that depends on a marked feature is marked; whoever gains such a dependency is marked, too.
//
// Chains may have any length: nothing here recurses.
class QarSpecUpdate
{
  public:
    enum Quality { Neutral = 0, Input = 1, Output = 2 };

    // The feature is to be built by the next update, and all that depends on it.
    static void Mark(QarSpecObject& feature) { Mark(std::vector{&feature}); }
    static void TakeAsUpdated(QarSpecObject& feature);
    // An undo has changed the feature, but nothing in other documents: what depends on each other there may not fit any
    // more.
    static void TakenBack(QarSpecObject& feature);
    // What the engine hands over when it loads: adds the features that may not fit any more, because they depend on
    // each other through the publications of a product.
    static void SetPublicationHook(void (*hook)(QarSpecObject& takenBack, std::vector<QarSpecObject*>& doubtful))
    {
        publicationHook_ = hook;
    }
    // A parameter has a new value: what depends on it is marked, not the parameter itself, unless it waits for its
    // driver.
    static void ValueChanged(QarSpecObject& parameter);

    // Brings it up to date after what it depends on. Errors of a build pass; the feature then stays marked.
    static void Update(QarSpecObject& feature);
    static void Build(QarSpecObject& feature);
    // The features given, then all others that are not up to date, container by container. After a failure it goes on
    // with the next one; the answer is then E_FAIL, and the first error is the last error of the process. The first
    // root hears of each, when it answers QarIMfSynchroFailureReportMng.
    static HRESULT Update(const std::vector<QarVar<QarSpecObject>>& roots,
                          const std::vector<QarVar<QarContainer>>& containers);

    // Notes a feature that isn't up to date for the next update of its document.
    static void List(QarSpecObject& feature);

  private:
    class Run;

    static void Mark(std::vector<QarSpecObject*> waiting);
    template <class Visitor>
    static void ForEachDependent(QarSpecObject& feature, Visitor visit);
    template <class Visitor>
    static void ForEachInput(const QarSpecObject& feature, Visitor visit);
    template <class Visitor>
    static void ForEachDriver(const QarSpecObject& feature, Visitor visit);
    static void SetMark(QarSpecObject& feature, bool isUpToDate);
    static bool HasTurn(const QarSpecObject& feature);

    static inline void (*publicationHook_)(QarSpecObject& takenBack, std::vector<QarSpecObject*>& doubtful) = nullptr;
};

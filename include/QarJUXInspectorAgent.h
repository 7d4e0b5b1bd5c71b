#pragma once

#include "QarCallbackManager.h"
#include "QarListVal.h"

// Answers one kind of question about the parameters of a document, while it is active. Dialogs of other libraries show
// the answers. Nothing here changes a document, and what was deleted is left out of the results.
class QarJUXInspectorAgent : public QarEventSubscriber
{
    QAR_CLASS(QarJUXInspectorAgent, QarEventSubscriber)
  public:
    enum Activity { Inactive = 0, Active = 1 };

    // Both give the former activity.
    virtual Activity Activate() { return std::exchange(activity_, Active); }
    virtual Activity DesActivate() { return std::exchange(activity_, Inactive); }
    virtual Activity IsActive() const { return activity_; }
    // Number of results.
    virtual int Analyze() = 0;
    // Appends the results that the list doesn't have yet. The list may be null.
    virtual void GetResults(QarListValQarBaseUnknown_var* results) = 0;
    // The same for the parameters that the agent looks at.
    virtual void GetAnalyzedObjects(QarListValQarBaseUnknown_var* objects) = 0;

  protected:
    static void AddTo(QarListValQarBaseUnknown_var* list, const QarListValQarBaseUnknown_var& objects);

  private:
    Activity activity_ = Active;
};

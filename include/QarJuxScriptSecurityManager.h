#pragma once

#include "QarIJuxScriptSecurityManagerUI.h"
#include "QarJuxScriptSecurityData.h"

#include <unordered_map>

class QarCommand;
class QarDocument;
class QarNotification;

// Knows what can start scripts in the open documents, and opens the panel in which the user decides about it. One for
// the process.
class QarJuxScriptSecurityManager : public virtual QarBaseUnknown
{
    QAR_CLASS(QarJuxScriptSecurityManager, QarBaseUnknown)
  public:
    static QarJuxScriptSecurityManager* GetObjectW();

    // Appends the records, with the features that they have by now.
    HRESULT AddUnsafeFeatures(const QarListValQarBaseUnknown_var& records);
    // Appends all records to the list, in the order in which they were made.
    HRESULT GetUnsafeFeatures(QarListValQarBaseUnknown_var& records);
    // The record of the object that the user sees in place of the feature. Null when there is none.
    QarVar<QarJuxScriptSecurityData> FindRecord(const QarBaseUnknown_var& feature) const;
    // Makes the record when there is none. Null for what has no detector, since nobody can decide about it.
    QarVar<QarJuxScriptSecurityData> GetRecord(const QarBaseUnknown_var& feature);
    // Whether the user has allowed something in the document to run scripts.
    bool IsAnyAllowedIn(const QarDocument* document) const;

    // The user's setting with which the panel opens at the next idle moment.
    static constexpr int RefuseAndTell = 2;
    // What the user's setting lets documents do that are loaded now, as QarIJuxScriptDetector::ExecutionMode tells it.
    static int ModeOfLoaded();
    HRESULT RegisterSubscriptionOnIdle();
    static void OnIdleCB(QarCommand*, int, void* manager);

  private:
    QarJuxScriptSecurityManager();

    void Add(const QarVar<QarJuxScriptSecurityData>& record);
    void DocumentIsClosed(const char*, void*, QarNotification*, void*, int);
    void LaunchPanel();

    QarListValQarBaseUnknown_var records_;
    // The records, by their features and by the objects that the user sees.
    std::unordered_map<const QarBaseUnknown*, QarJuxScriptSecurityData*> recordOf_, recordSeenAs_;
    QarIJuxScriptSecurityManagerUI_var panel_;
};

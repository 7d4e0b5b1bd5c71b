/*
 * Keeps the records of features that may start scripts and finds them by feature. GetRecord makes
 * a record when there is none, enters it in the list and in both maps, and asks for the panel,
 * which opens at the next idle moment if the setting is to refuse and tell. Features that the user
 * sees as the same one share a record, and so an answer. When a document is closed, the records
 * without a document go from the list and both maps, which have to stay in step.
 */
#include "QarJuxScriptSecurityManager.h"

#include "QarApplication.h"
#include "QarCallbackManager.h"
#include "QarIJuxScriptDetector.h"
#include "QarInstantiateComponent.h"
#include "QarJuxServices.h"
#include "QarSession.h"
#include "QarZebParmServices.h"

#include <algorithm>

namespace
{
// Null once the document is gone, by which DocumentIsClosed recognises the records to drop.
QarDocument* DocumentOf(const QarJuxScriptSecurityData& record)
{
    QarBaseUnknown_WR document;
    record.GetDocument(document);
    return QarCast<QarDocument>(document.GetComponent());
}

// The feature itself when the user sees no other one for it.
QarBaseUnknown_var VisibleFeature(const QarBaseUnknown_var& feature)
{
    QarBaseUnknown_var visible = feature;
    // A detector may leave the feature as it is or clear it, so both cases end with the feature
    // itself.
    if (const QarIJuxScriptDetector_var detector = feature) detector->ComputeVisibleFeature(visible);
    return visible ? visible : feature;
}
} // namespace

QarJuxScriptSecurityManager::QarJuxScriptSecurityManager()
{
    QarSession* session = QarSession::GetPtrSession();
    AddCallback(this, session, session->GetDocumentRemoveNotification(),
                &QarJuxScriptSecurityManager::DocumentIsClosed);
}

QarJuxScriptSecurityManager* QarJuxScriptSecurityManager::GetObjectW()
{
    // Never deleted, so that the callback registered in the constructor keeps its target.
    static auto* manager = new QarJuxScriptSecurityManager;
    return manager;
}

// Records

void QarJuxScriptSecurityManager::Add(const QarVar<QarJuxScriptSecurityData>& record)
{
    QarBaseUnknown_var visible;
    record->GetVisibleFeature(visible);
    records_.Append(record);
    // A later record for the same visible feature takes the place of the former one in this map,
    // while both stay in the list.
    if (visible) recordSeenAs_[visible->Identity()] = record;
    for (const QarBaseUnknown_var& feature : record->InsecureFeatures()) recordOf_[feature->Identity()] = record;
}

HRESULT QarJuxScriptSecurityManager::AddUnsafeFeatures(const QarListValQarBaseUnknown_var& records)
{
    for (const QarBaseUnknown_var& record : records)
        if (auto* known = QarCast<QarJuxScriptSecurityData>(record)) Add(known);
    return S_OK;
}

HRESULT QarJuxScriptSecurityManager::GetUnsafeFeatures(QarListValQarBaseUnknown_var& records)
{
    for (const QarBaseUnknown_var& record : records_) records.Append(record);
    return S_OK;
}

QarVar<QarJuxScriptSecurityData> QarJuxScriptSecurityManager::FindRecord(const QarBaseUnknown_var& feature) const
{
    if (!feature) return NULL_var;
    // A feature's own entry comes first. Only without one does the visible feature decide, which
    // finds the record that was made for another feature shown as the same.
    if (const auto found = recordOf_.find(feature->Identity()); found != recordOf_.end()) return found->second;
    const auto found = recordSeenAs_.find(VisibleFeature(feature)->Identity());
    return found == recordSeenAs_.end() ? nullptr : found->second;
}

QarVar<QarJuxScriptSecurityData> QarJuxScriptSecurityManager::GetRecord(const QarBaseUnknown_var& feature)
{
    if (!QarIJuxScriptDetector_var(feature)) return NULL_var;
    QarVar<QarJuxScriptSecurityData> record = FindRecord(feature);
    if (!record) {
        record = QarMake<QarJuxScriptSecurityData>(feature, VisibleFeature(feature),
                                                   QarZebParmServices::GetDocument(feature));
        Add(record);
        RegisterSubscriptionOnIdle();
    }
    // Only a feature that is new to the map is added, so the record lists it once. This covers the
    // first feature of a new record as well as one that joins a record found by its visible
    // feature.
    if (recordOf_.emplace(feature->Identity(), record).second) record->AddInsecureFeature(feature);
    return record;
}

bool QarJuxScriptSecurityManager::IsAnyAllowedIn(const QarDocument* document) const
{
    // A record without an answer doesn't count as allowed.
    return std::ranges::any_of(records_, [&](const QarBaseUnknown_var& each) {
        const auto& record = *QarCast<QarJuxScriptSecurityData>(each);
        return record.Answer() == QarIJuxScriptDetector::Allowed && DocumentOf(record) == document;
    });
}

void QarJuxScriptSecurityManager::DocumentIsClosed(const char*, void*, QarNotification*, void*, int)
{
    // The notification's arguments aren't used: whichever record has lost its document is dropped.
    const auto isClosed = [](const auto& entry) { return !DocumentOf(*entry.second); };
    std::erase_if(recordOf_, isClosed);
    std::erase_if(recordSeenAs_, isClosed);
    QarListValQarBaseUnknown_var open;
    for (const QarBaseUnknown_var& record : records_)
        if (DocumentOf(*QarCast<QarJuxScriptSecurityData>(record))) open.Append(record);
    // The list is refilled rather than replaced by another object, because the panel is given its
    // address.
    records_ = open;
}

// The user's setting

int QarJuxScriptSecurityManager::ModeOfLoaded()
{
    const int setting = QarJuxServices::GetScriptExecutionModeSettings();
    if (setting == RefuseAndTell) return QarIJuxScriptDetector::Refused;
    // A setting below Allowed is raised to Allowed; higher ones pass unchanged.
    return std::max<int>(setting, QarIJuxScriptDetector::Allowed);
}

// The panel

HRESULT QarJuxScriptSecurityManager::RegisterSubscriptionOnIdle()
{
    // Made once and then reused. If that fails, the next record tries again, and the caller still
    // gets S_OK.
    if (!panel_) panel_ = QarInstantiateComponent<QarIJuxScriptSecurityManagerUI>("QarEJuxScriptSecurityManagerUI");
    QarApplication* application = QarApplication::MainApplication();
    if (!panel_ || !application || QarJuxServices::GetScriptExecutionModeSettings() != RefuseAndTell) return S_OK;
    application->RemoveSubscribe(QarApplication::IdleMoment, nullptr, this); // one panel for many documents
    application->Subscribe(QarApplication::IdleMoment, nullptr, this, &OnIdleCB);
    return S_OK;
}

void QarJuxScriptSecurityManager::OnIdleCB(QarCommand*, int, void* manager)
{
    // Unsubscribes before the panel opens, so that one subscription opens it once.
    if (QarApplication* application = QarApplication::MainApplication())
        application->RemoveSubscribe(QarApplication::IdleMoment, nullptr, manager);
    static_cast<QarJuxScriptSecurityManager*>(manager)->LaunchPanel();
}

void QarJuxScriptSecurityManager::LaunchPanel()
{
    if (panel_) panel_->OpenPanel(&records_);
}

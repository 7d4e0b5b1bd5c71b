#include "QarJuxScriptSecurityManager.h"

#include "QarApplication.h"
#include "QarCallbackManager.h"
#include "QarIJuxScriptDetector.h"
#include "QarInstantiateComponent.h"
#include "QarJuxServices.h"
#include "QarSession.h"
#include "QarZebParmServices.h"

namespace
{
QarDocument* DocumentOf(const QarJuxScriptSecurityData& record)
{
    QarBaseUnknown_WR document;
    record.GetDocument(document);
    return QarCast<QarDocument>(document.GetComponent());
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
    static auto* manager = new QarJuxScriptSecurityManager;
    return manager;
}

// Records

void QarJuxScriptSecurityManager::Add(const QarVar<QarJuxScriptSecurityData>& record)
{
    QarBaseUnknown_var visible;
    record->GetVisibleFeature(visible);
    records_.Append(record);
    if (visible) recordOf_[visible->Identity()] = record;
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
    const auto found = recordOf_.find(feature ? feature->Identity() : nullptr);
    return found == recordOf_.end() ? nullptr : found->second;
}

QarVar<QarJuxScriptSecurityData> QarJuxScriptSecurityManager::GetRecord(const QarBaseUnknown_var& feature)
{
    const QarIJuxScriptDetector_var detector = feature;
    if (!detector) return NULL_var;
    if (const QarVar<QarJuxScriptSecurityData> known = FindRecord(feature)) return known;

    QarBaseUnknown_var visible = feature;
    detector->ComputeVisibleFeature(visible);
    if (!visible) visible = feature;
    QarVar<QarJuxScriptSecurityData> record = FindRecord(visible);
    if (!record) {
        record = QarMake<QarJuxScriptSecurityData>(feature, visible, QarZebParmServices::GetDocument(feature));
        Add(record);
        RegisterSubscriptionOnIdle();
    }
    record->AddInsecureFeature(feature);
    recordOf_[feature->Identity()] = record;
    return record;
}

void QarJuxScriptSecurityManager::ForgetAnswers(const QarDocument& document)
{
    for (const QarBaseUnknown_var& each : records_) {
        auto* record = QarCast<QarJuxScriptSecurityData>(each);
        if (DocumentOf(*record) == &document) record->Reset(document.GetScriptMode());
    }
}

void QarJuxScriptSecurityManager::DocumentIsClosed(const char*, void*, QarNotification*, void*, int)
{
    std::erase_if(recordOf_, [](const auto& entry) { return !DocumentOf(*entry.second); });
    QarListValQarBaseUnknown_var open;
    for (const QarBaseUnknown_var& record : records_)
        if (DocumentOf(*QarCast<QarJuxScriptSecurityData>(record))) open.Append(record);
    records_ = open;
}

// The panel

HRESULT QarJuxScriptSecurityManager::RegisterSubscriptionOnIdle()
{
    if (!panel_) panel_ = QarInstantiateComponent<QarIJuxScriptSecurityManagerUI>("QarEJuxScriptSecurityManagerUI");
    QarApplication* application = QarApplication::MainApplication();
    if (!panel_ || !application || QarJuxServices::GetScriptExecutionModeSettings() != RefuseAndTell) return S_OK;
    application->RemoveSubscribe(QarApplication::IdleMoment, nullptr, this); // one panel for many documents
    application->Subscribe(QarApplication::IdleMoment, nullptr, this, &OnIdleCB);
    return S_OK;
}

void QarJuxScriptSecurityManager::OnIdleCB(QarCommand*, int, void* manager)
{
    if (QarApplication* application = QarApplication::MainApplication())
        application->RemoveSubscribe(QarApplication::IdleMoment, nullptr, manager);
    static_cast<QarJuxScriptSecurityManager*>(manager)->LaunchPanel();
}

void QarJuxScriptSecurityManager::LaunchPanel()
{
    if (panel_) panel_->OpenPanel(&records_);
}

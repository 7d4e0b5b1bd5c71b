#include "QarDocument.h"
#include "QarIJuxReaction.h"
#include "QarIJuxVBScript.h"
#include "QarJuxScriptDetectorAdapter.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarZebParmServices.h"
#include "QarZebServices.h"
#include "QarZebTextSources.h"

#include <optional>

// Knows whether a feature may start scripts. Belongs to everything with a text that can start some.
class QarEJUXScriptDetector : public QarJuxScriptDetectorAdapter
{
    QAR_CLASS(QarEJUXScriptDetector, QarJuxScriptDetectorAdapter)
  public:
    HRESULT HasUnsafeCalls(bool& unsafe) override;
    HRESULT GetScriptFeatures(QarListValQarBaseUnknown_var& features) override;
    HRESULT GetExecutionMode(int& mode) override;
    HRESULT SetExecutionMode(const int& mode) override;
    HRESULT ComputeVisibleFeature(QarBaseUnknown_var& feature) override;

  private:
    QarBaseUnknown_var Feature() const { return GetImpl(0); }
    int ModeAtFirst() const;

    std::optional<int> mode_;
};
QAR_EXTENSION(QarEJUXScriptDetector, "RelationExp", "juxMethod", "juxReaction", "juxVBScript", "Behaviour");

// A script by itself is safe: something else has to start it.
HRESULT QarEJUXScriptDetector::HasUnsafeCalls(bool& unsafe)
{
    static const QarUnicodeString& behaviour = *new QarUnicodeString("Behaviour"); // each loaded relation is asked

    QarISpecObject_var runs = Feature();
    unsafe = false;
    if (const QarIJuxReaction_var reaction = runs) {
        if (FAILED(reaction->GetAction(runs)) || !runs) return S_OK;
        unsafe = bool(QarIJuxVBScript_var(runs));
        if (!unsafe && !QarIZebRelationExp_var(runs)) return E_FAIL;
    }
    const bool isBehaviour = runs && runs->IsSubTypeOf(behaviour); // whose text is a script that events start
    unsafe = unsafe || isBehaviour || IsOVMContainsUnSafeCalls(runs);
    return S_OK;
}

HRESULT QarEJUXScriptDetector::GetScriptFeatures(QarListValQarBaseUnknown_var& features)
{
    const QarIJuxReaction_var reaction = Feature();
    if (!reaction) {
        features.Append(Feature());
        return S_OK;
    }
    QarISpecObject_var action;
    reaction->GetAction(action);
    if (QarIJuxVBScript_var(action)) features.Append(action);
    return S_OK;
}

// Undo brings a deleted feature back with a new detector, which finds the user's answer in the record. Without an
// answer, all documents from which the feature may get a text to run have to allow scripts.
int QarEJUXScriptDetector::ModeAtFirst() const
{
    const QarVar<QarJuxScriptSecurityData> record = QarJuxScriptSecurityManager::GetObjectW()->FindRecord(Feature());
    if (record && record->Answer()) return *record->Answer();
    const QarDocument* document = QarZebParmServices::GetDocument(Feature());
    if (!document) return Refused;
    return document->GetScriptMode() == Allowed ? QarZebModeOfSources(Feature()) : document->GetScriptMode();
}

HRESULT QarEJUXScriptDetector::GetExecutionMode(int& mode)
{
    mode = mode_ ? *mode_ : ModeAtFirst();
    return S_OK;
}

HRESULT QarEJUXScriptDetector::SetExecutionMode(const int& mode)
{
    mode_ = mode;
    return S_OK;
}

// Whether the user is asked about the reaction instead of the relation below it. Not if another one is its action: the
// permission for that one doesn't count for this relation.
static bool ShowsAsItsText(const QarIJuxReaction_var& reaction, const QarISpecObject_var& relation)
{
    QarISpecObject_var action;
    return reaction && SUCCEEDED(reaction->GetAction(action)) && (!action || action == relation);
}

HRESULT QarEJUXScriptDetector::ComputeVisibleFeature(QarBaseUnknown_var& feature)
{
    const QarISpecObject_var own = Feature();
    const bool isRelation = bool(QarIZebRelationExp_var(own));
    if (!isRelation && !QarIJuxReaction_var(own)) return S_OK;
    if (QarZebServices::IsSpecUnderUdF(own, feature)) return S_OK;
    feature = isRelation && ShowsAsItsText(own->GetFather(), own) ? own->GetFather() : own;
    return S_OK;
}

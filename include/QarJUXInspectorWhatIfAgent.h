#pragma once

#include "QarISpecObject.h"
#include "QarJUXInspectorAgent.h"
#include "QarZebParmServices.h"

#include <cstdint>
#include <unordered_map>

// What has changed? Hears of each new value of the parameters that it watches, and keeps those that changed while it
// was active. The newest comes first.
class QarJUXInspectorWhatIfAgent : public QarJUXInspectorAgent
{
    QAR_CLASS(QarJUXInspectorWhatIfAgent, QarJUXInspectorAgent)
  public:
    QarJUXInspectorWhatIfAgent() = default;
    QarJUXInspectorWhatIfAgent(QarDocument* document, const QarListValQarBaseUnknown_var* parameters);
    // Watches all visible parameters below the root.
    QarJUXInspectorWhatIfAgent(QarDocument* document, const QarISpecObject_var& root);
    // Watches the same, is active and has no results yet.
    QarJUXInspectorWhatIfAgent(const QarJUXInspectorWhatIfAgent& other);
    // Also takes activity and results.
    QarJUXInspectorWhatIfAgent& operator=(const QarJUXInspectorWhatIfAgent& other);
    bool operator==(const QarJUXInspectorWhatIfAgent& other) const
    {
        return IsActive() == other.IsActive() && watched_ == other.watched_;
    }

    // Null once it is closed.
    virtual QarDocument* GetMyDocument() const { return QarZebParmServices::GetDocument(documentRoot_); }
    virtual QarISpecObject_var GetMyRootObject() const { return root_; }

    // These four forget the results. Activating finds the parameters below the root again.
    Activity Activate() override;
    Activity DesActivate() override;
    void PrepareWhatIf() { Activate(); }
    void UnprepareWhatIf() { DesActivate(); }

    int Analyze() override { return static_cast<int>(changes_.size()); }
    void GetResults(QarListValQarBaseUnknown_var* results) override;
    void GetAnalyzedObjects(QarListValQarBaseUnknown_var* objects) override { AddTo(objects, watched_); }
    void KeepResult(const QarBaseUnknown_var& object);
    void PurgeWhatIfResults() { changes_.clear(); }

    void PutWhatIfCallbacks();
    void RemoveWhatIfCallbacks();
    // Watches nothing any more.
    void PurgeAllParms();

  private:
    struct Change {
        QarBaseUnknown_var object;
        std::uint64_t number;
    };

    void Watch();
    void HandleEventWhatIf(const char*, void* publisher, QarNotification*, void*, int);

    QarISpecObject_var documentRoot_, root_;
    QarListValQarBaseUnknown_var watched_;
    std::unordered_map<const QarBaseUnknown*, Change> changes_; // the last one of each object
    std::uint64_t lastNumber_ = 0;
};

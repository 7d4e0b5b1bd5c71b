#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarSysWeakRef.h"

#include <optional>

class QarDocument;

// What the user sees as one object of a document, with all features under it that can start scripts. The user decides
// about them together. The answer holds until the document closes, also for a feature that is deleted and comes back.
class QarJuxScriptSecurityData : public virtual QarBaseUnknown
{
    QAR_CLASS(QarJuxScriptSecurityData, QarBaseUnknown)
  public:
    // Has no features yet: AddInsecureFeature adds each, also the first one.
    QarJuxScriptSecurityData(const QarBaseUnknown_var& firstScriptFeature, const QarBaseUnknown_var& visibleFeature,
                             QarDocument* document);

    HRESULT AddInsecureFeature(const QarBaseUnknown_var& feature);
    const QarListValQarBaseUnknown_var& InsecureFeatures() const { return features_; }

    HRESULT EnableInsecureFeatures();
    HRESULT DisableInsecureFeatures();
    // The same, by QarIJuxScriptDetector::ExecutionMode. E_FAIL for what is no answer.
    HRESULT SetExecutionModeofInsecureFeature(const int& mode);
    // The answer, if there is one.
    const std::optional<int>& Answer() const { return answer_; }
    // False for a feature that isn't among them or has no detector.
    bool GetExecutionModeofInsecureFeatureIfExist(const QarBaseUnknown_var& feature, int& mode) const;
    // The mode of the first feature.
    HRESULT GetCurrentFeatureExecutionMode(int& mode) const;

    bool DoesVisibleFeatureMatch(const QarBaseUnknown_var& object) const { return visible_ == object; }
    HRESULT GetVisibleFeature(QarBaseUnknown_var& feature) const;
    HRESULT GetDocument(QarBaseUnknown_WR& document) const;
    // Both leave the text when there is no name.
    HRESULT GetFeatureName(QarUnicodeString& name) const;
    HRESULT GetDocumentName(QarUnicodeString& name) const;

  private:
    const QarBaseUnknown_var visible_;
    const QarBaseUnknown_WR document_;
    QarListValQarBaseUnknown_var features_;
    std::optional<int> answer_;
};

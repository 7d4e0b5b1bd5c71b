/*
 * Holds one question to the user about scripts: the features it concerns, the feature and document
 * to show for it, and the answer once there is one. An answer is stored here and passed on to the
 * detectors of all the features. Reading a mode goes the other way and asks the detector.
 */
#include "QarJuxScriptSecurityData.h"

#include "QarDocument.h"
#include "QarIJuxScriptDetector.h"

// The first feature isn't recorded here; whoever makes the record has to add it with
// AddInsecureFeature.
QarJuxScriptSecurityData::QarJuxScriptSecurityData(const QarBaseUnknown_var&, const QarBaseUnknown_var& visibleFeature,
                                                   QarDocument* document)
    : visible_(visibleFeature), document_(QarBaseUnknown_var(document))
{
}

// Features

// Keeps the feature, not its detector, which ends when the feature is deleted. An undo may bring the feature back.
HRESULT QarJuxScriptSecurityData::AddInsecureFeature(const QarBaseUnknown_var& feature)
{
    if (!feature || feature->IsNull()) return E_FAIL;
    features_.Append(feature->GetImpl(0));
    return S_OK;
}

HRESULT QarJuxScriptSecurityData::SetExecutionModeofInsecureFeature(const int& mode)
{
    // Only a definite answer is taken. Any other mode leaves the former answer and the detectors
    // as they were.
    if (mode != QarIJuxScriptDetector::Allowed && mode != QarIJuxScriptDetector::Refused) return E_FAIL;
    // Kept apart from the detectors, since one that is made later looks for it here.
    answer_ = mode;
    for (const QarIJuxScriptDetector_var detector : features_)
        if (detector) detector->SetExecutionMode(mode);
    return S_OK;
}

HRESULT QarJuxScriptSecurityData::EnableInsecureFeatures()
{
    return SetExecutionModeofInsecureFeature(QarIJuxScriptDetector::Allowed);
}

HRESULT QarJuxScriptSecurityData::DisableInsecureFeatures()
{
    return SetExecutionModeofInsecureFeature(QarIJuxScriptDetector::Refused);
}

bool QarJuxScriptSecurityData::GetExecutionModeofInsecureFeatureIfExist(const QarBaseUnknown_var& feature,
                                                                        int& mode) const
{
    // A feature of another record gives false, even if it has a detector.
    const QarIJuxScriptDetector_var detector = features_.Locate(feature) ? feature : NULL_var;
    return detector && SUCCEEDED(detector->GetExecutionMode(mode));
}

HRESULT QarJuxScriptSecurityData::GetCurrentFeatureExecutionMode(int& mode) const
{
    // The list counts from 1. The first feature speaks for the record, as an answer goes to all of
    // them.
    const bool isKnown = features_.Size() && GetExecutionModeofInsecureFeatureIfExist(features_[1], mode);
    return isKnown ? S_OK : E_FAIL;
}

// What the user sees

HRESULT QarJuxScriptSecurityData::GetVisibleFeature(QarBaseUnknown_var& feature) const
{
    feature = visible_;
    return S_OK;
}

HRESULT QarJuxScriptSecurityData::GetDocument(QarBaseUnknown_WR& document) const
{
    document = document_;
    return S_OK;
}

HRESULT QarJuxScriptSecurityData::GetFeatureName(QarUnicodeString& name) const
{
    if (const QarIAlias_var named = visible_) name = named->GetAlias();
    return S_OK;
}

HRESULT QarJuxScriptSecurityData::GetDocumentName(QarUnicodeString& name) const
{
    if (const auto* document = QarCast<QarDocument>(document_.GetComponent())) name = document->DisplayName();
    return S_OK;
}

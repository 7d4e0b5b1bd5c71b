#include "DocumentPermission.h"

#include "ParameterText.h"
#include "QarDocument.h"
#include "QarIJuxScriptDetector.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarMessageBoxes.h"
#include "QarZebRefusals.h"
#include "Warn.h"

#include <vector>

namespace
{
using Refusal = QarZebRefusals::Refusal;

constexpr const char* wayOut = ", since this document may be somebody else's. If you trust it, add 'allow'";

// The first of them, and how many more there are.
std::string CantStartScripts(const std::vector<QarUnicodeString>& features)
{
    const std::string others = features.size() > 1 ? " and " + std::to_string(features.size() - 1) + " more" : "";
    return InQuotes(features.front()) + others + " can't start scripts" + wayOut;
}

void TellError(const std::string& text) { QarShowError(text.c_str(), "", ""); }
} // namespace

void DocumentPermission::TellOfScripts() const
{
    if (document_.GetScriptMode() == QarIJuxScriptDetector::Allowed) return;
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    std::vector<QarUnicodeString> features(records.Size());
    for (int i = 1; i <= records.Size(); ++i)
        QarCast<QarJuxScriptSecurityData>(records[i])->GetFeatureName(features[i - 1]);
    if (!features.empty()) Warn(CantStartScripts(features));
}

void DocumentPermission::TellOfRefusals()
{
    std::vector<QarUnicodeString> wouldStartScripts;
    for (const auto& [feature, deed, file] : QarZebRefusals::Take())
        if (deed == Refusal::StartScripts)
            wouldStartScripts.push_back(feature);
        else
            TellError(InQuotes(feature) + (deed == Refusal::ReadFile ? " can't read " : " can't write into ") +
                      InQuotes(file) + wayOut);
    if (!wouldStartScripts.empty()) TellError(CantStartScripts(wouldStartScripts));
}

void DocumentPermission::Allow() const
{
    document_.TrustTexts();
    QarZebRefusals::MakeUp();
}

void DocumentPermission::Refuse() const { document_.SetScriptMode(QarIJuxScriptDetector::Refused); }

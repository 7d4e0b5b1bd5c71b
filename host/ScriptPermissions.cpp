#include "ScriptPermissions.h"

#include "ParameterText.h"
#include "QarIJuxScriptDetector.h"
#include "QarIZebRelation.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarMessageBoxes.h"
#include "QarSwitchGuard.h"
#include "Refused.h"

#include <algorithm>

namespace
{
// The user may paste the name into a shell, between single quotes.
QarUnicodeString Harmless(const QarUnicodeString& name)
{
    constexpr std::u16string_view quotes = u"'\"`";
    std::u16string text(name.Units());
    const auto isHarmful = [&](char16_t c) {
        return c < 0x20 || (c >= 0x7F && c < 0xA0) || quotes.find(c) != quotes.npos;
    };
    std::ranges::replace_if(text, isHarmful, u'?');
    return QarUnicodeString(std::u16string_view(text));
}

void Tell(const QarJuxScriptSecurityData& record)
{
    int mode = QarIJuxScriptDetector::Refused;
    record.GetCurrentFeatureExecutionMode(mode);
    if (record.Answer() || mode == QarIJuxScriptDetector::Allowed) return;
    QarUnicodeString name;
    record.GetFeatureName(name);
    name = Harmless(name);
    QarShowWarning("\"" + name +
                       "\" can't start scripts, since this document may be somebody else's. If you trust it, "
                       "add 'allow " +
                       name + "'",
                   "", "");
}
} // namespace

void ScriptPermissions::TellOfNew()
{
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    while (told_ < records.Size()) Tell(*QarCast<QarJuxScriptSecurityData>(records[++told_]));
}

QarISpecObject_var ScriptPermissions::Find(const QarUnicodeString& name)
{
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    for (const QarBaseUnknown_var& entry : records) {
        const auto* record = QarCast<QarJuxScriptSecurityData>(entry);
        QarUnicodeString told;
        record->GetFeatureName(told);
        if (told != name) continue;
        for (const QarISpecObject_var feature : record->InsecureFeatures())
            if (feature) return feature;
    }
    return NULL_var;
}

static void Decide(const QarISpecObject_var& relation, int mode)
{
    const auto record = QarJuxScriptSecurityManager::GetObjectW()->GetRecord(relation);
    if (!record) throw Refused(InQuotes(relation->GetDisplayName()) + " has no text that could start scripts");
    record->SetExecutionModeofInsecureFeature(mode);
}

void ScriptPermissions::Allow(const QarISpecObject_var& feature)
{
    Decide(feature, QarIJuxScriptDetector::Allowed);
    const QarIZebRelation_var relation = feature;
    if (!relation || !relation->IsActivated()) return;
    {
        const QarSwitchGuard notYet(QarRelEvaluation, 0); // or a script that fails would run twice
        relation->SetNotUpdated(NULL_var);
    }
    relation->Evaluate();
}

void ScriptPermissions::Refuse(const QarISpecObject_var& relation) { Decide(relation, QarIJuxScriptDetector::Refused); }

/*
 * Tells the user which relations were kept from starting scripts or writing files, and carries out
 * the answer. The security manager holds a record for each, and all functions here work on those.
 * The name in the printed command links the two halves: Tell writes it with NameInCommand, and
 * Find makes it anew from each record to compare. Allow and Refuse then set the mode in the
 * record.
 */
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
QarListValQarBaseUnknown_var AllRecords()
{
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    return records;
}

// With "?" for what a command can't hold: control characters, and blanks at the ends.
QarUnicodeString NameInCommand(const QarJuxScriptSecurityData& record)
{
    const auto isNoBlank = [](char16_t c) { return c != u' '; };

    QarUnicodeString name;
    record.GetFeatureName(name);
    // An empty name is replaced by a blank, so that it ends up as "?" and can still be typed. The
    // name " ab " becomes "?ab?", while blanks inside a name stay. Different names can become the
    // same here, so Find has to return a list.
    std::u16string text(Printable(name.GetLengthInChar() ? name : " ").Units());
    std::fill(text.begin(), std::find_if(text.begin(), text.end(), isNoBlank), u'?');
    std::fill(text.rbegin(), std::find_if(text.rbegin(), text.rend(), isNoBlank), u'?');
    return QarUnicodeString(std::u16string_view(text));
}

void Tell(const QarJuxScriptSecurityData& record)
{
    // Starts as Refused, so that a record that sets no mode is told of rather than passed over.
    int mode = QarIJuxScriptDetector::Refused;
    record.GetCurrentFeatureExecutionMode(mode);
    if (record.Answer() || mode == QarIJuxScriptDetector::Allowed) return;
    const QarUnicodeString name = NameInCommand(record), file = Printable(record.RefusedFile());
    const QarUnicodeString refused = file.GetLengthInChar() ? "write into \"" + file + "\"" : "start scripts";
    QarShowWarning("\"" + name + "\" can't " + refused +
                       ", since this document may be somebody else's. If you trust it, add " +
                       AsArgument("allow " + name).c_str(),
                   "", "");
}
} // namespace

void ScriptPermissions::TellOfNew()
{
    for (const QarBaseUnknown_var& entry : AllRecords()) {
        const auto& record = *QarCast<QarJuxScriptSecurityData>(entry);
        // Both insertions are done before the test. Within one condition, a new record would skip
        // the second, and its file would be told of again at the next call. As it is, a record
        // that is new and has a refused file gives one message.
        const bool isNew = told_.insert(&record).second;
        const bool hasNewFile = record.RefusedFile().GetLengthInChar() && toldOfFile_.insert(&record).second;
        if (isNew || hasNewFile) Tell(record);
    }
}

void ScriptPermissions::TellOf(const QarISpecObject_var& relation)
{
    if (const auto record = QarJuxScriptSecurityManager::GetObjectW()->FindRecord(relation)) Tell(*record);
}

QarListValQarISpecObject_var ScriptPermissions::Find(const QarUnicodeString& name)
{
    QarListValQarISpecObject_var found;
    for (const QarBaseUnknown_var& entry : AllRecords()) {
        const auto& record = *QarCast<QarJuxScriptSecurityData>(entry);
        if (NameInCommand(record) != name) continue;
        // An entry can be empty. The first that isn't stands for the record, and a record without
        // any is left out.
        const auto& features = record.InsecureFeatures();
        const auto present = std::ranges::find_if(features, [](const QarISpecObject_var feature) { return !!feature; });
        if (present != features.end()) found.Append(*present);
    }
    return found;
}

static void Decide(const QarISpecObject_var& relation, int mode)
{
    const auto record = QarJuxScriptSecurityManager::GetObjectW()->GetRecord(relation);
    // Thrown before anything has changed, so Allow doesn't evaluate a relation for which there is
    // nothing to decide.
    if (!record) throw Refused(InQuotes(relation->GetDisplayName()) + " has no text that could start scripts");
    record->SetExecutionModeofInsecureFeature(mode);
}

void ScriptPermissions::Allow(const QarISpecObject_var& feature)
{
    Decide(feature, QarIJuxScriptDetector::Allowed);
    const QarIZebRelation_var relation = feature;
    // For anything but an active relation, the new mode is all that changes; nothing runs now.
    if (!relation || !relation->IsActivated()) return;
    {
        // The block ends the guard before Evaluate is called: the relation is first marked as out
        // of date with evaluation off, then evaluated once under the former setting.
        const QarSwitchGuard notYet(QarRelEvaluation, 0); // or a script that fails would run twice
        relation->SetNotUpdated(NULL_var);
    }
    relation->Evaluate();
}

void ScriptPermissions::Refuse(const QarISpecObject_var& relation) { Decide(relation, QarIJuxScriptDetector::Refused); }

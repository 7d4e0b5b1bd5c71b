#include "WhatCanRun.h"

#include "DocumentRelations.h"
#include "DocumentScripts.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarDocument.h"
#include "QarIJuxActivable.h"
#include "QarIJuxReaction.h"
#include "QarIJuxScriptDetector.h"
#include "QarIList.h"
#include "QarIProxyObject.h"
#include "QarISpecAttrAccess.h"
#include "QarZebSpecKeys.h"
#include "QarZebTextSources.h"

#include <unordered_set>

// Whether the feature is the action of a reaction, whose line shows it, too. In its place can be something else, such
// as another reaction, of which that line doesn't tell all.
static bool IsShownWithReaction(const QarISpecObject_var& feature)
{
    if (!QarIJuxAction_var(feature) && !QarIJuxVBScript_var(feature)) return false;
    const QarIJuxReaction_var reaction = feature->GetFather();
    QarISpecObject_var action;
    return reaction && SUCCEEDED(reaction->GetAction(action)) && action == feature;
}

// What is left of a deleted list keeps the items for all that stands in for it. They are features of their own.
static bool IsRestOfList(const QarISpecObject_var& feature)
{
    return QarIList_var(feature) && !feature->GetName().GetLengthInChar();
}

// Whether a relation could run it, alone or in a list. The texts of other documents aren't allowed with this one.
static bool IsTextToRun(const QarISpecObject_var& feature)
{
    return !QarIProxyObject_var(feature) && !IsRestOfList(feature) && QarZebMayBeRun(feature);
}

QarListValQarISpecObject_var FindAllThatCanRun(const QarDocument& document)
{
    std::unordered_set<const QarBaseUnknown*> printed; // by `print`, which lists no feature in an odd place
    for (const QarISpecObject_var& feature : FindPrinted(document.Root())) printed.insert(feature->Identity());
    QarListValQarISpecObject_var found, scripts, texts;
    for (const QarVar<QarContainer>& container : document.Containers())
        container->ForEach([&](QarSpecObject& member) {
            const QarISpecObject_var feature = &member;
            const bool canRun = QarIJuxActivable_var(feature) || QarIJuxScriptDetector_var(feature);
            if (canRun && !IsShownWithReaction(feature))
                (QarIJuxVBScript_var(feature) ? scripts : found).Append(feature);
            else if (!printed.contains(feature->Identity()) && IsTextToRun(feature))
                texts.Append(feature);
        });
    for (const QarListValQarISpecObject_var* last : {&scripts, &texts})
        for (const QarISpecObject_var& feature : *last) found.Append(feature);
    return found;
}

QarUnicodeString ShowWhatRuns(const QarISpecObject_var& feature, const QarISpecObject_var& root)
{
    if (const QarIJuxVBScript_var script = feature) return DocumentScripts::Show(script);
    if (QarIZebParm_var(feature)) return PrintedLine(feature);
    if (!feature->IsSubTypeOf("Behaviour")) return DocumentRelations(root).Show(feature);
    const QarISpecAttrAccess_var attributes = feature;
    return BeforeProgram(feature->GetDisplayName()) + ": " + attributes->GetString(QARZEB_SPECKEY_bhvmyEvent) + " = " +
           attributes->GetString(QARZEB_SPECKEY_bhvAction);
}

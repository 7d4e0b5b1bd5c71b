#include "WhatCanRun.h"

#include "DocumentRelations.h"
#include "DocumentScripts.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarDocument.h"
#include "QarIDesignTable.h"
#include "QarIJuxActivable.h"
#include "QarIJuxReaction.h"
#include "QarIJuxScriptDetector.h"
#include "QarIList.h"
#include "QarIProxyObject.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebInst.h"
#include "QarZebHeldTexts.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"
#include "QarZebTextSources.h"

#include <algorithm>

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

static bool HoldsText(const QarIZebParm_var& parameter)
{
    return parameter && parameter->Type()->IsaString() && parameter->IsSet() &&
           parameter->Value()->AsString().GetLengthInChar();
}

// Whether a relation could run it, alone or in a list. The texts of other documents aren't allowed with this one.
static bool IsTextToRun(const QarISpecObject_var& feature, bool mayBeFound)
{
    if (QarIProxyObject_var(feature) || IsRestOfList(feature)) return false;
    return (mayBeFound && HoldsText(feature)) || QarZebMayBeRun(feature);
}

WhatCanRun::WhatCanRun(const QarDocument& document) : document_(document), findsTexts_(QarZebMayRunFoundTexts(document))
{
    for (const QarISpecObject_var& feature : FindPrinted(document.Root())) printed_.insert(feature->Identity());
}

template <class Visit>
static void ForEachFeature(const QarDocument& document, Visit visit)
{
    for (const QarVar<QarContainer>& container : document.Containers())
        container->ForEach([&](QarSpecObject& member) { visit(QarISpecObject_var(&member)); });
}

QarListValQarISpecObject_var WhatCanRun::Features() const
{
    QarListValQarISpecObject_var found, scripts, texts;
    ForEachFeature(document_, [&](const QarISpecObject_var& feature) {
        const bool canRun = QarIJuxActivable_var(feature) || QarIJuxScriptDetector_var(feature);
        if (canRun && !IsShownWithReaction(feature))
            (QarIJuxVBScript_var(feature) ? scripts : found).Append(feature);
        else if (!printed_.contains(feature->Identity()) && IsTextToRun(feature, findsTexts_))
            texts.Append(feature);
    });
    for (const QarListValQarISpecObject_var* last : {&scripts, &texts})
        for (const QarISpecObject_var& feature : *last) found.Append(feature);
    return found;
}

// Whether the feature is the sheet of a design table from which a text that runs takes its values.
static bool FillsTextToRun(const QarISpecObject_var& feature)
{
    const QarIDesignTable_var table = feature->GetFather();
    return table && std::ranges::any_of(*QarIZebRelation_var(table)->OutParameters(), &QarZebMayBeRun);
}

std::vector<QarUnicodeString> WhatCanRun::ShowOtherTexts(const QarListValQarISpecObject_var& shown) const
{
    QarListValQarISpecObject_var holders; // first, since reading a sheet may make features
    ForEachFeature(document_, [&](const QarISpecObject_var& feature) {
        if (!QarIProxyObject_var(feature) && (findsTexts_ || FillsTextToRun(feature))) holders.Append(feature);
    });
    auto named = printed_;
    for (const QarISpecObject_var& feature : shown) named.insert(feature->Identity());
    std::vector<QarUnicodeString> lines;
    for (const QarISpecObject_var& feature : holders)
        for (const auto& [member, text] : QarZebHeldTexts(feature))
            if (text != feature->GetDisplayName() || !named.contains(feature->Identity()))
                lines.push_back(PrintedName(QarZebParmServices::GetNearestNamed(feature)) + "." + member + " = " +
                                text);
    return lines;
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

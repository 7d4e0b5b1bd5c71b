/*
 * Decides which parameters and checks of a document the user sees, in what order and as which
 * text. The test of a single feature climbs through its fathers, while the search goes down from
 * the root through the children; both ask IsPrintedSet, so they agree on which sets count. Name
 * and value are made separately and joined by PrintedLine. Nothing is kept between calls.
 */
#include "PrintedFeature.h"

#include "DocumentRelations.h"
#include "ParameterText.h"
#include "QarIJuxActivable.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParameterSet.h"
#include "QarIZebRelationSet.h"
#include "QarZebExprServices.h"
#include "QarZebParameterPath.h"
#include "QarZebParmServices.h"
#include "QarZebRelationFeat.h"
#include "QarZebValueServices.h"

static bool IsSwitchedOff(const QarISpecObject_var& feature)
{
    // What can't be activated, or has no activity, counts as on: isActive keeps its 1 unless the
    // relation is asked.
    const QarIJuxActivable_var relation = feature;
    QarIZebParm_var activity; // actions have none
    if (relation) relation->ActivityFacet(activity);
    int isActive = 1;
    if (activity) relation->IsActivated(isActive);
    return !isActive;
}

static bool IsPrintedSet(const QarISpecObject_var& feature)
{
    // What isn't a parameter set still passes as a relation set. Of the parameter sets, external
    // ones drop out.
    if (!QarIZebParameterSet_var(feature)) return !!QarIZebRelationSet_var(feature);
    return !QarZebParmServices::IsExternalParameterSet(feature);
}

// Climbs from father to father until it meets the root. A place on the way that isn't a printed
// set turns the handle null, which ends the loop with false. The root itself isn't tested for
// being such a set.
bool IsPrintedPlace(QarISpecObject_var place, const QarISpecObject_var& root)
{
    while (place && !(place == root)) place = IsPrintedSet(place) ? place->GetFather() : QarISpecObject_var();
    return !!place;
}

bool IsPrinted(const QarISpecObject_var& feature, const QarISpecObject_var& root)
{
    // Null fails both casts, so GetFather isn't reached for it.
    return (QarIZebParm_var(feature) || QarIZebCheck_var(feature)) && IsPrintedPlace(feature->GetFather(), root);
}

// Each before the sets in it.
static void AddPlaces(const QarIParmPublisher_var& place, QarListValQarISpecObject_var& places)
{
    places.Append(place);
    QarListValQarISpecObject_var children;
    place->GetDirectChildren(QarIParmPublisher::ClassName(), children);
    for (const QarISpecObject_var& child : children)
        if (IsPrintedSet(child)) AddPlaces(child, places);
}

QarListValQarISpecObject_var FindPrinted(const QarISpecObject_var& root)
{
    QarListValQarISpecObject_var places;
    AddPlaces(root, places);
    QarListValQarISpecObject_var features;
    // Kinds outside, places inside: with parameter A and check C in the root and parameter B in a
    // set, this gives A, B, C.
    for (const char* kind : {QarIZebParm::ClassName(), QarIZebCheck::ClassName()})
        for (const QarIParmPublisher_var place : places) place->GetDirectChildren(kind, features);
    return features;
}

// "Frame\Width" for a parameter in a set, or "Width (2)" where that leads to another one. Empty when its own name will
// do.
static QarUnicodeString NameInSets(const QarISpecObject_var& parameter, const QarISpecObject_var& root)
{
    if (parameter->GetFather() == root || !IsPrinted(parameter, root)) return {};
    const QarUnicodeString way = QarZebReferenceTo(parameter, root);
    const int lead = QarZebLengthOfLead(way.Units());
    // One reason is enough for the longer name: a lead in the reference, or a display name that is
    // shared.
    if (!lead && !QarZebIsShared(parameter->GetDisplayName(), root)) return {};
    return QarZebValueServices::SuppressBackQuote(way.SubString(lead, -1));
}

QarUnicodeString PrintedName(const QarISpecObject_var& feature)
{
    const QarIZebParm_var parameter = feature;
    if (!parameter) return feature->GetDisplayName();
    const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(feature, NULL_var);
    if (const QarUnicodeString name = NameInSets(feature, root); name.GetLengthInChar()) return name;
    return QarZebValueServices::SuppressBackQuote(QarZebExprServices::NameForReader(parameter, root));
}

QarUnicodeString PrintedLine(const QarISpecObject_var& feature)
{
    return PrintedName(feature) + " = " + PrintedValue(feature);
}

QarUnicodeString PrintedValue(const QarISpecObject_var& feature)
{
    const QarIZebCheck_var check = feature;
    if (!check) return ShowValue(feature);
    if (IsSwitchedOff(feature)) return "inactive";
    const QarIZebParm_var result = check->GetResultParameter();
    const QarUnicodeString value = ShowValue(result), message = check->GetWarningMessage();
    // A result that isn't set is no failure, and its value isn't read here.
    const bool hasFailed = result->IsSet() && !result->Value()->AsBoolean();
    return hasFailed && message.GetLengthInChar() ? value + ": " + message : value;
}

static bool HasUnitMistake(const QarISpecObject_var& feature)
{
    const QarIZebRelationExp_var text = DocumentRelations::WithText(feature);
    // Null for a feature without text or with another kind of relation; neither counts as a unit
    // mistake.
    auto* relation = text ? QarCast<QarZebRelationFeat>(text) : nullptr;
    return relation && relation->HasUnitMistake();
}

QarUnicodeString StateOf(const QarISpecObject_var& feature)
{
    const bool isOff = IsSwitchedOff(feature);
    if (!HasUnitMistake(feature)) return isOff ? " (inactive)" : "";
    return isOff ? " (inactive, units don't fit)" : " (units don't fit)";
}

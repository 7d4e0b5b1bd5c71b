/*
 * Turns paths such as "Plate\Width" into parameters, and parameters back into paths. A search
 * walks down from a publisher child by child, then asks the index of feature names for parameters
 * whose own path fits, and last takes a number in brackets as the place among namesakes. Writing a
 * reference builds a path and follows it again: if that doesn't lead back to the same parameter,
 * the name gets a number. The two directions check each other, so a change to what one skips or
 * counts has to be made in the other, too.
 */
#include "QarZebParameterPath.h"

#include "QarFeatureNames.h"
#include "QarIJuxReaction.h"
#include "QarIProxyObject.h"
#include "QarIZebCheck.h"
#include "QarIZebRelation.h"
#include "QarSpecObject.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <array>
#include <vector>

namespace
{
// The document's own sets directly below the publisher, which don't show in paths.
std::array<QarISpecObject_var, 2> UnseenSetsOf(const QarIParmPublisher_var& publisher)
{
    std::array<QarISpecObject_var, 2> sets = {QarZebParmServices::GetCurrentRelationSet(publisher),
                                              QarZebParmServices::GetCurrentParameterSet(publisher)};
    // A set that isn't a child of this publisher is replaced by null and not removed, so callers
    // have to test each entry.
    for (QarISpecObject_var& set : sets)
        if (set && !(set->GetFather() == publisher)) set = NULL_var;
    return sets;
}

// Any piece of a path can be a name, so that following a long one takes the square of its length. No parameter lies
// this deep.
bool CanHaveSteps(std::u16string_view path)
{
    constexpr int deepest = 200;
    return std::ranges::count(path, u'\\') <= deepest;
}

// From father to child. Names may hold backslashes, too.
QarIZebParm_var Follow(const QarIParmPublisher_var& publisher, const QarUnicodeString& path, QarNameForm form)
{
    // The whole path is tried as one name first, so a child that is called "A\B" wins over the
    // child "B" of "A".
    if (const QarIZebParm_var child = QarZebFindChild(publisher, path, IID_QarIZebParm, form)) return child;
    const std::u16string_view steps = path.Units();
    if (!CanHaveSteps(steps)) return NULL_var;
    // Each backslash serves as the cut in turn: "A\B\C" is split into "A" and "B\C", then into
    // "A\B" and "C". A cut that leads nowhere isn't the end, since the backslash may belong to a
    // name.
    for (std::size_t end = steps.find(u'\\'); end != steps.npos; end = steps.find(u'\\', end + 1)) {
        const QarUnicodeString first(steps.substr(0, end)), rest(steps.substr(end + 1));
        const QarIParmPublisher_var next = QarZebFindChild(publisher, first, IID_QarIParmPublisher, form);
        // A reaction's own action has the reaction's name, and doesn't show in paths.
        for (const QarIParmPublisher_var& place : {next, QarIParmPublisher_var(QarOwnActionOf(next))})
            if (const QarIZebParm_var found = place ? Follow(place, rest, form) : NULL_var) return found;
    }
    return NULL_var;
}

// What lies directly below the publisher wins over what lies in its unseen sets, and the relation
// set comes before the parameter set. WayTo() leaves the same sets out of the paths it writes.
QarIZebParm_var FollowBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& path, QarNameForm form)
{
    if (const QarIZebParm_var found = Follow(publisher, path, form)) return found;
    for (const QarIParmPublisher_var set : UnseenSetsOf(publisher))
        if (const QarIZebParm_var found = set ? Follow(set, path, form) : NULL_var) return found;
    return NULL_var;
}

// Searches the parameters whose name is the end of the path. Null when several of them have this whole path.
QarIZebParm_var FindNamedByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path, QarNameForm form)
{
    const std::u16string_view steps = path.Units();
    QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(top));
    if (!names) return NULL_var;
    // The right name isn't enough: seen from the top, the parameter's whole relative name has to
    // equal the path.
    const auto isMeant = [&](const QarIZebParm_var& parameter) {
        return QarIsSameName(QarZebValueServices::SuppressBackQuote(parameter->RelativeName(top)), path, form);
    };
    // Tries ever shorter ends of the path as the name: for "A\B\C" first all of it, then "B\C",
    // then "C".
    for (std::size_t begin = 0;; ++begin) {
        QarIZebParm_var found;
        bool isOnly = true;
        names->Forms().ForEach(QarUnicodeString(steps.substr(begin)), form, [&](const QarUnicodeString& name) {
            for (const QarIZebParm_var parameter : names->Find(name)) {
                if (!isOnly) return; // thousands may be called so
                if (!parameter || !isMeant(parameter)) continue;
                // The first match leaves this true. A second one finds the variable below already
                // set and turns it to false, and the answer becomes null instead of an arbitrary
                // one of the two.
                isOnly = !found;
                found = parameter;
            }
        });
        // The longest name that matches decides, even if it is ambiguous; shorter ends aren't
        // tried after it.
        if (found) return isOnly ? found : NULL_var;
        // Beyond the depth limit, the search stops after the whole path has been tried as a name.
        begin = CanHaveSteps(steps) ? steps.find(u'\\', begin) : steps.npos;
        if (begin == steps.npos) return NULL_var;
    }
}

// NumberedName() asks this one and not QarZebFindByPath(), which would come back to it by way of
// QarZebFindNumbered() and QarZebReferenceTo().
QarIZebParm_var FindWithoutNumber(const QarIParmPublisher_var& top, const QarUnicodeString& path, QarNameForm form)
{
    const QarIZebParm_var found = FollowBelow(top, path, form);
    return found ? found : FindNamedByPath(top, path, form);
}

bool IsParameter(QarSpecObject* feature) { return feature->FindInterface(IID_QarIZebParm) != nullptr; }

// "Width (2)" for the second parameter that is called Width; "Width (02)" if something else has that name.
QarUnicodeString NumberedName(const QarISpecObject_var& parameter, const QarIParmPublisher_var& top)
{
    QarSpecObject* feature = QarSpecObject::Of(parameter);
    QarFeatureNames* names = QarFeatureNames::Around(feature);
    if (!names) return {};
    const std::vector<QarSpecObject*>& namesakes = names->Find(parameter->GetDisplayName());
    const auto place = std::ranges::find(namesakes, feature);
    // A parameter that the index doesn't list under its name can't be numbered.
    if (place == namesakes.end()) return {};
    // Counts parameters only, so other features of that name don't shift the number: behind one
    // parameter and one feature that is none, this one gets 2.
    QarUnicodeString number = QarNumberText(std::count_if(namesakes.begin(), place, IsParameter) + 1), numbered;
    do {
        // Uses the present number; the line after it prepares the next try, with one more zero.
        // Zeros keep the place readable while making the name a different one.
        numbered = QarZebValueServices::SuppressBackQuote(parameter->GetDisplayName()) + " (" + number + ")";
        number = "0" + number;
    } while (FindWithoutNumber(top, numbered, QarNameForm::Any));
    return numbered;
}
} // namespace

// Reads what NumberedName() writes, and has to count in the same way.
QarIZebParm_var QarZebFindNumbered(const QarIParmPublisher_var& top, const QarUnicodeString& name)
{
    const std::u16string_view whole = name.Units();
    // The last bracket counts, so "A (1) (2)" is the second parameter called "A (1)".
    const std::size_t end = whole.rfind(u" (");
    QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(top));
    if (!names || end == whole.npos || !whole.ends_with(u')')) return NULL_var;
    int place = QarZebContext::AtoI(QarUnicodeString(whole.substr(end + 2)));
    for (const QarIZebParm_var namesake : names->Find(QarUnicodeString(whole.substr(0, end)))) {
        // Namesakes that aren't parameters come out null and aren't counted. For "Width (2)" the
        // first parameter lowers the place to 1 and the second to 0, which ends the search. A
        // place of 0 or less finds nothing.
        if (!namesake || --place) continue;
        // Accepted only if this is exactly how the parameter would be written now. "Width (2)" is
        // refused if a way leads to it, or if its number needs a zero.
        const bool isMeant = QarZebReferenceTo(namesake, top) == QarZebValueServices::AsWritten(name);
        return isMeant ? namesake : QarIZebParm_var();
    }
    return NULL_var;
}

QarIZebParm_var QarZebFollowPath(const QarIParmPublisher_var& publisher, const QarUnicodeString& path)
{
    return QarFindInForms(path, [&](QarNameForm form) { return FollowBelow(publisher, path, form); });
}

QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path, QarNameForm form)
{
    const QarIZebParm_var found = FindWithoutNumber(top, path, form);
    // The number comes last, since a parameter may really be called "Width (2)".
    return found ? found : QarZebFindNumbered(top, path);
}

QarIZebParm_var QarZebFindByPath(const QarIParmPublisher_var& top, const QarUnicodeString& path)
{
    return QarFindInForms(path, [&](QarNameForm form) { return QarZebFindByPath(top, path, form); });
}

QarIZebParm_var QarZebOwnParameter(const QarISpecObject_var& relation, const QarUnicodeString& name)
{
    if (const QarIZebParm_var own = QarZebFindChild(relation, name, IID_QarIZebParm)) return own;
    const QarIZebCheck_var check = relation;
    return check && name == "warning" ? check->GetWarningMessageParameter() : NULL_var;
}

// Finds out whose message it would be without asking the check for it, so that
// QarZebHidesParameter() needs no message to be made.
QarISpecObject_var QarZebOwnerOfMessage(const QarIParmPublisher_var& top, const QarUnicodeString& path)
{
    constexpr std::u16string_view ending = u"\\warning";
    const std::u16string_view whole = path.Units();
    if (!whole.ends_with(ending)) return NULL_var;
    const QarIZebRelation_var relation =
        QarZebFindKnowledgeObjectBelow(top, QarUnicodeString(whole.substr(0, whole.size() - ending.size())));
    const bool hasMessage = relation && relation->Type() == QarZebContext::RelationExpCtrType;
    return hasMessage ? relation : NULL_var;
}

QarIZebParm_var QarZebMakeMessage(const QarIParmPublisher_var& top, const QarUnicodeString& path)
{
    const QarISpecObject_var check = QarZebOwnerOfMessage(top, path);
    return check ? QarZebOwnParameter(check, "warning") : NULL_var;
}

bool QarZebHidesParameter(const QarIParmPublisher_var& top, const QarUnicodeString& name)
{
    if (name.Units().find(u'\\') == std::u16string_view::npos) return false;
    if (const QarISpecObject_var other = QarZebFindByPath(top, name))
        return !QarIsSameName(other->GetDisplayName(), name);
    return !!QarZebOwnerOfMessage(top, name);
}

namespace
{
// Empty when no way leads there.
QarUnicodeString WayTo(const QarISpecObject_var& parameter, const QarIParmPublisher_var& publisher)
{
    QarUnicodeString lead;
    QarISpecObject_var place = publisher;
    // Climbs until the parameter lies below the place, with one "..\" for each level. Without a
    // common ancestor the place ends as null, and there is no way.
    for (; place && !QarZebLiesBelow(parameter, place); place = place->GetFather()) lead += "..\\";
    if (!place) return {};

    const auto unseen = UnseenSetsOf(place);
    QarUnicodeString path = parameter->GetDisplayName();
    // Collects the names from the parameter up to the place, without what Follow() passes through
    // unnamed: the action of a reaction and the unseen sets.
    for (QarISpecObject_var step = parameter->GetFather(); !(step == place); step = step->GetFather())
        if (!QarReactionOf(step) && std::ranges::find(unseen, step) == unseen.end())
            path = step->GetDisplayName() + "\\" + path;
    path = QarZebValueServices::SuppressBackQuote(path);
    // A namesake that the search meets earlier would catch this path, so it counts only if
    // following it gives this parameter.
    if (!(QarZebFollowPath(place, path) == parameter)) return {};
    // "?" marks a way that starts at the publisher itself, as in "?Plate\Width"; after a climb the
    // "..\" stands in its place.
    return (lead.GetLengthInChar() ? lead : QarUnicodeString("?")) + QarZebValueServices::AsWritten(path);
}

// A proxy is turned down whatever document holds it.
bool IsOfDocument(const QarISpecObject_var& parameter, const QarIParmPublisher_var& publisher)
{
    QarSpecObject *feature = QarSpecObject::Of(parameter), *place = QarSpecObject::Of(publisher);
    return feature && place && !QarIProxyObject_var(parameter) && feature->GetDocument() == place->GetDocument();
}
} // namespace

QarUnicodeString QarZebReferenceTo(const QarISpecObject_var& parameter, const QarIParmPublisher_var& publisher)
{
    if (!IsOfDocument(parameter, publisher)) return {};
    const QarUnicodeString way = WayTo(parameter, publisher);
    return way.GetLengthInChar() ? way : QarZebValueServices::AsWritten(NumberedName(parameter, publisher));
}

bool QarZebIsShared(const QarUnicodeString& name, const QarIParmPublisher_var& top)
{
    QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(top));
    int count = 0;
    // Counting stops at the second parameter; other features of that name don't count.
    const auto isSecond = [&](QarSpecObject* feature) { return IsParameter(feature) && ++count == 2; };
    return names && std::ranges::any_of(names->Find(name), isSecond);
}

bool QarZebMeansAnother(const QarUnicodeString& name, const QarISpecObject_var& parameter,
                        const QarIParmPublisher_var& publisher)
{
    if (!IsOfDocument(parameter, publisher)) return false;
    const QarIZebParm_var found =
        QarFindInForms(name, [&](QarNameForm form) { return FindWithoutNumber(publisher, name, form); });
    if (found) return !(found == parameter);
    // Nothing found can also mean that several parameters fit. Then the reader can't tell which is
    // meant if this parameter shares its name with another.
    return QarZebIsShared(QarZebValueServices::SuppressBackQuote(parameter->GetDisplayName()), publisher);
}

// "..\..\Width" gives 6, "?Width" gives 1 and "Width" gives 0.
int QarZebLengthOfLead(std::u16string_view reference)
{
    if (reference.starts_with(u'?')) return 1;
    int length = 0;
    while (reference.substr(length).starts_with(u"..\\")) length += 3;
    return length;
}

void QarZebCompareNames(const QarIParmPublisher_var& top, QarZebSpelling& wrong,
                        const std::function<bool(const QarUnicodeString& name)>& canStand)
{
    QarFeatureNames* index = QarFeatureNames::Around(QarSpecObject::Of(top));
    if (!index) return;
    std::vector<QarUnicodeString> names; // collected first: canStand may change the index
    index->ForEach([&](const QarUnicodeString& name) {
        if (wrong.IsLike(name)) names.push_back(name);
    });
    for (const QarUnicodeString& name : names)
        if (canStand(name)) wrong.Compare(name);
}

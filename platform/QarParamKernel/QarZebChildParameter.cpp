/*
 * Finds features by name at or below a publisher: a direct child, a parameter, a knowledge object,
 * or all that have an interface. The searches use the document's index of names, if there is one,
 * and then filter its hits by father, interface or position in the tree, since the index covers
 * more than the publisher. The index also supplies the forms in which a name may be written.
 * Without it, a search for a child goes through the publisher's components, and the searches
 * further down find little or nothing.
 */
#include "QarZebChildParameter.h"

#include "QarFeatureNames.h"
#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarIZebFeature.h"
#include "QarIZebParm.h"
#include "QarSpecObject.h"
#include "QarZebParmServices.h"

namespace
{
// The oldest component of the feature for which that is true, or null.
template <class Test>
QarSpecObject* FindComponent(const QarSpecObject& feature, const Test& isMeant)
{
    // Components are compared by their place in the container, where a lower place means older.
    // With places 7, 3 and 5 the result goes from 7 to 3 and stays there.
    QarSpecObject* oldest = nullptr;
    for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes())
        for (int i = 0; attribute.kind == TCComponent && i < attribute.value.Size(); ++i) {
            const auto* component = std::get_if<QarVar<QarSpecObject>>(attribute.value.Find(i));
            if (!component || !isMeant(*component)) continue;
            const bool isOlder = !oldest || (*component)->PlaceInContainer() < oldest->PlaceInContainer();
            if (isOlder) oldest = *component;
        }
    return oldest;
}

// When many features of the document have the name, a publisher may have fewer components.
bool HasFewerComponents(const QarSpecObject& publisher, std::size_t named)
{
    constexpr std::size_t few = 500;
    // Up to 500 features of that name are searched directly, without counting components.
    if (named <= few) return false;
    std::size_t count = 0;
    for (const QarSpecObject::Attribute& attribute : publisher.OwnAttributes())
        if (attribute.kind == TCComponent) count += attribute.value.Size();
    // Only sizes are added up, which is cheap. With 800 features of the name and 40 components the
    // answer is true and the components are searched; with 900 components it is false and the
    // index is used.
    return count < named;
}

QarISpecObject_var FindChild(const QarIParmPublisher_var& publisher, QarFeatureNames* names,
                             const QarUnicodeString& name, const IID& id)
{
    const QarSpecObject* father = QarSpecObject::Of(publisher);
    if (!father) return NULL_var;
    const auto isMeant = [&](QarSpecObject* feature) {
        // Both ways of searching share this test. The father matters because hits from the index
        // can lie anywhere in the document, and the name because components come with any name.
        return feature->Father() == father && feature->GetDisplayName() == name && feature->FindInterface(id);
    };
    const auto* named = names ? &names->Find(name) : nullptr;
    if (!named || HasFewerComponents(*father, named->size())) return FindComponent(*father, isMeant);
    const auto found = std::ranges::find_if(*named, isMeant);
    return found == named->end() ? nullptr : *found;
}
} // namespace

bool QarZebLiesBelow(QarISpecObject_var feature, const QarISpecObject_var& top)
{
    while (feature && !(feature == top)) feature = feature->GetFather();
    return !!feature;
}

QarISpecObject_var QarZebFindChild(const QarIParmPublisher_var& publisher, const QarUnicodeString& name, const IID& id,
                                   QarNameForm form)
{
    QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(publisher));
    const auto find = [&](const QarUnicodeString& written) { return FindChild(publisher, names, written, id); };
    // Without an index there are no forms to try, and the name is looked for just as it is given.
    return names ? names->Forms().Find(name, form, find) : find(name);
}

QarIZebParm_var QarZebFindChildParameter(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    return QarFindInForms(name, [&](QarNameForm form) {
        // A direct child comes before a parameter of the set in the same form.
        if (const QarISpecObject_var child = QarZebFindChild(publisher, name, IID_QarIZebParm, form)) return child;
        const QarISpecObject_var set = QarZebParmServices::GetCurrentParameterSet(publisher);
        // The current set can have another father than this publisher. Its parameters aren't taken
        // for the publisher's then.
        const bool isBelow = set && set->GetFather() == publisher;
        return isBelow ? QarZebFindChild(set, name, IID_QarIZebParm, form) : QarISpecObject_var();
    });
}

bool QarZebHasParameterBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    const auto isMeant = [&](QarSpecObject* feature) {
        return QarIZebParm_var(feature) && QarZebLiesBelow(feature, publisher);
    };
    // This stays false when there is no index, as nothing else is searched.
    bool isThere = false;
    if (QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(publisher)))
        names->Forms().ForEach(name, QarNameForm::Any, [&](const QarUnicodeString& written) {
            // ForEach isn't told to stop, so the test of `isThere` spares the search in further
            // forms after a hit.
            isThere = isThere || std::ranges::any_of(names->Find(written), isMeant);
        });
    return isThere;
}

static QarISpecObject_var FindKnowledgeObject(const QarIParmPublisher_var& publisher, QarFeatureNames* names,
                                              const QarUnicodeString& name)
{
    const auto isMeant = [&](const QarISpecObject_var& feature) {
        // The interface tests come first, so a null set is refused before its alias is asked for.
        // Parameters and reactions are left out even if the name fits.
        return QarIZebFeature_var(feature) && !QarIZebParm_var(feature) && QarAliasOf(feature) == name &&
               !QarReactionOf(feature) && QarZebLiesBelow(feature, publisher);
    };
    // Without an index only the two sets below can be found.
    if (names)
        for (QarSpecObject* feature : names->Find(name))
            if (isMeant(feature)) return feature;
    // The index knows the document's own sets by other names than the user sees.
    const QarISpecObject_var sets[] = {QarZebParmServices::GetCurrentRelationSet(publisher),
                                       QarZebParmServices::GetCurrentParameterSet(publisher)};
    // The relation set comes first and wins if both sets have the name.
    const auto* const set = std::ranges::find_if(sets, isMeant);
    return set == std::end(sets) ? QarISpecObject_var() : *set;
}

QarISpecObject_var QarZebFindKnowledgeObjectBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name,
                                                  QarNameForm form)
{
    QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(publisher));
    const auto find = [&](const QarUnicodeString& written) { return FindKnowledgeObject(publisher, names, written); };
    return names ? names->Forms().Find(name, form, find) : find(name);
}

QarListValQarISpecObject_var QarZebFindAllBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name,
                                                const IID& id)
{
    QarListValQarISpecObject_var found;
    if (QarFeatureNames* names = QarFeatureNames::Around(QarSpecObject::Of(publisher)))
        names->Forms().ForEach(name, QarNameForm::Any, [&](const QarUnicodeString& written) {
            // Every feature that fits is taken, in all forms of the name, and the publisher itself
            // is among them if it has the name and the interface.
            for (QarSpecObject* feature : names->Find(written))
                if (feature->FindInterface(id) && QarZebLiesBelow(feature, publisher)) found.Append(feature);
        });
    return found;
}

/*
 * Counts the hidden children of a publisher or parameter set, on request at all depths that the
 * search can enter. Both entry points return the count itself and share one template; they differ
 * in the test for hidden and in the interface a child needs to be searched too.
 */
#include "QarIZebParameterSet.h"
#include "QarJuxServices.h"
#include "QarosKnowledgeObject.h"

namespace
{
bool IsHiddenObject(const QarBaseUnknown_var& object)
{
    short hidden = 0;
    if (const QarosKnowledgeObject_var known = object) known->get_Hidden(hidden);
    return hidden != 0;
}

bool IsHiddenInSet(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var parameter = object;
    return (parameter && parameter->IsHidden()) || IsHiddenObject(object);
}

// `Place`: the interface of the children that are searched, too.
template <class Place>
int Count(const QarIParmPublisher_var& publisher, bool (*isHidden)(const QarBaseUnknown_var&), bool recursive)
{
    if (!publisher) return 0;
    QarListValQarISpecObject_var children;
    publisher->GetDirectChildren(nullptr, children);
    int count = 0;
    for (const QarISpecObject_var& child : children) {
        // A hidden child is counted and still searched: a hidden set with two hidden parameters
        // adds 3 when recursive.
        count += isHidden(child) ? 1 : 0;
        if (recursive && QarVar<Place>(child)) count += Count<Place>(child, isHidden, recursive);
    }
    return count;
}
} // namespace

int QarJuxServices::HasHiddenObjectsInside(const QarIParmPublisher_var& root, int recursive)
{
    return Count<QarIParmPublisher>(root, IsHiddenObject, recursive != 0);
}

int QarJuxServices::HasHiddenParametersInside(const QarIZebParameterSet_var& set, int recursive)
{
    return Count<QarIZebParameterSet>(set, IsHiddenInSet, recursive != 0);
}

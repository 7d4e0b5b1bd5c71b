/*
 * Gives a parameter set two attributes: the user parameters and the sets that lie directly in it.
 * Both readers go through ChildrenOf, which asks the set for its direct children of one interface
 * and hands them on as a general list. Only the sets have a writer, and it compares instead of
 * storing.
 */
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebParameterSet.h"
#include "QarZebAttributeAccess.h"

#include <unordered_set>

// What lies directly in a parameter set.
class QarZebParameterSetAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebParameterSetAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
QarListValQarBaseUnknown_var ChildrenOf(const QarIParmPublisher_var& set, const char* interfaceName)
{
    QarListValQarISpecObject_var features;
    set->GetDirectChildren(interfaceName, features);
    QarListValQarBaseUnknown_var children;
    for (const QarISpecObject_var& feature : features) children.Append(feature);
    return children;
}

QarIZebParm_var ReadParameters(const QarIInstance_var& object)
{
    const QarIParmPublisher_var set = object;
    // An object that isn't a parameter set gives null, while a set without user parameters gives
    // the value of an empty list.
    if (!set) return NULL_var;
    QarListValQarBaseUnknown_var ofUser;
    for (const QarIZebParm_var parameter : ChildrenOf(set, QarIZebParm::ClassName()))
        if (parameter->UserAccess() == QarIZebParm::ParmUser) ofUser.Append(parameter);
    return QarAttributeValue(ofUser);
}

QarIZebParm_var ReadSets(const QarIInstance_var& object)
{
    const QarIParmPublisher_var set = object;
    return set ? QarAttributeValue(ChildrenOf(set, QarIZebParameterSet::ClassName())) : NULL_var;
}

// Changes nothing: only takes a list of the sets that are there, in any order.
HRESULT WriteSets(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIParmPublisher_var set = object;
    const QarIList_var given = QarListIn(value);
    if (!set || !given) return E_FAIL;
    // Holds identities, because handles to different interfaces of one object needn't be equal.
    std::unordered_set<const QarBaseUnknown*> present;
    for (const QarBaseUnknown_var& child : ChildrenOf(set, QarIZebParameterSet::ClassName()))
        present.insert(child->Identity());
    for (int i = 1; i <= given->GetSize(); ++i) {
        const QarBaseUnknown_var item = QarTake(given->GetItem(i));
        // A match is taken out, so a set given twice fails the second time. With A and B present,
        // the list A, A stops here at the second A, and the list A alone fails below because B is
        // left.
        if (!item || !present.erase(item->Identity())) return E_FAIL;
    }
    return present.empty() ? S_OK : E_FAIL;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebParameterSetAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {{"Parameters", ReadParameters}, {"ParameterSets", ReadSets, WriteSets}};
    return attributes;
}

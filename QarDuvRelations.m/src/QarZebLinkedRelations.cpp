/*
 * Keeps a process-wide index of the relations that use parameters through links, readable from
 * both ends. Add enters a pair into three sets, and Remove takes it out of them again, led by the
 * set that has the relation first. Queries jump to the first pair of a key and walk on while the
 * key stays the same. Two hooks, registered at static initialization, let undo and updates ask
 * which relations depend on an object. The sets hold raw pointers, so a relation has to be removed
 * before it dies.
 */
#include "QarZebLinkedRelations.h"

#include "QarSpecUpdate.h"
#include "QarUndoHistory.h"
#include "QarZebRelation.h"

#include <set>
#include <utility>

namespace
{
using Pairs = std::set<std::pair<const void*, const void*>>;

Pairs& ByParameter()
{
    // The set is not destroyed at exit, so a static object that dies late can still call Remove.
    static auto& pairs = *new Pairs;
    return pairs;
}

Pairs& ByRelation()
{
    static auto& pairs = *new Pairs;
    return pairs;
}

// As ByParameter, but without relations that are known only to read the parameter.
Pairs& Writers()
{
    static auto& pairs = *new Pairs;
    return pairs;
}

std::set<QarZebRelation*>& Waiting()
{
    static auto& waiting = *new std::set<QarZebRelation*>;
    return waiting;
}

bool UsesLinks(const QarZebRelation* relation)
{
    // Null sorts before real addresses, so this finds the relation's first pair, or else a pair of
    // another relation or the end.
    const auto pair = ByRelation().lower_bound({relation, nullptr});
    return pair != ByRelation().end() && pair->first == relation;
}

// Adds the relations that use the parameter through a link, and those that use it directly, but others through links.
void AddOutdated(QarSpecObject& takenBack, std::vector<QarSpecObject*>& outdated)
{
    if (ByRelation().empty() || !QarIZebParm_var(&takenBack)) return;
    for (const QarZebRelation* user : QarZebLinkedRelations::UsersOf(&takenBack))
        outdated.push_back(QarSpecObject::Of(user));
    takenBack.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        const QarZebRelation_var relation = reference.owner;
        if (UsesLinks(relation)) outdated.push_back(reference.owner);
    });
}

void AddUsers(const QarSpecObject* going, std::vector<QarSpecObject*>& users)
{
    // Without an object there is no key to look up, so the relations with a link that leads
    // nowhere are listed instead.
    if (going)
        for (const QarZebRelation* user : QarZebLinkedRelations::UsersOf(going))
            users.push_back(QarSpecObject::Of(user));
    else
        for (const QarZebRelation* relation : Waiting()) users.push_back(QarSpecObject::Of(relation));
}

// The initializer registers the hooks; the value itself is not needed.
[[maybe_unused]] const bool handedOver = [] {
    QarUndoHistory::SetPublicationHook(&AddUsers);
    QarSpecUpdate::SetPublicationHook(&AddOutdated);
    return true;
}();
} // namespace

void QarZebLinkedRelations::Add(const QarSpecObject* parameter, QarZebRelation& relation)
{
    if (!parameter) return;
    ByParameter().emplace(parameter, &relation);
    ByRelation().emplace(&relation, parameter);
    // A new pair counts as a possible writer until ForEachWriter learns otherwise. Adding the pair
    // again brings it back.
    Writers().emplace(parameter, &relation);
}

void QarZebLinkedRelations::AddWaiting(QarZebRelation& relation) { Waiting().insert(&relation); }

void QarZebLinkedRelations::Remove(QarZebRelation& relation)
{
    Waiting().erase(&relation);
    Pairs& pairs = ByRelation();
    auto pair = pairs.lower_bound({&relation, nullptr});
    // The pair is needed to erase its two mirrored entries, so it goes last; erase then yields the
    // next one.
    while (pair != pairs.end() && pair->first == &relation) {
        ByParameter().erase({pair->second, pair->first});
        Writers().erase({pair->second, pair->first});
        pair = pairs.erase(pair);
    }
}

static QarZebRelation* RelationIn(const Pairs::value_type& pair)
{
    return static_cast<QarZebRelation*>(const_cast<void*>(pair.second));
}

std::vector<QarZebRelation*> QarZebLinkedRelations::UsersOf(const QarSpecObject* parameter)
{
    std::vector<QarZebRelation*> users;
    const Pairs& pairs = ByParameter();
    for (auto pair = pairs.lower_bound({parameter, nullptr}); pair != pairs.end() && pair->first == parameter; ++pair)
        users.push_back(RelationIn(*pair));
    return users;
}

std::vector<QarZebRelation*> QarZebLinkedRelations::ReadersOf(const QarSpecObject* parameter)
{
    std::vector<QarZebRelation*> readers = UsersOf(parameter);
    const auto isIt = [&](const QarBaseUnknown_var& input) { return input->Identity() == parameter->Identity(); };
    std::erase_if(readers, [&](const auto* user) { return std::ranges::none_of(*user->InParameters(), isIt); });
    return readers;
}

void QarZebLinkedRelations::ForEachWriter(const QarSpecObject* parameter,
                                          const std::function<bool(QarZebRelation&)>& mayWrite)
{
    Pairs& pairs = Writers();
    auto pair = pairs.lower_bound({parameter, nullptr});
    // The visitor must not remove the relation it is given, because the iterator still stands on
    // its pair.
    while (pair != pairs.end() && pair->first == parameter)
        pair = mayWrite(*RelationIn(*pair)) ? ++pair : pairs.erase(pair);
}

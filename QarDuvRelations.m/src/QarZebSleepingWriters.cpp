/*
 * Keeps a two-way index between relations and the objects behind their output parameters, so that
 * asking who would write a parameter needs no walk through the relations. Add records both
 * directions from the outputs as they are then, and Remove takes back just what was recorded, even
 * if the outputs differ by now. The maps hold bare pointers, so a relation has to be removed
 * before it ends.
 */
#include "QarZebSleepingWriters.h"

#include "QarSpecObject.h"
#include "QarZebRelation.h"

#include <unordered_map>

namespace
{
auto& ByParameter()
{
    static auto& writers = *new std::unordered_map<const QarSpecObject*, std::vector<QarZebRelation*>>;
    return writers;
}

// As they were when it fell asleep.
auto& Outputs()
{
    static auto& outputs = *new std::unordered_map<const QarZebRelation*, std::vector<const QarSpecObject*>>;
    return outputs;
}
} // namespace

void QarZebSleepingWriters::Add(QarZebRelation& relation)
{
    std::vector<const QarSpecObject*>& outputs = Outputs()[&relation];
    for (const QarIZebParm_var output : *relation.OutParameters()) {
        const QarISpecObject_var parameter = QarZebRelation::FeatureBehind(output);
        outputs.push_back(QarSpecObject::Of(parameter));
        ByParameter()[outputs.back()].push_back(&relation);
    }
}

void QarZebSleepingWriters::Remove(const QarZebRelation& relation)
{
    const auto removed = Outputs().extract(&relation);
    if (removed.empty()) return;
    for (const QarSpecObject* parameter : removed.mapped()) {
        const auto writers = ByParameter().find(parameter);
        // An output listed twice is recorded twice, but the first pass erases both entries and
        // perhaps the whole row.
        if (writers == ByParameter().end()) continue;
        std::erase(writers->second, &relation);
        if (writers->second.empty()) ByParameter().erase(writers);
    }
}

bool QarZebSleepingWriters::AreAny() { return !Outputs().empty(); }

const std::vector<QarZebRelation*>& QarZebSleepingWriters::Of(const QarSpecObject* parameter)
{
    // The caller gets the live row, not a copy: an Add or Remove for the same parameter changes or
    // ends it.
    static const auto& none = *new std::vector<QarZebRelation*>;
    const auto writers = ByParameter().find(parameter);
    return writers == ByParameter().end() ? none : writers->second;
}

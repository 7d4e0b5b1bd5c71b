#include "QarZebReactionRow.h"

#include "QarFollowing.h"
#include "QarIExecLogEnv.h"
#include "QarJuxSpecificListener.h"
#include "QarNesting.h"
#include "QarOneChange.h"
#include "QarSpecObject.h"
#include "QarUndoneSince.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebReportCycle.h"

#include <iterator>
#include <list>
#include <map>
#include <unordered_map>

namespace
{
constexpr int mostRuns = 100;  // of a reaction in one row
constexpr int mostInside = 20; // that run at once, each inside the one before

// A reaction that has had a turn since the row began. Sets of causes contain its number.
struct Participant {
    QarBaseUnknown_var reaction;
    unsigned number;
    int runs = 0;
};

struct Entry {
    QarBaseUnknown_var reaction, parameter;
    QarZebNumberSet causes;
    QarUndoneSince undone; // the last change of the parameter
};

// Nobody waits for one that was deleted meanwhile.
bool StandsBehind(const QarBaseUnknown_var& reaction, const QarBaseUnknown_var& other)
{
    const QarSpecObject *feature = QarSpecObject::Of(reaction), *before = QarSpecObject::Of(other);
    if (!feature || !before) return true;
    return feature->Container() == before->Container() && feature->PlaceInContainer() > before->PlaceInContainer();
}

struct Row {
    std::unordered_map<const QarBaseUnknown*, Participant> participants;
    std::list<Entry> waiting; // those in front have their turn first
    std::map<std::pair<const QarBaseUnknown*, const QarBaseUnknown*>, Entry*> places;
    std::unordered_map<const QarZebRelation*, QarZebNumberSet> causes; // why relations wait for their turn
    int inside = 0;                                                    // nesting of those that run at once
    bool isCycleTold = false;

    static Row& Get()
    {
        static auto& row = *new Row;
        return row;
    }

    Participant& Find(const QarBaseUnknown_var& reaction)
    {
        const auto number = static_cast<unsigned>(participants.size());
        return participants.try_emplace(reaction->Identity(), Participant{reaction, number}).first->second;
    }
    // False when the reaction has run too often. Only the first one is reported, since all in a cycle start each other.
    bool CountRun(Participant& participant)
    {
        if (inside <= mostInside && ++participant.runs <= mostRuns) return true;
        if (!std::exchange(isCycleTold, true)) QarZebReportCycle(participant.reaction);
        return false;
    }
    // Reactions to the same change run in the order of the document. They may hear of it in another one after an undo.
    Entry& Enter(const QarBaseUnknown_var& reaction, const QarBaseUnknown_var& parameter)
    {
        auto place = waiting.end();
        while (place != waiting.begin()) {
            const Entry& before = *std::prev(place);
            if (before.parameter != parameter || !StandsBehind(before.reaction, reaction)) break;
            --place;
        }
        return *waiting.insert(place, Entry{reaction, parameter, {}, QarUndoneSince(nullptr)});
    }
    Entry TakeFirst()
    {
        Entry first = std::move(waiting.front());
        waiting.pop_front();
        places.erase({first.reaction->Identity(), first.parameter->Identity()});
        return first;
    }
};
} // namespace

bool QarZebReactionRow::MayStart(const QarBaseUnknown_var& reaction)
{
    if (!QarZebRelationFeatureFactory::nbinit_ || QarRestoration::IsUnderWay()) return false;
    const auto& participants = Row::Get().participants;
    const auto found = participants.find(reaction->Identity());
    return found == participants.end() || !causesNow_.Contains(found->second.number);
}

void QarZebReactionRow::Add(const QarBaseUnknown_var& reaction, const QarBaseUnknown_var& parameter)
{
    const QarSpecObject* changed = QarSpecObject::Of(parameter);
    if (!MayStart(reaction) || QarUndoneSince::IsUndone(changed, QarSpecObject::Of(reaction))) return;
    Row& row = Row::Get();
    Entry*& place = row.places[{reaction->Identity(), parameter->Identity()}];
    if (!place) place = &row.Enter(reaction, parameter);
    place->causes.Add(causesNow_);
    place->undone = QarUndoneSince(changed);
    isAnyInvolved_ = true;
}

void QarZebReactionRow::RunAll()
{
    Row& row = Row::Get();
    const QarZebSetting running(isAnyRunning_, true);
    const QarFollowing program(QarFollowing::Program);
    const QarJournalPause journalPause;
    while (!row.waiting.empty()) {
        Entry next = row.TakeFirst();
        if (next.undone) continue;
        const QarVar<QarJuxSpecificListener> listener = QarJuxSpecificListener::Find(next.reaction, next.parameter);
        if (!listener) continue;
        Participant& participant = row.Find(next.reaction);
        if (!row.CountRun(participant)) continue;
        next.causes.Add(participant.number);
        const QarZebSetting causes(causesNow_, std::move(next.causes));
        listener->Run({next.parameter});
    }
    isAnyInvolved_ = false;
    row.participants.clear();
    row.causes.clear();
    row.isCycleTold = false;
}

bool QarZebReactionRow::RunAtOnce(const QarBaseUnknown_var& reaction, const std::function<bool()>& run)
{
    if (!MayStart(reaction)) return false;
    Row& row = Row::Get();
    Participant& participant = row.Find(reaction);
    const QarNesting nesting(row.inside);
    const bool isCausedByOthers = !causesNow_.IsEmpty(); // else it is, say, a loop in a relation, which ends by itself
    if (isCausedByOthers && !row.CountRun(participant)) return false;
    isAnyInvolved_ = true;
    bool hasRun = false;
    {
        const QarZebSetting running(isAnyRunning_, true);
        const QarFollowing program(QarFollowing::Program);
        const QarJournalPause journalPause;
        QarZebNumberSet causes = causesNow_;
        causes.Add(participant.number);
        const QarZebSetting caused(causesNow_, std::move(causes));
        hasRun = run();
    }
    QarOneChange::Follow();
    return hasRun;
}

void QarZebReactionRow::KeepCauses(const QarZebRelation& relation)
{
    if (!causesNow_.IsEmpty()) Row::Get().causes[&relation].Add(causesNow_);
}

QarZebNumberSet QarZebReactionRow::TakeCauses(const QarZebRelation& relation)
{
    QarZebNumberSet causes = causesNow_;
    if (const auto kept = Row::Get().causes.extract(&relation)) causes.Add(kept.mapped());
    return causes;
}

#pragma once

#include "QarIList.h"
#include "QarIZebParm.h"
#include "QarIncomingReferences.h"

#include <set>
#include <unordered_set>
#include <utility>
#include <vector>

class QarSpecObject;
class QarZebRelation;

// Which relations one depends on (Drivers), and which depend on it (Dependents), active or not. The order in which
// relations run and the search for loops both go from neighbour to neighbour. What one writes and the other reads may
// be an item of a list, or of a list in a list. Relations of other documents read it through a proxy or a link to its
// publication. Checks and constraints write their result parameters, which others can also read through the check or
// constraint as an object. Whoever calls a law or an action reads what that reads. Whoever only fills a list doesn't
// read it.
class QarZebRelationNeighbours
{
  public:
    class Drivers;
    class Dependents;

    // Whether the relations that switch one on and off are its neighbours, too.
    enum class Switches { Count, GiveWay };
};

// Those whose text gives the parameter a value, or changes it as a list by its methods: also inactive ones, actions,
// and those of other documents.
std::vector<QarZebRelation*> QarZebWritersOf(const QarIZebParm_var& parameter);
// Those of them whose text empties it as a list, perhaps to fill it from the start.
std::vector<QarZebRelation*> QarZebEmptiersOf(const QarSpecObject& list);
// The same, and those that run something which sets the parameter as its argument.
std::vector<QarZebRelation*> QarZebAllWritersOf(const QarIZebParm_var& parameter);

// Those that write what a relation reads, one after the other; null at the end.
class QarZebRelationNeighbours::Drivers
{
  public:
    // Of what it reads, or of its activity, or of both.
    Drivers(const QarZebRelation& relation, bool ofInputs, bool ofActivity);
    explicit Drivers(const QarIZebParm_var& read) : last_(read) {}

    QarZebRelation* Next();
    // From the next one on.
    std::vector<QarZebRelation*> All()
    {
        std::vector<QarZebRelation*> all;
        while (QarZebRelation* next = Next()) all.push_back(next);
        return all;
    }

  private:
    struct Place {
        QarIList_var list;
        int item;
    };

    void ReadInputsOf(const QarZebRelation& called);
    QarBaseUnknown_var NextRead();

    const QarZebRelation* reader_ = nullptr;
    const QarListValQarBaseUnknown_var* inputs_ = nullptr;
    int input_ = 0;
    QarIZebParm_var last_;                   // after them
    std::vector<QarBaseUnknown_var> called_; // what is read by calls
    std::vector<Place> lists_;               // each in the one before
    std::unordered_set<const QarBaseUnknown*> opened_;
    std::vector<QarZebRelation*> writers_; // of what was read last
    std::size_t writer_ = 0;
};

// Those that read what a relation writes, one after the other; null at the end.
class QarZebRelationNeighbours::Dependents
{
  public:
    enum class Tie {
        Value,
        List,
        Object, // any other: nobody knows whether the part that is written is one that is read
        Activity
    };

    Dependents(const QarZebRelation& relation, Switches switches);
    explicit Dependents(const QarIZebParm_var& written);

    QarZebRelation* Next();
    // What ties the last one to the relation.
    Tie TiedBy() const { return tie_; }
    // Whether that tie is a list which the relation writes itself.
    bool IsThroughOwnList() const;
    // The last one calls something that reads what was written.
    bool IsThroughCall() const;

  private:
    // What was written, or stands for it: a list that has it as item, a proxy, or a law that reads it.
    struct Written {
        const QarSpecObject* feature;
        Tie tie;
    };

    void Add(const QarIZebParm_var& output);
    void AddStandIn(const QarSpecObject* feature, Tie tie);
    const QarIncomingReferences::Reference* NextReference();
    QarZebRelation* ReaderBy(const QarIncomingReferences::Reference& reference);

    const Switches switches_;
    std::vector<Written> written_;
    std::ptrdiff_t outputs_ = 0;                              // of the relation among them
    std::set<std::pair<const QarSpecObject*, Tie>> standIns_; // the others
    std::size_t next_ = 0;
    Written present_{};
    std::size_t reference_ = 0;          // to it
    std::vector<QarZebRelation*> links_; // that lead to it
    std::size_t link_ = 0;
    Tie tie_ = Tie::Value;
};

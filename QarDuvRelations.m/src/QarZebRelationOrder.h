#pragma once

#include "QarZebRelation.h"
#include "QarZebRelationNeighbours.h"

// All active relations, in an order in which each stands after those that drive its inputs. So the first of several
// that are to be evaluated is one to which none of the others leads. Each activation keeps the order; where the
// relation fits between its neighbours that costs nothing, else a search between them.
//
// Who switches a relation on and off stands before it, too, unless the relation leads there: that is no loop, since its
// values don't depend on it.
//
// Some loops are allowed, and files may hold others. As long as one is active, the order is as good as it can be, and
// tells nothing about further loops.
class QarZebRelationOrder
{
  public:
    // Also for a relation whose inputs have changed. False when it leads back to itself.
    static bool Enter(QarZebRelation& relation);
    static void Leave(QarZebRelation& relation);
    static bool HasLoops();

    // Grows when relations that stay active change places.
    static unsigned Changes() { return changes_; }
    // Before its turn. True when another relation that switches it, or leads there, may be next.
    static bool MovesBehindSwitch(QarZebRelation& relation);
    // Those that lead to the parameter, or to an item of a list, in their order, back to that number.
    static std::vector<QarVar<QarZebRelation>> LeadingTo(const QarIZebParm_var& parameter, std::uint64_t first);

  private:
    using Drivers = QarZebRelationNeighbours::Drivers;
    using Dependents = QarZebRelationNeighbours::Dependents;
    using Switches = QarZebRelationNeighbours::Switches;

    // Between which a relation belongs.
    struct Bounds {
        Bounds(const QarZebRelation& relation, Switches switches);

        QarZebRelation *lastDriver = nullptr, *firstDependent = nullptr;
        bool isOwnDependent = false;
    };
    template <class Neighbours>
    class Search;

    static std::uint64_t NumberOf(const QarZebRelation* relation) { return relation ? relation->place_.number : 0; }
    static bool Put(QarZebRelation& relation, const Bounds& bounds, Switches switches);
    static bool MakeRoom(QarZebRelation& relation, QarZebRelation& lastDriver, QarZebRelation& firstDependent,
                         Switches switches);
    static void PutAfter(QarZebRelation& relation, QarZebRelation* before);
    static void PutBefore(QarZebRelation& relation, QarZebRelation& after);
    static void PutBetween(QarZebRelation& relation, QarZebRelation* before, QarZebRelation* after);
    static void TakeOut(QarZebRelation& relation);
    static void SpreadAround(QarZebRelation& relation);
    static void SortAll();

    static inline QarZebRelation *first_ = nullptr, *last_ = nullptr;
    static inline unsigned changes_ = 0;
    static inline int loops_ = 0; // relations that close one
    static inline bool isDoubtful_ = false;
    static inline bool haveSwitchesGivenWay_ = false;
};

#pragma once

#include "QarZebRelation.h"

class QarSpecObject;

// All active relations, in an order in which each stands after those that drive its inputs, also through lists and
// proxies. So the first of several that are to be evaluated is one to which none of the others leads. Each activation
// keeps the order; where the relation fits between its neighbours that costs nothing, else a search between them.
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
    // Whether the parameter is a list, whose items count as inputs of its readers.
    static bool HoldsItems(const QarIZebParm_var& parameter);
    // What drives the parameter; null when no active relation does.
    static QarZebRelation* DriverOf(const QarIZebParm_var& parameter);
    // Those that lead to the parameter, or to an item of a list, in their order, back to that number.
    static std::vector<QarVar<QarZebRelation>> LeadingTo(const QarIZebParm_var& parameter, std::uint64_t first);

  private:
    class Drivers;
    class Dependents;
    template <class Neighbours>
    class Search;

    static QarZebRelation* WriterOf(const QarSpecObject* feature);
    static bool MakeRoom(QarZebRelation& relation, QarZebRelation& lastDriver, QarZebRelation& firstDependent);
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
};

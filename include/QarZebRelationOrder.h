#pragma once

#include "QarZebRelation.h"
#include "QarZebRelationNeighbours.h"

#include <functional>
#include <unordered_map>

class QarContainer;

// All active relations, in an order in which each stands after those that drive its inputs. So the first of several
// that are to be evaluated is one to which none of the others leads. Each activation keeps the order; where the
// relation fits between its neighbours that costs nothing, else a search between them.
//
// That is an incremental topological order, with a search in both directions. It is kept in a list with labels (order
// maintenance): numbers that tell at once which of two relations comes first.
//
// Two ties are loose. Who switches a relation on and off stands before it, and who empties a list stands before those
// that only add to it: else these would have to add the same again. Such a tie gives way where the relation leads to
// the other one: that is no loop, since its values don't depend on it.
//
// One that is off, but may be switched on by another relation, is asleep: it keeps a place behind that one and before
// those that read what it would write.
//
// Some loops are allowed, and files may hold others. As long as one is active, the order is as good as it can be, and
// tells nothing about further loops.
class QarZebRelationOrder
{
  public:
    // Gives the relation its place, anew if it has one. False when it leads back to itself.
    static bool Enter(QarZebRelation& relation);
    // Called when the relation is switched off. It keeps a place only if another one may switch it on.
    static void Sleep(QarZebRelation& relation);
    static void Leave(QarZebRelation& relation);
    static bool HasLoops();

    // Grows with each call of Enter.
    static unsigned Entries() { return entries_; }
    // Called before each turn. When a relation that was in a loop has left, the others may get a better order.
    static void Improve()
    {
        if (isDoubtful_ || mayBeTied_) [[unlikely]]
            SortDoubtful();
    }
    // Called when several relations wait for their turn. Where their texts leave the order open, it is the one of the
    // document, whatever came and went since that was opened.
    static void FollowDocument()
    {
        if (isUnsorted_) SortAll();
    }
    using Test = std::function<bool(const QarZebRelation&)>;
    // These drivers and all relations that lead to them, in their order. One that fails the test is left out, with
    // those that lead only to it.
    static std::vector<QarVar<QarZebRelation>> LeadingTo(
        QarZebRelationNeighbours::Drivers drivers, const Test& counts = [](const QarZebRelation&) { return true; });
    // Goes from the relation to those that it leads to, and on from each that passes the test.
    static void FollowThoseBehind(const QarZebRelation& relation, const Test& goesOn);
    // Whether one of the drivers stands at that place or behind it.
    static bool IsAnyBehind(std::uint64_t number, QarZebRelationNeighbours::Drivers drivers);

  private:
    // The neighbours between which a relation belongs.
    struct Bounds {
        explicit Bounds(const QarZebRelation& relation);

        QarZebRelation *lastDriver = nullptr, *firstDependent = nullptr;
        bool isOwnDependent = false;
        std::vector<QarZebRelation*> switchedOff; // and without a place, though the relation may switch them on
    };
    // On the way from one relation to another.
    struct Step {
        QarZebRelation* relation;
        std::size_t from = 0;                         // which step
        bool isLoose = false, isThroughLoose = false; // the tie between them, any tie on the way
    };
    class Before;
    class Behind;
    template <class Neighbours>
    class Search;

    // Relations with a tie that gives way.
    static std::vector<QarZebRelation*>& Untied();
    // In each container: the last place of a relation that has entered.
    static std::unordered_map<const QarContainer*, int>& Newest();
    static bool IsNewest(const QarZebRelation& relation);
    static std::uint64_t NumberOf(const QarZebRelation* relation) { return relation ? relation->place_.number : 0; }
    static bool FindPlaces(QarZebRelation& relation);
    static bool FindPlace(QarZebRelation& relation, std::vector<QarZebRelation*>& switchedOff);
    // Whether their loose tie gives way.
    static bool IsUntied(const QarZebRelation& before, const QarZebRelation& relation);
    static bool LetLooseTieGiveWay(QarZebRelation& relation);
    static void Untie(const std::vector<Step>& steps);
    static bool LeadsByValues(const QarZebRelation& relation, const QarZebRelation& target);
    static void SortDoubtful();
    static bool Put(QarZebRelation& relation, const Bounds& bounds);
    static bool MakeRoom(QarZebRelation& relation, QarZebRelation& lastDriver, QarZebRelation& firstDependent);
    // As Leave, but a relation that is asleep stays so.
    static void TakeAway(QarZebRelation& relation);
    static void PutAfter(QarZebRelation& relation, QarZebRelation* before);
    static void PutBefore(QarZebRelation& relation, QarZebRelation& after);
    static void PutBetween(QarZebRelation& relation, QarZebRelation* before, QarZebRelation* after);
    static void TakeOut(QarZebRelation& relation);
    static void SetNumber(QarZebRelation& relation, std::uint64_t number);
    static void SpreadAround(QarZebRelation& relation);
    static void SortAll();

    static inline QarZebRelation *first_ = nullptr, *last_ = nullptr;
    static inline unsigned entries_ = 0;
    static inline int loops_ = 0; // relations that close one
    static inline bool isDoubtful_ = false;
    static inline bool isUnsorted_ = false; // keeps to what the texts need, but depends on who came when
    static inline bool mayBeTied_ = false;
};

#pragma once

#include "QarIZebParm.h"

#include <cstdint>
#include <vector>

class QarSpecObject;
class QarZebRelation;

// Relations whose inputs have changed. While the change is told to everybody, they only enter this row. Then each has
// its turn, always one to which no other waiting one leads. So each evaluates once, however many ways lead to it, and
// chains of any length need no recursion.
class QarZebWaitingRelations
{
  public:
    static void Add(QarZebRelation& relation);
    // The same for one that has noted which input has changed. If others have emptied its lists, it only fills these.
    static void AddForInput(QarZebRelation& relation);
    // The relation and, if it is a law, those that call it. One that has followed its inputs as they are now doesn't
    // append to a list again.
    static void AddUnlessFollowed(QarZebRelation& relation);
    // The same for those among the features.
    static void AddAll(const std::vector<QarSpecObject*>& features);
    // Called when something that the relation reads from now on, such as a new item of a list, may be driven by one
    // that stands behind it. It gets a new place before the next turn: not at once, since many items may come one after
    // the other.
    static void FindPlaceLater(QarZebRelation& relation);
    // Lets all have their turns, then the reactions to what has changed. Called when a change has been told to
    // everybody (QarOneChange). A call inside another one returns at once.
    static void Run();

    // A program that changes a parameter and then reads what depends on it gets the new value: those that lead to the
    // parameter have their turn before. Called for each operand.
    static void RunBefore(const QarIZebParm_var& parameter)
    {
        if (areAnyNew_) [[unlikely]]
            RunThoseLeadingTo(parameter);
    }
    static void RunThoseLeadingTo(const QarIZebParm_var& parameter);
    static bool AreAnyNew() { return areAnyNew_; }
    // Whether one has its turn right now.
    static bool AreRunning() { return isRunning_; }
    // Whether one that waits, or has its turn right now, leads to the parameter.
    static bool MayChange(const QarIZebParm_var& parameter);

    // QarZebRelationOrder calls these when a relation has got another place, and when it may have got other neighbours.
    static void NotePlace(QarZebRelation& relation);
    static void NoteNeighbours(const QarZebRelation& relation);

  private:
    struct Entry {
        std::uint64_t number; // of its place in the order
        QarVar<QarZebRelation> relation;
        bool IsValid() const;
    };

    static void RunAll();
    static void Enter(QarZebRelation& relation);
    static void FindPlaces();
    // Null when none is left. Drops entries that are no longer valid.
    static const Entry* First();
    static QarVar<QarZebRelation> DropFirst();
    static QarVar<QarZebRelation> TakeFirst();
    static void HaveTurn(QarZebRelation& relation);
    static bool HasHadTooMany(QarZebRelation& relation);
    static bool Settle(const QarIZebParm_var& parameter);
    static void FindDoubts();
    static void Doubt(const QarZebRelation& relation);
    static bool IsInDoubt(const QarZebRelation& relation);

    static std::vector<Entry>& Waiting(); // a heap, the first one on top
    static std::vector<QarVar<QarZebRelation>>& Misplaced();
    static inline unsigned run_ = 0;
    static inline bool isRunning_ = false;
    static inline bool areAnyNew_ = false;    // since the last turn began
    static inline bool isOrderKnown_ = false; // since this change began: that of the document
    // A relation is in doubt when one that waits may lead to it. That is only found out when somebody asks, and
    // followed until all have had their turn.
    static inline bool areDoubtsKnown_ = false;
    static inline unsigned search_ = 0; // number of the last search, which relations in doubt keep (doubtedIn_)
    static inline unsigned doubts_ = 0; // grows with each relation that comes into doubt
};

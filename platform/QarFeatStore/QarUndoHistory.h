#pragma once

#include "QarFollowing.h"
#include "QarKeptNumbers.h"
#include "QarOneChange.h"

#include <deque>
#include <memory>

// The changes of a document, step by step, to be taken back and made again. A step keeps a single value, and a mark,
// only once: each attribute and each feature knows the last step that has done so. It keeps nothing of a feature that
// came and went within it, and of a list no more changes than it takes to know the former one.
//
// Relations may follow something that has changed elsewhere, such as a parameter of another document. If that were
// taken back alone, they would only follow it again. So what they have changed belongs to the last step, and is undone
// and made again with it. What they have followed since an undo isn't in the way of a redo: that goes on from what was
// there without it, and the next undo brings it back.
//
// Whoever hears of a change may undo it, before all have followed it. Such a step can't be made again: what it changed
// wouldn't fit together.
//
// The oldest steps go when all together take more memory than they may, or when there is none left for the next change.
// The last one always stays.
class QarUndoHistory
{
  public:
    explicit QarUndoHistory(std::size_t mostMemory);
    // For the changes of a trial (QarTrial), in whatever documents. Their own histories go on afterwards as if it had
    // never been, so nothing may be noted for this one in the features.
    QarUndoHistory() : mostMemory_(0), isOfTrial_(true) {}
    QarUndoHistory(const QarUndoHistory&) = delete;
    ~QarUndoHistory();

    // In bytes, with all that only the history keeps.
    void SetMostMemory(std::size_t bytes);

    // A feature is about to change: the way back must not fail for lack of memory.
    void Expect();
    // A feature has changed; this leads back.
    void Keep(QarSpecObject& feature, QarSpecChange&& change);
    // Its mark, or the number that the attribute holds, is about to change.
    void KeepMark(QarSpecObject& feature);
    void KeepNumber(QarSpecObject& feature, QarSpecObject::Attribute& attribute);
    // What the engine hands over when it loads: adds the features that use the one that goes through publications of a
    // product; for null, those that may use one that comes.
    static void SetPublicationHook(void (*hook)(const QarSpecObject* going, std::vector<QarSpecObject*>& users))
    {
        publicationHook_ = hook;
    }

    // Names the current step. The last label counts.
    void SetLabel(const QarUnicodeString& label) { open_.label = label; }
    // Ends the current step, after which nothing is left to redo. False when nothing has changed, but for marks, or
    // when relations have only followed and no label is given. An empty label leaves the one it has.
    bool CloseStep(const QarUnicodeString& label);

    // Takes back the current step, which then never was. What relations have only followed stays.
    void DropStep();
    // The same for all that was tried. Nobody had heard of it, and so nobody hears of this.
    void TakeBackTrial();

    // Lives while a feature is being deleted. All that refers to it hears of that, one after the other, and may go with
    // it. So nothing can be taken back meanwhile: it would refer to a feature that is gone.
    class Deletion
    {
      public:
        Deletion() { ++deletions_; }
        Deletion(const Deletion&) = delete;
        ~Deletion() { --deletions_; }
    };

    // Steps are numbered in the order in which they began.
    unsigned OpenStep() const { return open_.number; }
    // Which one Undo takes back, and Redo makes again; 0 for none. Both end the current step first. While changes are
    // exchanged, or a feature is being deleted, there is none.
    unsigned NextToUndo();
    unsigned NextToRedo();
    // False when there is none.
    bool Undo();
    bool Redo();
    // Whether there is something to make again. The next change ends that.
    bool CanRedo() const { return !undone_.empty(); }
    // That ended, and can be taken back.
    std::size_t CountSteps() const { return done_.size(); }
    // Grows whenever steps are taken back or made again, in any document.
    static unsigned Exchanges() { return exchanges_; }
    // What that was after the last time in this document, 0 for none. Leaves out those that have taken back only a part
    // of the change that was under way.
    unsigned LastExchange() const { return lastExchange_; }
    // Whether that was within the change that is under way now.
    bool HasJustExchanged() const { return lastExchange_ && exchangedIn_ == QarOneChange::UnderWay(); }
    // Whether nothing has changed here since then.
    bool IsAsExchanged() const { return HasJustExchanged() && open_.IsEmpty(); }
    // Of the step that Undo takes back.
    QarUnicodeString UndoLabel() const;
    // The features that the last steps have changed, so many as are asked for, with those that own or refer to what
    // came or went. Each once. Marks don't count.
    std::vector<QarVar<QarSpecObject>> UndoFeatures(std::size_t steps) const;

  private:
    // Nothing while changes are exchanged. Then marks, since others may have changed what these features depend on.
    enum class Keeps { Nothing, Marks, All };
    class Exchanging;
    struct Change {
        QarVar<QarSpecObject> feature;
        QarSpecChange state;
    };
    struct Mark {
        QarVar<QarSpecObject> feature;
        QarSpecState state;
    };
    struct Step {
        bool IsEmpty() const { return changes.empty() && !numbers.Size(); } // but for marks
        bool IsNothing() const { return IsEmpty() && marks.empty(); }

        unsigned number = 0; // that no other has, of any history
        QarUnicodeString label;
        std::vector<Change> changes;
        std::size_t many = 1000; // changes, of which some may be needless
        QarKeptNumbers numbers;  // of other attributes than the changes
        std::vector<Mark> marks; // they are many, and nothing else depends on them
        std::size_t memory = 0;
        bool hasOnlyFollowed = true;
        unsigned lastChange = 0; // the number of the QarOneChange with which all follow the last one
        unsigned endedIn = 0;    // that of the one that was under way when it ended
        // What relations had followed on its other side: before it or, of an undone step, after it.
        std::unique_ptr<Step> followed;
        std::vector<Change> left; // takes back the values with which it has left features that are gone
    };
    using Steps = std::deque<Step>;
    using Features = std::vector<QarVar<QarSpecObject>>;

    bool CanExchange() const { return keeps_ == Keeps::All && !deletions_; }
    void NoteWhoChanges()
    {
        open_.hasOnlyFollowed &= QarFollowing::IsUnderWay();
        open_.lastChange = QarOneChange::WhenFollowed();
    }
    Step TakeOpenStep();
    // Whether the step has kept all that the attribute held before. From now on it has, if the change holds a whole
    // value.
    static bool IsKnown(QarSpecObject& feature, const QarSpecChange& change, unsigned step);
    void Follow(Step&& step);
    void EndFollowing();
    // As if both had been one.
    void Join(Step& former, Step&& step);
    void JoinChanges(Step& former, Step&& step);
    void JoinMarks(Step& former, const std::vector<Mark>& marks);
    static Features Concerned(const std::vector<const Step*>& steps);
    void MoveLast(Steps& from, Steps& to);
    // Puts back what the steps have changed, the last change of each first. They then lead the other way.
    void Exchange(const std::vector<Step*>& steps);
    void NoteExchange();
    void PutBack(const Features& concerned, const std::vector<Step*>& steps);
    static void PutBack(Step& step);
    // The present values of features that go with the step, as far as these have only followed others.
    static std::vector<Change> FollowedValues(const Step& followed, const Step& step);
    // Those who go on with the last value of a feature that has gone with the step find it there.
    void LeaveValues(std::vector<Change>&& values, Step& step);
    static void ShowAttributesAnew(QarSpecObject& feature);
    static bool IsPutBack(const QarSpecObject& feature, const QarSpecChange::Value* former);
    static void ForgetIfPutBack(Step& step);
    static void ForgetPassing(Step& step);
    static void ForgetRepeated(Step& step);
    static void KeepWholeLists(Step& step);
    // Forgets what it doesn't take to put all back, once there are many changes. False when there are few.
    bool Simplify(Step& step) const;
    static std::size_t MemoryOf(const Step& step);
    void CountMemory(Step& step);
    static void End(const Step& step);
    void ForgetFirst(Steps& steps);
    void ForgetAll(Steps& steps);
    void ForgetWhatIsTooMuch();
    // Of all documents, for whoever needs memory. False when nothing was left.
    static bool ForgetOlderHalf();
    static std::vector<QarUndoHistory*>& All();

    Step open_;
    Step followed_;       // what relations have, since a step was last done or undone
    Steps undone_, done_; // the last one first to take
    std::size_t memory_ = 0, mostMemory_;
    const bool isOfTrial_ = false;
    static inline unsigned steps_ = 0, lists_ = 0, exchanges_ = 0;
    static inline int deletions_ = 0; // under way, in any document
    unsigned lastExchange_ = 0;
    unsigned exchangedIn_ = 0; // the number of the change
    Keeps keeps_ = Keeps::All;
    static inline void (*publicationHook_)(const QarSpecObject* going, std::vector<QarSpecObject*>& users) = nullptr;
};

#pragma once

#include "QarSpecObject.h"

#include <unordered_set>

// The changes of a document, step by step, to be taken back and made again. Each value is kept once in a step.
class QarUndoHistory
{
  public:
    ~QarUndoHistory();

    // For the next change, before it is made: the way back must not fail for lack of memory.
    void MakeRoom();
    // A feature has changed; this leads back.
    void Keep(QarSpecObject& feature, QarSpecChange change);
    // What the engine hands over when it loads: adds the features that use the one that goes through publications of a
    // product; for null, those that may use one that comes.
    static void SetPublicationHook(void (*hook)(const QarSpecObject* going, std::vector<QarSpecObject*>& users))
    {
        publicationHook_ = hook;
    }

    // A number that no other step has, of any history; 0 while changes are exchanged, which nobody keeps.
    unsigned PresentStep() const { return keeps_ == Keeps::Nothing ? 0 : step_; }
    // Names the current step. The last label counts.
    void SetLabel(const QarUnicodeString& label) { open_.label = label; }
    // Ends the current step, after which nothing is left to redo. False when nothing has changed, but for marks. An
    // empty label leaves the one it has.
    bool CloseStep(const QarUnicodeString& label);

    // Takes back the current step, which then never was.
    void DropStep();

    // Both end the current step first. False when there is none to take back, or to make again.
    bool Undo();
    bool Redo();
    // Of the step that Undo takes back.
    QarUnicodeString UndoLabel() const;
    // What that step has changed, but for marks, with those that own or refer to what came or went. Each once.
    std::vector<QarVar<QarSpecObject>> UndoFeatures() const;

  private:
    // Nothing while changes are exchanged. Then marks, since others may have changed what these features depend on.
    enum class Keeps { Nothing, Marks, All };
    class Exchanging;
    struct Change {
        QarVar<QarSpecObject> feature;
        QarSpecChange state;
    };
    struct Step {
        QarUnicodeString label;
        std::vector<Change> changes;
    };
    struct Hash {
        std::size_t operator()(const std::pair<const QarSpecObject*, const void*>& value) const
        {
            return std::hash<const void*>()(value.first) * 31 + std::hash<const void*>()(value.second);
        }
    };
    using Features = std::vector<QarVar<QarSpecObject>>;

    static Features Concerned(const Step& step);
    template <class Changes>
    void Exchange(const Features& concerned, Changes changes);
    template <class Changes>
    void TakeUp(const Features& concerned, Changes changes);
    void PutBeforeUndone(const std::vector<Change>& marks);
    static bool IsPutBack(const Change& change);
    static std::unordered_set<const QarSpecObject*> Passing(const Step& step);
    static void ForgetPassing(Step& step, const std::unordered_set<const QarSpecObject*>& passing);
    void Forget(std::vector<Step>& steps);
    void BeginStep()
    {
        kept_.clear();
        step_ = ++steps_;
    }

    Step open_;
    std::unordered_set<std::pair<const QarSpecObject*, const void*>, Hash> kept_; // single values, in the open step
    std::vector<Step> undone_, done_;                                             // the last one first to take
    static inline unsigned steps_ = 0;
    unsigned step_ = ++steps_;
    Keeps keeps_ = Keeps::All;
    static inline void (*publicationHook_)(const QarSpecObject* going, std::vector<QarSpecObject*>& users) = nullptr;
};

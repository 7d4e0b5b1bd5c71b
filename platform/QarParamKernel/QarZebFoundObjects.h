#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

#include <unordered_set>
#include <utility>
#include <vector>

class QarSpecObject;
class QarZebRunningText;

// Texts also read objects that they don't name, but find: Relations.Query("OrvelCheck", "x.Result == false"). Formulas,
// checks and rules keep which these are, and are outdated by their changes until the next update. Rules that do more
// than to compute don't follow them: each run may append to a list.
class QarZebFoundObjects
{
  public:
    // A text reads the object, if one runs now. So do those that have called it.
    static void NoteRead(const QarBaseUnknown_var& object);
    // The same for a search for objects of that type, or of any, below this one. Lives as long as it.
    class Search
    {
      public:
        Search(const QarBaseUnknown_var& start, const QarUnicodeString& type);
        Search(const Search&) = delete;
        ~Search() { innermost_ = outer_; }
        static bool IsUnderWay() { return innermost_; }

        // The innermost search, if any, has come to an object of its type, and looks at it until it comes to the next.
        static void ComeTo(const QarBaseUnknown_var& object);
        // Whether who reads that object has noted a search which finds it.
        static bool LooksAt(const QarSpecObject& object);

      private:
        static inline Search* innermost_ = nullptr;
        const QarZebRunningText* const text_;
        const QarSpecObject* start_;
        const QarSpecObject* present_ = nullptr; // null: none below the start
        Search* const outer_;
    };
    // The object has changed, is new or is being deleted. Nothing for null.
    static void MarkFinders(const QarSpecObject* changed)
    {
        if (isAnyKnown_ && changed) [[unlikely]]
            MarkAllFinders(*changed);
    }
    // An undo has changed these objects, made or deleted them. It takes back marks in their document, but in no other.
    static void MarkFindersElsewhere(const std::vector<QarSpecObject*>& takenBack);

    // Whether the relation has found any. Called for each relation of an opened document.
    static bool HasAny(const QarSpecObject& relation);
    // In an update, a failed check that depends on a search which may find it reads as fulfilled for who has found it,
    // until the round ends in which it has had its turn. Then its result counts, and they search again. Else it could
    // fail for good, since it was found to fail.
    static bool CountsAsFulfilled(const QarBaseUnknown_var& check);
    // Brings up to date what the relation has found, before an update builds it.
    static void Update(QarSpecObject& relation);
    // The relation was evaluated.
    static void NoteEvaluation(QarSpecObject& relation)
    {
        if (isAnyKnown_ && (HasAny(relation) || IsFailedCheck(relation))) [[unlikely]]
            DoubtEcho(relation);
    }
    // If the relation depends on itself, lets the failed checks behind it read as fulfilled, in this update or the
    // next: they may have failed because of its former result. False when there are none.
    static bool DoubtEcho(QarSpecObject& relation);
    // Answers whether anybody has to search again.
    static bool EndRound();
    // Lives while a rule runs that searches.
    class SearchingRule
    {
      public:
        explicit SearchingRule(const QarSpecObject& rule) : rule_(rule), outer_(std::exchange(innermost_, this)) {}
        SearchingRule(const SearchingRule&) = delete;
        ~SearchingRule() { innermost_ = outer_; }

        static void NoteSet(const QarBaseUnknown_var& parameter)
        {
            if (innermost_) [[unlikely]]
                innermost_->set_.insert(parameter->Identity());
        }
        static bool HasSet(const QarSpecObject& rule, const QarBaseUnknown_var& parameter)
        {
            const SearchingRule* running = innermost_;
            while (running && &running->rule_ != &rule) running = running->outer_;
            return running && running->set_.contains(parameter->Identity());
        }

      private:
        static inline SearchingRule* innermost_ = nullptr;
        const QarSpecObject& rule_;
        SearchingRule* const outer_;
        std::unordered_set<const QarBaseUnknown*> set_; // by what runs since it began
    };
    // Whether the relation that runs now computes the object. It doesn't find its own result, unless it is a rule that
    // has set it before.
    static bool IsOwnResult(const QarBaseUnknown_var& object);
    // For a relation that gets another text.
    static void Forget(QarSpecObject& relation);
    // What the engine hands over when it loads: whether another run of a rule does nothing but compute its outputs.
    static void SetRuleTest(bool (*isRepeatable)(const QarSpecObject& rule));

  private:
    static void NoteSearch(const QarBaseUnknown_var& start, const QarUnicodeString& type);
    static bool IsFailedCheck(const QarSpecObject& relation);
    static void MarkAllFinders(const QarSpecObject& changed);

    static inline bool isAnyKnown_ = false; // in any document
};

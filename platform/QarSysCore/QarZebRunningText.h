#pragma once

#include "QarBaseUnknown.h"

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

// Lives while a text runs, that of a relation, an action, a script and so on. What one text calls runs for it, so that
// these objects are chains of who runs what for whom. A relation that follows its inputs and a reaction to an event run
// for nobody: each begins a chain of its own, whatever runs around it.
class QarZebRunningText
{
  public:
    enum Cause { Call, Event };

    // The object outlives the run.
    QarZebRunningText(const QarBaseUnknown& object, Cause cause)
        : object_(object),
          cause_(cause),
          caller_(cause == Call ? innermost_ : nullptr),
          interrupted_(std::exchange(innermost_, this)),
          former_(std::exchange(latest_, this))
    {
    }
    QarZebRunningText(const QarZebRunningText&) = delete;
    QarZebRunningText& operator=(const QarZebRunningText&) = delete;
    ~QarZebRunningText()
    {
        innermost_ = interrupted_;
        latest_ = former_;
        for (const auto& act : atEnd_) act();
    }

    // Lives while a listener is called (QarCallListener). He runs for nobody: the text that has caused the event
    // doesn't make his changes.
    class Aside
    {
      public:
        Aside() : interrupted_(std::exchange(innermost_, nullptr)) {}
        Aside(const Aside&) = delete;
        Aside& operator=(const Aside&) = delete;
        ~Aside() { innermost_ = interrupted_; }

      private:
        const QarZebRunningText* const interrupted_;
    };

    // Calls `act`, which mustn't throw, as soon as the innermost text has ended; at once when none runs.
    static void AfterInnermost(std::function<void()> act)
    {
        innermost_ ? innermost_->atEnd_.push_back(std::move(act)) : act();
    }

    // Whose text makes the changes now. Null when none runs.
    static const QarZebRunningText* Innermost() { return innermost_; }
    // The first of its chain, for which all others run.
    static const QarZebRunningText* Outermost()
    {
        const QarZebRunningText* text = innermost_;
        while (text && text->caller_) text = text->caller_;
        return text;
    }
    // What it runs for, if nobody has called that: a relation that follows its inputs, or a reaction. Else null.
    static const QarBaseUnknown* RunningByItself()
    {
        const QarZebRunningText* text = Outermost();
        return text && !text->IsCalled() ? &text->object_ : nullptr;
    }
    // Tells one chain from all others. 0 when no text runs.
    static std::uint64_t Chain() { return innermost_ ? innermost_->chain_ : 0; }
    const QarBaseUnknown& Object() const { return object_; }
    const QarZebRunningText* Caller() const { return caller_; }
    // Whether the user or a text called it. A relation that follows its inputs isn't, and drives what it sets.
    bool IsCalled() const { return cause_ == Call; }

    // Whether the object makes the present changes, itself or by what runs for it. They don't mark it for the next
    // update, though it may read what it changes.
    static bool Changes(const QarBaseUnknown& object)
    {
        for (const QarZebRunningText* text = innermost_; text; text = text->caller_)
            if (text->object_.Identity() == object.Identity()) return true;
        return false;
    }

    // Whether the object's text runs at all, for whomever.
    static bool Runs(const QarBaseUnknown& object)
    {
        for (const QarZebRunningText* text = latest_; text; text = text->former_)
            if (text->object_.Identity() == object.Identity()) return true;
        return false;
    }

  private:
    static inline const QarZebRunningText *innermost_ = nullptr, *latest_ = nullptr;
    static inline std::uint64_t chains_ = 0;
    const QarBaseUnknown& object_;
    const Cause cause_;
    const QarZebRunningText* const caller_;
    const QarZebRunningText* const interrupted_;
    const QarZebRunningText* const former_;
    const std::uint64_t chain_ = caller_ ? caller_->chain_ : ++chains_;
    mutable std::vector<std::function<void()>> atEnd_;
};

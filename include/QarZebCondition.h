#pragma once

#include "QarIType.h"
#include "QarIZebEvaluator.h"

// The condition of a search: a check of the candidate, which its text calls x. The last few are kept ready, without
// what they were asked about. While one is in use, the same text makes another: a condition may search with itself, but
// not without end.
class QarZebCondition
{
  public:
    QarZebCondition(const QarIType_var& candidates, const QarUnicodeString& text);
    QarZebCondition(const QarZebCondition&) = delete;
    QarZebCondition& operator=(const QarZebCondition&) = delete;
    ~QarZebCondition();

    // Null when the text doesn't parse; then there is an error.
    const QarIZebEvaluator_var& Check() const { return check_; }
    const QarUnicodeString& Error() const { return error_; }

    // For the end of the engine.
    static void ForgetAll();

  private:
    // Conditions in use, each inside the one before.
    class Nesting
    {
      public:
        Nesting() { isEndless_ = ++depth_ > 50 || isEndless_; }
        Nesting(const Nesting&) = delete;
        ~Nesting() { isEndless_ = --depth_ > 0 && isEndless_; }

        // Until the outermost one ends, or each of its candidates would begin anew.
        bool IsEndless() const { return isEndless_; }

      private:
        static inline int depth_ = 0;
        static inline bool isEndless_ = false;
    };

    void Compile();

    Nesting nesting_;
    QarIType_var candidates_;
    QarUnicodeString text_, error_;
    int version_;
    QarIZebEvaluator_var check_;
};

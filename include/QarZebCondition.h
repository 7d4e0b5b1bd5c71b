#pragma once

#include "QarIType.h"
#include "QarIZebEvaluator.h"

// The condition of a search: a check of the candidate, which its text calls x. The last few are kept ready, without
// what they were asked about. While one is in use, the same text makes another: a condition may search with itself.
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
    void Compile();

    QarIType_var candidates_;
    QarUnicodeString text_, error_;
    int version_;
    QarIZebEvaluator_var check_;
};

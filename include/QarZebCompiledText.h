#pragma once

#include "QarIType.h"
#include "QarIZebEvaluator.h"
#include "QarJUXError.h"
#include "QarZebTextNesting.h"

#include <vector>

// A text that a function of the language got as an argument, ready to run on objects, which it calls x. The last few
// are kept ready, without what they ran on. While one is in use, the same text makes another: a text may run itself,
// but not without end.
class QarZebCompiledText
{
  public:
    enum Kind {
        Condition,  // whether something is true for x
        Expression, // computes a value of the result type from x
        Program     // statements; where there is a result type, they assign y
    };

    QarZebCompiledText(Kind kind, const QarIType_var& item, const QarIType_var& result, const QarUnicodeString& text);
    QarZebCompiledText(const QarZebCompiledText&) = delete;
    QarZebCompiledText& operator=(const QarZebCompiledText&) = delete;
    ~QarZebCompiledText();

    // Null when the text can't be evaluated; then there is an error.
    const QarIZebEvaluator_var& Evaluator() const { return made_.evaluator; }
    const QarUnicodeString& Error() const { return error_; }

    // Runs in the context of the call that got the text, and leaves the context as it was. `y` is null where the text
    // assigns none. False after an evaluation error: the evaluator then has no result for this x.
    bool RunOn(const QarIZebParm_var& x, const QarIZebParm_var& y, const QarZebEvalContext* context) const;

    // For the end of the engine.
    static void ForgetAll() { ready_.clear(); }

  private:
    struct Made {
        bool IsFromSame(const Made& other) const;
        QarUnicodeString Declaration() const;
        const char* Example() const;

        Kind kind;
        QarIType_var item, result;
        QarUnicodeString text;
        int version;
        QarIZebEvaluator_var evaluator;
    };

    void Compile();
    QarUnicodeString TellVariables(const QarJUXError& error) const;

    static std::vector<Made>& ready_; // the last used one at the end

    QarZebTextNesting nesting_;
    Made made_;
    QarUnicodeString error_;
};

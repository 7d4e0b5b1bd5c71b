#pragma once

#include "QarIZebEvalTerm.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebStep.h"
#include "QarZebUnitCheck.h"

#include <initializer_list>
#include <optional>
#include <span>
#include <type_traits>

struct QarZebOperation;

// The arguments of an operation that runs, and where its result goes.
struct QarZebOperationCall : QarZebArguments {
    const QarZebOperation& operation;
    QarIZebParm& result;
    const QarZebEvalContext* context;

    // Whether the first `count` arguments have values.
    bool HasValues(int count) const
    {
        for (int i = 1; i <= count; ++i)
            if (!Value(i)) return false;
        return true;
    }
};

// What an operation does: with numbers alone, or with any values.
struct QarZebComputation {
    using Body = void (*)(const QarZebOperationCall& call);
    // Asked when the result is no number: whether that is an error, which it reports.
    using Refusal = bool (*)(const QarZebOperationCall& call);

    // Computes with a lambda of one or two numbers. When an operand has no value, a truth value is false, and a number
    // stays without value.
    template <class Compute>
    requires std::is_empty_v<Compute>
    constexpr QarZebComputation(Compute compute, Refusal refuse = nullptr)
        : run(&RunOnNumbers), plainly(compute), refuse(refuse)
    {
    }
    constexpr QarZebComputation(Body run, std::optional<QarZebPlainOperation> plainly = {}, bool takesAnyValue = false)
        : run(run), plainly(plainly), takesAnyValue(takesAnyValue)
    {
    }

    const QarZebPlainOperation* Plainly() const { return plainly ? &*plainly : nullptr; }

    Body run;
    std::optional<QarZebPlainOperation> plainly; // the same where all arguments are numbers
    Refusal refuse = nullptr;
    bool takesAnyValue = false; // also texts and objects where numbers are declared

  private:
    static void RunOnNumbers(const QarZebOperationCall& call);
};

// An operator, a method of texts or a mathematical function. One row says all about it, in a table of its family beside
// the bodies. The evaluator of its signature runs it.
struct QarZebOperation {
    struct Argument {
        constexpr Argument() = default;
        constexpr Argument(const QarIZebType_var* type, const char* name = "") : type(type), name(name) {}

        const QarIZebType_var* type = nullptr; // none
        const char* name = nullptr;
    };

    // By which QarZebEvaluatorBase finds operators and methods of texts, and QarZebEvaluatorMath the others. No two of
    // the same evaluator have the same.
    int id;
    const char* name;
    Argument arguments[3]; // without the object of a method
    const QarIZebType_var* result;
    QarZebComputation compute;
    QarZebUnitCheck::Rule unit = nullptr;   // null: every unit is right, and the result has none
    const QarIZebType_var* owner = nullptr; // type of a method's object
    int firstOptional = 0;                  // rank, the owner being 1

    // When no table has that id, gives an operation that fails whenever it runs.
    static const QarZebOperation& Find(int id, std::initializer_list<std::span<const QarZebOperation>> tables);
};

// Gives the target of an assignment its value: none after a failed calculation.
void QarZebAssign(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context);

std::span<const QarZebOperation> QarZebOperators();
std::span<const QarZebOperation> QarZebTextMethods();
std::span<const QarZebOperation> QarZebMathFunctions();

// Declares a function or method that the evaluator runs.
void QarZebAddFunction(const QarUnicodeString& package, const QarZebOperation& function,
                       const QarIZebEvaluator_var& evaluator, QarZebQuality quality);
// Into the package and the method dictionary.
void QarZebAddSignature(const QarUnicodeString& package, const QarIZebSignature_var& signature);

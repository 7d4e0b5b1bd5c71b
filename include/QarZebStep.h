#pragma once

#include "QarZebNumberPlace.h"
#include "QarZebValuePlaces.h"

#include <cmath>
#include <type_traits>

class QarZebFvar;
class QarZebTerm;
struct QarZebPlainOperation;

// What a step has to know of its node to find its numbers.
struct QarZebStepNode {
    explicit QarZebStepNode(QarZebTerm& node);

    QarZebTerm& term;
    const QarZebPlainOperation* operation = nullptr; // null for a node that is always evaluated in full
    // The operands and the result. An assignment only reads its source, which is both operands.
    const QarZebFvar *first = nullptr, *second = nullptr, *result = nullptr;
    bool isBlock = false, isAssignment = false;
    QarZebInst::Kind resultKind = QarZebInst::Kind::Object; // of a computation
};

// A node of an expression tree as one step in a row of steps. A step whose operands are plain numbers reads and writes
// them in their places and then calls the next step. At any other one the row stops, and the node is evaluated in full.
// The result is the same.
class QarZebStep
{
  public:
    // The number that the last step has computed, and the place to which it was written. The next step takes it from
    // here, which is faster than reading that place.
    struct Computed {
        const double* place = nullptr;
        double number = 0;
    };
    // Does the step and those behind it, up to the first one that is to be evaluated in full, which it returns.
    using Way = QarZebStep* (*)(QarZebStep& step, Computed last, std::uint64_t places);

    // The way of an operation on one or two numbers. When it gives NaN, the node is evaluated in full.
    template <class Compute>
    static QarZebStep* ComputeAndGoOn(QarZebStep& step, Computed last, std::uint64_t places)
    {
        if (step.foundAt_ != places) [[unlikely]]
            return &step;
        const double b = step.b_ == last.place ? last.number : *step.b_;
        const double a = step.a_ == last.place ? last.number : *step.a_;
        const double number = Compute::Of(a, b);
        if (std::isnan(number) || !step.target_.Take(number)) [[unlikely]]
            return &step;
        return step.GoOn({&step.target_.Get()->Number(), number}, places);
    }

    // A rest, at which the steps stop: at the end of a row, and here and there in a long one, where the calls would
    // nest too deeply.
    QarZebStep() = default;
    explicit QarZebStep(const QarZebStepNode& node);

    bool IsRest() const { return !node_; }
    QarZebTerm& Node() const { return node_->term; }

    // Where the node has its number, if that is known.
    const QarZebInst* Result() const { return foundAt_ == QarZebValuePlaces::Version() ? target_.Get() : nullptr; }

    QarZebStep* Run() { return way_(*this, {}, QarZebValuePlaces::Version()); }
    // The same, where the numbers may have to be found first.
    QarZebStep* FindAndRun();

  private:
    static QarZebStep* Stop(QarZebStep& step, Computed, std::uint64_t) { return &step; }
    static QarZebStep* Skip(QarZebStep& step, Computed last, std::uint64_t places) { return step.GoOn(last, places); }
    QarZebStep* GoOn(Computed last, std::uint64_t places)
    {
        QarZebStep& next = this[1];
        return next.way_(next, last, places);
    }

    bool FindValues();
    bool GiveFirstValue() const;
    bool FitsTarget(const QarIZebParm& target, const QarZebInst& source) const;

    Way way_ = &Stop;
    // Where the numbers lie. That holds as long as this is the version of QarZebValuePlaces.
    std::uint64_t foundAt_ = 0;
    const double *a_ = nullptr, *b_ = nullptr;
    double constant_ = 0; // the operand that is one, so that it lies here
    QarZebNumberPlace target_;
    const QarZebStepNode* node_ = nullptr;
};

// An operation on the numbers of one or two operands; a single operand is passed twice. When it gives NaN, the node is
// evaluated in full. The result of an assignment goes to its first operand.
struct QarZebPlainOperation {
    // A lambda of one or two numbers.
    template <class Compute>
    requires std::is_empty_v<Compute>
    constexpr QarZebPlainOperation(Compute)
        : compute(&Call<Compute>::Of), way(&QarZebStep::ComputeAndGoOn<Call<Compute>>)
    {
    }

    double (*compute)(double first, double second);
    QarZebStep::Way way;

  private:
    template <class Compute>
    struct Call {
        static double Of(double first, [[maybe_unused]] double second)
        {
            if constexpr (std::is_invocable_v<Compute, double>)
                return Compute()(first);
            else
                return Compute()(first, second);
        }
    };
};

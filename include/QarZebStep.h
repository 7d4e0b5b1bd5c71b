#pragma once

#include "QarZebStepNode.h"

#include <cmath>
#include <type_traits>

// A node of an expression tree as one step in a row of steps. A step whose operands are plain numbers computes with
// them and then calls the next step. At any other one the row stops, and the node is evaluated in full. The result is
// the same.
class QarZebStep
{
  public:
    // The number that the last step has computed, and where it lies. The next step takes it from here, which is faster
    // than reading it there.
    struct Computed {
        const double* place = nullptr;
        double number = 0;
    };
    // Does the step and those behind it, up to the first one that can't compute, which it returns.
    using Way = QarZebStep* (*)(QarZebStep& step, Computed last);

    // The way of an operation on one or two numbers, which may write the result to the node, too. When it gives NaN,
    // the node is evaluated in full.
    template <class Compute, bool IsWritten>
    static QarZebStep* ComputeAndGoOn(QarZebStep& step, Computed last)
    {
        const double b = step.b_ == last.place ? last.number : *step.b_;
        const double a = step.a_ == last.place ? last.number : *step.a_;
        const double number = Compute::Of(a, b);
        if (std::isnan(number) || (IsWritten && !step.node_->Write(number))) [[unlikely]]
            return &step;
        step.number_ = number;
        return step.GoOn({&step.number_, number});
    }

    // A rest, at which the steps stop: at the end of a row, and here and there in a long one, where the calls would
    // nest too deeply.
    QarZebStep() = default;
    explicit QarZebStep(QarZebStepNode& node) : node_(&node) {}

    bool IsRest() const { return !node_; }
    QarZebStepNode& Node() const { return *node_; }
    double Number() const { return number_; }

    QarZebStep* Run() { return way_(*this, {}); }

    // Makes it compute, if the places of its numbers are known.
    void Prepare();
    bool IsPrepared() const { return way_ != &Stop; }
    // Leaves the results in the step, where those behind it read them, unless somebody else may look at the node.
    void KeepResults();
    // Gives the last one to the node, and from now on each further one.
    void ShowResults();
    // The same, but stops until it is prepared again.
    void Release();

  private:
    static QarZebStep* Stop(QarZebStep& step, Computed) { return &step; }
    static QarZebStep* Skip(QarZebStep& step, Computed last) { return step.GoOn(last); }

    QarZebStep* GoOn(Computed last)
    {
        QarZebStep& next = this[1];
        return next.way_(next, last);
    }
    static const double* PlaceOf(const QarZebFvar& operand, const QarZebInst& value);

    Way way_ = &Stop;
    const double *a_ = nullptr, *b_ = nullptr;
    double constant_ = 0; // the operand that is one
    double number_ = 0;   // the last result
    QarZebStepNode* node_ = nullptr;
};

// An operation on the numbers of one or two operands; a single operand is passed twice. When it gives NaN, the node is
// evaluated in full. The result of an assignment goes to its first operand.
struct QarZebPlainOperation {
    // A lambda of one or two numbers.
    template <class Compute>
    requires std::is_empty_v<Compute>
    constexpr QarZebPlainOperation(Compute)
        : compute(&Call<Compute>::Of),
          way(&QarZebStep::ComputeAndGoOn<Call<Compute>, false>),
          writingWay(&QarZebStep::ComputeAndGoOn<Call<Compute>, true>)
    {
    }

    double (*compute)(double first, double second);
    QarZebStep::Way way, writingWay;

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

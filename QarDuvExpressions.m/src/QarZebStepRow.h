#pragma once

#include "QarIZebEvalTerm.h"
#include "QarZebChanges.h"
#include "QarZebInst.h"
#include "QarZebValuePlaces.h"

#include <cmath>
#include <utility>
#include <vector>

class QarZebFctExpr;
class QarZebFvar;
class QarZebTerm;

// A tree as one row of steps, operands first, which runs without recursion. Steps on plain numbers compute them where
// they lie, as long as nobody watches; every other step, and each that meets anything but plain numbers, evaluates its
// node in full. The result is the same.
//
// A formula that does nothing but compute is a row of such steps alone. Once all have found their numbers, Compute runs
// it without looking at anything else.
class QarZebStepRow
{
  public:
    explicit QarZebStepRow(const QarZebFctExpr& root);

    // Evaluates a tree in the same way, but without a row: most trees are evaluated only once.
    static void RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context);

    // Whether the tree is still as it was listed.
    bool IsCurrent() { return checkedAt_ == QarZebChanges::OfAll() || IsStillCurrent(); }
    bool IsRunning() const { return running_ > 0; }
    void Run(const QarZebEvalContext* context);
    // A number that was computed just now, and where it lies. The next step has it before it got there.
    struct Computed {
        const QarZebInst* place = nullptr;
        double number = 0;
    };
    // Without place when a step asks for more than numbers. Nothing has happened then that matters; Run does all.
    Computed Compute(const QarZebEvalContext* context);

  private:
    bool IsStillCurrent();

    class Evaluation;

    class Step
    {
      public:
        explicit Step(QarZebTerm& term);

        QarZebTerm& Node() const { return *node_; }
        bool IsCurrent() const;
        // False when the node has to be evaluated in full. `last` is what the step before has computed.
        bool RunPlainly(Computed& last);
        // The same once the numbers are found.
        bool Compute(Computed& last)
        {
            const double b = b_ == last.place ? last.number : b_->Number(), a = a_ == b_ ? b : a_->Number();
            const double value = compute_(a, b);
            if (std::isnan(value) || held_->IsShared() || target_->WasListenedTo()) [[unlikely]]
                return false;
            place_->SetNumber(value);
            last = {place_, value};
            return true;
        }
        bool HasFound() const { return foundAt_ == QarZebValuePlaces::Version(); }
        bool Computes() const { return way_ == Computation; }

      private:
        enum Way : char { InFull, Computation, Assignment, BlockEnd };

        bool FindValues();
        bool FitsTarget(const QarIZebParm& target) const;
        bool GiveFirstValue() const;

        QarZebPlainOperation compute_ = nullptr;
        // Where the numbers lie, found at that version of the places.
        std::uint64_t foundAt_ = 0;
        const QarZebInst *a_ = nullptr, *b_ = nullptr;
        QarZebInst* place_ = nullptr;
        // That place and the parameter of the result, as who may be in other hands and who may have listeners.
        const QarBaseUnknown *held_ = nullptr, *target_ = nullptr;

        const QarZebFvar *first_ = nullptr, *second_ = nullptr, *result_ = nullptr;
        QarZebInst::Kind resultKind_ = QarZebInst::Kind::Object; // of a computation
        Way way_ = InFull;
        QarZebTerm* node_;
        std::pair<unsigned, unsigned> changes_; // of the node and its signature
    };

    std::vector<Step> steps_;
    std::uint64_t checkedAt_;
    int running_ = 0;
    bool onlyComputes_;
    std::uint64_t computesAt_ = 0; // version of the places at which all steps had found their numbers then
};

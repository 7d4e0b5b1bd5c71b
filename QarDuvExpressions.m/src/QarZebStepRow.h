#pragma once

#include "QarIZebEvalTerm.h"
#include "QarZebChangeTime.h"
#include "QarZebInst.h"

#include <vector>

class QarZebFctExpr;
class QarZebFvar;
class QarZebParm;
class QarZebTerm;

// A tree as one row of steps, operands first, which runs without recursion. Steps on plain numbers compute them where
// they lie, as long as nobody watches; every other step, and each that meets anything but plain numbers, evaluates its
// node in full. The result is the same.
class QarZebStepRow
{
  public:
    explicit QarZebStepRow(const QarZebFctExpr& root);

    // Evaluates a tree in the same way, but without a row: most trees are evaluated only once.
    static void RunWithoutRow(const QarZebFctExpr& root, const QarZebEvalContext* context);

    // Whether the tree is still as it was listed.
    bool IsCurrent() const { return checkedAt_ == QarZebChangeTime::Now(); }
    bool IsUnchanged() const;
    bool IsRunning() const { return running_ > 0; }
    void Run(const QarZebEvalContext* context);

  private:
    class Evaluation;

    struct Step {
        explicit Step(QarZebTerm& term);

        bool HasChangedSince(std::uint64_t time) const;
        bool RunPlainly();

        QarZebTerm* term;

      private:
        void FindValues();

        QarZebPlainOperation operation_ = nullptr; // null: only in full
        const QarZebFvar *first_ = nullptr, *second_ = nullptr, *result_ = nullptr;
        QarZebInst::Kind resultKind_ = QarZebInst::Kind::Object;

        // Where their values lie.
        std::uint64_t foundAt_ = 0;
        const QarZebInst *a_ = nullptr, *b_ = nullptr;
        QarZebInst* place_ = nullptr;
        QarZebParm* target_ = nullptr;
    };

    std::vector<Step> steps_;
    mutable std::uint64_t checkedAt_;
    int running_ = 0;
};

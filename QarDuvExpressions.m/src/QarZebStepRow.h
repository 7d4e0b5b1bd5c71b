#pragma once

#include "QarIZebEvalTerm.h"
#include "QarZebChanges.h"
#include "QarZebInst.h"

#include <utility>
#include <vector>

class QarZebFctExpr;
class QarZebFvar;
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
    bool IsCurrent() { return checkedAt_ == QarZebChanges::OfAll() || IsStillCurrent(); }
    bool IsRunning() const { return running_ > 0; }
    void Run(const QarZebEvalContext* context);

  private:
    bool IsStillCurrent();

    class Evaluation;

    class Step
    {
      public:
        explicit Step(QarZebTerm& term);

        QarZebTerm& Node() const { return *node_; }
        bool IsCurrent() const;
        // False when the node has to be evaluated in full.
        bool RunPlainly();

      private:
        bool FindValues();
        bool GiveFirstValue();

        QarZebTerm* node_;
        std::pair<unsigned, unsigned> changes_; // of the node and its signature
        QarZebPlainOperation operation_ = nullptr;
        const QarZebFvar *first_ = nullptr, *second_ = nullptr, *result_ = nullptr;
        QarZebInst::Kind resultKind_ = QarZebInst::Kind::Object;

        // Where their numbers lie, found at that version of the places.
        std::uint64_t foundAt_ = 0;
        const QarZebInst *a_ = nullptr, *b_ = nullptr;
        QarZebInst* place_ = nullptr;
        const QarBaseUnknown* target_ = nullptr; // the parameter of the result
    };

    std::vector<Step> steps_;
    std::uint64_t checkedAt_;
    int running_ = 0;
};

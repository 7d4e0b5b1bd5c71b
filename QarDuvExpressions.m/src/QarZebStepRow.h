#pragma once

#include "QarZebEvaluator.h"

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
    explicit QarZebStepRow(QarZebFctExpr& root);

    // Whether the tree is still as it was listed.
    bool IsCurrent() const;
    bool IsRunning() const { return running_ > 0; }
    void Run(const QarZebEvalContext* context);

  private:
    struct Step {
        QarZebTerm* term;
        QarZebPlainOperation operation = nullptr; // null: only in full
        const QarZebFvar *first = nullptr, *second = nullptr, *result = nullptr;
        QarZebInst::Kind resultKind = QarZebInst::Kind::Object;

        bool RunPlainly() const;
    };

    static Step StepOf(QarZebTerm& term);

    std::vector<Step> steps_;
    unsigned changes_; // of all trees, when it was listed
    int running_ = 0;
};

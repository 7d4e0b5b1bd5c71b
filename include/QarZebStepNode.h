#pragma once

#include "QarZebNumberPlace.h"
#include "QarZebValuePlaces.h"

class QarZebFvar;
class QarZebStep;
class QarZebTerm;
struct QarZebPlainOperation;

// What a node of an expression tree does with plain numbers, and where these lie. Evaluates the node by itself, and
// tells its step what that needs.
class QarZebStepNode
{
  public:
    explicit QarZebStepNode(QarZebTerm& term);

    QarZebTerm& Term() const { return *term_; }
    // Whether its operands do all.
    bool IsBlock() const { return isBlock_; }

    // Evaluates it, whose operands have their values. False when that has to be done in full.
    bool EvaluatePlainly();

    // Whether it has found plain numbers, which are where it has found them. If so, the rest tells of them.
    bool AreValuesKnown() const { return foundAt_ == QarZebValuePlaces::Version(); }
    const QarZebPlainOperation& Operation() const;
    const QarZebFvar& First() const { return *first_; }
    const QarZebFvar& Second() const { return *second_; }
    const QarZebInst& FirstValue() const { return *a_; }
    const QarZebInst& SecondValue() const { return *b_; }
    const QarZebFvar& Result() const { return *result_; }
    const QarZebInst& ResultValue() const { return *target_.Get(); }
    // False when others have the value of the result: then the parameter has to take the number itself.
    bool Write(double number) const { return target_.Take(number); }

    // Object when the node has no number itself, as an assignment.
    QarZebInst::Kind ResultKind() const { return isAssignment_ ? QarZebInst::Kind::Object : resultKind_; }
    // Whether it has a result that only the steps behind it read.
    bool HasHiddenResult() const;
    bool IsKeptIn(const QarZebStep& step) const;

  private:
    bool FindValues();
    bool GiveFirstValue() const;
    bool FitsTarget(const QarIZebParm& target) const;

    QarZebTerm* term_;
    const QarZebPlainOperation* operation_ = nullptr; // null for a node that is always evaluated in full
    // The operands and the result. An assignment only reads its source, which is both operands.
    const QarZebFvar *first_ = nullptr, *second_ = nullptr, *result_ = nullptr;
    bool isBlock_ = false, isAssignment_ = false;
    QarZebInst::Kind resultKind_ = QarZebInst::Kind::Object; // of a computation

    std::uint64_t foundAt_ = 0; // version of QarZebValuePlaces
    const QarZebInst *a_ = nullptr, *b_ = nullptr;
    QarZebNumberPlace target_;
};

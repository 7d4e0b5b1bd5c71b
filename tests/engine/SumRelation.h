#pragma once

#include "QarDocument.h"
#include "QarZebRelation.h"

#include <initializer_list>

// The smallest formula: its outputs are the sum of its inputs, lists among them with their items. Like others it
// computes nothing while the document of an input is closed.
class SumRelation : public QarZebRelation
{
    QAR_CLASS(SumRelation, QarZebRelation, QarIZebRelation, QarIRelationEvents, QarIJuxActivable, QarIParmRestore,
              QarIZebManageUndo, QarIDescendants, QarIParmPublisher, QarIParmValuator, QarIPublicationImpacts,
              QarIPublicationImpacts2)
  public:
    static constexpr const char* lateType = "TestSum";

    QarZeb::Boolean Evaluate() override;

    // Of all relations, since the last look.
    static int TakeEvaluations() { return std::exchange(evaluations_, 0); }

  protected:
    QarZeb::Boolean DoWeClone() const override { return QarZeb::True; }

  private:
    static inline int evaluations_ = 0;
};

// A parameter of the document's root, in metres.
QarIZebParm_var MakeLength(QarDocument& document, const char* name, double value);
// Not active yet. The late type may be one that the test adds, for a class derived from SumRelation.
QarIZebRelation_var MakeSum(QarDocument& document, const char* name, std::initializer_list<QarIZebParm_var> inputs,
                            const QarIZebParm_var& output, const char* lateType = SumRelation::lateType);
double ValueOf(const QarIZebParm_var& parameter);

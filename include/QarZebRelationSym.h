#pragma once

#include "QarZebRelation.h"

// Ties two parameters by a fixed law: its only output is its only input times a coefficient plus an offset, in storage
// units. It has no text that is parsed, so nothing but its two numbers can be changed.
class QarZebRelationSym : public QarZebRelation
{
    QAR_CLASS(QarZebRelationSym, QarZebRelation, QarIZebRelation, QarIDescendants, QarIJuxActivable, QarIParmPublisher,
              QarIParmRestore, QarIParmValuator, QarIZebManageUndo)
  public:
    // Active, unless something else drives the output or the law would close a loop: then the error manager hears of
    // it. Nobody holds the relation yet.
    static QarIZebRelation_var Create(const QarUnicodeString& name, const QarUnicodeString& comment,
                                      const QarUnicodeString& unused, const QarIZebParm_var& input,
                                      const QarIZebParm_var& output, double coefficient, double offset,
                                      const QarIContainer_var& container);

    // What the output is: "2*Width+3mm".
    QarUnicodeString Show() const override;
    QarZeb::Boolean Evaluate() override;

  protected:
    bool DrivesOutputs() const override { return Input() && Output(); }

  private:
    QarIZebParm_var Input() const;
    QarIZebParm_var Output() const;
};

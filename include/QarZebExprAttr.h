#pragma once

#include "QarZebFctExpr.h"

// The attribute of an object. Its value is a parameter that reads and writes the attribute when it is asked to.
class QarZebExprAttr : public QarZebFctExpr
{
    QAR_CLASS(QarZebExprAttr, QarZebFctExpr)
  public:
    explicit QarZebExprAttr(const QarIZebSignature_var& signature);

    void EvalItself(const QarZebEvalContext* context) override;

    // The attribute that the call sets. Null for none.
    static const QarZebExprAttr* WrittenBy(const QarZebFctExpr& call);

  protected:
    int ResultFlags() const override { return QarZebFvar::AttributeBound; }
};

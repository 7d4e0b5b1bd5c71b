#pragma once

#include "QarZebFctExpr.h"

// A block of statements with its local variables.
class QarZebClause : public QarZebFctExpr
{
    QAR_CLASS(QarZebClause, QarZebFctExpr)
  public:
    QarZebClause(const QarIZebSignature_var& signature, const QarIZebType_var& kind);

    bool IsBlock() const override { return true; }
    void Add(const QarIZebFvar_var& variable) override;
    void SetLocalVars(const QarListValQarBaseUnknown_var* variables) override;
    QarListValQarBaseUnknown_var* LocalVars() const override { return &locals_; }

  protected:
    QarZeb::Boolean IsaEllipse() const override { return QarZeb::True; }
    void ListOwnVariables(std::vector<QarZebFvar*>& variables) const override;

  private:
    mutable QarListValQarBaseUnknown_var locals_;
};

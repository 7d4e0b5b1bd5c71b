#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebFvar.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebSignature.h"
#include "QarIZebTerm.h"
#include "QarZebExprComponent.h"
#include "QarZebStream.h"

class QarZebFctExpr;
class QarZebFvar;

// Base of the nodes of an expression tree. The node factory makes them and the parser fills them; from then on a tree
// is only read and evaluated. A node holds its operands, never the node above it.
class QarZebTerm : public QarZebExprComponent, public virtual QarIZebTerm
{
    QAR_CLASS(QarZebTerm, QarZebExprComponent, QarIZebTerm)
  public:
    using QarZebExprComponent::QarZebExprComponent;

    QarUnicodeString Show() const override;
    QarIZebType_var Type() const override { return QarZebExprComponent::Type(); }
    QarUnicodeString Identify() const override { return QarZebExprComponent::Identify(); }
    QarZeb::Boolean IsRunnable() override { return QarZeb::True; }
    QarListValQarBaseUnknown_var* FormalVars() const override { return nullptr; }
    void Eval(const QarZebEvalContext*) override {}
    QarZeb::Boolean CheckMagnitude(const QarZebEvalContext*) override { return QarZeb::True; }
    QarIZebSignature_var Signature() const override { return NULL_var; }
    void SetPrototype(const QarIZebSignature_var& signature) override;
    QarListValQarBaseUnknown_var* Interface() const override { return nullptr; }
    void EvalSubTerm(int i, const QarZebEvalContext* context) override;
    void SetResult(const QarIZebInst_var& instance) override;
    QarListValQarBaseUnknown_var* SubExpressions() const override { return nullptr; }
    QarIZebTerm_var GetSubExpr(int i) const override;
    void AddSubExpr(const QarIZebTerm_var& term) override;
    void SetLocalVars(const QarListValQarBaseUnknown_var* variables) override;
    QarListValQarBaseUnknown_var* LocalVars() const override { return nullptr; }
    void SetLineno(int line) override { line_ = line; }
    int GetLineno() const final { return line_; }

    // Whether an error was told while the node was evaluated the last time. It says why there is no value, too.
    void SetHasToldError(bool hasTold) const { hasToldError_ = hasTold; }
    bool HasToldError() const { return hasToldError_; }

    QarZebTerm& Node() final { return *this; }

    // The node as a call or a variable; null when it is none.
    virtual QarZebFctExpr* AsCall() { return nullptr; }
    virtual QarZebFvar* AsVariable() { return nullptr; }
    // OutVar without a reference.
    virtual QarZebFvar& ResultVariable() const = 0;

    // The type of what the term gives. ReturnedArg tells more, in a new object.
    virtual const QarIZebType_var& ValueType() const = 0;

    // Computes the node from the values that its operands have now.
    virtual void EvalItself(const QarZebEvalContext*) {}

    // Whether the term may stand as the next operand.
    virtual QarZeb::Boolean Match(const QarIZebTerm_var& term) const = 0;

    // Interface without a new list: counts the operands' parameters, appends them, and reads number i alone, from 0.
    virtual int ParameterCount() const;
    virtual void ListParameters(QarListValQarBaseUnknown_var&) const {}
    virtual QarIZebParm_var Parameter(int i) const;

  private:
    int line_ = -1;
    mutable bool hasToldError_ = false;
};

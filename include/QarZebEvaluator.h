#pragma once

#include "QarCallbackManager.h"
#include "QarError.h"
#include "QarIZebEvalTerm.h"
#include "QarIZebEvaluator.h"
#include "QarIZebMKSUnit.h"
#include "QarZebEvalContext.h"
#include "QarZebInst.h"
#include "QarZebTerm.h"

class QarZebSignature;

// Base of what computes. Each signature holds an evaluator; a node is evaluated by the one of its signature, which
// reports the errors that arise there. While it evaluates a node, the operations of QarIZebEvaluator and
// QarIZebEvalTerm are about the operands of that node.
class QarZebEvaluator : public QarEventSubscriber, public virtual QarIZebEvaluator, public virtual QarIZebEvalTerm
{
    QAR_CLASS(QarZebEvaluator, QarEventSubscriber, QarIZebEvaluator, QarIZebEvalTerm)
  public:
    explicit QarZebEvaluator(const char* name = "QarZebDefaultEvaluator") : name_(name) {}

    QarUnicodeString GetFunctionTypeDef() const { return name_; }
    QarIZebEvaluator_var Self() const { return static_cast<const QarIZebEvaluator*>(this); }

    QarZeb::Boolean IsRunnable() override { return QarZeb::True; }
    void SelectLayer(int layer) override { Expr().SelectLayer(layer); }
    void RemoveLayer(int layer) override { Expr().RemoveLayer(layer); }
    void NewLayer() override { Expr().NewLayer(); }
    void DeleteLayers() override { Expr().DeleteLayers(); }
    int Layers() const override { return Expr().Layers(); }
    int CurrentLayer() const override { return Expr().CurrentLayer(); }
    int ParmNumber() const override { return Expr().ParameterCount(); }
    void Assign(int i, const QarIZebParm_var& parameter) override;
    void SetParameters(QarListValQarBaseUnknown_var* arguments) override;
    QarIZebParm_var GetParm(int i) const override { return Expr().Parameter(i); }
    QarIZebParm_var Result() const override { return Expr().GetSubExpr(0)->Result(); }
    void Push(const QarIZebParm_var& parameter) override;
    void Clear() override;
    void Evaluate(const QarZebEvalContext*) override {}
    QarZeb::Boolean CheckMagnitude(QarIZebMKSUnit_var&, const QarZebEvalContext*) override { return QarZeb::True; }
    void Do(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) const override {}

    void EvalSubTerm(int i, const QarZebEvalContext* context) override;
    int NbTerms() const override;
    void Eval(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMag(const QarIZebTerm_var& term, const QarZebEvalContext* context) override;

    // Unit check of one node; may give the result its unit.
    virtual QarZeb::Boolean DoCheckMagnitude(QarListValQarBaseUnknown_var*, const QarIZebParm_var&,
                                             const QarZebEvalContext*)
    {
        return QarZeb::True;
    }
    // Do for a call by that signature. No text or object counts as 0 where a number or a truth value is declared: that
    // is an error. What fails leaves the result alone; that of a node was cleared before.
    void DoFor(const QarZebSignature& signature, QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
               const QarZebEvalContext* context) const;

    // The node that is being evaluated.
    QarZebTerm& Node() const { return Expr(); }

    // Whether texts and objects may stand where numbers are declared.
    virtual bool TakesAnyValue() const { return false; }

  protected:
    // The same for derived classes to override: for a whole expression it is the root of the tree.
    virtual QarZebTerm& Expr() const;
    // Evaluates the node. Eval, which calls it, has set the current node and catches the errors.
    virtual void Run(QarZebFctExpr& node, const QarZebEvalContext* context);

  private:
    class CurrentTerm;

    const char* name_;           // a literal
    QarVar<QarZebTerm> current_; // null between evaluations
};

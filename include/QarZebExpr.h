#pragma once

#include "QarZebFvar.h"
#include "QarZebSignature.h"

#include <unordered_set>

// A node that applies a signature. It has a variable for its value, and knows the variables that occur in it.
class QarZebExpr : public QarZebTerm
{
    QAR_CLASS(QarZebExpr, QarZebTerm)
  public:
    QarZebExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind);

    QarIZebArg_var ReturnedArg() const override { return result_->ReturnedArg(); }
    QarIZebParm_var Result() const override { return result_->Result(); }
    QarIZebFvar_var OutVar() const override { return result_->OutVar(); }
    int Layers() const override { return result_->Layers(); }
    int CurrentLayer() const override { return result_->CurrentLayer(); }
    QarListValQarBaseUnknown_var* FormalVars() const override { return &variables_; }
    void AddVars(const QarIZebTerm_var& term) const override;
    void Add(const QarIZebFvar_var& variable) override;
    QarUnicodeString Content() const override { return result_->Content(); }
    void Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const override;
    QarIZebSignature_var Signature() const override { return signature_; }
    void SetPrototype(const QarIZebSignature_var& signature) override;
    QarListValQarBaseUnknown_var* Interface() const override;
    void SetResult(const QarIZebInst_var& instance) override;
    void Eval(const QarZebEvalContext* context) override { EvalItself(context); }
    void EvalItself(const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMagnitude(const QarZebEvalContext* context) override { return CheckItself(context); }

    // Whether only the value of an operand tells its unit. The node then checks its units each time it is evaluated.
    bool HasOpenUnits() const { return hasOpenUnits_; }
    // That check. Units that don't fit are an evaluation error.
    bool HasFittingUnits(const QarZebEvalContext* context);

    // Writes the node as source text, or, with values, what its operands hold now.
    virtual void GenExpr(QarZeb::Boolean withValues, QarZebStream& stream,
                         const QarIParmPublisher_var& publisher) const = 0;

    QarZebSignature* Prototype() const { return signature_; }
    QarZebFvar& ResultVariable() const { return *result_; }

  protected:
    // The unit check without that of the operands.
    virtual QarZeb::Boolean CheckItself(const QarZebEvalContext* context);
    // For each operand.
    void NoteUnitOf(QarIZebTerm& operand);
    bool Knows(const QarIZebFvar_var& variable) const;
    void ReplaceResult(const QarVar<QarZebFvar>& result) { result_ = result; }
    // Whether any number of operands may stand for the first argument.
    virtual QarZeb::Boolean IsaEllipse() const { return signature_->HasVariableArgNb(); }

  private:
    void EvalWatched(QarIZebEvalTerm& evaluator, const QarZebEvalContext* context);
    void RecordDetails() const;

    mutable QarListValQarBaseUnknown_var variables_;  // each once
    std::unordered_set<const QarBaseUnknown*> known_; // the same, once they are many
    QarVar<QarZebFvar> result_;
    QarVar<QarZebSignature> signature_;
    bool hasOpenUnits_ = false;
};

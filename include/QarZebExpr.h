#pragma once

#include "QarZebFvar.h"
#include "QarZebSignature.h"

#include <memory>
#include <unordered_set>

// A node that applies a signature. It has a variable for its value, and knows the variables that occur in it.
class QarZebExpr : public QarZebTerm
{
    QAR_CLASS(QarZebExpr, QarZebTerm)
  public:
    QarZebExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind);

    QarIZebArg_var ReturnedArg() const override { return ResultVariable().ReturnedArg(); }
    const QarIZebType_var& ValueType() const override { return ResultVariable().ValueType(); }
    QarIZebParm_var Result() const override { return ResultVariable().Result(); }
    QarIZebFvar_var OutVar() const override { return ResultVariable().OutVar(); }
    int Layers() const override { return ResultVariable().Layers(); }
    int CurrentLayer() const override { return ResultVariable().CurrentLayer(); }
    QarListValQarBaseUnknown_var* FormalVars() const override { return &Occurring().variables; }
    void AddVars(const QarIZebTerm_var& term) const override;
    void Add(const QarIZebFvar_var& variable) override;
    QarUnicodeString Content() const override { return ResultVariable().Content(); }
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
    // Whether only the run tells what the value measures.
    static bool IsMeasuredByRun(QarZebTerm& value);
    // That check. Units that don't fit are an evaluation error.
    bool HasFittingUnits(const QarZebEvalContext* context);

    // Writes the node as source text, or, with values, what its operands hold now.
    virtual void GenExpr(QarZeb::Boolean withValues, QarZebStream& stream,
                         const QarIParmPublisher_var& publisher) const = 0;

    QarZebSignature* Prototype() const { return signature_; }
    // Made when it is needed: blocks and procedures rarely have a value of their own.
    QarZebFvar& ResultVariable() const final
    {
        if (!result_) result_ = QarMake<QarZebFvar>(signature_->ReturnedArg(), ResultFlags());
        return *result_;
    }

  protected:
    // The unit check without that of the operands.
    virtual QarZeb::Boolean CheckItself(const QarZebEvalContext* context);
    // Called with each operand: if only the run tells its unit, that holds for this node, too.
    void NoteUnitOf(QarZebTerm& operand);
    // For operands that only the run finds.
    void LeaveUnitsOpen() { hasOpenUnits_ = true; }
    bool Knows(const QarIZebFvar_var& variable) const;
    // Flags of the variable for the value.
    virtual int ResultFlags() const { return QarZebFvar::Plain; }
    // Whether any number of operands may stand for the first argument.
    virtual QarZeb::Boolean IsaEllipse() const { return signature_->HasVariableArgNb(); }

  private:
    // Few nodes are asked for these.
    struct Occurrences {
        QarListValQarBaseUnknown_var variables;                                // each once
        std::unique_ptr<std::unordered_set<const QarBaseUnknown*>> identities; // of all, once they are many
    };

    Occurrences& Occurring() const
    {
        if (!occurrences_) occurrences_ = std::make_unique<Occurrences>();
        return *occurrences_;
    }
    void EvalWatched(QarIZebEvalTerm& evaluator, const QarZebEvalContext* context);
    void RecordDetails() const;

    bool hasOpenUnits_ = false;
    mutable std::unique_ptr<Occurrences> occurrences_;
    mutable QarVar<QarZebFvar> result_;
    QarVar<QarZebSignature> signature_;
};

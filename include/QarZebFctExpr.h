#pragma once

#include "QarZebExpr.h"

#include <array>
#include <initializer_list>
#include <memory>
#include <string_view>

class QarZebStepRow;

// Applies a function, method, operator or connective to its operands, which are evaluated first, in order.
class QarZebFctExpr : public QarZebExpr
{
    QAR_CLASS(QarZebFctExpr, QarZebExpr)
  public:
    // spread not 0: the last operand is a list whose items are operands of their own.
    QarZebFctExpr(const QarIZebSignature_var& signature, const QarIZebType_var& kind, int spread);
    ~QarZebFctExpr() override;

    QarZebFctExpr* AsCall() final { return this; }

    QarListValQarBaseUnknown_var* FormalVars() const override;
    void AddVars(const QarIZebTerm_var& target) const override;
    void Add(const QarIZebFvar_var& variable) override;
    QarListValQarBaseUnknown_var* SubExpressions() const override { return &operands_; }
    QarIZebTerm_var GetSubExpr(int i) const override;
    // A constant that the node would write is refused: the error manager gets a QarZebConstantModified.
    void AddSubExpr(const QarIZebTerm_var& term) override;
    QarZeb::Boolean Match(const QarIZebTerm_var& term) const override;
    void ListParameters(QarListValQarBaseUnknown_var& parameters) const override;
    QarIZebParm_var Parameter(int i) const override;

    QarZeb::Boolean IsRunnable() override;
    QarIZebArg::Mode CheckMode(const QarIZebFvar_var& variable, QarIZebArg::Mode mode) const override;
    void Eval(const QarZebEvalContext* context) override;
    // Null until it has been evaluated twice, and after a change.
    QarZebStepRow* Steps() const;
    void EvalSubTerm(int i, const QarZebEvalContext* context) override;
    QarZeb::Boolean CheckMagnitude(const QarZebEvalContext* context) override;
    // Gives the value the unit that only the unit check tells. A text can run before its check. Errors are forgotten.
    void FindUnit();
    void GenExpr(QarZeb::Boolean withValues, QarZebStream& stream,
                 const QarIParmPublisher_var& publisher) const override;

    void NewLayer() override;
    void DeleteLayers() override;
    void RemoveLayer(int layer) override;
    void SelectLayer(int layer) override;

    void SetPrototype(const QarIZebSignature_var& signature) override;
    // Called when a row of steps takes the node in. From then on, another signature or more operands outdate all rows.
    void EnterRow();

    // Whether the operands have their values before the node is evaluated itself.
    virtual bool EvaluatesOperands() const { return true; }
    // Whether the operands are statements, which are all that it does.
    virtual bool IsBlock() const { return false; }
    bool IsSpread() const { return spread_ != 0; }
    // Operand i, from 0, without a handle.
    QarZebTerm& Operand(int i) const
    {
        const bool isAtHand = i >= 0 && i < static_cast<int>(firstOperands_.size()) && firstOperands_[i];
        return isAtHand ? *firstOperands_[i] : GetSubExpr(i)->Node();
    }
    // How the node uses operand i, from 0, by its signature.
    QarIZebArg::Mode OperandMode(int i) const;
    // Whether operand i, from 0, is put into a list.
    bool IsItem(int i) const;
    // Whether the value measures what the operands do, as that of a sum.
    bool KeepsUnit() const;
    // Whether it is a number without decimals, whatever they are.
    bool GivesWholeNumber() const;

  protected:
    // The variables that hold values for this node alone.
    virtual void ListOwnVariables(std::vector<QarZebFvar*>& variables) const;

  private:
    void EvalAnew(const QarZebEvalContext* context);
    void NoteEditedList() const;
    void CollectVariables() const;
    void UpdateWhatIsRead() const;
    void GenSubExpr(QarZeb::Boolean withValues, int i, QarZebStream& stream,
                    const QarIParmPublisher_var& publisher) const;
    void GenOperands(int first, const QarUnicodeString& separator, QarZeb::Boolean withValues, QarZebStream& stream,
                     const QarIParmPublisher_var& publisher) const;
    // In brackets where the source had them.
    void GenOperand(bool withValues, int i, QarZebStream& stream, const QarIParmPublisher_var& publisher) const;
    void GenOperator(bool withValues, QarZebStream& stream, const QarIParmPublisher_var& publisher) const;
    std::vector<QarZebFvar*> VariablesOfTree() const;

    mutable QarListValQarBaseUnknown_var operands_;
    std::array<QarZebTerm*, 3> firstOperands_{}; // the same; few nodes have more
    mutable int collected_ = 0;                  // number of operands whose variables the node knows
    int spread_;
    QarZebChanges changes_;
    bool wasEvaluated_ = false;
    std::unique_ptr<QarZebStepRow> steps_;
};

// Whether it calls something with one of these names.
bool QarZebIsCallOf(const QarZebFctExpr& call, std::initializer_list<std::string_view> names);

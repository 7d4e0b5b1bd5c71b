#pragma once

#include "QarIZebMKSUnit.h"
#include "QarZebFctExpr.h"
#include "QarZebRaiseExc.h"

class QarZebStep;

// The root of an expression that runs as a function: a formula, rule or check. It joins the signature, a variable for
// each argument and the body, whose value is the value of the expression.
class QarZebProc final : public QarZebExpr
{
    QAR_CLASS(QarZebProc, QarZebExpr)
  public:
    // Without body, the variables of the arguments are made at once, and the parser adds the body later.
    QarZebProc(const QarIZebSignature_var& signature, const QarIZebTerm_var& body, const QarIZebType_var& kind);

    QarListValQarBaseUnknown_var* SubExpressions() const override { return &bodyList_; }
    // The body, whatever i.
    QarIZebTerm_var GetSubExpr(int) const override { return static_cast<QarIZebTerm*>(body_); }
    void AddSubExpr(const QarIZebTerm_var& body) override;
    QarZeb::Boolean Match(const QarIZebTerm_var&) const override { return QarZeb::True; }
    int ParameterCount() const override { return FormalVars()->Size(); }
    void ListParameters(QarListValQarBaseUnknown_var& parameters) const override;
    QarIZebParm_var Parameter(int i) const override;

    QarIZebArg::Mode CheckMode(const QarIZebFvar_var& variable, QarIZebArg::Mode mode) const override;
    void EvalItself(const QarZebEvalContext* context) override { Run(context); }
    // The steps of the body, if they are all that an evaluation needs; else null.
    QarZebStepRow* Steps() const { return call_ && !HasOpenUnits() ? call_->Steps() : nullptr; }
    // Evaluates the body, and gives the parameter that has its value. If `next` is given, the steps before it have been
    // done.
    QarIZebParm& Run(const QarZebEvalContext* context, QarZebStep* next = nullptr);
    QarZeb::Boolean CheckMagnitude(const QarZebEvalContext* context) override;
    // Whether the value has that unit. If not, that is reported.
    bool GivesUnit(const QarIZebMKSUnit_var& expected, const QarZebEvalContext* context) const;
    void GenExpr(QarZeb::Boolean withValues, QarZebStream& stream,
                 const QarIParmPublisher_var& publisher) const override;

    // Raises without one.
    QarZebTerm& Body() const
    {
        if (!body_) QarZebRaiseExc::RaiseNullPtrAccess();
        return *body_;
    }

    // The text of the body, with "#1_" and so on for the names of its arguments.
    const QarUnicodeString& GetText() const { return text_; }
    void SetText(const QarUnicodeString& text) { text_ = text; }

    void NewLayer() override;
    void DeleteLayers() override;
    void RemoveLayer(int layer) override;
    void SelectLayer(int layer) override;

  protected:
    QarZeb::Boolean CheckItself(const QarZebEvalContext* context) override;

  private:
    void SetBody(const QarIZebTerm_var& body);
    template <class Operation>
    void ForEachLayered(const Operation& operation);

    QarUnicodeString text_;
    QarZebTerm* body_ = nullptr;
    QarZebFctExpr* call_ = nullptr;                 // the body, if it is one
    mutable QarListValQarBaseUnknown_var bodyList_; // holds the body alone
};

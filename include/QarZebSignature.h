#pragma once

#include "QarIZebArg.h"
#include "QarIZebEvalTerm.h"
#include "QarIZebEvaluator.h"
#include "QarIZebFunction.h"
#include "QarIZebSignature.h"
#include "QarZebChanges.h"
#include "QarZebExprComponent.h"
#include "QarZebTrait.h"

// Describes one callable thing of the language: a function, method, operator, control form or attribute access. It owns
// its arguments and holds the evaluator that runs it. Filled by its factory before it is published.
class QarZebSignature : public QarZebExprComponent, public virtual QarIZebSignature, public virtual QarIZebFunction
{
    QAR_CLASS(QarZebSignature, QarZebExprComponent, QarIZebSignature, QarIZebFunction)
  public:
    // `kind` is a kind of SignatureType. The evaluator may be attached later.
    QarZebSignature(const QarIZebType_var& kind, const QarUnicodeString& name, const QarIZebEvaluator_var& evaluator);

    QarUnicodeString Name() const override { return QarZebExprComponent::Name(); }
    void Rename(const QarUnicodeString& name) override { QarZebExprComponent::Rename(name); }

    // The text of the signature with the names of types that users see; InternalShow gives their own names, by which
    // events are stored and compared: "Instantiation (feature: Feature): VoidType".
    QarUnicodeString Show() const override { return ShowIt(false, true); }
    QarUnicodeString InternalShow() const { return ShowIt(false, false); }
    QarUnicodeString ShowIt(QarZeb::Boolean identify, QarZeb::Boolean display) const;
    // How a call is written, for messages: "a.Search(String, index: Integer)", where `a` stands for the object.
    QarUnicodeString ShowCall() const;
    // The arguments as editors show them: "x : Real, y : Out Length". E_FAIL without result type.
    HRESULT DisplayForSignatureEditors(QarUnicodeString& text) const;

    void SetFamily(const QarUnicodeString&) override {}
    QarUnicodeString Family() const override { return QarUnicodeString(); }
    Mode Notation() const override { return notation_; }
    void SetNotation(Mode notation, QarZebPrinterFunction printer) override;
    QarZebPrinterFunction ShowExprFct() const { return printer_; }

    int PrototypeSize() const override { return arguments_.Size(); }
    QarListValQarBaseUnknown_var* Prototype() const override { return &arguments_; }
    QarZeb::Boolean IsUnary() const { return arguments_.Size() == 1; }
    void AddArgument(const QarIZebArg_var& argument) override;
    void SetPrototype(const QarListValQarBaseUnknown_var* arguments) override;
    QarIZebArg_var ReturnedArg() const override;
    void SetReturnedArg(const QarIZebArg_var& argument) override;

    QarZeb::Boolean HasVariableArgNb() const override { return variableArguments_; }
    void SetVariableArgNb(const QarZeb::Boolean& variable) override { variableArguments_ = variable; }
    // A rank that no argument has is ignored.
    void SetRankOfOptionalArguments(int rank) override;
    int RankOfOptionalArguments() const override { return optionalRank_; }
    QarZeb::Boolean IsUserVisible() const override { return userVisible_; }
    void SetUserVisibility(const QarZeb::Boolean& visible) override { userVisible_ = visible; }
    unsigned int GetInformation() const override { return information_; }
    void SetInformation(unsigned int information) override { information_ = information; }

    // In which editors the callable is offered. Whatever has an out argument is offered only where values are set.
    unsigned short GetAllowedEditionContext() const override { return editionContext_; }
    void SetAllowedEditionContext(unsigned short mask) override;
    void SetFunctionQuality(unsigned short quality) override;

    // Whether it has one of these.
    bool Has(int traits) const { return (traits_ & traits) != 0; }
    void SetTraits(int traits) { traits_ = traits; }

    QarIZebEvaluator_var Evaluator() const { return evaluator_; }
    // The same as nodes see it.
    const QarIZebEvalTerm_var& NodeEvaluator() const { return nodeEvaluator_; }
    void SetEvaluator(const QarIZebEvaluator_var& evaluator);
    // Called when a row of steps is made with the signature. From then on, another evaluator outdates all rows.
    void EnterRow() { changes_.EnterRow(); }

    QarIZebSignature_var GetDescription() override { return this; }
    QarZeb::Boolean IsRunnable() override;
    void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
             const QarZebEvalContext* context) const override;

  private:
    QarUnicodeString ShowArguments(int first, bool identify, bool display) const;
    void NoteOutArgument(const QarIZebArg_var& argument);

    mutable QarListValQarBaseUnknown_var arguments_;
    mutable QarIZebArg_var returned_; // null: nothing, until somebody asks
    QarIZebEvaluator_var evaluator_;
    QarIZebEvalTerm_var nodeEvaluator_;
    QarZebPrinterFunction printer_ = nullptr;
    Mode notation_ = MethodMode;
    unsigned int information_ = QarZebSigInfoInternal;
    int optionalRank_ = 0;
    QarZebChanges changes_;
    unsigned short editionContext_ = 0xDF;
    bool variableArguments_ = false;
    bool userVisible_ = true;
    int traits_ = QarZebTrait::NoFlag;
};

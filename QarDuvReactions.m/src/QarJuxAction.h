#pragma once

#include "QarIJuxAction.h"
#include "QarIZebFunction.h"
#include "QarZebRelationPgFeat.h"

// A program with arguments, which runs when it is called and never by itself: an update of the document leaves it
// alone, and it drives no parameter. Its text names arguments and parameters of the document; each call gives values
// for the arguments. Base of actions, and of methods that are made as relations.
class QarJuxAction : public QarZebRelationPgFeat, public virtual QarIJuxAction, public virtual QarIZebFunction
{
    QAR_CLASS(QarJuxAction, QarZebRelationPgFeat, QarIJuxAction, QarIZebRelationInternal)
  public:
    const QarZebRelationKind& Kind() const override { return QarZebRelationKind::Of(QarZebContext::ActionType); }
    void ChangeComponentState(int from, int to) override;

    bool IsCalled() const override { return true; }
    // False for what the action itself changes: that is no reason to call it again.
    bool DoCallersRead(const QarBaseUnknown_var& input) const override;

    // The declared arguments. Null without a declaration that can be read; then it never runs.
    QarIZebSignature_var GetDescription() override;
    // Their declaration, as it is stored: "(x : #In Length) : VoidType".
    QarUnicodeString GetSignature() const;
    // Nothing changes when one of the texts doesn't parse; the error manager has heard why.
    int ModifyAction(QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& signature,
                     const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                     const QarZeb::Boolean& named) override;

    QarZeb::Boolean IsRunnable() override { return CanBeEvaluated(); }
    // Nothing runs when the text uses an argument without value; what is given beyond the arguments doesn't matter. The
    // errors of a call name the action, and go to whoever called it. The caller is null where no text calls it.
    void Run(QarListValQarBaseUnknown_var* values, const QarIZebParm_var& unused,
             const QarZebEvalContext* caller) const override;

    QarZeb::Boolean Evaluate() override { return QarZeb::True; }
    void Activate() override {}
    void Desactivate() override {}
    QarZeb::Boolean IsActivated() const override { return QarZeb::False; }
    HRESULT IsActivated(int& active) override;
    QarIZebParm_var ActivityFacet() const override { return NULL_var; }
    HRESULT ActivityFacet(QarIZebParm_var& activity) override;
    int CanBeIntegratedToUpdate() override { return 0; }

  protected:
    std::unique_ptr<QarZebMajordomeParm> MakeMajordome(const QarListValQarBaseUnknown_var* candidates,
                                                       const QarZeb::Boolean& named,
                                                       const QarIParmPublisher_var& publisher,
                                                       const QarListValQarBaseUnknown_var& others) const override;
    QarUnicodeString NameOfCallArgument(const QarIZebArg_var& argument) const override;
    QarListValQarUnicodeString NamesOfCallArguments() const override;
    bool IsDeclaredAnew() const override { return isDeclaredAnew_; }

  private:
    const QarIZebSignature_var& Description() const;
    // Puts the values of a call in the places of the arguments. False, and an error, when one is missing or has another
    // type.
    bool FillIn(const QarListValQarBaseUnknown_var& values, QarListValQarBaseUnknown_var& arguments,
                const QarZebEvalContext* caller) const;
    void Refuse(const QarUnicodeString& cause, const QarZebEvalContext* caller) const;
    void RunWith(QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext* caller);
    void UpdateInputs(const QarListValQarBaseUnknown_var& values) const;

    mutable QarUnicodeString declaration_; // that was read last
    mutable QarIZebSignature_var description_;
    bool isDeclaredAnew_ = false;
};

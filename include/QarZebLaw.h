#pragma once

#include "QarCompositeLaw.h"
#include "QarGeoFactory.h"
#include "QarIZebFunction.h"
#include "QarIZebLaw.h"
#include "QarZebRelationPgFeat.h"

#include <set>

// A rule that defines a function of one variable, from 0 to 1. Its formal parameters stand for the variable and the
// result. They are parameters like others, and the law computes the one from the other like every rule. A call of the
// function puts other parameters in their places, and leaves the law and its own parameters as they are.
class QarZebLaw : public QarZebRelationPgFeat, public virtual QarIZebLaw, public virtual QarIZebFunction
{
    QAR_CLASS(QarZebLaw, QarZebRelationPgFeat, QarIZebLaw, QarIZebFunction)
  public:
    const QarZebRelationKind& Kind() const override { return QarZebRelationKind::Of(QarZebContext::LawType); }
    void ChangeComponentState(int from, int to) override;
    // What replaces a formal parameter becomes formal itself.
    void Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement) override;

    // What the law holds is its own.
    unsigned char AllowUserAppend() const override { return 0; }
    void GetDirectChildren(const char*, QarListValQarISpecObject_var&) override {}
    void GetAllChildren(const char*, QarListValQarISpecObject_var&) override {}

    bool IsCalled() const override { return true; }
    bool DoCallersRead(const QarBaseUnknown_var& input) const override;

    // The function

    QarIZebFunction_var GetFunction() override { return this; }
    // The formal parameters that the text uses.
    QarIZebSignature_var GetDescription() override;
    QarZeb::Boolean IsRunnable() override { return CanBeEvaluated(); }
    // With the variable and the parameter for the result; without arguments, with its own.
    void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& unused,
             const QarZebEvalContext* context) const override;

    QarListValQarBaseUnknown_var* GetFormalParameters() override;
    void AddFormalParameter(const QarIZebParm_var& parameter) override;
    // Also deletes the parameter if it belongs to the law and the text doesn't use it.
    void RemoveFormalParameter(const QarIZebParm_var& parameter) override;
    // Null: none.
    void ChangeFormalParameters(const QarListValQarBaseUnknown_var* parameters);

    // For the geometric modeler

    void GetDomain(double& start, double& end) override;
    QarCompositeLaw* ComputesCompositeLaw() override;
    // It is made anew when it is asked for again.
    void DropCompositeLaw();

  protected:
    void ExpressionHasChanged() override;
    void ForgetWhatItGave() override { DropCompositeLaw(); }

  private:
    // Whether the law can't run because something else computes a parameter that it sets, or because it closes a loop.
    // Raises that as an error of the context.
    bool IsRefused(const QarZebEvalContext* context);
    bool SetsOnlyItsResult() const;
    bool HasFormalVariableAndResult() const;
    // The place among the formal parameters; 0 for none.
    int LocateFormal(const QarBaseUnknown_var& parameter) const;
    void FormalParametersHaveChanged(const char* label);
    // The ends of the domain, and the points at which the laws that it reads may break.
    std::set<double> BreakPoints() const;

    QarVar<QarCompositeLaw> compositeLaw_;
    QarGeoFactory_var factory_; // that has made the composite law
    bool isBeingComputed_ = false;
};

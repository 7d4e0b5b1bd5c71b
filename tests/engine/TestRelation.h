#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebEvaluator.h"
#include "QarIZebExpression.h"
#include "QarIZebParm.h"
#include "QarIZebRelationExp.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"
#include "QarZebEvalContextSimple.h"

// A relation as an evaluation sees it: a name, a kind, and whether it wants to hear of errors.
class TestRelation : public virtual QarIZebRelationExp
{
    QAR_CLASS(TestRelation, QarBaseUnknown, QarIZebRelationExp)
  public:
    explicit TestRelation(const char* name, const QarIZebType_var& type = NULL_var) : name_(name), type_(type) {}

    QarUnicodeString Name() const override { return name_; }
    QarIZebType_var Type() const override { return type_; }
    void CatchEvaluationError(int on) override { catches_ = on; }
    int IsEvaluationErrorCatched() override { return catches_; }

    void Rename(const QarUnicodeString& name) override { name_ = name; }
    QarUnicodeString Show() const override { return name_; }
    QarUnicodeString Comment() const override { return {}; }
    void SetComment(const QarUnicodeString&) override {}
    UserAccessMode UserAccess() const override { return AccessFull; }
    void SetUserAccess(UserAccessMode) override {}
    void ClearParameters() override {}
    void Add(const QarIZebParm_var&, QarIZebArg::Mode) override {}
    void Suppress(const QarIZebParm_var&) override {}
    void Replace(const QarIZebParm_var&, const QarIZebParm_var&) override {}
    QarListValQarBaseUnknown_var* Parameters() const override { return &none_; }
    QarListValQarBaseUnknown_var* OutParameters() const override { return &none_; }
    QarListValQarBaseUnknown_var* InParameters() const override { return &none_; }
    QarZeb::Boolean IsSynchronous() override { return QarZeb::True; }
    void SetSynchronous(const QarZeb::Boolean&) override {}
    QarZeb::Boolean CanBeEvaluated() override { return QarZeb::True; }
    QarZeb::Boolean Evaluate() override { return QarZeb::True; }
    QarZeb::Boolean IsUpdated() override { return QarZeb::True; }
    void SetNotUpdated(const QarIZebParm_var&) override {}
    QarListValQarBaseUnknown_var* ModifiedParms() const override { return &none_; }
    void Activate() override {}
    void Desactivate() override {}
    QarZeb::Boolean IsActivated() const override { return QarZeb::True; }
    QarIZebParm_var ActivityFacet() const override { return NULL_var; }
    QarIParmPublisher_var Root() override { return NULL_var; }
    QarZeb::Boolean IsHidden() const override { return QarZeb::False; }
    void SetHidden(const QarZeb::Boolean&) override {}
    QarZeb::Boolean IsBroken() const override { return QarZeb::False; }
    QarZeb::Boolean IsConst() const override { return QarZeb::False; }
    void SetConst(const QarZeb::Boolean&) override {}
    void ForceTechnoEvaluation() override {}
    int HasTechnoInside() override { return 0; }
    QarListValQarBaseUnknown_var* ParametersAndPubs() const override { return &none_; }
    QarListValQarBaseUnknown_var* OutParametersAndPubs() const override { return &none_; }
    QarListValQarBaseUnknown_var* InParametersAndPubs() const override { return &none_; }
    HRESULT IntegrateToUpdateProcess(int) override { return E_FAIL; }
    int IsIntegratedToUpdateProcess() override { return 0; }
    QarZeb::Boolean Modify(QarListValQarBaseUnknown_var*, const QarUnicodeString&, const QarIParmPublisher_var&,
                           const QarZeb::Boolean&) override
    {
        return QarZeb::False;
    }
    QarUnicodeString Body(const QarZeb::Boolean&, const QarIParmPublisher_var&) override { return {}; }
    void Update(const QarIZebExpression_var&, QarListValQarBaseUnknown_var*, QarZeb::Boolean) override {}
    QarIZebSignature_var Signature() override { return NULL_var; }
    QarIZebExpression_var Expression() const override { return NULL_var; }
    QarZeb::Boolean CheckMagnitude() override { return QarZeb::True; }
    HRESULT IntegrateToUpdate(int) override { return E_FAIL; }
    int IsIntegratedToUpdate() override { return 0; }

  private:
    QarUnicodeString name_;
    QarIZebType_var type_;
    int catches_ = 1;
    mutable QarListValQarBaseUnknown_var none_;
};

// The context of a relation's evaluation.
class TestRelationContext : public QarZebEvalContextSimple
{
  public:
    explicit TestRelationContext(const QarIZebRelation_var& relation)
        : QarZebEvalContextSimple(SourceExpression), relation_(relation)
    {
    }
    QarIZebRelation_var Relation() const override { return relation_; }

  private:
    QarIZebRelation_var relation_;
};

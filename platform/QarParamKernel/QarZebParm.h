#pragma once

#include "QarZebParmBase.h"

// A volatile parameter: lives as long as a handle holds it, in no document. Base of the engine's lists and attribute
// parameters, which override how it is read and written.
class QarZebParm : public QarZebParmBase
{
    QAR_CLASS(QarZebParm, QarZebParmBase)
  public:
    // Unset with a null value. Always writable: the flags do nothing.
    QarZebParm(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean, const QarIZebInst_var& value,
               QarZeb::Boolean);
    // Of the value's type.
    QarZebParm(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean);
    // All but the listeners and what drives it.
    QarZebParm(const QarZebParm& other);
    QarZebParm& operator=(const QarZebParm& other);
    ~QarZebParm() override;

    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarZeb::Boolean IsNamed() const override;
    QarUnicodeString Pathname(const QarIParmPublisher_var&, QarUnicodeString* = nullptr) const override
    {
        return Name();
    }
    QarUnicodeString RelativeName(const QarIParmPublisher_var&) const override { return Name(); }
    QarUnicodeString InternalRole() const override { return role_; }
    void SetInternalRole(const QarUnicodeString& role) override;
    void SetFamily(const QarUnicodeString& family) override;
    QarUnicodeString Family() const override;

    QarZeb::Boolean IsConst() const override { return constant_; }
    void SetConst(QarZeb::Boolean constant) override { constant_ = constant; }
    UserAccessMode UserAccess() const override { return access_; }
    void SetUserAccess(UserAccessMode mode) override;
    QarZeb::Boolean IsHidden() const override { return hidden_; }
    void SetHidden(const QarZeb::Boolean& hidden) override { hidden_ = hidden; }
    int Visibility() const override;
    void SetVisibility(int visibility) override;

    void SetMinimumTolerance(double tolerance) override;
    void SetMaximumTolerance(double tolerance) override;
    double GetMinimumTolerance() const override;
    double GetMaximumTolerance() const override;
    int Exist() const override;

    QarIParmValuator_var Relation() const override;
    void SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean strong) override;
    // Those of the stored parameter that it stands for, if any.
    QarListValQarBaseUnknown_var* ImpactedRelations(int flag) const override;

    QarIZebMKSUnit_var GetMKS() const override;
    void ChangeComponentState(int from, int to) override;

  private:
    // What few parameters have.
    struct Details;

    Details& MakeDetails();

    QarUnicodeString role_;
    std::unique_ptr<Details> details_;
    UserAccessMode access_ = ParmNormal;
    bool constant_ = false, hidden_ = false, startsWithoutUnit_ = false;
};

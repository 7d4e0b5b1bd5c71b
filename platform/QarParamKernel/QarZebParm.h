#pragma once

#include "QarIParmAsStored.h"
#include "QarIParmEvents.h"
#include "QarIParmTolerance.h"
#include "QarIValue.h"
#include "QarIZebMKS.h"
#include "QarIZebParm.h"
#include "QarZebInst.h"

#include <memory>

// A volatile parameter: lives as long as a handle holds it, in no document. Base of the engine's lists and attribute
// parameters, which override how it is read and written.
class QarZebParm : public virtual QarIZebParm,
                   public virtual QarIValue,
                   public virtual QarIZebMKS,
                   public virtual QarIParmEvents,
                   public virtual QarIParmAsStored,
                   public virtual QarIParmTolerance
{
    QAR_CLASS(QarZebParm, QarBaseUnknown, QarIZebParm, QarIValue, QarIZebMKS, QarIParmEvents, QarIParmAsStored,
              QarIParmTolerance)
  public:
    using QarIZebParm::Valuate;

    // Unset with a null value. Always writable: the flags do nothing.
    QarZebParm(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean, const QarIZebInst_var& value,
               QarZeb::Boolean);
    // Of the value's type.
    QarZebParm(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean);
    // All but the listeners and what drives it.
    QarZebParm(const QarZebParm& other);
    QarZebParm& operator=(const QarZebParm& other);
    ~QarZebParm() override;

    QarZeb::Boolean IsSet() const override;
    QarIZebInst_var Value() const override { return static_cast<QarIZebInst*>(value_); }
    void Unset() override;
    void Valuate(const QarZeb::Boolean& value) override;
    void Valuate(const QarUnicodeString& value) override;
    void Valuate(const int& value) override;
    void Valuate(const double& value) override;
    void Valuate(const QarIZebInst_var& value) override;
    void ValuateObject(const QarBaseUnknown_var& object) override;
    QarUnicodeString Content() const override;
    void ValuateStored(double value) override;
    QarIZebType_var Type() const override { return type_; }
    QarUnicodeString Show() const override;
    const QarZebInst* PlainValue() const override { return value_; }
    QarZebInst* PlaceForNumber() override;

    double ValueStored() const override;
    QarUnicodeString ShowReal(const QarIZebUnit_var& unit) const override;

    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarZeb::Boolean IsNamed() const override;
    QarUnicodeString Pathname(const QarIParmPublisher_var&, QarUnicodeString* = nullptr) const override
    {
        return Name();
    }
    QarUnicodeString RelativeName(const QarIParmPublisher_var&) const override { return Name(); }
    QarUnicodeString Role(const QarIParmPublisher_var& publisher) const override;
    QarUnicodeString InternalRole() const override { return role_; }
    void SetInternalRole(const QarUnicodeString& role) override { role_ = role; }
    void SetFamily(const QarUnicodeString& family) override;
    QarUnicodeString Family() const override;

    QarZeb::Boolean IsReadOnly() const override;
    void SetReadOnly(QarZeb::Boolean flag) override { SetUserAccess(flag ? ParmRead : ParmNormal); }
    QarZeb::Boolean IsConst() const override { return constant_; }
    void SetConst(QarZeb::Boolean constant) override { constant_ = constant; }
    UserAccessMode UserAccess() const override { return access_; }
    void SetUserAccess(UserAccessMode mode) override { access_ = mode; }
    QarZeb::Boolean IsHidden() const override { return hidden_; }
    void SetHidden(const QarZeb::Boolean& hidden) override { hidden_ = hidden; }
    int Visibility() const override;
    void SetVisibility(int visibility) override;

    QarIParmManipulator_var CreateManipulator() override;
    void SetManipulator(const QarIParmManipulator_var&) override {} // each one is made when asked for
    QarIParmManipulator_var Manipulator() const override;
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
    QarZeb::Boolean SetMKS(const QarIZebMKSUnit_var& unit) override;

    HRESULT AsInteger(int& value) const override;
    int AsInteger() const override;
    HRESULT AsReal(double& value) const override;
    double AsReal() const override;
    HRESULT AsString(QarUnicodeString& value) const override;
    QarUnicodeString AsString() const override;
    HRESULT AsBoolean(QarZeb::Boolean& value) const override;
    QarZeb::Boolean AsBoolean() const override;
    HRESULT AsObject(QarBaseUnknown_var& value) const override;
    QarBaseUnknown_var AsObject() const override;
    QarZeb::Boolean Compare(const QarIValue_var& other) const override;

    int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method, const char* tag,
                        void* data) override;
    int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                              void* data = nullptr) override;
    int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) override;
    const char* GetRenameNotification() const override { return "OnRename"; }
    const char* GetChangeValueNotification() const override { return "OnChangeValue"; }
    const char* GetChangeVisuNotification() const override { return "OnChangeVisu"; }
    const char* GetDeleteNotification() const override { return "OnDelete"; }
    void SendChangeVisuNotification() override { Send(GetChangeVisuNotification()); }
    void DefineSendBehavior(int on) override { silent_ = !on; }
    void SendChangeValueNotification(QarZeb::Boolean effective) override;

    void ChangeComponentState(int from, int to) override;

  private:
    // What few parameters have.
    struct Details;

    Details& MakeDetails();
    bool Allows(double number) const;
    void Take(QarZebInst value);
    void Hold(const QarVar<QarZebInst>& value);
    void Refuse(const QarZebInst& value);
    void Keep(const QarZebInst& value);
    void KeepNumber(double number);
    void TellOfValue(bool changed);
    void Send(const char* event, QarZeb::Boolean effective = QarZeb::True);

    // Null when unset. Others may hold it, too; then it is replaced instead of changed.
    QarVar<QarZebInst> value_;
    QarIZebType_var type_;
    QarUnicodeString role_;
    QarIZebMKSUnit_var unit_; // null: the first one
    std::unique_ptr<Details> details_;
    QarZebInst::Kind kind_; // of the type
    UserAccessMode access_ = ParmNormal;
    bool constant_ = false, hidden_ = false, silent_ = false;
    bool startsWithoutUnit_ = false;
};

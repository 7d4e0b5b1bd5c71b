#pragma once

#include "QarEventId.h"
#include "QarIParmAsStored.h"
#include "QarIParmEvents.h"
#include "QarIParmTolerance.h"
#include "QarIValue.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParm.h"
#include "QarZebInst.h"
#include "QarZebParmLimits.h"
#include "QarZebValuePlaces.h"

#include <memory>

// The value of a parameter, with what sets, restricts and reads it and tells of it. Volatile and stored parameters add
// where names, rights and the rest are kept.
class QarZebParmBase : public virtual QarIZebParm,
                       public virtual QarIParmEvents,
                       public virtual QarIValue,
                       public virtual QarIZebMKS,
                       public virtual QarIParmAsStored,
                       public virtual QarIParmTolerance
{
    QAR_CLASS(QarZebParmBase, QarBaseUnknown, QarIZebParm, QarIValue, QarIZebMKS, QarIParmEvents, QarIParmAsStored,
              QarIParmTolerance)
  public:
    ~QarZebParmBase() override
    {
        if (isPlaceKnown_) QarZebValuePlaces::Change();
    }

    using QarIZebParm::Valuate;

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

    QarUnicodeString Role(const QarIParmPublisher_var& publisher) const override;
    QarZeb::Boolean IsConst() const override = 0;
    QarZeb::Boolean IsReadOnly() const override;
    void SetReadOnly(QarZeb::Boolean flag) override { SetUserAccess(flag ? ParmRead : ParmNormal); }

    QarIParmManipulator_var CreateManipulator() override;
    void SetManipulator(const QarIParmManipulator_var&) override {} // each one is made when asked for
    QarIParmManipulator_var Manipulator() const override;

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
    const char* GetChangeValueNotification() const override { return changeValue.GetName(); }
    const char* GetChangeVisuNotification() const override { return changeVisu.GetName(); }
    const char* GetDeleteNotification() const override { return "OnDelete"; }
    void SendChangeVisuNotification() override { Send(changeVisu); }
    void DefineSendBehavior(int on) override { silent_ = !on; }
    void SendChangeValueNotification(QarZeb::Boolean effective) override;

    // Grows with each value that a parameter doesn't take.
    static unsigned Refusals() { return refusals_; }

  protected:
    explicit QarZebParmBase(const QarIZebType_var& type) : type_(type), kind_(QarZebInst::KindOf(type)) {}

    // A stored parameter is told of a new value, before anybody else, and of other limits.
    virtual void ValueChanged() {}
    virtual void LimitsChanged() {}
    // Whatever is given that isn't a number which the parameter holds as it is.
    virtual void Take(QarZebInst value);
    // A value as it is.
    void Keep(const QarZebInst& value);
    bool MayTakeOther() const;

    void Hold(const QarVar<QarZebInst>& value);
    QarZebParmLimits& MakeLimits();
    void TellOfName();
    void Send(const QarEventId& event, QarZeb::Boolean effective = QarZeb::True);

    // Null when unset. Others may hold it, too; then it is replaced instead of changed.
    QarVar<QarZebInst> value_;
    QarIZebType_var type_;
    QarIZebMKSUnit_var unit_; // null: the first one
    std::unique_ptr<QarZebParmLimits> limits_;
    QarZebInst::Kind kind_; // of the type
    bool isStored_ = false;

  private:
    friend class QarZebParmManipulator; // shows the limits

    bool Allows(double number) const { return !limits_ || limits_->Allow(type_, number); }
    void Refuse(const QarZebInst& value);
    [[gnu::noinline]] void TakeReal(double value);
    void KeepNumber(double number);
    void TellOfValue(bool changed);
    void StoreAndTell(bool isStored, bool effective);

    static constexpr QarEventId changeValue{"OnChangeValue"}, changeVisu{"OnChangeVisu"};
    static inline unsigned refusals_ = 0;

    bool silent_ = false;
    bool isPlaceKnown_ = false; // to somebody who writes numbers there, and doesn't hold the parameter
};

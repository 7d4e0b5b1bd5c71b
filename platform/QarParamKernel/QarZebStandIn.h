#pragma once

#include "QarIParmManipulator.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParm.h"

// A parameter, of the class Own, that stands for another one. While that one is there, the value with its unit and
// limits is read from it and written to it.
template <class Own>
class QarZebStandIn : public Own
{
  public:
    using Own::Own;

    QarZeb::Boolean IsSet() const override
    {
        const QarIZebParm_var target = Target();
        return target ? target->IsSet() : Own::IsSet();
    }
    QarIZebInst_var Value() const override
    {
        const QarIZebParm_var target = Target();
        return target ? target->Value() : Own::Value();
    }
    const QarZebInst* PlainValue() const override
    {
        const QarIZebParm_var target = Target();
        return target ? target->PlainValue() : Own::PlainValue();
    }
    // Null while there is a target, for a number written straight into Own's place would miss it.
    // Callers have to use Valuate then.
    QarZebInst* PlaceForNumber() override { return Target() || !IsWritable() ? nullptr : Own::PlaceForNumber(); }
    QarUnicodeString Show() const override
    {
        const QarIZebParm_var target = Target();
        return target ? target->Show() : Own::Show();
    }
    QarIZebMKSUnit_var GetMKS() const override
    {
        // The target is asked for its unit interface here, not just for being there. One that
        // lacks it leaves the handle null, and Own answers.
        const QarIZebMKS_var target = Target();
        return target ? target->GetMKS() : Own::GetMKS();
    }
    QarIParmManipulator_var Manipulator() const override
    {
        const QarIZebParm_var target = Target();
        return target ? target->Manipulator() : Own::Manipulator();
    }
    QarIParmManipulator_var CreateManipulator() override
    {
        const QarIZebParm_var target = Target();
        return target ? target->CreateManipulator() : Own::CreateManipulator();
    }

    // All five overloads pass through Give, which keeps the type of the value, so the target or
    // Own gets the same overload that was called.
    void Valuate(const QarZeb::Boolean& value) override { Give(value); }
    void Valuate(const QarUnicodeString& value) override { Give(value); }
    void Valuate(const int& value) override { Give(value); }
    void Valuate(const double& value) override { Give(value); }
    void Valuate(const QarIZebInst_var& value) override { Give(value); }
    void ValuateObject(const QarBaseUnknown_var& object) override
    {
        if (const QarIZebParm_var target = Target())
            target->ValuateObject(object);
        else if (IsWritable())
            Own::ValuateObject(object);
    }
    void Unset() override
    {
        if (const QarIZebParm_var target = Target())
            target->Unset();
        else if (IsWritable())
            Own::Unset();
    }
    QarZeb::Boolean SetMKS(const QarIZebMKSUnit_var& unit) override
    {
        if (const QarIZebMKS_var target = Target()) return target->SetMKS(unit);
        // Unlike the other writes, this one reports a refusal, with False.
        return IsWritable() ? Own::SetMKS(unit) : QarZeb::Boolean(QarZeb::False);
    }

  protected:
    // Null when it isn't there.
    virtual QarIZebParm_var Target() const = 0;
    // Whether the stand-in's own value can be changed while the target isn't there.
    virtual bool IsWritable() const = 0;

  private:
    // Own::Valuate is named with its class so that the call doesn't come back to the overrides
    // above and run in a circle.
    template <class Given>
    void Give(const Given& value)
    {
        if (const QarIZebParm_var target = Target())
            target->Valuate(value);
        else if (IsWritable())
            Own::Valuate(value);
    }
};

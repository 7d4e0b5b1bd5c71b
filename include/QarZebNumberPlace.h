#pragma once

#include "QarIZebParm.h"
#include "QarZebInst.h"

// Where a parameter has its number, for whoever gives it one after the other. Holds as long as the version of
// QarZebValuePlaces stays.
class QarZebNumberPlace
{
  public:
    // None.
    QarZebNumberPlace() = default;
    // None, too, when the parameter itself has to take each number.
    explicit QarZebNumberPlace(QarIZebParm& parameter) : number_(parameter.PlaceForNumber()), value_(number_) {}

    explicit operator bool() const { return number_ != nullptr; }
    const QarZebInst* Get() const { return number_; }
    QarZebInst::Kind Kind() const { return number_->GetKind(); }

    // False, and nothing is written, without place and when others have the value: then the parameter has to take the
    // number itself. That it has listeners or limits would have changed the version.
    bool Take(double number) const
    {
        if (!number_ || value_->IsShared()) [[unlikely]]
            return false;
        number_->SetNumber(number);
        return true;
    }

  private:
    QarZebInst* number_ = nullptr;
    const QarBaseUnknown* value_ = nullptr; // the same, as what may be in other hands
};

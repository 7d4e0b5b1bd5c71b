#pragma once

#include "QarIZebParm.h"
#include "QarZebInst.h"

// The place in memory where a parameter has its number, to give it many numbers fast. Valid as long as the version of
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
    const QarBaseUnknown* value_ = nullptr; // the same object, to ask whether others hold it, too
};

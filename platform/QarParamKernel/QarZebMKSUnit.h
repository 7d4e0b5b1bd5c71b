#pragma once

#include "QarIZebMKSUnit.h"

#include <array>

// What is measured, as exponents of metre, kilogram, second, ampere, kelvin, mole, candela, radian and steradian.
class QarZebMKSUnit : public virtual QarIZebMKSUnit
{
    QAR_CLASS(QarZebMKSUnit, QarBaseUnknown, QarIZebMKSUnit)
  public:
    using Exponents = std::array<int, 9>;

    QarZebMKSUnit() = default; // unknown
    explicit QarZebMKSUnit(const Exponents& exponents) : exponents_(exponents), known_(true) {}

    // The shared objects of those names.
    static const QarIZebMKSUnit_var& Unknown();
    static const QarIZebMKSUnit_var& Plain();
    // The shared unit of the magnitude with these exponents, else a new unit.
    static QarIZebMKSUnit_var Of(const Exponents& exponents);
    // The same for a unit that may be a copy; an unknown one stays as it is.
    static QarIZebMKSUnit_var Shared(const QarIZebMKSUnit_var& unit);
    // All of a unit as a text to be stored; empty for null. Null for a text that is none.
    static QarUnicodeString ToText(const QarIZebMKSUnit_var& unit);
    static QarIZebMKSUnit_var FromText(const QarUnicodeString& text);

    QarUnicodeString Name() const override;
    QarZeb::Boolean IsEqual(const QarIZebMKSUnit_var& other) const override;
    QarZeb::Boolean IsCompatible(const QarIZebMKSUnit_var& other) const override;
    QarZeb::Boolean IsKnown() const override { return known_; }
    QarZeb::Boolean Multiply(const QarIZebMKSUnit_var& other, QarIZebMKSUnit_var& result) const override;
    QarZeb::Boolean Divide(const QarIZebMKSUnit_var& other, QarIZebMKSUnit_var& result) const override;
    QarZeb::Boolean Power(int n, QarIZebMKSUnit_var& result) const override;
    void SetDimension(int dimension, int exponent) override;

  private:
    QarIZebMKSUnit_var Combine(const QarIZebMKSUnit_var& other, int sign) const;

    Exponents exponents_{};
    bool known_ = false;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Exponents of nine quantities: 1 metre, 2 kilogram, 3 second, 4 ampere, 5 kelvin, 6 mole, 7 candela, 8 radian, 9
// steradian. With all exponents zero, a unit is either the plain number, known to have no dimension, or unknown:
// nothing is said about it. Integers and reals are plain; results of functions that declare no unit, features, texts
// and lists are unknown.
class QarIZebMKSUnit : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMKSUnit)

    // Name of the magnitude with exactly these exponents; without one, of the first that is equal (radius × angle:
    // "Length"); without that, the base units, like "m4.kg.s-3". Plain and unknown: "Nothing", which an assignment
    // accepts for every target.
    virtual QarUnicodeString Name() const = 0;
    // Same exponents 1 to 7, where all are zero also both plain or both angles; or one of the two is unknown. Asked
    // for sums, comparisons, min, max, interpolation, assignments and typed values. Also, for a known unit, to find a
    // formula's type: of the 24 magnitudes the one that Name gives, else the first that is equal.
    virtual QarZeb::Boolean IsEqual(const QarIZebMKSUnit_var& other) const = 0;
    // Same exponents 1 to 7, or one of the two is unknown. Asked by the other mathematical functions, and of the
    // declared unit of arguments and results.
    virtual QarZeb::Boolean IsCompatible(const QarIZebMKSUnit_var& other) const = 0;
    // False for the unknown unit.
    virtual QarZeb::Boolean IsKnown() const = 0;
    // Adds exponents. Always True.
    virtual QarZeb::Boolean Multiply(const QarIZebMKSUnit_var& other, QarIZebMKSUnit_var& result) const = 0;
    // Subtracts them. Always True.
    virtual QarZeb::Boolean Divide(const QarIZebMKSUnit_var& other, QarIZebMKSUnit_var& result) const = 0;
    // n > 0: the power. 0: plain number. n < 0: the root of order -n; False, with result untouched, when an exponent 1
    // to 7 does not divide; 8 and 9 become 0 when they don't. For x to the power -2, divide the plain number by the
    // square.
    virtual QarZeb::Boolean Power(int n, QarIZebMKSUnit_var& result) const = 0;
    // Only for units that QarIZebParmFactory::CreateMKSUnit has just made.
    virtual void SetDimension(int dimension, int exponent) = 0;
};

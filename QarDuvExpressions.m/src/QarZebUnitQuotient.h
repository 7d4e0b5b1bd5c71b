/*
 * Wraps the unit interface's Divide and Multiply, which hand back their result through an output
 * argument, so that callers can use quotient and product as plain return values.
 */
#pragma once

#include "QarIZebMKSUnit.h"

inline QarIZebMKSUnit_var QarZebUnitQuotient(const QarIZebMKSUnit_var& unit, const QarIZebMKSUnit_var& divisor)
{
    QarIZebMKSUnit_var quotient;
    unit->Divide(divisor, quotient);
    return quotient;
}

inline QarIZebMKSUnit_var QarZebUnitProduct(const QarIZebMKSUnit_var& unit, const QarIZebMKSUnit_var& factor)
{
    QarIZebMKSUnit_var product;
    unit->Multiply(factor, product);
    return product;
}

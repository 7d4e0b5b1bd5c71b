#pragma once

#include "QarScriptValues.h"

#include <cmath>
#include <cstdint>
#include <limits>

// Most of what scripts calculate in loops: two integers, two reals or one of each, with nothing special about the
// result. Inline it takes a tenth of the time.

template <class Number>
bool QarScriptCompareNumbers(QarScriptOperator operation, Number left, Number right, any& result)
{
    switch (operation) {
    case QarScriptOperator::Equal:
        result = left == right;
        return true;
    case QarScriptOperator::Unequal:
        result = left != right;
        return true;
    case QarScriptOperator::Less:
        result = left < right;
        return true;
    case QarScriptOperator::Greater:
        result = left > right;
        return true;
    case QarScriptOperator::LessEqual:
        result = left <= right;
        return true;
    case QarScriptOperator::GreaterEqual:
        result = left >= right;
        return true;
    default:
        return false;
    }
}

// False when it is to be calculated the long way.
template <class Number>
bool QarScriptCalculateNumbers(QarScriptOperator operation, Number left, Number right, any& result)
{
    Number value;
    switch (operation) {
    case QarScriptOperator::Add:
        value = left + right;
        break;
    case QarScriptOperator::Subtract:
        value = left - right;
        break;
    case QarScriptOperator::Multiply:
        value = left * right;
        break;
    default:
        return QarScriptCompareNumbers(operation, left, right, result);
    }
    if constexpr (std::is_integral_v<Number>) {
        using Limits = std::numeric_limits<int>;
        if (value < Limits::min() || value > Limits::max()) return false;
        result = static_cast<int>(value);
    } else {
        if (value == 0 || !std::isfinite(value)) return false;
        result = value;
    }
    return true;
}

inline bool QarScriptCalculateNumbers(QarScriptOperator operation, const any& left, const any& right, any& result)
{
    const VARTYPE a = left->vt, b = right->vt;
    if (a == VT_I4 && b == VT_I4)
        return QarScriptCalculateNumbers<std::int64_t>(operation, left->lVal, right->lVal, result);
    if ((a != VT_I4 && a != VT_R8) || (b != VT_I4 && b != VT_R8)) return false;
    return QarScriptCalculateNumbers<double>(operation, a == VT_R8 ? left->dblVal : left->lVal,
                                             b == VT_R8 ? right->dblVal : right->lVal, result);
}

#pragma once

#include "QarScriptOperators.h"

#include <cmath>
#include <compare>
#include <cstdint>
#include <limits>

// Most of what scripts do in loops: they calculate with two integers or reals, with nothing special about the result.
// Inline, and writing only the parts of a value that count, it takes a tenth of the time. False means that the value
// isn't of that kind, and nothing was done.

inline void QarScriptPut(any& to, int value)
{
    VARIANT* out = to.Out();
    out->vt = VT_I4;
    out->lVal = value;
}

inline void QarScriptPut(any& to, double value)
{
    VARIANT* out = to.Out();
    out->vt = VT_R8;
    out->dblVal = value;
}

inline void QarScriptPut(any& to, bool value)
{
    VARIANT* out = to.Out();
    out->vt = VT_BOOL;
    out->boolVal = value ? VARIANT_TRUE : VARIANT_FALSE;
}

inline bool QarScriptPutResult(any& to, std::int64_t value)
{
    using Limits = std::numeric_limits<int>;
    if (value < Limits::min() || value > Limits::max()) return false;
    QarScriptPut(to, static_cast<int>(value));
    return true;
}

inline bool QarScriptPutResult(any& to, double value)
{
    if (value == 0 || !std::isfinite(value)) return false; // perhaps without its sign
    QarScriptPut(to, value);
    return true;
}

// Whether two numbers count as equal, wherever scripts compare. A calculation leaves the last digits of a real open:
// 18 * 0.001 is 0.018. Whole numbers stay apart.
inline bool QarScriptAreEqual(double left, double right)
{
    if (left == right) return true;
    const bool isClose = std::abs(left - right) < 1e-12 * std::abs(left);
    return isClose && (left != std::trunc(left) || right != std::trunc(right));
}
inline bool QarScriptAreEqual(std::int64_t left, std::int64_t right) { return left == right; }

template <class Number>
bool QarScriptCalculateNumbers(QarScriptOperator operation, Number left, Number right, any& result)
{
    using enum QarScriptOperator;
    switch (operation) {
    case Add:
        return QarScriptPutResult(result, left + right);
    case Subtract:
        return QarScriptPutResult(result, left - right);
    case Multiply:
        return QarScriptPutResult(result, left * right);
    case Equal:
        return QarScriptPut(result, QarScriptAreEqual(left, right)), true;
    case Unequal:
        return QarScriptPut(result, !QarScriptAreEqual(left, right)), true;
    case Less:
        return QarScriptPut(result, left < right && !QarScriptAreEqual(left, right)), true;
    case Greater:
        return QarScriptPut(result, left > right && !QarScriptAreEqual(left, right)), true;
    case LessEqual:
        return QarScriptPut(result, left < right || QarScriptAreEqual(left, right)), true;
    case GreaterEqual:
        return QarScriptPut(result, left > right || QarScriptAreEqual(left, right)), true;
    case Divide:
        return right != 0 && QarScriptPutResult(result, static_cast<double>(left) / static_cast<double>(right));
    case DivideInteger:
    case Remainder:
        if constexpr (std::is_integral_v<Number>)
            return right != 0 && QarScriptPutResult(result, operation == Remainder ? left % right : left / right);
        return false;
    default:
        return false;
    }
}

[[gnu::always_inline]] inline bool QarScriptCalculateNumbers(QarScriptOperator operation, const any& left,
                                                             const any& right, any& result)
{
    const VARTYPE a = left->vt, b = right->vt;
    if (a == VT_I4 && b == VT_I4)
        return QarScriptCalculateNumbers<std::int64_t>(operation, left->lVal, right->lVal, result);
    if ((a != VT_I4 && a != VT_R8) || (b != VT_I4 && b != VT_R8)) return false;
    return QarScriptCalculateNumbers<double>(operation, a == VT_R8 ? left->dblVal : left->lVal,
                                             b == VT_R8 ? right->dblVal : right->lVal, result);
}

inline bool QarScriptCopyNumber(const any& from, any& to)
{
    if (from->vt == VT_I4)
        QarScriptPut(to, from->lVal);
    else if (from->vt == VT_R8)
        QarScriptPut(to, from->dblVal);
    else
        return false;
    return true;
}

/*
 * Applies the operators of scripts to two values. QarScriptCalculate compares objects for `Is`,
 * else it replaces objects by their values and starts again, so that the helpers meet plain
 * values. Arithmetic runs in reals, and the types of both sides decide whether the result may be
 * an integer. Comparisons go through one ordering, by numbers where possible and else by text.
 * What has no result fails with a reason, and some of these name what to write instead.
 */
#include "QarScriptOperators.h"

#include "QarScriptError.h"
#include "QarScriptMeasure.h"
#include "QarScriptNumbers.h"
#include "QarScriptValues.h"

#include <cmath>
#include <compare>

namespace
{
// Integers calculate as reals, too: these hold every integer of 32 bits, and what goes beyond is to become one.
struct Number {
    // Whatever is neither a real nor a text counts as an integer, truth values included. A text
    // with a number makes the result a real.
    explicit Number(const any& from) : value(QarScriptToReal(from)), isInteger(from->vt != VT_R8 && from->vt != VT_BSTR)
    {
    }
    double value;
    bool isInteger;
};

template <class Compute>
any Calculate(const any& left, const any& right, Compute compute)
{
    const Number a(left), b(right);
    const double result = compute(a.value, b.value);
    return a.isInteger && b.isInteger ? QarScriptNumber(result) : QarScriptReal(result);
}

double NotZero(double divisor)
{
    if (divisor == 0) QarScriptError::Fail("DivisionByZero");
    return divisor;
}

// Also fails for a size in metres, which would be 0 as a whole number.
double WholeDivisor(QarScriptOperator operation, const any& divisor)
{
    const int whole = QarScriptToInteger(divisor);
    // The divisor has become 0 only by rounding, as 0.001 does, so the message tells how to
    // calculate with fractions. A divisor that was 0 before goes on to NotZero.
    if (whole == 0 && QarScriptToReal(divisor) != 0) {
        const auto [sign, instead] = QarScriptWithFractions(operation);
        QarScriptError::Fail("OperandRounded", {sign, QarScriptToText(divisor), "0", instead});
    }
    return NotZero(whole);
}

any Power(const any& left, const any& right)
{
    const double base = QarScriptToReal(left), exponent = QarScriptToReal(right);
    // A negative exponent divides by the power, which 0 doesn't allow. A negative base with a
    // fraction as exponent, such as (-8) ^ 0.5, has no real result.
    if (exponent < 0) NotZero(base);
    if (base < 0 && exponent != std::trunc(exponent)) QarScriptError::FailValue(left, "APositiveNumber");
    return QarScriptReal(std::pow(base, exponent));
}

any Join(const any& left, const any& right)
{
    any joined = left;
    QarScriptAppend(joined, right);
    return joined;
}

bool AreTexts(const any& left, const any& right) { return left->vt == VT_BSTR && right->vt == VT_BSTR; }

bool IsNumber(const any& value)
{
    double number = 0;
    // Only a mismatch of types tells that a text is no number. With another failure it still
    // counts as one, and the conversion that follows deals with it.
    return value->vt != VT_BSTR || ReadVariant(*value, number) != DISP_E_TYPEMISMATCH;
}

void RefuseUnits(const any& left, const any& right)
{
    for (const any* term : {&left, &right})
        if (const auto measure = QarScriptMeasure::Read(*term))
            measure->FailAsNumber(QarScriptError::ShowArguments({term, 1}), true);
}

std::partial_ordering Compare(const any& left, const any& right)
{
    double a = 0, b = 0;
    // Two texts are compared as texts even if both hold numbers, so "10" is less than "9", but 10
    // is greater than "9". Closeness is checked before the order, else 18 * 0.001 would differ
    // from 0.018.
    if (!AreTexts(left, right) && SUCCEEDED(ReadVariant(*left, a)) && SUCCEEDED(ReadVariant(*right, b)))
        return QarScriptAreEqual(a, b) ? std::partial_ordering::equivalent : a <=> b;
    const QarScriptUnits first(left), second(right);
    return std::u16string_view(first) <=> std::u16string_view(second);
}

bool AreSame(const any& left, const any& right)
{
    const auto objectIn = [](const any& value) -> QarBaseDispatch* {
        // An empty value stands for no object, so that two of them are the same. Others that
        // aren't objects fail.
        if (value->vt == VT_EMPTY) return nullptr;
        if (value->vt != VT_DISPATCH) QarScriptError::Fail("TypeMismatch");
        return value->pdispVal;
    };
    return QarBaseDispatch_var(objectIn(left)) == objectIn(right);
}

template <class Combine>
any Bits(const any& left, const any& right, Combine combine)
{
    // Two truth values give a truth value again. True has all bits set, so True Xor True is 0,
    // which is False. In mixed pairs both become integers.
    if (left->vt == VT_BOOL && right->vt == VT_BOOL) return combine(left->boolVal, right->boolVal) != 0;
    return combine(QarScriptToInteger(left), QarScriptToInteger(right));
}
} // namespace

any QarScriptCalculate(QarScriptOperator operation, const any& left, const any& right)
{
    using enum QarScriptOperator;
    // Has to come before objects are replaced by their values, as it asks for the object itself.
    if (operation == Is) return AreSame(left, right);
    if (left->vt == VT_DISPATCH || right->vt == VT_DISPATCH)
        return QarScriptCalculate(operation, QarScriptValueOf(left), QarScriptValueOf(right));

    switch (operation) {
    case Power:
        return ::Power(left, right);
    case Multiply:
        return Calculate(left, right, [](double a, double b) { return a * b; });
    case Divide:
        return QarScriptReal(QarScriptToReal(left) / NotZero(QarScriptToReal(right)));
    case DivideInteger:
        return QarScriptNumber(std::trunc(QarScriptToInteger(left) / WholeDivisor(operation, right)));
    case Remainder:
        // The remainder has the sign of the left side: -7 Mod 2 is -1.
        return QarScriptNumber(std::fmod(QarScriptToInteger(left), WholeDivisor(operation, right)));
    case Add:
        // Two texts are joined before units are looked for, so that a text with a unit can be part
        // of a longer one. With a number on one side, the other has to be one too: "1" + 2 is 3.
        if (AreTexts(left, right)) return ::Join(left, right);
        RefuseUnits(left, right);
        if (!IsNumber(left) || !IsNumber(right)) QarScriptError::Fail("TextsAdded");
        return Calculate(left, right, [](double a, double b) { return a + b; });
    case Subtract:
        RefuseUnits(left, right);
        return Calculate(left, right, [](double a, double b) { return a - b; });
    case Join:
        return ::Join(left, right);
    case Equal:
        return Compare(left, right) == 0;
    case Unequal:
        return Compare(left, right) != 0;
    case Less:
        return Compare(left, right) < 0;
    case Greater:
        return Compare(left, right) > 0;
    case LessEqual:
        return Compare(left, right) <= 0;
    case GreaterEqual:
        return Compare(left, right) >= 0;
    case And:
        return Bits(left, right, [](int a, int b) { return a & b; });
    case Or:
        return Bits(left, right, [](int a, int b) { return a | b; });
    case Xor:
        return Bits(left, right, [](int a, int b) { return a ^ b; });
    case Is:
        break;
    }
    return {};
}

QarScriptInstead QarScriptWithFractions(QarScriptOperator operation)
{
    // Operators other than Remainder get the answer for "\". For 5.5 and 2, the formula for the
    // remainder gives 5.5 - 2 * 2 = 1.5.
    if (operation == QarScriptOperator::Remainder) return {"Mod", "(a - b * Int(a / b))"};
    return {"\\", "Int(a / b)"};
}

void QarScriptAppend(any& text, const any& more)
{
    if (text->vt != VT_BSTR) text = QarScriptToText(text);
    text.Append(QarScriptUnits(more));
}

any QarScriptInvert(const any& value)
{
    const any bits = QarScriptValueOf(value);
    // Xor with -1 turns every bit, so 5 becomes -6. Truth values take True instead and stay truth
    // values. The type is asked only after an object has given its value.
    return QarScriptCalculate(QarScriptOperator::Xor, bits, bits->vt == VT_BOOL ? any(true) : any(-1));
}

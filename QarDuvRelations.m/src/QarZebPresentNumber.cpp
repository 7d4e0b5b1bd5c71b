/*
 * Computes a term's number in one walk over its tree, keeping the results still waiting for their
 * operator on a stack. The walk has to give operands before the call that uses them.
 */
#include "QarZebPresentNumber.h"

#include "QarZebFctExpr.h"
#include "QarZebTreeWalk.h"

#include <cmath>

static double Calculate(const QarZebFctExpr& call, const double* operands)
{
    const QarUnicodeString sign = call.Name();
    const int count = call.SubExpressions()->Size();
    if (count == 1 && sign == "-") return -operands[0];
    if (count != 2 || !QarZebIsCallOf(call, {"+", "-", "*", "/"})) return std::nan("");
    const double a = operands[0], b = operands[1];
    return sign == "+" ? a + b : sign == "-" ? a - b : sign == "*" ? a * b : a / b;
}

double QarZebPresentNumber(QarZebTerm& value)
{
    std::vector<double> numbers;
    for (QarZebTreeWalk walk(value); QarZebTerm* term = walk.Next();) {
        double number = std::nan("");
        if (const QarZebFctExpr* call = term->AsCall()) {
            // The operands are the last entries. For 5 - 3 * 2 the stack is 5, 3, 2; "*" starts at
            // index 1 and leaves 5, 6, then "-" leaves -1.
            const std::size_t first = numbers.size() - call->SubExpressions()->Size();
            number = Calculate(*call, numbers.data() + first);
            numbers.resize(first);
        } else if (const QarIZebParm_var parameter = term->Result(); parameter && term->ValueType()->IsaReal()) {
            if (parameter->IsSet()) number = parameter->Value()->AsReal();
        }
        numbers.push_back(number);
    }
    return numbers.back();
}

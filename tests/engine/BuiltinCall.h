/*
 * Builds terms that call built-in functions and operators, and evaluates them. Builtin describes
 * the wanted call by its name, notation and operand types, lets the method dictionary choose, and
 * puts the chosen signature into a node with the operands. Evaluate runs a finished term and hands
 * out its result.
 */
#pragma once

#include "ExpressionTree.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebMethodDictionary.h"

#include <gtest/gtest.h>
#include <stdexcept>

// Calls of the built-in vocabulary, resolved as a parser resolves them.
namespace Tree
{
// A term whose value is that of the parameter.
inline QarIZebTerm_var Of(const QarIZebParm_var& parameter)
{
    const QarIZebFvar_var variable = Local(parameter->Name().CastToCharPtr(), parameter->Type());
    variable->Assign(parameter);
    return variable;
}

inline QarIZebTerm_var Builtin(QarIZebSignature::Mode notation, const char* name,
                               std::initializer_list<QarIZebTerm_var> operands)
{
    // Serves only as the pattern for the search; the node is made from the signature that is
    // found.
    const QarIZebSignature_var call = Signatures().CreateExpressionSignature(name);
    call->SetNotation(notation, nullptr);
    call->SetReturnedArg(Signatures().CreateArg("rc", QarZebContext::ObjectType, QarIZebArg::Out));
    // The types come from the operands' results, so each operand must have one before anything is
    // evaluated.
    for (const QarIZebTerm_var& operand : operands)
        call->AddArgument(Signatures().CreateArg(operand->Result()->Type(), QarIZebArg::In));
    const QarIZebSignature_var chosen =
        QarZebMethodDictionary::GetMethodDictionary()->FindBestMethod(call, QarZeb::False, nullptr);
    // Ends here with the name and types in the message, as there is no signature to make a node
    // from.
    if (!chosen) throw std::invalid_argument(std::string("no function fits ") + call->Show().CastToCharPtr());
    if (notation == QarIZebSignature::AttributeMode) return With(Nodes().CreateAttribute(chosen), operands);
    return Call(chosen, operands);
}

inline QarIZebTerm_var Binary(const char* name, const QarIZebTerm_var& left, const QarIZebTerm_var& right)
{
    return Builtin(QarIZebSignature::OperatorMode, name, {left, right});
}
inline QarIZebTerm_var Minus(const QarIZebTerm_var& operand)
{
    // The single operand sets it apart from the subtraction of the same name.
    return Builtin(QarIZebSignature::OperatorMode, "-", {operand});
}
// In storage units.
inline QarIZebTerm_var Quantity(const char* magnitude, double value)
{
    return Of(Values().CreateDimension(QarParmDictionary::FindMagnitude(magnitude), magnitude, value));
}

// Evaluates the node in a context of its own.
inline QarIZebParm_var Evaluate(const QarIZebTerm_var& term)
{
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    term->Eval(&context);
    return term->Result();
}
} // namespace Tree

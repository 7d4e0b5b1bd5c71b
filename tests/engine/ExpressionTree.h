/*
 * Builds expression trees node by node, with no text to parse. Leaves come from Constant and
 * Local; Call makes the node of a signature and With hangs the operands below it. Sum, IsLess and
 * Assign join these steps, and the first two attach an evaluator function that reads its operands
 * through Number and writes into the result parameter. Value reads what a node's result holds and
 * starts no evaluation itself.
 */
#pragma once

#include "QarParmDictionary.h"
#include "QarZebEvaluatorFct.h"
#include "QarZebExprFactory.h"
#include "QarZebMethodFactory.h"
#include "QarZebSignature.h"
#include "QarZebTermFactory.h"
#include "QarZebUsrFactory.h"

#include <initializer_list>

// Trees as a parser builds them, from operators of the tests' own.
namespace Tree
{
inline const QarZebExprFactory& Nodes() { return *QarZebExprFactory::ExprFactory; }
inline const QarZebMethodFactory& Signatures() { return QarZebMethodFactory::myFactory_; }
inline QarZebUsrFactory& Values() { return *QarZebUsrFactory::Current(); }

inline QarIZebTerm_var Constant(double value)
{
    return Nodes().CreateConstant(Values().Bind(value), "", QarZeb::False);
}
inline QarIZebTerm_var Constant(int value) { return Nodes().CreateConstant(Values().Bind(value), "", QarZeb::False); }
inline QarIZebTerm_var Constant(QarZeb::Boolean value)
{
    return Nodes().CreateConstant(Values().Bind(value), "", QarZeb::False);
}
inline QarIZebFvar_var Local(const char* name, const QarIZebType_var& type)
{
    return Nodes().CreateFormalVar(type, name, QarZeb::False);
}

// Changes the given node and returns it, so that calls can be nested. The order of the operands
// counts: the first one becomes argument 1 of the evaluator.
inline QarIZebTerm_var With(const QarIZebTerm_var& node, std::initializer_list<QarIZebTerm_var> operands, int line = -1)
{
    for (const QarIZebTerm_var& operand : operands) node->AddSubExpr(operand);
    node->SetLineno(line);
    return node;
}

// A call of a signature.
inline QarIZebTerm_var Call(const QarIZebSignature_var& signature, std::initializer_list<QarIZebTerm_var> operands,
                            int line = -1)
{
    return With(Nodes().CreateFctExpr(signature, QarZebContext::FunctionnalExprType, 0), operands, line);
}

// An infix operator on reals.
inline QarIZebSignature_var Operator(const char* name, QarZebEvaluationFunction function,
                                     const QarIZebType_var& result = QarParmDictionary::RealType)
{
    const QarIZebSignature_var signature =
        Signatures().CreateOperator(name, result, QarParmDictionary::RealType, QarParmDictionary::RealType);
    // SetEvaluator is reached through the implementation class, hence the cast from the interface.
    QarCast<QarZebSignature>(signature)->SetEvaluator(QarMake<QarZebEvaluatorFct>(function, nullptr));
    return signature;
}

// Counts from 1, as the list does.
inline double Number(QarListValQarBaseUnknown_var* arguments, int i)
{
    return QarIZebParm_var((*arguments)[i])->Value()->AsReal();
}

inline void Add(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(Number(arguments, 1) + Number(arguments, 2));
}
// Strict, so equal operands give false. The cast makes Valuate receive the kernel's own boolean,
// which fits the result type that IsLess declares.
inline void Less(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(QarZeb::Boolean(Number(arguments, 1) < Number(arguments, 2)));
}

inline QarIZebTerm_var Sum(const QarIZebTerm_var& a, const QarIZebTerm_var& b, int line = -1)
{
    return Call(Operator("+", &Add), {a, b}, line);
}
inline QarIZebTerm_var IsLess(const QarIZebTerm_var& a, const QarIZebTerm_var& b)
{
    return Call(Operator("<", &Less, QarParmDictionary::BooleanType), {a, b});
}
// target = value
inline QarIZebTerm_var Assign(const QarIZebTerm_var& target, const QarIZebTerm_var& value, int line = -1)
{
    // Both sides are declared with the target's type, so the target needs a typed result before
    // this call.
    const QarIZebType_var type = target->Result()->Type();
    return Call(Signatures().CreateAffectation(type, type, QarZeb::False), {target, value}, line);
}

inline double Value(const QarIZebTerm_var& term) { return term->Result()->Value()->AsReal(); }
} // namespace Tree

#include "QarAssertion.h"
#include "QarZebExprFactory.h"
#include "QarZebRaiseExc.h"
#include "QarZebSignature.h"
#include "QarZebTerm.h"
#include "QarZebTermFactory.h"
#include "QarZebUsrFactory.h"

// The term factory's nodes.

namespace
{
const QarZebExprFactory& Nodes() { return *QarZebExprFactory::ExprFactory; }
QarZebMethodDictionary& Methods() { return *QarZebMethodDictionary::GetMethodDictionary(); }
QarZebUsrFactory& Values() { return *QarZebUsrFactory::Current(); }
} // namespace

QarIZebTerm_var QarZebTermFactory::And() const
{
    return Nodes().CreateFctExpr(Methods().GetMethodAnd(), PredicateType, 0);
}

QarIZebTerm_var QarZebTermFactory::Or() const
{
    return Nodes().CreateFctExpr(Methods().GetMethodOr(), PredicateType, 0);
}

QarIZebTerm_var QarZebTermFactory::Bloc() const { return Nodes().CreateClause(Methods().GetMethodBlock(), ClauseType); }

QarIZebTerm_var QarZebTermFactory::IfThenDeclarative() const
{
    return Nodes().CreateComposedInstr(Methods().GetMethodIfThenDeclarative(), IfThenDType);
}

QarIZebTerm_var QarZebTermFactory::IfThenElse(const QarZebMethodDictionary::IfThenElseNode& node) const
{
    return Nodes().CreateComposedInstr(Methods().GetMethodIfThenElse(node), ComposedInstrType);
}

QarIZebTerm_var QarZebTermFactory::For(const QarIZebTerm_var& variable, const QarIZebTerm_var& second,
                                       const QarIZebTerm_var& body, int condition) const
{
    const QarIZebTerm_var loop = IfThenElse(condition ? QarZebMethodDictionary::ForWhile : QarZebMethodDictionary::For);
    for (const QarIZebTerm_var& operand : {variable, second, body}) loop->AddSubExpr(operand);
    return loop;
}

QarIZebTerm_var QarZebTermFactory::Action(const QarIZebSignature_var& signature) const
{
    return Nodes().CreateStatement(signature, ZebActionType);
}

QarIZebTerm_var QarZebTermFactory::Predicate(const QarIZebSignature_var& signature) const
{
    return Nodes().CreateStatement(signature, PredicateType);
}

// Constants

namespace
{
QarIZebTerm_var Constant(const QarIZebInst_var& value) { return Nodes().CreateConstant(value, "", QarZeb::True); }
} // namespace

QarIZebTerm_var QarZebTermFactory::CstBoolean(const QarZeb::Boolean& value) const
{
    return Constant(Values().Bind(value));
}
QarIZebTerm_var QarZebTermFactory::CstInteger(int value) const { return Constant(Values().Bind(value)); }
QarIZebTerm_var QarZebTermFactory::CstReal(double value) const { return Constant(Values().Bind(value)); }
QarIZebTerm_var QarZebTermFactory::CstString(const QarUnicodeString& value) const
{
    return Constant(Values().Bind(value));
}
QarIZebTerm_var QarZebTermFactory::CstDim(double value, const QarIZebType_var& magnitude) const
{
    return Constant(Values().Bind(magnitude, value));
}

// Whole definitions

namespace
{
QarIZebTerm_var Procedure(const QarIZebSignature_var& signature, const QarIZebTerm_var& body,
                          const QarIZebType_var& kind)
{
    if (!signature) return NULL_var;
    const QarIZebTerm_var procedure = Nodes().CreateProcedure(signature, body, kind);
    QarCast<QarZebSignature>(signature)->SetEvaluator(Nodes().CreateEvaluator(QarCast<QarZebTerm>(procedure)));
    return procedure;
}
} // namespace

QarIZebTerm_var QarZebTermFactory::FunctionalExpression(const QarIZebSignature_var& signature,
                                                        const QarIZebTerm_var& body) const
{
    QAR_ASSERT(!signature || body);
    return Procedure(signature, body, ValuationType);
}

QarIZebTerm_var QarZebTermFactory::Program(const QarIZebSignature_var& signature, const QarIZebTerm_var& body) const
{
    QAR_ASSERT(!signature || (body && body->Type()->IsaKindOf(ClauseType)));
    return Procedure(signature, body, ProgramType);
}

QarIZebTerm_var QarZebTermFactory::SetOfEquations(const QarIZebSignature_var& signature,
                                                  const QarIZebTerm_var& body) const
{
    return body ? Procedure(signature, body, SetOfEquationType) : NULL_var;
}

bool QarZebTermFactory::CanBeChecked(const QarIZebTerm_var& body)
{
    return body->Type()->IsaKindOf(PredicateType) || body->Type()->IsaKindOf(IfThenDType);
}

QarIZebTerm_var QarZebTermFactory::Constraint(const QarIZebSignature_var& signature, const QarIZebTerm_var& body) const
{
    if (!signature || !body) return NULL_var;
    if (!CanBeChecked(body)) QarZebRaiseExc::RaiseInvalidType();
    return Procedure(signature, body, ConstraintType);
}

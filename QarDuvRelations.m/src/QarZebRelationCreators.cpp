#include "QarIZebRelationExp.h"
#include "QarZebRelationFactory.h"

// The factory's operations that make relations from texts.

using Text = QarUnicodeString;
using Parameters = QarListValQarBaseUnknown_var;

QarIZebRelationExp_var QarZebRelationFactory::CreateRelation(const Text&, const Text&, const Text&, Parameters*,
                                                             const QarIZebType_var&, const QarIZebExpression_var&,
                                                             QarZeb::Boolean, QarZeb::Boolean)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateFormula(const Text&, const Text&, const Text&, const QarIZebParm_var&,
                                                         Parameters*, const Text&, const QarIParmPublisher_var&,
                                                         const QarZeb::Boolean&)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateFormulaWithArgsLoopInput(
    const Text&, const Text&, const Text&, const QarIZebParm_var&, Parameters*, const Text&, const Parameters*,
    const QarListValQarUnicodeString&, const QarIParmPublisher_var&, const QarZeb::Boolean&)
{
    return NULL_var;
}

QarIZebRelation_var
QarZebRelationFactory::CreateFormulaWithArgsVBScript(const Text&, const Text&, const Text&, const QarIZebParm_var&,
                                                     Parameters*, const Text&, const QarListValQarISpecObject_var&,
                                                     const QarListValQarUnicodeString&, const QarIParmPublisher_var&,
                                                     const QarZeb::Boolean&)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateCheck(const Text&, const Text&, const Text&, Parameters*, const Text&,
                                                       const QarIParmPublisher_var&, const QarZeb::Boolean&)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateProgram(const Text&, const Text&, const Text&, Parameters*,
                                                         const Text&, const QarIParmPublisher_var&,
                                                         const QarZeb::Boolean&)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateOptimizationConstraint(const Text&, const Text&, double, int,
                                                                        Parameters*, const Text&,
                                                                        const QarIParmPublisher_var&,
                                                                        const QarZeb::Boolean&)
{
    return NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::Copy(const QarIZebRelation_var&) { return NULL_var; }

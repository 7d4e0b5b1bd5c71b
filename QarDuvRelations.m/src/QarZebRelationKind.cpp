/*
 * Keeps the table of relation kinds and looks things up in it. Find, Of and FindHolder differ in
 * the test that they hand to FindKind: the first two go by the type of the relation, the last by
 * the type of the expression that it holds. Parse reads a text with the parser of the kind, and
 * Test uses Parse to try a text without keeping the term.
 */
#include "QarZebRelationKind.h"

#include "QarAssertion.h"
#include "QarIZebMKSUnit.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParseException.h"
#include "QarZebSignature.h"

#include <algorithm>
#include <memory>

// The first entry that passes the test wins, so the order of the table counts. Each type of
// predicate gets its own instance with its own static table: Find and FindHolder return different
// addresses for the same kind, so compare fields and not pointers.
template <class Predicate>
static const QarZebRelationKind* FindKind(const Predicate& isMeant)
{
    using Context = QarZebContext;
    using Factory = QarZebTermFactory;

    // A new kind also needs a start-up (QarStartUps.cpp), a type (QarZebContext.h, QarTypeRegistry.cpp), a name for its
    // relations (QarFeatureNames.QarNls) and a class such as QarZebRelationFctFeat.
    static const QarZebRelationKind kinds[] = {
        {Context::ProgramType, Context::RelationExpPgType, &Factory::ParseRule, "CreateProgram", "MainMessageRule"},
        {Context::ProgramType, Context::LawType, &Factory::ParseRule, "CreateLaw", nullptr},
        {Context::ProgramType, Context::ActionType, &Factory::ParseRule, nullptr, nullptr},
        {Context::ValuationType, Context::RelationExpFctType, nullptr, "CreateFormula", "MainMessageFormula"},
        {Context::ConstraintType, Context::RelationExpCtrType, &Factory::ParseCheck, "CreateCheck", "MainMessageCheck"},
        {Context::OptConstraintExpType, Context::OptConstraintType, &Factory::ParseOptConstraint,
         "CreateCheck", // it can fail, too
         nullptr},
    };
    const auto found = std::ranges::find_if(kinds, isMeant);
    return found == std::end(kinds) ? nullptr : found;
}

// Goes by equality, not by kinship of types. A null type finds nothing.
const QarZebRelationKind* QarZebRelationKind::Find(const QarIZebType_var& relation)
{
    return FindKind([&](const QarZebRelationKind& kind) { return relation && kind.relation == relation; });
}

// The type must be in the table, as the result is dereferenced right after the assertion. Use Find
// where it may be missing.
const QarZebRelationKind& QarZebRelationKind::Of(const QarIZebType_var& relation)
{
    const QarZebRelationKind* found = Find(relation);
    QAR_ASSERT(found);
    return *found;
}

// Three entries share ProgramType. For it the first one is found, with RelationExpPgType, and not
// the law or the action.
const QarZebRelationKind* QarZebRelationKind::FindHolder(const QarIZebType_var& expression)
{
    return FindKind(
        [&](const QarZebRelationKind& kind) { return QarZebExprServices::IsKind(expression, kind.expression); });
}

QarZebParseError* QarZebRelationKind::Parse(QarZebMajordomeParm& names, const QarIZebType_var& result,
                                            const QarUnicodeString& body, QarIZebTerm_var& term) const
{
    // Formulas have no parser in the table, so they must branch off before the member pointer is
    // called. Only they use the type of the result.
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    return IsFormula() ? factory.ParseFormula(names, result, body, term) : (factory.*parser)(names, body, term);
}

bool QarZebRelationKind::Test(const QarListValQarBaseUnknown_var* parameters, const QarIZebType_var& result,
                              const QarUnicodeString& body, const QarIParmPublisher_var& root,
                              const QarZeb::Boolean& naming) const
{
    QarZebMajordomeParm names(parameters, naming, root);
    QarIZebTerm_var term;
    // The error that Parse returns belongs to the caller, so it is held here until the end.
    const std::unique_ptr<const QarZebParseError> error(Parse(names, result, body, term));
    if (error || !term) return false;
    const QarIZebSignature_var called = term->Signature();
    const auto* signature = QarCast<QarZebSignature>(called);
    // The result of the unit check isn't used: a text that can be parsed passes even if its units
    // don't fit.
    if (const QarIZebEvaluator_var evaluator = signature ? signature->Evaluator() : QarIZebEvaluator_var()) {
        QarIZebMKSUnit_var unit;
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        evaluator->CheckMagnitude(unit, &context);
    }
    return true;
}

bool QarZebIsFormula(const QarIZebRelation_var& relation)
{
    return relation && QarZebExprServices::IsKind(relation->Type(), QarZebContext::RelationExpFctType);
}

bool QarZebIsSetOfEquations(const QarIZebType_var& relation)
{
    return QarZebExprServices::IsKind(relation, QarZebContext::RelationExpEquType) ||
           QarZebExprServices::IsKind(relation, QarZebContext::ConstraintSatisfactionType);
}

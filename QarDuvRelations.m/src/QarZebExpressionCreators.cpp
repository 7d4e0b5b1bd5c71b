/*
 * Makes expression features in the factory's container by instantiating the start-up of the wanted
 * type. The operations that take texts differ only in the type they pass on to one common helper,
 * which fills in the comment, the declaration and the body after the feature exists.
 * CreateExpression takes a ready term instead of texts, and CopyExpression leaves the work to the
 * expression itself.
 */
#include "QarAssertion.h"
#include "QarISpecAttrAccess.h"
#include "QarZebExpressionFeat.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"

// The factory's operations that make expression objects.

using Text = QarUnicodeString;

namespace
{
// The type of each kind is the start-up of its expressions.
QarIZebExpression_var Create(const QarIContainer_var& container, const QarIZebType_var& kind, const Text& name)
{
    // The type is asked for its feature side here. A type that isn't a feature can't serve as a
    // start-up and fails the assertion.
    const QarISpecObject_var startUp = kind;
    QAR_ASSERT(startUp);
    const QarIZebExpression_var made = startUp->Instanciate(name, container);
    QAR_ASSERT(made);
    return made;
}

QarIZebExpression_var Create(const QarIContainer_var& container, const QarIZebType_var& kind, const Text& name,
                             const Text& comment, const Text& declaration, const Text& body)
{
    const QarIZebExpression_var made = Create(container, kind, name);
    // Written straight to the attribute, whereas SetComment of QarZebExpressionSpec also records a
    // change.
    QarISpecAttrAccess_var(made)->SetString(QARZEB_SPECKEY_comment, comment);
    // The declaration goes in together with the body, as the body uses the names declared there.
    made->SetBody(declaration, body);
    return made;
}
} // namespace

QarIZebExpression_var QarZebRelationFactory::CreateOptConstraint(const Text& name, const Text& comment,
                                                                 const Text& declaration, const Text& body)
{
    return Create(GetContainer(), QarZebContext::OptConstraintExpType, name, comment, declaration, body);
}

QarIZebExpression_var QarZebRelationFactory::CreateConstraint(const Text& name, const Text& comment,
                                                              const Text& declaration, const Text& body)
{
    return Create(GetContainer(), QarZebContext::ConstraintType, name, comment, declaration, body);
}

QarIZebExpression_var QarZebRelationFactory::CreateProgram(const Text& name, const Text& comment,
                                                           const Text& declaration, const Text& body)
{
    return Create(GetContainer(), QarZebContext::ProgramType, name, comment, declaration, body);
}

QarIZebExpression_var QarZebRelationFactory::CreateFunctionalExpression(const Text& name, const Text& comment,
                                                                        const Text& declaration, const Text& body)
{
    return Create(GetContainer(), QarZebContext::ValuationType, name, comment, declaration, body);
}

QarIZebExpression_var QarZebRelationFactory::CreateExpression(const QarIZebType_var& kind, const QarIZebTerm_var& term)
{
    // The short helper is enough: no comment, declaration or body is written, and Replace supplies
    // the content.
    const QarIZebExpression_var made = Create(GetContainer(), kind, "");
    made->Replace(term);
    return made;
}

QarIZebExpression_var QarZebRelationFactory::CopyExpression(const QarIZebExpression_var& expression)
{
    // Null for an expression that isn't a QarZebExpressionFeat, so callers have to check the
    // result. Otherwise the copy is made by this factory, which need not be the one that made the
    // original.
    const auto* own = QarCast<QarZebExpressionFeat>(expression);
    return own ? own->CopyBy(this) : QarIZebExpression_var();
}

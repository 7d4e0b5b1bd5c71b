#include "QarZebParsedBody.h"

#include "QarAssertion.h"
#include "QarZebExprServices.h"
#include "QarZebParseException.h"

#include <algorithm>

template <class Predicate>
static const QarZebRelationKind* FindKind(const Predicate& isMeant)
{
    using Context = QarZebContext;
    using Factory = QarZebTermFactory;

    static const QarZebRelationKind kinds[] = {
        {Context::ProgramType, Context::RelationExpPgType, &Factory::ParseRule},
        {Context::ProgramType, Context::LawType, &Factory::ParseRule},
        {Context::ProgramType, Context::ActionType, &Factory::ParseRule},
        {Context::ValuationType, Context::RelationExpFctType, nullptr},
        {Context::ConstraintType, Context::RelationExpCtrType, &Factory::ParseCheck},
        {Context::OptConstraintExpType, Context::OptConstraintType, &Factory::ParseOptConstraint},
    };
    const auto found = std::ranges::find_if(kinds, isMeant);
    return found == std::end(kinds) ? nullptr : found;
}

const QarZebRelationKind* QarZebRelationKind::Find(const QarIZebType_var& expression)
{
    return FindKind(
        [&](const QarZebRelationKind& kind) { return QarZebExprServices::IsKind(expression, kind.expression); });
}

const QarZebRelationKind& QarZebRelationKind::Of(const QarIZebType_var& relation)
{
    const QarZebRelationKind* found =
        FindKind([&](const QarZebRelationKind& kind) { return kind.relation == relation; });
    QAR_ASSERT(found);
    return *found;
}

QarZebParsedBody::QarZebParsedBody(const QarZebRelationKind& ofKind, QarZebMajordomeParm& names,
                                   const QarIZebParm_var& output, const QarUnicodeString& body)
    : kind(ofKind), text(body)
{
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    const bool isFormula = !kind.parse;
    if (isFormula && !output) return;
    const std::unique_ptr<const QarZebParseError> error(
        isFormula ? factory.ParseFormula(names, QarZebExprServices::DeclaredType(output), text, term)
                  : (factory.*kind.parse)(names, text, term));
    unfit = names.Unfit();
    if (term) parameters = *std::unique_ptr<const QarListValQarBaseUnknown_var>(names.DeduceParms());
    if (isFormula) parameters.Append(output);
}

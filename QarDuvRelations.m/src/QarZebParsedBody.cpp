#include "QarZebParsedBody.h"

#include "QarZebExprServices.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParseException.h"

#include <algorithm>

const QarZebRelationKind* QarZebRelationKind::Find(const QarIZebType_var& expression)
{
    using Context = QarZebContext;
    using Factory = QarZebTermFactory;

    static const QarZebRelationKind kinds[] = {
        {Context::ProgramType, Context::RelationExpPgType, &Factory::ParseRule},
        {Context::ValuationType, Context::RelationExpFctType, nullptr},
        {Context::ConstraintType, Context::RelationExpCtrType, &Factory::ParseCheck},
        {Context::OptConstraintExpType, Context::OptConstraintType, &Factory::ParseOptConstraint},
    };
    const auto isOfKind = [&](const QarZebRelationKind& kind) {
        return QarZebExprServices::IsKind(expression, kind.expression);
    };
    const auto found = std::ranges::find_if(kinds, isOfKind);
    return found == std::end(kinds) ? nullptr : found;
}

QarZebParsedBody::QarZebParsedBody(const QarZebRelationKind& kind, QarZebMajordomeParm& names,
                                   const QarIZebParm_var& output, const QarUnicodeString& text)
{
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    if (!kind.parse && !output) return;
    const std::unique_ptr<const QarZebParseError> error(
        kind.parse ? (factory.*kind.parse)(names, text, term)
                   : factory.ParseFormula(names, QarZebExprServices::DeclaredType(output), text, term));
    if (!term) return;
    const std::unique_ptr<const QarListValQarBaseUnknown_var> used(names.DeduceParms());
    parameters = *used;
    if (!kind.parse) parameters.Append(output);
}

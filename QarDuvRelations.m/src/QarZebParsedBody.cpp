#include "QarZebParsedBody.h"

#include "QarZebExprServices.h"
#include "QarZebParseException.h"

QarZebParsedBody::QarZebParsedBody(const QarZebRelationKind& ofKind, QarZebMajordomeParm& names,
                                   const QarIZebParm_var& output, const QarUnicodeString& body)
    : kind(ofKind), text(body)
{
    const bool isFormula = kind.IsFormula();
    if (isFormula && !output) return;
    const QarIZebType_var result = isFormula ? QarZebExprServices::DeclaredType(output) : QarIZebType_var();
    const std::unique_ptr<const QarZebParseError> error(kind.Parse(names, result, text, term));
    unfit = names.Unfit();
    if (term) parameters = *std::unique_ptr<const QarListValQarBaseUnknown_var>(names.DeduceParms());
    if (isFormula) parameters.Append(output);
}

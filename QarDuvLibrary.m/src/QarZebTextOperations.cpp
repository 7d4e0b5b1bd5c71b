#include "QarZebTextOperations.h"

#include "QarDuvEvaluationError.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebFindSlip.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebShowArgument.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
using Id = QarZebEvaluatorBase::Id;

void JoinTexts(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    QarZebGiveText(result, arguments.Text(1) + arguments.Text(2), context);
}

void JoinTextAndReal(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    QarZebGiveText(result, arguments.Text(1) + QarZebShowArgument(arguments.Parameter(2), context), context);
}

void Search(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    const bool isBackward = arguments.Value(4) && !arguments.Boolean(4);
    result.Valuate(arguments.Text(1).SearchSubString(arguments.Text(2), arguments.Integer(3), isBackward ? 2 : 1));
}

void Extract(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    result.Valuate(arguments.Text(1).SubString(arguments.Integer(2), std::max(arguments.Integer(3), 0)));
}

void Length(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    result.Valuate(arguments.Text(1).GetLengthInChar());
}

void ToString(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    result.Valuate(QarZebShowArgument(arguments.Parameter(1), context));
}

void ToReal(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    const QarUnicodeString text = arguments.Text(1);
    double value = 0;
    if (!QarZebContext::AtoR(text, value))
        QarDuvEvaluationError::RaiseInContext(
            QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "StringNotAReal", {text}) +
                QarZebFindSlip(text),
            context);
    result.Valuate(value);
}

void ToDimension(const QarZebArguments& arguments, QarIZebParm&, const QarZebEvalContext* context)
{
    const QarIZebFunctionFactory_var language = QarZebGlobalFunctions::GetFunctionFactory();
    if (!language) return;
    const QarUnicodeString text = arguments.Text(1);
    const QarIZebMagnitude_var magnitude = QarZebFindMagnitude(arguments.Text(2), context);
    if (!magnitude) return;
    const QarIZebInst_var value = language->ParseAndEval(text, magnitude);
    if (!value)
        QarDuvEvaluationError::RaiseEvaluationError(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                                    "StringNotAReal", &text, context);
    else if (context)
        context->ValuateResult(QarParmDictionary::GetVolatileFactory()->CreateDimension(magnitude, "", value));
}

void GiveNothing(QarIZebParm&) {}
void GiveEmptyText(QarIZebParm& result) { result.Valuate(QarUnicodeString()); }
void GiveZero(QarIZebParm& result) { result.Valuate(0); }
void GiveNotFound(QarIZebParm& result) { result.Valuate(-1); }

constexpr QarZebTextOperation Operations[] = {
    {Id::JoinTexts, &JoinTexts, &GiveNothing}, {Id::JoinTextAndReal, &JoinTextAndReal, &GiveNothing},
    {Id::Search, &Search, &GiveNotFound},      {Id::Extract, &Extract, &GiveEmptyText},
    {Id::Length, &Length, &GiveZero},          {Id::ToString, &ToString, &GiveEmptyText},
    {Id::ToReal, &ToReal, &GiveZero},          {Id::ToDimension, &ToDimension, &GiveZero},
};
} // namespace

const QarZebTextOperation* QarZebTextOperation::Of(Id id)
{
    const auto* found = std::ranges::find(Operations, id, &QarZebTextOperation::id);
    return found == std::end(Operations) ? nullptr : found;
}

void QarZebGiveText(QarIZebParm& result, const QarUnicodeString& text, const QarZebEvalContext* context)
{
    constexpr int longest = 10'000'000;
    if (text.GetLengthInChar() <= longest) return result.Valuate(text);
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "TextTooLong",
                                          {QarUnicodeString::BuildFromNum(longest, "%d")}, context);
}

QarIZebMagnitude_var QarZebFindMagnitude(const QarUnicodeString& name, const QarZebEvalContext* context)
{
    const auto lowered = [](QarUnicodeString text) {
        text.ToLower();
        return text;
    };
    const QarUnicodeString wanted = lowered(name);
    for (const QarIZebMagnitude_var magnitude : *QarZebGlobalFunctions::GetParmDictionary()->Magnitudes())
        if (lowered(magnitude->Name()) == wanted) return magnitude;
    QarDuvEvaluationError::RaiseEvaluationError(QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName,
                                                "InvalidMagnitude", &name, context);
    return NULL_var;
}

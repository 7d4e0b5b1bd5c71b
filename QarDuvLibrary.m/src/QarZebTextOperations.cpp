#include "QarZebTextOperations.h"

#include "QarDuvEvaluationError.h"
#include "QarIZebFunctionFactory.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebShowArgument.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
using Id = QarZebEvaluatorBase::Id;
using Arguments = QarListValQarBaseUnknown_var;

// Null when it isn't given or has no value.
QarIZebInst_var Value(const Arguments& arguments, int i)
{
    const QarIZebParm_var argument = i <= arguments.Size() ? arguments[i] : QarBaseUnknown_var();
    return argument && argument->IsSet() ? argument->Value() : QarIZebInst_var();
}
QarUnicodeString Text(const Arguments& arguments, int i) { return Value(arguments, i)->AsString(); }

void JoinTexts(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    QarZebGiveText(result, Text(arguments, 1) + Text(arguments, 2), context);
}

void JoinTextAndReal(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    QarZebGiveText(result, Text(arguments, 1) + QarZebShowArgument(arguments, 2), context);
}

void Search(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    const QarIZebInst_var start = Value(arguments, 3), forward = Value(arguments, 4);
    const int mode = forward && !forward->AsBoolean() ? 2 : 1;
    result.Valuate(Text(arguments, 1).SearchSubString(Text(arguments, 2), start ? start->AsInteger() : 0, mode));
}

void Extract(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    const int first = Value(arguments, 2)->AsInteger(), count = Value(arguments, 3)->AsInteger();
    result.Valuate(Text(arguments, 1).SubString(first, std::max(count, 0)));
}

void Length(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    result.Valuate(Text(arguments, 1).GetLengthInChar());
}

void ToString(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext*)
{
    result.Valuate(QarZebShowArgument(arguments, 1));
}

void ToReal(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    const QarUnicodeString text = Text(arguments, 1);
    double value = 0;
    if (!QarZebContext::AtoR(text, value))
        QarDuvEvaluationError::RaiseInContext(
            QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "StringNotAReal", {text}),
            context);
    result.Valuate(value);
}

void ToDimension(const Arguments& arguments, QarIZebParm& result, const QarZebEvalContext* context)
{
    const QarIZebFunctionFactory_var language = QarZebGlobalFunctions::GetFunctionFactory();
    if (!language) return;
    const QarUnicodeString text = Text(arguments, 1);
    const QarIZebMagnitude_var magnitude = QarZebFindMagnitude(Text(arguments, 2), context);
    if (!magnitude) return result.Unset();
    const QarIZebInst_var value = language->ParseAndEval(text, magnitude);
    if (!value) {
        QarDuvEvaluationError::RaiseEvaluationError(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                                    "StringNotAReal", &text, context);
        return result.Unset();
    }
    if (context) context->ValuateResult(QarParmDictionary::GetVolatileFactory()->CreateDimension(magnitude, "", value));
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
    result.Unset();
    QarDuvEvaluationError::RaiseInContext(QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName,
                                                          "TextTooLong",
                                                          {QarUnicodeString::BuildFromNum(longest, "%d")}),
                                          context);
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

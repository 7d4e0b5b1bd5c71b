/*
 * Helpers for evaluations that make texts or look up magnitudes. Both the length check and the
 * lookup raise their own error, so a caller only has to stop.
 */
#include "QarZebTextOperations.h"

#include "QarDuvEvaluationError.h"
#include "QarZebGlobalFunctions.h"

bool QarZebIsTooLong(std::u16string_view text, const QarZebEvalContext* context)
{
    constexpr std::size_t longest = 10'000'000;
    // Counts UTF-16 units, so a character outside the basic plane counts twice. Exactly 10,000,000
    // units still pass.
    if (text.size() <= longest) return false;
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "TextTooLong",
                                          {QarNumberText(longest)}, context);
    return true;
}

void QarZebGiveText(QarIZebParm& result, const QarUnicodeString& text, const QarZebEvalContext* context)
{
    if (!QarZebIsTooLong(text.Units(), context)) result.Valuate(text);
}

QarIZebMagnitude_var QarZebFindMagnitude(const QarUnicodeString& name, const QarZebEvalContext* context)
{
    // Takes its text by value, so lowering leaves the caller's name as it was for the error
    // message.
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

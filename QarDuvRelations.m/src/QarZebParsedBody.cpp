#include "QarZebParsedBody.h"

#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarMsgCatalog.h"
#include "QarZebExprServices.h"
#include "QarZebLikelySlips.h"
#include "QarZebMendText.h"
#include "QarZebParseErrors.h"

QarZebParsedBody::QarZebParsedBody(const QarZebRelationKind& ofKind, QarZebMajordomeParm& names,
                                   const QarIZebParm_var& output, const QarUnicodeString& body)
    : kind(ofKind), text(body)
{
    const bool isFormula = kind.IsFormula();
    if (isFormula && !output) return;
    const QarIZebType_var result = isFormula ? QarZebExprServices::DeclaredType(output) : QarIZebType_var();
    const QarErrorScope errors(QarErrorScope::HandOn);
    const std::unique_ptr<const QarZebParseError> mistake(kind.Parse(names, result, text, term));
    unfit = names.Unfit();
    if (term) parameters = *std::unique_ptr<const QarListValQarBaseUnknown_var>(names.DeduceParms());
    if (isFormula) parameters.Append(output);
    if (!mistake) return;
    if (!mistake->changes.empty()) told = QarZebChangeText(text, mistake->changes);
    if (!mistake->changes.empty() || kind.IsProgram()) TellWholeText(names, output, *mistake);
}

// What is wrong with a text that can be read: its units, or a value that hardly anybody means. Null for nothing.
static QarZebParseError* FindSlip(const QarZebParsedBody& text)
{
    const auto slips = QarZebFindLikelySlips(text);
    if (slips && slips->empty()) return nullptr;
    auto* slip = new QarZebParseError("", 0, QarZeb::True);
    slip->changes = slips ? slips->front().changes : QarZebFindMeantRounding(text).changes;
    return slip;
}

// Often the same language led to several mistakes.
void QarZebParsedBody::TellWholeText(QarZebMajordomeParm& names, const QarIZebParm_var& output,
                                     const QarZebParseError& mistake)
{
    const bool hasStatements = kind.IsProgram();
    const auto read = [&](const QarUnicodeString& mended) {
        const QarIZebType_var result = output ? QarZebExprServices::DeclaredType(output) : QarIZebType_var();
        QarIZebTerm_var term;
        QarZebParseError* next = kind.Parse(names, result, mended, term);
        if (next && hasStatements) QarZebMendStatements(*next, names);
        return next ? next : FindSlip(QarZebParsedBody(kind, names, output, mended));
    };
    const QarUnicodeString whole = QarZebMendText(text, read, hasStatements);
    if (!whole.GetLengthInChar() || QarZebTellsAll(mistake, text, whole)) return;
    QarDuvErrorManager::Instance()->ErrorSettle("QarZebParseException", QarErrorScope::Forget);
    told = hasStatements ? QarZebWithSingleBlanks(whole) : whole;
    isToldWhole = true;
    QarMake<QarZebNotParsable>(QarGetNlsString("QarZebErrors", "WholeText", {told}), mistake.line)->Throw();
}

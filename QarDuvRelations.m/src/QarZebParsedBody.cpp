#include "QarZebParsedBody.h"

#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebMendText.h"
#include "QarZebParseErrors.h"
#include "QarZebRoundedAngle.h"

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
    if (!mistake || mistake->changes.empty()) return;
    told = Change;
    if (!kind.IsProgram()) TellWholeText(names, result, *mistake);
}

// Often the same language led to several mistakes.
void QarZebParsedBody::TellWholeText(QarZebMajordomeParm& names, const QarIZebType_var& result,
                                     const QarZebParseError& mistake)
{
    const QarUnicodeString whole =
        QarZebMendText(text, mistake, [&](const QarUnicodeString& mended) -> QarZebParseError* {
            QarIZebTerm_var read;
            if (QarZebParseError* next = kind.Parse(names, result, mended, read)) return next;
            const bool doUnitsFit = kind.DoUnitsFit(names, read);
            const QarUnicodeString inDegrees =
                QarZebRoundedAngle::Mend(mended, read->GetSubExpr(0)->Node(), result == QarParmDictionary::AngleType);
            if (doUnitsFit && inDegrees == mended) return nullptr;
            auto* next = new QarZebParseError("", 0, QarZeb::True);
            if (!(inDegrees == mended)) next->changes = {{0, mended.GetLengthInChar(), inDegrees}};
            return next;
        });
    if (!whole.GetLengthInChar() || QarZebTellsAll(mistake, text, whole)) return;
    QarDuvErrorManager::Instance()->ErrorSettle("QarZebParseException", QarErrorScope::Forget);
    told = Whole;
    QarMake<QarZebNotParsable>(QarGetNlsString("QarZebErrors", "WholeText", {whole}), mistake.line)->Throw();
}

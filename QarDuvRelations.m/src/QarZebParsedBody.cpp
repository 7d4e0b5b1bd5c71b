#include "QarZebParsedBody.h"

#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarLineEnds.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebLikelySlips.h"
#include "QarZebMendText.h"
#include "QarZebNumbersWithUnits.h"
#include "QarZebParseErrors.h"
#include "QarZebTakeOutChoice.h"

#include <utility>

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
    TellWholeText(names, output, *mistake);
}

// What is wrong with a text that can be read: its units, or a value that hardly anybody means. Null for nothing.
static QarZebParseError* FindSlip(const QarZebParsedBody& text)
{
    const QarZebMissingUnits missing;
    const auto slips = QarZebFindLikelySlips(text);
    if (slips && slips->empty()) return nullptr;
    auto* slip = new QarZebParseError("", 0, QarZeb::True);
    slip->changes = QarZebWithUnits(text, missing);
    if (slip->changes.empty()) slip->changes = slips ? slips->front().changes : QarZebFindMeantQuantity(text).changes;
    return slip;
}

// Without its first choice between values, as other languages have them.
static QarUnicodeString TakeOutChoice(const QarUnicodeString& text, const QarZebRelationKind& kind)
{
    if (kind.IsFormula()) return {};
    return kind.IsProgram() ? QarZebTakeOutOfRule(text) : QarZebTakeOutOfCheck(text);
}

// As a relation of that kind understands it, with what has to be told about it. Empty where only the user knows what he
// means.
static QarUnicodeString Mend(const QarUnicodeString& text, const QarZebRelationKind& kind, QarZebMajordomeParm& names,
                             const QarIZebParm_var& output, QarUnicodeString& notes)
{
    notes = "";
    const auto read = [&](const QarUnicodeString& mended) {
        const QarIZebType_var result = output ? QarZebExprServices::DeclaredType(output) : QarIZebType_var();
        QarIZebTerm_var term;
        QarZebParseError* mistake = kind.Parse(names, result, mended, term);
        if (!mistake) return FindSlip(QarZebParsedBody(kind, names, output, mended));
        if (mistake->note.GetLengthInChar()) notes += " " + std::exchange(mistake->note, "");
        if (kind.IsProgram() && QarZebMendStatements(*mistake, names)) return mistake;
        const QarUnicodeString chosen = TakeOutChoice(mended, kind);
        if (chosen.GetLengthInChar()) mistake->changes = {{0, mended.GetLengthInChar(), chosen}};
        return mistake;
    };
    return QarZebMendText(text, read, kind.IsProgram());
}

QarUnicodeString QarZebParsedBody::WholeTextMessage(const QarUnicodeString& notes) const
{
    if (!notes.GetLengthInChar())
        return QarGetNlsString("QarZebErrors", isToldAsRule ? "WholeRule" : "WholeText", {told});
    const QarUnicodeString foreign = QarGetNlsString("QarZebErrors", "Word", {QarInOneLine(text)});
    return QarGetNlsString("QarZebErrors", "ForeignWord", {told, foreign}) + "." + notes;
}

// Often the same language led to several mistakes.
void QarZebParsedBody::TellWholeText(QarZebMajordomeParm& names, const QarIZebParm_var& output,
                                     const QarZebParseError& mistake)
{
    const bool isLaw = kind.relation == QarZebContext::LawType;
    QarUnicodeString notes, whole = Mend(text, kind, names, output, notes);
    const bool isValue = !whole.GetLengthInChar() && output && (kind.IsFormula() || isLaw);
    if (isValue) { // which only a rule can choose
        const QarZebRelationKind& rule = QarZebRelationKind::Of(QarZebContext::RelationExpPgType);
        const QarUnicodeString name = QarZebExprServices::NameForReader(output, names.Publisher());
        whole = Mend(name + " = " + text, rule, names, NULL_var, notes);
        if (notes.GetLengthInChar()) return; // whoever tells the rule leaves them out
    }
    if (!whole.GetLengthInChar()) return;
    isToldWhole = true;
    if (QarZebTellsAll(mistake, text, whole)) return;
    QarDuvErrorManager::Instance()->ErrorSettle("QarZebParseException", QarErrorScope::Forget);
    told = kind.IsProgram() || isValue ? QarZebWithSingleBlanks(whole) : whole;
    isToldAsRule = isValue && !isLaw;
    QarMake<QarZebNotParsable>(WholeTextMessage(notes), mistake.line)->Throw();
}

/*
 * Builds the error text for a loop, conflict or similar trouble between relations. For a loop the
 * constructor first collects which of its own results the relation reads, then tries to write a
 * start that would cure it. Both findings select the catalog key, and the text is filled with the
 * names, that start and the place of the other relation.
 */
#include "QarJUXDuvLoopDetected.h"

#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebParmServices.h"
#include "QarZebRelationFeat.h"
#include "QarZebSourceText.h"

namespace
{
using OwnResults = std::vector<QarZebRelationFeat::OwnResult>;

// Empty too for a null relation or one that isn't a QarZebRelationFeat, so a non-empty list proves
// that the cast in StartOfSums succeeds.
OwnResults ReadBy(const QarIZebRelation_var& relation)
{
    const auto* text = relation ? QarCast<QarZebRelationFeat>(relation) : nullptr;
    return text ? text->OwnResults() : OwnResults();
}

// What lets a rule read the sums that it computes: "Total = 0kg" before all else. Empty when it reads anything else.
QarUnicodeString StartOfSums(const OwnResults& read, const QarIZebRelation_var& rule)
{
    // Must come before the rule is used: it may be null when nothing was read.
    if (read.empty()) return {};
    const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(rule, NULL_var); // also for a new rule
    const QarZebShownNames names = QarCast<QarZebRelationFeat>(rule)->ShownNames(root);
    const auto nameOf = [&](const QarIZebParm_var& parameter) {
        const QarUnicodeString reference = names.ReferenceTo(parameter);
        // A parameter that the rule's text has no reference for gets a name made for the reader.
        return reference.GetLengthInChar() ? reference : QarZebExprServices::NameForReader(parameter, root);
    };
    QarUnicodeString start;
    for (const auto& [sum, use] : read) {
        // One result used in another way spoils the whole proposal, since zero as a start only
        // suits sums.
        if (use != QarZebRelationFeat::OwnResult::Summed) return {};
        const auto value = QarMake<QarZebInst>(QarZebInst::DefaultOf(sum->Type()));
        const QarIZebTerm_var constant = QarZebExprFactory::ExprFactory->CreateConstant(value, "", QarZeb::True);
        // Assignments are joined by a space: "Total = 0kg" and then "Count = 0" give "Total = 0kg
        // Count = 0".
        start += (start.GetLengthInChar() ? " " : "") + nameOf(sum) + " = " + QarZebSourceOf(*constant, nullptr);
    }
    return start;
}

// Reading none of its own results gives LoopAlone; reading them gives LoopOfSums when a start
// could be written, else LoopOfRule.
const char* KeyOfLoop(const OwnResults& read, const QarUnicodeString& start)
{
    if (read.empty()) return "LoopAlone";
    return start.GetLengthInChar() ? "LoopOfSums" : "LoopOfRule";
}

const char* KeyOf(const QarIZebRelation_var& relation, QarJUXDuvLoopDetected::KindOfLoop kind,
                  const QarIZebRelation_var& reason, const OwnResults& read, const QarUnicodeString& start)
{
    switch (kind) {
    case QarJUXDuvLoopDetected::Conflict:
        return reason ? "ConflictWith" : "Conflict";
    case QarJUXDuvLoopDetected::Loop:
        // Only a relation that is its own reason gets the more precise keys.
        return reason == relation ? KeyOfLoop(read, start) : "Loop";
    case QarJUXDuvLoopDetected::SelfActivity:
        return "SelfActivity";
    default:
        return "MeasuredConstraint";
    }
}

QarUnicodeString NameOf(const QarIZebRelation_var& relation)
{
    return relation ? relation->Name() : QarUnicodeString();
}

// Tells the document of the other relation unless both are in the same one: they may have equal names.
QarUnicodeString PlaceOf(const QarIZebRelation_var& other, const QarIZebRelation_var& relation)
{
    const QarDocument* document = QarZebParmServices::GetDocument(other);
    if (!document || document == QarZebParmServices::GetDocument(relation)) return {};
    const QarUnicodeString name = document->DisplayName();
    // A document without a display name has a text of its own, as there is nothing to insert.
    return QarGetNlsString("QarJUXDuvLoopDetected", name.GetLengthInChar() ? "OfDocument" : "OfNewDocument", {name});
}
} // namespace

// The base class starts with blank texts. The message is replaced only if the catalog yields one,
// so a missing entry leaves the blank.
QarJUXDuvLoopDetected::QarJUXDuvLoopDetected(const QarIZebRelation_var& relation, KindOfLoop kind,
                                             const QarIZebRelation_var& reason)
    : QarDuvError(" ", relation, QarJUXErrorSeverity::Error, " ", " "), reason_(reason), kind_(kind)
{
    const OwnResults read = kind == Loop ? ReadBy(relation) : OwnResults();
    const QarUnicodeString start = StartOfSums(read, relation);
    const QarUnicodeString text = QarGetNlsString("QarJUXDuvLoopDetected", KeyOf(relation, kind, reason, read, start),
                                                  {NameOf(relation), NameOf(reason), start, PlaceOf(reason, relation)});
    if (text.GetLengthInChar()) SetMessage(text);
}

// Adds to the parameters already held; a second call doesn't replace those of the first.
void QarJUXDuvLoopDetected::SetAlreadyValuatedParameters(const QarListValQarBaseUnknown_var& parameters)
{
    for (const QarBaseUnknown_var& parameter : parameters) alreadyValuated_.Append(parameter);
}

#include "QarJUXDuvLoopDetected.h"

#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebParmServices.h"
#include "QarZebSourceText.h"

namespace
{
// What lets a rule read its own result: "Width = 0mm" before all else. Empty when it names none that it reads.
QarUnicodeString FirstStatementFor(const QarIZebRelation_var& relation)
{
    if (!relation || relation->Type() != QarZebContext::RelationExpPgType) return {};
    for (const QarIZebParm_var output : *relation->OutParameters()) {
        if (!relation->InParameters()->Locate(output)) continue;
        const auto value = QarMake<QarZebInst>(QarZebInst::DefaultOf(output->Type()));
        const QarIZebTerm_var constant = QarZebExprFactory::ExprFactory->CreateConstant(value, "", QarZeb::True);
        return QarZebExprServices::NameForReader(output, relation->Root()) + " = " + QarZebSourceOf(*constant, nullptr);
    }
    return {};
}

const char* KeyOf(const QarIZebRelation_var& relation, QarJUXDuvLoopDetected::KindOfLoop kind,
                  const QarIZebRelation_var& reason, const QarUnicodeString& start)
{
    switch (kind) {
    case QarJUXDuvLoopDetected::Conflict:
        return reason ? "ConflictWith" : "Conflict";
    case QarJUXDuvLoopDetected::Loop:
        if (reason != relation) return "Loop";
        return start.GetLengthInChar() ? "LoopOfRule" : "LoopAlone";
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
    return QarGetNlsString("QarJUXDuvLoopDetected", name.GetLengthInChar() ? "OfDocument" : "OfNewDocument", {name});
}
} // namespace

QarJUXDuvLoopDetected::QarJUXDuvLoopDetected(const QarIZebRelation_var& relation, KindOfLoop kind,
                                             const QarIZebRelation_var& reason)
    : QarDuvError(" ", relation, QarJUXErrorSeverity::Error, " ", " "), reason_(reason), kind_(kind)
{
    const QarUnicodeString start = kind == Loop ? FirstStatementFor(relation) : QarUnicodeString();
    const QarUnicodeString text = QarGetNlsString("QarJUXDuvLoopDetected", KeyOf(relation, kind, reason, start),
                                                  {NameOf(relation), NameOf(reason), start, PlaceOf(reason, relation)});
    if (text.GetLengthInChar()) SetMessage(text);
}

void QarJUXDuvLoopDetected::SetAlreadyValuatedParameters(const QarListValQarBaseUnknown_var& parameters)
{
    for (const QarBaseUnknown_var& parameter : parameters) alreadyValuated_.Append(parameter);
}

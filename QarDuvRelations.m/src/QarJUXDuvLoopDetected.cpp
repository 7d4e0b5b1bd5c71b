#include "QarJUXDuvLoopDetected.h"

#include "QarMsgCatalog.h"
#include "QarZebContext.h"

namespace
{
const char* KeyOf(const QarIZebRelation_var& relation, QarJUXDuvLoopDetected::KindOfLoop kind,
                  const QarIZebRelation_var& reason)
{
    switch (kind) {
    case QarJUXDuvLoopDetected::Conflict:
        return reason ? "ConflictWith" : "Conflict";
    case QarJUXDuvLoopDetected::Loop:
        if (reason != relation) return "Loop";
        return relation->Type() == QarZebContext::RelationExpPgType ? "LoopOfRule" : "LoopAlone";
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
} // namespace

QarJUXDuvLoopDetected::QarJUXDuvLoopDetected(const QarIZebRelation_var& relation, KindOfLoop kind,
                                             const QarIZebRelation_var& reason)
    : QarDuvError(" ", relation, QarJUXErrorSeverity::Error, " ", " "), reason_(reason), kind_(kind)
{
    const QarUnicodeString text =
        QarGetNlsString("QarJUXDuvLoopDetected", KeyOf(relation, kind, reason), {NameOf(relation), NameOf(reason)});
    if (text.GetLengthInChar()) SetMessage(text);
}

void QarJUXDuvLoopDetected::SetAlreadyValuatedParameters(const QarListValQarBaseUnknown_var& parameters)
{
    for (const QarBaseUnknown_var& parameter : parameters) alreadyValuated_.Append(parameter);
}

#include "QarZebDebugEvaluationExt.h"

#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIAllowUserInfo.h"
#include "QarIZebTerm.h"
#include "QarIZebType.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExpressionSteps.h"

QAR_EXTENSION(QarZebDebugEvaluationExt, "Expression", "QarZebFctExpr", "QarZebParm", "QarZebProc",
              "QarDuvEvaluationError");

using Debug = QarJuxDebugServices;

namespace
{
int currentActivity = 1; // whether nodes are told about
int lastTracedLine = 0;  // so that a line with several instructions shows once

QarUnicodeString Message(const char* key) { return QarGetNlsString("QarZebDebugInfo", key); }

QarUnicodeString FormattedText(const QarUnicodeString& documentText)
{
    QarUnicodeString text = Debug::HTMLEscape(documentText);
    Debug::HTMLFormat(text);
    return text;
}

void AddError(QarUnicodeString& trace, const QarDuvEvaluationError& error)
{
    QarZebReportEntry entry;
    entry.OpenBlock(trace, "<b class=\"Error\">" + Message("DuvError") + "</b><BR>\n");
    trace += FormattedText(error.GetNLSMessage());
    entry.Close(trace);
}

// Empty when the relation has no name for the user.
QarUnicodeString RelationLine(const char* key, const QarIZebRelation_var& relation)
{
    const QarUnicodeString alias = QarAliasOf(relation);
    if (!alias.GetLengthInChar()) return "";
    return "<b class=\"Relation\">" + Message(key) + Debug::HTMLEscape(alias) + "</b><BR>";
}

void OpenExpression(QarUnicodeString& trace, QarZebReportEntry& entry, const QarIZebRelation_var& relation)
{
    lastTracedLine = 0;
    entry.Indent(trace);
    entry.OpenBlock(trace, RelationLine("ExpressionEvaluation", relation));
    const QarIAllowUserInfo_var info = relation;
    if (!info || QarZebExecutionManagerInternal::LevelOfDetails() != QarZebExecutionManager::StepLevel1) return;
    const QarUnicodeString comment = info->GetComment();
    if (comment.GetLengthInChar()) trace += FormattedText(comment) + "<BR>";
}

// Without its kind.
QarUnicodeString NameOf(const QarIZebTerm& term)
{
    const QarUnicodeString identification = term.Identify();
    const int start = identification.SearchSubString(" ") + 1;
    return identification.SubString(start, identification.GetLengthInChar() - start);
}

void OpenTerm(QarUnicodeString& trace, QarZebReportEntry& entry, const QarIZebTerm& term,
              const QarIZebExpression_var& expression)
{
    const int level = QarZebExecutionManagerInternal::LevelOfDetails();
    const bool isRootOfRelation = term.Type()->IsaKindOf(QarZebContext::ProcedureType);
    if (level < QarZebExecutionManager::StepLevel2 || isRootOfRelation) return;

    const QarUnicodeString name = NameOf(term);
    const int line = term.GetLineno();
    const auto lineText = [&] { return Debug::GetExpressionLine(line, QarZebRelationOf(expression), expression); };
    const auto blockHeading = [&] { return Message("ExprBloc") + Debug::HTMLEscape(name) + "\""; };
    const bool isBlock = term.Type() == QarZebContext::ComposedInstrType;

    if (level == QarZebExecutionManager::StepLevel3) {
        entry.Indent(trace);
        entry.OpenBlock(trace, isBlock ? blockHeading() : " " + Debug::HTMLEscape(name));
        if (!isBlock) trace += lineText();
    } else if (isBlock) {
        if (name != "forwhile") return;
        lastTracedLine = 0;
        entry.Indent(trace);
        entry.OpenBlock(trace, blockHeading() + "<BR>");
    } else if (line >= 1 && line != lastTracedLine) {
        lastTracedLine = line;
        entry.Indent(trace);
        trace += "<img src='object.gif'/>\n" + lineText() + "<BR>";
    }
}
} // namespace

HRESULT QarZebDebugEvaluationExt::SetDebugEvaluationActivity(const int& active)
{
    activity_ = active;
    return S_OK;
}

bool QarZebDebugEvaluationExt::IsFollowed(const QarIZebExpression_var& self) const
{
    return Debug::AreAllTracesActive() || (self ? activity_ : currentActivity);
}

HRESULT QarZebDebugEvaluationExt::IsManagedByDebugEvaluation(int& managed)
{
    managed = IsFollowed(this);
    return S_OK;
}

HRESULT QarZebDebugEvaluationExt::GetTrace(QarUnicodeString& trace, unsigned int flags,
                                           const QarIZebExpression_var& expression)
{
    if (const auto* error = QarCast<QarDuvEvaluationError>(GetImpl(0))) {
        if ((flags & StepOpened) && Debug::AreErrorTracesActive()) AddError(trace, *error);
        return E_FAIL;
    }
    if (flags & StepOpened) Open(trace, expression);
    if (flags & StepClosed) Close(trace);
    return S_OK;
}

void QarZebDebugEvaluationExt::Open(QarUnicodeString& trace, const QarIZebExpression_var& expression)
{
    const QarIZebExpression_var self = this;
    const QarIZebTerm_var term = this;
    Step& step = open_.emplace_back(Step{{}, "", currentActivity});
    const bool isFollowed = IsFollowed(self);
    if (self) currentActivity = activity_;
    if (!isFollowed) return;
    if (self) {
        const QarIZebRelation_var relation = QarZebRelationOf(self);
        step.footer = RelationLine("ExpressionFinEvaluation", relation);
        OpenExpression(trace, step.entry, relation);
    } else if (term) {
        OpenTerm(trace, step.entry, *term, expression);
    }
}

void QarZebDebugEvaluationExt::Close(QarUnicodeString& trace)
{
    if (open_.empty()) return; // the session began inside the step
    const Step step = std::move(open_.back());
    open_.pop_back();
    step.entry.Close(trace, step.footer);
    if (!QarIZebExpression_var(this)) return;
    currentActivity = step.outerActivity;
    if (step.entry.HasBlock()) lastTracedLine = 0;
}

#include "QarZebDebugInfoExt.h"

#include "QarIZebExpression.h"
#include "QarJuxDebugServices.h"
#include "QarMsgCatalog.h"
#include "QarZebOpenStep.h"

namespace
{
QarUnicodeString Formatted(QarUnicodeString text)
{
    QarJuxDebugServices::HTMLFormat(text);
    return text;
}

QarUnicodeString Heading(const QarUnicodeString& title)
{
    return "<i class=\"DebugInfo\">" + Formatted(title) + "</i>";
}

bool IsFollowed(const QarIZebExpression_var& expression)
{
    const QarIDebugEvaluation_var debugged = expression;
    int managed = 1;
    return !debugged || (SUCCEEDED(debugged->IsManagedByDebugEvaluation(managed)) && managed);
}
} // namespace

QarZebDebugInfoExt::QarZebDebugInfoExt(const QarUnicodeString& title, int indent,
                                       QarZebExecutionManager::ExecutionStepLevel level)
    : title_(title), indent_(indent), level_(level)
{
}

void QarZebDebugInfoExt::Tell(const char* title, const QarUnicodeString& text,
                              QarZebExecutionManager::ExecutionStepLevel level)
{
    const auto told = QarMake<QarZebDebugInfoExt>(QarGetNlsString("QarZebDebugInfo", title), 1, level);
    told->SetText(text);
    const QarZebOpenStep step([&] { return QarBaseUnknown_var(told); });
}

bool QarZebDebugInfoExt::IsShown() const
{
    return active_ && QarZebExecutionManagerInternal::LevelOfDetails() >= level_;
}

HRESULT QarZebDebugInfoExt::SetDebugEvaluationActivity(const int& active)
{
    active_ = active;
    return S_OK;
}

HRESULT QarZebDebugInfoExt::IsManagedByDebugEvaluation(int& managed)
{
    managed = IsShown();
    return S_OK;
}

HRESULT QarZebDebugInfoExt::GetTrace(QarUnicodeString& trace, unsigned int flags,
                                     const QarIZebExpression_var& expression)
{
    if (flags & StepOpened) Open(trace, IsShown() && IsFollowed(expression));
    if (flags & StepClosed) Close(trace);
    return E_FAIL;
}

void QarZebDebugInfoExt::Open(QarUnicodeString& trace, bool isWanted)
{
    Step& step = open_.emplace_back(Step{{}, title_, text_});
    if (!isWanted) return;
    if (indent_) step.entry.Indent(trace);
    step.entry.OpenBlock(trace, Heading(title_));
    trace += Formatted(text_);
}

void QarZebDebugInfoExt::Close(QarUnicodeString& trace)
{
    if (open_.empty()) return;
    const Step step = std::move(open_.back());
    open_.pop_back();
    if (!step.entry.HasBlock()) return;
    if (text_ != step.text) trace += Formatted(text_);
    step.entry.Close(trace, title_ != step.title ? Heading(title_) : "");
}

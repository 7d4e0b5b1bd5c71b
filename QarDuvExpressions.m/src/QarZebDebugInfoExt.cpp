#include "QarZebDebugInfoExt.h"

#include "QarIZebExpression.h"
#include "QarJuxDebugServices.h"

QarZebDebugInfoExt::QarZebDebugInfoExt(const QarUnicodeString& title, int indent,
                                       QarZebExecutionManager::ExecutionStepLevel level)
    : title_(title), indent_(indent), level_(level)
{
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
    using Debug = QarJuxDebugServices;

    if (const QarIDebugEvaluation_var followed = expression) {
        int managed = 0;
        if (FAILED(followed->IsManagedByDebugEvaluation(managed)) || !managed) return E_FAIL;
    }
    if (!IsShown()) return E_FAIL;
    if (flags & 1) {
        const QarUnicodeString suffix = QarUnicodeString::BuildFromNum(counter_++, "%d");
        QarUnicodeString title = title_, text = text_;
        Debug::HTMLFormat(title);
        Debug::HTMLFormat(text);
        if (indent_) trace += Debug::OpenTab();
        trace += Debug::AddImg(suffix, "ouvrir") + "<i class=\"DebugInfo\">" + title + "</i>" +
                 Debug::OpenDiv(suffix, 0) + text;
    }
    if (flags & 2) {
        trace += Debug::CloseDiv();
        if (indent_) trace += Debug::CloseTab();
    }
    return E_FAIL;
}

#pragma once

#include "QarIDebugEvaluation.h"
#include "QarZebExecutionManager.h"
#include "QarZebReportEntry.h"

#include <vector>

// A step of a debug session with a title and a text of its own, such as the inputs of an expression or a pass of a
// loop. Both may hold markup: whoever sets them escapes what comes from a document (QarJuxDebugServices::HTMLEscape).
class QarZebDebugInfoExt : public virtual QarIDebugEvaluation
{
    QAR_CLASS(QarZebDebugInfoExt, QarBaseUnknown, QarIDebugEvaluation)
  public:
    // indent not 0: what follows inside is nested. It shows from that level of detail on.
    QarZebDebugInfoExt(const QarUnicodeString& title, int indent, QarZebExecutionManager::ExecutionStepLevel level);

    // A step of its own inside the one that is open. The title is a key of the catalog of the debugger.
    static void Tell(const char* title, const QarUnicodeString& text, QarZebExecutionManager::ExecutionStepLevel level);

    // What changes while the step is open shows at its end.
    void SetTitle(const QarUnicodeString& title) { title_ = title; }
    void SetText(const QarUnicodeString& text) { text_ = text; }

    // Always E_FAIL.
    HRESULT GetTrace(QarUnicodeString& trace, unsigned int flags, const QarIZebExpression_var& expression) override;
    HRESULT IsManagedByDebugEvaluation(int& managed) override;
    HRESULT SetDebugEvaluationActivity(const int& active) override;

  private:
    // As the report shows it.
    struct Step {
        QarZebReportEntry entry;
        QarUnicodeString title, text;
    };

    bool IsShown() const;
    void Open(QarUnicodeString& trace, bool isWanted);
    void Close(QarUnicodeString& trace);

    QarUnicodeString title_, text_;
    int active_ = 1;
    int indent_;
    QarZebExecutionManager::ExecutionStepLevel level_;
    std::vector<Step> open_;
};

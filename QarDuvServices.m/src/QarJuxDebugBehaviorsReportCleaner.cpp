/*
 * Marks the steps still held by a debug report as failed, then unregisters them and resets the
 * lists. CleanVariables closes iterations and behaviors before it empties the behavior lists,
 * because both read _BehaviorsList to write their titles. A step's report entry is reached through
 * InfoOf, which gives null for a step that isn't open, so titles and texts must be set before the
 * step is unregistered.
 */
#include "QarJuxDebugBehaviorsReportCleaner.h"

#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarISpecObject.h"
#include "QarIValue.h"
#include "QarJuxDebugServices.h"
#include "QarMsgCatalog.h"
#include "QarZebDebugInfoExt.h"
#include "QarZebExecutionManager.h"

#include <memory>

namespace
{
constexpr const char* LoopType = "LoopImplementation";

QarUnicodeString InRed(const QarUnicodeString& text) { return "<font color=RED>" + text + "</font>"; }

QarUnicodeString Message(const char* key) { return QarGetNlsString("QarJuxDebugBehaviorsReport", key); }

// What the report says about the step. Null when the step is gone with its session.
QarVar<QarZebDebugInfoExt> InfoOf(const QarZebExecutionStep* step)
{
    if (!QarZebExecutionManager::IsOpen(step)) return NULL_var;
    QarIZebType_var type;
    QarBaseUnknown_var source;
    step->GetSource(type, source);
    return QarCast<QarZebDebugInfoExt>(source);
}
} // namespace

void QarJuxDebugBehaviorsReportCleaner::CleanVariables()
{
    CloseIterations();
    CloseBehaviors();
    _BehaviorsList.RemoveAll();
    _BehaviorsWholeList.RemoveAll();
    _LoopBehaviorsList.RemoveAll();
    _LastIteration = 1;
}

void QarJuxDebugBehaviorsReportCleaner::CloseIterations()
{
    // Both entries are fetched while their steps are still registered. The loop gets its failure
    // text only if there is an iteration step, and the iteration gets its numbers only if the
    // whole scope is known too.
    const auto loop = InfoOf(_IterationWholeScope), iteration = InfoOf(_IterationStep);
    if (loop) loop->SetTitle(InRed("Iteration "));
    if (loop && _IterationStep) loop->SetText(Message("IterationFailed"));
    if (iteration) iteration->SetTitle(InRed("Iteration " + (_IterationWholeScope ? IterationNumbers() : "")));
    // The exchange clears the member as it hands over the step, so a second call can't unregister
    // it again. The iteration goes before the loop around it.
    for (QarZebExecutionStep** step : {&_IterationStep, &_IterationWholeScope})
        QarZebExecutionManager::UnregisterExecutionStep(std::exchange(*step, nullptr));
}

// "2 / 5" for the innermost loop; empty when it doesn't tell.
QarUnicodeString QarJuxDebugBehaviorsReportCleaner::IterationNumbers()
{
    // Searched from the end, so the last loop added wins. For loop A, loop B, action, entry 3 is
    // skipped and B answers; if B has no numbers, A isn't asked.
    for (int i = _BehaviorsList.Size(); i >= 1; --i) {
        const QarISpecObject_var behavior = _BehaviorsList[i];
        if (!behavior || behavior->GetType() != LoopType) continue;
        int iteration = 0, count = 0;
        if (FAILED(GetIterationInfos(behavior, iteration, count))) return "";
        return QarNumberText(iteration) + " / " + QarNumberText(count);
    }
    return "";
}

void QarJuxDebugBehaviorsReportCleaner::CloseBehaviors()
{
    for (int i = _ExecutionStepsList.Size(); i >= 1; --i) {
        QarZebExecutionStep* step = _ExecutionStepsList[i];
        if (const auto info = InfoOf(step)) {
            // Both lists count from 1 and go together by position. With 5 steps and 4 behaviors,
            // step 5 gets the failure text but keeps its title.
            const QarISpecObject_var behavior = i <= _BehaviorsList.Size() ? _BehaviorsList[i] : QarBaseUnknown_var();
            if (behavior) {
                const QarUnicodeString name = QarJuxDebugServices::HTMLEscape(behavior->GetName());
                info->SetTitle(IsAMainBehavior(behavior) ? InRed(name) + "<BR>" : InRed("Behavior " + name));
            }
            info->SetText(Message("ExecutionFailed"));
        }
        QarZebExecutionManager::UnregisterExecutionStep(step);
    }
    _ExecutionStepsList.RemoveAll();
}

int QarJuxDebugBehaviorsReportCleaner::IsAMainBehavior(QarBaseUnknown* behavior)
{
    const QarISpecObject_var feature = behavior;
    const QarISpecObject_var father = feature ? feature->GetFather() : QarISpecObject_var();
    return father && father->GetType() == "BehaviorExtensions_Root";
}

HRESULT QarJuxDebugBehaviorsReportCleaner::GetIterationInfos(QarBaseUnknown* object, int& iteration, int& count)
{
    iteration = count = 0;
    const QarISpecObject_var feature = object;
    if (!feature) return E_FAIL;
    // The object may be the loop itself or a child directly under it.
    const QarISpecAttrAccess_var loop = feature->GetType() == LoopType ? feature : feature->GetFather();
    const QarISpecAttrKey_var key = loop ? loop->GetKey("BehaviorParameters") : QarISpecAttrKey_var();
    if (!key) return E_FAIL;
    const std::unique_ptr<QarListValQarISpecObject_var> parameters(loop->GetSpecObjects(key));
    if (!parameters) return E_FAIL;

    bool hasIteration = false, hasCount = false;
    for (const QarISpecObject_var& parameter : *parameters) {
        const QarIValue_var value = parameter;
        if (!value) continue;
        if (parameter->GetName() == "Iteration") hasIteration = SUCCEEDED(value->AsInteger(iteration));
        if (parameter->GetName() == "NumberOfIterations") hasCount = SUCCEEDED(value->AsInteger(count));
    }
    // Both numbers must have been read, otherwise the call fails, though one of them may already
    // be set.
    return hasIteration && hasCount ? S_OK : E_FAIL;
}

#pragma once

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"

// A unit check that has to wait for the values. What doesn't fit is an error of the evaluation then, no warning.
template <class Check>
bool QarZebLateUnitCheck(const Check& fits, const QarZebEvalContext* context)
{
    QarUnicodeString text;
    {
        const QarErrorScope scope(QarErrorScope::Forget);
        if (fits()) return true;
        const auto warnings = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
        if (!warnings.empty()) text = warnings[0]->GetNLSMessage();
    }
    QarDuvEvaluationError::RaiseInContext(text, context);
    return false;
}

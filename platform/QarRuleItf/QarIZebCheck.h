#pragma once

#include "QarKnowledgeInterfaces.h"

// A relation whose result says whether a condition holds. Optimisation constraints answer it with their satisfaction as
// result and nothing else.
class QarIZebCheck : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebCheck)

    // A Boolean; may be null.
    virtual QarIZebParm_var GetResultParameter() = 0;
    virtual QarUnicodeString GetWarningMessage() = 0;
    // Made when it is missing.
    virtual QarIZebParm_var GetWarningMessageParameter() = 0;
    virtual void SetWarningMessage(const char* catalog, const char* key) = 0;
    virtual void SetWarningMessage(const QarUnicodeString& text) = 0;
    // May be null.
    virtual QarIZebParm_var GetSeverityParameter() = 0;
    virtual void SetSeverity(const int& severity) = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Why the last run of a script failed.
class QarIJuxVBScriptError : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxVBScriptError)

    virtual int GetLine() = 0;
    virtual int GetColumn() = 0;
    virtual QarUnicodeString GetSource() = 0;
    virtual QarUnicodeString GetLineText() = 0;
    virtual QarUnicodeString GetDescription() = 0;
    virtual QarUnicodeString GetHelpFile() = 0;
    virtual int GetErrorLine() = 0;
    // Warns the user about the script of that name.
    virtual HRESULT ShowWarning(const QarUnicodeString& name) = 0;
};

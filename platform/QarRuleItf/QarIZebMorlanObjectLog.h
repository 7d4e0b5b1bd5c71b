#pragma once

#include "QarKnowledgeInterfaces.h"

// The log that data management keeps of a sheet whose file it manages. Absent on all others.
class QarIZebMorlanObjectLog : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMorlanObjectLog)

    // 0 attached, 1 compared with a copy, 2 released, 3 has another identifier.
    virtual HRESULT Log(int code, const QarUnicodeString& text) = 0;
};

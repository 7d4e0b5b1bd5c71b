#pragma once

#include "QarKnowledgeInterfaces.h"

// An enumeration type. Its texts are numbered from 1.
class QarIEnumere : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIEnumere)

    virtual int Size() const = 0;
    // Empty outside.
    virtual QarUnicodeString GetText(int number) const = 0;
    // 0 when it is none.
    virtual int GetNumber(const QarUnicodeString& text) const = 0;
};

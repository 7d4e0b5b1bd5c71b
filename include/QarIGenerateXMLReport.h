#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarIGenerateXMLReport);

// Writes a report on the checks of a relations collection. Whoever has such reports binds it to the class of the
// collection.
class QarIGenerateXMLReport : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIGenerateXMLReport)

    virtual HRESULT GenerateXMLReport(const QarUnicodeString& path) = 0;
};

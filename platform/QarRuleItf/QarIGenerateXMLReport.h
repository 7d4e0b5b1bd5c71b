#pragma once

#include "QarUnicodeString.h"

QAR_INTERFACE(QarIGenerateXMLReport);

// Another library of the suite writes reports about checks.
class QarIGenerateXMLReport : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIGenerateXMLReport)

    virtual HRESULT GenerateXMLReport(const QarUnicodeString& path) = 0;
};

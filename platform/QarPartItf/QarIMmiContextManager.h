#pragma once

#include "QarPathElement.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarIMmiContextManager);

// Answered by parts that know where in an assembly they are designed.
class QarIMmiContextManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIMmiContextManager)

    // The paths between which a link to that parameter runs. With one reference each for the caller.
    virtual HRESULT ComputeLinkPaths(QarPathElement* parameter, QarPathElement* context, int option,
                                     QarPathElement*& parameterSide, QarPathElement*& contextSide, int& unused,
                                     QarUnicodeString& unusedText) = 0;
};

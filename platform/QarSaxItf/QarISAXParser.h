#pragma once

#include "QarISAXDocumentHandler.h"
#include "QarISAXErrorHandler.h"
#include "QarISAXInputSource.h"

QAR_INTERFACE(QarISAXParser);

// Reads XML texts. Nothing outside the text is ever read, a document type definition is an error, and the encoding that
// the text declares is ignored, as it is decoded already.
class QarISAXParser : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISAXParser)
    virtual void SetDocumentHandler(QarISAXDocumentHandler* handler) = 0;
    virtual void SetErrorHandler(QarISAXErrorHandler* handler) = 0;
    // E_FAIL for a malformed text, after the handler has heard what stands before the fault.
    virtual HRESULT Parse(QarISAXInputSource* source) = 0;
};

/*
 * Keeps both handlers from one reading to the next, so they are set before Parse and stay until
 * replaced. Either may be null; Parse then skips its calls.
 */
#pragma once

#include "QarISAXParser.h"

// Reads with the expat library.
class QarExpatParser : public virtual QarISAXParser
{
    QAR_CLASS(QarExpatParser, QarBaseUnknown, QarISAXParser)
  public:
    void SetDocumentHandler(QarISAXDocumentHandler* handler) override { documentHandler_ = handler; }
    void SetErrorHandler(QarISAXErrorHandler* handler) override { errorHandler_ = handler; }
    HRESULT Parse(QarISAXInputSource* source) override;

  private:
    QarISAXDocumentHandler_var documentHandler_;
    QarISAXErrorHandler_var errorHandler_;
};

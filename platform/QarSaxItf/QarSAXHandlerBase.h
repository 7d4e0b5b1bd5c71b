/*
 * Gives empty bodies to the callbacks of both handler interfaces, so a derived class overrides
 * just what it needs and one object can serve as both handlers.
 */
#pragma once

#include "QarISAXAttributes.h"
#include "QarISAXDocumentHandler.h"
#include "QarISAXErrorHandler.h"

// Base of handlers: hears everything and does nothing.
class QarSAXHandlerBase : public virtual QarISAXDocumentHandler, public virtual QarISAXErrorHandler
{
    QAR_CLASS(QarSAXHandlerBase, QarBaseUnknown, QarISAXDocumentHandler, QarISAXErrorHandler)
  public:
    void StartDocument() override {}
    void StartElement(const QarUnicodeString&, const QarISAXAttributes&) override {}
    void FatalError(const QarUnicodeString&, int) override {}
};

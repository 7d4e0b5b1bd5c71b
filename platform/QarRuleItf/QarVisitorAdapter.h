#pragma once

#include "QarIVisitor.h"

// Base of visitors: goes everywhere and does nothing.
class QarVisitorAdapter : public virtual QarIVisitor
{
    QAR_CLASS(QarVisitorAdapter, QarBaseUnknown, QarIVisitor)
  public:
    HRESULT Visit(QarBaseUnknown*) override { return S_OK; }
    HRESULT VisitPublisherForRecursion(const QarIParmPublisher_var&) override { return S_OK; }
    int SpecialDataNeeded() override { return 0; }
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Visits the children of a publisher. It may live on the caller's stack: never keep it. Errors that it raises pass
// through the visit.
class QarIVisitor : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIVisitor)

    // Called once for each child, a level before the next. Negative ends the walk at this level and below it.
    virtual HRESULT Visit(QarBaseUnknown* object) = 0;
    // Every publisher asks it before a recursive visit goes down into that child; negative = not into this one.
    virtual HRESULT VisitPublisherForRecursion(const QarIParmPublisher_var& publisher) = 0;
    // Always 0.
    virtual int SpecialDataNeeded() = 0;
};

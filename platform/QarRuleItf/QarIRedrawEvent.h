#pragma once

#include "QarKnowledgeInterfaces.h"

// Shows a node of the document's tree anew. Optional on features, fathers, sets and publishers.
class QarIRedrawEvent : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIRedrawEvent)

    virtual void Redraw() = 0;
    // A child was appended.
    virtual void RedrawChildren() = 0;
    // Before the object is deleted, but not when its document closes.
    virtual void RedrawRemoval() = 0;
};

// For objects that may not be shown. The host may act on it, as a listener does.
void QarRedraw(const QarBaseUnknown_var& object);

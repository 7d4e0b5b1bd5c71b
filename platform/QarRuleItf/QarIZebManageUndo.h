#pragma once

#include "QarKnowledgeInterfaces.h"

// Implemented by features that listen to others: undo and redo take their state back silently.
class QarIZebManageUndo : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebManageUndo)

    // Called before the state is put back, or the feature leaves the document.
    virtual void SuppressEvents() = 0;
    // Called once the state, or the feature, is there again.
    virtual void RestoreEvents() = 0;
};

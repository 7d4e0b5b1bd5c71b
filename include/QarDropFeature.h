#pragma once

#include "QarISpecObject.h"
#include "QarPathElement.h"

// Tells that the user has dropped a feature on others. Reactions to "DragAndDrop" on the dropped feature run.
class QarDropFeature
{
  public:
    // The path leads to what it was dropped on; its features are the targets. Nothing happens without any.
    static void Drop(const QarISpecObject_var& dropped, QarPathElement* path);
};

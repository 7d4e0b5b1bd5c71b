#pragma once

#include "QarISpecObject.h"

// What the knowledge engine asks about features.
class QarSpecObjServices
{
  public:
    // Start-up of the late type above; null at the top.
    static QarISpecObject_var GetSuperType(const QarISpecObject_var& feature);
    // The feature is being deleted, or goes in the same deletion as another one.
    static int WillBeRemoved(const QarISpecObject_var& feature);
    // It goes because its document closes. Lists then keep the entry.
    static int IsUnderRemoveForCloseContext(const QarISpecObject_var& feature);
};

// The feature of another document becomes an input of the root, which isn't stored, or no longer is one.
void QarSpecAddINUpdateExternal(const QarISpecObject_var& root, const QarISpecObject_var& input, int);
void QarSpecRemoveINExternal(const QarISpecObject_var& root, const QarISpecObject_var& input);

// Whether the container holds what was copied last. The clipboard has none.
inline int QarSpecIsClipSource(const QarIContainer_var&) { return 0; }

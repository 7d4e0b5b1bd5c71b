#pragma once

#include "QarKnowledgeInterfaces.h"

// Collects the objects that an action makes while it runs and doesn't need afterwards. Answered by actions.
class QarIJuxGarbageCollector : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxGarbageCollector)

    // Forgets the objects without deleting them.
    virtual void Clear() = 0;
    virtual void AddObject(const QarBaseUnknown_var& object) = 0;
    virtual void RemoveObject(const QarBaseUnknown_var& object) = 0;
    // Appends what it has deleted to the list, which may be null.
    virtual void DeleteObjects(QarListValQarBaseUnknown_var* deleted) = 0;
    virtual void ClearAll() = 0;
};

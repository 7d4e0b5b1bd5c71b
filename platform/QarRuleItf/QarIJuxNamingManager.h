#pragma once

#include "QarKnowledgeInterfaces.h"

// Writes the paths by which objects are named, and finds objects by them. One object, given by
// QarGlobalFunctions2::GetNamingManager.
class QarIJuxNamingManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxNamingManager)

    virtual void SetMode(int mode) = 0;
    virtual int GetMode() = 0;
    virtual void ResetCache() = 0;
    // Path relative to the context, names joined with a backslash. Context and rootName may be null.
    virtual QarUnicodeString GetName(const QarBaseUnknown_var& object, const QarBaseUnknown_var& context, int validate,
                                     int qualify, QarUnicodeString* rootName) = 0;
    virtual QarBaseUnknown_var FindObjectByName(const QarUnicodeString& name) = 0;
    // Always 0.
    virtual int Reserved() = 0;
    // To be called after a renaming, or when a child was appended.
    virtual void MarkToRecompute(const QarBaseUnknown_var& object) = 0;
};

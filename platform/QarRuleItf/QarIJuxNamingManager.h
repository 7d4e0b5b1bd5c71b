#pragma once

#include "QarKnowledgeInterfaces.h"

// One object of late type "QarZebRuse", whose extension is the engine's; the platform makes it on first use and gives
// it with QarGlobalFunctions2::GetNamingManager (null must be possible).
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
    // 0.
    virtual int Reserved() = 0;
    // After a renaming or when a child was appended.
    virtual void MarkToRecompute(const QarBaseUnknown_var& object) = 0;
};

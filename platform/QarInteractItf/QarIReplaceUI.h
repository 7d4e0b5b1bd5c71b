#pragma once

#include "QarKnowledgeInterfaces.h"

class QarIPathAccess;

QAR_INTERFACE(QarIReplaceUI);

// Tells which object the user means who picks another one for an element that a feature uses.
class QarIReplaceUI : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIReplaceUI)

    // The source gives the path of what was picked. E_FAIL when nothing on it can take the place.
    virtual HRESULT FindReplacement(const QarUnicodeString& role, QarIPathAccess* source, const QarBaseUnknown_var& old,
                                    QarBaseUnknown_var& chosen) = 0;
};

#pragma once

#include "QarKnowledgeInterfaces.h"

// Puts another element in the place of one that a feature uses. `role` names the attribute that holds it.
class QarIReplace : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIReplace)

    // Tells whether the element may come; else the message says why not.
    virtual HRESULT IsElementValidForReplace(const QarUnicodeString& role, const QarBaseUnknown_var& element,
                                             QarUnicodeString& message, int& valid, const QarBaseUnknown_var& old) = 0;
    // A null element: the old one is deleted.
    virtual HRESULT Replace(const QarUnicodeString& role, QarBaseUnknown_var& element,
                            const QarBaseUnknown_var& old) = 0;
};

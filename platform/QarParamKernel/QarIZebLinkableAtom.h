#pragma once

#include "QarILinkableObject.h"

// What a semantic link leads to.
class QarIZebLinkableAtom : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebLinkableAtom)

    // With one reference for the caller.
    virtual HRESULT getComponent(QarBaseUnknown*& component) = 0;
    virtual HRESULT getComponentObject(QarBaseUnknown_var& object) = 0;
    virtual HRESULT ComputeTechnoPath(const QarBaseUnknown_var& from, const QarBaseUnknown_var& to,
                                      QarUnicodeString& text1, QarUnicodeString& text2, QarUnicodeString& text3) = 0;
    virtual QarILinkableObject_var getLinkableObject(const QarBaseUnknown_var& object) = 0;
};

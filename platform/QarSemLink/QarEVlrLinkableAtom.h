#pragma once

#include "QarIZebLinkableAtom.h"

// Base of extensions that make their object the target of a semantic link. It has no technological path.
class QarEVlrLinkableAtom : public virtual QarIZebLinkableAtom
{
    QAR_CLASS(QarEVlrLinkableAtom, QarBaseUnknown)
  public:
    HRESULT getComponent(QarBaseUnknown*& component) override
    {
        component = QarGive(Target());
        return component ? S_OK : E_FAIL;
    }
    HRESULT getComponentObject(QarBaseUnknown_var& object) override
    {
        object = Target();
        return object ? S_OK : E_FAIL;
    }
    HRESULT ComputeTechnoPath(const QarBaseUnknown_var&, const QarBaseUnknown_var&, QarUnicodeString& text1,
                              QarUnicodeString& text2, QarUnicodeString& text3) override
    {
        text1 = text2 = text3 = "";
        return S_OK;
    }
    QarILinkableObject_var getLinkableObject(const QarBaseUnknown_var& object) override { return object; }

  protected:
    virtual QarBaseUnknown_var Target() const { return GetImpl(0); }
};

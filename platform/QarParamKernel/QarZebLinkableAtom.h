#pragma once

#include "QarIZebLinkableAtom.h"

// Makes any object the target of a semantic link. It has no technological path.
class QarZebLinkableAtom : public virtual QarIZebLinkableAtom
{
    QAR_CLASS(QarZebLinkableAtom, QarBaseUnknown, QarIZebLinkableAtom)
  public:
    explicit QarZebLinkableAtom(const QarBaseUnknown_var& object) : object_(object) {}

    HRESULT getComponent(QarBaseUnknown*& component) override
    {
        component = QarGive(object_);
        return component ? S_OK : E_FAIL;
    }
    HRESULT getComponentObject(QarBaseUnknown_var& object) override
    {
        object = object_;
        return object ? S_OK : E_FAIL;
    }
    HRESULT ComputeTechnoPath(const QarBaseUnknown_var&, const QarBaseUnknown_var&, QarUnicodeString& text1,
                              QarUnicodeString& text2, QarUnicodeString& text3) override
    {
        text1 = text2 = text3 = "";
        return S_OK;
    }
    QarILinkableObject_var getLinkableObject(const QarBaseUnknown_var& object) override { return object; }

  private:
    QarBaseUnknown_var object_;
};

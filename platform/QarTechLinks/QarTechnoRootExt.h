#pragma once

#include "QarITechnoLinkable.h"

// Builds paths through a product structure and resolves them. A kind of link derives from it, and tells its protocol
// and the objects at which paths begin; by itself it names none. It answers nothing: the derived class names its
// interface.
class QarTechnoRootExt : public virtual QarITechnoLinkable
{
    QAR_CLASS(QarTechnoRootExt, QarBaseUnknown)
  public:
    HRESULT GetPathName(const QarListPtrQarITechnoLinkable& products, QarBaseUnknown* object, wchar_t*& path) override;
    HRESULT GetObject(const wchar_t* path, const IID& interfaceId, void** object) override;
    HRESULT GetPathObject(const wchar_t* path, const IID& interfaceId, QarListPtrQarITechnoLinkable* products,
                          void** object) override;

    HRESULT ListLinkableObjects(QarListValQarBaseUnknown_var*) override { return S_OK; }
    HRESULT GetObjectName(QarBaseUnknown*, wchar_t*&) override { return S_OK; }
    HRESULT GetNamedObject(const wchar_t*, const IID&, void**) override { return S_OK; }

  protected:
    // The text as it is handed out.
    static wchar_t* Give(const QarUnicodeString& text);
};

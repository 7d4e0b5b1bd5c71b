#pragma once

#include "QarKnowledgeInterfaces.h"

// Leads from an object through a product structure to what other products publish, and back. Also answered by each
// product on such a way.
//
// A path has one step "kind:name" for each product, that of the object first, and one for the publication:
// "Product:Plane!Product:Wing!Publication:Span". Texts that are handed out are freed by the caller with delete[].
class QarITechnoLinkable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITechnoLinkable)

    // Makes a path, which the next two operations resolve.
    virtual HRESULT GetPathName(const QarListPtrQarITechnoLinkable& products, QarBaseUnknown* object,
                                wchar_t*& path) = 0;
    // The publication, or what it shows when only that answers the interface.
    virtual HRESULT GetObject(const wchar_t* path, const IID& interfaceId, void** object) = 0;
    // Also appends the products that were passed, each with a reference for the caller, even when the way ends early.
    virtual HRESULT GetPathObject(const wchar_t* path, const IID& interfaceId, QarListPtrQarITechnoLinkable* products,
                                  void** object) = 0;

    // The kind of link, and the named objects at which its paths can begin.

    virtual HRESULT GetProtocol(wchar_t*& protocol) = 0;
    virtual HRESULT ListLinkableObjects(QarListValQarBaseUnknown_var* objects) = 0;
    virtual HRESULT GetObjectName(QarBaseUnknown* object, wchar_t*& name) = 0;
    virtual HRESULT GetNamedObject(const wchar_t* name, const IID& interfaceId, void** object) = 0;
};

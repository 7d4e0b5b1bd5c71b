#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by a feature whose attributes can have entries that are links to what another product publishes. Entries
// count as in QarISpecAttrAccess. Objects and paths that are handed out carry references for the caller.
class QarISpecAttrTechno : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecAttrTechno)

    virtual int IsTechno(const QarISpecAttrKey_var& key) = 0;
    // Success without an object is possible.
    virtual HRESULT GetLinkedObject(const QarISpecAttrKey_var& key, QarBaseUnknown*& object, int, int index) = 0;
    virtual HRESULT GetLinkedObjectWithPath(const QarISpecAttrKey_var& key, QarBaseUnknown*& object,
                                            QarListPtrQarITechnoLinkable* path, int, int index) = 0;
    // Empty for an entry of a list that is no link.
    virtual HRESULT GetLinkText(const QarISpecAttrKey_var& key, QarUnicodeString& text, int index) = 0;
    // Makes the entry a link.
    virtual HRESULT SetLinkText(const QarISpecAttrKey_var& key, int index, const QarUnicodeString& text) = 0;
};

/*
 * Keeps no state of its own: links recorded through one object are shared with all others and with
 * InverseLinks, so each object can be dropped after its call.
 */
#pragma once

#include "QarIPrdTechnoLinksObject.h"

#include <vector>

// Made for one call.
class QarPrdTLObject : public virtual QarIPrdTechnoLinksObject
{
    QAR_CLASS(QarPrdTLObject, QarBaseUnknown, QarIPrdTechnoLinksObject)
  public:
    HRESULT GetPathToPublication(const QarosProduct_var& context, const QarosProduct_var& owner,
                                 const QarUnicodeString& publication, QarListPtrQarITechnoLinkable*& products,
                                 QarBaseUnknown*& object, int& unused) override;
    HRESULT RecordInverseLink(const QarISpecObject_var& relation, const QarBaseUnknown_var& publication,
                              int depth) override;
    HRESULT RemoveInverseLinks(const QarISpecObject_var& relation) override;

    // For whoever renames or deletes something: the relations to tell.
    struct InverseLink {
        QarISpecObject_var relation;
        QarBaseUnknown_var publication;
        int depth; // products on the way
    };
    // The list is a copy, so links can be recorded or removed while the caller walks through it.
    static std::vector<InverseLink> InverseLinks();
};

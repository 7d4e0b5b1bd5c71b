#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarosProduct.h"

QAR_INTERFACE(QarIPrdTechnoLinksObject);

// What a product structure does for technological links.
class QarIPrdTechnoLinksObject : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPrdTechnoLinksObject)

    // A new list of the products from the context down to the owner, both included, each with a reference for the
    // caller; empty when the publication can't be reached. The publication comes with a reference, too.
    virtual HRESULT GetPathToPublication(const QarosProduct_var& context, const QarosProduct_var& owner,
                                         const QarUnicodeString& publication, QarListPtrQarITechnoLinkable*& products,
                                         QarBaseUnknown*& object, int& unused) = 0;
    // The relation uses that publication from now on and wants to hear when it, or one of that many products on the way
    // to it, gets another name or goes.
    virtual HRESULT RecordInverseLink(const QarISpecObject_var& relation, const QarBaseUnknown_var& publication,
                                      int depth) = 0;
    virtual HRESULT RemoveInverseLinks(const QarISpecObject_var& relation) = 0;
};

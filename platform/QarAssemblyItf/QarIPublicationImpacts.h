#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIPublicationImpacts);
QAR_INTERFACE(QarIPublicationImpacts2);

// Implemented by relations: called when a publication that they use goes, comes back or is listed.
class QarIPublicationImpacts : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPublicationImpacts)

    virtual void WarnOrDelete(QarBaseUnknown* owner) = 0;
    virtual void ChangePath(QarBaseUnknown_var& product, int depth) = 0;
    virtual void Reconnect() = 0;
    // What uses the publication, for the user: its kind, its name and its product.
    virtual void GetInformation(QarUnicodeString& type, QarUnicodeString& name, QarUnicodeString& product) = 0;
    virtual void ChangePubName(QarUnicodeString& newName, QarBaseUnknown_var& publication) = 0;
    virtual QarBaseUnknown* GetPublication() = 0;
};

// The same, called when a publication or a product on its path gets another name.
class QarIPublicationImpacts2 : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPublicationImpacts2)

    virtual void ChangePubName(QarUnicodeString& newName, QarBaseUnknown_var& publication,
                               QarBaseUnknown_var& product) = 0;
    virtual void ChangePath(QarBaseUnknown_var& publication, QarBaseUnknown_var& product, int depth) = 0;
};

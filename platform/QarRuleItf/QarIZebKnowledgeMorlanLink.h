#pragma once

#include "QarKnowledgeInterfaces.h"

// Stored in place of an object of another document that data management keeps: a semantic link. None is made without
// that product.
class QarIZebKnowledgeMorlanLink : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebKnowledgeMorlanLink)

    // What the link designates. Fails while that is out of reach. The option is 0.
    virtual HRESULT GetParameter(QarBaseUnknown_var& object, int option) = 0;
    // The stand-in that the link keeps.
    virtual HRESULT GetHeldParameter(QarBaseUnknown_var& object) = 0;
    // Who is told when the object comes within reach; may be null.
    virtual void SetListener(const QarIZebKnowledgeMorlanLinkListener_var& listener) = 0;
};

class QarIZebKnowledgeMorlanLinkListener : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebKnowledgeMorlanLinkListener)

    virtual void OnLinkChanged(const QarIZebKnowledgeMorlanLink_var& link) = 0;
};

// Asked of the cluster set of the object that gets the link.
class QarIZebKnowledgeMorlanLinkFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebKnowledgeMorlanLinkFactory)

    enum QarZebAttrInOut { LinkOther = 0, LinkInput = 1 };

    // The texts are empty, the mode is 1.
    virtual HRESULT CreateLink(const QarUnicodeString& text1, const QarUnicodeString& text2,
                               const QarUnicodeString& text3, const QarIZebLinkableAtom_var& atom,
                               const QarBaseUnknown_var& object, int mode, QarZebAttrInOut direction,
                               QarIZebKnowledgeMorlanLink_var& link) = 0;
};

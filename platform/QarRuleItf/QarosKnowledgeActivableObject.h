#pragma once

#include "QarosKnowledgeObject.h"

QAR_INTERFACE(QarosKnowledgeActivableObject, QarosKnowledgeObject);

// A knowledge object that can be switched on and off: a relation, a reaction or a loop.
class QarosKnowledgeActivableObject : public virtual QarosKnowledgeObject
{
    QAR_INTERFACE_CLASS(QarosKnowledgeActivableObject)

    virtual HRESULT get_Activated(short& activated) = 0;
    virtual HRESULT Activate() = 0;
    virtual HRESULT Deactivate() = 0;
};

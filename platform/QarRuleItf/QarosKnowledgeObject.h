#pragma once

#include "QarosBase.h"

QAR_INTERFACE(QarosKnowledgeObject, QarosBase);

// A parameter set, relation, sheet or other knowledge object, as scripts see it. Flags go out as VARIANT_TRUE or
// VARIANT_FALSE; whatever isn't 0 comes in as true.
class QarosKnowledgeObject : public virtual QarosBase
{
    QAR_INTERFACE_CLASS(QarosKnowledgeObject)

    virtual HRESULT get_Hidden(short& hidden) = 0;
    virtual HRESULT put_Hidden(const short& hidden) = 0;
    virtual HRESULT get_IsConst(short& constant) = 0;
    virtual HRESULT put_IsConst(const short& constant) = 0;
};

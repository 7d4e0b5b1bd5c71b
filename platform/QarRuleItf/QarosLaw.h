#pragma once

#include "QarosRelation.h"

QAR_INTERFACE(QarosLaw, QarosRelation);

// A law as scripts see it.
class QarosLaw : public virtual QarosRelation
{
    QAR_INTERFACE_CLASS(QarosLaw)

    virtual HRESULT CreateFormalParameter(BSTR name, BSTR typeName) = 0;
    // The first of that name.
    virtual HRESULT DeleteFormalParameter(BSTR name) = 0;
};

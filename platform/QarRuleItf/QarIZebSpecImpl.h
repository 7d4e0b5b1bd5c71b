#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by stored expressions only: tells them from volatile ones.
class QarIZebSpecImpl : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebSpecImpl)

    virtual QarBaseUnknown* GetUnderlyingObject() const = 0;
};

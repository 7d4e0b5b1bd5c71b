#pragma once

#include "QarAttributeInfos.h"
#include "QarKnowledgeInterfaces.h"

// The attributes of a type or object.
class QarIAttributesDescription : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAttributesDescription)

    // Own attributes, then those of the super types.
    virtual void List(QarListValQarAttributeInfos& attributes, int inherited = 1) const = 0;
    // Super types included. A new object, deleted by the caller, or null.
    virtual QarAttributeInfos* FindByName(const QarUnicodeString& name) const = 0;
    virtual QarAttributeInfos* FindByNLSName(const QarUnicodeString& name) const = 0;
};

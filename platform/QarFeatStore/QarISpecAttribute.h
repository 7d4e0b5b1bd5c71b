/*
 * Abstract access to one attribute: owner, key, name and kinds can only be read through it, while
 * the quality can also be changed.
 */
#pragma once

#include "QarKnowledgeInterfaces.h"

// One attribute of one feature.
class QarISpecAttribute : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecAttribute)

    virtual QarISpecObject_var GetOwner() const = 0;
    virtual QarISpecAttrKey_var GetKey() const = 0;
    virtual QarUnicodeString GetName() const = 0;
    virtual int GetKind() const = 0;
    virtual int GetElementKind() const = 0;
    // 0 neutral, 1 input, 2 output.
    virtual int GetQuality() const = 0;
    virtual void SetQuality(int quality) = 0;
};

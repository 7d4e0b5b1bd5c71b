#pragma once

#include "QarKnowledgeInterfaces.h"

// Finds resources by set and name, and is told of evaluated objects. Optional on the type dictionary.
class QarIApplicationResourcesManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIApplicationResourcesManager)

    virtual HRESULT GetResource(const QarUnicodeString& set, const QarUnicodeString& name, const QarUnicodeString& text,
                                const QarZeb::Boolean& first, const QarZeb::Boolean& second,
                                QarBaseUnknown_var& resource, const QarBaseUnknown_var& context,
                                const QarZeb::Boolean& third) = 0;
    virtual void ObjectEvaluated(const QarBaseUnknown_var& object) = 0;
};

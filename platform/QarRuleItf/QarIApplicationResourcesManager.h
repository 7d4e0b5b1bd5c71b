#pragma once

#include "QarKnowledgeInterfaces.h"

// Optional on the type dictionary, none by default. Called with an empty text, true, false and true; negative = not
// found. The second is told of each evaluated relation that is no pattern.
class QarIApplicationResourcesManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIApplicationResourcesManager)

    virtual HRESULT GetResource(const QarUnicodeString& set, const QarUnicodeString& name, const QarUnicodeString& text,
                                const QarZeb::Boolean& flag1, const QarZeb::Boolean& flag2,
                                QarBaseUnknown_var& resource, const QarBaseUnknown_var& context,
                                const QarZeb::Boolean& flag3) = 0;
    virtual void ObjectEvaluated(const QarBaseUnknown_var& object) = 0;
};

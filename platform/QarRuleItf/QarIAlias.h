#pragma once

#include "QarKnowledgeInterfaces.h"

// The name that the user sees, which also stands in messages, paths and searches of scripts. Optional on any object.
class QarIAlias : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAlias)

    virtual void SetAlias(const QarUnicodeString& alias) = 0;
    virtual QarUnicodeString GetAlias() const = 0;
};

// Empty for what has none.
inline QarUnicodeString QarAliasOf(const QarBaseUnknown_var& object)
{
    const QarIAlias_var named = object;
    return named ? named->GetAlias() : QarUnicodeString();
}

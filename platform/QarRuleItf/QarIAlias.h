#pragma once

#include "QarKnowledgeInterfaces.h"

// Name that the user sees; goes into messages, paths (compared exactly) and searches by scripts. The engine answers
// for knowledge features, the platform for every other feature: the name given, else the display name. Optional on
// any object: callers then write an empty text, and a renaming has no effect.
class QarIAlias : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAlias)

    virtual void SetAlias(const QarUnicodeString& alias) = 0;
    virtual QarUnicodeString GetAlias() const = 0;
};

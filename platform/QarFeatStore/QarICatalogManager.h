#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarICatalogManager);

// Answered by containers.
class QarICatalogManager : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarICatalogManager)

    // Makes the start-ups of a catalog ready for features of that container. With one reference for the caller, who
    // needs the object for nothing else.
    virtual HRESULT RetrieveCatalog(const QarUnicodeString& catalog, const char* containerClass,
                                    QarBaseUnknown*& object) = 0;
};

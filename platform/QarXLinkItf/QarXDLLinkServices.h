#pragma once

#include "QarDocument.h"
#include "QarIXDLLinkFactory.h"

class QarXDLLinkServices
{
  public:
    // What keeps the links of that document. Null while no product adds it to documents.
    static QarBaseUnknown_var GetLinkContainer(QarDocument* document, int /*create*/)
    {
        return QarIXDLLinkFactory_var(document);
    }
};

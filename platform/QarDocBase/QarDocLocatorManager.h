#pragma once

#include "QarIDocEnvironment.h"

// Finds documents that other documents name.
class QarDocLocatorManager
{
  public:
    static QarDocLocatorManager* GetDocLocatorManager();

    // The document as the source document sees it: where its identifier says or, when no file is there, the file of the
    // same name beside the source.
    HRESULT Retrieve(QarIDocId* id, QarIDocId* source, void* searchList, QarDocDescriptor& descriptor);
};

/*
 * Compares identifiers by their real paths; a null one equals nothing, not even another null.
 */
#include "QarDocIdServices.h"

#include "QarFileId.h"

int QarDocIdServices::Compare(QarIDocId* a, QarIDocId* b)
{
    return a && b && (a == b || QarFileId::RealPath(a->GetPath()) == QarFileId::RealPath(b->GetPath()));
}

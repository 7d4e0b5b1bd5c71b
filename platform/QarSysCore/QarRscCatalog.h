#pragma once

#include "QarUnicodeString.h"

// Catalogs of resources: texts by key that are not for the user.
class QarRscCatalog
{
  public:
    // Loads from that folder only; an unreadable file adds nothing and gives 0.
    static int LoadRscCatalog(const QarString& name, const QarUnicodeString& folder);
    // 0 when the key is not defined, which ends a numbered series. Looks for a catalog that is not loaded yet.
    static int BuildResource(const QarString& catalog, const QarString& key, QarUnicodeString& text);
};

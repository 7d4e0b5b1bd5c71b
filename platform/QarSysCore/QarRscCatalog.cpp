/*
 * Loads and reads catalogs with the ending .QarRsc through QarCatalog; BuildResource leaves the
 * caller's text as it was when it returns 0.
 */
#include "QarRscCatalog.h"

#include "QarCatalog.h"

int QarRscCatalog::LoadRscCatalog(const QarString& name, const QarUnicodeString& folder)
{
    return QarCatalog::Load(name, ".QarRsc", folder);
}

int QarRscCatalog::BuildResource(const QarString& catalog, const QarString& key, QarUnicodeString& text)
{
    const QarCatalog* resources = QarCatalog::Find(catalog, ".QarRsc");
    const QarUnicodeString* found = resources ? resources->Text(key) : nullptr;
    if (!found) return 0;
    text = *found;
    return 1;
}

/*
 * Finds a container of a document by its name or makes it first; asking to make one that exists
 * just returns it.
 */
#include "QarApplicativeContainers.h"

HRESULT QarGetApplicativeContainer(QarDocument* document, const QarUnicodeString& name, const IID& id, void** container)
{
    *container = nullptr;
    const QarContainer* found = document ? document->FindContainer(name) : nullptr;
    return found ? found->QueryInterface(id, container) : E_FAIL;
}

HRESULT QarCreateApplicativeContainer(void** container, QarDocument* document, const QarUnicodeString& name,
                                      const IID& id, const char*, const QarUnicodeString&)
{
    *container = nullptr;
    // A name that can't be declared as a type fails before the document is touched.
    if (!QarContainer::DeclareType(name.CastToCharPtr())) return E_FAIL;
    if (document && !document->FindContainer(name)) document->AddContainer(name);
    // A null document was passed over above and gives E_FAIL here.
    return QarGetApplicativeContainer(document, name, id, container);
}

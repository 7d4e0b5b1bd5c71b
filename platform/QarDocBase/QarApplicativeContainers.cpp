#include "QarApplicativeContainers.h"

#include "QarMetaClass.h"

HRESULT QarGetApplicativeContainer(QarDocument* document, const QarUnicodeString& name, const IID& id, void** container)
{
    *container = nullptr;
    const QarContainer* found = document ? document->FindContainer(name) : nullptr;
    return found ? found->QueryInterface(id, container) : E_FAIL;
}

HRESULT QarCreateApplicativeContainer(void** container, QarDocument* document, const QarUnicodeString& name,
                                      const IID& id, const char* type, const QarUnicodeString&)
{
    if (document && !document->FindContainer(name)) {
        QarMetaClass::Declare(name.CastToCharPtr(), type);
        document->AddContainer(name);
    }
    return QarGetApplicativeContainer(document, name, id, container);
}

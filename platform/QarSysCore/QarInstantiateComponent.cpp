#include "QarInstantiateComponent.h"

#include "QarICreateInstance.h"
#include "QarMetaClass.h"

// A null result leaves the choice to the class of that name.
static QarBaseUnknown_var AskCreators(QarMetaClass& type)
{
    for (const QarClassInfo* extension : type.FindExtensions(IID_QarICreateInstance)) {
        const QarICreateInstance_var creator(QarTake(extension->create()));
        QarBaseUnknown* made = nullptr;
        if (creator && SUCCEEDED(creator->CreateInstance(&made)) && made) return QarTake(made);
    }
    return NULL_var;
}

HRESULT QarInstantiateComponent(const char* name, const IID& id, void** object)
{
    *object = nullptr;
    QarMetaClass* type = QarMetaClass::Find(name);
    if (!type) return E_FAIL;
    QarBaseUnknown_var made = AskCreators(*type);
    if (!made && type->GetClass()) made = QarTake(type->GetClass()->create());
    return made ? made->QueryInterface(id, object) : E_FAIL;
}

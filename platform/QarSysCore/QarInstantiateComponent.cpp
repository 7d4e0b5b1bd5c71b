#include "QarInstantiateComponent.h"

#include "QarICreateInstance.h"
#include "QarMetaClass.h"

// The object that an extension of the type makes. When it is null, the class with the name of the type makes one.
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

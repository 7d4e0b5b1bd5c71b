#include "TestDocument.h"

#include "QarDocumentServices.h"
#include "QarISpecAttribute.h"
#include "QarMetaClass.h"
#include "QarStartUps.h"

#include <map>
#include <utility>

static QarDocument* document = nullptr;

QarIContainer_var TestContainer()
{
    if (!document) document = QarDocumentServices::New("QarPart");
    return document->Containers().front();
}

void CloseTestContainer()
{
    if (document) QarDocumentServices::Remove(std::exchange(document, nullptr));
}

QarISpecObject_var MakeStored(const char* lateType, const char* base, const char* name)
{
    static auto& own = *new std::map<std::string, QarVar<QarSpecObject>>;
    QarVar<QarSpecObject> startUp = QarStartUps::Find(lateType);
    if (!startUp) startUp = own[lateType];
    if (!startUp) startUp = own[lateType] = QarMake<QarSpecObject>(QarMetaClass::Declare(lateType, base));
    return startUp->Instanciate(name, TestContainer());
}

QarISpecObject_var AddChild(const QarISpecObject_var& father, const char* list, const QarISpecObject_var& child)
{
    QarISpecAttrAccess_var(father)->SetSpecObject(father->AddAttribute(list, TCList, TCComponent)->GetKey(), child);
    return child;
}

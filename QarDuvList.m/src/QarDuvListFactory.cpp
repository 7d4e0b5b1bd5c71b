/*
 * Creates a list from the list type inside a container and gives it a size parameter that users
 * can only read.
 */
#include "QarDuvListFactory.h"

#include "QarAssertion.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarZebContext.h"
#include "QarZebSpecKeys.h"

QarISpecObject_var QarDuvListFactory::GetListStartup(const QarIContainer_var&) { return QarZebContext::ListType; }

QarIList_var QarDuvListFactory::CreateList(const QarIContainer_var& container, const QarUnicodeString& name)
{
    // Both the startup object and the instance must exist before the size is added.
    const QarISpecObject_var startup = GetListStartup(container);
    QAR_ASSERT(!!startup);
    const QarIList_var list = startup->Instanciate(name, container);
    QAR_ASSERT(!!list);
    AddSize(list, container);
    return list;
}

void QarDuvListFactory::AddSize(const QarIList_var& list, const QarIContainer_var& container)
{
    const QarIZebParmFactory_var factpar = container;
    QAR_ASSERT(!!factpar);
    // The size is right only at this moment; QarDuvList::Told finds the parameter under the same
    // key and updates it after edits.
    const QarIZebParm_var size = factpar->CreateInteger(QARZEB_SPECATTR_ListSize, list->GetSize());
    size->SetUserAccess(QarIZebParm::ParmRead);
    QarISpecAttrAccess_var(list)->SetSpecObject(QARZEB_SPECKEY_ListSize, size);
}

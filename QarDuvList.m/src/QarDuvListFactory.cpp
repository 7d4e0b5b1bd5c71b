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
    const QarISpecObject_var startup = GetListStartup(container);
    QAR_ASSERT(!!startup);
    const QarISpecAttrAccess_var list = startup->Instanciate(name, container);
    QAR_ASSERT(!!list);
    const QarIZebParmFactory_var factpar = container;
    QAR_ASSERT(!!factpar);
    const QarIZebParm_var size = factpar->CreateInteger(QARZEB_SPECATTR_ListSize, 0);
    size->SetUserAccess(QarIZebParm::ParmRead);
    list->SetSpecObject(QARZEB_SPECKEY_ListSize, size);
    return list;
}

#include "QarScriptManager.h"

#include "QarIExecLogEnv.h"
#include "QarJournalItem.h"

HRESULT QarScriptManager::CreateCall(QarIScriptMethodCall*& call)
{
    call = new QarJournalItem;
    return S_OK;
}

HRESULT QarScriptManager::Append(QarIScriptMethodCall* call)
{
    const QarICallTrac2_var item = call;
    if (!item) return E_FAIL;
    QarIExecLogEnv::InsertLogItem(item);
    return S_OK;
}

QarScriptManager* GetScriptManager()
{
    static QarScriptManager manager;
    return QarIExecLogEnv::IsLogActive() ? &manager : nullptr;
}

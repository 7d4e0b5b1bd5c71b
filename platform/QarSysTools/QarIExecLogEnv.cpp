#include "QarIExecLogEnv.h"

#include "QarJournalItem.h"

// Never destroyed: what objects do can outlast `main`.
static QarListValQarBaseUnknown_var& Items()
{
    static auto& items = *new QarListValQarBaseUnknown_var;
    return items;
}

QarICallTrac2* QarIExecLogEnv::QueryActiveLog2() { return IsLogActive() ? new QarJournalItem : nullptr; }

void QarIExecLogEnv::InsertLogItem(QarICallTrac2* item)
{
    if (item) Items().Append(item);
}

void QarIExecLogEnv::SetActive(int on)
{
    if (on && !isOn_) RemoveItems();
    isOn_ = on != 0;
}

const QarListValQarBaseUnknown_var& QarIExecLogEnv::GetItems() { return Items(); }
void QarIExecLogEnv::RemoveItems() { Items().RemoveAll(); }

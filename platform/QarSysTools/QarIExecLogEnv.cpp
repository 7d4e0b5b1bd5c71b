#include "QarIExecLogEnv.h"

#include "QarJournalItem.h"

namespace
{
struct Journal {
    bool isOn = false;
    int pauses = 0;
    QarListValQarBaseUnknown_var items;

    // Never destroyed: a pause can end after `main`.
    static Journal& Get()
    {
        static auto* journal = new Journal;
        return *journal;
    }
};
} // namespace

QarICallTrac2* QarIExecLogEnv::QueryActiveLog2() { return IsLogActive() ? new QarJournalItem : nullptr; }

void QarIExecLogEnv::InsertLogItem(QarICallTrac2* item)
{
    if (item) Journal::Get().items.Append(item);
}

int QarIExecLogEnv::IsLogActive() { return Journal::Get().isOn && !Journal::Get().pauses; }
void QarIExecLogEnv::LogForbidden() { ++Journal::Get().pauses; }
void QarIExecLogEnv::LogAuthorized() { --Journal::Get().pauses; }

void QarIExecLogEnv::SetActive(int on)
{
    Journal& journal = Journal::Get();
    if (on && !journal.isOn) journal.items.RemoveAll();
    journal.isOn = on != 0;
}

const QarListValQarBaseUnknown_var& QarIExecLogEnv::GetItems() { return Journal::Get().items; }

#include "QarJournalCall.h"

#include "QarJournalItem.h"

void QarJournalCall::Write(const QarBaseUnknown_var& made)
{
    const int returned = made ? count_ + 1 : 0;
    item_->SetMethod(method_, returned);
    if (returned) item_->SetReturned(returned, made);
    QarIExecLogEnv::InsertLogItem(item_);
}

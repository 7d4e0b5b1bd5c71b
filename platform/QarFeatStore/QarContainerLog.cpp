#include "QarContainerLog.h"

#include "QarContainer.h"
#include "QarUndoHistory.h"

QAR_EXTENSION(QarContainerLog, "QarContainer");

HRESULT QarContainerLog::RecordModification(const QarBaseUnknown_var& object, const QarBaseUnknown_var& other, int code,
                                            const char* text)
{
    const QarUnicodeString label = text;
    entries_.push_back({object, other, code, label});
    if (entries_.size() > longest) entries_.pop_front();
    if (QarUndoHistory* history = QarCast<QarContainer>(GetImpl(0))->History()) history->SetLabel(label);
    return S_OK;
}

HRESULT QarContainerLog::IsTemporarilyBroken(const QarIInstance_var& instance, int& broken)
{
    broken = broken_.Size() && broken_.Locate(instance); // mostly none is, and each evaluation asks
    return S_OK;
}

void QarContainerLog::SetTemporarilyBroken(const QarBaseUnknown_var& object, int broken)
{
    broken_.RemoveValue(object);
    if (broken) broken_.Append(object);
}

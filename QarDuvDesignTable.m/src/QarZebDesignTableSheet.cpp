#include "QarZebDesignTable.h"

#include "QarMsgCatalog.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

// The sheet of a design table and its file.

QarIZebSheet_var QarZebDesignTable::Sheet() const
{
    return Attributes() ? Attributes()->GetSpecObject(QARZEB_SPECKEY_sheet) : QarISpecObject_var();
}

void QarZebDesignTable::SetSheet(const QarIZebSheet_var& sheet)
{
    if (Attributes()) Attributes()->SetSpecObject(QARZEB_SPECKEY_sheet, sheet);
}

void QarZebDesignTable::AddDelayedMessage(const QarUnicodeString& text, const QarUnicodeString& title,
                                          const QarUnicodeString& kind) const
{
    const QarIContainer_var container = Feature() ? Feature()->GetFeatContainer() : QarIContainer_var();
    if (servesOptimization_ || !container) return;
    QarZebValueServices::AddDelayedMessage(container, Name(), text, title, kind, 0, "", 0, 0);
}

int QarZebDesignTable::ChangeDTFile(const QarUnicodeString&) { return 0; }
void QarZebDesignTable::ActivateSheetUpdateMessage(int) {}
void QarZebDesignTable::DeactivateSheetUpdateMessage() {}
void QarZebDesignTable::OnSheetFileDateChanged(const char*, void*, QarNotification*, void*, int) {}
HRESULT QarZebDesignTable::GetLastSynchronizedTime(QarTime&) { return E_FAIL; }
HRESULT QarZebDesignTable::GetReferenceTime(QarTime&) { return E_FAIL; }
int QarZebDesignTable::GetCopyModeSetting() { return 0; }
int QarZebDesignTable::GetSynchronizationSetting() { return 0; }

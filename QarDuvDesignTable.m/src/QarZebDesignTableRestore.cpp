#include "QarZebDesignTable.h"

// Loading a design table, and its place among other relations.

QarListValQarBaseUnknown_var* QarZebDesignTable::GetListDTToHeal() { return nullptr; }
HRESULT QarZebDesignTable::SynchronizeStatus(int& status)
{
    status = 2;
    return S_OK;
}
HRESULT QarZebDesignTable::Synchronize() { return E_FAIL; }
QarZeb::Boolean QarZebDesignTable::ManageCycles(QarZeb::Boolean) const { return QarZeb::True; }
QarZeb::Boolean QarZebDesignTable::ManageRelationsConflicts(QarZeb::Boolean) { return QarZeb::True; }
int QarZebDesignTable::IsDTLinkedWithOptimization() { return 0; }
HRESULT QarZebDesignTable::remove(int closing) { return QarZebRelation::remove(closing); }
void QarZebDesignTable::Restore()
{
    wasRestored_ = true;
    QarZebRelation::Restore();
}
HRESULT QarZebDesignTable::ForceRestoreIfNeeded() { return S_OK; }
void QarZebDesignTable::Reconnect() { QarZebRelation::Reconnect(); }
void QarZebDesignTable::UndoCreate(unsigned char keepOutputs) { QarZebRelation::UndoCreate(keepOutputs); }
void QarZebDesignTable::RestoreEvents() { QarZebRelation::RestoreEvents(); }
void QarZebDesignTable::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    QarZebRelation::GetDirectChildren(interfaceName, children);
}
void QarZebDesignTable::AddInContainerList() {}
void QarZebDesignTable::RemoveFromContainerList() {}

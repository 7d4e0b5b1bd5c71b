#include "QarZebSheet.h"

// Sheets whose file data management keeps, and files that the document's environment finds.

bool QarZebSheet::IsWithinReach(const QarUnicodeString&) { return true; }
int QarZebSheet::GetSourceAccess(QarUnicodeString&) { return 1; }
HRESULT QarZebSheet::GetRealDTPathFromDocChooser(QarIDocId*, QarUnicodeString&, QarUnicodeString&, _SEQUENCE_octet&)
{
    return E_FAIL;
}
int QarZebSheet::IsSheetPDMBased(const QarIZebSheet_var&) { return 0; }
HRESULT QarZebSheet::IsProjectionDone(const QarIZebSheet_var&, int&) { return E_FAIL; }
HRESULT QarZebSheet::IsProjectionLastVersion(const QarIZebSheet_var&, int&) { return E_FAIL; }
HRESULT QarZebSheet::IsEditableVersion(const QarIZebSheet_var&, int&) { return E_FAIL; }
HRESULT QarZebSheet::IsSynchroWithPDMVersion(const QarIZebSheet_var&, int&) { return E_FAIL; }
HRESULT QarZebSheet::Synchronize(const QarIDesignTable_var&) { return E_FAIL; }

/*
 * Finds out whether a program is installed that can read the sheet's workbook. HasProgram picks
 * the check by the source format, and formats without one need no program.
 */
#include "QarAutomationServer.h"
#include "QarEnvironment.h"
#include "QarJuxRecServices.h"
#include "QarOleLink.h"
#include "QarZebContext.h"
#include "QarZebSheet.h"

// The programs that read workbooks.

int QarZebSheet::IsExcelAvailable() { return QarHasProgramFor(QarWorkbookKind::Excel); }
int QarZebSheet::IsLotusAvailable() { return QarHasProgramFor(QarWorkbookKind::Lotus); }

bool QarZebSheet::HasProgram()
{
    switch (GetSourceFormat()) {
    case ExcelFormat:
        return IsExcelAvailable();
    case LotusFormat:
        return IsLotusAvailable();
    default:
        return true;
    }
}

int QarZebSheet::IsExcelXMLAvailable()
{
    if (QarJuxRecServices::RecordContext() && QarGetEnv("JUXDT_NO_XMLFILE")) return 0;
    HKEY key;
    if (RegOpenKeyExW(HKEY_CLASSES_ROOT, u"Excel.Application\\CurVer", 0, 0, key) != 0) return 0;
    OLECHAR value[260];
    int bytes = sizeof value;
    const bool isRead = RegQueryValueW(key, nullptr, value, bytes) == 0;
    RegCloseKey(key);
    if (!isRead) return 0;
    QarUnicodeString version{std::u16string_view(value)};
    version.ReplaceSubString("Excel.Application.", "");
    // With "Excel.Application.16" in the registry, the replacement leaves "16", and 16 >= 12 gives
    // 1. A missing key or value has already given 0.
    return QarZebContext::AtoI(version) >= 12;
}

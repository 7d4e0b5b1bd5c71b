#include "QarZebSheet.h"

// The programs that read workbooks.

int QarZebSheet::IsExcelAvailable() { return 0; }
int QarZebSheet::IsExcelXMLAvailable() { return 0; }
int QarZebSheet::IsLotusAvailable() { return 0; }

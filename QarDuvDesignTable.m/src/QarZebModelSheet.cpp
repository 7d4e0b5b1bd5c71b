#include "QarZebModelSheet.h"

#include "QarSpecObject.h"
#include "QarZebSpecKeys.h"

#include <memory>

QAR_EXTENSION(QarZebModelSheet, "DTModelSheet");

HRESULT QarZebModelSheet::PutRow(const QarListValQarUnicodeString& cells, int)
{
    if (!feature_) return E_FAIL;
    const std::unique_ptr<QarListValQarUnicodeString> stored(GetSheetCopy());
    QarListValQarUnicodeString all = stored ? *stored : QarListValQarUnicodeString();
    for (const QarUnicodeString& cell : cells) all.Append(cell);
    const int rows = Rows();
    feature_->SetStrings(QARZEB_SPECKEY_sheetcopy, all);
    SetColumnsNb(cells.Size());
    return SetRowsNb(rows + 1);
}
HRESULT QarZebModelSheet::WriteRow(const QarListValQarUnicodeString&, int) { return E_FAIL; }
HRESULT QarZebModelSheet::EmptyRow(int) { return E_FAIL; }
HRESULT QarZebModelSheet::DeleteRow(int) { return E_FAIL; }
HRESULT QarZebModelSheet::EmptySheet() { return E_FAIL; }
HRESULT QarZebModelSheet::ResetSheet() { return E_FAIL; }
void QarZebModelSheet::DisplayContentInConsole() {}
QarZeb::Boolean QarZebModelSheet::SetCell(int, int, const QarUnicodeString&, QarZeb::Boolean, QarZeb::Boolean)
{
    return QarZeb::False;
}
QarUnicodeString QarZebModelSheet::SourceCell(int, int) { return {}; }

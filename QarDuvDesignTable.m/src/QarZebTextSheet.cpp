#include "QarZebTextSheet.h"

QAR_EXTENSION(QarZebTextSheet, "DTTextSheet");

QarZeb::Boolean QarZebTextSheet::AddRow(QarListValQarUnicodeString&, QarZeb::Boolean, QarZeb::Boolean)
{
    return QarZeb::False;
}
QarZeb::Boolean QarZebTextSheet::SetCell(int, int, const QarUnicodeString&, QarZeb::Boolean, QarZeb::Boolean)
{
    return QarZeb::False;
}
void QarZebTextSheet::SetSourceFilePath(const QarUnicodeString& path) { SetSourcePath(path); }
QarUnicodeString QarZebTextSheet::GetSourceFilePath() { return sourcePath_; }
QarZeb::Boolean QarZebTextSheet::CreateSourceFile(const QarUnicodeString&) { return QarZeb::False; }
QarZeb::Boolean QarZebTextSheet::ChangeSourceFile(const QarUnicodeString& path)
{
    SetSourceFilePath(path);
    return QarZeb::True;
}
HRESULT QarZebTextSheet::LaunchEditor() { return E_FAIL; }
QarZeb::Boolean QarZebTextSheet::ForceClose() { return QarZeb::True; }
HRESULT QarZebTextSheet::ComputeFileRowsNb(int&) { return E_FAIL; }
QarZeb::Boolean QarZebTextSheet::InitSource(unsigned char) { return QarZeb::False; }
void QarZebTextSheet::UnInitSource() {}
QarUnicodeString QarZebTextSheet::SourceCell(int, int) { return {}; }

#pragma once

#include "QarZebSheet.h"

// A sheet without source: only the document has its cells.
class QarZebModelSheet : public QarZebSheet, public virtual QarIZebModelSheet
{
    QAR_CLASS(QarZebModelSheet, QarZebSheet, QarIZebModelSheet)
  public:
    HRESULT PutRow(const QarListValQarUnicodeString& cells, int row) override;
    HRESULT WriteRow(const QarListValQarUnicodeString& cells, int row) override;
    HRESULT EmptyRow(int row) override;
    HRESULT DeleteRow(int row) override;
    HRESULT EmptySheet() override;
    HRESULT ResetSheet() override;
    void DisplayContentInConsole() override;
    QarZeb::Boolean SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean first,
                            QarZeb::Boolean last) override;

    QarZeb::Boolean UpdateLocalCopy(int, int) override { return UpdateLocalCopyFromSpec(); }
    void SetCopyMode(QarZeb::Boolean) override {}
    QarZeb::Boolean CopyMode() override { return feature_ ? QarZeb::True : QarZeb::False; }
    void SetSourceFilePath(const QarUnicodeString&) override {}
    QarUnicodeString GetSourceFilePath() override { return {}; }
    QarZeb::Boolean CreateSourceFile(const QarUnicodeString&) override { return QarZeb::False; }
    QarZeb::Boolean ChangeSourceFile(const QarUnicodeString&) override { return QarZeb::False; }
    SourceFormat GetSourceFormat() override { return ModelFormat; }
    HRESULT LaunchEditor() override { return E_FAIL; }
    QarZeb::Boolean ForceClose() override { return QarZeb::False; }

  protected:
    QarZeb::Boolean InitSource(unsigned char) override { return QarZeb::False; }
    void UnInitSource() override {}

  private:
    // Whether the document has as many cells as it tells.
    bool IsWhole();
    bool HasRow(int row);
    HRESULT AppendRow(const QarListValQarUnicodeString& cells, int row);
    HRESULT InsertRow(const QarListValQarUnicodeString& cells, int row);
};

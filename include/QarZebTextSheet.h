#pragma once

#include "QarZebSheet.h"

#include <string>

// A sheet whose source is a text file: a line for each row, with tabs between the cells.
class QarZebTextSheet : public QarZebSheet, public virtual QarIZebTextSheet
{
    QAR_CLASS(QarZebTextSheet, QarZebSheet, QarIZebTextSheet, QarIBreak)
  public:
    QarZeb::Boolean AddRow(QarListValQarUnicodeString& cells, QarZeb::Boolean stopWatch,
                           QarZeb::Boolean resumeWatch) override;
    QarZeb::Boolean SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean first,
                            QarZeb::Boolean last) override;
    void SetSourceFilePath(const QarUnicodeString& path) override;
    QarUnicodeString GetSourceFilePath() override;
    QarZeb::Boolean CreateSourceFile(const QarUnicodeString& path) override;
    QarZeb::Boolean ChangeSourceFile(const QarUnicodeString& path) override;
    SourceFormat GetSourceFormat() override { return TextFormat; }
    HRESULT LaunchEditor() override;
    QarZeb::Boolean ForceClose() override { return QarZeb::True; } // it is never left open
    // Its real path.
    QarUnicodeString GetSourceFile();
    // Lines of the file. E_FAIL when they are columns.
    HRESULT ComputeFileRowsNb(int& lines);

  protected:
    QarZeb::Boolean InitSource(unsigned char mode) override;
    void UnInitSource() override;
    Table ReadSource(int minWidth, int minLines) override;
    bool KeepsTextsAsRead() const override { return true; }

  private:
    bool AppendLine(const QarListValQarUnicodeString& cells);
    void ResumeWatch();

    std::string source_; // while it is read
};

#pragma once

#include "QarISpecDiscrAttStream.h"
#include "QarZebSheet.h"

#include <string>
#include <vector>

// A sheet whose source is a text file: a line for each row, with tabs between the cells. It also serves as a list of
// values without names.
class QarZebTextSheet : public QarZebSheet, public virtual QarIZebTextSheet, public virtual QarISpecDiscrAttStream
{
    QAR_CLASS(QarZebTextSheet, QarZebSheet, QarIZebTextSheet, QarIBreak, QarISpecDiscrAttStream)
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
    // Lines of the file. E_FAIL when they are columns.
    HRESULT ComputeFileRowsNb(int& lines);
    bool HasSplitCell() const override { return splitLine_ > 0; }
    // Tabs and line ends stand between cells.
    static bool CanHold(const QarUnicodeString& cell);
    // Why these cells would give the file letters such as "ä" in a second encoding; empty when they wouldn't.
    QarUnicodeString WhyLettersDiffer(const QarListValQarUnicodeString& cells);

    // Values

    int SetSourceFile(const QarUnicodeString& path) override;
    // Its real path.
    QarUnicodeString GetSourceFile() override;
    QarZeb::Boolean SaveSourceFile() override { return ForceClose(); }
    int IsStandard() override;
    TCKind GetStandardType() override;
    QarUnicodeString GetMagnitude() override;
    // 0 until the values are read or written.
    double GetTol() override { return tolerance_; }
    QarUnicodeString GetMKSUnit() override;
    int GetDiscreteValues(QarListValQarUnicodeString& values, QarListValQarUnicodeString& companions) override;
    int GetDiscreteValues(void** values, TCKind* kind) override;
    int SetDiscreteValues(const QarListValQarUnicodeString& values,
                          const QarListValQarUnicodeString& companions) override;
    int SetDiscreteValues(TCKind kind, void* values) override;
    QarUnicodeString AddUnitExtension(const QarUnicodeString& value, const QarUnicodeString& magnitude) override;

  protected:
    QarZeb::Boolean InitSource(unsigned char mode) override;
    void UnInitSource() override;
    QarUnicodeString SourceCell(int line, int cell) override;
    Table ReadSource(int minWidth, int minLines) override;
    int LastSourceLine() override;
    bool KeepsTextsAsRead() const override { return true; }
    QarUnicodeString ReadStored(const QarUnicodeString& text) const override;

  private:
    // False when a cell can't stand in a file.
    static bool AppendLine(const QarListValQarUnicodeString& cells, std::string& content);
    // False, too, for a file that can't be handled as bytes.
    bool ReadFile(std::string& content);
    bool WriteFile(const std::string& content);
    void ResumeWatch(bool isWritten);
    void GoToFirstLine();
    void WarnOfContent(bool isUtf8);
    void TellOfFile(const char* key, const char* kind, const QarUnicodeString& detail = {}) const;

    bool WriteValues(const std::vector<QarListValQarUnicodeString>& rows);
    bool StoreKind(TCKind kind, const QarIZebMagnitude_var& magnitude);
    bool Store(const QarUnicodeString& attribute, int value);
    int Stored(const QarUnicodeString& attribute) const;

    std::string source_;    // while it is read
    std::string_view rest_; // of it, from the last line that SourceCell was asked for
    int line_ = 1;
    int splitLine_ = 0; // in which a cell begins that goes on in the next one; 0 for none
    double tolerance_ = 0;
};

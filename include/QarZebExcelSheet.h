#pragma once

#include "COleDispatchDriver.h"
#include "QarZebNumberFormat.h"
#include "QarZebOleSheet.h"

#include <unordered_map>

// A worksheet that "Excel.Application" reads and writes. Each opening starts the program, and ends it again.
class QarZebExcelSheet : public QarZebOleSheet
{
    QAR_CLASS(QarZebExcelSheet, QarZebOleSheet)
  public:
    ~QarZebExcelSheet() override;

    SourceFormat GetSourceFormat() override { return ExcelFormat; }
    // A new workbook with at least as many worksheets as the sheet's index tells.
    QarZeb::Boolean CreateSourceFile(const QarUnicodeString& path) override;
    std::vector<int> FindTexts(std::vector<int> rows, int column) override;
    std::vector<int> FindTextsLikeNumbers(std::vector<int> rows, int column) override;
    std::vector<MergedCell> FindMergedCells(std::vector<int> columns) override;
    QarUnicodeString NameAmongOthers() override;

  protected:
    // Mode 0: read-only.
    QarZeb::Boolean InitSource(unsigned char mode) override;
    void UnInitSource() override;
    // As the program shows it. Numbers with a unit or zeros in front are without them.
    QarUnicodeString SourceCell(int line, int cell) override { return FormattedSourceCell(line, cell).text; }
    FormattedCell FormattedSourceCell(int line, int cell) override;
    bool AreKnownEmpty(int line, int cell, int count) override;
    QarUnicodeString AddressOfFormula(int line, int cell) override;
    int LastSourceLine() override;
    bool IsOwnKind(const QarUnicodeString& path) const override;
    bool WriteSourceCell(int line, int cell, const QarUnicodeString& value, const QarIZebType_var& type) override;
    bool SaveSource() override;

  private:
    bool StartProgram();
    void QuitProgram();
    void TakeWorksheet();
    void SaveNewWorkbook(const QarUnicodeString& path);
    // In columns that are too narrow, the program shows "####".
    void FitColumns();
    QarUnicodeString TextOf(const COleDispatchDriver& cell) const;
    bool IsText(int line, int cell) const;
    std::optional<MergedCell> FindMergedCell(int row, int column);
    FormattedCell Read(const COleDispatchDriver& driver, int cell);
    // The number format of the cell behind the driver; `cell` is its place in the line.
    const QarZebNumberFormat& FormatOf(const COleDispatchDriver& driver, int cell);
    const QarZebNumberFormat& FormatWith(const QarUnicodeString& code);
    // Whether a number in a cell with that format would read otherwise.
    bool IsChangedBy(const QarUnicodeString& format, const QarUnicodeString& number, const QarIZebType_var& type,
                     int line, int cell);
    // Whether the program did it all. What it refuses is reported with the key.
    template <class Action>
    bool Attempt(const char* key, const Action& action) const;
    void ReportOleException(const CException& error, const char* key, const char* prefix = nullptr) const;

    COleDispatchDriver application_, workbooks_, workbook_, sheets_, worksheet_, cells_;
    std::unordered_map<QarUnicodeString, QarZebNumberFormat> formats_;    // by their codes
    std::unordered_map<int, const QarZebNumberFormat*> formatsOfColumns_; // null where cells have different ones
    enum { NotFitted, Fitted, NotFittable } columns_ = NotFitted;
};

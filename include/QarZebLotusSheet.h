#pragma once

#include "COleDispatchDriver.h"
#include "QarZebOleSheet.h"

// A worksheet that "Lotus123.Workbook.98" reads and writes. That name makes a document, which leads to the program.
// Its file isn't watched, and no failure is told to the user.
class QarZebLotusSheet : public QarZebOleSheet
{
    QAR_CLASS(QarZebLotusSheet, QarZebOleSheet)
  public:
    ~QarZebLotusSheet() override;

    SourceFormat GetSourceFormat() override { return LotusFormat; }
    QarZeb::Boolean CreateSourceFile(const QarUnicodeString& path) override;

  protected:
    void ActivateFileModifNotif() override {}
    void DeactivateFileModifNotif() override {}

    // The same for reading and writing.
    QarZeb::Boolean InitSource(unsigned char mode) override;
    // Also restores the sheet, which enters it in the list of living sheets again.
    void UnInitSource() override;
    QarUnicodeString SourceCell(int line, int cell) override;
    bool IsOwnKind(const QarUnicodeString& path) const override;
    bool WriteSourceCell(int line, int cell, const QarUnicodeString& value, const QarIZebType_var& type) override;
    bool SaveSource() override;

  private:
    bool OpenWorksheet(const QarUnicodeString& path);
    void ReachCell(int line, int cell, COleDispatchDriver& result) const;
    void QuitProgram();

    COleDispatchDriver application_, document_, sheets_, sheet_;
};

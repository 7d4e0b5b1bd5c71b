#pragma once

#include "QarDuvError.h"

// A file can't be used as a sheet. Whoever reports it finds the words: the error has none.
class QarZebCreateSheetError : public QarDuvError
{
    QAR_ERROR(QarZebCreateSheetError, QarDuvError)
  public:
    enum ErrorID { MissingFile = 0, NoProgram = 1 }; // none reads the workbook

    QarZebCreateSheetError(const QarBaseUnknown_var& source, ErrorID id);

    ErrorID GetErrorID() const { return id_; }

  private:
    ErrorID id_;
};

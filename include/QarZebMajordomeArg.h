#pragma once

#include "QarZebMajordome.h"

// For texts that declare their arguments themselves.
class QarZebMajordomeArg : public QarZebMajordome
{
  public:
    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override;
    // The variables, which may be null, are the arguments.
    void SetSignature(const QarIZebSignature_var& signature, QarListValQarBaseUnknown_var* variables) override;

  protected:
    void CompareNames(QarZebSpelling& spelling) override;

  private:
    QarListValQarBaseUnknown_var arguments_;
    QarZebNameIndex names_;
};

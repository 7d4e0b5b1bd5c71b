#pragma once

#include "QarIScriptServices.h"

// A place where programs are kept. The reference to a store is the store itself.
class QarScriptStore : public virtual QarIScriptStore, public virtual QarIScriptReference
{
    QAR_CLASS(QarScriptStore, QarBaseUnknown, QarIScriptStore, QarIScriptReference)
  public:
    // Whether there are any programs to look for.
    virtual bool Exists() const { return true; }

    HRESULT FindProgram(const QarUnicodeString& name, QarIScriptProgram_var& program) override;
    HRESULT MakeProgram(const QarUnicodeString&, int, QarIScriptProgram_var& program) override
    {
        return program = NULL_var, E_NOTIMPL;
    }
    HRESULT GetNumber(const QarUnicodeString&, int&) override { return E_NOTIMPL; }
    HRESULT Load(int, const QarUnicodeString&) override { return E_NOTIMPL; }

  protected:
    virtual bool HasFiles() const { return false; }
    // False when there is no such program.
    virtual bool Read(const QarUnicodeString& name, QarUnicodeString& text) const = 0;
};

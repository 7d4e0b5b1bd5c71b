#pragma once

#include "QarBaseDispatch.h"
#include "QarUnicodeString.h"

#include <vector>

QAR_INTERFACE(QarIScriptServices);
QAR_INTERFACE(QarIScriptEngine);
QAR_INTERFACE(QarIScriptStore);
QAR_INTERFACE(QarIScriptReference);
QAR_INTERFACE(QarIScriptProgram);
QAR_INTERFACE(QarIScriptFunction);
QAR_INTERFACE(QarIScriptExecution);

// The script engine, from its root down to one run. An operation that succeeds gives its object, one that fails gives
// null. A failed search for a function, a failed binding and a failed run leave a QarScriptError as last error for
// E_FAIL.

class QarIScriptServices : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptServices)

    virtual HRESULT GetEngine(QarIScriptEngine_var& engine) = 0;
};

HRESULT GetScriptServices(QarIScriptServices_var& services);

// Where programs are kept: the store of a document, a folder, a file or the memory.
class QarIScriptReference : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptReference)
};

class QarIScriptEngine : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptEngine)

    // Fails when there is none yet.
    virtual HRESULT FindStore(const QarIScriptReference_var& reference, QarIScriptStore_var& store) = 0;
    virtual HRESULT MakeStore(const QarIScriptReference_var& reference, QarIScriptStore_var& store) = 0;
};

class QarIScriptStore : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptStore)

    static constexpr int Module = 2; // kind of program

    virtual HRESULT FindProgram(const QarUnicodeString& name, QarIScriptProgram_var& program) = 0;
    // Only in memory, where it lives as long as somebody holds it.
    virtual HRESULT MakeProgram(const QarUnicodeString& name, int kind, QarIScriptProgram_var& program) = 0;
    virtual HRESULT GetNumber(const QarUnicodeString& name, int& number) = 0;
    // Puts a text into the program, in place of an earlier one. Its mistakes are told when it is to run.
    virtual HRESULT Load(int number, const QarUnicodeString& text) = 0;
};

class QarIScriptProgram : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptProgram)

    // Scripts reach the object by that name.
    virtual HRESULT Publish(QarBaseDispatch* object, const QarUnicodeString& name) = 0;
    virtual HRESULT GetText(QarUnicodeString& text) = 0;
    // To this very program.
    virtual HRESULT GetReference(QarIScriptReference_var& reference) = 0;
    // Binds copies of the arguments; a wrong count fails. Without a function: the subroutine "main", or else the first
    // one, and mistakes of the text come out of Run.
    virtual HRESULT CreateExecution(const QarIScriptFunction_var& function, const VARIANT* arguments, int count,
                                    int flag, QarIScriptExecution_var& execution) = 0;
};

// A subroutine of a program.
class QarIScriptFunction : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptFunction)
};

class QarIScriptExecution : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIScriptExecution)

    virtual HRESULT Prepare(int value) = 0;
    // To the end, on this thread. What it uses lives until then, whatever the script deletes or closes.
    virtual HRESULT Run() = 0;
    // Frees its variables.
    virtual HRESULT Close() = 0;
    // Before it runs: the arguments, from 0, that are variables of the caller. They keep their values, and the user is
    // told when the script sets one.
    virtual HRESULT Await(const std::vector<int>& arguments) = 0;
};

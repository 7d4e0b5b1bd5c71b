#pragma once

#include "QarIScriptServices.h"

class QarDialog;

class QarScriptUtilities
{
  public:
    // Letter case is ignored. Fails for a mistake anywhere in the text, too.
    static HRESULT FindFunction(const QarIScriptProgram_var& program, const QarUnicodeString& name,
                                QarIScriptFunction_var& function);
    // Runs a program by its reference, as texts do that let the user pick elements. Picking is a missing member here.
    static HRESULT ExecuteReference(const QarIScriptReference_var& reference, int, int);
    // Shows line and reason of the last script error.
    static void RunErrorPanel(HRESULT status, QarDialog* mainWindow);
};

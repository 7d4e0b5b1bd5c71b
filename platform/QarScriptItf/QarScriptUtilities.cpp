/*
 * Finds functions in script programs, runs a program by its reference and shows the user the last
 * error. The three calls share no state here. The first two report failure by their HRESULT, and
 * the panel takes such a status to look up the error it shows.
 */
#include "QarScriptUtilities.h"

#include "QarMsgCatalog.h"
#include "QarScriptError.h"
#include "QarScriptProgram.h"
#include "QarUserHandler.h"
#include "QarZebParseException.h"

HRESULT QarScriptUtilities::FindFunction(const QarIScriptProgram_var& program, const QarUnicodeString& name,
                                         QarIScriptFunction_var& function)
{
    const auto* searched = QarCast<QarScriptProgram>(program);
    // Cleared first, so that a failed call leaves no function of an earlier one.
    function = NULL_var;
    return searched ? searched->FindFunction(name, function) : E_INVALIDARG;
}

HRESULT QarScriptUtilities::ExecuteReference(const QarIScriptReference_var& reference, int, int)
{
    const QarIScriptProgram_var program = reference;
    if (!program) return E_INVALIDARG;
    QarIScriptExecution_var execution;
    const HRESULT status = program->CreateExecution(NULL_var, nullptr, 0, 1, execution);
    return SUCCEEDED(status) ? execution->Run() : status;
}

void QarScriptUtilities::RunErrorPanel(HRESULT status, QarDialog*)
{
    const QarVar<QarError> error = QarTake(QarError::QarGetLastError(status));
    if (!error) return;
    QarShown panel{"ErrorPanel", "", error->GetNLSDiagnostic()};
    // Other errors keep the general title and their own diagnostic.
    if (const auto* failure = QarCast<QarScriptError>(error)) {
        panel.title = QarGetNlsString("QarJuxVBScriptError", "ErrorInScript", {failure->GetProgram()});
        panel.text = QarZebParseException::errmsg({panel.text, failure->GetErrorLine(), QarZeb::False});
    }
    QarUserHandler::Get().Show(panel);
}

#include "ScriptFailure.h"

static QarUnicodeString InLine(int line, const QarUnicodeString& text)
{
    return line > 0 ? "Line " + QarUnicodeString::BuildFromNum(line, "%d") + ": " + text : text;
}

QarUnicodeString InStatementLine(const QarScriptError& error, const QarUnicodeString& text)
{
    return InLine(error.GetErrorLine() - 1, text);
}

QarShown WithScriptFailure(const QarShown& shown)
{
    const QarVar<QarError> last = QarTake(QarError::QarGetLastError(E_FAIL));
    const auto* error = QarCast<QarScriptError>(last);
    const QarUnicodeString reason = error ? error->GetNLSDiagnostic() : QarUnicodeString();
    if (!error || !shown.text.Units().ends_with(reason.Units())) return shown;
    const QarUnicodeString text = shown.title + ": " + reason;
    if (shown.kind == "ErrorPanel") return {"Error", "", InLine(error->GetErrorLine(), text)};
    return shown.kind == "Warning" ? QarShown{"Error", "", InStatementLine(*error, text)} : shown;
}

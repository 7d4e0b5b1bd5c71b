/*
 * Rewrites a panel or warning about a failed script as an "Error" that begins with the line.
 * WithScriptFailure compares the message with the engine's last error and picks one of two ways to
 * count lines, with or without the heading, and InLine puts the number in front.
 */
#include "ScriptFailure.h"

#include "DocumentScripts.h"
#include "QarDocument.h"
#include "QarFrmEditor.h"

static QarUnicodeString InLine(int line, const QarUnicodeString& text)
{
    return line > 0 ? "Line " + QarUnicodeString::BuildFromNum(line, "%d") + ": " + text : text;
}

QarUnicodeString InStatementLine(const QarScriptError& error, const QarUnicodeString& text)
{
    return InLine(error.GetErrorLine() - 1, text);
}

// Macros are scripts of the document, too, unless they lie in a file.
static bool IsInDocument(const QarUnicodeString& program)
{
    const QarFrmEditor* editor = QarFrmEditor::GetCurrentEditor();
    return editor && DocumentScripts(editor->GetDocument()->Root()).Find(program);
}

QarShown WithScriptFailure(const QarShown& shown)
{
    const QarVar<QarError> last = QarTake(QarError::QarGetLastError(E_FAIL));
    const auto* error = QarCast<QarScriptError>(last);
    const QarUnicodeString reason = error ? error->GetNLSDiagnostic() : QarUnicodeString();
    // The last error may be older than this message and have nothing to do with it, so it counts
    // only if the message ends with its diagnosis.
    if (!error || !shown.text.Units().ends_with(reason.Units())) return shown;
    const bool isWarning = shown.kind == "Warning";
    if (!isWarning && shown.kind != "ErrorPanel") return shown;
    const QarUnicodeString text = shown.title + ": " + reason;
    // A panel can also come from a script in a file, which has no heading to take off.
    const bool hasHeading = isWarning || IsInDocument(error->GetProgram());
    return {"Error", "", hasHeading ? InStatementLine(*error, text) : InLine(error->GetErrorLine(), text)};
}

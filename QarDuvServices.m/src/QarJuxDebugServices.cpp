/*
 * Serves the debug report and console: it collects objects with error traces, starts and ends the
 * trace session, builds HTML pieces and prints text to the console window. The objects gather in
 * one list for the whole process until EndDebugSession or ResetErrorTracesObjects empties it, so
 * they must be read before the session ends. Nesting depth is kept in margin_, which OpenTab and
 * CloseTab move by one, so their calls must come in pairs.
 */
#include "QarJuxDebugServices.h"

#include "QarApplicationFrame.h"
#include "QarDlgEditor.h"
#include "QarPieces.h"
#include "QarZebExecutionControllerTrace.h"
#include "QarZebExecutionManager.h"
#include "QarZebRelationFeat.h"

#include <algorithm>
#include <string>

static QarListValQarBaseUnknown_var errorTracesObjects;

void QarJuxDebugServices::AddErrorTracesObjects(const QarBaseUnknown_var& object)
{
    // Null and objects already in the list are skipped, so each appears once.
    if (object && !errorTracesObjects.Locate(object)) errorTracesObjects.Append(object);
}

QarListValQarBaseUnknown_var QarJuxDebugServices::GetErrorTracesObjects() { return errorTracesObjects; }
void QarJuxDebugServices::ResetErrorTracesObjects() { errorTracesObjects.RemoveAll(); }

void QarJuxDebugServices::StartDebugSession()
{
    const auto controller = QarMake<QarZebExecutionControllerTrace>();
    QarZebExecutionManagerInternal::Start(0, controller);
}

void QarJuxDebugServices::EndDebugSession()
{
    QarZebExecutionManagerInternal::Flush();
    ResetErrorTracesObjects();
}

// Both test the inner depth, the one after opening and before closing, so that pairs match even
// below zero. From -1, OpenTab goes to 0 without a tag and CloseTab goes back to -1 without one.
QarUnicodeString QarJuxDebugServices::OpenTab() { return ++margin_ >= 1 ? "<blockquote>" : ""; }
QarUnicodeString QarJuxDebugServices::CloseTab() { return margin_-- >= 1 ? "</blockquote>" : ""; }

QarUnicodeString QarJuxDebugServices::GetMargin()
{
    return QarUnicodeString(std::u16string(std::max(margin_, 0), u'a'));
}

QarUnicodeString QarJuxDebugServices::OpenDiv(const QarUnicodeString& suffix, const int& visible)
{
    return "<div id='contenu" + suffix +
           (visible ? "' style='VISIBILITY: visible; POSITION: relative'>\n"
                    : "' style='VISIBILITY: hidden; display : none; POSITION: relative'>\n");
}

QarUnicodeString QarJuxDebugServices::AddImg(const QarUnicodeString& suffix, const QarUnicodeString& image)
{
    // The click passes the ids of the block and of this image, so the suffix must be the one given
    // to OpenDiv.
    return "<img id='image" + suffix + "' src='" + image + ".gif' onclick='javascript:change(\"contenu" + suffix +
           "\",\"image" + suffix + "\");'/>\n";
}

void QarJuxDebugServices::HTMLFormat(QarUnicodeString& text)
{
    // Where HTMLEscape is used too, it must run before this, or it would turn the new tags and
    // entities into visible text.
    text.ReplaceAll("\n", "<BR>");
    text.ReplaceAll("\t", "&nbsp;&nbsp;&nbsp;");
}

// Texts of documents

QarUnicodeString QarJuxDebugServices::HTMLEscape(const QarUnicodeString& text)
{
    QarUnicodeString escaped = text;
    // The ampersand goes first; done later, it would escape the ampersands of the entities just
    // made.
    for (const auto& [character, entity] : {std::pair("&", "&amp;"), std::pair("<", "&lt;"), std::pair(">", "&gt;"),
                                            std::pair("\"", "&quot;"), std::pair("'", "&#39;")})
        escaped.ReplaceAll(character, entity);
    return escaped;
}

QarUnicodeString QarJuxDebugServices::GetExpressionText(const QarIZebRelation_var& relation,
                                                        const QarIZebExpression_var& expression)
{
    QarListValQarUnicodeString names;
    if (const auto* own = QarCast<QarZebRelationFeat>(relation))
        own->ProduceParametersToCopy(nullptr, &names, NULL_var);
    return expression->ViewBody(names);
}

// From 1; empty beyond the last one. Empty lines count.
static QarUnicodeString LineOf(const QarUnicodeString& text, int n)
{
    // For the lines a, empty and b, n = 2 gives the empty line, n = 3 gives b, and n = 4 finds no
    // further break and gives an empty text.
    std::u16string_view rest = text.Units();
    for (; n > 1; --n) {
        const std::size_t end = rest.find(u'\n');
        if (end == rest.npos) return "";
        rest.remove_prefix(end + 1);
    }
    return QarUnicodeString(rest.substr(0, rest.find(u'\n')));
}

QarUnicodeString QarJuxDebugServices::GetExpressionLine(const int& n, const QarIZebRelation_var& relation,
                                                        const QarIZebExpression_var& expression)
{
    if (n < 1 || !relation || !expression) return "";
    const QarUnicodeString line = LineOf(GetExpressionText(relation, expression), n);
    return "[line " + QarNumberText(n) + "] :  " + HTMLEscape(line) + "<BR>";
}

// Console

static QarDialog* LastChildNamed(const QarDialog& window, const char* name)
{
    for (int i = window.GetChildCount(); i >= 1; --i)
        if (QarDialog* child = window.GetChild(i); child->GetName() == name) return child;
    return nullptr;
}

HRESULT QarJuxDebugServices::GetDebugConsole(QarDlgEditor*& editor)
{
    static constexpr const char* path[] = {"QarKnowledgeDebugDialog",       "DebugTabDlg",
                                           "TabPageDebugConfiguration",     "QarJuxDebugConfigurationSplitterFrm",
                                           "JuxDebugConfigurationSplitter", "QarJuxDebugConsoleFrm",
                                           "JuxDebugConsoleFrame",          "JuxDebugConsole"};
    editor = nullptr;
    const QarDialog* mainWindow = QarApplicationFrame::MainWindow();
    QarDialog* window = mainWindow ? mainWindow->GetFather() : nullptr;
    if (!window) return E_FAIL;

    // Some of the frames in between may be missing, the console itself may not.
    for (const char* name : path) {
        // A missing frame leaves the window where it is, and the next name is looked for in the
        // same place. The comparison with the last name is one of pointers, which works because
        // name comes from path itself.
        QarDialog* child = LastChildNamed(*window, name);
        if (child) window = child;
        if (name == std::end(path)[-1]) editor = QarCast<QarDlgEditor>(child);
    }
    return editor ? S_OK : E_FAIL;
}

HRESULT QarJuxDebugServices::PrintTraces(QarUnicodeString text)
{
    QarDlgEditor* console = nullptr;
    if (!consoleActivated_ || !text.GetLengthInChar() || FAILED(GetDebugConsole(console))) return E_FAIL;
    for (const QarUnicodeString& line : QarPieces(text, "\n")) console->SetLine(line, -1);
    console->SetFirstLine(console->GetLineCount());
    return E_FAIL;
}

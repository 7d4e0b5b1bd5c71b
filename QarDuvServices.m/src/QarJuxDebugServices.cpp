#include "QarJuxDebugServices.h"

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarZebExecutionControllerTrace.h"
#include "QarZebExecutionManager.h"

#include <algorithm>
#include <string>

static QarListValQarBaseUnknown_var errorTracesObjects;

void QarJuxDebugServices::AddErrorTracesObjects(const QarBaseUnknown_var& object)
{
    if (!errorTracesObjects.Locate(object)) errorTracesObjects.Append(object);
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
    return "<img id='image" + suffix + "' src='" + image + ".gif' onclick='javascript:change(\"contenu" + suffix +
           "\",\"image" + suffix + "\");'/>\n";
}

void QarJuxDebugServices::HTMLFormat(QarUnicodeString& text)
{
    text.ReplaceAll("\n", "<BR>");
    text.ReplaceAll("\t", "&nbsp;&nbsp;&nbsp;");
}

QarUnicodeString QarJuxDebugServices::HTMLEscape(const QarUnicodeString& text)
{
    QarUnicodeString escaped = text;
    for (const auto& [character, entity] : {std::pair("&", "&amp;"), std::pair("<", "&lt;"), std::pair(">", "&gt;"),
                                            std::pair("\"", "&quot;"), std::pair("'", "&#39;")})
        escaped.ReplaceAll(character, entity);
    return escaped;
}

QarUnicodeString QarJuxDebugServices::GetExpressionLine(const int& n, const QarIZebRelation_var& relation,
                                                        const QarIZebExpression_var& expression)
{
    if (n < 1 || !relation || !expression) return "";
    QarListValQarUnicodeString names;
    for (const QarIZebParm_var parameter : *relation->Parameters()) names.Append(parameter->RelativeName(NULL_var));
    const std::u16string body(expression->ViewBody(names).Units());
    std::size_t start = 0;
    for (int line = 1; line < n && start != body.npos; ++line) {
        start = body.find(u'\n', start);
        if (start != body.npos) ++start;
    }
    const QarUnicodeString line =
        start == body.npos ? QarUnicodeString() : QarUnicodeString(body.substr(start, body.find(u'\n', start) - start));
    return "[line " + QarUnicodeString::BuildFromNum(n, "%d") + "] :  " + HTMLEscape(line) + "<BR>";
}

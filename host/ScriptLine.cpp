#include "ScriptLine.h"

#include "QarDocument.h"
#include "QarIAutomationResolution.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarStoredPlace.h"
#include "QarosParameters.h"
#include "QarosRelations.h"

namespace
{
// Control characters, which a line can't hold or a terminal obeys, are joined to the rest. A line of the text ends one
// of the script, too.
QarUnicodeString Literal(const QarUnicodeString& text)
{
    std::u16string literal = u"\"";
    for (const char16_t unit : text.Units()) {
        const bool isControl = (unit < u' ' && unit != u'\t') || unit == 0x7F;
        if (isControl) {
            literal += u"\" & Chr(" + std::u16string(QarNumberText(unit).Units());
            literal += unit == u'\n' ? u") & _\n    \"" : u") & \"";
        } else {
            literal.append(unit == u'"' ? 2 : 1, unit);
        }
    }
    return QarUnicodeString(literal + u"\"");
}

QarUnicodeString Literal(const any& value)
{
    if (value->vt == VT_BSTR) return Literal(QarUnicodeString(QarUnitsOf(value->bstrVal)));
    if (value->vt == VT_EMPTY) return "Empty";
    if (value->vt == VT_NULL) return "Null";
    QarUnicodeString text;
    ReadVariant(*value, text, VARIANT_ALPHABOOL);
    return text;
}

std::optional<QarUnicodeString> Path(const QarJournalObject& named);
std::optional<QarUnicodeString> Written(const QarJournalItem::Argument& argument);

// The collection of the document, or of what lies below one of its objects.
std::optional<QarUnicodeString> PathOfRelations(const QarIAutomationResolution_var& collection)
{
    QarIScriptMethodCall* answered = nullptr;
    if (!collection || FAILED(collection->GetResolution(answered, nullptr))) return {};
    const QarIScriptMethodCall_var access = QarTake(answered);
    const QarJournalItem& call = *QarCast<QarJournalItem>(access);
    if (call.method != "SubList") return "Relations";
    const auto object = Written(call.arguments.at(1)), isRecursive = Written(call.arguments.at(2));
    if (!object || !isRecursive) return {};
    return "Relations.SubList(" + *object + ", " + *isRecursive + ")";
}

// Null when a script doesn't find it.
std::optional<QarUnicodeString> Path(const QarJournalObject& named)
{
    if (!named.object) return "Nothing";
    if (QarCast<QarDocument>(named.object->GetImpl(0))) return "Qaros.CurrentDocument";
    if (QarosParameters_var(named.object)) return "Parameters";
    if (QarosRelations_var(named.object)) return PathOfRelations(named.object);
    if (!named.collection) return {};
    return named.collection + (".Item(" + Literal(named.Index())) + ")";
}

std::optional<QarUnicodeString> Written(const QarJournalItem::Argument& argument)
{
    if (const auto* text = std::get_if<QarUnicodeString>(&argument)) return Literal(*text);
    if (const auto* object = std::get_if<QarJournalObject>(&argument)) return Path(*object);
    return Literal(std::get<any>(argument));
}

bool EndsWithFile(const QarJournalItem& call)
{
    return call.method.ends_with("DesignTable") || call.method == "put_SheetFilePath";
}

QarJournalItem::Argument FileSeenFrom(const QarUnicodeString& document, const QarJournalItem::Argument& argument)
{
    const auto* path = std::get_if<QarUnicodeString>(&argument);
    if (!path || !path->Units().starts_with(u'/')) return argument;
    return QarStoredPlace::Of(*path, document).AsOnePath(document);
}

// One that holds a value for a while, as for a script that is run with a number.
bool IsTemporary(const QarBaseUnknown_var& object) { return QarIZebParm_var(object) && !QarISpecObject_var(object); }
} // namespace

std::optional<QarUnicodeString> ScriptLine(const QarJournalItem& call, const QarUnicodeString& document)
{
    constexpr std::string_view put = "put_";

    if (IsTemporary(call.target.object)) return "";
    const std::optional<QarUnicodeString> target = Path(call.target);
    if (!target) return {};
    const bool isProperty = call.method.starts_with(put);
    QarUnicodeString line = *target + "." + call.method.substr(isProperty ? put.size() : 0).c_str();
    const char* separator = isProperty ? " = " : " ";
    for (const auto& [n, argument] : call.arguments) {
        const bool isFile = EndsWithFile(call) && n == call.arguments.rbegin()->first;
        const std::optional<QarUnicodeString> written = Written(isFile ? FileSeenFrom(document, argument) : argument);
        if (!written) return {};
        line += separator + *written;
        separator = ", ";
    }
    return line;
}

#include "ScriptLine.h"

#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarosParameters.h"
#include "QarosRelations.h"

namespace
{
// What a line can't hold is joined to the rest. A line of the text ends one of the script, too.
QarUnicodeString Literal(const QarUnicodeString& text)
{
    std::u16string literal = u"\"";
    for (const char16_t unit : text.Units()) {
        const bool isLineFeed = unit == u'\n';
        if (isLineFeed || unit == u'\r')
            literal += isLineFeed ? u"\" & Chr(10) & _\n    \"" : u"\" & Chr(13) & \"";
        else
            literal.append(unit == u'"' ? 2 : 1, unit);
    }
    return QarUnicodeString(literal + u"\"");
}

QarUnicodeString Literal(const any& value)
{
    if (value->vt == VT_EMPTY) return "Empty";
    if (value->vt == VT_NULL) return "Null";
    QarUnicodeString text;
    ReadVariant(*value, text, VARIANT_ALPHABOOL);
    return text;
}

// Null when a script doesn't find it.
std::optional<QarUnicodeString> Path(const QarJournalObject& named)
{
    const auto item = [&](const char* collection) { return collection + (".Item(" + Literal(named.name)) + ")"; };
    if (!named.object) return "Nothing";
    if (QarosParameters_var(named.object)) return "Parameters";
    if (QarosRelations_var(named.object)) return "Relations";
    if (QarosParameter_var(named.object)) return item("Parameters");
    if (QarosRelation_var(named.object)) return item("Relations");
    return {};
}

std::optional<QarUnicodeString> Written(const QarJournalItem::Argument& argument)
{
    if (const auto* text = std::get_if<QarUnicodeString>(&argument)) return Literal(*text);
    if (const auto* object = std::get_if<QarJournalObject>(&argument)) return Path(*object);
    return Literal(std::get<any>(argument));
}

// One that holds a value for a while, as for a script that is run with a number.
bool IsTemporary(const QarBaseUnknown_var& object) { return QarIZebParm_var(object) && !QarISpecObject_var(object); }
} // namespace

std::optional<QarUnicodeString> ScriptLine(const QarJournalItem& call)
{
    constexpr std::string_view put = "put_";

    if (IsTemporary(call.target.object)) return "";
    const std::optional<QarUnicodeString> target = Path(call.target);
    if (!target) return {};
    const bool isProperty = call.method.starts_with(put);
    QarUnicodeString line = *target + "." + call.method.substr(isProperty ? put.size() : 0).c_str();
    const char* separator = isProperty ? " = " : " ";
    for (const auto& [n, argument] : call.arguments) {
        const std::optional<QarUnicodeString> written = Written(argument);
        if (!written) return {};
        line += separator + *written;
        separator = ", ";
    }
    return line;
}

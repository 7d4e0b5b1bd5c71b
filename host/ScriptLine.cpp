/*
 * Writes one recorded call as script text. ScriptLine asks Paths for the way to the target and to
 * each argument, joins them, and puts a returned object into a variable. Calls have to come in the
 * order in which they were made, since a line reaches earlier results through the ScriptVariables
 * that the lines before it have filled. A single object without a way gives up the whole line.
 */
#include "ScriptLine.h"

#include "QarDocument.h"
#include "QarIAlias.h"
#include "QarIAutomationResolution.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIsUtf8.h"
#include "QarStoredPlace.h"
#include "QarosParameters.h"
#include "QarosRelations.h"

namespace
{
// The text in quotes. Control characters, which a line can't hold or a terminal would obey, are joined to the rest with
// `& Chr(…)`. Each line of the text has its own line in the script.
QarUnicodeString Literal(const QarUnicodeString& text)
{
    // The text a"b becomes "a""b". With a line feed between x and y, it becomes "x" & Chr(10) & _
    // and, on the next line, "y". A text that ends with a line feed still gets an empty "" there,
    // so that the continued line has something to join.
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
    // Text has to go through the other Literal for its quotes and control characters. Empty and
    // Null are words of the language and are written without quotes.
    if (value->vt == VT_BSTR) return Literal(QarUnicodeString(QarUnitsOf(value->bstrVal)));
    if (value->vt == VT_EMPTY) return "Empty";
    if (value->vt == VT_NULL) return "Null";
    QarUnicodeString text;
    // The flag asks for booleans as the words True and False instead of -1 and 0.
    ReadVariant(*value, text, VARIANT_ALPHABOOL);
    return text;
}

bool EndsWithFile(const QarJournalItem& call)
{
    return call.method.ends_with("DesignTable") || call.method == "put_SheetFilePath";
}

QarJournalItem::Argument FileSeenFrom(const QarUnicodeString& document, const QarJournalItem::Argument& argument)
{
    const auto* path = std::get_if<QarUnicodeString>(&argument);
    // Relative paths and arguments that aren't text stay as they were recorded.
    if (!path || !path->Units().starts_with(u'/')) return argument;
    return QarStoredPlace::Of(*path, document).AsOnePath(document);
}

// Whether the object only holds a value for a while, such as the number with which a script is run.
bool IsTemporary(const QarBaseUnknown_var& object) { return QarIZebParm_var(object) && !QarISpecObject_var(object); }

// How the script reaches the objects of calls. Nothing where it doesn't find them.
class Paths
{
  public:
    explicit Paths(const ScriptVariables& made) : made_(made) {}

    std::optional<QarUnicodeString> To(const QarJournalObject& named) const;
    std::optional<QarUnicodeString> Write(const QarJournalItem::Argument& argument) const;

  private:
    std::optional<QarUnicodeString> ToRelations(const QarIAutomationResolution_var& collection) const;
    QarUnicodeString ToMade(const QarBaseUnknown_var& object) const;

    const ScriptVariables& made_;
};

// The collection of the document, or of what lies below one of its objects.
std::optional<QarUnicodeString> Paths::ToRelations(const QarIAutomationResolution_var& collection) const
{
    QarIScriptMethodCall* answered = nullptr;
    if (!collection || FAILED(collection->GetResolution(answered, nullptr))) return {};
    const QarIScriptMethodCall_var access = QarTake(answered);
    const QarJournalItem& call = *QarCast<QarJournalItem>(access);
    // A collection that came from SubList has to be asked for again with the same two arguments,
    // the object and whether to go deeper. Any other is taken as that of the document.
    if (call.method != "SubList") return "Relations";
    const auto object = Write(call.arguments.at(1)), isRecursive = Write(call.arguments.at(2));
    if (!object || !isRecursive) return {};
    return "Relations.SubList(" + *object + ", " + *isRecursive + ")";
}

// The variable of what the script has made, or the way to a parameter of such a relation. Empty for all else.
QarUnicodeString Paths::ToMade(const QarBaseUnknown_var& object) const
{
    const QarUnicodeString variable = made_.Find(object);
    // The object's own variable goes first. Without one, a parameter is reached through its
    // father: if that is kept in the variable Rule and the alias is x, the result is
    // Rule.GetItem("x").
    const QarISpecObject_var parameter = variable.GetLengthInChar() ? NULL_var : QarIZebParm_var(object);
    const QarUnicodeString relation = parameter ? made_.Find(parameter->GetFather()) : QarUnicodeString();
    return relation.GetLengthInChar() ? relation + ".GetItem(" + Literal(QarAliasOf(object)) + ")" : variable;
}

std::optional<QarUnicodeString> Paths::To(const QarJournalObject& named) const
{
    // The order matters. Null has to be settled before the object is asked for anything, and what
    // the script made has to come before any search by name, which could find another object of
    // that name. The document and its collections are known by their types; all else needs a
    // collection to be an item of.
    if (!named.object) return "Nothing";
    if (const QarUnicodeString made = ToMade(named.object); made.GetLengthInChar()) return made;
    if (QarCast<QarDocument>(named.object->GetImpl(0))) return "Qaros.CurrentDocument";
    if (QarosParameters_var(named.object)) return "Parameters";
    if (QarosRelations_var(named.object)) return ToRelations(named.object);
    if (!named.collection) return {};
    return named.collection + (".Item(" + Literal(named.Index())) + ")";
}

std::optional<QarUnicodeString> Paths::Write(const QarJournalItem::Argument& argument) const
{
    if (const auto* text = std::get_if<QarUnicodeString>(&argument)) return Literal(*text);
    if (const auto* object = std::get_if<QarJournalObject>(&argument)) return To(*object);
    return Literal(std::get<any>(argument));
}
} // namespace

std::optional<QarUnicodeString> ScriptLine(const QarJournalItem& call, const QarUnicodeString& document,
                                           ScriptVariables& made)
{
    constexpr std::string_view put = "put_";

    // An empty line, unlike none, tells the caller that the script loses nothing without this
    // call.
    if (IsTemporary(call.target.object)) return "";
    const Paths paths(made);
    const std::optional<QarUnicodeString> target = paths.To(call.target);
    if (!target) return {};
    QarUnicodeString arguments;
    for (const auto& [n, argument] : call.arguments) {
        // The arguments are sorted by their number, so the last entry is the last argument, where
        // these methods take their file.
        const bool isFile = EndsWithFile(call) && n == call.arguments.rbegin()->first;
        const auto written = paths.Write(isFile ? FileSeenFrom(document, argument) : argument);
        if (!written) return {};
        arguments += (arguments.GetLengthInChar() ? ", " : "") + *written;
    }
    // Only what comes from the document or the user is checked for letters that UTF-8 can't hold.
    // This comes before Add, so that a line that is given up doesn't use up the name of a
    // variable.
    const QarUnicodeString letters = *target + arguments;
    if (!QarIsUtf8(QarBytesOf(letters))) return {};
    const QarUnicodeString method = *target + "." + call.method.c_str();
    // A call of put_Value with 5 becomes an assignment: the target, then .Value = 5.
    if (call.method.starts_with(put)) return *target + "." + call.method.substr(put.size()).c_str() + " = " + arguments;
    // The number 0 means that no object came back. The call is then a statement, whose arguments
    // stand without parentheses; with a result to keep, the language wants both Set and the
    // parentheses.
    if (!call.returnedNumber) return method + (arguments.GetLengthInChar() ? " " : "") + arguments;
    const QarJournalObject& returned = call.returnedObjects.at(call.returnedNumber);
    return "Set " + made.Add(returned.object, returned.name) + " = " + method + "(" + arguments + ")";
}

#include "ForeignAssignment.h"

#include "ArgumentTypes.h"
#include "DocumentNames.h"
#include "ForeignHead.h"
#include "ParameterText.h"
#include "ValueAdvice.h"

#include <algorithm>

// With ":" and "=" where others have "As", ":=" or "==". Empty when it has none of these.
static QarUnicodeString InOwnSigns(const QarUnicodeString& declaration)
{
    const std::u16string_view whole = declaration.Units();
    const std::size_t equals = std::min(FindSign(u"=", whole), whole.size()),
                      value = std::min(whole.find_first_not_of(u'=', equals), whole.size());
    const std::u16string_view left = whole.substr(0, equals), name = left.substr(0, left.find_last_not_of(u": ") + 1);
    const ForeignHead::Argument typed =
        name.find(u" As ") == name.npos ? ForeignHead::Argument() : ForeignHead::ReadArgument(name);
    const bool isTyped = typed.type.GetLengthInChar(), hasValue = value < whole.size(),
               hasOtherSign = left.ends_with(u':') || value > equals + 1;
    if (!isTyped && !(hasValue && hasOtherSign)) return {};
    return (isTyped ? InCommand(typed.name) + ": " + typed.type : QarUnicodeString(name)) +
           (hasValue ? " = " + Trimmed(whole.substr(value)) : "");
}

std::string HowToDeclare(const QarUnicodeString& declaration, const QarISpecObject_var& root)
{
    const QarUnicodeString own = InOwnSigns(declaration);
    if (!own.GetLengthInChar()) return "";
    const std::string meant = HowToWrite(own, root);
    return meant.empty() ? AsArgument("parameter " + own) : meant;
}

std::string HowToAssign(const char* command, const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const DocumentNames names(root);
    const std::optional<ForeignHead> head = ForeignHead::Read(assignment);
    const bool isReaction = command == std::string_view("reaction ");
    const auto [name, type, value] = ReadDeclaration(assignment);
    const bool isTyped = !isReaction && type && value && names.FindParameter(ReadName(name));
    if (!isTyped && (!head || !names.FindParameter(head->name))) return "";
    const QarUnicodeString lead = (isTyped ? name : InCommand(head->name)) + " = ",
                           body = isTyped ? *value : head->body;
    if (isReaction) return AsArgument(command + lead + ArgumentTypes({}, body, root).Body().text);
    const std::string meant =
        command == std::string_view("set ") ? HowToWrite(lead + body, root) : HowToCompute(lead + body, root, command);
    return meant.empty() ? AsArgument(command + lead + body) : meant;
}

#include "ValueAdvice.h"

#include "ParameterText.h"
#include "QarParmDictionary.h"
#include "QarZebNamedObjects.h"
#include "QarZebParameterPath.h"
#include "QarZebValueServices.h"

// As in a spreadsheet, where "=" begins what is computed.
static QarUnicodeString WithoutEquals(const QarUnicodeString& text)
{
    return text.Units().starts_with(u'=') ? Trimmed(text.Units().substr(1)) : text;
}

static bool CanHoldResult(const QarIZebType_var& type)
{
    return type->IsaReal() || type->IsaInteger() || type->IsaBoolean() || type->IsaString();
}

std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const auto [name, typeName, value] = ReadDeclaration(assignment);
    if (!value || ReadConstant(*value)) return "";
    const QarUnicodeString body = WithoutEquals(*value);
    const QarIZebType_var type = QarZebTypeOfFormula(body, root);
    const bool isList = type && type->IsaKindOf(QarParmDictionary::ListType);
    if (!type || (!isList && !CanHoldResult(type))) return "";
    const std::string command = AsArgument((isList ? "set " : "formula ") + name + " = " + body);
    if (QarZebFindByPath(root, ReadName(name))) return command;
    return AsArgument("parameter " + name + ": " + type->Name()) + ", then " + command;
}

std::string HowToChange(const QarUnicodeString& assignment, const QarIZebRelation_var& formula,
                        const QarISpecObject_var& root)
{
    const auto [name, body] = ReadAssignment(assignment);
    if (formula) return AsArgument("modify " + InCommand(formula->Name()) + " = " + body);
    const std::string howToCompute = HowToCompute(assignment, root);
    if (!howToCompute.empty()) return howToCompute;
    const bool isValue = QarZebValueServices::TypeIsCompliant(QarZebFindByPath(root, name)->Type(), Unquoted(body));
    return isValue ? AsArgument("set " + InCommand(name) + " = " + body) : "";
}

std::string AdviceOnValue(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const std::string commands = HowToCompute(assignment, root);
    if (!commands.empty()) return "; to compute it, write " + commands;
    const auto [name, typeName, value] = ReadDeclaration(assignment);
    const QarIZebParm_var parameter = QarZebFindByPath(root, ReadName(name));
    const bool holdsIntegers = parameter && parameter->Type()->IsaInteger(), isNumber = value && ReadConstant(*value);
    if (!holdsIntegers || !isNumber) return "";
    return "; for such numbers, delete it and write " + AsArgument("parameter " + name + ":Real = " + *value);
}

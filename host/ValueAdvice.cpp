#include "ValueAdvice.h"

#include "ParameterText.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebNamedObjects.h"
#include "QarZebParameterPath.h"
#include "QarZebValueServices.h"

#include <algorithm>

// As in a spreadsheet, where "=" begins what is computed.
static QarUnicodeString WithoutEquals(const QarUnicodeString& text)
{
    return text.Units().starts_with(u'=') ? Trimmed(text.Units().substr(1)) : text;
}

static bool CanHoldResult(const QarIZebType_var& type)
{
    return type->IsaReal() || type->IsaInteger() || type->IsaBoolean() || type->IsaString();
}

std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root, bool isForFormula)
{
    const auto [name, typeName, value] = ReadDeclaration(assignment);
    if (!value || ReadConstant(*value)) return "";
    const QarUnicodeString body = WithoutEquals(*value);
    const QarIZebType_var type = QarZebTypeOfFormula(body, root);
    const bool isList = type && type->IsaKindOf(QarParmDictionary::ListType);
    if (!type || (!isList && !CanHoldResult(type))) return "";
    const std::string command = AsArgument((isList && !isForFormula ? "set " : "formula ") + name + " = " + body);
    if (!isForFormula && QarZebFindByPath(root, ReadName(name))) return command;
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

QarUnicodeString UnitMeant(const QarIZebType_var& type, const QarUnicodeString& value)
{
    const QarIZebMagnitude_var magnitude = type;
    const QarUnicodeString symbol = magnitude ? magnitude->Unit()->Symbol() : QarUnicodeString();
    constexpr std::string_view expected[] = {"", "mm", "deg", "kg", "N", "s"};
    if (std::ranges::find(expected, std::string_view(symbol.CastToCharPtr())) != std::end(expected)) return {};
    const QarIZebType_var given = QarZebValueServices::TypeOfValue(value);
    return given->IsaInteger() || given == QarParmDictionary::RealType ? symbol : QarUnicodeString();
}

std::string AdviceOnValue(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const std::string commands = HowToCompute(assignment, root);
    if (!commands.empty()) return "; to compute it, write " + commands;
    const auto [name, typeName, value] = ReadDeclaration(assignment);
    const QarIZebParm_var parameter = QarZebFindByPath(root, ReadName(name)),
                          constant = value ? ReadConstant(*value) : NULL_var;
    if (!parameter || !constant || !constant->Type()->IsaReal()) return "";
    const QarIZebType_var held = parameter->Type(), given = constant->Type();
    const bool isPlain = held->IsaInteger() || held == QarParmDictionary::RealType;
    if (!isPlain || (held == QarParmDictionary::RealType && given->MKS()->IsEqual(held->MKS()))) return "";
    return "; for such numbers, delete it and write " + AsArgument("parameter " + name + " = " + *value);
}

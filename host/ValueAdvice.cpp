#include "ValueAdvice.h"

#include "DocumentRelations.h"
#include "ParameterText.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebRelation.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDrivers.h"
#include "QarZebInst.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebParameterPath.h"
#include "QarZebUnitAdvice.h"
#include "QarZebValueServices.h"
#include "Warn.h"

#include <algorithm>
#include <memory>

// As in a spreadsheet, where "=" begins what is computed.
static QarUnicodeString WithoutEquals(const QarUnicodeString& text)
{
    return text.Units().starts_with(u'=') ? Trimmed(text.Units().substr(1)) : text;
}

static bool IsList(const QarIZebType_var& type) { return type->IsaKindOf(QarParmDictionary::ListType); }

// A parameter of that type.
static bool CanTakeResult(const QarIZebType_var& held, const QarIZebType_var& result)
{
    if (!held->IsaReal() || !result->IsaReal()) return result->IsaKindOf(held);
    return held->MKS()->IsEqual(result->MKS()) && (result->IsaInteger() || !held->IsaInteger());
}

std::string HowToReadAgain(const QarIZebRelationExp_var& relation, const QarISpecObject_var& root)
{
    const QarUnicodeString name = relation->Name();
    if (!(DocumentRelations::WithText(DocumentRelations(root).Find(name)) == relation)) return "";
    QarUnicodeString text = relation->Body(QarZeb::True, root);
    for (const char* lineEnd : {"\r\n", "\n"}) text.ReplaceAll(lineEnd, " "); // a message has one line
    return AsArgument("modify " + InCommand(name) + " = " + text);
}

// Relations that read a deleted parameter go on with a copy of it, until they are given their text again.
static std::string HowToFollow(const QarIZebParm_var& parameter, const QarISpecObject_var& root)
{
    const std::unique_ptr<const QarListValQarBaseUnknown_var> readers(parameter->ImpactedRelations(1));
    std::string commands;
    for (const QarIZebRelationExp_var reader : readers ? *readers : QarListValQarBaseUnknown_var())
        if (const std::string command = reader ? HowToReadAgain(reader, root) : ""; !command.empty())
            commands += ", then " + command;
    return commands;
}

// The present one of that name may be null. A quantity isn't made anew: who mistakes it means to keep it. That of a
// relation can't be.
static std::string HowToMake(const QarIZebParm_var& present, const QarUnicodeString& declaration,
                             const QarISpecObject_var& root)
{
    try {
        ReadParameter(declaration);
    } catch (const UnreadableParameter&) {
        return "";
    }
    const std::string make = AsArgument("parameter " + declaration);
    if (!present) return make;
    if (QarIZebMagnitude_var(present->Type()) || QarIZebRelation_var(QarISpecObject_var(present)->GetFather()))
        return "";
    return AsArgument("delete " + InCommand(present->Name())) + ", then " + make + HowToFollow(present, root);
}

// The command, unless something drives the parameter. Then it takes the text only by its formula.
static std::string HowToGive(const QarIZebParm_var& parameter, const QarUnicodeString& text, const std::string& command)
{
    const QarIZebRelation_var driver = QarZebDriverOf(*parameter);
    if (!driver) return command;
    const bool isFormula = driver->Type() == QarZebContext::RelationExpFctType;
    return isFormula ? AsArgument("modify " + InCommand(driver->Name()) + " = " + text) : "";
}

// With back quotes around the names that need them in texts, which many forget.
static QarUnicodeString WithBackQuotes(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    QarUnicodeString mended;
    for (std::u16string_view rest = text.Units(); !rest.empty();) {
        const std::size_t end = std::min(FindSign(u"+-*/<>=(),", rest), rest.size());
        QarUnicodeString part(rest.substr(0, end));
        const QarUnicodeString name = Trimmed(part.Units());
        if (name.GetLengthInChar() && QarZebFindByPath(root, name))
            part.ReplaceAll(name, QarZebValueServices::AsWritten(name));
        mended += part + QarUnicodeString(rest.substr(end, 1));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return mended;
}

// Words that name nothing. They aren't read as a formula, which would look for similar names in the whole document.
static bool IsPlainText(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    const bool hasWordsOnly = FindSign(u"+-*/.=<>(", text.Units()) == std::u16string_view::npos;
    return hasWordsOnly && !QarZebFindByPath(root, QarZebValueServices::SuppressBackQuote(text));
}

// For a parameter that measures something, a ratio or count gets the unit that it lacks.
static void CompleteUnit(QarUnicodeString& body, QarIZebType_var& type, const QarIZebTerm_var& value,
                         const QarIZebMagnitude_var& wanted)
{
    const QarUnicodeString complete =
        wanted ? QarZebUnitAdvice::Complete(body, value->Node(), wanted->MKS()) : QarUnicodeString();
    if (!complete.GetLengthInChar()) return;
    body = complete;
    type = wanted;
}

std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root, const char* fill)
{
    const auto [written, typeName, value] = ReadDeclaration(assignment);
    if (!value || ReadConstant(*value)) return "";
    const QarUnicodeString name = InCommand(ReadName(written));
    QarUnicodeString body = WithoutEquals(*value);
    if (IsPlainText(body, root)) return "";
    QarListValQarBaseUnknown_var named;
    QarIZebTerm_var result;
    QarIZebType_var type = QarZebTypeOfFormula(body, root, &named, &result);
    if (const QarUnicodeString mended = type ? body : WithBackQuotes(body, root); !(mended == body)) {
        body = mended;
        type = QarZebTypeOfFormula(body, root, &named, &result);
    }
    if (!type || (!IsList(type) && QarZebInst::KindOf(type) == QarZebInst::Kind::Object)) return "";
    const QarIZebParm_var parameter = QarZebFindByPath(root, ReadName(written));
    if (parameter && named.Locate(parameter)) return ""; // it would name itself
    CompleteUnit(body, type, result,
                 parameter ? parameter->Type() : QarParmDictionary::FindType(typeName.value_or("")));
    const std::string compute = AsArgument((IsList(type) ? fill : "formula ") + name + " = " + body);
    if (parameter && CanTakeResult(parameter->Type(), type)) return HowToGive(parameter, body, compute);
    const std::string make = HowToMake(parameter, name + ": " + type->Name(), root);
    return make.empty() ? "" : make + ", then " + compute;
}

std::string HowToWrite(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const std::string howToCompute = HowToCompute(assignment, root);
    if (!howToCompute.empty()) return howToCompute;
    const auto [written, typeName, value] = ReadDeclaration(assignment);
    const QarUnicodeString name = InCommand(ReadName(written));
    const QarIZebParm_var parameter = QarZebFindByPath(root, ReadName(written));
    const bool isOfRelation = name.Units().find(u'\\') != std::u16string_view::npos;
    if (isOfRelation && !parameter && value) return AsArgument("set " + assignment); // which makes a check's message
    if (!parameter || !value) return HowToMake(parameter, assignment, root);
    if (QarZebValueServices::TypeIsCompliant(parameter->Type(), Unquoted(*value)))
        return HowToGive(parameter, *value, AsArgument("set " + name + " = " + *value));
    const QarIZebType_var held = parameter->Type();
    const QarIZebParm_var constant = ReadConstant(*value);
    const bool areNumbers = constant && constant->Type()->IsaReal() && held->IsaReal();
    return areNumbers && !CanTakeResult(held, constant->Type()) ? HowToMake(parameter, name + " = " + *value, root)
                                                                : "";
}

QarUnicodeString UnexpectedUnit(const QarIZebType_var& type)
{
    const QarIZebMagnitude_var magnitude = type;
    const QarUnicodeString symbol = magnitude ? magnitude->Unit()->Symbol() : QarUnicodeString();
    constexpr std::string_view expected[] = {"mm", "deg", "kg", "N", "s"};
    const bool isExpected = std::ranges::find(expected, std::string_view(symbol.CastToCharPtr())) != std::end(expected);
    return isExpected ? "" : symbol;
}

bool IsBareNumber(const QarUnicodeString& value)
{
    constexpr std::u16string_view digits = u"0123456789.";
    const std::u16string_view whole = value.Units();
    if (whole.empty() || digits.find(whole.back()) == digits.npos) return false; // most values have a unit
    const QarIZebType_var type = QarZebValueServices::TypeOfValue(value);
    return type->IsaInteger() || type == QarParmDictionary::RealType;
}

void TellOfUnit(const QarIZebParm_var& parameter, const QarUnicodeString& value, const QarUnicodeString& name)
{
    const QarUnicodeString unit = UnexpectedUnit(parameter->Type()), number = Unquoted(value);
    if (!unit.GetLengthInChar() || !IsBareNumber(number)) return;
    const std::string subject = name.GetLengthInChar() ? InQuotes(name) : "this";
    Warn("without unit, " + subject + " is " + (number + unit).CastToCharPtr());
}

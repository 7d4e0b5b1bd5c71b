#include "ParameterArgument.h"

#include "CommandLine.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"

namespace
{
QarUnicodeString Text(std::string_view text) { return QarUnicodeString(text); }

QarUnicodeString WithoutQuotes(const QarUnicodeString& text)
{
    const int last = text.GetLengthInChar() - 1;
    const bool isQuoted = last > 0 && text[0] == '"' && text[last] == '"';
    return isQuoted ? text.SubString(1, last - 1) : text;
}

// A type of which values exist; null for all other names.
QarIZebType_var FindValueType(const QarUnicodeString& name)
{
    const QarIZebType_var type = QarParmDictionary::FindType(name);
    const bool hasValues = type && type->IsaKindOf(QarZebContext::ObjectType) && type != QarParmDictionary::VoidType;
    return hasValues ? type : QarIZebType_var();
}
} // namespace

TypedText TypedText::Of(const QarUnicodeString& text)
{
    const QarUnicodeString bare = WithoutQuotes(text);
    if (bare != text) return {QarParmDictionary::StringType, bare};
    if (text == "true" || text == "false") return {QarParmDictionary::BooleanType, text};
    return {QarZebValueServices::TypeOfValue(text), text};
}

QarIZebParm_var TypedText::MakeParameter(const QarUnicodeString& name) const
{
    const bool isMissing = !text.GetLengthInChar() && !type->IsaString();
    if (isMissing || !QarZebValueServices::TypeIsCompliant(type, text)) return NULL_var;
    const QarIZebParm_var parameter = QarParmDictionary::GetVolatileFactory()->CreateParm(type, name);
    parameter->Valuate(text);
    return parameter;
}

QarIZebParm_var ReadParameterArgument(const std::string& argument)
{
    const std::string_view whole = argument;
    const std::size_t quoted =
        whole.starts_with('`') ? whole.find('`', 1) : 0; // a name may have any characters in there
    const std::size_t equals = whole.find('=', quoted);
    std::string_view name = whole.substr(0, equals);
    const std::size_t colon = name.find(':', quoted) == name.npos ? name.npos : name.rfind(':');
    const bool hasType = colon != name.npos, hasValue = equals != whole.npos;
    if (!hasType && !hasValue) throw WrongUse(argument + ": neither a value nor a type");

    QarIZebType_var type;
    if (hasType) {
        type = FindValueType(Text(name.substr(colon + 1)));
        if (!type) throw WrongUse(argument + ": there is no type " + std::string(name.substr(colon + 1)));
        name = name.substr(0, colon);
    }
    const QarUnicodeString plainName = QarZebValueServices::SuppressBackQuote(Text(name));
    if (!plainName.GetLengthInChar()) throw WrongUse(argument + ": the name is missing");
    if (!hasValue) return QarParmDictionary::GetVolatileFactory()->CreateParm(type, plainName);

    const QarUnicodeString value = Text(whole.substr(equals + 1));
    const TypedText typed = type ? TypedText{type, WithoutQuotes(value)} : TypedText::Of(value);
    const QarIZebParm_var parameter = typed.MakeParameter(plainName);
    if (!parameter) throw WrongUse(argument + ": this is no value of type " + type->Name().CastToCharPtr());
    return parameter;
}

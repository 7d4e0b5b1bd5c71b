#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebForeignUnit.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"

#include <algorithm>
#include <unicode/uchar.h>

// What to write instead of a name or unit that doesn't exist. Empty when that can't be told.

using Context = QarZEBExpressionParseContext;

static QarUnicodeString LastWord(std::u16string_view text)
{
    while (!text.empty() && u_isspace(text.back())) text.remove_suffix(1);
    const auto begin = std::find_if_not(text.rbegin(), text.rend(), [](char16_t c) { return u_isalnum(c); }).base();
    return QarUnicodeString(std::u16string_view(begin, text.end()));
}

QarUnicodeString Context::InsteadOfName(const QarZebParseTool& name) const
{
    if (const auto unit = QarZebForeignUnit::Find(majordome_.Text().Units(), name.position))
        return QarZebTellInstead(unit->written, unit->own);
    const QarUnicodeString foreignWord = QarZebTellForeignWord(name.name.Units());
    if (foreignWord.GetLengthInChar()) return foreignWord;

    QarUnicodeString key;
    majordome_.DecodeParameterName(name.name, name.position, key);
    const QarUnicodeString meant = majordome_.FindMeantName(key);
    if (meant.GetLengthInChar()) return QarZebTellInstead(majordome_.GetRealName(name.name, name.position), meant);
    const std::u16string_view text = majordome_.Text().Units();
    QarUnicodeString before = LastWord(text.substr(0, name.position));
    before.ToLower();
    if (before == "for") {
        const std::size_t next = text.find_first_not_of(u' ', name.position + name.name.Units().size());
        const bool isItem = next != text.npos && text.substr(next).starts_with(u"inside");
        return QarGetNlsString("QarZebErrors", "LoopVariableMissing", {key, isItem ? "Real" : "Integer"});
    }
    const bool isUnit = !!QarTypeRegistry::Get().FindUnit(key) && key.GetLengthInChar() > 1; // "h" is missing itself
    return isUnit ? QarGetNlsString("QarZebErrors", "NumberMissing", {key}) : QarUnicodeString();
}

QarUnicodeString Context::InsteadOfUnit(const QarUnicodeString& unit) const
{
    if (const auto foreign = QarZebForeignUnit::Find(majordome_.Text().Units(), position_))
        return QarZebTellInstead(foreign->written, foreign->own);
    return QarZebTellForeignWord(unit.Units());
}

// What an object of that type is called with. Null for others.
static const char* MethodToCall(const QarIZebType_var& type)
{
    if (!type) return nullptr;
    const auto isa = [&](const QarIZebType_var& kind) { return kind && type->IsaKindOf(kind); };
    if (isa(QarZebContext::ActionType) || isa(QarZebContext::MacroWithArgsType)) return ".Run";
    if (isa(QarParmDictionary::FindType("OrvelLaw"))) return ".Evaluate";
    return isa(QarZebContext::ListType) ? ".GetItem" : nullptr;
}

QarUnicodeString Context::InsteadOfCalled(const QarZebCall& call)
{
    const bool isFunction = call.notation == QarIZebSignature::FunctionMode;
    const QarIZebFvar_var named = isFunction ? majordome_.FindParameter(call.name, 0, 0) : NULL_var;
    QarIZebType_var type, shown;
    if (named) TypeOfTerm(&majordome_, named, type, shown);
    if (const char* method = MethodToCall(shown ? shown : type))
        return QarZebTellInstead(call.name, call.name + method);
    const bool isAttribute = call.notation == QarIZebSignature::AttributeMode;
    const QarUnicodeString foreignWord = isAttribute ? QarUnicodeString() : QarZebTellForeignFunction(call.name);
    if (foreignWord.GetLengthInChar()) return foreignWord;
    return QarZebTellInstead(call.name, QarZebMethodDictionary::GetMethodDictionary()->FindMeant(call));
}

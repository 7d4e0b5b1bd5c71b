#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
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
    QarUnicodeString before = LastWord(majordome_.Text().Units().substr(0, name.position));
    before.ToLower();
    if (before == "for") return QarGetNlsString("QarZebErrors", "LoopVariableMissing", {key});
    const bool isUnit = !!QarTypeRegistry::Get().FindUnit(key) && key.GetLengthInChar() > 1; // "h" is missing itself
    return isUnit ? QarGetNlsString("QarZebErrors", "NumberMissing", {key}) : QarUnicodeString();
}

QarUnicodeString Context::InsteadOfUnit(const QarUnicodeString& unit) const
{
    if (const auto foreign = QarZebForeignUnit::Find(majordome_.Text().Units(), position_))
        return QarZebTellInstead(foreign->written, foreign->own);
    return QarZebTellForeignWord(unit.Units());
}

static bool IsProgram(const QarIZebType_var& type)
{
    return type && (type->IsaKindOf(QarZebContext::ActionType) || type->IsaKindOf(QarZebContext::MacroWithArgsType));
}

QarUnicodeString Context::InsteadOfCalled(const QarZebCall& call)
{
    const bool isFunction = call.notation == QarIZebSignature::FunctionMode;
    const QarIZebFvar_var named = isFunction ? majordome_.FindParameter(call.name, 0, 0) : NULL_var;
    QarIZebType_var type, shown;
    if (named) TypeOfTerm(&majordome_, named, type, shown);
    if (IsProgram(shown ? shown : type)) return QarZebTellInstead(call.name, call.name + ".Run");
    const QarUnicodeString foreignWord = isFunction ? QarZebTellForeignFunction(call.name) : QarUnicodeString();
    if (foreignWord.GetLengthInChar()) return foreignWord;
    return QarZebTellInstead(call.name, QarZebMethodDictionary::GetMethodDictionary()->FindMeantName(call));
}

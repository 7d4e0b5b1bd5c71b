#include "ExpressionGrammar.h"
#include "QarBlanks.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebCountedValue.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebForeignCall.h"
#include "QarZebForeignForm.h"
#include "QarZebForeignQuery.h"
#include "QarZebForeignStatements.h"
#include "QarZebForeignText.h"
#include "QarZebForeignUnit.h"
#include "QarZebForeignWord.h"
#include "QarZebFvar.h"
#include "QarZebHandbookForm.h"
#include "QarZebMajordome.h"
#include "QarZebSharedUnit.h"
#include "QarZebSourceText.h"
#include "QarZebSpelling.h"
#include "QarZebTreeWalk.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

#include <algorithm>
#include <memory>

// What to write instead of a name or unit that doesn't exist. Empty when that can't be told.

using Context = QarZEBExpressionParseContext;

static bool IsAmong(std::u16string_view signs, char16_t c) { return signs.find(c) != signs.npos; }

static bool IsOfName(char16_t c) { return QarIsOfWord(c) || IsAmong(u".\\", c); }

// The length of a name, with its attributes; 0 for anything else.
static std::size_t LengthOfName(std::u16string_view text)
{
    const std::size_t quoted = text.starts_with(u'`') ? text.find(u'`', 1) + 1 : 0;
    return std::find_if_not(text.begin() + quoted, text.end(), IsOfName) - text.begin();
}

// The name with the back quotes that it needs, but without any around its attributes.
static QarUnicodeString WithQuotes(std::u16string_view name)
{
    const std::u16string_view path = name.substr(0, QarZebEndOfPath(name, 0));
    return QarZebValueServices::AsWritten(QarUnicodeString(path)) + QarUnicodeString(name.substr(path.size()));
}

static bool IsTruth(const QarUnicodeString& word)
{
    const QarZebSpelling spelling(word);
    return spelling.IsLike("true") || spelling.IsLike("false");
}

// Before "==" and "=>", the language reads every word as a name: "true == b" asks for a parameter "true".
static QarZebWayOut InsteadOfTruth(std::u16string_view text, const QarZebParseTool& name)
{
    const QarUnicodeString& word = name.name;
    const int size = word.GetLengthInChar();
    const std::u16string_view behind = text.substr(name.position + size);
    if (!IsTruth(word)) return {};
    const std::size_t sign = std::min(behind.find_first_not_of(u' '), behind.size());
    const bool isEquality = behind.substr(sign).starts_with(u"==");
    if (!isEquality && !behind.substr(sign).starts_with(u"=>")) return {};
    const std::size_t begin = std::min(behind.find_first_not_of(u' ', sign + 2), behind.size());
    const std::u16string_view other = behind.substr(begin);
    const std::size_t length = LengthOfName(other), next = other.find_first_not_of(u' ', length);
    const bool goesOn = next != other.npos && IsAmong(u"+-*/<>=([", other[next]);
    const bool isName = length && !IsTruth(QarUnicodeString(other.substr(0, length)));
    if (!isEquality || !isName || goesOn) return QarZebWriteInstead(text, name.position, size, "(" + word + ")");
    return QarZebWriteInstead(text, name.position, size + static_cast<int>(begin + length),
                              WithQuotes(other.substr(0, length)) + " == " + word);
}

// A name with which the text ends.
static QarUnicodeString NameAtEnd(std::u16string_view text)
{
    const std::size_t quote = text.ends_with(u'`') ? text.rfind(u'`', text.size() - 2) : text.npos;
    if (quote != text.npos) return QarUnicodeString(text.substr(quote));
    return QarUnicodeString(
        std::u16string_view(std::find_if_not(text.rbegin(), text.rend(), IsOfName).base(), text.end()));
}

// What a word is compared with or given to: "Mat" for steel in Mat == steel. Empty for none, or for more than a name.
static QarUnicodeString NameBeside(std::u16string_view before, std::u16string_view behind)
{
    for (const std::u16string_view sign : {u"==", u"<>", u"="})
        if (before.ends_with(sign)) return NameAtEnd(QarTrimmed(before.substr(0, before.size() - sign.size())));
    if (!behind.starts_with(u"==") && !behind.starts_with(u"<>")) return {};
    const std::u16string_view other = QarTrimmed(behind.substr(2));
    return QarUnicodeString(other.substr(0, LengthOfName(other)));
}

QarZebWayOut Context::InsteadOfWord(const QarZebParseTool& word) const
{
    const std::u16string_view text = majordome_.Text().Units(), rest = text.substr(word.position),
                              signs = u" \t\r\n(){},;=<>";
    const std::size_t length = std::min(rest.find_first_of(signs, LengthOfName(rest)), rest.size()); // S235-JR
    const std::u16string_view before = QarTrimmed(text.substr(0, word.position)),
                              behind = QarTrimmed(rest.substr(length));
    const bool isAlone = behind.empty() && QarLastLine(before) == 1; // before it, only the line of the mode
    const QarIZebFvar_var other =
        majordome_.FindParameter(QarZebValueServices::SuppressBackQuote(NameBeside(before, behind)), 0, 1);
    const QarIZebType_var type = other ? other->Node().ValueType() : isAlone ? expectedType_ : QarIZebType_var();
    if (!type || !type->IsaString()) return {};
    const QarUnicodeString meant = QarZebValueServices::SuppressBackQuote(QarUnicodeString(rest.substr(0, length)));
    return QarGetNlsString("QarZebErrors", "TextWithoutQuotes",
                           {majordome_.GetRealName(word.name, word.position), meant});
}

QarZebWayOut Context::InsteadOfText(QarZebTerm& value, const QarIZebType_var& expected) const
{
    const auto isOperator = [](const QarZebFctExpr& call) {
        return call.Prototype() && call.Prototype()->Notation() == QarIZebSignature::OperatorMode;
    };
    for (QarZebTreeWalk walk(value, isOperator); QarZebTerm* term = walk.Next();) {
        const QarZebFvar* constant = term->AsVariable();
        if (!constant || !constant->IsConst() || !term->ValueType()->IsaString()) continue;
        const QarUnicodeString text = constant->Value()->AsString(), written = "\"" + text + "\"";
        if (!text.GetLengthInChar()) continue;
        const QarIZebFvar_var named = majordome_.FindParameter(text, 0, 1);
        const bool isAlone = term == &value && expected;
        if (named && (!isAlone || QarZebExprServices::FulfillArgumentType(named->Node().ValueType(), expected)))
            return QarZebTellInstead(written, QarZebValueServices::AsWritten(text));
    }
    return {};
}

// What is divided by "degC". A temperature may be meant as a difference, or as what a thermometer shows.
static QarZebWayOut PerDegree(QarZebMajordome& names, std::size_t sign, int end)
{
    const std::u16string_view text = names.Text().Units(), dividend = QarTrimmed(text.substr(0, sign));
    const bool isDifference =
        dividend.ends_with(u')') && dividend.substr(dividend.rfind(u'(')).find(u'-') != dividend.npos;
    const QarUnicodeString name = NameAtEnd(dividend);
    const QarIZebFvar_var counted = names.FindParameter(QarZebValueServices::SuppressBackQuote(name), 0, 1);
    const bool isTemperature = counted && counted->Node().ValueType() == QarParmDictionary::FindType("Temperature");
    if (isTemperature)
        return QarGetNlsString("QarParamKernel", "WriteTemperature", {name + "/1K", "(" + name + " - 0degC)/1K"});
    const int first = static_cast<int>(sign);
    return counted || isDifference ? QarZebWriteInstead(text, first, end - first, "/1K") : QarZebWayOut();
}

static QarZebWayOut InsteadOfUnitAlone(QarZebMajordome& names, const QarUnicodeString& symbol, int position)
{
    const QarIZebUnit_var unit = QarTypeRegistry::Get().FindUnit(symbol);
    if (!unit || symbol.GetLengthInChar() == 1) return {}; // "h" means a parameter
    const std::u16string_view before = QarTrimmedBehind(names.Text().Units().substr(0, position));
    const bool isDivisor = before.ends_with(u'/');
    if (unit->ConvertToMKS(0) == 0) {
        QarZebWayOut wayOut = QarGetNlsString("QarZebErrors", "NumberMissing", {symbol});
        if (isDivisor) wayOut.changes.push_back({position, symbol.GetLengthInChar(), "1" + symbol}); // 900/min
        return wayOut;
    }
    const QarZebWayOut perDegree = isDivisor && symbol == "degC"
                                       ? PerDegree(names, before.size() - 1, position + symbol.GetLengthInChar())
                                       : QarZebWayOut();
    // An example with 1degC, which is 274.15K, would mislead.
    return perDegree ? perDegree : QarGetNlsString("QarZebErrors", "UnitAlone", {symbol});
}

// 2t where t is a parameter. Behind "/", nobody knows whether it divides, too.
static QarZebWayOut InsteadOfProduct(const QarZebWords& words, std::size_t unit)
{
    const std::size_t before = unit - 2;
    const bool isDivisor = words.BindingOf(before) >= QarZebBinding::Product && words[before].kind != '*';
    return isDivisor ? QarZebWayOut() : words.AsProduct(unit);
}

QarZebWayOut Context::InsteadOfForeign(int position) const
{
    const std::u16string_view text = majordome_.Text().Units();
    const QarZebWords words(majordome_.Text());
    const std::size_t word = words.At(position), next = word + 1;
    const bool isUnit = words.IsNumber(word - 1);
    if (const QarZebWayOut statement = QarZebForeignStatements(majordome_).InsteadOf(position)) return statement;
    if (const QarZebWayOut query = QarZebForeignQuery(majordome_).InsteadOf(word)) return query;
    if (const QarZebWayOut joined = QarZebForeignText(majordome_).InsteadOf(word)) return joined;
    if (const QarZebWayOut form = QarZebForeignForm(majordome_, GivesText()).InsteadOf(position)) return form;
    if (const QarZebWayOut counted = QarZebInsteadOfCounted(majordome_, words, word, expectedType_)) return counted;
    if (const auto form = QarZebHandbookForm(majordome_).Find(position)) return form->wayOut;
    if (isUnit && majordome_.FindParameter(words.Text(word, next), 0, 1)) return InsteadOfProduct(words, word);
    if (const auto unit = QarZebForeignUnit::Find(majordome_, position))
        return QarZebWriteInstead(text, unit->position, unit->written.GetLengthInChar(), unit->own);
    if (words[next].kind == MEMBER && QarZebIsModule(words.Text(word, next))) // math.pow(a, 2)
        if (const QarZebWayOut call = QarZebForeignCall(majordome_, words[next + 1].position).Instead()) return call;
    if (const QarZebWayOut own = QarZebInsteadOfWord(text, position)) return own;
    const bool mayBeStatement = isUnit || words[word].kind == FUNCTION_NAME;
    return mayBeStatement ? QarZebInsteadOfStatement(text, words[word]) : QarZebWayOut();
}

static bool IsSameInAnyCase(QarUnicodeString a, QarUnicodeString b)
{
    a.ToLower();
    b.ToLower();
    return a == b;
}

QarZebWayOut Context::InsteadOfName(const QarZebParseTool& written) const
{
    const int lead = written.name.Units().starts_with(u'?'); // of a relative name
    const QarZebParseTool name(written.name.SubString(lead, -1), written.position + lead);
    const std::u16string_view text = majordome_.Text().Units();
    if (const QarZebWayOut truth = InsteadOfTruth(text, name)) return truth;
    if (const QarZebWayOut foreign = InsteadOfForeign(name.position)) return foreign;

    QarUnicodeString key;
    DecodeParameterName(name, key);
    const QarUnicodeString meant = majordome_.FindMeantName(key);
    const bool isConstant = !!QarZebMethodDictionary::GetMethodDictionary()->FindConstant(meant);
    if (isConstant) return QarZebWriteInstead(text, name.position, name.name.GetLengthInChar(), meant);
    if (meant.GetLengthInChar()) {
        const QarUnicodeString given = majordome_.GetRealName(name.name, name.position);
        const QarZebWayOut told = QarZebTellInstead(given, meant);
        if (!IsSameInAnyCase(given, meant)) return told; // the user has to look at it
        return {told.message, {{name.position, name.name.GetLengthInChar(), QarZebValueServices::AsWritten(meant)}}};
    }
    const QarZebWayOut asText = InsteadOfWord(name);
    return asText ? asText : InsteadOfUnitAlone(majordome_, key, written.position);
}

// The attribute through which an object of that type has a fitting one, such as the sheet of a table. Empty unless
// there is exactly one.
template <class Fits>
static QarUnicodeString FindBetween(const QarIZebType_var& object, const Fits& fits)
{
    const QarIAttributesDescription_var description = object;
    QarListValQarAttributeInfos attributes;
    if (description) description->List(attributes);
    QarListValQarUnicodeString found;
    for (const QarAttributeInfos& attribute : attributes)
        if (attribute.Type() && fits(attribute.Type())) found.Append(attribute.Name());
    return found.Size() == 1 ? found[1] + "." : QarUnicodeString();
}

// What a list has instead of "length" or "count". Empty for other names.
static QarUnicodeString SizeOfList(QarUnicodeString name, const QarIZebType_var& object)
{
    name.ToLower();
    const bool isMeant = name == "length" || name == "count" || name == "size";
    return isMeant && object && object->IsaKindOf(QarZebContext::ListType) ? "Size" : "";
}

// For the name that the current action is about.
QarZebWayOut Context::InsteadOfThisName(const QarUnicodeString& name, const QarUnicodeString& own) const
{
    if (!own.GetLengthInChar()) return {};
    return QarZebWriteInstead(majordome_.Text().Units(), position_, name.GetLengthInChar(), own);
}

// CloserConfig(Load, …) for CloserConfig("Load", …)
QarZebWayOut Context::InsteadOfNamed(int argument) const
{
    const QarZebWords words(majordome_.Text());
    std::size_t begin = words.At(position_) + 2;
    for (int i = 1; i < argument; ++i) begin = words.EndOfValue(begin) + 1;
    const std::size_t end = words.EndOfValue(begin);
    const bool isName = end == begin + 1 && words.IsOfKind(begin, {NAME, PATH_NAME});
    const QarUnicodeString name = QarZebValueServices::SuppressBackQuote(words.Text(begin, end));
    return isName ? words.Instead(begin, end, "\"" + name + "\"") : QarZebWayOut();
}

// "Design table.1".CellAsString(1, 1) where a table has that name. `fits` tells whether a type has the member.
QarZebWayOut Context::InsteadOfTextBefore(const QarUnicodeString& member,
                                          const std::function<bool(const QarIZebType_var&)>& fits) const
{
    const QarZebWords words(majordome_.Text());
    const std::size_t place = words.At(position_), object = place - 2;
    if (words[object].kind != STRING) return {};
    const QarUnicodeString text = words.Text(object, object + 1), name = text.SubString(1, text.GetLengthInChar() - 2);
    const QarIZebFvar_var named = majordome_.FindParameter(name, 0, 1);
    if (!named) return {};
    QarIZebType_var type, shown;
    TypeOfTerm(&majordome_, named, type, shown);
    const QarUnicodeString between = fits(shown) ? QarUnicodeString() : FindBetween(shown, fits);
    if (!fits(shown) && !between.GetLengthInChar()) return {};
    return words.Instead(object, place + 1, QarZebValueServices::AsWritten(name) + "." + between + member);
}

QarZebWayOut Context::InsteadOfMethod(const QarUnicodeString& name, const QarIZebType_var& object,
                                      const QarIZebType_var& owner) const
{
    const auto isOwner = [&](const QarIZebType_var& type) { return type && type->IsaKindOf(owner); };
    if (const QarZebWayOut named = InsteadOfTextBefore(name, isOwner)) return named;
    if (const QarZebWayOut size = InsteadOfThisName(name, SizeOfList(name, object))) return size;
    const std::size_t next = QarZebWords(majordome_.Text()).At(position_) + 1; // PartNo[0]
    if (const QarZebWayOut part = QarZebForeignText(majordome_).InsteadOf(next)) return part;
    const QarUnicodeString between = FindBetween(object, isOwner);
    return between.GetLengthInChar() ? InsteadOfThisName(name, between + name) : QarZebWayOut();
}

QarZebWayOut Context::InsteadOfAttribute(const QarIZebTerm_var& object, const QarZebCall& access)
{
    if (const QarIZebFvar_var named = object) {
        const QarUnicodeString path = named->Name() + "\\" + access.name; // to a parameter
        if (majordome_.FindParameter(path, 0, 1))
            return QarZebTellInstead(QarZebValueServices::AsWritten(named->Name()) + "." + access.name,
                                     QarZebValueServices::AsWritten(path));
    }
    const auto hasAttribute = [&](const QarIZebType_var& type) {
        const QarIAttributesDescription_var description = type;
        return description && std::unique_ptr<const QarAttributeInfos>(description->FindByName(access.name));
    };
    if (const QarZebWayOut named = InsteadOfTextBefore(access.name, hasAttribute)) return named;
    const QarUnicodeString size = SizeOfList(access.name, access.arguments.front());
    if (size.GetLengthInChar()) return InsteadOfThisName(access.name, size + "()");
    const QarUnicodeString between = FindBetween(access.arguments.front(), hasAttribute);
    return between.GetLengthInChar() ? InsteadOfThisName(access.name, between + access.name) : InsteadOfCalled(access);
}

// The method to use where an object of that type is called like a function. Null for other types.
static const char* MethodToCall(const QarIZebType_var& type)
{
    if (!type) return nullptr;
    const auto isa = [&](const QarIZebType_var& kind) { return kind && type->IsaKindOf(kind); };
    if (isa(QarZebContext::ActionType) || isa(QarZebContext::MacroWithArgsType)) return ".Run";
    if (isa(QarParmDictionary::FindType("OrvelLaw"))) return ".Evaluate";
    return isa(QarZebContext::ListType) ? ".GetItem" : nullptr;
}

QarZebWayOut Context::InsteadOfCalled(const QarZebCall& call)
{
    const bool isFunction = call.notation == QarIZebSignature::FunctionMode;
    const QarIZebFvar_var named = isFunction ? majordome_.FindParameter(call.name, 0, 0) : NULL_var;
    QarIZebType_var type, shown;
    if (named) TypeOfTerm(&majordome_, named, type, shown);
    if (const char* method = MethodToCall(shown ? shown : type))
        return InsteadOfThisName(call.name, call.name + method);
    const QarZebForeignCall foreignCall(majordome_, position_);
    if (const QarZebWayOut own = foreignCall.Instead()) return own;
    if (const QarZebWayOut point = foreignCall.InsteadOfComma(false)) return point;
    if (const QarZebWayOut foreign = isFunction ? InsteadOfForeign(position_) : QarZebWayOut()) return foreign;
    const auto [name, otherwise] = QarZebMethodDictionary::GetMethodDictionary()->FindMeant(call);
    if (otherwise) return foreignCall.As(otherwise);
    return IsSameInAnyCase(name, call.name) ? InsteadOfThisName(call.name, name) : QarZebTellInstead(call.name, name);
}

// Comparisons

// Mat == "steel" or "alu"
QarZebWayOut Context::InsteadOfHalfComparison(QarZebTerm& left, const QarUnicodeString& joint, QarZebTerm& right)
{
    const auto isCall = [](QarZebTerm& term, const char* name) {
        return term.AsCall() && term.AsCall()->Name() == name;
    };
    QarZebTerm* last = &left;
    bool isBehindAnd = joint == "and";
    for (; isCall(*last, "and") || isCall(*last, "or"); last = &last->AsCall()->Operand(1))
        isBehindAnd = isBehindAnd || isCall(*last, "and");
    const bool isEqual = isCall(*last, "==");
    if (!isEqual && !isCall(*last, "<>")) return {};
    QarZebTerm &compared = last->AsCall()->Operand(0), &value = last->AsCall()->Operand(1);
    const bool isMeant = !QarZebIsConstant(compared) && QarZebIsConstant(value) && QarZebIsConstant(right) &&
                         value.ValueType()->IsaString() == right.ValueType()->IsaString();
    if (!isMeant) return {};
    const QarUnicodeString first = QarZebSourceOf(value, nullptr), second = QarZebSourceOf(right, nullptr),
                           lead = QarZebSourceOf(compared, nullptr) + (isEqual ? " == " : " <> ");
    // Whoever says "neither a nor b" means both: it differs from a and from b.
    const QarUnicodeString both = lead + first + QarZebSharedUnit(first, second) + (isEqual ? " or " : " and ") + lead +
                                  second + QarZebSharedUnit(second, first);
    const QarZebWords words(majordome_.Text());
    const std::size_t sign = words.At(position_), begin = words.BeginOfValue(sign, QarZebBinding::Comparison),
                      end = words.EndOfValue(sign + 1, QarZebBinding::Comparison);
    return words.Instead(begin, end, isEqual && isBehindAnd ? "(" + both + ")" : both);
}

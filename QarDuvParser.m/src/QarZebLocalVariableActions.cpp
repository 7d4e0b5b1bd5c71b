/*
 * Declares the local variables of a text, with a type or with a starting value, and makes the
 * assignment that sets them at their beginning. starts_ remembers how each one began, so that a
 * later assignment that doesn't fit can be answered with a better declaration. Where a declaration
 * is missing or unsuitable, the error carries a way out: a message and, if the type is known, the
 * changes to the text that would mend it. A loop variable without declaration gets a provisional
 * one first and is reported when its list has been read.
 */
#include "QarBlanks.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFindMeant.h"
#include "QarZebForeignWord.h"
#include "QarZebFvar.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordome.h"
#include "QarZebParseErrors.h"
#include "QarZebTerm.h"
#include "QarZebTypeToKeep.h"
#include "QarZebUsrFactory.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

#include <algorithm>

// The actions for local variables, and the declarations that a text lacks.

namespace
{
using Context = QarZEBExpressionParseContext;

constexpr const char* Errors = "QarZebErrors";

const QarZebExprFactory& Nodes() { return *QarZebExprFactory::ExprFactory; }

// The listed types are compared themselves, so kinds of ObjectType can still be declared, whereas
// dictionaries are refused with all their kinds.
bool CanBeDeclared(const QarIZebType_var& type)
{
    for (const QarIZebType_var& forbidden :
         {QarZebContext::UndefinedType, QarParmDictionary::VoidType, QarZebContext::ObjectType,
          QarZebContext::UndeterminedType, QarZebContext::AtomType})
        if (type == forbidden) return false;
    return !type->IsaKindOf(QarZebContext::DictionnaryType);
}

// Null for a type that no variable can have.
QarIZebType_var TypeToDeclare(const QarIZebType_var& type)
{
    return type && CanBeDeclared(type) ? type : QarIZebType_var();
}

// A length stands for a type that isn't known.
const QarIZebType_var& ShownType(const QarIZebType_var& type) { return type ? type : QarParmDictionary::LengthType; }
} // namespace

void Context::CheckDeclaration(const QarUnicodeString& name, const QarIZebType_var& type, bool hasValue)
{
    const QarIZebFvar_var holder = majordome_.FindHolder(name);
    if (!holder) return;
    const QarIZebType_var& held = holder->Node().ValueType();
    const bool isLocal = majordome_.LocalParams()->Locate(holder);
    // Repeating a declaration is allowed if it has no value and agrees in type and in spelling.
    // FindHolder alone doesn't settle the spelling, so it is compared here.
    if (isLocal && !hasValue && held == type && holder->Name() == name) return;
    // A local that could take the value is reported as already declared, anything else as a name
    // in use.
    const bool canBeSet = isLocal && hasValue && QarZebExprServices::FulfillArgumentType(type, held);
    ParseFailed(new QarZebCatalogParseError(Errors, canBeSet ? "VariableDeclared" : "NameTaken", {name}, Lineno()));
}

QarIZebType_var Context::FindDeclaredType(const QarZebParseTool& typeName)
{
    QarUnicodeString decoded;
    DecodeParameterName(typeName, decoded);
    const QarIZebType_var type = MakeExprType(decoded);
    // An unknown name yields a type of this name rather than null. It is told apart from known
    // types that no variable can have, which get another message.
    if (type->Name() == "Unknown")
        ParseFailed(new QarZebNonExistingType(decoded, Lineno(), 0),
                    QarZebTellInstead(decoded, QarZebFindMeantType(decoded)));
    if (!CanBeDeclared(type)) ParseFailed(new QarZebNonExistingType(decoded, Lineno(), 1));
    return type;
}

QarIZebTerm_var Context::AddParamLocal(const QarUnicodeString& name, const QarZebParseTool& typeName)
{
    const QarIZebType_var type = FindDeclaredType(typeName);
    // The check comes before AddLocalParam, or it would find the new variable itself.
    CheckDeclaration(name, type, false);

    const QarIZebFvar_var variable = Nodes().CreateFormalVar(type, name, QarZeb::False);
    variable->SetLineno(Lineno());
    majordome_.AddLocalParam(variable);
    // An empty start: there is no value to repeat and no place in the text to change if the
    // declaration has to be rewritten.
    starts_.emplace_back(variable, Start{});
    // Each run begins anew: with zero, NULL, or no value.
    const bool hasValue = type->IsaReal() || !type->IsaKindOf(AtomType);
    const QarIZebTerm_var start =
        hasValue ? Nodes().CreateConstant(QarZebUsrFactory::Current()->Bind(type), "", QarZeb::True)
                 : Nodes().CreateFormalVar(type, "", QarZeb::False);
    return MakeExprSet(variable, start, QarZeb::True);
}

// A constant of the text, perhaps with a sign.
static bool IsPlainValue(QarZebTerm& value)
{
    // Signs are peeled off one by one, so 5mm and -5mm are plain, but 2*3 and named constants
    // aren't.
    const QarZebFctExpr* call = value.AsCall();
    if (call && call->SubExpressions()->Size() == 1 && call->Name() == "-") return IsPlainValue(call->Operand(0));
    return value.AsVariable() && value.AsVariable()->IsConst() && !value.IsNamed();
}

QarIZebTerm_var Context::AddParamLocal(const QarUnicodeString& name, const QarIZebTerm_var& value)
{
    const QarIZebType_var& type = value->Node().ValueType();
    CheckDeclaration(name, type, true);
    // Taken before the checks, since a refusal needs the written value and the place of the name
    // to offer a declaration.
    const Start start = {value, start_, position_};
    // A computed value needs a declared type: let a = 2*L is refused in favour of let a (Length) a
    // = 2*L. What gives no value at all has its own message, as no type would help there.
    if (!IsPlainValue(value->Node())) {
        if (type == QarParmDictionary::VoidType)
            ParseFailed(new QarZebInvalidExpression(QarGetNlsString(Errors, "FunctionalExpression"), Lineno()));
        RefuseStart({name}, TypeToDeclare(QarZebTypeToKeep(value, majordome_)), start);
    }
    const QarIZebFvar_var variable = Nodes().CreateFormalVar(type, name, QarZeb::False);
    variable->SetLineno(Lineno());
    majordome_.AddLocalParam(variable);
    starts_.emplace_back(variable, start);
    return MakeExprAffectation(variable, value);
}

// Loops

static bool EndsWithFor(std::u16string_view text)
{
    text = QarTrimmedBehind(text);
    // The larger of size and 3 keeps the subtraction from wrapping around in texts shorter than
    // the word.
    QarUnicodeString word(text.substr(std::max<std::size_t>(text.size(), 3) - 3));
    word.ToLower();
    return word == "for";
}

// Null unless the name follows "for". Otherwise the variable is an Integer for now and kept in
// undeclared_, by which CheckLoopVariable recognises it later.
QarIZebFvar_var Context::MakeUndeclared(const QarZebParseTool& name)
{
    if (!EndsWithFor(majordome_.Text().Units().substr(0, name.position))) return NULL_var;
    QarUnicodeString decoded;
    DecodeParameterName(name, decoded);
    // A name close to a local one is taken for a misspelling and reported at once. Both sides are
    // compared as they would be written in the text.
    const QarUnicodeString meant = majordome_.FindMeantName(decoded);
    const auto isMeant = [&](const QarIZebFvar_var& local) {
        return QarZebValueServices::AsWritten(local->Name()) == meant;
    };
    if (std::ranges::any_of(*majordome_.LocalParams(), isMeant))
        ParseFailed(new QarZebNonExistingVariable(decoded, Lineno()), QarZebTellInstead(decoded, meant));
    return undeclared_ = Nodes().CreateFormalVar(QarParmDictionary::IntegerType, decoded, QarZeb::False);
}

void Context::CheckLoopVariable(const QarIZebTerm_var& variable, const QarIZebTerm_var& list)
{
    if (!(variable == undeclared_)) return;
    const QarUnicodeString name = undeclared_->Name(), written = QarZebValueServices::AsWritten(name);
    // Over a list the variable takes the type of the items, without one it counts in integers.
    const QarIZebType_var type =
        list ? TypeToDeclare(QarZebTypeOfItems(list, majordome_)) : QarParmDictionary::IntegerType;
    const bool isPlain = list && type == QarParmDictionary::RealType;
    // Without a type the message still shows Length as an example, through ShownType, but no
    // change is offered.
    const char* key = !type ? "LoopVariableWithType" : isPlain ? "LoopVariableOfNumbers" : "LoopVariableMissing";
    // A loop in another one only counts anew with a value: a type is declared once for the whole text.
    const QarUnicodeString start = list ? "(" + QarZebValueServices::AsWritten(ShownType(type)->Name()) + ")" : "= 0";
    QarZebWayOut wayOut = QarGetNlsString(Errors, key, {written, start});
    const QarZebWords words(majordome_.Text());
    // The word before the variable. In a loop over lengths with the variable w, it is replaced by
    // "let w (Length) for".
    const QarZebWord& loop = words[words.At(position_) - 1];
    if (list && type) wayOut.changes.push_back({loop.position, loop.length, "let " + written + " " + start + " for"});
    ParseFailed(new QarZebNonExistingVariable(name, Lineno()), wayOut);
}

// What to declare instead

void Context::RefuseTypedStart(const QarZebParseTool& typeName, const QarIZebTerm_var& value,
                               const QarUnicodeString& text)
{
    // The start has no position for the name, so InsteadOfDeclaration gives nothing and the error
    // only tells what to write.
    RefuseStart(localNames_, FindDeclaredType(typeName), {value, text});
}

void Context::RefuseStart(const QarListValQarUnicodeString& names, const QarIZebType_var& type, const Start& start)
{
    const QarUnicodeString own = TypedDeclaration(names, type, start);
    // A null type means that none could be found: the declaration shown is then only an example,
    // and the text isn't changed.
    QarZebWayOut wayOut = QarGetNlsString(Errors, type ? "DeclarationFirst" : "DeclarationWithType", {own});
    if (type) wayOut.changes = InsteadOfDeclaration(start, own);
    ParseFailed(new QarZebNotParsable("", Lineno()), wayOut);
}

std::vector<QarZebTextChange> Context::InsteadOfDeclaration(const Start& start, const QarUnicodeString& own) const
{
    const QarZebWords words(majordome_.Text());
    const std::size_t let = words.At(start.name) - 1;
    if (!start.name || !start.value) return {};
    // From "let" on, the words are let, name, = and value, so the value begins 3 words further.
    // All of it up to the end of the value is replaced.
    return words.Instead(let, words.EndOfValue(let + 3), own).changes;
}

// Holds only for a local integer whose value is measured when the text runs, if the type to keep
// for that value has a magnitude.
bool Context::LosesUnitOfItem(const QarIZebTerm_var& target, const QarIZebTerm_var& value) const
{
    return QarZebExpr::IsMeasuredByRun(value->Node()) && majordome_.LocalParams()->Locate(target) &&
           target->Node().ValueType()->IsaInteger() && QarIZebMagnitude_var(QarZebTypeToKeep(value, majordome_));
}

// Until the variable gets its next parameter, it measures whatever the value beside it does, as in w + 2*L.
static void LeaveUnitOpen(const QarIZebFvar_var& variable)
{
    const QarIZebParm_var open = Nodes().CreateParm(QarParmDictionary::RealType, "", QarZebFvar::Plain);
    // A new MKS unit takes the place of the one that the parameter got as a plain Real.
    QarIZebMKS_var(open)->SetMKS(QarParmDictionary::GetVolatileFactory()->CreateMKSUnit());
    variable->Node().AsVariable()->SetParameter(open);
}

// n = floor(x), where int() loses nothing.
QarZebWayOut Context::InsteadOfWhole(const QarIZebTerm_var& value) const
{
    const QarZebWords words(majordome_.Text());
    // The operand at position_ is the target, the word behind it the assignment sign, and the
    // value begins after that.
    const std::size_t begin = words.EndOfOperand(words.At(position_)) + 1, end = words.EndOfValue(begin);
    if (!QarZebIsAlwaysWhole(value->Node()) || begin >= end) return {};
    // n = floor(x) becomes n = int(floor(x)).
    return words.Instead(begin, end, "int(" + words.Text(begin, end) + ")");
}

// Answers a value that the target can't hold. A value that is always whole only needs int(); else
// a local gets a declaration with a fitting type, and any other target is noted with the type it
// would need.
void Context::RefuseDecimals(const QarIZebFvar_var& target, const QarIZebTerm_var& value)
{
    const QarUnicodeString held = TypeName(target), given = TypeName(value), truncation = HowToCutOff(value);
    // The message on truncation is empty for anything but plain numbers, so it also tells whether
    // int() may be offered.
    const QarZebWayOut whole = truncation.GetLengthInChar() ? InsteadOfWhole(value) : QarZebWayOut();
    if (whole) ParseFailed(new QarZebBadKindOfArg(held, given, Lineno()), whole);
    LeaveUnitOpen(target);
    const QarIZebType_var type = TypeToDeclare(QarZebTypeToKeep(value, majordome_));
    // Such a value has no type of its own to name, so the error names the one worked out for it.
    const bool isItem = value->Node().ValueType() == QarZebContext::UndefinedType;
    auto* error = new QarZebBadKindOfArg(held, isItem ? type->UserName() : given, Lineno());
    const auto start = std::ranges::find(starts_, target, [](const auto& start) { return start.first; });
    const bool isLocal = start != starts_.end();
    // No declaration in the text can be rewritten for this target, so the majordome is told what
    // it should hold.
    if (!isLocal && type) majordome_.NoteUnfit(target, type);
    const bool isNumber = type && !QarIZebMagnitude_var(type) && truncation.GetLengthInChar();
    QarZebWayOut wayOut(error->GetParseError()->text + (isNumber ? truncation : ""));
    // A variable that counts a loop isn't offered another type.
    if (isLocal && !majordome_.CountsLoop(target)) {
        // Decimals need a Real, quantities a type with their unit; without a known type only the
        // general advice remains.
        const char* why = isNumber ? "TypeForDecimals" : type ? "TypeForUnit" : "TypeOfQuantity";
        const QarUnicodeString own = TypedDeclaration({target->Name()}, type, start->second);
        wayOut.message += QarGetNlsString(Errors, why, {own});
        if (type) wayOut.changes = InsteadOfDeclaration(start->second, own);
    }
    ParseFailed(error, wayOut);
}

// Without a sign. Null for quantities and texts.
static const QarZebInst* NumberIn(QarZebTerm& value)
{
    const QarZebFctExpr* call = value.AsCall();
    // Only for values that IsPlainValue accepts: a call is then a sign, and what remains at the
    // end is a constant.
    if (call) return NumberIn(call->Operand(0));
    const QarZebFvar& constant = *value.AsVariable();
    const QarZebInst* number = constant.CurrentParameter()->PlainValue();
    return number && number->IsNumber() && !constant.Unit() ? number : nullptr;
}

// "let a, b (Length) a = 5mm b = 5mm". A number without unit would be one of metres: it gets the unit that is shown.
QarUnicodeString Context::TypedDeclaration(const QarListValQarUnicodeString& names, const QarIZebType_var& type,
                                           const Start& start)
{
    const QarIZebType_var& shown = ShownType(type);
    const QarIZebMagnitude_var magnitude = shown;
    const bool isPlain = start.value && IsPlainValue(start.value->Node());
    const QarZebInst* number = isPlain ? NumberIn(start.value->Node()) : nullptr;
    // Zero needs no unit. For let a = 5 with a type of lengths shown in mm, the text 5 becomes
    // 5mm.
    const bool lacksUnit = magnitude && number && number->Number() != 0;
    const QarUnicodeString value = lacksUnit ? start.text + magnitude->Unit()->Symbol() : start.text;
    QarUnicodeString list, values;
    for (const QarUnicodeString& each : names) {
        const QarUnicodeString name = QarZebValueServices::AsWritten(each);
        list += (list.GetLengthInChar() ? ", " : "") + name;
        // Each name gets the value again, as one assignment sets one variable.
        if (start.value) values += " " + name + " = " + value;
    }
    return "let " + list + " (" + QarZebValueServices::AsWritten(shown->Name()) + ")" + values;
}

// Empty for quantities, and for a Real whose unit is still open, since that may yet turn out to be
// one. A value measured only when the text runs is accepted without asking for its MKS.
QarUnicodeString Context::HowToCutOff(const QarIZebTerm_var& value) const
{
    const bool isPlain =
        QarZebTypeToKeep(value, majordome_) == QarParmDictionary::RealType &&
        (QarZebExpr::IsMeasuredByRun(value->Node()) || QarIZebMKS_var(value->Result())->GetMKS()->IsKnown());
    return isPlain ? QarGetNlsString(Errors, "Truncation") : QarUnicodeString();
}

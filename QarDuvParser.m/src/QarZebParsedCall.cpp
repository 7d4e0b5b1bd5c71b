/*
 * Carries one operator, comparison, assignment, function or method from its parsed operands to a
 * finished node, or to an error that tells why there is none. The constructor records the operand
 * types, Find and Get look for a signature that fits them, and Complete attaches the operands to
 * the node. When nothing fits, Refuse first tries a few rewritings, then hands a description of
 * the call and the nearest known method to RaiseAccurateError, which picks the message and the way
 * out. Operands are numbered from 1 without gaps for absent ones, and the object of a method is
 * number 1.
 */
#include "QarZebParsedCall.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebForeignCall.h"
#include "QarZebForeignForm.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordome.h"
#include "QarZebMethodFactory.h"
#include "QarZebParseErrors.h"
#include "QarZebSignature.h"
#include "QarZebTerm.h"
#include "QarZebTermFactory.h"
#include "QarZebTypeToKeep.h"

#include <algorithm>

// The order here fixes the operand numbers used for types, messages and attachment. An absent
// first or second operand is skipped, so the sole operand of a unary operator is number 1 although
// it was passed as the second.
template <class Operation>
void QarZEBExpressionParseContext::Call::ForEachOperand(const Operation& operation) const
{
    for (const QarIZebTerm_var* term : {&first_, &second_})
        if (*term) operation(*term);
    if (!others_) return;
    for (const QarIZebTerm_var term : *others_) operation(term);
}

QarZEBExpressionParseContext::Call::Call(QarZEBExpressionParseContext& context, ParentKind kind,
                                         const QarUnicodeString& name, const QarIZebTerm_var& first,
                                         const QarIZebTerm_var& second, const QarListValQarBaseUnknown_var* others)
    : context_(context),
      kind_(kind),
      name_(name),
      first_(first),
      second_(second),
      others_(others),
      view_(first, second, others, &context.majordome_)
{
    // The types are taken once, when the call is made, and Find uses this record rather than
    // asking the operands again.
    types_.reserve(2 + (others ? others->Size() : 0));
    ForEachOperand([this](const QarIZebTerm_var& operand) { types_.push_back(operand->Node().ValueType()); });
}

QarIZebSignature::Mode QarZEBExpressionParseContext::Call::Notation() const
{
    if (kind_ == FunctionKind) return QarIZebSignature::FunctionMode;
    return kind_ == MethodKind ? QarIZebSignature::MethodMode : QarIZebSignature::OperatorMode;
}

// The type that the signature has to return.
const QarIZebType_var& QarZEBExpressionParseContext::Call::ResultType() const
{
    if (kind_ == ComparisonKind) return QarParmDictionary::BooleanType;
    return kind_ == AssignmentKind ? QarParmDictionary::VoidType : ObjectType;
}

// Gives null when nothing fits, for callers that have another way to go on. Get is for those that
// don't: it refuses the call instead.
QarIZebSignature_var QarZEBExpressionParseContext::Call::Find()
{
    return QarZebMethodDictionary::GetMethodDictionary()->FindBestMethod(
        QarZebCall{name_, Notation(), ResultType(), types_}, context_.factory_.GetLazzyMode(), &view_);
}

QarIZebSignature_var QarZEBExpressionParseContext::Call::Get()
{
    const QarIZebSignature_var signature = Find();
    if (!signature) Refuse();
    context_.majordome_.DeduceSignatureInfo(signature);
    return signature;
}

// The call as a signature for messages, with the types as users know them.
QarIZebSignature_var QarZEBExpressionParseContext::Call::Describe() const
{
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    const QarIZebSignature_var signature = factory.CreateExpressionSignature(name_);
    signature->SetNotation(Notation(), nullptr);
    signature->SetReturnedArg(factory.CreateResult(ResultType()));
    ForEachOperand([&](const QarIZebTerm_var& operand) {
        QarIZebType_var type, shown;
        TypeOfTerm(&context_.majordome_, operand, type, shown);
        // The type meant for display wins over the real one where there is one. The mode is In for
        // all operands, since this signature only describes what was given.
        signature->AddArgument(factory.CreateArg(shown ? shown : type, QarIZebArg::In));
    });
    return signature;
}

QarZebWayOut QarZEBExpressionParseContext::Call::InsteadOfRounding() const
{
    // The operand list can be read without a test for null because a function call is made with
    // one.
    if (kind_ != FunctionKind || others_->Size() != 2) return {};
    const QarIZebType_var first = QarZebTypeToKeep((*others_)[1], context_.majordome_),
                          second = QarZebTypeToKeep((*others_)[2], context_.majordome_);
    if (!first || !first->IsaReal() || !second) return {};
    const QarIZebMagnitude_var quantity = first;
    const QarZebForeignCall call(context_.majordome_, context_.position_);
    // If the comma can be explained in another way, that comes first and no unit is put in.
    if (name_ == "round" && second->IsaInteger() && !call.InsteadOfComma(false)) {
        const QarUnicodeString unit = quantity ? quantity->Unit()->Symbol() : QarUnicodeString();
        return call.Write(("round($1, \"" + unit + "\", $2)").Units());
    }
    // The remainder written out for quantities of the same type: for 7mm and 2mm, int(3.5) is 3,
    // and 7mm - 2mm*3 leaves 1mm.
    return name_ == "mod" && quantity && second == first ? call.Write(u"$1 - $2*int($1/$2)") : QarZebWayOut();
}

// Goes from the most specific help to the most general: a rewriting of round or mod, then a
// replacement for an operand that is a text, then the detailed error. Callers use their signature
// or type right afterwards, so this must not return.
void QarZEBExpressionParseContext::Call::Refuse()
{
    if (const QarZebWayOut rounding = InsteadOfRounding())
        context_.ParseFailed(new QarZebNotParsable("", context_.Lineno()), rounding);
    // None for a name that nothing has, whose operands may all be right.
    const QarIZebSignature_var nearest = QarZebMethodDictionary::GetMethodDictionary()->SoLetsGetTheNearestMethod();
    QarZebWayOut wayOut;
    bool areNumbers = true; // the other operands
    ForEachOperand([&](const QarIZebTerm_var& operand) {
        const bool isObject = kind_ == MethodKind && operand == first_; // told with its method
        if (const QarZebWayOut name = isObject ? QarZebWayOut() : context_.InsteadOfText(operand->Node()))
            wayOut = name;
        else
            areNumbers = areNumbers && operand->Node().ValueType()->IsaReal();
    });
    // The replacement is offered only if it would settle the matter: the name is known, the
    // remaining operands are numbers and the whole isn't meant to give a text. With a boolean
    // among the others, the detailed error is raised instead.
    if (nearest && areNumbers && wayOut && !context_.GivesText())
        context_.ParseFailed(new QarZebNotParsable("", context_.Lineno()), wayOut);
    context_.RaiseAccurateError(Describe(), nearest, kind_);
}

// The node has to be a call node, as its operand modes are read below. Operands are attached in
// the order of their numbers, and the first one that fails ends the parse.
QarIZebTerm_var QarZEBExpressionParseContext::Call::Complete(const QarIZebTerm_var& node)
{
    int position = 0;
    ForEachOperand([&](const QarIZebTerm_var& operand) {
        if (QarZebParseException* error = context_.AddSubExpr(node, operand, ++position, kind_, name_))
            context_.ParseFailedWithTrace(error, Describe());
        // OperandMode counts from 0 while position, already raised for this operand, counts from
        // 1. An operand that may not be set is still fine where the call only reads it.
        if (!context_.majordome_.MaySet(operand) && node->Node().AsCall()->OperandMode(position - 1) & QarIZebArg::Out)
            context_.RefuseChange(operand);
    });
    node->SetLineno(context_.Lineno());
    return node;
}

QarIZebType_var QarZEBExpressionParseContext::Call::CommonType(int narrowing)
{
    QarIZebType_var type;
    return view_.CompatibleType(narrowing, type) ? type : QarIZebType_var();
}

void QarZEBExpressionParseContext::Call::SetExpectedType(int i, const QarIZebType_var& type)
{
    // An operand with a known type is left alone, so callers can pass each number without checking
    // first.
    if (Type(i) == UndeterminedType) view_.SetExpectedType(view_.GetFvar(i), type);
}

// Why no signature fits

namespace
{
bool Takes(const QarIZebArg& declared, const QarIZebType_var& given)
{
    // An argument that is only read needs a given type that fulfills the declared one. For the
    // other modes a value comes back, so the given operand must be able to take a value of the
    // declared type.
    return declared.GetMode() == QarIZebArg::In ? QarZebExprServices::FulfillArgumentType(given, declared.Type())
                                                : QarZebExprServices::CanBeValuatedBy(given, declared.Type());
}

QarZebParseException* WithHint(QarZebParseException* error, const char* key, const QarUnicodeString& shown)
{
    // The hint is added behind the error's own text, and the same object is returned so that the
    // call can stand in a return statement.
    error->SetText(error->GetParseError()->text + QarGetNlsString("QarZebErrors", key, {shown}));
    return error;
}
} // namespace

void QarZEBExpressionParseContext::RaiseAccurateError(const QarIZebSignature_var& wanted,
                                                      const QarIZebSignature_var& nearest, ParentKind kind)
{
    const QarUnicodeString name = wanted->Name(), word = TypeOperateur(kind);
    const auto argument = [](const QarIZebSignature_var& signature, int i) {
        // A number past the last parameter gives the last one, which is how a variable number of
        // arguments is declared: with 2 parameters, argument 5 is checked against parameter 2.
        // Null if the signature has no parameters.
        const int last = signature->PrototypeSize();
        return last ? QarIZebArg_var((*signature->Prototype())[std::min(i, last)]) : QarIZebArg_var();
    };
    // Needs a signature with at least one parameter, as the argument isn't tested for null. For
    // the nearest method, a failed fits has already shown that there is one.
    const auto typeOf = [&](const QarIZebSignature_var& signature, int i) {
        const QarIZebType_var type = argument(signature, i)->Type();
        return type == AtomType ? QarGetNlsString("QarZebErrors", "AnyValue") : type->UserName();
    };
    const int given = wanted->PrototypeSize();
    // Only to be called once nearest is known not to be null. A nearest method without parameters
    // fits here, and its count is tested separately.
    const auto fits = [&](int i) {
        const QarIZebArg_var declared = argument(nearest, i);
        return !declared || Takes(*declared, argument(wanted, i)->Type());
    };

    // The order matters: an operand that gives no value comes first, as no other message would
    // explain it, and the number of arguments is tested before their types.
    const auto makeError = [&]() -> QarZebParseException* {
        for (int i = 1; i <= given; ++i)
            if (argument(wanted, i)->Type() == QarParmDictionary::VoidType)
                return new QarZebInvalidExpression(QarGetNlsString("QarZebErrors", "FunctionalExpression"), Lineno());
        const bool isEquality = name == "==" || name == "<>";
        // Equal types on both sides of an order comparison mean that the type itself has no order,
        // so a message about two differing types would mislead.
        if (kind == ComparisonKind && !isEquality && typeOf(wanted, 1) == typeOf(wanted, 2)) {
            const char* key = argument(wanted, 1)->Type()->IsaKindOf(ListType) ? "ListsWithoutOrder" : "NoOrder";
            return new QarZebInvalidExpression(QarGetNlsString("QarZebErrors", key, {typeOf(wanted, 1)}), Lineno());
        }
        if (kind == ComparisonKind) return new QarZebBadKindOfArg(Lineno(), typeOf(wanted, 1), typeOf(wanted, 2));
        if (kind == AssignmentKind) return new QarZebBadKindOfArg(typeOf(wanted, 1), typeOf(wanted, 2), Lineno());
        if (kind == OperatorKind)
            return new QarZebBadKindOfArg(name, Lineno(), typeOf(wanted, 1), given > 1 ? typeOf(wanted, 2) : "");
        if (!nearest) return new QarZebNonExistingMethod(word, name, Lineno());

        // The signature counts the object, but users don't. For a method given 3 arguments where 2
        // are declared, given is 4 and expected is 3, and the message says 3 and 2.
        const int object = kind == MethodKind ? 1 : 0; // doesn't count as an argument
        if (object && !fits(object))
            return new QarZebNonExistingMethod(word, name, Lineno(), typeOf(wanted, object), typeOf(nearest, object));
        if (!QarZebMethodDictionary::TakesCount(*nearest, given)) {
            // Too few arguments are measured against the least number accepted, too many against
            // the full number of parameters.
            const int least = QarZebMethodDictionary::LeastCount(*nearest),
                      expected = given < least ? least : nearest->PrototypeSize();
            return WithHint(new QarZebBadNbArg(word, name, given - object, expected - object, Lineno()), "CallWritten",
                            QarCast<QarZebSignature>(nearest)->ShowCall());
        }
        for (int i = object + 1; i <= given; ++i) {
            if (fits(i)) continue;
            auto* error =
                new QarZebBadKindOfArg(word, name, i - object, typeOf(wanted, i), typeOf(nearest, i), Lineno());
            const QarIZebType_var type = argument(wanted, i)->Type();
            const bool hasDecimals =
                type == QarParmDictionary::RealType && argument(nearest, i)->Type() == QarParmDictionary::IntegerType;
            if (hasDecimals) return WithHint(error, "Truncation", "");
            const bool isList = type->IsaKindOf(ListType);
            return isList && nearest->HasVariableArgNb() ? WithHint(error, "ListNotFirst", name) : error;
        }
        // Reached when each argument fits by itself and still no signature was found, so no
        // argument can be named.
        return new QarZebBadKindOfArg(word, name, 0, "", Lineno());
    };
    // Follows the same cases as the message. A call without a nearest method has to leave on the
    // first test, because the later ones read nearest.
    const auto findWayOut = [&]() -> QarZebWayOut {
        const bool isCall = kind == FunctionKind || kind == MethodKind;
        if (isCall && !nearest) return InsteadOfCalled({name, wanted->Notation(), ObjectType, {}});
        if (isCall && !QarZebMethodDictionary::TakesCount(*nearest, given)) { // log(8, 2)
            const QarZebForeignCall call(majordome_, position_);
            const QarZebWayOut own = call.Instead();
            // A decimal comma splits one number into two arguments, so this is told whether the
            // method would accept one argument fewer. With 2 given and 1 declared, it would.
            return own ? own : call.InsteadOfComma(QarZebMethodDictionary::TakesCount(*nearest, given - 1));
        }
        if (name == "not") return QarZebForeignForm(majordome_, GivesText()).InsteadOf(position_); // not (a + 1)*2 > b
        if (kind == MethodKind && !fits(1))
            return InsteadOfMethod(name, argument(wanted, 1)->Type(), argument(nearest, 1)->Type());
        const auto isList = [](const QarIZebArg_var& argument) { return argument->Type()->IsaKindOf(ListType); };
        if (isCall && std::ranges::any_of(*wanted->Prototype(), isList)) // max(Walls)
            return QarZebForeignCall(majordome_, position_).Instead();
        if (isCall) {
            // Stops at the first argument that doesn't fit, or at given + 1 if they all do, which
            // the next test rules out.
            int i = 1;
            while (i <= given && fits(i)) ++i;
            const bool isName = i <= given && argument(nearest, i)->Type() == QarParmDictionary::StringType &&
                                argument(nearest, i)->Name().Units().ends_with(u"Name");
            // The object is taken off the number again: argument 3 of a method's signature is the
            // second one that the user wrote.
            return isName ? InsteadOfNamed(i - (kind == MethodKind)) : QarZebWayOut();
        }
        const bool isListAndOther = name == "+" && given == 2 && argument(wanted, 1)->Type()->IsaKindOf(ListType);
        if (isListAndOther) return QarGetNlsString("QarZebErrors", "ListAndOther");
        // Applies only when the text is the second operand, as in a number + a text, and the way
        // out then concerns the first.
        const bool needsText = given == 2 && argument(wanted, 2)->Type() == QarParmDictionary::StringType &&
                               !argument(wanted, 1)->Type()->IsaBoolean(); // which no text is joined with
        return name == "+" && needsText ? QarZebForeignForm(majordome_, GivesText()).InsteadOfFirst(position_)
                                        : QarZebWayOut();
    };
    ParseFailedWithTrace(makeError(), wanted, findWayOut());
}

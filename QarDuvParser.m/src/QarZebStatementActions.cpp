/*
 * Checks the parts of assignments, conditions, loops and blocks and builds their nodes. An
 * assignment looks for a declared signature through a Call and gets one made to measure if there
 * is none. Conditions have to be truths, and a loop needs a variable that may be set. Errors go to
 * ParseFailed, for conditions together with a proposal of what to write instead. Join and
 * MakeExprFor give the finished nodes their line.
 */
#include "ExpressionGrammar.h"
#include "QarIZebMagnitude.h"
#include "QarJuxVersions.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebForeignWord.h"
#include "QarZebFvar.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordome.h"
#include "QarZebMethodFactory.h"
#include "QarZebParsedCall.h"
#include "QarZebStream.h"
#include "QarZebTerm.h"
#include "QarZebTermFactory.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

#include <algorithm>

// The actions for assignments, conditions, loops and blocks.

namespace
{
using Context = QarZEBExpressionParseContext;

void TraceAssignment(const char* title, const QarIZebSignature_var& signature)
{
    if (QarZebExprFactory::ExprFactory->ParseTrace())
        QarZebOStream::out << "> During the parse operation, the following affectation operator has been generated "
                           << title << signature->Show() << myendl;
}
} // namespace

// Assignments

void Context::RefuseChange(const QarIZebTerm_var& argument)
{
    // Used for a loop variable that the majordome doesn't allow to be set.
    const QarUnicodeString name = QarZebValueServices::AsWritten(argument->Node().Name()),
                           type = QarZebValueServices::AsWritten(argument->Node().ValueType()->Name());
    ParseFailed(new QarZebCatalogParseError("QarZebErrors", "ArgumentOnlyIn", {name, type}, Lineno()));
}

QarIZebTerm_var Context::MakeExprAffectation(const QarIZebTerm_var& target, const QarIZebTerm_var& value)
{
    const bool isLoose = kind_ == Definition && QarZebExprServices::LanguageVersion <= 2;
    // The loose way doesn't search for a signature and doesn't compare the types of the two sides.
    if (isLoose && QarJuxVersions::GetLooseParser()) return MakeExprSet(target, value, QarZeb::False);

    Call call(*this, AssignmentKind, "=", target, value);
    QarIZebSignature_var signature = call.Find();
    // Declared signatures go first; one is made only when the search finds nothing.
    if (!signature) signature = MakeAssignment(call, target, value);
    // Checked for found and made signatures alike, before the action is built.
    if (LosesUnitOfItem(target, value)) RefuseDecimals(target, value);
    return call.Complete(factory_.Action(signature));
}

// Makes a signature where none is declared for these types, or refuses them.
QarIZebSignature_var Context::MakeAssignment(Call& call, const QarIZebFvar_var& target, const QarIZebTerm_var& value)
{
    const QarZebMethodFactory& factory = QarZebMethodFactory::myFactory_;
    // With a common type, both sides of the new signature have it. The value is then expected to
    // be of that type, while the expectation for the target is reset to undetermined.
    if (const QarIZebType_var type = call.CommonType(0)) {
        const QarIZebSignature_var signature = factory.CreateAffectation(type, type, QarZeb::False);
        TraceAssignment("LOCALLY:  ", signature);
        call.SetExpectedType(1, UndeterminedType);
        call.SetExpectedType(2, type);
        return signature;
    }
    const QarIZebType_var &held = call.Type(1), &given = call.Type(2);
    // A variable for integers can't hold the decimals of a real value, which gets a message of its
    // own.
    if (target && held->IsaInteger() && given->IsaReal()) RefuseDecimals(target, value);
    // From language version 2 on, an enumeration takes a string or a value of its own type. Other
    // pairs without a common type are refused.
    const bool takesText = QarZebExprServices::LanguageVersion > 1 && held->IsaKindOf(EnumType);
    if (!takesText || !(given == QarParmDictionary::StringType || given == held)) call.Refuse();
    // The two sides keep their different types here, unlike in the case of a common type.
    const QarIZebSignature_var signature = factory.CreateAffectation(held, given, QarZeb::False);
    TraceAssignment("LOCALLY :  ", signature);
    return signature;
}

QarIZebTerm_var Context::MakeExprSet(const QarIZebTerm_var& target, const QarIZebTerm_var& value, QarZeb::Boolean cast)
{
    Call call(*this, AssignmentKind, "=", target, value);
    QarIZebType_var type = call.Type(1);
    // A target without a type of its own gets the main type that the majordome knows for it.
    if (type == UndeterminedType) type = majordome_.MainType(target);
    for (const int i : {1, 2}) call.SetExpectedType(i, FeatureType);
    // Both sides of the signature come from the target alone, so the type of the value has no
    // influence.
    const QarIZebType_var base = type->BaseType();
    return call.Complete(factory_.Action(QarZebMethodFactory::myFactory_.CreateAffectation(base, base, cast)));
}

// Conditions

// For messages: a variable without type has that of its object.
QarUnicodeString Context::TypeName(const QarIZebTerm_var& term) const
{
    QarIZebType_var type, shown;
    TypeOfTerm(&majordome_, term, type, shown);
    return (shown ? shown : type)->UserName();
}

// Elsewhere, any number but 0 is true: if (n % 2)
QarZebWayOut Context::InsteadOfNumber(const QarIZebTerm_var& condition) const
{
    // Proposes to compare a number with 0 where it stands as a condition: "if (n % 2)" becomes "if
    // (n % 2) <> 0".
    const QarIZebType_var& type = condition->Node().ValueType();
    const QarZebFvar* constant = condition->Node().AsVariable();
    // A constant gets no such proposal.
    if (constant && constant->IsConst()) return {};
    const QarZebWords words(majordome_.Text());
    // The position may lie before the keyword, so the search goes forward to the next IF or WHILE.
    // The condition begins one word behind it.
    std::size_t begin = words.At(position_); // of the statement, or of a loop's variable
    while (begin < words.End() && !words.IsOfKind(begin, {IF, WHILE})) ++begin;
    const std::size_t end = words.EndOfValue(++begin);
    // Only numbers without a magnitude qualify: a length would be compared with a plain 0. An
    // empty condition gives nothing either.
    if (!type->IsaReal() || QarIZebMagnitude_var(type) || end == begin) return {};
    return words.Instead(begin, end, words.Text(begin, end) + " <> 0");
}

void Context::CheckCondition(const QarIZebTerm_var& condition)
{
    const QarIZebType_var& expected = QarParmDictionary::BooleanType;
    // An implication is accepted by the type of its node, whatever the type of its value is.
    const bool isImplication = condition->Type()->IsaKindOf(IfThenDType);
    if (isImplication || condition->Node().ValueType()->IsaKindOf(expected)) return;
    // The comparison with 0 has precedence; the word at the position is looked up only without it.
    const QarZebWayOut number = InsteadOfNumber(condition);
    ParseFailed(new QarZebInvalidExpression(TypeName(condition), expected->UserName(), Lineno()),
                number ? number : QarZebInsteadOfWord(majordome_.Text().Units(), position_)); // "=>" as a comparison
}

QarIZebTerm_var Context::MakeExprIfThenDeclarative(const QarIZebTerm_var& condition, const QarIZebTerm_var& thenPart)
{
    // An implication links two truths, so the part behind it is checked like the condition.
    for (const QarIZebTerm_var& part : {condition, thenPart}) CheckCondition(part);
    return Join(factory_.IfThenDeclarative(), {condition, thenPart});
}

QarIZebTerm_var Context::MakeExprIfThenElse(QarZebMethodDictionary::IfThenElseNode node,
                                            const QarIZebTerm_var& condition, const QarIZebTerm_var& thenPart,
                                            const QarIZebTerm_var& elsePart)
{
    // The condition may be missing; Join then leaves it out.
    if (condition) CheckCondition(condition);
    return Join(factory_.IfThenElse(node), {condition, thenPart, elsePart});
}

// Loops

QarIZebTerm_var Context::MakeExprFor(const QarIZebTerm_var& variable, const QarIZebTerm_var& second,
                                     const QarIZebTerm_var& body, int condition)
{
    if (condition) CheckCondition(second);
    // The loop gives the variable a new value in each run, so it must not be read-only.
    if (!majordome_.MaySet(variable)) RefuseChange(variable);
    // "for x inside l" needs a list l; "for i while c" counts, so i has to be an integer.
    const QarIZebTerm_var& checked = condition ? variable : second;
    const QarIZebType_var &type = checked->Node().ValueType(),
                          &expected = condition ? QarParmDictionary::IntegerType : QarParmDictionary::ListType;
    // A list whose type is still unknown isn't an error yet: the majordome is asked whether it
    // could be a list.
    const bool isOpen = !condition && type == UndeterminedType;
    if (isOpen ? !majordome_.IsSupporting(checked, expected) : !QarZebExprServices::FulfillArgumentType(type, expected))
        ParseFailed(new QarZebBadKindOfArg(TypeOperateur(KeywordKind), "for", condition ? 1 : 2, TypeName(checked),
                                           expected->UserName(), Lineno()));
    // Having passed as a possible list, it is expected to be one from here on.
    if (isOpen) majordome_.SetExpectedType(checked, expected);
    const QarIZebTerm_var loop = factory_.For(variable, second, body, condition);
    // The factory has put the parts together itself, so Join isn't needed and the line is set
    // here.
    loop->SetLineno(Lineno());
    return loop;
}

// Blocks

QarIZebTerm_var Context::MakeBloc(int isBody)
{
    const QarIZebTerm_var block = factory_.Bloc();
    block->SetLocalVars(majordome_.LocalParams());
    // The declarations go in before the parameters, so that they come first in the block.
    if (isBody) Join(block, declarations_);
    return Join(block, GetParameters());
}

// Gives the node its parts, except missing ones, and its line.
QarIZebTerm_var Context::Join(const QarIZebTerm_var& node, const QarListValQarBaseUnknown_var& parts) const
{
    // A part left out moves the later ones forward: without a condition, thenPart is the first of
    // the node.
    for (const QarIZebTerm_var part : parts)
        if (part) node->AddSubExpr(part);
    node->SetLineno(Lineno());
    return node;
}

/*
 * Turns parsed operators, comparisons, functions and methods into nodes of the expression tree.
 * Usually an action wraps the name and its operands in a Call, which finds the signature, the
 * factory builds a node from it, and Call::Complete attaches the operands. Some paths need no
 * found signature: an equality can generate its own, "and" and "or" test their operands directly,
 * and the negative of a constant with a unit is computed at once. Failures go through ParseFailed
 * or Call::Refuse, and the lines after them rely on not being reached.
 */
#include "QarIZebUnit.h"
#include "QarZebExprAttr.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFvar.h"
#include "QarZebInst.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordome.h"
#include "QarZebMethodFactory.h"
#include "QarZebParseErrors.h"
#include "QarZebParsedCall.h"
#include "QarZebSignature.h"
#include "QarZebStream.h"
#include "QarZebTermFactory.h"
#include "QarZebTextUnits.h"

#include <algorithm>
#include <array>

// The actions for operators, functions and methods.

namespace
{
using Context = QarZEBExpressionParseContext;

const QarZebExprFactory& Nodes() { return *QarZebExprFactory::ExprFactory; }

// The same number with the other sign in the unit that it was written in. Null for anything else.
QarIZebTerm_var Negative(const QarIZebTerm_var& term)
{
    const QarIZebFvar_var number = term;
    const QarIZebUnit_var unit = number && number->IsConst() ? number->Unit() : QarIZebUnit_var();
    if (!unit) return NULL_var;
    // What 0 of the unit is in MKS, which isn't 0 for a unit with an offset. The number is
    // mirrored around it: 20 °C is 293.15 K and zero is 273.15 K, so 2 * 273.15 - 293.15 gives
    // 253.15 K, which is -20 °C. Changing the sign of the MKS value would give -293.15 K.
    const double zero = unit->ConvertToMKS(0);
    const QarIZebFvar_var negative =
        QarZebTermFactory::myFactory_.CstDim(2 * zero - number->Value()->AsReal(), unit->Magnitude());
    negative->SetUnit(unit);
    return negative;
}
} // namespace

QarIZebTerm_var Context::MakeExprComparator(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                            const QarIZebTerm_var& right)
{
    Call call(*this, ComparisonKind, name, left, right);
    return call.Complete(factory_.Predicate(call.Get()));
}

QarIZebTerm_var Context::MakeExprComparison(const QarIZebTerm_var& left, const QarIZebTerm_var& right,
                                            QarZeb::Boolean equal)
{
    const QarUnicodeString name = equal ? "==" : "<>";
    Call call(*this, ComparisonKind, name, left, right);
    // Find rather than Get, since a missing signature is no error yet: two operands with a common
    // type can still be compared.
    QarIZebSignature_var signature = call.Find();
    if (!signature) {
        const QarIZebType_var type = call.CommonType(1);
        if (!type) call.Refuse();
        signature = QarZebMethodFactory::myFactory_.CreateComparison(type, type, equal);
        if (Nodes().ParseTrace())
            QarZebOStream::out << "> During the parse operation, the following comparison operator has been generated "
                                  "LOCALLY :  "
                               << signature->Show() << myendl;
        // Only operands whose type is still undetermined take the common type from this; the
        // others keep theirs.
        for (const int i : {1, 2}) call.SetExpectedType(i, type);
    }
    // Get does this for the other actions. Here the signature comes from Find or was just created,
    // so it has to be done separately.
    majordome_.DeduceSignatureInfo(signature);
    return call.Complete(factory_.Predicate(signature));
}

QarIZebTerm_var Context::MakeExprPredicateOperation(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                                    const QarIZebTerm_var& right)
{
    Call call(*this, OperatorKind, name, left, right);
    // And() and Or() are built without a signature lookup, so nothing else here would stop an
    // operand that isn't boolean. A suggestion for a half-written comparison goes before the
    // general error.
    if (!call.Type(1)->IsaBoolean() || !call.Type(2)->IsaBoolean()) {
        const QarZebWayOut wayOut = InsteadOfHalfComparison(left->Node(), name, right->Node());
        if (wayOut) ParseFailed(new QarZebNotParsable("", Lineno()), wayOut);
        call.Refuse();
    }
    return call.Complete(name == "and" ? factory_.And() : factory_.Or());
}

QarIZebTerm_var Context::MakeExprOperation(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                           const QarIZebTerm_var& right)
{
    // Without a left operand, a constant with a unit becomes a single constant and no call node.
    // Anything else, such as a variable or a number without a unit, goes on to the lookup with one
    // operand.
    if (!left) {
        if (const QarIZebTerm_var negative = Negative(right)) {
            negative->SetLineno(Lineno());
            return negative;
        }
    }
    Call call(*this, OperatorKind, name, left, right);
    return call.Complete(Nodes().CreateFctExpr(call.Get(), FunctionnalExprType, 0));
}

// Functions that find objects

namespace
{
bool FindsObjects(const QarUnicodeString& function)
{
    constexpr std::array names = {"FindObjectInCatalog",  "FindObjectInDocument", "FindObjectInHierarchy",
                                  "FindObjectInFile",     "TestObjectInCatalog",  "TestObjectInDocument",
                                  "TestObjectInHierarchy"};
    return std::ranges::any_of(names, [&](const char* name) { return function == name; });
}

// Empty for a term that isn't constant, which SpecialFunction then treats like a missing type
// name.
QarUnicodeString ConstantText(const QarIZebTerm_var& term)
{
    const QarIZebFvar_var constant = term;
    return constant && constant->IsConst() ? constant->Value()->AsString() : QarUnicodeString();
}
} // namespace

// A function that finds objects returns the type that its second argument names.
QarIZebSignature_var Context::SpecialFunction(const QarIZebSignature_var& found,
                                              const QarListValQarBaseUnknown_var& arguments)
{
    if (!FindsObjects(found->Name())) return found;
    const QarUnicodeString name = arguments.Size() < 2 ? QarUnicodeString() : ConstantText(arguments[2]);
    const QarIZebType_var type = name.GetLengthInChar() ? MakeExprType(name) : QarIZebType_var();
    if (!type || type->Name() == "Unknown") ParseFailed(new QarZebTypeNeeded(found->Name(), name, Lineno()));
    // The type is set on a copy, because the signature found comes from the method dictionary and
    // the next call may name another type.
    const QarIZebSignature_var typed = QarZebMethodFactory::myFactory_.Copy(found);
    const QarIZebArg_var result = typed->ReturnedArg();
    QarCast<QarZebExprComponent>(result)->SetType(type);
    return typed;
}

QarIZebTerm_var Context::MakeExprFunction(const QarUnicodeString& name)
{
    // The Call keeps only a pointer to this list, so the list has to outlive it.
    const QarListValQarBaseUnknown_var arguments = GetParameters();
    Call call(*this, FunctionKind, name, NULL_var, NULL_var, &arguments);
    const QarIZebSignature_var signature = call.Get();
    // Belongs to the dictionary's last lookup, so it is read right after Get and before
    // SpecialFunction resolves a type.
    const int spread = QarZebMethodDictionary::GetMethodDictionary()->LastMethodUsedListForMultipleArgs();
    return call.Complete(Nodes().CreateFctExpr(SpecialFunction(signature, arguments), FunctionnalExprType, spread));
}

// Whether the operand can take what the action gives back in that argument. An object always can, even a computed one:
// the action changes the object itself.
static bool TakesResult(const QarIZebTerm_var& operand, const QarIZebType_var& declared)
{
    // A variable is judged by this alone: a constant one is turned down even if the declared type
    // is an object.
    if (const QarZebFvar* variable = operand->Node().AsVariable()) return !variable->IsConst();
    return QarCast<QarZebExprAttr>(operand) || QarZebInst::KindOf(declared) == QarZebInst::Kind::Object;
}

void Context::CheckPlacesForResults(const QarIZebTerm_var& action, const QarListValQarBaseUnknown_var& arguments)
{
    const QarIZebSignature_var declared = QarZebDeclarationIn(majordome_.ParameterOf(action));
    // Without a declaration there is nothing to compare with, and the count of 0 skips the checks.
    // With 3 declared and 2 given, only the first 2 are checked.
    const int count = declared ? std::min(declared->PrototypeSize(), arguments.Size()) : 0;
    for (int i = 1; i <= count; ++i) {
        const QarIZebArg_var argument = (*declared->Prototype())[i];
        // The mode is tested as a bit, so an argument that goes in and out is checked as well.
        if (!(argument->GetMode() & QarIZebArg::Out)) continue;
        const QarIZebTerm_var place = arguments[i];
        if (!TakesResult(place, argument->Type()))
            ParseFailed(new QarZebCatalogParseError("QarZebErrors", "NoPlaceForResult", {argument->Name()}, Lineno()));
        if (!majordome_.MaySet(place)) RefuseChange(place);
        if (!QarZebExprServices::FitsResult(place->Node().ValueType(), argument->Type())) RefuseResult(place, argument);
    }
}

void Context::RefuseResult(const QarIZebTerm_var& place, const QarIZebArg_var& argument)
{
    // Has to come before ParseFailed, which ends the action.
    majordome_.NoteUnfit(place, argument->Type());
    ParseFailed(new QarZebCatalogParseError(
        "QarZebErrors", "ResultUnfit",
        {argument->Name(), argument->Type()->UserName(), place->Node().Name(), place->Node().ValueType()->UserName()},
        Lineno()));
}

QarIZebTerm_var Context::MakeExprMethod(const QarIZebTerm_var& object, const QarUnicodeString& name)
{
    const QarListValQarBaseUnknown_var arguments = GetParameters();
    Call call(*this, MethodKind, name, object, NULL_var, &arguments);
    const QarIZebSignature_var signature = call.Get();
    const int spread = QarZebMethodDictionary::GetMethodDictionary()->LastMethodUsedListForMultipleArgs();
    // The object is the action to run. The check waits until Get has found the method and comes
    // before the node is built.
    if (name == "Run") CheckPlacesForResults(object, arguments);
    return call.Complete(Nodes().CreateFctExpr(signature, FunctionnalExprType, spread));
}
